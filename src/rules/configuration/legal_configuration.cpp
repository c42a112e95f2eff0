/*
 * Registers the legal settings with the JSON model and picks the set of addresses for a player's
 * language, falling back to English.
 */
#include "rules/configuration/legal_configuration.h"

namespace morvik {

MODEL_MEMBERS(LegalUrlConfiguration) = {
    MEMBER(Language),           MEMBER(TermsOfServiceUrl),           MEMBER(PrivacyPolicyUrl),
    MEMBER(PersonalizedAdsUrl), MEMBER(MigratingToPrivacyPolicyUrl),
};
// MappedBy names the field inside an entry that serves as its key in LegalUrls, so an entry's
// Language decides where Localized finds it.
MODEL_MEMBERS(LegalConfiguration) = {
    MEMBER(TermsOfServiceCurrentVersion),
    MEMBER(LegalUrlPostFixForCacheBusting),
    MEMBER(TermsOfServicePopupEnabled),
    MEMBER(CaliforniaConsumerPrivacyActEnabled),
    MEMBER(GdprTermsCurrentVersion),
    MEMBER(UkAgeGateCooldownSeconds),
    MEMBER(PrivacyPolicyMigrationNotificationStartDate),
    MEMBER(PrivacyPolicyMigrationNotificationEndDate),
    MEMBER(DebugForceCaliforniaConsumerPrivacyActForAllUsers, Optional),
    MEMBER(LegalUrls, MappedBy("language")),
};

const LegalUrlConfiguration& LegalConfiguration::Localized(LanguageType language) const {
    // Only the requested language is tested; English is fetched unchecked, so LegalUrls has to
    // hold an English entry. With that entry alone, a request for another language yields the
    // English addresses.
    return LegalUrls.Item(LegalUrls.ContainsKey(language) ? language : LanguageType::English);
}

}  // namespace morvik
