/*
 * Looks after whom the player may fight and what raids leave behind. Opponents for outposts are
 * stored by the text form of the level id, while the raid opponent is a single one that a rematch
 * can bring back. Requests and rerolls are checked and charged here, but no opponent is chosen.
 * Raid results, once applied, move resources, settle revenge and end up in the history.
 */
#include <algorithm>

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/opponent_data.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/watchtower_state.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/raid_season_state.h"
#include "rules/pvp/raids_history.h"
#include "rules/state/game_progress.h"

// Opponents, the results of raids, and the shield against them.

namespace morvik {

// For callers that know an opponent is there; TryGetOpponentForOutpost is for those who have to
// ask.
const OpponentData& BattlingState::GetOpponentForOutpost(const LevelId& levelId) const {
    return Present(GLH::Resolve(levelId.ToString(), _opponentsByOutpost));
}

// Null when the outpost has no opponent. The pointer is only borrowed from the map, so it should
// not be kept across a SetOpponentForOutpost for the same level.
const OpponentData* BattlingState::TryGetOpponentForOutpost(const LevelId& levelId) const {
    return GLH::Lookup(_opponentsByOutpost, levelId.ToString()).get();
}

// Null takes the entry out instead of storing an empty one; FinishPvpBattle uses this once an
// outpost is won.
void BattlingState::SetOpponentForOutpost(const LevelId& levelId, std::shared_ptr<OpponentData> opponent) {
    if (opponent) {
        _opponentsByOutpost.SetItem(levelId.ToString(), std::move(opponent));
    } else {
        _opponentsByOutpost.Remove(levelId.ToString());
    }
}

const SimpleCost& BattlingState::GetRerollCost() const {
    // Levels count from 1 and the list from 0: a stronghold of level 5 pays the cost at index 4.
    return At(Config().Battle->PvpRerollCosts, _progress->Base->Stronghold().Level - 1);
}

OperationResult BattlingState::CanReroll() const { return GetRerollCost().CanApply(*_progress); }

void BattlingState::RequestOpponent(const RequestOpponentOperation& operation) {
    GLH::Assert(_progress->Base->HasWatchtower());
    // Before the raid season is initialized, the season trophies are taken off by adding their
    // negative: 120 are passed as -120.
    if (!_progress->RaidSeasonTrophies->IsInitialized()) _progress->AddTrophies(-_progress->SeasonTrophies(), true);
    // A first request is free, and so is a reroll marked as Free.
    if (operation.Reroll && !operation.Free) GetRerollCost().Apply(*_progress);
}

void BattlingState::RematchPvpRaid() {
    // The opponent of the last lost raid comes first, then the current one. This shared pointer
    // keeps him alive through the reset below.
    const std::shared_ptr<OpponentData> opponent = _lastRaidOpponent ? _lastRaidOpponent : RaidOpponent;
    GLH::AssertNotNull(opponent);
    // With a maximum of 2, counts of 0 and 1 pass and 2 is refused. Both checks come before any
    // change, so a refused rematch leaves the opponents as they were.
    GLH::Assert(_progress->RaidsHistory->GetOpponentRetryCount(opponent->Id) < Config().Battle->PvpMaxRetries);
    RaidOpponent = opponent;
    _lastRaidOpponent.reset();
}

void BattlingState::ApplyRaidResult(const RaidResult& raidResult) {
    GLH::Assert(_progress->Base->HasWatchtower());
    // What raiders take, they take from the watchtower.
    WatchtowerState& tower = *_progress->Base->GetWatchtower();
    // A loss arrives as a negative delta and the tower expects a positive amount, hence the sign
    // change: -30 removes 30 as of the raid's server time. Zero and gains go to the player's own
    // stock.
    if (raidResult.IronDelta < 0) {
        tower.RetroactivelyRemoveResource(ResourceType::Iron, -raidResult.IronDelta, raidResult.ServerTime);
    } else {
        _progress->AddIron(raidResult.IronDelta, false);
    }
    if (raidResult.FoodDelta < 0) {
        tower.RetroactivelyRemoveResource(ResourceType::Food, -raidResult.FoodDelta, raidResult.ServerTime);
    } else {
        _progress->AddFood(raidResult.FoodDelta, false);
    }
    _progress->AddRecruits(raidResult.RecruitsReward, false);

    RaidsHistory& history = *_progress->RaidsHistory;
    // Only the player's own attacks can settle an earlier raid. A victory marks it as revenged, a
    // defeat uses up one retry and stops at zero.
    if (RaidResult* wrong = raidResult.IsDefense ? nullptr : history.FindRaidToRevenge(raidResult.Opponent.Id)) {
        if (raidResult.Victory) {
            wrong->Revenged = true;
        } else {
            wrong->RetriesLeft = std::max(0, wrong->RetriesLeft - 1);
        }
    }
    // Added last: wrong points at an entry of this history, which should not change while the
    // pointer is in use.
    history.AddResult(raidResult);
}

void BattlingState::ApplyPvpEventResult(const PvpEventRaidResult& result) {
    _progress->PvpEvents->RaidHistory.push_back(result);
}

void BattlingState::ActivateOrExtendPvpShield(const std::string& id, int32_t duration) {
    _pvpShield.ActivateOrExtendShield(id, duration);
}

void BattlingState::DisablePvpShield() {
    // A shield that is already off must not be disabled again, so the change recorded below stands
    // for a real one.
    GLH::Assert(_pvpShield.ShieldEnabled());
    _pvpShield.DisableShield();
    _progress->RecordChange(PvpShieldStateChanged());
}

}  // namespace morvik
