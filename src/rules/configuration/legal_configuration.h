#pragma once

#include <cstdint>

#include "core/json/model.h"

namespace morvik {

// Which legal texts are current and which prompts are switched on.
class LegalConfiguration {
public:
    int32_t TermsOfServiceCurrentVersion = 0;
    bool TermsOfServicePopupEnabled = false;
    bool CaliforniaConsumerPrivacyActEnabled = false;
    bool DebugForceCaliforniaConsumerPrivacyActForAllUsers = false;

    MODEL(LegalConfiguration)
};

}  // namespace morvik
