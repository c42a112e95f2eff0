/*
 * Works out what others may see of a player: his profile, level and trophies, with raid results
 * that still wait among his pending operations counted in. DescribePlayer takes the trophies from
 * TrophiesOf, so both give the same number.
 */
#include "server/public_data.h"

#include "rules/model/level/progression_state.h"
#include "rules/pvp/raid_season_operations.h"
#include "rules/pvp/raid_season_state.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"
#include "server/world.h"

namespace morvik {

int32_t TrophiesOf(World& world, ServerPlayer& player) {
    int32_t trophies = world.StateOf(player).SeasonTrophies();
    for (const auto& pending : player.PendingOperations) {
        // Goes in queue order, each raid building on the count before it. Pending operations of
        // other kinds leave the count as it is.
        if (const auto* raid = dynamic_cast<const ApplyPvpBattleResultOperation*>(pending.get()))
            trophies = raid->TrophiesAfter(trophies, world.StateOf(player).RaidSeasonState->SeasonStartTime);
    }
    return trophies;
}

// Leaves other fields of data untouched, such as Alliance; callers set those themselves.
void DescribePlayer(PlayerData& data, World& world, ServerPlayer& player) {
    const GameProgress& state = world.StateOf(player);
    data.Id = player.PlayerId;
    data.Name = state.Profile->Name;
    data.AvatarId = state.Profile->AvatarId;
    data.AvatarBackgroundId = state.Profile->AvatarBackgroundId;
    data.AvatarPinId = state.Profile->AvatarPinId;
    data.SeasonBundleFrameActive = state.ValorFrameEnabledAndShown();
    data.XpLevel = state.Progression->XpLevel;
    data.Trophies = TrophiesOf(world, player);
}

PlayerData PlayerDataOf(World& world, ServerPlayer& player) {
    PlayerData data;
    DescribePlayer(data, world, player);
    return data;
}

}  // namespace morvik
