/*
 * Signs a player in without a real game service, and remembers on the device that it once worked,
 * so that a later silent sign-in can succeed.
 */
#include "engine/services/game_service.h"

#include "core/support/sign_in_proof.h"
#include "engine/device/device.h"
#include "engine/device/preferences.h"

namespace morvik::engine {

namespace {

constexpr const char* SignedInBeforeKey = "signed_in_before";

std::unique_ptr<Preferences> GameServiceMemory() { return Preferences::InFile(Folders::Private() + "/game_service"); }

}  // namespace

void GameServiceStandIn::SignIn(std::function<void(SignInResult)> answer) {
    Record("SignIn");
    if (Account.Id.empty()) Account.Id = "player-" + Device::Current().UniqueId;
    Answer([this, answer] {
        SignedIn = Result == SignInResult::Success;
        const std::unique_ptr<Preferences> memory = GameServiceMemory();
        if (SignedIn) memory->SetInt(SignedInBeforeKey, 1);
        // Saved before the caller hears of it, so a silent sign-in made from within the answer
        // finds the key.
        memory->Save();
        answer(Result);
    });
}

void GameServiceStandIn::SignInSilently(std::function<void(SignInResult)> answer) {
    // A Result other than success is passed on by SignIn too; these calls appear in the record as
    // "SignIn".
    if (Result != SignInResult::Success || GameServiceMemory()->Has(SignedInBeforeKey))
        return SignIn(std::move(answer));
    Record("SignInSilently");
    Answer([answer] { answer(SignInResult::Cancelled); });
}

void GameServiceStandIn::RequestServerCode(bool forceRefresh, std::function<void(std::string)> answer) {
    Record("RequestServerCode", forceRefresh);
    LastServerCode = GivesServerCodes ? SignInProof::Issue(SignInProof::GameService, Account.Id) : "";
    // The code travels by copy, since another request may overwrite LastServerCode before the
    // answer runs.
    Answer([code = LastServerCode, answer] { answer(code); });
}

}  // namespace morvik::engine
