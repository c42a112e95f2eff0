#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/json/model.h"
#include "core/json/owned.h"
#include "rules/common/entity.h"
#include "rules/state/timed_resource_state.h"

namespace morvik {

class LootConfiguration;

// What a mission measures; mission_goals.cpp tells how, and what each takes as its subject.
MORVIK_ENUM(MissionGoal, ConstructBuildings, UpgradeBuilding, CollectResource, CollectResourceFromBattles,
            CollectResourceFromPveBattles, CollectResourceFromPvpBattles, AccumulateResource, SpendResource,
            TrainHeroes, LevelUpHero, AscendHero, LevelUpWeapon, AscendWeapon, LevelUpXHeroes, AscendXHeroes,
            LevelUpHeroesXTimes, LevelUpXWeapons, AscendXWeapons, LevelUpWeaponsXTimes, DisassembleWeapon,
            CraftBattleItems, UseBattleItems, CollectItemsFromBattles, CollectItemsOfTypeFromBattles, PlayPveBattles,
            WinPveBattles, WinConsecutivePveBattles, WinPveBattlesWithStageProperty, WinQuestBattles, KillPveEnemies,
            KillEnemies, KillEnemiesOfType, KillSpecificPveEnemy, KillQuestPveEnemy, PlayPvpBattles,
            PlayAllianceWarBattles, WinPvpBattles, WinConsecutivePvpBattles, KillPvpEnemies, WinAllianceWarBattles,
            KillPvpEnemiesInWar, PlayTitanBattles, KillTitans, KillTitansOfStars, UseSummons, CompleteSeason1Levels,
            CompleteSeason2Levels, CompleteSeason2HardModeLevels, CompleteSeason1HardModeLevels, SendFriendInvite,
            CompleteChallengeEvent, GainXp, OpenWantedMissionChest)

class MissionDefinition {
public:
    std::string Id;  // of its texts
    std::string Icon;
    int32_t RequiredStrongholdLevel = 0;  // a track waits for it
    std::string RequiredProvince;         // while it is locked, a track's mission is hidden and counts nothing
    MissionGoal Goal = MissionGoal::ConstructBuildings;
    std::string GoalSubject;
    int32_t SubjectAmount = 0;  // for the description only
    int32_t GoalAmount = 0;
    int32_t GoldReward = 0;
    std::vector<EntityIdWithAmount> Entities;
    int32_t ChallengeSeasonPointsReward = 0;

    MODEL(MissionDefinition)
};

// Missions that are done one after another.
class MissionTrackConfiguration {
public:
    std::string Id;
    std::vector<MissionDefinition> Missions;
    bool Disabled = false;  // the server replaces such a daily track; the rules do not look at it
    int32_t DailyGroup = 0;
    std::string RequiredQuestLine;  // the track is hidden until this line was started once

    MODEL(MissionTrackConfiguration)
};

class WantedMissionConfiguration {
public:
    std::string Id;  // its mission's too
    MissionDefinition Mission;
    int32_t CooldownDuration = 0;  // seconds
    int32_t LootTier = 0;          // from 1
    bool Rare = false;

private:
    void NameMission() { Mission.Id = Id; }

    MODEL(WantedMissionConfiguration)
};

// A mission of a quest line, which can be completed again and again.
class QuestMissionConfiguration {
public:
    std::string QuestLineId;
    morvik::MissionDefinition MissionDefinition;
    Owned<LootConfiguration> Loot;

    MODEL(QuestMissionConfiguration)
};

class MissionsConfiguration {
public:
    using TrackTable = IndexedDictionary<std::string, std::shared_ptr<MissionTrackConfiguration>>;
    using WantedTable = IndexedDictionary<std::string, std::shared_ptr<WantedMissionConfiguration>>;

    static constexpr std::string_view CompleteHardModeAreasTrackId = "season1_hardmode_provinces";

    TrackTable MissionTracks;
    WantedTable WantedMissions;
    IndexedDictionary<std::string, std::shared_ptr<QuestMissionConfiguration>> QuestMissions;
    TrackTable ChallengeSeasonMissionTracks;
    std::vector<std::shared_ptr<LootConfiguration>> WantedMissionLootTiers;  // that of tier 1 first
    int32_t RareWantedMissionCooldownMin = 0;  // in collected common missions, like the next two
    int32_t RareWantedMissionCooldownMax = 0;
    int32_t RareWantedMissionInitialCooldown = 0;
    int32_t SkipCooldownFullCost = 0;
    int32_t MaxSkips = 0;
    int32_t WantedTitanAllianceHoppingCooldown = 0;  // seconds
    TimedResourceConfiguration SkipsResourceConfig;

    // Gathered by Init.
    WantedTable CommonWantedMissions;  // one for each slot, in their order
    WantedTable RareWantedMissions;
    TrackTable ChallengeSeasonDailyMissionTracks;  // those whose id begins with "daily"

    void Init();
    void InitLootTiers();

    MODEL(MissionsConfiguration)
};

}  // namespace morvik
