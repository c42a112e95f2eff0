#pragma once

#include <map>
#include <set>

#include "core/support/event.h"
#include "engine/services/stand_in.h"

namespace morvik::engine {

// Shows rewarded video adverts, one at a time for each placement. Errors are texts, empty when all went well.
class AdvertService {
public:
    virtual ~AdvertService() = default;

    virtual void Start(std::string_view appId, std::string_view signature) = 0;
    virtual bool HasPlacement(std::string_view placement) const = 0;
    virtual void Load(std::string_view placement) = 0;
    virtual bool IsReady(std::string_view placement) const = 0;
    virtual void Show(std::string_view placement) = 0;

    virtual void SetSubjectToCoppa(bool subject) = 0;
    virtual void SetCcpaConsent(bool given) = 0;
    virtual void SetSubjectToGdpr(bool subject) = 0;
    virtual void SetGdprConsent(bool given) = 0;
    virtual void SetPartnerConsents(const std::map<std::string, bool>& consents) = 0;
    virtual void SetDataProcessingOptions(std::string_view option, int32_t country, int32_t state) = 0;  // empty: none

    Event<std::string> Started;                           // error
    Event<std::string, std::string, std::string> Loaded;  // placement, partner id, error
    Event<std::string, std::string> Shown, Rewarded, Closed, Clicked, ImpressionRecorded;  // placement, error
    Event<std::string, std::string> RevenueReported;                                       // placement, data as JSON
    Event<std::string> Failed;  // an error of the service itself
};

// Fires only the events that answer Start, Load and Show. The others are public members, so
// whoever holds the object can fire them.
class AdvertStandIn final : public AdvertService, public StandIn {
public:
    // Read when the answer runs and not when the request is made. Each stays in force until it is
    // changed.
    std::string StartError, LoadError, ShowError;
    // When false, an advert is shown and closed without Rewarded in between.
    bool GivesReward = true;

    AdvertStandIn() : StandIn("Adverts") {}
    void Start(std::string_view appId, std::string_view) override;
    // Any name but an empty one counts as known.
    bool HasPlacement(std::string_view placement) const override { return !placement.empty(); }
    void Load(std::string_view placement) override;
    bool IsReady(std::string_view placement) const override { return _ready.contains(placement); }
    void Show(std::string_view placement) override;

    // This and the setters below are only recorded; they have no influence on later answers.
    void SetSubjectToCoppa(bool subject) override { Record("SetSubjectToCoppa", subject); }
    void SetCcpaConsent(bool given) override { Record("SetCcpaConsent", given); }
    void SetSubjectToGdpr(bool subject) override { Record("SetSubjectToGdpr", subject); }
    void SetGdprConsent(bool given) override { Record("SetGdprConsent", given); }
    void SetPartnerConsents(const std::map<std::string, bool>& consents) override {
        Record("SetPartnerConsents", consents);
    }
    void SetDataProcessingOptions(std::string_view option, int32_t country, int32_t state) override {
        Record("SetDataProcessingOptions", option, country, state);
    }

private:
    // The transparent comparison lets IsReady look up a string_view without building a string.
    std::set<std::string, std::less<>> _ready;
};

}  // namespace morvik::engine
