#pragma once

#include <cstdlib>
#include <string>

namespace morvik {

// By what the outside services know this app. The environment gives them; the stand-ins need none.
struct ServiceSettings {
    static std::string AttributionDeveloperKey() { return Read("MORVIK_ATTRIBUTION_KEY"); }
    static std::string StoreId() { return Read("MORVIK_STORE_ID"); }
    static std::string TcfConfigurationId() { return Read("MORVIK_CONSENT_SETTINGS_ID"); }
    static std::string SupportPlatformId() { return Read("MORVIK_SUPPORT_PLATFORM_ID"); }
    static std::string SupportDomain() { return Read("MORVIK_SUPPORT_DOMAIN"); }

private:
    static std::string Read(const char* name) {
        const char* const value = std::getenv(name);
        return value ? value : "";
    }
};

}  // namespace morvik
