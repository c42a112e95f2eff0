/*
 * Builds the battle events, each passing its battle type and kills to the shared base classes.
 * Rewards go there too, for the battles that have them. None of them sets Amount, which stays 0,
 * so goals count these events by their kind, their victory flag or their lists.
 */
#include "rules/missions/mission_events.h"

#include "rules/battle/board/records/battle_enums.h"
#include "rules/battle/board/records/element_type.h"

namespace morvik {

PveBattleFinishedMissionEvent::PveBattleFinishedMissionEvent(bool isVictory, std::vector<EntityIdWithAmount> rewards,
                                                             int32_t itemsCollected,
                                                             std::vector<std::string> stagePropertyIds,
                                                             EnemiesByElement enemiesKilled, int32_t bossEnemiesKilled)
    : IRewardsCollectedEvent(BattleType::PvE, isVictory, std::move(rewards), std::move(enemiesKilled)),
      ItemsCollected(itemsCollected),
      StagePropertyIds(std::move(stagePropertyIds)),
      BossEnemiesKilled(bossEnemiesKilled) {}

// A quest battle has its own battle type and class, so a goal that should count it along with PvE
// battles has to name both.
QuestBattleFinishedMissionEvent::QuestBattleFinishedMissionEvent(std::string questLine, bool isVictory,
                                                                 std::vector<EntityIdWithAmount> rewards,
                                                                 int32_t itemsCollected, EnemiesByElement enemiesKilled,
                                                                 int32_t commonEnemiesKilled, int32_t bossEnemiesKilled)
    : IRewardsCollectedEvent(BattleType::Quest, isVictory, std::move(rewards), std::move(enemiesKilled)),
      QuestLine(std::move(questLine)),
      ItemsCollected(itemsCollected),
      CommonEnemiesKilled(commonEnemiesKilled),
      BossEnemiesKilled(bossEnemiesKilled) {}

PvpBattleFinishedMissionEvent::PvpBattleFinishedMissionEvent(bool isVictory, std::vector<EntityIdWithAmount> rewards,
                                                             EnemiesByElement enemiesKilled)
    : IRewardsCollectedEvent(BattleType::PvP, isVictory, std::move(rewards), std::move(enemiesKilled)) {}

PvpEventBattleFinishedMissionEvent::PvpEventBattleFinishedMissionEvent(bool isVictory,
                                                                       std::vector<EntityIdWithAmount> rewards,
                                                                       EnemiesByElement enemiesKilled)
    : PvpBattleFinishedMissionEvent(isVictory, std::move(rewards), std::move(enemiesKilled)) {
    // The base constructor has already set PvP, so the type is replaced here. The event is still
    // found as a PvpBattleFinishedMissionEvent and counts for raid victories, but goals that ask
    // for loot from PvP battles compare this value and pass over it. The name before the :: is
    // looked up as a type, so the member of the same name does not get in the way.
    BattleType = BattleType::PvpEvent;
}

AllianceWarBattleFinishedMissionEvent::AllianceWarBattleFinishedMissionEvent(bool isVictory,
                                                                             EnemiesByElement enemiesKilled)
    : IEnemiesKilledEvent(BattleType::AllianceWar, std::move(enemiesKilled)), IsVictory(isVictory) {}

// The titan becomes a kill list with one colour and one id, so goals that count kills in battles
// of any type count it as one enemy.
TitanKilledMissionEvent::TitanKilledMissionEvent(ElementType element, std::string titanId, int32_t stars,
                                                 int64_t killedAt)
    : IEnemiesKilledEvent(BattleType::Titan, {{element, {std::move(titanId)}}}), Stars(stars), KilledAt(killedAt) {}

}  // namespace morvik
