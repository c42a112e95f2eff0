#pragma once

#include <map>

#include "core/json/enum_names.h"
#include "engine/services/stand_in.h"

namespace morvik::engine {

MORVIK_ENUM(ConsentInteraction, NoInteraction, AcceptAll, DenyAll, Granular)

struct ConsentAnswer {
    ConsentInteraction Interaction = ConsentInteraction::NoInteraction;
    std::string ControllerId;              // of the player's session, to be restored later
    std::map<std::string, bool> Consents;  // by the template id of each partner's service
};

// Asks the player which partners may use his data. Errors are texts, empty when all went well.
class ConsentService {
public:
    using Ready = std::function<void(std::string error, bool shouldCollect, const ConsentAnswer& present)>;
    using Dismissed = std::function<void(const ConsentAnswer&)>;

    virtual ~ConsentService() = default;

    virtual void Initialize(std::string_view settingsId, Ready answer) = 0;
    virtual void Reset() = 0;  // it has to be initialised again
    virtual void RestoreSession(std::string_view controllerId, Ready answer) = 0;
    virtual void ShowFirstLayer(Dismissed answer) = 0;
    virtual void ShowSecondLayer(Dismissed answer) = 0;  // in detail
};

class ConsentStandIn final : public ConsentService, public StandIn {
public:
    std::string Error;
    bool ShouldCollect = false;
    ConsentAnswer Present{ConsentInteraction::AcceptAll, "controller-1", {}};

    ConsentStandIn() : StandIn("Consent") {}
    void Initialize(std::string_view settingsId, Ready answer) override {
        Record("Initialize", settingsId);
        Answer([this, answer] { answer(Error, ShouldCollect, Present); });
    }
    void Reset() override { Record("Reset"); }
    void RestoreSession(std::string_view controllerId, Ready answer) override {
        Record("RestoreSession", controllerId);
        Answer([this, answer] { answer(Error, ShouldCollect, Present); });
    }
    void ShowFirstLayer(Dismissed answer) override {
        Record("ShowFirstLayer");
        Answer([this, answer] { answer(Present); });
    }
    void ShowSecondLayer(Dismissed answer) override {
        Record("ShowSecondLayer");
        Tell("options.phone.partners");
        Answer([this, answer] { answer(Present); });
    }
};

}  // namespace morvik::engine
