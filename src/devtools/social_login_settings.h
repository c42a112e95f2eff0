#pragma once

#include <string>
#include <vector>

#include "engine/assets/data_file.h"

namespace morvik {

struct FacebookCredentials {
    std::string Id;

    FIELD_STRUCT(FacebookCredentials)
};

struct PlatformCredentials {
    std::string Id;
    std::string Name;

    FIELD_STRUCT(PlatformCredentials)
};

// "Configuration/SocialLoginSettings": made-up people for the stand-ins of the sign-in services. A tour becomes one of
// them by "identity N". Their tokens are the stand-ins' business, and stand in no file.
class SocialLoginSettings : public engine::DataFile {
public:
    std::vector<FacebookCredentials> AllFacebookCredentials;
    std::vector<PlatformCredentials> AllPlatformCredentials;

    void Activate(size_t index) const;  // the next sign-in, to either service, is that person's

    DATA_FILE(SocialLoginSettings)
};

}  // namespace morvik
