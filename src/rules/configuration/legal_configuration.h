#pragma once

#include <cstdint>
#include <string>

#include "core/json/model.h"
#include "rules/state/language_type.h"

namespace morvik {

class LegalUrlConfiguration {
public:
    LanguageType Language = LanguageType::English;
    std::string TermsOfServiceUrl;
    std::string PrivacyPolicyUrl;
    std::string PersonalizedAdsUrl;
    std::string MigratingToPrivacyPolicyUrl;

    MODEL(LegalUrlConfiguration)
};

// Which legal texts are current, where they are, and which prompts are switched on.
class LegalConfiguration {
public:
    int32_t TermsOfServiceCurrentVersion = 0;
    std::string LegalUrlPostFixForCacheBusting;  // for every address that is opened
    bool TermsOfServicePopupEnabled = false;
    bool CaliforniaConsumerPrivacyActEnabled = false;
    int32_t GdprTermsCurrentVersion = 0;
    int32_t UkAgeGateCooldownSeconds = 0;  // after an answer that was too young
    int64_t PrivacyPolicyMigrationNotificationStartDate = 0;
    int64_t PrivacyPolicyMigrationNotificationEndDate = 0;
    bool DebugForceCaliforniaConsumerPrivacyActForAllUsers = false;
    IndexedDictionary<LanguageType, LegalUrlConfiguration> LegalUrls;

    const LegalUrlConfiguration& Localized(LanguageType language) const;  // else the English ones

    MODEL(LegalConfiguration)
};

}  // namespace morvik
