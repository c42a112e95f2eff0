#pragma once

#include "core/json/enum_names.h"

namespace morvik {

// The names travel.
MORVIK_ENUM(PendingOperationType, IncomingMail, FacebookReward, TitanResult, AllianceWarResult, ShowPopup, ApplyCost,
            MarkAsReturningUser, ApplyPvpBattleResult, PvpEventRewards, AllianceLeft, ApplyEventQuestBattleResult,
            ApplyEventFinalResults, ApplyAllianceEventFinalResults, ContinueWithRandom, WarChestCompleted,
            TriggerWarOptOut, SuccessfulInviteResult, ApplyPvpSeasonRewards, HexMapRewards)

}  // namespace morvik
