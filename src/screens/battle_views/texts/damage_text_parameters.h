#pragma once

#include <cstdint>
#include <string>

#include "core/support/vectors.h"
#include "rules/common/text_key.h"
#include "ui/toolkit/widgets/icons/icon_type.h"

namespace morvik {

enum class BattleTextType : int32_t;

// A number or a word that is to rise over a battler.
struct DamageTextParameters {
    morvik::TextKey TextKey;
    BattleTextType Type{};
    int32_t Column = -1;  // of the board, or none
    bool IsHeroText = false;
    bool IsInfoText = false;                    // a word
    std::string StatusEffectId = {};            // whose icon it shows
    IconType Icon = IconType::MissingGraphics;  // that is none
    float NextTextDelay = 0.05f;
    bool IsFriendlyEffect = false;
    bool IsChainStrikeMiss = false;  // shown however soon after another miss
    Vector2 AnchoredPosition = {};
    int32_t MaxWidth = 0;
};

}  // namespace morvik
