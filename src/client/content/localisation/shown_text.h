#pragma once

#include <string>

#include "rules/common/text_key.h"

namespace morvik::Language {

// The text as players read it. What is newer than this game's texts has only a key, and is called by the part of it
// that can be read: "heroes.name.night_owl" is "Night owl".
std::string GetShownText(const TextKey& key);

}  // namespace morvik::Language
