/*
 * Keeps a borrowed pointer to the texts in use and falls back on empty ones.
 */
#include "rules/battle/skills/special_texts.h"

namespace morvik {

namespace {
const SpecialTexts* UsedSpecialTexts = nullptr;
}

const SpecialTexts& SpecialTexts::Current() {
    static const SpecialTexts none;
    return UsedSpecialTexts ? *UsedSpecialTexts : none;
}

// Null brings the empty texts back.
void SpecialTexts::Use(const SpecialTexts* texts) { UsedSpecialTexts = texts; }

}  // namespace morvik
