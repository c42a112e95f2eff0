#pragma once

#include <string_view>

namespace morvik {

// The tag of a dialog which tells that the session has ended. While it stands, the only way on is a new connection:
// a screen that is asked for late, by a fade or a load that was under way, does not open.
inline constexpr std::string_view SessionEndTag = "SessionEnd";

}  // namespace morvik
