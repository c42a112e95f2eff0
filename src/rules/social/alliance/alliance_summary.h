#pragma once

#include <cstdint>
#include <string>

#include "core/json/model.h"

namespace morvik {

// An alliance's name and banner, as chat, wars, leaderboards and profiles show it.
class AllianceSummary {
public:
    int32_t Id = 0;
    std::string Name;
    std::string SymbolId;
    std::string FlagId;
    int32_t ColorPrimaryIndex = 0;
    int32_t ColorSecondaryIndex = 0;

    MODEL(AllianceSummary)
};

}  // namespace morvik
