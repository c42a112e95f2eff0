/*
 * Plays a quest level and reports what happened in it. Init fixes the attack multiplier, creates
 * the waves, collects loot from the quest line's province and then from the quest itself, and
 * spreads it over the enemies. During the fight the logic counts matched tiles, and
 * GetBattleResult joins that count with the kills, the collected loot and the turns.
 */
#include "rules/battle/modes/quest_battle.h"

#include <algorithm>

#include "rules/battle/modes/pve_battle.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/quests/quests_configuration.h"

namespace morvik {

MODEL_MEMBERS(QuestBattleData) = {
    MEMBER(Items),
    MEMBER(LevelId),
    MEMBER(ActiveQuestLineId),
    MEMBER(IsSeasonalEventBattle, Optional),
};
MODEL_MEMBERS(EventQuestBattleData) = {};
MODEL_MEMBERS(MusicEventBattleData) = {};

namespace {

// The list holds one entry per unit, so an amount of 3 adds the id three times. Without the lower
// bound of 0, a negative amount would turn into a huge unsigned count.
void AddUnits(std::vector<std::string>& ids, const EntityIdWithAmount& reward) {
    ids.insert(ids.end(), static_cast<size_t>(std::max(0, reward.Amount)), Present(reward.Id));
}

}  // namespace

std::shared_ptr<BattleResult> QuestBattleData::BattleFleeResult() const {
    auto result = std::make_shared<QuestBattleResult>();
    result->LevelId = LevelId;
    result->ActiveQuestLineId = ActiveQuestLineId;
    return result;
}

void QuestBattleData::InitLogic(const std::shared_ptr<const LogicConfiguration>& config) {
    Logic = ModeLogic::Create<QuestBattleLogic>(*this, config);
}

void QuestBattleLogic::Init(const QuestBattleData& data) {
    BattleLogic::Init(data);
    const QuestConfiguration& quest = Config().Quests->GetQuestConfiguration(data.LevelId);
    const QuestLineConfiguration& questLine = Present(Config().Quests->GetQuestLineConfiguration(data.LevelId));
    const EventsConfiguration& events = *Config().Events;
    _isChallengeEvent = EventTypeUtils::IsChallengeEvent(events.GetEventType(questLine.EventOrigin));
    if (_isChallengeEvent) {
        OpposingEventElementType =
            ElementTypeHelper::GetCounterElement(events.GetEventAssociatedElement(questLine.EventOrigin));
    }
    Items = CloneItems(data.Items);
    _activeQuestLineId = data.ActiveQuestLineId;
    // Drawn from a generator of its own, so it takes nothing from the battle's Random. It has to
    // be set before GetEnemyAttackMultiplierPerMil is used, which would otherwise return 0.
    _baseEnemyAttackMultiplierPerMil =
        QuestConfiguration::Random(data.ActiveQuestLineId, data.LevelId.Index)
            .NextInt(questLine.MinDifficultyMultiplierPerMil, questLine.MaxDifficultyMultiplierPerMil);

    const EnemyList enemies = CreateEnemyWaves(quest.Level);
    // The order matters: DrawProvinceLoot assigns the reward lists and AddQuestLoot appends to
    // them. The other way round, the quest's heroes, weapons and items would be overwritten.
    DrawProvinceLoot(data, questLine);
    AddQuestLoot(data, quest);
    SpreadLoot(enemies, 1);
}

void QuestBattleLogic::DrawProvinceLoot(const QuestBattleData& data, const QuestLineConfiguration& questLine) {
    const ProvinceConfiguration& province = Config().Map->GetProvinceConfiguration(questLine.LootProvince);
    _loot.HeroRewards = PveBattleLogic::GetHeroesReward(province, Random, data.FreeHeroSlots);
    _loot.WeaponsReward = PveBattleLogic::GetWeaponsReward(province, Random, data.FreeWeaponSlots);
    // The whole draw is made first, then random items are taken out: five items with a limit of 3
    // lose two. A negative limit counts as 0, so the loop ends once the list is empty. Items added
    // later by AddQuestLoot are not limited.
    _loot.ItemRewards = PveBattleLogic::GetVictoryRewardItems(Random, province);
    while (std::ssize(_loot.ItemRewards) > std::max(0, questLine.LootItemLimit)) PickAndRemove(_loot.ItemRewards);
}

void QuestBattleLogic::AddQuestLoot(const QuestBattleData& data, const QuestConfiguration& quest) {
    _loot.FoodReward = quest.Level.FoodReward;
    _loot.IronReward = quest.Level.IronReward;
    _loot.RecruitsReward = quest.Level.RecruitsReward;
    _loot.XpReward = quest.Level.XpReward;
    _loot.GoldReward = quest.GoldReward;
    _loot.AvatarReward = quest.AvatarReward;
    for (const EntityIdWithAmount& hero : quest.HeroRewards) AddUnits(_loot.HeroRewards, hero);
    for (const EntityIdWithAmount& weapon : quest.WeaponRewards) AddUnits(_loot.WeaponsReward, weapon);

    // Built from the same two values as the generator in Init, and separate from Random, so the
    // province draws before it cannot shift the quest's own loot.
    DeterministicRandom questRandom = QuestConfiguration::Random(data.ActiveQuestLineId, data.LevelId.Index);
    for (const EntityIdWithAmount& reward : quest.DrawLoot(questRandom)) {
        // An item is added as many times as its amount says, a hero once, and gold goes on top of
        // the fixed GoldReward. Other types are passed over.
        if (reward.Type == EntityType::Item) AddUnits(_loot.ItemRewards, reward);
        if (reward.Type == EntityType::Hero) _loot.HeroRewards.push_back(Present(reward.Id));
        if (reward.Type == EntityType::Gold) _loot.GoldReward += reward.Amount;
    }
}

const LevelConfiguration& QuestBattleLogic::GetLevelConfiguration(const LevelId& levelId) const {
    return Config().Quests->GetQuestConfiguration(levelId).Level;
}

// Both factors are in thousandths, so one division by 1000 restores the scale: 1200 and 1500 give
// 1800.
int32_t QuestBattleLogic::GetEnemyAttackMultiplierPerMil(const LevelConfiguration& levelConfiguration) const {
    return _baseEnemyAttackMultiplierPerMil * levelConfiguration.EnemyAttackMultiplierPerMil / 1000;
}

std::string QuestBattleLogic::PickWaveFormation(const std::vector<std::string>& waveFormations, int32_t index) {
    return At(waveFormations, index);
}

// Combos set off by an item do not count as matches. Otherwise a combo of three tiles and one of
// four add 7.
void QuestBattleLogic::ActivateCombosAndContinueMatching(const std::vector<Combo>& combos, bool fromItem) {
    if (!fromItem) {
        for (const Combo& combo : combos) _matchesCount += static_cast<int32_t>(combo.Positions.size());
    }
    BattleLogic::ActivateCombosAndContinueMatching(combos, fromItem);
}

std::shared_ptr<BattleResult> QuestBattleLogic::GetBattleResult() const {
    auto result = NewResult<QuestBattleResult>();
    DescribeWaves(*result, AllEnemies());
    result->Rewards = CollectedLoot().Entities();
    result->ActiveQuestLineId = _activeQuestLineId;
    // The boss count must already be in the result here: 10 kills with 1 boss leave 9 common
    // enemies.
    result->CommonEnemiesKilled = EnemiesKilledCount - result->BossEnemiesKilled;
    result->HeroesRevivedTimes = HeroesRevivedTimes;
    result->MatchesCount = _matchesCount;
    result->TurnsCount = CurrentTurn;
    result->LevelProperties = LevelProperties;
    return result;
}

}  // namespace morvik
