/*
 * Lists what each answer to an operation carries and makes the answers known under their Id; the
 * header only forward-declares OpponentData and WarOpponent, so their full types are included
 * here.
 */
#include "net/messages/operation_response.h"

#include "rules/battle/modes/opponent_data.h"
#include "rules/battle/modes/war_team.h"

namespace morvik {

MODEL_MEMBERS(OperationResponse) = {TYPE_TAG(Id)};
MODEL_MEMBERS(AckResponse) = {};
MODEL_MEMBERS(StartBattleResponse) = {MEMBER(Random)};
MODEL_MEMBERS(OpponentDataResponse) = {MEMBER(Data, Optional), MEMBER(Status)};
MODEL_MEMBERS(WarOpponentResponse) = {MEMBER(Opponent, Optional)};
MODEL_MEMBERS(ValidateInviteResponse) = {MEMBER(InviteSenderId), MEMBER(ValidationState)};
MODEL_MEMBERS(HexMapActionResponse) = {MEMBER(Error, Optional)};

// Hands out one acknowledgement, made at the first call and shared by all callers, which works
// because it has no fields that one of them could change.
const std::shared_ptr<AckResponse>& AckResponse::Ack() {
    static const auto ack = std::make_shared<AckResponse>();
    return ack;
}

void AddOperationResponses() {
    ModelFamilyOf<OperationResponse>()
        .Add<AckResponse>()
        .Add<StartBattleResponse>()
        .Add<OpponentDataResponse>()
        .Add<WarOpponentResponse>()
        .Add<HexMapActionResponse>()
        .Add<ValidateInviteResponse>();
}

}  // namespace morvik
