#pragma once

#include <memory>
#include <string>

#include "core/support/vectors.h"
#include "engine/assets/data_file.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/toolkit/text/text_styles.h"

namespace morvik {

// "Configuration/EventsData/Recurring/<event id>": the pictures and colours of one event.
class RecurringEventClientData : public engine::DataFile {
public:
    SpriteRef Icon, BundleIcon, Background;  // the placeholder where the file names none
    std::string BannerBackgroundId;          // a battle background
    SpriteRef LowResBannerBackground;
    SpriteRef CustomEventStartedBackground;  // may be none
    TemplateRef DialogAnimation;             // the event's cast, 800 x 480; may be none

    Color FeaturedBannerTint = Color::White;
    Color FeaturedTitleTint = Color::White;
    Color FeaturedTitleTopTint = Color::White;
    Color FeaturedGlowTint = Color::White;
    Color EventStartedTitleGradient = Color::White;
    Color EventStartedDialogTintLight = Color::White;
    Color EventStartedDialogTintDark = Color::White;
    Color ShopBundleMainColor = Color::White;
    Color ShopBundleLabelColor = Color::White;
    Color EventViewSubtleTint = Color::White;

protected:
    void OnLoaded() override;

    DATA_FILE(RecurringEventClientData)
};

struct OfferDayColorScheme {
    Color BackgroundColor = Color::White;
    morvik::TextColor TextColor = morvik::TextColor::Default;

    FIELD_STRUCT(OfferDayColorScheme)
};

// The colours of a seasonal event's calendar offer.
struct CalendarOfferData {
    OfferDayColorScheme PastDayColors, PresentDayColors, FutureDayColors, FreeDaysColors, EmptyDayColors;
    Color ItemsFrameColor, ItemsBackgroundColor, DaysGlowColor, DaysBorderColor;
    TextColor ItemsTitleFreeColor = TextColor::BrightYellow;
    TextColor ItemsTitleBonusColor = TextColor::ResourceAvailable;
    TextColor ItemsTitleDefaultColor = TextColor::PvpRed;
    int32_t DayOffset = 0;  // empty cells before the first day

    FIELD_STRUCT(CalendarOfferData)
};

// "Configuration/EventsData/Seasonal/<event id>". A seasonal event also dresses the base.
class SeasonalEventClientData : public RecurringEventClientData {
public:
    SpriteRef BaseSky;
    TemplateRef BaseExtraObjects, BaseExtraObjectsTop;  // under and over the buildings
    morvik::CalendarOfferData CalendarOfferData;
    Color QuestSlotButtonColor = Color::White;
    Color QuestSlotBorderColor = Color::White;
    SpriteRef QuestSlotButtonSprite;

    DATA_FILE(SeasonalEventClientData)
};

// The looks of events by their ids. Ask when a screen is prepared; what nobody holds is freed with the other assets.
class EventsClientConfiguration {
public:
    // None, with a warning, when there is no such file.
    static std::shared_ptr<const RecurringEventClientData> GetRecurringEventClientData(const std::string& id);
    static std::shared_ptr<const SeasonalEventClientData> GetSeasonalEventClientData(const std::string& id);

    // Of an event of any kind, and never none: an unknown one is plain, with a warning.
    static std::shared_ptr<const RecurringEventClientData> GetEventClientData(const std::string& id);
};

}  // namespace morvik
