/*
 * Finds the data file with an event's looks by joining the event's id to a folder, and lists the
 * fields such files can set. The getters for one kind give null and a warning when the file is
 * missing, while the general getter goes from seasonal to recurring to a plain file. After
 * loading, three of the pictures are passed through the placeholder check.
 */
#include "screens/events/event_client_data.h"

#include "core/support/logging.h"
#include "engine/assets/assets.h"
#include "engine/drawing/texture.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

namespace {

const std::string RecurringDataPath = "Configuration/EventsData/Recurring/";
const std::string SeasonalDataPath = "Configuration/EventsData/Seasonal/";

// Tests for the file before loading it, so that a missing one ends here with a warning and null.
// Callers have to be ready for the null.
template <class Data>
std::shared_ptr<const Data> LoadEventData(const std::string& path) {
    if (engine::Assets::Exists<Data>(path)) return engine::Assets::Load<Data>(path);
    Logging::LogWarning("Trying to load a resource that doesn't exist: " + path);
    return nullptr;
}

}  // namespace

// One list for both classes, so that a seasonal file can set whatever a recurring one can. A field
// added here is added to both, and one that seasonal events alone have belongs in the second
// table.
#define RECURRING_EVENT_FIELDS                                                                                   \
    FIELD(Icon), FIELD(BundleIcon), FIELD(Background), FIELD(BannerBackgroundId), FIELD(LowResBannerBackground), \
        FIELD(CustomEventStartedBackground), FIELD(DialogAnimation), FIELD(FeaturedBannerTint),                  \
        FIELD(FeaturedTitleTint), FIELD(FeaturedTitleTopTint), FIELD(FeaturedGlowTint),                          \
        FIELD(EventStartedTitleGradient), FIELD(EventStartedDialogTintLight), FIELD(EventStartedDialogTintDark), \
        FIELD(ShopBundleMainColor), FIELD(ShopBundleLabelColor), FIELD(EventViewSubtleTint)

DATA_FILE_FIELDS(RecurringEventClientData) = {RECURRING_EVENT_FIELDS};

DATA_FILE_FIELDS(SeasonalEventClientData) = {RECURRING_EVENT_FIELDS,      FIELD(BaseSky),
                                             FIELD(BaseExtraObjects),     FIELD(BaseExtraObjectsTop),
                                             FIELD(CalendarOfferData),    FIELD(QuestSlotButtonColor),
                                             FIELD(QuestSlotBorderColor), FIELD(QuestSlotButtonSprite)};

#undef RECURRING_EVENT_FIELDS

FIELD_STRUCT_FIELDS(OfferDayColorScheme) = {FIELD(BackgroundColor), FIELD(TextColor)};

FIELD_STRUCT_FIELDS(CalendarOfferData) = {
    FIELD(PastDayColors),   FIELD(PresentDayColors),    FIELD(FutureDayColors),      FIELD(FreeDaysColors),
    FIELD(EmptyDayColors),  FIELD(ItemsFrameColor),     FIELD(ItemsBackgroundColor), FIELD(DaysGlowColor),
    FIELD(DaysBorderColor), FIELD(ItemsTitleFreeColor), FIELD(ItemsTitleBonusColor), FIELD(ItemsTitleDefaultColor),
    FIELD(DayOffset)};

// Seasonal data inherits this step, so its pictures are completed in the same way.
void RecurringEventClientData::OnLoaded() {
    // The pointers let the loop replace the members themselves. The other pictures are not
    // touched, so an absent LowResBannerBackground stays absent.
    for (SpriteRef* picture : {&Icon, &BundleIcon, &Background}) *picture = CommonIcons::OrPlaceholder(*picture);
}

std::shared_ptr<const RecurringEventClientData> EventsClientConfiguration::GetRecurringEventClientData(
    const std::string& id) {
    return LoadEventData<RecurringEventClientData>(RecurringDataPath + id);
}

std::shared_ptr<const SeasonalEventClientData> EventsClientConfiguration::GetSeasonalEventClientData(
    const std::string& id) {
    return LoadEventData<SeasonalEventClientData>(SeasonalDataPath + id);
}

std::shared_ptr<const RecurringEventClientData> EventsClientConfiguration::GetEventClientData(const std::string& id) {
    // Asks for existence directly, because the seasonal getter would log a warning for each event
    // that is merely not seasonal. An id found in both folders is taken as seasonal.
    if (engine::Assets::Exists<SeasonalEventClientData>(SeasonalDataPath + id)) return GetSeasonalEventClientData(id);
    if (auto data = GetRecurringEventClientData(id)) return data;
    // Reached after the recurring getter has logged its warning. There is no test for this file,
    // so it has to be present for the result never to be null.
    return engine::Assets::Load<RecurringEventClientData>("Configuration/EventsData/Plain");
}

}  // namespace morvik
