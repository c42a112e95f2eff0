/*
 * Sets a battle up from its data and gives the handler its first picture of it. The constructors
 * only bind the configuration and the random source, and Init does the rest in a fixed order:
 * level properties, heroes, families, turn limit, event special, board. The later steps look up
 * level properties, so these must be loaded first. Init creates no enemies, as CreateEnemyWaves
 * fills the waves. What happens at the start is gathered in _currentWaveStartSpecialActions, which
 * SendInitializeBattleEvents passes on.
 */
#include <algorithm>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/board/records/battle_transition_handler.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/configuration/battle_telemetry.h"
#include "rules/battle/modes/battle_data.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/battle/skills/properties/effects/code_slots.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_properties.h"
#include "rules/model/items/item_data.h"
#include "rules/model/weapons/weapon_instance.h"

namespace morvik {

namespace {

// One static dummy serves all battles without a listener, so calls through Handler need no null
// check. It is not the battle's to delete.
IBattleTransitionHandler* NobodyListens() {
    static DummyBattleTransitionHandler handler;
    return &handler;
}

BlessingAmounts BlessingsOf(const BattleData& battleData, const BattleConfiguration& config) {
    BlessingAmounts blessings;
    if (const auto* amountsById = battleData.HeroBlessings()) {
        for (const auto& [id, amount] : *amountsById) blessings.Add(GLH::Resolve(id, config.Blessings).get(), amount);
    }
    return blessings;
}

}  // namespace

// Random is bound to the battle's own generator, so the state that Init copies into _ownRandom
// decides the draws. The configuration is read through the member _config, because the parameter
// has been moved from by then.
BattleLogic::BattleLogic(std::shared_ptr<const LogicConfiguration> config)
    : Random(_ownRandom),
      Handler(NobodyListens()),
      _config(std::move(config)),
      _battleConfig(*Present(_config).Battle) {
    Telemetry.Create();
}

// Draws come from the generator passed in, so the state that Init puts into _ownRandom does not
// steer this battle.
BattleLogic::BattleLogic(IRandom& random, std::shared_ptr<const LogicConfiguration> config)
    : Random(random), Handler(NobodyListens()), _config(std::move(config)), _battleConfig(*Present(_config).Battle) {
    Telemetry.Create();
}

BattleLogic::~BattleLogic() = default;

bool BattleLogic::HouseRules() const { return _config->HouseRules; }

void BattleLogic::Init(const BattleData& battleData) {
    _ownRandom = battleData.GetRandomCopy();
    _levelId = battleData.BattleLevelId();
    _levelPropertyEffectLevel = battleData.LevelPropertyEffectLevel;
    // Must come before CreateHeroes, which asks for the masterwork property while it hands out
    // starting effects.
    if (battleData.LevelProperties) InitLevelProperties(*battleData.LevelProperties);

    CreateHeroes(battleData);
    // Needs the complete team, since each hero's family count is taken over the whole side.
    SetUpFamilies(GetCurrentCharacters(true));
    ApplyBattleOrWaveStartFamilyBonuses(true, false);

    CurrentWave = 1;
    if (const auto* limit = FindLevelProperty<LimitedTurnsPropertyConfiguration>()) {
        _currentMaxTurns = limit->MaxTurns;
        _board.MakesTargetPracticeTiles = true;
    }
    InitializeEventSpecial();
    // In the onboarding tutorial the board is not filled here.
    if (battleData.BattleType() != BattleType::OnBoardingTutorial) GenerateInitialElements();
}

// ---- the team ----

void BattleLogic::CreateHeroes(const BattleData& battleData) {
    const TeamData& team = battleData.OwnTeam;
    const BlessingAmounts blessings = BlessingsOf(battleData, _battleConfig);
    // Heroes and weapons are parallel lists: entry 2 of the weapons belongs to hero 2, and that
    // index also becomes the hero's Index.
    for (int32_t index = 0; index < std::ssize(team.HeroDefinitions); index++) {
        const HeroDefinition& definition = At(team.HeroDefinitions, index);
        const auto& heroConfig = _battleConfig.Heroes.Item(definition.Id);
        WeaponDefinition weapon = At(team.WeaponDefinitions, index);
        // New rules may have changed the colour of one since the team was put together.
        if (!_battleConfig.GetWeaponConfig(weapon.Id).Suits(heroConfig->Element))
            weapon = _battleConfig.GetDefaultWeaponDefinition(heroConfig->Element);
        const auto& weaponConfig = _battleConfig.Weapons.Item(weapon.Id);
        // BlessingsToAmounts points at a local of this method, so the pointer is valid only until
        // CreateHeroes returns.
        const CharacterArguments arguments{
            .Config = Config(),
            .Battle = *this,
            .SpecialConfig = _battleConfig.CharacterSpecials.Item(heroConfig->SpecialId).get(),
            .Weapon = std::make_shared<WeaponInstance>(*weaponConfig, weapon, *Config().WeaponLevelUp),
            .Index = index,
            .BlessingsToAmounts = &blessings};
        HeroInstance& hero = Make<HeroInstance>(heroConfig, std::make_shared<HeroDefinition>(definition), arguments);
        // The hero joins the team before his effects are added, so code that they run and that
        // searches HeroInstances already finds him.
        HeroInstances.push_back(&hero);
        AddStartingStatusEffects(team, hero);
    }
}

// In a masterwork level a hero without a boost goes without his weapon's own effects too.
void BattleLogic::AddStartingStatusEffects(const TeamData& team, HeroInstance& hero) {
    if (LevelProperties.ContainsKey(LevelPropertyType::MasterworkBoost)) {
        if (!team.MasterworkStatusEffects) return;
        const std::string& boostId = At(*team.MasterworkStatusEffects, hero.Index);
        if (boostId.empty()) return;
        const StatusEffectArguments arguments{.BaseAttack = hero.BaseAttack,
                                              .CastedByAlly = true,
                                              .Caster = &hero,
                                              .MaxMana = hero.MaxMana,
                                              .Target = &hero};
        hero.AddStatusEffect(_battleConfig.StatusEffects.Item(boostId)->CreateInstance(arguments), *this,
                             SpecialActions(), {.IsMainTarget = true, .Caster = &hero});
    }
    AddWeaponStatusEffects(hero.Weapon(), hero);
}

void BattleLogic::AddWeaponStatusEffects(const WeaponInstance* weapon, CharacterInstance& bearer) {
    // A bearer may have no weapon, as with enemies whose configuration names none.
    if (!weapon || !weapon->HasPassive(WeaponPassiveType::PassiveStatusEffect)) return;
    const auto effects = weapon->GetPassiveStatusEffects(_battleConfig);
    for (const auto& effect : Present(effects)) {
        bearer.AddStatusEffect(effect, *this, SpecialActions(), {.IsMainTarget = true, .Caster = &bearer});
    }
}

void BattleLogic::SetUpFamilies(const CharacterList& side) {
    for (CharacterInstance* character : side) {
        // The count has to precede the stats boost, and the whole side must exist before the first
        // count: in a side still growing, early members would miss the later ones.
        character->UpdateFamilyMembersCount(side);
        ApplyStatsFamilyBoostIfNeeded(*character);
    }
}

void BattleLogic::ApplyBattleOrWaveStartFamilyBonuses(bool heroSide, bool isNewWave) {
    // Only a new wave starts with a fresh list. At the start of the battle the old one is kept,
    // because CreateEnemyWaves also records the first wave's effects in it.
    if (isNewWave) _currentWaveStartSpecialActions = SpecialActions();
    // Const fixes the variable, not its contents: the characters add their actions to it, and
    // Append then collects them.
    const SpecialActions records;
    for (CharacterInstance* character : GetCurrentCharacters(heroSide)) {
        character->ApplyBattleOrWaveStartFamilyBonuses(*this, isNewWave, records);
    }
    _currentWaveStartSpecialActions.Append(records);
}

// ---- the event special and the items ----

void BattleLogic::InitializeEventSpecial() {
    if (const auto* event = FindLevelProperty<EventSpecialPropertyConfiguration>()) {
        InitializeEventSpecial(event->SpecialId, event->BasePower);
    }
    // Comes second, so in a level with both properties this special replaces the one set above.
    if (const auto* code = FindLevelProperty<CodeElementsPropertyConfiguration>()) {
        InitializeEventSpecial(code->SpecialId, code->BasePower);
        CurrentCodeElements.emplace();
        auto* slots = CurrentEventSpecial->GetSpecialProperty<CodeSlotsPropertyInstance>(SpecialProperty::CodeSlots);
        // The special was created just above and cannot be null, but it may lack code slots, hence
        // the check.
        if (slots) slots->Init(code->MaxElementCount);
    }
}

void BattleLogic::InitializeEventSpecial(const std::string& specialId, int32_t basePower) {
    const auto& special = GLH::Resolve(specialId, _battleConfig.CharacterSpecials);
    CurrentEventSpecial = &Make<CharacterSpecialInstance>(*special, _battleConfig, 1, basePower);
}

BattleItems BattleLogic::CloneItems(const BattleItems& originalItems) const {
    BattleItems items;
    for (const auto& [id, original] : originalItems) {
        // The clone holds new item objects instead of the pointers in originalItems, so Init below
        // does not touch the originals.
        auto item = std::make_shared<ItemData>(Present(original));
        item->Init(*Config().Inventory);  // the stack may still know the rules under which it was packed
        items.Add(id, std::move(item));
    }
    return items;
}

// ---- the screen ----

void BattleLogic::SetBattleTransitionHandler(IBattleTransitionHandler* handler) {
    Handler = handler ? handler : NobodyListens();
}

void BattleLogic::SendInitializeBattleEvents() const {
    std::vector<ElementData> elements;
    std::vector<Position> positions;
    // The two lists run in parallel: entry n of both describes the same cell.
    for (int32_t number = 0; number < TotalElements; number++) {
        positions.push_back(Board::PositionOf(number));
        const GridElementState& cell = _board[positions.back()];
        elements.push_back(cell.Element);
        elements.back().TurnsToExplosion = cell.TurnsToExplosion();  // a resumed battle's bombs have burnt for a while
    }
    Handler->InitializeGrid(elements, positions);
    Handler->ShowEnemyWave(CurrentEnemies());
    if (IsBattleFinished()) {
        Handler->OnBattleFinished();
    } else {
        Handler->OnUserTurnStarts(true);
    }
    // CurrentTurn rises with each enemies' turn, so 0 means they have not played yet. A battle
    // resumed later does not show its start effects again. The handler gets a copy, independent of
    // later additions to the list.
    if (CurrentTurn == 0) Handler->ApplyBattleOrWaveStartEffects(_currentWaveStartSpecialActions.Copy());
}

}  // namespace morvik
