/*
 * Runs the board of wanted missions and the war chest. A slot's mission counts events until it is
 * won; collecting it picks the next mission and starts a cooldown, after which CatchUp() begins
 * that mission. The table is keyed by the mission a slot shows, so a new mission also means a new
 * key, and all slots share one countdown to the next rare mission. Both kinds of collection take
 * two passes of the same operation: the first changes the state and asks for a random, the second
 * draws the loot with the server's.
 */
#include "core/support/logging.h"
#include "rules/common/glh.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/configuration/owed.h"
#include "rules/missions/mission_events.h"
#include "rules/missions/mission_operations.h"
#include "rules/missions/missions_configuration.h"
#include "rules/missions/missions_state.h"
#include "rules/missions/wanted_mission_state.h"
#include "rules/shop/loot/loot_configuration.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"

// The wanted missions and the war chest.

namespace morvik {

// One slot for each common mission of the configuration, wherever new rules have moved it. Those that show another one
// stand in between. A slot whose mission is gone begins anew, and keeps the chest that waits in it.
void MissionsState::InitWantedMissions() {
    const MissionsConfiguration& config = MissionsConfig();
    // The table is emptied and rebuilt in the order of the configuration, while the old one keeps
    // the slots at hand. The others are those showing a rare mission or one that is no longer
    // common.
    const auto stored = std::exchange(WantedMissions, {});
    const auto others = GLH::Where(
        stored.Values(), [&](const auto& slot) { return !config.CommonWantedMissions.ContainsKey(Present(slot).Id); });
    auto nextOther = others.begin();
    for (int32_t index = 0; index < config.CommonWantedMissions.Count(); index++) {
        const std::string& commonId = config.CommonWantedMissions.GetAt(index).Key;
        auto slot = GLH::Lookup(stored, commonId);
        // A common mission takes its own slot first, then the next of the others, then a new one.
        // With A, B and C configured and A, rare R and C stored, R takes the place of B.
        if (!slot) slot = nextOther == others.end() ? std::make_shared<WantedMissionState>() : *nextOther++;
        // A slot whose mission still exists keeps it along with its progress; only its place may
        // change.
        if (slot->Id == commonId || config.RareWantedMissions.ContainsKey(slot->Id)) {
            slot->Index = index;
            slot->Init(*_gameProgress);
        } else {
            const bool isWon = slot->CanCollectRewards;
            slot->Reset(index, commonId, *_gameProgress);
            slot->CanCollectRewards = isWon;
            slot->Init(*_gameProgress);
        }
        WantedMissions.Add(slot->Id, slot);
    }
    // Where there are fewer slots by now, a chest that waits keeps its own until it is opened.
    for (; nextOther != others.end(); ++nextOther) {
        const std::shared_ptr<WantedMissionState>& slot = *nextOther;
        if (!slot->CanCollectRewards || config.WantedMissions.Empty()) continue;
        // An index just past the common missions marks a surplus slot.
        // CollectWantedMissionRewards() recognises it by this and removes the slot instead of
        // drawing a next mission for it. Several surplus slots may share the index.
        slot->Index = config.CommonWantedMissions.Count();
        slot->Init(*_gameProgress);
        WantedMissions.Add(slot->Id, slot);
    }
}

std::vector<const WantedMissionState*> MissionsState::GetWantedMissions() const {
    std::vector<const WantedMissionState*> slots;
    for (const auto& slot : WantedMissions.Values()) slots.push_back(slot.get());
    return slots;
}

int32_t MissionsState::FeedWantedMissions(const MissionEvent& event) {
    return GLH::Count(WantedMissions.Values(), [&](const auto& slot) {
        // Only slots that are counting receive the event; the result is the number of those whose
        // Refresh() answered true.
        if (!slot->IsCounting()) return false;
        slot->ActiveMission->ProcessEvent(event);
        return slot->Refresh();
    });
}

// The mission that was drawn at the collection begins when the cooldown is over.
void MissionsState::CatchUp() {
    _wantedSkips.CatchUp();
    // The slots come as a list of their own, in the order in which their cooldowns ended. Each is
    // reset to the id it already shows, as that was chosen at the collection.
    for (const auto& slot : GetExpiredMissions()) slot->Reset(slot->Index, slot->Id, *_gameProgress);
}

std::vector<std::shared_ptr<WantedMissionState>> MissionsState::GetExpiredMissions() const {
    auto slots = GLH::Where(WantedMissions.Values(), [](const auto& slot) { return slot->CooldownTimer.Finished(); });
    std::ranges::stable_sort(slots, {}, [](const auto& slot) { return slot->CooldownTimer.EndTime(); });
    return slots;
}

OperationResult MissionsState::CollectWantedMissionRewards(CollectWantedMissionRewardsOperation& operation) {
    if (!operation.HasRandom()) {
        WantedMissionState& slot = *GLH::Resolve(operation.Id, WantedMissions);
        slot.CollectRewards();
        // A regular slot gets its next mission at once, chosen with the local random. A surplus
        // slot has no common mission to return to and leaves the table, so its reference must not
        // be used afterwards.
        if (slot.Index < MissionsConfig().CommonWantedMissions.Count()) {
            GenerateNextWantedMission(slot, Present(operation.UnsafeRandom));
        } else {
            WantedMissions.Remove(operation.Id);
        }
        RecordUpdate();
        return OperationResult::NeedRandom;
    }
    // By the second pass the slot shows its next mission or is gone, so the reward is found by the
    // operation's id in the configuration, not through the slot.
    const auto& wanted = *Present(OwedEntry(*_gameProgress->Config, MissionsConfig().WantedMissions, operation.Id));
    DeterministicRandom random = operation.GetServerRandom();
    ShopLogic& shop = *_gameProgress->Shop;
    operation.EntitiesReceived = wanted.Mission.Goal == MissionGoal::KillPvpEnemies
                                     ? shop.ApplyRaidsWantedMissionRewards(random)
                                     : shop.ApplyWantedMissionReward(wanted.LootTier, random);
    // Opening a chest is itself an event for missions. It is sent in the second pass only, so one
    // collection counts once.
    ProcessEvent(OpenWantedMissionChestEvent());
    return OperationResult::Ok;
}

// The slot's common mission again; every few times a rare one that no slot shows.
void MissionsState::GenerateNextWantedMission(WantedMissionState& slot, IRandom& random) {
    const MissionsConfiguration& config = MissionsConfig();
    std::string nextId = config.CommonWantedMissions.GetAt(slot.Index).Key;
    // A count above the present maximum, as when new rules have lowered it, is drawn anew;
    // otherwise the next rare mission would take longer than they allow.
    if (_rareWantedMissionCooldown > config.RareWantedMissionCooldownMax) {
        _rareWantedMissionCooldown = GenerateNextRareWantedMissionCooldown(random);
    }
    // The slot still shows the mission just collected, and only common ones count down. A count of
    // 2 drops to 1 and the common mission returns; a count of 1 drops to 0 and a rare one is due.
    if (!slot.Config().Rare) _rareWantedMissionCooldown--;
    if (_rareWantedMissionCooldown <= 0) {
        // The next count is drawn before it is known whether a rare mission is free. If the slots
        // show all of them already, this turn passes and the common one returns.
        _rareWantedMissionCooldown = GenerateNextRareWantedMissionCooldown(random);
        const std::vector<std::string> candidates =
            GLH::Except(config.RareWantedMissions.Keys(), WantedMissions.Keys());
        if (!candidates.empty()) {
            nextId = At(candidates, random.NextInt(static_cast<int32_t>(candidates.size())));
            slot.MissionPausedTimer.Stop();
        }
    }
    // The key has to change while slot.Id still names the old mission, because Reset() gives the
    // slot its new id.
    WantedMissions.ChangeKey(slot.Id, nextId);
    slot.Reset(slot.Index, nextId, *_gameProgress);
    slot.StartCooldown();
}

int32_t MissionsState::GenerateNextRareWantedMissionCooldown(IRandom& random) const {
    return random.NextInt(MissionsConfig().RareWantedMissionCooldownMin, MissionsConfig().RareWantedMissionCooldownMax);
}

void MissionsState::SkipWantedMissionCooldown(const SkipWantedMissionCooldownOperation& operation) {
    // A skip must be in stock before it is spent. CatchUp() at the end lets the mission begin at
    // once instead of at the next regular call.
    GLH::Assert(_wantedSkips.GetCurrentAmount() > 0);
    _wantedSkips.AddAmount(-1);
    GLH::Resolve(operation.Id, WantedMissions)->SkipTimer();
    CatchUp();
}

void MissionsState::ApplyWantedTitanAllianceHoppingCooldown() {
    for (const auto& slot : WantedMissions.Values()) {
        // The pause concerns titan missions alone; slots with other goals go on counting.
        if (slot->Config().Mission.Goal != MissionGoal::KillTitans) continue;
        slot->PauseMission(MissionsConfig().WantedTitanAllianceHoppingCooldown);
    }
}

// ---- the war chest ----

namespace {

// The player's share of the points, rounded up to whole tiers; 0 for no loot.
int64_t WarChestTier(const WarChestState& chest, int64_t tiers) {
    if (chest.PlayerPoints < 1) return 0;
    if (chest.AlliancePoints < 1) {
        Logging::LogWarning("A war chest has points of the player but none of the alliance");
        return 0;
    }
    // Adding the divisor less one rounds up. With 5 tiers and 100 alliance points, 20 points give
    // 199 / 100 = 1 and 21 give 204 / 100 = 2. The minimum caps a share above the whole, and
    // without tiers the result is 0. The 64-bit tier count widens the product beyond 32 bits.
    return std::min((chest.AlliancePoints + chest.PlayerPoints * tiers - 1) / chest.AlliancePoints, tiers);
}

}  // namespace

void MissionsState::CompleteWarChest(int32_t playerPoints, int32_t alliancePoints, int32_t allianceId) {
    if (_gameProgress->Config->HouseRules) {
        _warChestState->Complete(playerPoints, alliancePoints, allianceId);
    } else {
        _warChestState->Fill(playerPoints, alliancePoints, allianceId);
    }
}

OperationResult MissionsState::CollectWarChest(CollectWarChestOperation& operation) {
    if (!operation.HasRandom()) {
        _warChestState->Collect();
        return OperationResult::NeedRandom;
    }
    const auto& tiers = _gameProgress->Config->Alliance->WarChestLootTiers;
    operation.EntitiesReceived.clear();
    // Tiers count from 1, hence the index one lower. At 0 no random is drawn and the list stays
    // empty, but the chest is still completed below.
    if (const int64_t tier = WarChestTier(*_warChestState, std::ssize(tiers)); tier > 0) {
        DeterministicRandom random = operation.GetServerRandom();
        operation.EntitiesReceived = _gameProgress->Shop->ApplyLoot(At(tiers, tier - 1), random);
    }
    // The points are copied to the operation before MakeWayForNext() gives the state over to the
    // next chest.
    operation.PlayerPoints = _warChestState->PlayerPoints;
    operation.AlliancePoints = _warChestState->AlliancePoints;
    _warChestState->MakeWayForNext();
    return OperationResult::Ok;
}

}  // namespace morvik
