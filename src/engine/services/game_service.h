#pragma once

#include <optional>

#include "core/json/enum_names.h"
#include "engine/services/stand_in.h"

namespace morvik::engine {

MORVIK_ENUM(SignInResult, Success, Cancelled, InternalError)

struct GameServicePlayer {
    std::string Id;
    std::string Name;
};

// The platform's own sign-in for games.
class GameService {
public:
    virtual ~GameService() = default;

    virtual void SignIn(std::function<void(SignInResult)> answer) = 0;
    virtual void SignInSilently(std::function<void(SignInResult)> answer) = 0;  // without asking the player
    virtual std::optional<GameServicePlayer> Player() const = 0;                // none while nobody is signed in
    // A code that the game's server can redeem once; empty when there is none.
    virtual void RequestServerCode(bool forceRefresh, std::function<void(std::string code)> answer) = 0;

    virtual void UnlockAchievement(std::string_view id) = 0;
    virtual void IncrementAchievement(std::string_view id, int32_t amount) = 0;
    virtual void ShowAchievements() = 0;
};

class GameServiceStandIn final : public GameService, public StandIn {
public:
    SignInResult Result = SignInResult::Success;
    GameServicePlayer Account{"", "Player One"};  // without an id, each installation signs in as somebody else
    bool GivesServerCodes = true;
    std::string LastServerCode;
    bool SignedIn = false;

    GameServiceStandIn() : StandIn("GameService") {}
    void SignIn(std::function<void(SignInResult)> answer) override;
    void SignInSilently(std::function<void(SignInResult)> answer) override;  // where the player has signed in before
    std::optional<GameServicePlayer> Player() const override {
        return SignedIn ? std::optional(Account) : std::nullopt;
    }
    void RequestServerCode(bool forceRefresh, std::function<void(std::string)> answer) override;
    void UnlockAchievement(std::string_view id) override { Record("UnlockAchievement", id); }
    void IncrementAchievement(std::string_view id, int32_t amount) override {
        Record("IncrementAchievement", id, amount);
    }
    void ShowAchievements() override {
        Record("ShowAchievements");
        Tell("options.phone.achievements");
    }
};

}  // namespace morvik::engine
