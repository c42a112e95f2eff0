#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace morvik {

class ServerTables;

// Why nobody may be called so: "too_short", "too_long", "invalid", "reserved" or "offensive". None for a good name.
std::optional<std::string> FindNameError(std::string_view name);

bool ShowsAnything(std::string_view name);  // in the game's fonts

void AddNameAnswers(ServerTables& tables);

}  // namespace morvik
