#pragma once

#include <string>

#include "rules/common/text_key.h"

namespace morvik {

class PlayerBannedResponse;

struct RestartTexts {
    TextKey Title;
    TextKey Message;
};

// The code's own texts, or those of its kind. One of no known kind is logged as an error.
RestartTexts RestartTextsOf(const std::string& shownCode);
TextKey BanMessageOf(const PlayerBannedResponse& ban);

}  // namespace morvik
