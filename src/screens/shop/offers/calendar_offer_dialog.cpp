/*
 * Shows the seasonal offer of the current day and, below it, a calendar with one cell per day.
 * ConfigureContent first loads the event's colours into _clientData, which both halves then read,
 * fills the part for today and finally builds the cells in order of time. Today's part can be
 * filled again when the bonus product is activated, while the calendar cells are just appended and
 * expect an empty parent. Enter hooks into the dismissal of the frame, so that a free offer still
 * open is claimed on the way out.
 */
#include "screens/shop/offers/calendar_offer_dialog.h"

#include <algorithm>
#include <chrono>
#include <cmath>

#include "client/runtime/engine_tools.h"
#include "client/services/common_utils.h"
#include "client/shop/in_app_purchases_manager.h"
#include "core/time/game_time.h"
#include "engine/device/engine_log.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/offers/offer_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "screens/shop/openers.h"
#include "screens/shop/storefront.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(CalendarOfferDay) = {FIELD(_button),  FIELD(_background),  FIELD(_frame),
                                      FIELD(_dayText), FIELD(_freeObjects), FIELD(_mysteryContentObjects)};
COMPONENT_FIELDS(CalendarOfferDialog) = {FIELD(_timerTitle),    FIELD(_itemsTitleText),  FIELD(_claimedText),
                                         FIELD(_itemParent),    FIELD(_offerDaysParent), FIELD(_freeBorder),
                                         FIELD(_mysteryBorder), FIELD(_mysteryObjects),  FIELD(_itemsBackground),
                                         FIELD(_paidBorder),    FIELD(_todayGlow),       FIELD(_dayTemplate)};

namespace {

constexpr int64_t CalendarDay = CommonUtils::SecondsInDay;
constexpr int32_t DaysInRow = 7;

int32_t DayOfMonth(int64_t gameTime) {
    const std::chrono::year_month_day date =
        std::chrono::floor<std::chrono::days>(GameTime::GameTimeToDateTime(gameTime));
    // chrono's day converts to a number only explicitly and only to unsigned, hence the cast
    // before the implicit step to int32_t.
    return static_cast<unsigned>(date.day());
}

// Of whatever day the slot holds by now.
void ClaimFreeOfferIfNeeded() {
    // The slot is read from the shop at the moment of the call, not from the dialog, because the
    // day may have changed while the dialog was open.
    const OfferState& slot = Storefront::Shop().CalendarOffer();
    if (!slot.NotAllSoldOut() || Storefront::Store().PurchaseInProgress()) return;
    const ProductDefinition& product = Storefront::Catalogue().GetProduct(slot.ProductIds().front());
    // The stock check keeps an offer that was already claimed with the button from being claimed a
    // second time on closing.
    if (product.IsFree() && slot.AvailableItems(product.Id) > 0)
        StartPurchaseIfPossible(Storefront::Screens(), product);
}

}  // namespace

void CalendarOfferDay::Init(int32_t day, const OfferDayColorScheme& colorScheme, const CalendarOfferData& clientData,
                            const Marks& marks) {
    _dayText->SetText(std::to_string(day));
    _dayText->SetColor(colorScheme.TextColor);
    _background->SetColor(colorScheme.BackgroundColor);
    _freeObjects->SetActive(marks.Free);
    _mysteryContentObjects->SetActive(marks.Mystery);
    _frame->Owner().SetActive(marks.Framed);
    _frame->SetColor(clientData.DaysBorderColor);
    // Alpha comes after SetColor, so that the configured colour does not decide it: 0.8 for today,
    // 1 for the other framed days.
    _frame->SetAlpha(marks.Today ? 0.8f : 1);
}

// ---- today ----

void CalendarOfferDialog::ConfigureContent() {
    const std::string eventId = Present(OfferState().OfferConfig().TryAs<CalendarOfferDefinition>()).AssociatedEvent;
    // Without client data for the event, _clientData keeps the values it already has, and the
    // dialog is still built with them.
    if (const auto event = EventsClientConfiguration::GetSeasonalEventClientData(eventId))
        _clientData = event->CalendarOfferData;
    _timer->Owner().Parent()->Parent()->SetActive(!OfferState().IgnoreTimer);
    _itemsBackground->SetColor(_clientData.ItemsBackgroundColor);
    _paidBorder->SetColor(_clientData.ItemsFrameColor);
    _todayGlow->SetColor(_clientData.DaysGlowColor);
    ShowToday();
    InitializeCalendarDays(eventId);
}

void CalendarOfferDialog::Enter() {
    // The capture copies the old handler before the new one is assigned, so the original dismissal
    // still runs inside this one. Whether the dialog was showing must be read before dismiss(),
    // which may change it. After that call just a local and a free function are used, so nothing
    // of the dialog is needed any more.
    Frame().Dismissed = [this, dismiss = Frame().Dismissed] {
        const bool shown = Owner().Active();
        dismiss();
        if (shown) ClaimFreeOfferIfNeeded();
    };
}

void CalendarOfferDialog::ShowToday() {
    const OfferProductDefinition product = FirstProduct();
    // The two flags can both be set. The borders then follow the bonus, whereas title, colour and
    // button style follow the free price.
    const bool free = product.IsFree(), bonus = OfferState().BonusProductActivated;
    _freeBorder->SetActive(free && !bonus);
    _paidBorder->Owner().SetActive(!free && !bonus);
    _mysteryBorder->SetActive(bonus);
    _mysteryObjects->SetActive(bonus);
    _itemsTitleText->SetKey(free    ? "shop.calendar.subtitle_free"
                            : bonus ? "shop.offers.mystery_offer_subtitle"
                                    : "shop.calendar.subtitle");
    _itemsTitleText->SetColor(free    ? _clientData.ItemsTitleFreeColor
                              : bonus ? _clientData.ItemsTitleBonusColor
                                      : _clientData.ItemsTitleDefaultColor);
    _buyButton->SetStyle(free ? ButtonStyle::Claim : ButtonStyle::Green);
    OfferParts::ShowPrice(*_buyButton, product);
    ShowItems(product.Contents);
}

// Up to six lie in one row, more in two; the tiles shrink until they fit.
void CalendarOfferDialog::ShowItems(const std::vector<EntityIdWithAmount>& contents) {
    const auto count = static_cast<int32_t>(contents.size());
    const int32_t rows = count <= 6 ? 1 : 2;
    engine::GridGroup& grid = *_itemParent->Get<engine::GridGroup>();
    // Rounds up to whole columns: 7 items in 2 rows give (7 + 1) / 2 = 4. An empty list would give
    // 0 columns, and the lower bound of 1 keeps the division below from dividing by zero.
    grid.ConstraintCount = std::max((count + rows - 1) / rows, 1);
    grid.MarkChanged();
    // A cell counts with its spacing. With 4 columns, 2 rows, cells of 110 by 110 and a room of
    // 330 by 220, the ratios are 0.75 and 1, and the smaller one is applied to both axes.
    const Vector2 room = _itemParent->Transform().SizeDelta(), cell = grid.CellSize + grid.Spacing;
    _itemParent->Transform().SetLocalScale(
        std::min(room.x / (cell.x * grid.ConstraintCount), room.y / (cell.y * rows)));

    // ShowToday may run again for the bonus product, so the tiles of the previous product have to
    // go first.
    _itemParent->DestroyChildren();
    for (const EntityIdWithAmount& content : contents)
        OfferParts::AddTile(*_itemParent, content,
                            {.OfferItem = true, .DontScaleAmount = count < 4, .ForceRarity = true});
}

void CalendarOfferDialog::UpdateUiState() {
    OfferDialog::UpdateUiState();
    // While a purchase is running the plate stays hidden, even if the stock already reads zero.
    const bool taken = OfferState().AvailableItems(FirstProductId()) < 1 && !Storefront::Store().PurchaseInProgress();
    _claimedText->Owner().Parent()->SetActive(taken);
    _claimedText->SetKey(FirstProduct().IsFree() ? "common.claimed" : "shop.soldout");
}

// ---- all days ----

void CalendarOfferDialog::InitializeCalendarDays(const std::string& eventId) {
    constexpr int64_t LongestRun = 100 * CalendarDay;
    constexpr size_t ManyEntries = 15;
    const int64_t now = Storefront::Progress().Time;
    const GenericEventDefinition* const event = Storefront::Rules().Events->GetActiveEvent(EventType::Seasonal, now);
    // The code below relies on the entries being in order of time: front() is taken as the first
    // day of the calendar and back() as the last.
    const auto entries =
        Storefront::Catalogue().GetCalendarOffers(eventId, now - LongestRun, event ? event->EndTime() : 0);
    if (entries.empty()) return;

    const bool many = entries.size() >= ManyEntries;
    // 42 cells for 15 entries or more, otherwise 21. An entry of several days takes several cells,
    // and the leading empty ones count too.
    const int32_t cells = DaysInRow * (many ? 6 : 3);
    Frame().SetSize(many ? DialogSize::Large : DialogSize::MediumPlusPlus);
    const ScheduledOfferEntry& last = *entries.back();
    _timerTitle->SetKey(last.StartTime() <= now && now < last.EndTime() ? "common.timer.prefix"
                                                                        : "shop.starter_calendar.timer");

    // The leading cells carry the dates just before the first entry: with an offset of 2 and a
    // start on the 10th they read 8 and 9.
    AddEmptyCells(entries.front()->StartTime() - _clientData.DayOffset * CalendarDay, _clientData.DayOffset);
    for (int32_t k = 0; k < std::ssize(entries); k++) {
        const int32_t used = _offerDaysParent->ChildCount();
        if (used >= cells) {
            // Used minus k is the number of cells beyond one per entry. If 21 cells are used at k
            // = 18, it reports 3, which equals the leading offset when the earlier entries last
            // one day each. Returning here also skips the closing empty cells.
            return engine::EngineLog::Write(
                LogKind::Error, "Not enough offer days in calendar: " + std::to_string(entries.size()) + "/" +
                                    std::to_string(cells) + ", offset: " + std::to_string(used - k));
        }
        AddEntry(*entries[k], k + 1);
    }
    // Fills up the last row: 17 cells leave 17 % 7 = 3, so 4 are added. The outer modulo turns a 7
    // into 0 when the row is already full.
    AddEmptyCells(last.EndTime(), (DaysInRow - _offerDaysParent->ChildCount() % DaysInRow) % DaysInRow);
}

CalendarOfferDay& CalendarOfferDialog::AddCell(int64_t time, const OfferDayColorScheme& colors,
                                               const CalendarOfferDay::Marks& marks) {
    auto& cell = _dayTemplate->Instantiate<CalendarOfferDay>(_offerDaysParent.Get());
    cell.Init(DayOfMonth(time), colors, _clientData, marks);
    return cell;
}

void CalendarOfferDialog::AddEmptyCells(int64_t firstTime, int32_t count) {
    for (int32_t i = 0; i < count; i++) AddCell(firstTime + i * CalendarDay, _clientData.EmptyDayColors);
}

void CalendarOfferDialog::AddEntry(const ScheduledOfferEntry& entry, int32_t number) {
    const int64_t now = Storefront::Progress().Time;
    // The end is exclusive, so of two entries that follow each other directly just the later one
    // is present at the moment of change.
    const bool past = now >= entry.EndTime(), present = !past && entry.StartTime() <= now;
    const ProductDefinition& product = Storefront::Catalogue().GetProduct(entry.Id);
    const bool mystery = Storefront::Catalogue().GetOffer(entry.Id).BonusProduct.has_value();
    // Rounding to the nearest day lets an entry that ends a second early still count in full,
    // where truncation would lose a day.
    const auto days =
        static_cast<int32_t>(std::nearbyint(static_cast<double>(entry.EndTime() - entry.StartTime()) / CalendarDay));

    // A fully zero background means that the event has no colours of its own for free days. Where
    // they exist they apply to coming days, since present and past are tested first.
    const bool ownFreeColors = product.IsFree() && _clientData.FreeDaysColors.BackgroundColor != Color{0, 0, 0, 0};
    const OfferDayColorScheme& colors = present         ? _clientData.PresentDayColors
                                        : past          ? _clientData.PastDayColors
                                        : ownFreeColors ? _clientData.FreeDaysColors
                                                        : _clientData.FutureDayColors;
    CalendarOfferDay& cell = AddCell(entry.StartTime(), colors,
                                     {.Free = !past && !product.IsRealMoneyProduct(),
                                      .Mystery = mystery && !past,
                                      .Today = present,
                                      .Framed = !past});

    // The end is exclusive, so the interval shows the day before it: from the 10th to an end on
    // the 13th reads 10 to 12. The other title uses the entry's number in the calendar, not the
    // day of the month.
    const TextKey title = mystery && days > 1
                              ? TextKey::Format("shop.starter_calendar.day_interval", DayOfMonth(entry.StartTime()),
                                                DayOfMonth(entry.EndTime() - CalendarDay))
                              : TextKey::Format("shop.starter_calendar.day", number);
    const char* const message = present ? "shop.calendar.presentday"
                                : past  ? "shop.calendar.pastday"
                                        : "shop.calendar.futureday";
    // The handler sits on the cell's own button, so the captured reference lasts as long as the
    // handler can be clicked. The title is copied because it is a local.
    cell.SetOnClick(
        [&cell, title, message] { Storefront::Screens().ShowInformationBox(title, message, cell.Transform()); });
    // There is one glow for the whole calendar. It moves into the present cell and becomes its
    // first child, ahead of the cell's own parts.
    if (present) {
        _todayGlow->Owner().SetParent(&cell.Owner());
        _todayGlow->Owner().SetAsFirstSibling();
        _todayGlow->Owner().SetActive(true);
    }
    // The further days of a longer entry become plain cells: 3 days give one marked cell and 2
    // empty ones.
    AddEmptyCells(entry.StartTime() + CalendarDay, days - 1);
}

}  // namespace morvik
