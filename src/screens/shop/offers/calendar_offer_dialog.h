#pragma once

#include <functional>

#include "screens/events/event_client_data.h"
#include "screens/shop/offers/offer_dialog.h"

namespace morvik {

// A cell of the calendar: "templates/offers/day".
class CalendarOfferDay : public engine::Component {
public:
    struct Marks {
        bool Free = false;
        bool Mystery = false;
        bool Today = false;
        bool Framed = false;  // today and the days to come
    };

    void Init(int32_t day, const OfferDayColorScheme& colorScheme, const CalendarOfferData& clientData,
              const Marks& marks);
    void SetOnClick(std::function<void()> onClick) { _button->OnClick = std::move(onClick); }

private:
    engine::Handle<CustomButton> _button;
    engine::Handle<engine::Image> _background, _frame;
    engine::Handle<StyledText> _dayText;
    engine::Handle<engine::Object> _freeObjects, _mysteryContentObjects;

    COMPONENT(CalendarOfferDay, engine::Component)
};

// Today's offer of a seasonal event, over the calendar of all its days. A free one is claimed also when the player only
// closes the dialog.
class CalendarOfferDialog : public OfferDialog {
public:
    std::string TrackingId() const override { return "CalendarOffer"; }
    void Enter() override;

protected:
    void ConfigureContent() override;
    void OnBonusProductActivated() override { ShowToday(); }
    void UpdateUiState() override;

private:
    void ShowToday();
    void ShowItems(const std::vector<EntityIdWithAmount>& contents);
    void InitializeCalendarDays(const std::string& eventId);
    CalendarOfferDay& AddCell(int64_t time, const OfferDayColorScheme& colors,
                              const CalendarOfferDay::Marks& marks = {});
    void AddEmptyCells(int64_t firstTime, int32_t count);
    void AddEntry(const ScheduledOfferEntry& entry, int32_t number);

    engine::Handle<StyledText> _timerTitle, _itemsTitleText;
    engine::Handle<StyledText> _claimedText;  // on a plate, its parent
    engine::Handle<engine::Object> _itemParent, _offerDaysParent, _freeBorder, _mysteryBorder, _mysteryObjects;
    engine::Handle<engine::Image> _itemsBackground, _paidBorder, _todayGlow;
    TemplateRef _dayTemplate;
    CalendarOfferData _clientData;

    COMPONENT(CalendarOfferDialog, OfferDialog)
};

}  // namespace morvik
