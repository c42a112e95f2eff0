#include "rules/configuration/legal_configuration.h"

namespace morvik {

MODEL_MEMBERS(LegalConfiguration) = {
    MEMBER(TermsOfServiceCurrentVersion),
    MEMBER(TermsOfServicePopupEnabled),
    MEMBER(CaliforniaConsumerPrivacyActEnabled),
    MEMBER(DebugForceCaliforniaConsumerPrivacyActForAllUsers, Optional),
};

}  // namespace morvik
