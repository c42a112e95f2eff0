#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/json/model.h"
#include "rules/map/quests/quest_line_difficulty.h"
#include "rules/state/operation_result.h"

namespace morvik {

class CollectQuestLineProgressChestOperation;
class CollectQuestLineRewardsOperation;
class ConcludeQuestLineOperation;
class EventBattleScore;
class EventsConfiguration;
class GameProgress;
class GenericEventDefinition;
class MasterworkBoostPropertyConfiguration;
class QuestLineConfiguration;
class StartQuestLineOperation;
class TeamMemberDefinition;

// How far the player has come in one active quest line.
class QuestLineProgress {
public:
    int32_t ActiveQuestLineId = 0;  // given by the server
    int32_t NextQuestIndex = 0;     // as many were won
    bool EndStoryShown = false;
    bool RewardsCollected = false;
    int64_t ExpirationTime = 0;
    std::optional<std::string> ConfigId;
    QuestLineDifficulty Difficulty = QuestLineDifficulty::None;  // this and the event tell which line can stand in
    std::string EventOrigin;
    std::optional<std::vector<int32_t>> Scores;  // the best of each quest of an event
    std::optional<IndexedDictionary<std::string, int32_t>> OwnedWeaponIdToUsedCount;
    std::optional<OrderedSet<int32_t>> CollectedProgressChests;
    int32_t EarnedProgressChests = 0;  // the first ones: they stay his, whatever stages and chests new rules bring
    bool MasterworkCooldownWarningShown = false;
    std::optional<OrderedSet<std::string>> UsedOwnedHeroIds;

    bool IsCompleted(const QuestLineConfiguration& questLine) const;
    int32_t TotalScore() const;
    int32_t GetScore(int32_t levelIndex) const;

    // The last chest needs the whole line; the others stand at equal distances before it.
    bool HasReachedProgressChest(const QuestLineConfiguration& questLine, int32_t chestIndex) const;
    bool CanCollectQuestLineProgressChest(const QuestLineConfiguration& questLine, int32_t chestIndex) const;
    bool IsProgressChestCollected(int32_t chestIndex) const;
    void CollectProgressChest(int32_t chestIndex);

    void MarkHeroesAsUsed(std::span<const TeamMemberDefinition> teamMembers);
    void MarkWeaponsAsUsed(std::span<const TeamMemberDefinition> teamMembers);
    int32_t GetBattlesUsedCount(std::string_view ownedWeaponId) const;

    // The id of a status effect for each member that is not empty; empty text for one with the default weapon.
    std::vector<std::string> GetMasterworkStatusEffects(std::span<const TeamMemberDefinition> teamMembers,
                                                        const MasterworkBoostPropertyConfiguration& property,
                                                        const GameProgress& progress) const;

    MODEL(QuestLineProgress)
};

// The quest lines that the player has started, by the server's id of the active line.
class QuestsState {
public:
    IndexedDictionary<int32_t, std::shared_ptr<QuestLineProgress>> QuestProgresses;

    void Init(GameProgress& progress, bool firstTime);

    bool IsUnlocked() const;  // by the player's level, or because he has begun
    bool HasProgress(int32_t activeQuestLineId) const { return QuestProgresses.ContainsKey(activeQuestLineId); }
    const QuestLineProgress* GetProgress(int32_t activeQuestLineId) const;  // none for a line that was not started
    QuestLineProgress* GetProgress(int32_t activeQuestLineId);
    std::optional<std::string> GetEventOrigin(int32_t activeQuestLineId) const;  // none for an unknown line
    // The run of its event in which a started line is played, which may have been made longer since. None outside
    // events, and for one that the calendar no longer has.
    const GenericEventDefinition* GetEventRun(int32_t activeQuestLineId, const EventsConfiguration& calendar) const;
    std::vector<int32_t> GetLinesOfSameRun(int32_t activeQuestLineId) const;  // with itself; alone outside events

    bool CanCollectQuestLineRewards(int32_t activeQuestLineId) const;
    bool CanCollectQuestLineProgressChest(int32_t activeQuestLineId, int32_t chestIndex) const;

    // ---- for the rules ----

    void StartQuestLine(const StartQuestLineOperation& operation);
    void AdvanceQuestLine(int32_t activeQuestLineId);
    void ConcludeQuestLine(const ConcludeQuestLineOperation& operation);
    void CollectQuestLineRewards(const CollectQuestLineRewardsOperation& operation);
    OperationResult CollectQuestLineProgressChest(CollectQuestLineProgressChestOperation& operation);

    // Keeps the better of this score and the quest's best; answers the total of this one.
    int32_t ApplyEventQuestBattleResult(const EventBattleScore& score);

private:
    const QuestLineConfiguration* GetConfiguration(int32_t activeQuestLineId) const;
    void RemoveObsoleteQuestProgresses();

    GameProgress* _progress = nullptr;

    MODEL(QuestsState)
};

}  // namespace morvik
