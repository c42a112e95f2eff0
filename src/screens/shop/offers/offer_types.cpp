/*
 * Tells the engine which offer data file and which offer components exist, in one call: the
 * manager, the HUD's button, the helpers that sit inside the dialogs, and the dialogs themselves.
 * It also hooks a step into the screen table's set-up.
 */
#include "screens/shop/offers/calendar_offer_dialog.h"
#include "screens/shop/offers/choose_your_item_offer_dialog.h"
#include "screens/shop/offers/large_offer_dialogs.h"
#include "screens/shop/offers/multiple_offer_dialog.h"
#include "screens/shop/offers/offer_button.h"
#include "screens/shop/offers/offers_manager.h"
#include "screens/shop/offers/small_offer_dialog.h"
#include "ui/presentation/client_data/offer_client_data.h"
#include "ui/stack/screen_table.h"

namespace morvik {

void RegisterOfferTypes() {
    using engine::ComponentType;
    engine::DataFile::Register<OfferClientData>();
    ComponentType::Register<OffersManager>();
    ComponentType::Register<OfferButton>();
    // The small dialog's tab bar holds one of these to draw the eye to tabs that still have stock.
    ComponentType::Register<PulseInTurn>();
    ComponentType::Register<SmallOfferTabButton>();
    ComponentType::Register<MultipleOfferProductComponent>();
    ComponentType::Register<CalendarOfferDay>();

    // Their templates are chosen by the offer, not by the class.
    ComponentType::Register<SmallOfferDialog>();
    ComponentType::Register<MultipleTimedProductsOfferDialog>();
    ComponentType::Register<MultipleOfferDialog>();
    ComponentType::Register<LargeOfferDialog>();
    ComponentType::Register<LargeOfferDialogNew>();
    ComponentType::Register<LargeFullContentsOfferDialog>();
    ComponentType::Register<DoubleValueOfferDialog>();
    ComponentType::Register<CalendarOfferDialog>();
    ComponentType::Register<ChooseYourItemOfferDialog>();

    // ForgetChoice is static and needs no open dialog, so it can run at set-up, before any dialog
    // of this class is shown.
    ScreenTable::AddSetUp([](ActivityManager&) { ChooseYourItemOfferDialog::ForgetChoice(); });
}

}  // namespace morvik
