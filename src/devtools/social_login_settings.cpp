#include "devtools/social_login_settings.h"

#include "engine/scene/field_types.h"
#include "engine/services/game_service.h"
#include "engine/services/services.h"
#include "engine/services/social_network.h"

namespace morvik {

FIELD_STRUCT_FIELDS(FacebookCredentials) = {FIELD(Id)};
FIELD_STRUCT_FIELDS(PlatformCredentials) = {FIELD(Id), FIELD(Name)};
DATA_FILE_FIELDS(SocialLoginSettings) = {FIELD(AllFacebookCredentials), FIELD(AllPlatformCredentials)};

void SocialLoginSettings::Activate(size_t index) const {
    // An index past the end throws std::out_of_range. The lists are matched by position, so they
    // need equal lengths.
    const PlatformCredentials& person = AllPlatformCredentials.at(index);
    const engine::Services& services = engine::Services::Current();
    dynamic_cast<engine::GameServiceStandIn&>(*services.Game).Account = {person.Id, person.Name};
    dynamic_cast<engine::SocialNetworkStandIn&>(*services.Social).Account = {AllFacebookCredentials.at(index).Id,
                                                                             person.Name};
}

}  // namespace morvik
