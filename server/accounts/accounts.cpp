/*
 * Answers the requests that link an account to a social identity or move a device to another
 * account, by a sign-in proof or by a code. What must be remembered lies in an AccountNote per
 * player. A device is itself a player, the one as whom it registered: its PlaysAs leads to the
 * account it uses, and the account's PlayedOn leads back to the device. A switch merely changes
 * the device's note, and AccountIdOf turns that into the account to use at a login.
 * AddAccountAnswers hooks the handlers into the server's tables.
 */
#include "server/accounts/accounts.h"

#include <algorithm>

#include "core/support/sign_in_proof.h"
#include "net/messages/account_messages.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/building_state.h"
#include "rules/shop/rewards/facebook_reward.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "rules/state/pending_operation_type.h"
#include "server/credentials.h"
#include "server/public_data.h"
#include "server/server_tables.h"

namespace morvik {

class AccountNote {
public:
    std::string PlaysAs;   // of the device that registered as this player; empty: this player
    std::string PlayedOn;  // the player as whom the device of the last login registered; empty: this player
    std::vector<std::string> OtherGames;  // players that the device can go back to, the next one first
    std::vector<std::string> SocialIds;
    std::vector<std::string> RedeemedSerials;  // of the game service's codes for those ids
    std::string CodeDigest;                    // of the transfer or import code
    int64_t CodeEndTime = 0;
    int32_t WrongCodes = 0;  // each within an hour of the one before
    int64_t LastWrongCodeTime = 0;

    MODEL(AccountNote)
};

// All nine fields are listed, so a new field of AccountNote wants its entry here.
MODEL_MEMBERS(AccountNote) = {
    MEMBER(PlaysAs),
    MEMBER(PlayedOn),
    MEMBER(SocialIds),
    MEMBER(CodeDigest),
    MEMBER(CodeEndTime),
    MEMBER(WrongCodes),
    MEMBER(LastWrongCodeTime),
    MEMBER(RedeemedSerials, OrEmpty),
    MEMBER(OtherGames, OrEmpty),
};

namespace {

// The lengths differ on purpose of use: FindOwnerOfCode compares the length first, so a transfer
// code does not pass as an import code, although both kinds share the one CodeDigest.
constexpr size_t TransferCodeLength = 6, ImportCodeLength = 7;
constexpr int64_t CodeLifetime = 3600, WrongCodeMemory = 3600;
constexpr int32_t MaxWrongCodes = 10;
// Every device signs in as somebody of its own. What a service gives out is some 30 characters long.
constexpr size_t MostIdentities = 100, LongestIdentity = 200, RememberedSerials = 1000;

// Works on a copy and stores it afterwards. The change must therefore not store a note for the
// same player itself, as that would be overwritten at the end.
template <class Change>
void ChangeAccount(World& world, ServerPlayer& player, Change change) {
    AccountNote note = world.NoteOf<AccountNote>(player);
    change(note);
    world.SetNote(player, note);
}

// Goes through the players one by one and takes the first match, leaving out made-up ones. The
// pointer refers to a player that the world owns; null means no match.
template <class Test>
ServerPlayer* FindAccount(World& world, Test test) {
    for (const auto& player : world.Players()) {
        if (!player->IsMadeUp() && test(world.NoteOf<AccountNote>(*player))) return player.get();
    }
    return nullptr;
}

AccountOverview OverviewOf(World& world, ServerPlayer& player) {
    AccountOverview overview;
    DescribePlayer(overview, world, player);
    // The overview's Gems are the state's Gold.
    overview.Gems = world.StateOf(player).Gold;
    overview.StrongholdLevel = world.StateOf(player).Base->Stronghold().Level;
    return overview;
}

// ---- the device: the player as whom it has registered ----

ServerPlayer& DeviceOf(RequestCall& call) { return DeviceOf(call.World, call.Player); }

// Keeps the list free of duplicates. A player who is listed already keeps the old place.
void OfferGame(AccountNote& device, const ServerPlayer& account) {
    if (std::ranges::count(device.OtherGames, account.PlayerId) == 0) device.OtherGames.push_back(account.PlayerId);
}

// From its next login on.
void SwitchDevice(RequestCall& call, const ServerPlayer& account) {
    // The account being left is offered and the new one taken off the list, so the games rotate.
    // Playing C with A and B on the list, a switch to A leaves B and C, and the next one, to B,
    // leaves C and A. On a return to the device's own player, PlaysAs holds its own id, which
    // means the same as empty.
    ChangeAccount(call.World, DeviceOf(call), [&](AccountNote& device) {
        device.PlaysAs = account.PlayerId;
        OfferGame(device, call.Player);
        std::erase(device.OtherGames, account.PlayerId);
    });
}

ServerPlayer* FindOtherGame(RequestCall& call) {
    // Ids whose player is not found are passed over, and the next one gets its turn.
    for (const std::string& id : call.World.NoteOf<AccountNote>(DeviceOf(call)).OtherGames) {
        if (ServerPlayer* const player = call.World.FindPlayer(id)) return player;
    }
    return nullptr;
}

// ---- signing in: a proof must come from the service's stand-in, for that very identity ----

// A code of the game service serves once. The account that has the identity, or is about to, remembers it.
bool RedeemServerCode(World& world, ServerPlayer& account, const SocialCredentials& credentials) {
    const std::string code = credentials.GoogleAuthCode.value_or(""), serial = SignInProof::SerialOf(code);
    // Bounds both strings before they are examined and the serial is stored.
    if (std::max(credentials.SocialId.size(), code.size()) > LongestIdentity) return false;
    if (!SignInProof::IsValid(SignInProof::GameService, credentials.SocialId, code)) return false;
    if (std::ranges::count(world.NoteOf<AccountNote>(account).RedeemedSerials, serial) > 0) return false;
    ChangeAccount(world, account, [&](AccountNote& note) {
        // The memory is per account and drops the oldest serial when the 1,001st comes in.
        note.RedeemedSerials.push_back(serial);
        if (note.RedeemedSerials.size() > RememberedSerials) note.RedeemedSerials.erase(note.RedeemedSerials.begin());
    });
    return true;
}

// The owner of the identity decides the outcome: nobody links it to the caller, the caller changes
// nothing, and somebody else means a switch, which has to be confirmed. The code is spent before
// the outcome is known, so after NeedConfirmation the confirming request has to bring a fresh one.
void AnswerSocialLogin(RequestCall& call, const SocialLoginRequest& request) {
    const std::string& id = request.SocialLogin.SocialId;
    ServerPlayer* const owner =
        FindAccount(call.World, [&](const AccountNote& note) { return std::ranges::count(note.SocialIds, id) > 0; });
    // The empty id is tested first, so that no code is redeemed for it. The serial goes to the
    // owner if there is one, otherwise to the caller who is about to become it.
    if (id.empty() || !RedeemServerCode(call.World, owner ? *owner : call.Player, request.SocialLogin))
        return call.Refuse("social_login");
    // Limits new links alone; an identity that is linked already still logs in when the account
    // has 100.
    if (!owner && call.World.NoteOf<AccountNote>(call.Player).SocialIds.size() >= MostIdentities)
        return call.Refuse("social_login");
    SocialLoginResponse response;
    if (!owner) {
        ChangeAccount(call.World, call.Player, [&](AccountNote& note) { note.SocialIds.push_back(id); });
        response.Result = SocialLoginResult::Linked;
    } else if (owner == &call.Player) {
        response.Result = SocialLoginResult::NotChanged;
    } else if (request.ConfirmSwitch) {
        SwitchDevice(call, *owner);
        response.Result = SocialLoginResult::Switched;
    } else {
        // No switch yet, but the owner goes onto the device's list of other games, so
        // FindOtherGame can find it later.
        ChangeAccount(call.World, DeviceOf(call), [&](AccountNote& device) { OfferGame(device, *owner); });
        response.Result = SocialLoginResult::NeedConfirmation;
        response.OtherAccount = OverviewOf(call.World, *owner);
    }
    call.Answer(response);
}

void AnswerFacebookLogin(RequestCall& call, const FacebookLoginRequest& request) {
    const std::string token = request.LimitedLoginTokenString.value_or(request.AuthToken);
    if (!SignInProof::IsValid(SignInProof::SocialNetwork, request.Id, token)) return call.Refuse("social_login");
    // The reward counts as received only in the state, so one that is still pending must be looked
    // for too; otherwise a second login before its arrival would push it twice.
    const bool isOnItsWay = std::ranges::any_of(call.Player.PendingOperations, [](const auto& pending) {
        return pending->OperationType() == PendingOperationType::FacebookReward;
    });
    if (!isOnItsWay && !call.World.StateOf(call.Player).Shop->FacebookRewardReceived) {
        call.World.Push(call.Player, std::make_shared<FacebookRewardPendingOperation>());
    }
    FacebookLoginOkResponse response;
    response.Id = request.Id;
    response.FullName = request.LimitedLoginUserName.value_or(PlayerDataOf(call.World, call.Player).Name);
    call.Answer(response);
}

// ---- codes: an account has one at a time, which serves once ----

std::string GiveCode(World& world, ServerPlayer& player, size_t length) {
    const std::string code = NewCode(length);
    ChangeAccount(world, player, [&](AccountNote& note) {
        // Just the digest is stored, so the code can be told to the player this once. It replaces
        // the digest of an earlier code of either kind, which stops working.
        note.CodeDigest = DigestOf(code);
        note.CodeEndTime = world.Now() + CodeLifetime;
    });
    return code;
}

// None when the code is refused, and `failure` tells why.
ServerPlayer* FindOwnerOfCode(RequestCall& call, const std::string& code, size_t length,
                              std::optional<std::string>& failure) {
    World& world = call.World;
    // This fixed word stands for the device's next other game. It needs no code, so neither the
    // tries nor an end time are looked at.
    if (code == ApplyTransferCodeRequest::OtherGame) {
        ServerPlayer* const other = FindOtherGame(call);
        if (!other) failure = "no_other_game";
        return other;
    }
    // A copy, stored again only when a wrong code is counted. Resetting the count here thus lasts
    // for this call, which is enough, since the next call comes to the same result from the old
    // time.
    AccountNote own = world.NoteOf<AccountNote>(call.Player);
    if (world.Now() - own.LastWrongCodeTime >= WrongCodeMemory) own.WrongCodes = 0;
    ServerPlayer* const owner = FindAccount(
        world, [&](const AccountNote& note) { return code.size() == length && IsDigestOf(note.CodeDigest, code); });
    // Tested before the outcome of the search, so after ten wrong codes even a right one is
    // refused. Such a refusal leaves LastWrongCodeTime alone: the hour runs from the tenth mistake
    // and is not extended by further tries.
    if (own.WrongCodes >= MaxWrongCodes) {
        failure = "too_many_tries";
    } else if (!owner) {
        failure = "unknown_code";
        // Only unknown codes count as wrong; an expired code or the player's own does not.
        own.WrongCodes++;
        own.LastWrongCodeTime = world.Now();
        world.SetNote(call.Player, own);
    } else if (owner == &call.Player) {
        failure = "own_code";
    } else if (world.NoteOf<AccountNote>(*owner).CodeEndTime <= world.Now()) {
        failure = "expired";
    }
    return failure ? nullptr : owner;
}

bool RedeemCode(RequestCall& call, const std::string& code, size_t length, std::optional<std::string>& failure) {
    ServerPlayer* const owner = FindOwnerOfCode(call, code, length, failure);
    if (!owner) return false;
    // By way of the other game, the owner may have an unrelated code open; comparing first leaves
    // that one valid.
    ChangeAccount(call.World, *owner, [&](AccountNote& note) {
        if (IsDigestOf(note.CodeDigest, code)) note.CodeDigest.clear();
    });
    SwitchDevice(call, *owner);
    return true;
}

std::string GiveImportCode(World& world, const std::vector<std::string>&) {
    // Takes the first online player in the world's order and ignores the arguments. Without one,
    // the message is returned in place of a code.
    for (const auto& player : world.Players()) {
        if (player->Online) return GiveCode(world, *player, ImportCodeLength);
    }
    return "Nobody is logged in";
}

}  // namespace

std::string AccountIdOf(World& world, const ServerPlayer& device) {
    const std::string other = world.NoteOf<AccountNote>(device).PlaysAs;
    return other.empty() ? device.PlayerId : other;
}

// The way back from an account to its device. If no player is found for PlayedOn, the account
// counts as its own device.
ServerPlayer& DeviceOf(const World& world, ServerPlayer& account) {
    ServerPlayer* const device = world.FindPlayer(world.NoteOf<AccountNote>(account).PlayedOn);
    return device ? *device : account;
}

void NotePlayedOn(World& world, ServerPlayer& account, const ServerPlayer& device) {
    // Compares addresses, so both references must be to the world's own objects. An account on its
    // own device is noted as empty, and the note is stored only if that changes something.
    const std::string playedOn = &account == &device ? "" : device.PlayerId;
    if (world.NoteOf<AccountNote>(account).PlayedOn != playedOn)
        ChangeAccount(world, account, [&](AccountNote& note) { note.PlayedOn = playedOn; });
}

std::string PublicIdOf(const ServerPlayer& account) { return account.PlayerId.substr(0, 8); }

// Turns two hex digits of the secret into one character, so the secret needs at least twice as
// many digits as the code has characters. The alphabet has 32 characters, without I, O, 0 and 1,
// which are easily confused. As 256 is a multiple of 32, they are equally likely. Example: 2b is
// 43, and 43 % 32 is 11, which gives M.
std::string NewCode(size_t length) {
    constexpr std::string_view Alphabet = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";
    const std::string secret = NewSecret();
    std::string code;
    for (size_t i = 0; i < length; i++)
        code += Alphabet[std::stoul(secret.substr(2 * i, 2), nullptr, 16) % Alphabet.size()];
    return code;
}

void AddAccountAnswers(ServerTables& tables) {
    tables.OnRequest<SocialLoginRequest>(AnswerSocialLogin);
    tables.OnRequest<FacebookLoginRequest>(AnswerFacebookLogin);
    tables.OnRequest<GenerateTransferCodeRequest>([](RequestCall& call, const auto&) {
        GenerateTransferCodeResponse response;
        response.Code = GiveCode(call.World, call.Player, TransferCodeLength);
        call.Answer(response);
    });
    tables.OnRequest<ApplyTransferCodeRequest>([](RequestCall& call, const auto& request) {
        ApplyTransferCodeResponse response;
        // Shows the account without spending the code or switching; that is left to the
        // ConfirmTransferRequest, which checks the code anew because it may have expired in
        // between.
        if (ServerPlayer* owner =
                FindOwnerOfCode(call, request.TransferCode, TransferCodeLength, response.FailureReason)) {
            response.ApplySucceeded = true;
            response.OtherAccount = OverviewOf(call.World, *owner);
        }
        call.Answer(response);
    });
    tables.OnRequest<ConfirmTransferRequest>([](RequestCall& call, const auto& request) {
        ConfirmTransferResponse response;
        response.TransferSucceeded = RedeemCode(call, request.TransferCode, TransferCodeLength, response.FailureReason);
        call.Answer(response);
    });
    tables.OnRequest<ImportProgressFromProductionRequest>([](RequestCall& call, const auto& request) {
        ImportProgressFromProductionResponse response;
        response.ImportSuccessful = RedeemCode(call, request.TransferCode, ImportCodeLength, response.FailureReason);
        // The client gets a full sentence here, while the transfer answers carry the bare reason.
        if (response.FailureReason) response.FailureReason = "The code was refused: " + *response.FailureReason;
        call.Answer(response);
    });
    tables.Commands.push_back(
        {"import-code", "", "a code by which a beta build takes over the player who is logged in", GiveImportCode});
}

}  // namespace morvik
