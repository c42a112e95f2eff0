/*
 * Describes a quest battle in three stages: the record it starts from, the logic that plays it and
 * the result it leaves. The record's InitLogic creates the logic, which copies what it needs
 * during Init and later fills the result. The event records change only the battle type they
 * report.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "rules/battle/modes/mode_logic.h"
#include "rules/model/items/item_data.h"

namespace morvik {

class QuestConfiguration;
class QuestLineConfiguration;

class QuestBattleData : public BattleData {
public:
    BattleItems Items;
    morvik::LevelId LevelId;
    // Together with the level's index it seeds the enemies' strength and the quest's own loot, so
    // another value changes both.
    int32_t ActiveQuestLineId = 0;
    bool IsSeasonalEventBattle = false;

    morvik::BattleType BattleType() const override { return BattleType::Quest; }
    std::optional<morvik::LevelId> BattleLevelId() const override { return LevelId; }
    std::shared_ptr<BattleResult> BattleFleeResult() const override;
    bool RevivalAllowed() const override { return true; }

private:
    void InitLogic(const std::shared_ptr<const LogicConfiguration>& config) override;

    POLYMORPHIC_MODEL(QuestBattleData, BattleData)
};

// A quest of a challenge event; it is scored.
class EventQuestBattleData : public QuestBattleData {
public:
    morvik::BattleType BattleType() const override { return BattleType::EventQuest; }

    POLYMORPHIC_MODEL(EventQuestBattleData, QuestBattleData)
};

class MusicEventBattleData : public EventQuestBattleData {
public:
    morvik::BattleType BattleType() const override { return BattleType::MusicEvent; }

    POLYMORPHIC_MODEL(MusicEventBattleData, EventQuestBattleData)
};

// A flight fills in only the level and the quest line, so the counters below keep their zeros.
class QuestBattleResult : public BattleResult {
public:
    int32_t ActiveQuestLineId = 0;
    int32_t CommonEnemiesKilled = 0;
    int32_t BossEnemiesKilled = 0;
    int32_t ChestsReward = 0;  // drops collected from defeated enemies
    int32_t HeroesRevivedTimes = 0;
    int32_t RemainingEnemyHealth = 0;
    int32_t TotalEnemyHealth = 0;
    int32_t MatchesCount = 0;  // tiles
    int32_t TurnsCount = 0;
    // They belong to the configuration that the battle was played with.
    IndexedDictionary<LevelPropertyType, const LevelPropertyConfiguration*> LevelProperties;

    BattleType TypeOfBattle() const override { return BattleType::Quest; }
};

// The enemies' strength and the quest's own loot are the same in every attempt; the rest is drawn anew.
class QuestBattleLogic : public LootingLogic {
public:
    using LootingLogic::LootingLogic;
    void Init(const QuestBattleData& data);

    // Decided by the event of the quest line and not by the record's class, so the logic of a
    // MusicEventBattleData does not report MusicEvent. Before Init the answer is Quest.
    BattleType TypeOfBattle() const override { return _isChallengeEvent ? BattleType::EventQuest : BattleType::Quest; }
    std::shared_ptr<BattleResult> GetBattleResult() const override;
    const LevelConfiguration& GetLevelConfiguration(const LevelId& levelId) const override;

private:
    int32_t GetEnemyAttackMultiplierPerMil(const LevelConfiguration& levelConfiguration) const override;
    // Takes the formation at the index instead of drawing one.
    std::string PickWaveFormation(const std::vector<std::string>& waveFormations, int32_t index) override;
    void ActivateCombosAndContinueMatching(const std::vector<Combo>& combos, bool fromItem) override;

    void DrawProvinceLoot(const QuestBattleData& data, const QuestLineConfiguration& questLine);
    void AddQuestLoot(const QuestBattleData& data, const QuestConfiguration& quest);

    bool _isChallengeEvent = false;
    int32_t _activeQuestLineId = 0;
    // Drawn once in Init between the quest line's two limits, in thousandths, and then multiplied
    // by each level's own factor.
    int32_t _baseEnemyAttackMultiplierPerMil = 0;
    // Tiles matched without the help of items; it becomes MatchesCount in the result.
    int32_t _matchesCount = 0;
};

}  // namespace morvik
