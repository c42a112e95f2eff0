/*
 * Describes how the mission rules are read from JSON and prepares what is derived from them. Init
 * splits the wanted missions into common and rare ones and picks out the daily season tracks,
 * while InitLootTiers initialises the loot of wanted missions and quest lines. Both work on the
 * tables that were read, so they have to run after reading.
 */
#include "rules/missions/missions_configuration.h"

#include "rules/common/glh.h"
#include "rules/shop/loot/loot_configuration.h"

namespace morvik {

MODEL_MEMBERS(MissionDefinition) = {
    MEMBER(Id),
    MEMBER(Icon),
    MEMBER(RequiredStrongholdLevel, Optional),
    MEMBER(RequiredProvince, OrEmpty),
    MEMBER(Goal),
    MEMBER(GoalSubject, OrEmpty),
    MEMBER(SubjectAmount, Optional),
    MEMBER(GoalAmount),
    MEMBER(GoldReward, Optional),
    MEMBER(Entities),
    MEMBER(ChallengeSeasonPointsReward, Optional),
};

MODEL_MEMBERS(MissionTrackConfiguration) = {
    MEMBER(Id),
    MEMBER(Missions),
    MEMBER(Disabled, Optional),
    MEMBER(DailyGroup, Optional),
    MEMBER(RequiredQuestLine, OrEmpty),
};

// NameMission overwrites the id of the inner mission with that of the row, so the two agree
// whatever the data says.
MODEL_MEMBERS(WantedMissionConfiguration) = {
    MEMBER(Mission), MEMBER(CooldownDuration), MEMBER(LootTier), MEMBER(Rare), MEMBER(Id), AFTER_READ(NameMission),
};

MODEL_MEMBERS(QuestMissionConfiguration) = {MEMBER(QuestLineId), MEMBER(MissionDefinition), MEMBER(Loot)};

// The three tables that Init gathers are not listed, as they do not come from the data.
MODEL_MEMBERS(MissionsConfiguration) = {
    MEMBER(MissionTracks, MappedBy("id")),
    MEMBER(WantedMissions, MappedBy("id")),
    MEMBER(QuestMissions, MappedBy("questLineId")),
    MEMBER(ChallengeSeasonMissionTracks, MappedBy("id")),
    MEMBER(WantedMissionLootTiers),
    MEMBER(RareWantedMissionCooldownMin),
    MEMBER(RareWantedMissionCooldownMax),
    MEMBER(RareWantedMissionInitialCooldown),
    MEMBER(SkipCooldownFullCost),
    MEMBER(MaxSkips),
    MEMBER(WantedTitanAllianceHoppingCooldown),
    MEMBER(SkipsResourceConfig),
};

void MissionsConfiguration::Init() {
    // Init starts from the full tables, so each wanted mission lands in exactly one of the two
    // groups.
    CommonWantedMissions = GLH::Where(WantedMissions, [](const auto& wanted) { return !wanted->Rare; });
    RareWantedMissions = GLH::Where(WantedMissions, [](const auto& wanted) { return wanted->Rare; });
    ChallengeSeasonDailyMissionTracks =
        GLH::Where(ChallengeSeasonMissionTracks, [](const auto& track) { return track->Id.starts_with("daily"); });
}

void MissionsConfiguration::InitLootTiers() {
    for (const auto& loot : WantedMissionLootTiers) Present(loot).Init();
    for (const auto& mission : QuestMissions.Values()) mission->Loot->Init();
}

}  // namespace morvik
