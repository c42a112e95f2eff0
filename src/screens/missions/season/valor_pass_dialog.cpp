/*
 * Offers the season pass and the bundle as two cards, and closes itself when the season shown runs
 * out or the player's purchases change. ConfigureContent builds the cards and the shared countdown
 * and has to run before the dialog is shown, since the frame check reads that timer. Afterwards
 * UpdateUiState alone refreshes buttons and badges, on each change of purchasing status while the
 * dialog is enabled.
 */
#include "screens/missions/season/valor_pass_dialog.h"

#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "client/shop/in_app_purchases_manager.h"
#include "core/time/client_timer.h"
#include "engine/scene/field_types.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/state/game_progress.h"
#include "screens/missions/openers.h"
#include "screens/shop/storefront.h"
#include "ui/presentation/tiles/grid_item.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/layout/ui_template_tools.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(ValorPassDialog) = {
    FIELD(_infoButton),  FIELD(_topElement),      FIELD(_passCard),         FIELD(_bundleCard),
    FIELD(_bundleTitle), FIELD(_extraRewardText), INJECT(_activityManager), INJECT(_inAppPurchasesManager),
};

void ShowSeasonPassDialog(ActivityManager& screens, bool seasonPassPurchased) {
    ValorPassDialog& dialog = screens.MakeDialog<ValorPassDialog>();
    dialog.ConfigureContent(seasonPassPurchased);
    screens.ShowDialogWithoutButtons("view.challengeseason.title", dialog, DialogType::Normal);
}

const ChallengeSeasonState& ValorPassDialog::Season() const {
    return *_activityManager->ProgressManager().CurrentProgress().ChallengeSeason;
}

void ValorPassDialog::ConfigureContent(bool seasonPassPurchased) {
    // Kept for ConcludeResume, which compares it with the ownership found later.
    _hadPass = seasonPassPurchased;
    const bool withBundle =
        _activityManager->ProgressManager().CurrentProgress().Config->ChallengeSeasons->SeasonBundleEnabled;
    _infoButton->OnClick = [this, withBundle] {
        _activityManager->ShowInformationBox(
            "shop.seasonpass.infotitle", TextKey::Lines({"shop.seasonpass.infotext", {}}), _infoButton->Transform(), 0,
            engine::Alignment::MiddleCenter, VerticalPosition::Auto, {},
            withBundle ? "shop.seasonbundle.infotitle" : "", withBundle ? "shop.seasonbundle.infotext" : "");
    };
    const ChallengeSeasonsEntry* const entry = Season().CurrentChallengeSeasonEntry();
    // With no current season there is no end time, so the countdown is 60 seconds. Otherwise an
    // end at 10000 and a server time of 9400 give 600. It must exist before FillCard, which hands
    // it to the card's text.
    _timer = std::make_shared<ClientTimer>(entry ? entry->EndTime() - GameTime::ServerTimeSeconds() : 60);
    FillCard(*_passCard, PassId, true);
    // An owner of the pass is offered the upgrade product in the bundle's place. The pass card
    // stays visible even then, and UpdateUiState marks it as sold out.
    FillCard(*_bundleCard, seasonPassPurchased ? BundleUpgradeId : BundleId, withBundle);
    _topElement->Transform().SetAnchoredPosition({0, withBundle ? PosYWithBundle : PosYWithoutBundle});

    const std::string upgrade = seasonPassPurchased ? "_upgrade" : "";
    _bundleTitle->SetKey("challengeseason.bundle.name" + upgrade);
    _extraRewardText->SetKey("shop.challengeseason.pass.dialog.rewardstitle" + upgrade);
    // The subscription made in OnEnabled reports later changes, so the first state is drawn here.
    UpdateUiState();
}

// Fills as much of the card as the product allows: one missing from the calendar gets no items,
// and one unknown to the purchases manager gets items but no price or click handler. Tiles are
// added without removing earlier ones, so a second call on the same card would double them.
void ValorPassDialog::FillCard(engine::Object& card, const std::string& productId, bool onSale) {
    card.SetActive(onSale);
    if (!onSale) return;
    card.Find("Timer/Text")->Get<StyledText>()->SetKey(_timer, 2);
    card.Find("Stock")->Get<StyledText>()->SetKey("shop.bundle.limit", 1);

    // A product that this season's calendar lacks could not be delivered.
    if (!Season().FindCurrentSeasonPassEntry(productId)) return;
    static const UiTemplateReference Tile("GridItem");
    const ShopConfiguration& shop = *_activityManager->ProgressManager().CurrentProgress().Config->Shop;
    for (const EntityIdWithAmount& entity : Season().GetAllContentsForCurrentSeasonPass(shop, productId)) {
        Tile->Instantiate<GridItem>(card.Find("Items")).Init(entity, {.OfferItem = true});
    }
    if (!_inAppPurchasesManager->GetInAppPurchase(productId)) return;
    GenericButton& buy = *card.Find("Buy")->Get<GenericButton>();
    Storefront::ShowStorePrice(buy, productId);
    // The id is captured by value, because the parameter is a reference that ends with this call.
    buy.OnClick = [this, productId] { BuyButtonClicked(productId); };
}

void ValorPassDialog::OnEnabled() {
    _statusChanges = _inAppPurchasesManager->OnPurchasingStatusChanged.Subscribe([this] { UpdateUiState(); });
}

// What is being paid arrives all the same.
void ValorPassDialog::OnFrame() {
    if (_timer->Finished()) Close();
}

void ValorPassDialog::ConcludeResume() {
    // Someone who opened this with the pass sees no change in the second test after buying the
    // upgrade, hence the separate test for the bundle.
    if (Season().SeasonBundlePurchased || Season().SeasonPassPurchased != _hadPass) Close();
}

void ValorPassDialog::BuyButtonClicked(const std::string& productId) {
    if (!Season().IsChallengeSeasonActive()) return Close();  // it has ended under the open dialog
    // Set before the purchase starts, so that a status change it raises marks the right card. Both
    // bundle products count as the bundle button.
    _lastPressedBundleButton = productId != PassId;
    _inAppPurchasesManager->Purchase(productId);
}

void ValorPassDialog::UpdateUiState() {
    const bool buying = _inAppPurchasesManager->PurchaseInProgress();
    const auto show = [buying](engine::Object& card, bool owned, bool pressed) {
        GenericButton& buy = *card.Find("Buy")->Get<GenericButton>();
        buy.SetInteractable(!buying && !owned);
        Storefront::ShowIfOnOrder(buy, PassId);  // each of them would make the other superfluous
        // A running purchase blocks both buttons, but one card shows it. If nothing was pressed
        // here, that is the pass card.
        card.Find("Buying")->SetActive(buying && pressed);
        card.Find("SoldOut")->SetActive(owned);
        card.Find("Stock")->SetActive(!owned);
        card.Find("Timer")->SetActive(!owned);
    };
    show(*_passCard, Season().SeasonPassPurchased, !_lastPressedBundleButton);
    show(*_bundleCard, Season().SeasonBundlePurchased, _lastPressedBundleButton);
}

}  // namespace morvik
