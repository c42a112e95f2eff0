#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/json/model.h"
#include "core/random/deterministic_random.h"
#include "rules/common/entity.h"
#include "rules/configuration/day_of_week.h"
#include "rules/map/level_configuration.h"
#include "rules/map/quests/quest_line_difficulty.h"

namespace morvik {

class QuestLineConfiguration;
class QuestLineProgress;

// One battle of a quest line, with what it gives.
class QuestConfiguration {
public:
    static constexpr int32_t AlternativeRewardsDefaultChancePerMil = 500;

    LevelConfiguration Level;
    int32_t RecommendedTeamPower = 0;
    int32_t GoldReward = 0;
    std::string AvatarReward;
    std::vector<EntityIdWithAmount> HeroRewards;
    std::vector<EntityIdWithAmount> WeaponRewards;
    std::vector<EntityIdWithAmount> ItemRewards;
    std::vector<EntityIdWithAmount> ItemRewardsAlternative;
    std::vector<EntityType> DisplayedEntities;
    int32_t LootTier = 0;
    int32_t XpLevelRequirement = 0;
    int32_t AlternativeRewardsCustomChance = 0;  // per mil; below 1 for the default

    // Screens and battle each draw from a fresh one, so that a quest gives what it has shown.
    static DeterministicRandom Random(int32_t activeQuestLineId, int32_t questIndex);
    const std::vector<EntityIdWithAmount>& DrawLoot(IRandom& random) const;

    // Follows the strength that the battle will draw, in steps of ten.
    std::string GetRecommendedTeamPower(int32_t activeQuestLineId, int32_t questIndex,
                                        const QuestLineConfiguration& questLine) const;
    std::vector<EntityIdWithAmount> GetDisplayedRewards(const std::vector<EntityIdWithAmount>& drawnLoot) const;

    MODEL(QuestConfiguration)
};

class QuestLineConfiguration {
public:
    static constexpr int32_t NoQuestLineId = -1;  // as the id of an active line

    std::string Id;
    QuestLineDifficulty Difficulty = QuestLineDifficulty::None;
    std::string EventOrigin;           // empty outside events
    std::string RarityRequirementsId;  // this one and the next are empty for none
    std::string HeroClassGroupRequirementsId;
    int32_t Duration = 0;
    std::string LootProvince;  // whose reward pools the battles draw from
    int32_t LootItemLimit = 0;
    std::vector<QuestConfiguration> Quests;
    int32_t MinDifficultyMultiplierPerMil = 0;
    int32_t MaxDifficultyMultiplierPerMil = 0;
    std::vector<EntityIdWithAmount> CompletionRewards;
    std::vector<std::string> ProgressChests;  // ids of loot chests
    int32_t MinimumAllianceScore = 0;

    bool IsSpecial() const { return Difficulty == QuestLineDifficulty::Special; }
    bool Rare() const { return Difficulty == QuestLineDifficulty::RecurringRare; }
    bool IsSeasonal() const;
    bool IsClassQuest() const { return Difficulty == QuestLineDifficulty::ClassQuest; }
    bool IsMercenary() const { return Difficulty == QuestLineDifficulty::EventMercenary; }
    bool IsMasterwork() const { return Difficulty == QuestLineDifficulty::EventMasterwork; }
    bool IsAllianceEvent() const;
    bool IsZombie() const { return Difficulty == QuestLineDifficulty::EventZombie; }
    bool IsLegendsQuest() const { return Difficulty == QuestLineDifficulty::Legends; }
    bool IsMonsterIsland() const { return Difficulty == QuestLineDifficulty::EventMonsterIsland; }
    bool IsCostume() const { return Difficulty == QuestLineDifficulty::RecurringCostume; }
    bool EventQuestLine() const { return !EventOrigin.empty(); }
    bool HasTeamRequirements() const { return !RarityRequirementsId.empty() || !HeroClassGroupRequirementsId.empty(); }

    int32_t GetDifficultyIndex(int32_t levelIndex) const;  // the number that a quest is shown with

    MODEL(QuestLineConfiguration)
};

// Short chains of battles outside the campaign. The server decides which of them are active.
class QuestsConfiguration {
public:
    using QuestLineTable = IndexedDictionary<std::string, std::shared_ptr<QuestLineConfiguration>>;

    static constexpr std::string_view LevelPrefix = "quest_";  // of a quest level's province id

    bool Enabled = false;
    int32_t PlayerLevelRequirement = 0;
    int32_t QuestProgressExpirationDelay = 0;  // seconds for which an expired line's progress is kept
    QuestLineTable QuestLines;                 // recurring, special and those of events
    QuestLineTable ClassQuestLines;
    QuestLineTable LegendsQuestLines;

    // The server's calendar.
    int32_t MapPositionsCount = 0;
    int32_t SimultaneousRecurringQuestsCount = 0;
    int32_t RareQuestMinimumGapDays = 0;
    int32_t RareQuestMaximumGapDays = 0;
    int32_t WeaponQuestIntervalDays = 0;
    int32_t UncommonQuestProbabilityPerMil = 0;
    int32_t SpecialQuestGapSeconds = 0;
    std::vector<DayOfWeek> ClassQuestsActiveDays;
    int32_t ClassQuestTimeOfDayHours = 0;

    void Init();  // gives every quest's level its id

    static std::string GetQuestLineId(const LevelId& levelId);

    // None for an unknown line.
    const QuestLineConfiguration* GetQuestLineConfiguration(std::string_view questLineId) const;
    const QuestLineConfiguration* GetQuestLineConfiguration(const LevelId& levelId) const;
    // The line that somebody has begun. The last of its kind stands in for one that has left the configuration since.
    const QuestLineConfiguration* LineOf(const QuestLineProgress& begun) const;
    const QuestLineConfiguration* LineOf(std::string_view id, QuestLineDifficulty difficulty,
                                         std::string_view eventOrigin) const;

    const QuestConfiguration& GetQuestConfiguration(const LevelId& levelId) const;  // fails for an unknown one

    MODEL(QuestsConfiguration)
};

}  // namespace morvik
