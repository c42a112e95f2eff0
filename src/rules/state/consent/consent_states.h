#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "core/json/model.h"

// The player's legal decisions. They are part of the state, so that they follow the account to every device.

namespace morvik {

class GameProgress;

// To personalised adverts.
class GdprConsentState {
public:
    int32_t LastUpdateTermsVersion = 0;  // 0: never decided

    void Init(const GameProgress& progress) { _progress = &progress; }

    bool HasAcceptedCurrentTerms() const { return _termsAccepted && !ShouldAskForConsent(); }
    bool ShouldAskForConsent() const;

    void UpdateConsent(int32_t version, bool agreed);

private:
    bool _termsAccepted = false;
    const GameProgress* _progress = nullptr;

    MODEL(GdprConsentState)
};

class UkAgeGateState {
public:
    int64_t AcceptTime = 0;

    bool AgeConfirmed() const { return AcceptTime > 0; }
    void AcceptAgeGate(int64_t time);  // only once

    MODEL(UkAgeGateState)
};

class UserCentricsConsentState {
public:
    std::optional<std::string> ControllersId;  // of the player's session at the consent service

    void UpdateControllerId(const std::string& controllerId) { ControllersId = controllerId; }

    MODEL(UserCentricsConsentState)
};

// The notice that the privacy policy has changed.
class SeenPrivacyPolicyMigrationState {
public:
    int64_t TimeSeenAt = 0;

    bool HasSeenLegalMigrationInfo(int64_t startTime) const { return TimeSeenAt >= startTime; }
    void UpdateSeenLegalMigration(int64_t time) { TimeSeenAt = time; }

    MODEL(SeenPrivacyPolicyMigrationState)
};

}  // namespace morvik
