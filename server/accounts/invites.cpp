/*
 * Gives players friend codes, records who invited whom and tells the inviter once the invited
 * player has reached a set level. The code and the counted flag sit in a player's InviteNote, the
 * inviter's id in the invited player's ViralityState. A typed code is turned into that id at once,
 * so the later steps no longer need the code.
 */
#include "core/support/string_utils.h"
#include "net/messages/player_messages.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/level/progression_state.h"
#include "rules/social/invites/virality_configuration.h"
#include "rules/social/invites/virality_operations.h"
#include "rules/social/invites/virality_state.h"
#include "rules/state/game_progress.h"
#include "server/accounts/accounts.h"
#include "server/public_data.h"
#include "server/server_tables.h"

namespace morvik {

class InviteNote {
public:
    std::string FriendCode;  // made when it is first asked for
    bool Counted = false;    // for whoever has invited this player

    MODEL(InviteNote)
};

MODEL_MEMBERS(InviteNote) = {MEMBER(FriendCode), MEMBER(Counted)};

namespace {

constexpr size_t FriendCodeLength = 7;

// The length test also keeps an empty code from matching the first player who has not asked for a
// code yet.
ServerPlayer* FindInviter(World& world, const std::string& code) {
    if (code.size() != FriendCodeLength) return nullptr;
    for (const auto& player : world.Players()) {
        if (world.NoteOf<InviteNote>(*player).FriendCode == code) return player.get();
    }
    return nullptr;
}

void AnswerFriendCode(RequestCall& call, const GenerateFriendCodeRequest&) {
    InviteNote note = call.World.NoteOf<InviteNote>(call.Player);
    // Ends once the saved code leads back to this player: at once if he has one, otherwise after a
    // new one is saved. A code that somebody else holds is not saved, and the next round draws
    // another.
    while (FindInviter(call.World, note.FriendCode) != &call.Player) {
        note.FriendCode = NewCode(FriendCodeLength);
        if (!FindInviter(call.World, note.FriendCode)) call.World.SetNote(call.Player, note);
    }
    GenerateFriendCodeResponse response;
    response.Code = note.FriendCode;
    call.Answer(response);
}

// The first inviter stays.
void ValidateInviteCode(OperationCall& call, const ValidateInviteCodeOperation& operation) {
    ViralityState& invites = *call.State.Virality;
    if (!invites.HasValidInvite()) {
        const ServerPlayer* const inviter =
            FindInviter(call.World, StringUtils::ToUpperInvariant(operation.InviteCode));
        // InvitedBy gets a value on failure, too, which the dereference below relies on.
        invites.InvitedBy = inviter && inviter != &call.Player && invites.CanBeInvited() ? inviter->PlayerId : "";
    }
    invites.InviteValidationState =
        invites.HasValidInvite() ? InviteValidationState::Success : InviteValidationState::InvalidCodeFailure;
    const auto response = std::make_shared<ValidateInviteResponse>();
    response->InviteSenderId = *invites.InvitedBy;
    response->ValidationState = invites.InviteValidationState;
    call.Response = response;
}

void CountInviteWhenDue(OperationCall& call, const Operation&) {
    const GameProgress& state = call.State;
    if (!state.Virality->HasValidInvite() ||
        state.Progression->XpLevel < state.Config->Virality->InviteSenderRewardClaimedAtXpLevel)
        return;
    InviteNote note = call.World.NoteOf<InviteNote>(call.Player);
    // The flag is saved before the inviter is looked up, so an invitation counts once even if he
    // is not found. With a reward level of 5, operations at level 4 return above, the first at 5
    // gets past this line and later ones stop here.
    if (std::exchange(note.Counted, true)) return;
    call.World.SetNote(call.Player, note);
    if (ServerPlayer* const inviter = call.World.FindPlayer(*state.Virality->InvitedBy)) {
        call.World.Push(*inviter, std::make_shared<InviteSenderSuccessfulInviteResultPendingOperation>());
    }
}

}  // namespace

void AddInviteAnswers(ServerTables& tables) {
    tables.OnRequest<GenerateFriendCodeRequest>(AnswerFriendCode);
    tables.OnOperation<ValidateInviteCodeOperation>(ValidateInviteCode);
    tables.AfterOperation.push_back(CountInviteWhenDue);
    tables.OnRequest<GetInviteSenderUserNameRequest>([](RequestCall& call, const auto&) {
        ServerPlayer* const inviter =
            call.World.FindPlayer(call.World.StateOf(call.Player).Virality->InvitedBy.value_or(""));
        GetInviteSenderUserNameResponse response;
        if (inviter) response.UserName = PlayerDataOf(call.World, *inviter).Name;
        call.Answer(response);
    });
}

}  // namespace morvik
