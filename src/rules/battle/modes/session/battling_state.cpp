/*
 * Keeps the stored battle playable by replaying its recorded actions under the current
 * configuration. Init attempts the replay when the state is loaded and holds back a failure in
 * _replayFailure instead of throwing it. Each later action first makes sure that the replay is
 * done, then is checked and paid for where it costs something, and only then performed.
 * ResetBattleData drops the battle and logs a failure that was held back.
 */
#include "rules/battle/modes/battling_state.h"

#include "core/json/json_handler.h"
#include "core/support/logging.h"
#include "rules/battle/board/battle_logic.h"
#include "rules/battle/modes/battle_data.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/opponent_data.h"
#include "rules/battle/modes/war_team.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/mission_events.h"
#include "rules/missions/missions_state.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"

// The stored battle: bringing it back, and playing it.

namespace morvik {

// _replayFailure is not listed: Init clears it and finds it out anew.
MODEL_MEMBERS(BattlingState) = {
    MEMBER(BattleData, Optional),
    MEMBER(RaidOpponent, Optional, IgnoreInHash),
    MEMBER(RaidEventOpponent, Optional, IgnoreInHash),
    MEMBER(_lastRaidOpponent, Optional, IgnoreInHash),
    MEMBER(WarOpponent, Optional, IgnoreInHash),
    MEMBER(LastPveTeamUsed),
    MEMBER(LastPvpTeamUsed),
    MEMBER(LastTitanTeamUsed),
    MEMBER(_opponentsByOutpost, IgnoreInHash),
    MEMBER(_pvpShield),
};

void BattlingState::Init(GameProgress& progress, bool firstTime) {
    // Has to come first, since Config() and the replay both read through _progress.
    _progress = &progress;
    _replayFailure = nullptr;
    if (BattleData) {
        // New rules reckon its result. Whoever still shows the battle keeps the record that he has.
        if (BattleData->Initialized() && &BattleData->Logic->Config() != &Config()) BattleData = Clone(BattleData);
        try {
            ReplayCurrentBattleActionsIfNeeded();
        } catch (const std::exception&) {
            // Kept rather than thrown, so that one bad battle does not stop the rest of the
            // progress from loading.
            _replayFailure = std::current_exception();
        }
    }
    _pvpShield.Init(progress, firstTime);
}

const LogicConfiguration& BattlingState::Config() const { return *_progress->Config; }

// Needs a stored battle. Callers go through here before they touch Logic, which exists only once
// the record has been initialized.
BattleData& BattlingState::ReplayCurrentBattleActionsIfNeeded() {
    GLH::AssertNotNull(BattleData);
    BattleData->ReplayIfNeeded(_progress->Config);
    return *BattleData;
}

void BattlingState::ResetBattleData() {
    BattleData.reset();
    if (!_replayFailure) return;
    try {
        // Rethrown only to get at the exception for the log. The exchange clears the field first,
        // so a failure is logged once.
        std::rethrow_exception(std::exchange(_replayFailure, nullptr));
    } catch (const std::exception& failure) {
        Logging::LogException("A battle that cannot be replayed is dropped", failure);
    }
}

// Nothing is paid for an action that the battle refuses.
void BattlingState::PerformBattleAction(const PerformBattleActionOperation& operation) {
    morvik::BattleData& battle = ReplayCurrentBattleActionsIfNeeded();
    const BattleAction& action = Present(operation.BattleAction);
    const BattleActionType type = action.ActionType();
    // Only these two types cost something, so only they are checked ahead of payment; the others
    // go straight to PerformAction.
    if (type == BattleActionType::ReviveHeroes || type == BattleActionType::UseItem) {
        GLH::AssertEqual(battle.Logic->CanPerformAction(action), BattleActionResultCode::Ok);
    }
    if (type == BattleActionType::ReviveHeroes) PayForRevive();
    if (type == BattleActionType::UseItem) {
        const std::string& itemId = static_cast<const UseItemAction&>(action).ItemId;
        _progress->AddItem(itemId, -1);
        _progress->Missions->ProcessEvent(BattleItemsUsedMissionEvent(itemId, 1));
    }
    battle.PerformAction(operation.BattleAction);
}

// The tutorial's free continue returns before both the revival check and the price. Otherwise the
// price is looked up by the count of revives as it stands before this one is performed.
void BattlingState::PayForRevive() {
    if (_progress->Tutorials->IsModifierEnabled(GameLogicModifier::FreeBattleContinue)) return;
    GLH::Assert(BattleData->RevivalAllowed());
    _progress->AddGold(-Config().Shop->ReviveHeroesGoldPrice(BattleData->Logic->HeroesRevivedTimes));
}

}  // namespace morvik
