#pragma once

#include "core/json/enum_names.h"

namespace morvik {

// The languages of the game's texts, of alliances and of chat rooms.
MORVIK_ENUM(LanguageType, Arabic, Danish, German, English, Spanish, French, Korean, Indonesian, Italian, Dutch,
            Norwegian, Japanese, Polish, Portuguese, Russian, Finnish, Swedish, Turkish, ChineseSimplified,
            ChineseTraditional, EnglishUnitedKingdom = 100, EnglishCanada, EnglishInternational, PortugueseBrazil,
            Romanian = 120, Belgian, Hungarian, Filipino, Vietnamese, Ukrainian, Mexican, Undefined = -1,
            International = -2)

}  // namespace morvik
