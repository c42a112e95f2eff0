#pragma once

#include "core/support/event.h"
#include "engine/services/stand_in.h"

namespace morvik::engine {

// Links from outside that open the app at a certain place.
class LinkService {
public:
    Event<std::string> LinkReceived;  // the whole address
    std::string LaunchLink;           // with which the app was started, until somebody takes it
};

// Lets another app send a text.
class ShareSheet {
public:
    virtual ~ShareSheet() = default;
    virtual void Share(std::string_view text) = 0;
};

// Decides when the player is asked to rate the app in the store.
class RatingService {
public:
    virtual ~RatingService() = default;
    virtual bool PromptDue() const = 0;
    virtual void PromptWhenOnline() = 0;
    virtual void RateNow() = 0;  // opens the store's page
    virtual void RemindLater() = 0;
    virtual void Decline() = 0;

    Event<> PromptWanted;  // the game shows its own screen
};

// The services of the engine's vendor: the store waits for them, and they count sessions.
class GamingServices {
public:
    virtual ~GamingServices() = default;
    virtual void Start(std::string_view environment, std::function<void(std::string error)> answer) = 0;
    virtual bool Started() const = 0;
    virtual void SetDataCollection(bool allowed) = 0;
    // Counts sessions even before the start; it never reports performance or device statistics.
    virtual void SetBuiltInAnalytics(bool allowed) = 0;
};

class ShareSheetStandIn final : public ShareSheet, public StandIn {
public:
    ShareSheetStandIn() : StandIn("ShareSheet") {}
    void Share(std::string_view text) override;  // by way of the clipboard
};

class RatingStandIn final : public RatingService, public StandIn {
public:
    bool Due = false;

    RatingStandIn() : StandIn("Rating") {}
    bool PromptDue() const override { return Due; }
    void PromptWhenOnline() override {
        Record("PromptWhenOnline");
        Answer([this] { PromptWanted.Fire(); });
    }
    void RateNow() override {
        Record("RateNow");
        Tell("options.phone.store");
    }
    void RemindLater() override { Record("RemindLater"); }
    void Decline() override { Record("Decline"); }
};

class GamingServicesStandIn final : public GamingServices, public StandIn {
public:
    std::string Error;

    GamingServicesStandIn() : StandIn("GamingServices") {}
    void Start(std::string_view environment, std::function<void(std::string)> answer) override {
        Record("Start", environment);
        Answer([this, answer] {
            _started = Error.empty();
            answer(Error);
        });
    }
    bool Started() const override { return _started; }
    void SetDataCollection(bool allowed) override { Record("SetDataCollection", allowed); }
    void SetBuiltInAnalytics(bool allowed) override { Record("SetBuiltInAnalytics", allowed); }

private:
    bool _started = false;
};

}  // namespace morvik::engine
