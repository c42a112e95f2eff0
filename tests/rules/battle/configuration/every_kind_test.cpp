/*
 * Plays one random battle for each seed, then replays its recorded actions in a second battle that
 * must end in the same state. After each action the health, mana and armour of both sides are
 * checked. One UnseenKinds lives through all seeds and crosses off what it meets, so the run as a
 * whole shows whether each kind has been at work. The Arena is shared too and arranged anew for
 * each seed.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <iostream>
#include <set>

#include "rules/battle/characters/minions/minion_instance.h"
#include "rules/battle/skills/family_bonuses/family_bonus_instance.h"
#include "tests/rules/battle/configuration/arena.h"

// MORVIK_BATTLES=100000 MORVIK_FIRST_SEED=1 build/rules_tests --gtest_filter='EveryKind.*' plays more of them.

namespace morvik {
namespace {

// Text that is no number becomes 0 through atoi; as a count that means no battles.
int32_t NumberFromEnvironment(const char* name, int32_t usual) {
    const char* value = std::getenv(name);
    return value ? std::atoi(value) : usual;
}

// The kinds that have not yet been seen at work: a status effect given, a property cast, a talent shown, a minion's
// effect, a blessing or an active family bonus on a living character.
class UnseenKinds {
public:
    // The names go in first and are only taken out later. Taunt must follow its Expect, which
    // would otherwise put it back.
    UnseenKinds() {
        Expect<StatusEffectType>();
        Expect<SpecialProperty>();
        Expect<TalentSkillType>();
        Expect<FamilyBonusType>();
        Expect<BlessingType>();
        Expect<MinionEffectType>();
        See(MinionEffectType::Taunt);  // only another name for damage
    }

    void SeeCast(const CharacterSpecialInstance* special) {
        if (!special) return;
        for (const auto& property : special->Properties) See(property->PropertyType());
    }

    // Reads the log of the last action, so PlayAndReplay calls it before it clears the battle.
    // Bonuses, blessings and minions are looked up on the living heroes.
    void SeeBattle(const TestBattle& battle) {
        SeeRecords(battle, battle.Log.Records);
        for (const CharacterInstance* hero : battle.GetLivingCharacters(true)) {
            for (int32_t i = 0; i < hero->FamilyBonusCount(); i++) {
                if (hero->GetFamilyBonus(i).CanApplyBonus()) See(hero->GetFamilyBonus(i).BonusType());
            }
            for (const auto& blessing : hero->Blessings) {
                if (blessing) See(blessing->Configuration.Blessing());
            }
            for (const MinionInstance* minion : hero->Minions) {
                for (const auto& effect : minion->Effects) See(effect->EffectType());
            }
        }
    }

    std::string Text() const {
        std::string text;
        for (const std::string& name : _names) text += name + "\n";
        return text;
    }

private:
    template <class Enum>
    void Expect() {
        for (const auto& entry : EnumTableOf(Enum{}).Entries()) {
            // "None" is left out, as it is no kind that could be seen at work.
            if (const auto kind = static_cast<Enum>(entry.Value); NameOf(kind) != "None") _names.insert(FullName(kind));
        }
    }
    template <class Enum>
    static std::string FullName(Enum kind) {
        // All enums share one set, so the type's name keeps equal names of two enums apart.
        return TypeName<Enum>() + " " + NameOf(kind);
    }
    template <class Enum>
    void See(Enum kind) {
        // Erasing a name that is gone does nothing, so a kind may be seen often. Once the set is
        // empty, no more names are built.
        if (!_names.empty()) _names.erase(FullName(kind));
    }

    // Goes down into the side effects, which are records themselves and can carry effects and
    // talents of their own.
    void SeeRecords(const TestBattle& battle, const SpecialActions& records) {
        for (const SpecialAction& record : records) {
            // A key of 0 means that the record gave no status effect, and then there is no id to
            // look up.
            if (record->StatusEffectKey != 0) {
                See(battle.BattleConfig().StatusEffects.Item(record->StatusEffectConfigId)->StatusEffect());
            }
            if (record->HighlightTalentAction) See(record->Target->TalentSkill->TalentSkillType());
            SeeRecords(battle, record->SideEffects);
        }
    }

    std::set<std::string> _names;
};

void PlayOneAction(TestBattle& battle, IRandom& random, UnseenKinds& unseen) {
    const auto action = DrawPossibleAction(battle, random);
    if (const auto* cast = dynamic_cast<const UseHeroSpecialAction*>(action.get())) {
        // Looked at before the action is performed, while the caster is still as he was when he
        // was chosen.
        unseen.SeeCast(battle.Hero(cast->HeroIndex).GetSpecial(true));
    }
    // Performs the very object that was just added to Actions, the list from which the replay is
    // made.
    battle.PerformAction(*battle.Actions.emplace_back(action));
}

// A failed ASSERT leaves only this function, so the caller wraps the call in
// ASSERT_NO_FATAL_FAILURE to stop as well.
void AssertWithinBounds(const TestBattle& battle) {
    for (const bool heroSide : {true, false}) {
        for (const CharacterInstance* one : battle.GetCurrentCharacters(heroSide)) {
            ASSERT_TRUE(one->CurrentHealth >= 0 && one->CurrentHealth <= one->CurrentMaxHealth) << one->ToString();
            ASSERT_TRUE(one->CurrentMana >= 0 && one->CurrentMana <= one->MaxMana) << one->ToString();
            ASSERT_TRUE(one->CurrentArmor >= 0 && one->CurrentArmor <= one->MaxArmor) << one->ToString();
        }
    }
}

void PlayAndReplay(Arena& arena, int32_t seed, UnseenKinds& unseen) {
    // This generator arranges the battle and chooses the actions; the battle is given the seed
    // separately, which lets the replay do without the choices.
    auto random = DeterministicRandom::WithSeed(seed);
    arena.Arrange(random);
    const auto battle = arena.Start(seed);
    while (!battle->IsBattleFinished()) {
        PlayOneAction(*battle, random, unseen);
        ASSERT_NO_FATAL_FAILURE(AssertWithinBounds(*battle));
        // Ends the loop for a battle that would go on for ever.
        ASSERT_LT(battle->Actions.size(), 2000u);
        unseen.SeeBattle(*battle);
        battle->Clear();
    }
    // Nothing was arranged since the first Start, so the same seed gives the same beginning.
    const auto replayed = arena.Start(seed);
    replayed->Replay(battle->Actions, false);
    ASSERT_EQ(replayed->GetDebugStatus(nullptr, true), battle->GetDebugStatus(nullptr, true));
}

TEST(EveryKind, RandomBattlesEndWithinBoundsAndReplayAlike) {
    constexpr int32_t UsualCount = 300;
    const int32_t first = NumberFromEnvironment("MORVIK_FIRST_SEED", 1);
    const int32_t count = NumberFromEnvironment("MORVIK_BATTLES", UsualCount);
    Arena arena;
    UnseenKinds unseen;
    for (int32_t seed = first; seed < first + count; seed++) {
        SCOPED_TRACE("seed " + TextForm(seed));
        // An exception fails its own seed, and the others are still played.
        EXPECT_NO_THROW(PlayAndReplay(arena, seed, unseen));
    }
    std::cout << count << " battles. Kinds that never acted:\n" << (unseen.Text().empty() ? "none\n" : unseen.Text());
    // Fewer than 300 battles need not show every kind, so a short run checks only the battles
    // themselves.
    EXPECT_TRUE(count < UsualCount || unseen.Text().empty());
}

}  // namespace
}  // namespace morvik
