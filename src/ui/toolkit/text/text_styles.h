/*
 * Names the choices a text or a control can make about its looks: size, effect, fitting, wrapping,
 * colour, background and button. The enums hold no looks themselves; UiStyles looks up colours,
 * backgrounds and buttons as rows keyed by these values, while TextMesh reads the fitting and
 * wrapping modes directly. An entry without a number follows the one before it, so one inserted in
 * the middle shifts those after it up to the next explicit number: GreenBrighter is 28 because
 * Disassemble is 27.
 */
#pragma once

#include "core/json/enum_names.h"

namespace morvik {

// The numbers are keys and not sizes, nor are they in order of size: Size30 is 2 and Size70 is 3.
// UiStyles::GetTextSize() turns them into lengths, so neither cast nor compare them to learn which
// is larger.
MORVIK_ENUM(TextSize, Size40 = 0, Size30 = 2, Size70 = 3, Size35 = 4, Size60 = 5, Size80 = 6, Size50 = 9, Size45 = 10)
MORVIK_ENUM(LineSpacingSize, Huge, Small, Tiny, None, NoneMinus, ExtraHuge)
MORVIK_ENUM(EffectType, None, OutlineStronger, Outline, CustomOutline, TitleHot, OutlineLighter, ButtonDefault,
            OutlineLightest, StunnedGrey)

// The best fits shrink the text until it fits: each line the width, or all lines the box.
MORVIK_ENUM(TextFittingMode, NormalWrapped, SingleLineBestFit, MultilineBestFit)
MORVIK_ENUM(HorizontalWrapMode, Wrap, Overflow)
MORVIK_ENUM(VerticalWrapMode, Truncate, Overflow)

// The colours are rows of assets/styles/UiStyles.data.
MORVIK_ENUM(TextColor, Default = 0, NormalBlack = 3, BuildInfo = 4, FadedGrey = 7, ResourceAvailable = 11,
            ResourceUnavailable = 12, Hot = 13, DarkOrange = 14, LightOrange = 15, BrightYellow = 27, PaperBrown = 30,
            StoryDarkText = 31, SummonFreeOrange = 32, ConnectingGreen = 33, PvpRed = 36, PvpBlue = 37,
            AllianceCyan = 38, DialogTitle = 39, HeroCardYellow = 40, HeroCardPurple = 41, HeroCardRed = 42,
            HeroCardBlue = 43, HeroCardGreen = 44, AttackStrong = 129, HeroDescriptionYellow = 140,
            HeroDescriptionPurple = 141, HeroDescriptionRed = 142, HeroDescriptionBlue = 143,
            HeroDescriptionGreen = 144, Placeholder = 204, StoryLightText = 205, LightGreen = 207, TitleYellow = 340,
            TitlePurple = 341, TitleRed = 342, TitleBlue = 343, TitleGreen = 344, StunnedGrey = 401,
            HighlightDarkText = 1031, TransparentBlue = 2000, DefaultGreenHighlight = 2071)

MORVIK_ENUM(BackgroundStyle, CommonMilitary = 0, ContentBoxNormal = 3, ContentBoxDark = 16, Empty = 22, Darker = 28,
            Sandy = 29, Paper = 30, CommonMilitaryDark = 31, SandyContentBox = 32, GreenContentBox = 33, Popup = 34,
            InboxGreen = 35)
MORVIK_ENUM(BackgroundType, Light, Dark, SuperDark, SuperLight)

MORVIK_ENUM(ButtonStyle, Normal, Highlighted, Tab, TabSelected, Darkened, Green, Red, Close, Options, Claim, Sort,
            Achievements, GreyedOut, DarkOrange, SummonGold, Buy, Info, Edit, Plus, FeaturedTab, FeaturedTabSelected,
            MetallicGrey, CardFavorite, CardUnfavorite, CardExamine, Minus, Disassemble = 27, GreenBrighter, EventTab,
            EventTabSelected, NormalSmall, DarkenedSmall, ClaimSmall, RedSmall, AppearanceRates, TabRed, TabRedSelected,
            TabPurple, TabPurpleSelected, TabBlue, TabBlueSelected, TabGreen, TabGreenSelected, NormalSquare)

}  // namespace morvik
