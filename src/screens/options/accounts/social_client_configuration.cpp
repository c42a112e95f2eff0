/*
 * Loads the addresses of the game's pages from a data asset and returns them by reference; the
 * field table lists the members that are read from it.
 */
#include "screens/options/accounts/social_client_configuration.h"

#include "engine/assets/assets.h"
#include "engine/scene/field_types.h"
#include "rules/common/glh.h"

namespace morvik {

DATA_FILE_FIELDS(SocialClientConfiguration) = {FIELD(FacebookLink), FIELD(TwitterLink), FIELD(YoutubeLink),
                                               FIELD(RedditLink), FIELD(ForumLink)};

const SocialClientConfiguration& SocialClientConfiguration::Get() {
    return Present(engine::Assets::Load<SocialClientConfiguration>("Configuration/SocialConfig").get());
}

}  // namespace morvik
