#pragma once

#include <string>

#include "engine/assets/data_file.h"

namespace morvik {

// "Configuration/SocialConfig": the addresses of the game's pages.
class SocialClientConfiguration : public engine::DataFile {
public:
    static const SocialClientConfiguration& Get();  // ask anew each time

    std::string FacebookLink, TwitterLink, YoutubeLink, RedditLink, ForumLink;

    DATA_FILE(SocialClientConfiguration)
};

}  // namespace morvik
