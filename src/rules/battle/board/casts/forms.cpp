/*
 * Swaps a character for another form in the middle of a battle and brings the original back later.
 * ReplaceCharacter builds a hero or an enemy from the form's configuration, seats it where the
 * original stood and notes the pair in CharacterReplacementsToOriginalCharacters.
 * ReturnOriginalCharacterIfNeeded uses that note to undo the swap. Both find the seat by Index, so
 * a replacement must keep the Index of its original.
 */
#include <algorithm>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"

namespace morvik {

namespace {

template <class Definition>
std::shared_ptr<Definition> FirstLevelOf(const HeroConfiguration& form) {
    auto definition = std::make_shared<Definition>();
    definition->Id = form.Id;
    definition->Level = definition->AscensionLevel = definition->SpecialLevel = 1;
    return definition;
}

// The weapon pointer is built on an empty shared_ptr, so it counts no references and deletes
// nothing when it goes.
CharacterArguments InPlaceOf(const CharacterInstance& original, const HeroConfiguration& form, BattleLogic& battle) {
    return {.Config = battle.Config(),
            .Battle = battle,
            .SpecialConfig = GLH::Resolve(form.SpecialId, battle.BattleConfig().CharacterSpecials).get(),
            .Weapon = {std::shared_ptr<void>(), original.Weapon()},  // lent: the original lives as long
            .Index = original.Index,
            .IsReplacement = true};
}

template <class Character>
void Seat(std::vector<Character*>& side, CharacterInstance& coming) {
    // The search is by Index and not by address, because the one coming in is not in the list yet.
    // The side must hold characters of its type, since the cast below does not check it.
    const auto place = std::ranges::find(side, coming.Index, &Character::Index);
    GLH::Assert(place != side.end());
    *place = static_cast<Character*>(&coming);
}

}  // namespace

CharacterInstance& BattleLogic::ReplaceCharacter(CharacterInstance& originalCharacter,
                                                 const std::string& alternativeFormId) {
    const auto form = HeroConfiguration::FromAlternativeForm(
        *GLH::Resolve(alternativeFormId, _battleConfig.AlternativeForms), originalCharacter);
    // The form does not bring its own element; the original's is kept.
    form->Element = originalCharacter.Element();
    CharacterInstance& replacement = originalCharacter.IsEnemy()
                                         ? CreateReplacement(static_cast<EnemyInstance&>(originalCharacter), *form)
                                         : CreateReplacement(static_cast<HeroInstance&>(originalCharacter), form);
    PutInItsPlace(replacement);
    // The replacement is the key, so a form that is itself replaced returns one step at a time.
    CharacterReplacementsToOriginalCharacters.Add(&replacement, &originalCharacter);
    return replacement;
}

CharacterInstance& BattleLogic::CreateReplacement(EnemyInstance& original, const HeroConfiguration& form) {
    // An enemy also takes over its place in the formation and its remaining turns to attack, so
    // the change does not reset its countdown.
    auto& enemy = Make<EnemyInstance>(EnemyConfiguration::FromHero(form, _battleConfig),
                                      FirstLevelOf<EnemyDefinition>(form), original.PositionInFormation(),
                                      original.CurrentTurnsToAttack(), InPlaceOf(original, form, *this));
    enemy.SetOriginalEnemy(original);
    return enemy;
}

CharacterInstance& BattleLogic::CreateReplacement(HeroInstance& original,
                                                  std::shared_ptr<const HeroConfiguration> form) {
    auto& hero = Make<HeroInstance>(form, FirstLevelOf<HeroDefinition>(*form), InPlaceOf(original, *form, *this));
    // On a HexMap a new form may lower the maximum health but not raise it. An original with 800
    // holds a form of 1000 down to 800, while a form of 700 keeps its 700.
    if (TypeOfBattle() == BattleType::HexMap && original.BattleMaxHealth < hero.BattleMaxHealth) {
        hero.SetBattleMaxHealth(original.BattleMaxHealth);
    }
    return hero;
}

SpecialAction BattleLogic::ReturnOriginalCharacterIfNeeded(CharacterInstance& replacement) {
    CharacterInstance* original = GLH::Lookup(CharacterReplacementsToOriginalCharacters, &replacement);
    // Anyone may be passed in: a character that replaces nobody gives a null action and changes
    // nothing.
    if (!original) return nullptr;
    CharacterReplacementsToOriginalCharacters.Remove(&replacement);
    PutInItsPlace(*original);
    if (original->IsEnemy()) static_cast<EnemyInstance*>(original)->ReturnToBattle();
    return std::make_shared<ReturnOriginalCharacterInfo>(GetNewSpecialActionIndex(), *original);
}

// In place of whoever has its Index now. The lists keep their length, so rules that are walking them may go on.
void BattleLogic::PutInItsPlace(CharacterInstance& character) {
    // CurrentWave counts from 1 and the list of waves from 0.
    if (character.IsEnemy()) return Seat(At(EnemyWaves, CurrentWave - 1), character);
    Seat(HeroInstances, character);
}

}  // namespace morvik
