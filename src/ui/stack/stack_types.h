#pragma once

#include "core/json/enum_names.h"

namespace morvik {

// Off the stack, under another screen or dialog, on top.
MORVIK_ENUM(ActivityStatus, Inactive, Suspended, Active)

// How the HUD is arranged; None hides it.
MORVIK_ENUM(OverlayLayoutMode, None, Base, MapWorld, MapProvince, QuestsMap, QuestsProvince)

// Only a Normal dialog is closed by its dimmer, its close button and the back key. Only in a MultiAction dialog the
// buttons still work after one was pressed.
MORVIK_ENUM(DialogType, Normal, DecisionNeeded, MultiAction)

// DialogFrame::GetFrameSize() has the measures.
MORVIK_ENUM(DialogSize, Default, Large, Medium, ExtraLarge, MediumPlus, LargeMinus, DefaultPlus, MediumThin, LargeThin,
            MediumThinMinus, LargePlus, MediumMinus, LargePlusPlus, MediumPlusPlus, Fullscreen, Small, TeamSelector,
            AlmostFullscreen, SmallThinPlus, MediumThinMinus2)
MORVIK_ENUM(DialogStyle, Default, DefaultDarker, HeroCard, Bling, MysticBling, CustomDialog, EventBling)

// On which side of its target a tooltip stands.
MORVIK_ENUM(VerticalPosition, Auto, Top, Bottom)

// How a tutorial points at things.
MORVIK_ENUM(ArrowPosition, Left, Right, Up, Down, TopRight, None)
MORVIK_ENUM(HandOrientation, Left, Right)
MORVIK_ENUM(MessageBoxAnchors, Default, BattleOverEnemies, BattleOverGrid)

}  // namespace morvik
