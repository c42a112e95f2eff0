/*
 * Carries the heroes' wounds from one battle to the next. Init lets the common setup make the
 * heroes, rewrites their health from what their slots carried, then fields either a level's waves
 * or a single titan. GetBattleResult later reads the same heroes and turns them into the records
 * that a following battle starts from. Both ends pair hero i with entry i of _filledSlots, so the
 * two lists must keep the same order and length.
 */
#include "rules/battle/modes/hex_map_battle.h"

#include <algorithm>

#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_properties.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/state/game_progress.h"

namespace morvik {

MODEL_MEMBERS(HexMapTeamMember) = {MEMBER(OwnedIds), MEMBER(HeroHealth)};
MODEL_MEMBERS(HexMapTeamData) = {MEMBER(OwnedHeroIds), MEMBER(BattleItemIds)};

MODEL_MEMBERS(HexMapBattleData) = {
    MEMBER(Items),
    MEMBER(TitanEnemyConfigId, Optional),
    MEMBER(TitanLevel, Optional),
    MEMBER(TitanMaxHealth, Optional),
    MEMBER(TitanDamageReceived, IgnoreInHash),
    MEMBER(HordeEnemiesLeft, IgnoreInHash),
    MEMBER(TeamMemberDefinitions),
    MEMBER(BlessingsToAmounts, Optional),
    MEMBER(HexMapBattleStartTime, IgnoreInHash),
    MEMBER(LevelId, Optional),
};

MODEL_MEMBERS(HexMapBattleResult) = {
    MEMBER(TitanHealthDamageDone),
    MEMBER(HordeEnemiesKilled),
    MEMBER(OwnedHeroIdToHeroHealth),
    MEMBER(ItemIdToAmountLeft),
};

namespace {

int32_t BlessingHealthBonus(const HeroInstance& hero) { return hero.MaxHealth - hero.OriginalMaxHealth; }
int32_t HealthWithoutWeapon(const HeroInstance& hero) { return hero.OriginalMaxHealth - hero.WeaponHealthBonus; }

// What another costume than last time adds, its talents included.
int32_t CostumeHealthChange(const HeroInstance& hero, const HexMapHeroHealth& carried) {
    // Without a noted costume, with the same one, or with no health on record for it, nothing
    // changes. If 700 was noted for the last costume and this one has 760 without its weapon, the
    // change is 60.
    const std::optional<std::string>& lastId = carried.LastActiveHeroDefinitionId;
    if (!lastId || *lastId == hero.IdConfig() || !carried.CostumesMaxHealthToParent) return 0;
    const int32_t* before = carried.CostumesMaxHealthToParent->TryGetValue(*lastId);
    return before ? HealthWithoutWeapon(hero) - *before : 0;
}

// Shifts the carried values by what each bonus gained or lost since. With a carried maximum of
// 800, a blessing bonus going from 50 to 80 and a weapon bonus from 100 to 130, the new battle
// maximum is 860.
void RestoreHealth(HeroInstance& hero, const HexMapHeroHealth& carried, bool houseRules) {
    if (carried.IsFullHealth(hero)) return;
    const bool cheated = carried.HasCheatedDeath();
    // After a cheated death the weapon's whole bonus is taken off MaxHealth below, so its change
    // must not count here as well.
    const int32_t weaponChange = cheated ? 0 : hero.WeaponHealthBonus - carried.LastWeaponHealthBonus;
    const int32_t costumeChange = CostumeHealthChange(hero, carried);
    // A costume change already holds the talents; adding both would count them twice.
    const int32_t talentChange = costumeChange != 0 ? 0 : hero.TalentHealthBonus - carried.LastTalentHealthBonus;
    const int32_t change = BlessingHealthBonus(hero) - carried.LastBlessingHealthBonus + costumeChange + talentChange;

    // Somebody worn out may have less left than the weapon gave that he has laid down.
    const int32_t left = carried.BattleMaxHealth + change + weaponChange;
    // A carried maximum of 100 and a weapon bonus falling from 150 to 0 leave -50, which the house
    // rules raise to 1.
    hero.SetBattleMaxHealth(houseRules ? std::max(1, left) : left);
    // Must follow the sums above, because BlessingHealthBonus reads MaxHealth.
    if (cheated) hero.SetMaxHealth(hero.MaxHealth - hero.WeaponHealthBonus);

    // One who stood at his maximum is held by the new maximum alone.
    const bool sparesWeaponLoss = carried.CurrentHealth == carried.BattleMaxHealth && weaponChange < 0;
    // At 500 of 500, a weapon bonus falling from 100 to 40 lowers the maximum to 440, yet the
    // current health is given a change of 0 and not of -60.
    hero.SetCurrentHealth(carried.HealthAfterChange(change + (sparesWeaponLoss ? 0 : weaponChange), houseRules));
}

// What the battle's start gave the heroes was noted before their wounds were known.
void NoteRestoredHealth(const SpecialActions& records) {
    for (const SpecialAction& record : records) {
        record->TargetHealthAfterAttack = record->Target->CurrentHealth;
        record->TargetMaxHealthAfterAttack = record->Target->CurrentMaxHealth;
        NoteRestoredHealth(record->SideEffects);
    }
}

// A hero who ends the battle in another form counts as fallen.
HexMapHeroHealth HealthToCarry(const HeroInstance& hero, const TeamMemberDefinition& slot) {
    HexMapHeroHealth health;
    health.CurrentHealth = hero.IsReplacement ? 0 : hero.CurrentHealth;
    health.BattleMaxHealth = hero.BattleMaxHealth;
    health.LastBlessingHealthBonus = BlessingHealthBonus(hero);
    health.LastWeaponHealthBonus = hero.WeaponHealthBonus;
    health.LastTalentHealthBonus = hero.TalentHealthBonus;
    // With a weapon bonus of 100, a hero left at 60 passes and one left at 100 does not. The
    // second condition catches a hero at exactly 1 whose weapon gives too little for the first. At
    // 0 both fail.
    health.CanCheatDeath = (health.CurrentHealth >= 1 && health.CurrentHealth < hero.WeaponHealthBonus) ||
                           (health.CurrentHealth == 1 && !hero.WasReviveTalentActive);
    // The weapon is left out so that CostumeHealthChange can later compare like with like.
    health.SetActiveHeroDefinition(slot.ActiveHeroDefinitionId.value_or(hero.IdConfig()), HealthWithoutWeapon(hero));
    return health;
}

}  // namespace

HexMapTeamData HexMapTeamData::OfAttackTeam(const GameProgress& progress) {
    const TeamDefinition team = progress.Heroes->GetHexMapAttackTeam();
    HexMapTeamData data;
    // Assigns only the TeamData part; the two lists of ids are filled below.
    static_cast<TeamData&>(data) = ExtractFromProgress(progress, *progress.Config, team.TeamMembers);
    for (const TeamMemberDefinition& member : team.TeamMembers) {
        if (!member.IsEmpty()) data.OwnedHeroIds.push_back(member.OwnedHeroId);
    }
    data.BattleItemIds = team.BattleItemIds;
    return data;
}

std::shared_ptr<BattleResult> HexMapBattleData::BattleFleeResult() const {
    return std::make_shared<HexMapBattleResult>();
}

void HexMapBattleData::InitLogic(const std::shared_ptr<const LogicConfiguration>& config) {
    Logic = ModeLogic::Create<HexMapBattleLogic>(*this, config);
}

void HexMapBattleLogic::Init(const HexMapBattleData& data) {
    BattleLogic::Init(data);
    // Heroes exist for filled slots only. With slots A, empty, C, the hero of C has index 1, and
    // unfiltered slots would give him the empty slot's health.
    _filledSlots = GLH::Where(data.TeamMemberDefinitions, [](const auto& member) { return !member.IsEmpty(); });
    for (int32_t i = 0; i < std::ssize(_filledSlots); i++) {
        RestoreHealth(*At(HeroInstances, i), At(_filledSlots, i).HeroHealth, HouseRules());
    }
    NoteRestoredHealth(WaveStartRecords());
    Items = CloneItems(data.Items);
    if (const auto* horde = FindLevelProperty<HordePropertyConfiguration>()) {
        // A level with 30 enemies and 12 left gives 12. Without a horde the field stays at -1.
        _hordeEnemiesLeft = std::min(horde->TotalEnemiesCount, data.HordeEnemiesLeft);
    }
    if (data.LevelId) {
        CreateEnemyWaves(GetLevelConfiguration(*data.LevelId));
        return;
    }
    // Damage beyond the maximum gives 0, not a negative health. Battles with a level never get
    // here and also keep 0, which GetBattleResult takes as no titan damage to report.
    _titanStartingHealth = std::max(0, data.TitanMaxHealth - data.TitanDamageReceived);
    AddTitanWave({.EnemyConfigId = Present(data.TitanEnemyConfigId),
                  .Level = data.TitanLevel,
                  .MaxHealth = data.TitanMaxHealth,
                  .Health = _titanStartingHealth});
}

const LevelConfiguration& HexMapBattleLogic::GetLevelConfiguration(const LevelId& levelId) const {
    return Config().Quests->GetQuestConfiguration(levelId).Level;
}

std::shared_ptr<BattleResult> HexMapBattleLogic::GetBattleResult() const {
    auto result = NewResult<HexMapBattleResult>();
    DescribeEnemies(*result, AllEnemies());
    // NewResult has filled in the level and DescribeEnemies the near win, so both can be cleared
    // only after those calls.
    result->LevelId.reset();
    result->NearlyWon = false;
    result->HordeEnemiesKilled = result->EnemiesKilledCount();
    // Counts this battle's damage alone: a titan of 5000 that had already lost 1200 starts at
    // 3800, and ending at 3000 gives 800.
    if (_titanStartingHealth >= 1) {
        result->TitanHealthDamageDone = _titanStartingHealth - EnemyWaves.front().front()->CurrentHealth;
    }
    for (int32_t i = 0; i < std::ssize(_filledSlots); i++) {
        const TeamMemberDefinition& slot = At(_filledSlots, i).OwnedIds;
        result->OwnedHeroIdToHeroHealth.SetItem(slot.OwnedHeroId, HealthToCarry(*At(HeroInstances, i), slot));
    }
    for (const auto& [id, item] : Items) result->ItemIdToAmountLeft.Add(id, item->Amount);
    return result;
}

}  // namespace morvik
