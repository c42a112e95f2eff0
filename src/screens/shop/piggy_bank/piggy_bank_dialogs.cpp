/*
 * Runs two dialogs, one for the whole stash and one for a single bag. The first is redrawn from
 * the live state after each change of the store; a pressed cell opens the second by the bag's
 * index, and a flag makes Resume redraw the stash afterwards. What is picked in a bag goes to the
 * game progress, and the stash reads it from there. All bags are then paid for or recycled
 * together, and while an order is on its way neither button is shown.
 */
#include "screens/shop/piggy_bank/piggy_bank_dialogs.h"

#include <algorithm>
#include <cmath>

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/task.h"
#include "client/services/feature_status.h"
#include "client/shop/in_app_purchases_manager.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/paid/piggy_bank_state.h"
#include "rules/shop/rewards/entity_values.h"
#include "rules/shop/shop_operations.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorial_types.h"
#include "screens/shop/openers.h"
#include "screens/shop/storefront.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/presentation/entities/entity_tooltips.h"
#include "ui/presentation/entities/openers.h"
#include "ui/presentation/rewards/collect_bundle_items_dialog.h"
#include "ui/presentation/rewards/openers.h"
#include "ui/presentation/tiles/grid_item.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(PiggyBankItemUi) = {FIELD(_button),   FIELD(_item),     FIELD(_bagImage),
                                     FIELD(_bagEmpty), FIELD(_selected), FIELD(_changeText)};
COMPONENT_FIELDS(PiggyBankDialog) = {FIELD(_infoButton),           FIELD(_oddsInfoButton),
                                     FIELD(_trashButton),          FIELD(_buyButton),
                                     FIELD(_description),          FIELD(_buyText),
                                     FIELD(_bonusBagProgressText), FIELD(_items),
                                     FIELD(_purchaseInProgress),   FIELD(_purchasesDisabledDisclaimer),
                                     FIELD(_loadingIndicator)};
COMPONENT_FIELDS(PiggyBankItemRevealDialog) = {FIELD(_infoButton), FIELD(_okButton),    FIELD(_itemButton),
                                               FIELD(_titleImage), FIELD(_description), FIELD(_items)};

namespace {

int32_t BagCount() { return static_cast<int32_t>(Storefront::Piggy().Bags.size()); }
// A common bag shows only the first of its contents, which counts as picked from the start.
bool HasChoice(const PiggyBankBag& bag) { return bag.Rarity != PiggyBankConfiguration::CommonBag; }
const std::string& BagItemId(const PiggyBankBag& bag) {
    return Storefront::Catalogue().PiggyBank.GetBagItemId(bag.Rarity);
}

// Until the payment has come or failed, the bags that it is for stay as they are.
bool IsStashOnOrder() {
    // Goes by the product's type and not by the bag count, so an order for a smaller stash is
    // still found after another bag has come.
    return GLH::Any(Storefront::Catalogue().Products.Values(), [](const auto& product) {
        return product->ProductType() == ProductType::PiggyBankStash && Storefront::Store().IsOnOrder(product->Id);
    });
}

// Leaves the tip for another time while a tutorial step is active. It is marked as completed only
// when the message box is done, so until then it stays due.
void ShowPiggyTipOnce(SimpleTutorialType tip, const char* text, engine::Alignment anchor, bool dimmed) {
    ActivityManager& screens = Storefront::Screens();
    if (FeatureStatus::Tutorial().StepActive || !TutorialTracker::Get().IsDue(tip)) return;
    const auto done = [&screens, tip] {
        Storefront::Game().CompleteSimpleTutorial(tip);
        screens.AllowUserInput();
    };
    screens.ShowMessageBox(done, text, engine::Alignment::MiddleCenter, nullptr, anchor, dimmed);
}

// The dialog opens at once, and gets its rewards with the server's seed.
void RecycleStash() {
    ActivityManager& screens = Storefront::Screens();
    // The player may have left the confirmation open for a while, so all is asked again here and
    // not just when the trash button is pressed.
    if (Storefront::Game().MustWait()) return;
    if (IsStashOnOrder() || Storefront::Piggy().CanClaimTrashBag() != OperationResult::Ok) {
        return screens.ShowLightweightNotification("common.error.generic");
    }
    // The reply may come after the player has closed the dialog. The handle tells whether it is
    // still there; the claim itself does not depend on it.
    const engine::Handle<CollectBundleItemsDialog> dialog = &ShowCollectBundleItemsDialog(
        screens, "piggybank.stash.trash.title", {}, [&screens] { OnPiggyBankStashEmptied(screens); });
    Storefront::Game().ClaimPiggyBankTrashBagOperation([dialog](const ClaimPiggyBankTrashBagOperation& claim) {
        if (dialog) dialog->RevealRewards(claim.EntitiesReceived, "common.empty");
    });
}

// Gold is named by its amount, and other things by their item name, which may lack an id. Heroes
// and weapons also get their rarity, and must have an id, as value() throws without one.
TextKey OddsName(const EntityIdWithAmount& entry) {
    if (entry.Type == EntityType::Gold) return {"shop.gemproduct", entry.Amount};
    if (entry.Type != EntityType::Hero && entry.Type != EntityType::Weapon)
        return Language::GetItemNameKey(entry.Id.value_or(""));
    const TextKey name = entry.Type == EntityType::Hero ? Language::GetHeroNameKey(entry.Id.value())
                                                        : Language::GetWeaponNameKey(entry.Id.value());
    return TextKey::Format("common.rarity_and_name",
                           TextKey(Language::GetRarityName(GetRarity(entry, Storefront::Rules()))), name);
}

}  // namespace

// ---- a cell ----

void PiggyBankItemUi::Show(const engine::Object& face, std::function<void()> onClick) {
    // Compares addresses, so the face must be one of these parts. The label for changing is never
    // passed as the face, and is thus switched off each time.
    for (engine::Object* part : {&_item->Owner(), &_bagImage->Owner(), &*_bagEmpty, &*_changeText})
        part->SetActive(part == &face);
    // Must be asked before the move below, after which the state of onClick is unspecified. A cell
    // without an action cannot be pressed.
    SetInteractable(onClick != nullptr);
    OnClick = std::move(onClick);
}

void PiggyBankItemUi::InitItem(const EntityIdWithAmount& entity, std::function<void()> onClick, bool changeable) {
    Show(_item->Owner(), std::move(onClick));
    _item->Init(entity);
    // Comes after Show, which has just switched this label off.
    _changeText->SetActive(changeable);
}

void PiggyBankItemUi::InitBag(SpriteRef sprite, std::function<void()> onClick) {
    Show(_bagImage->Owner(), std::move(onClick));
    _bagImage->SetSprite(std::move(sprite));
}

// Swells twice.
void PiggyBankItemUi::HighlightBag() {
    constexpr float Seconds = 0.5f, Swell = 0.2f;
    // Each half of the phase is one swell, up and down in straight lines. At phase 0.125 the scale
    // is 1.1, at 0.25 it peaks at 1.2, and at 0.5 it is back at 1. The bag is held by a handle, as
    // it may be gone before the task ends.
    const auto swell = [bag = _bagImage](float phase) {
        if (bag) bag->Transform().SetLocalScale(1 + Swell * (1 - std::abs(2 * std::fmod(2 * phase, 1.0f) - 1)));
    };
    // Phase 0 gives a scale of 1, so the bag is left at its plain size.
    BehaviourExtension::StartTask(*this, Task::GenericTween(Seconds, swell))->AddFinalizer([swell] { swell(0); });
}

// ---- the stash ----

void PiggyBankDialog::ConfigureContent() {
    ActivityManager& screens = Storefront::Screens();
    _infoButton->OnClick = [this, &screens] {
        screens.ShowInformationBox("piggybank.title", "piggybank.description", _infoButton->Transform());
    };
    _oddsInfoButton->OnClick = [this, &screens] {
        screens.ShowInformationBox(
            "piggybank.stash.bonus_rates",
            TextKey::Lines(GetOddsLines(Storefront::Catalogue().GetPiggyBankBonusBagPossibleContents())),
            _oddsInfoButton->Transform());
    };
    _trashButton->OnClick = [&screens] {
        if (Storefront::Game().MustWait()) return;
        ShowConfirmPiggyBankTrashBagDialog(screens, RecycleStash);
        // Asked for after the confirmation, so that the tip lies over it and not beneath.
        ShowPiggyTipOnce(SimpleTutorialType::PiggyBankRecycle, "tutorial.piggybank.recycle",
                         engine::Alignment::UpperCenter, true);
    };
    UpdateUiState();
}

void PiggyBankDialog::OnEnabled() {
    // Either event can change what may be bought or which bags are left, so both redraw
    // everything. The subscriptions hold this, and OnDisabled drops them.
    for (Event<>* event :
         {&Storefront::Store().OnPurchasingStatusChanged, &Storefront::Store().OnInAppPurchasesReceived}) {
        _subscriptions.push_back(event->Subscribe([this] { UpdateUiState(); }));
    }
}

// Only a return from a bag's dialog keeps the stash open. The flag is read and cleared in one
// step, so that it serves for a single return.
void PiggyBankDialog::Resume() { std::exchange(_showingBagContents, false) ? UpdateUiState() : Close(); }

void PiggyBankDialog::CheckTutorials() {
    if (Storefront::Piggy().IsStashFull())
        ShowPiggyTipOnce(SimpleTutorialType::PiggyBankFull, "tutorial.piggybank.full", engine::Alignment::MiddleCenter,
                         true);
}

void PiggyBankDialog::UpdateUiState() {
    // The bags may have been delivered or recycled while the dialog was open. All that follows
    // counts on at least one bag.
    if (BagCount() == 0) return Close();
    const PiggyBankState& piggy = Storefront::Piggy();
    const bool full = piggy.IsStashFull();
    const bool canRecycle = piggy.CanClaimTrashBag() == OperationResult::Ok;  // once each bag was looked into
    const bool buying = Storefront::Store().PurchaseInProgress(), onOrder = IsStashOnOrder();
    UpdateCells();
    UpdateBuyButton();
    _bonusBagProgressText->SetKey(
        full ? TextKey("piggybank.stash.bonus_progress_full")
             : TextKey("piggybank.stash.bonus_progress", PiggyBankConfiguration::MaxBags - BagCount()));
    // An order comes first here and in the next text: a full stash that is being paid for is
    // described as ordered, and not as ready for recycling.
    _description->SetKey(onOrder      ? "piggybank.stash.description_ordered"
                         : canRecycle ? "piggybank.stash.description_full"
                                      : "piggybank.stash.description");
    _buyText->SetKey(onOrder          ? "piggybank.stash.ordered"
                     : BagCount() > 1 ? "piggybank.stash.get_now"
                                      : "piggybank.stash.get_now_singular");
    _bonusBagProgressText->Owner().Parent()->SetActive(!onOrder);
    _buyButton->Owner().SetActive(!onOrder);
    _trashButton->Owner().SetActive(!onOrder && canRecycle);
    // While a purchase runs, the trash button stays in sight but cannot be pressed, or the bags
    // could vanish under the payment. Once the stash is on order, the line above hides it.
    _trashButton->SetInteractable(!buying);
    _purchaseInProgress->SetActive(buying);
}

void PiggyBankDialog::UpdateCells() {
    const bool onOrder = IsStashOnOrder();
    // Goes by the cells and not by the bags, so that places beyond the last bag are drawn as
    // empty.
    for (int32_t index = 0; index < std::ssize(_items); index++) {
        PiggyBankItemUi& cell = *_items[index];
        if (index >= BagCount()) {
            cell.SetEmpty();
            continue;
        }
        const PiggyBankBag& bag = Storefront::Piggy().Bags[index];
        // Keeps the index and not the bag, because the reference below belongs to the live state,
        // which may change before the press.
        const auto open = [this, index] {
            _showingBagContents = true;
            ShowPiggyBankItemRevealDialog(Storefront::Screens(), index);
        };
        // A bag in the order shows its thing and takes no press, so the choice cannot change any
        // more. One that was found after the order is not marked, and can still be opened.
        if (onOrder && bag.Ordered) {
            cell.InitItem(bag.ChosenItem(), {}, false);
        } else {
            // A revealed bag can be opened again, but only one with a choice says that its thing
            // can be changed.
            bag.Revealed ? cell.InitItem(bag.ChosenItem(), open, HasChoice(bag))
                         : cell.InitBag(Storefront::ItemImage(BagItemId(bag)), open);
        }
    }
}

void PiggyBankDialog::UpdateBuyButton() {
    const InAppPurchasesManager& store = Storefront::Store();
    // The product depends on the number of bags, and is null when there is none for that number.
    const PiggyBankStashProductDefinition* const product = Storefront::Catalogue().GetPiggyBankProduct(BagCount());
    const bool starting = store.PurchasingStatus() == PurchasingStatus::Uninitialized;
    const bool onSale = product && store.CanMakePurchases();
    _loadingIndicator->SetActive(starting);
    _purchasesDisabledDisclaimer->SetActive(!onSale && !starting);
    _buyButton->SetInteractable(!store.PurchaseInProgress());
    // Until the store has started, neither the price nor the disclaimer can be decided. The button
    // keeps its contents under the loading indicator, and the next change of status comes back
    // here.
    if (starting) return;
    _buyButton->SetStyle(onSale ? ButtonStyle::Green : ButtonStyle::GreyedOut);
    // Cleared first, so that a button that goes off sale does not keep the action from an earlier
    // update.
    _buyButton->OnClick = nullptr;
    if (!onSale) return _buyButton->SetContents({"shop.unavailable"});
    Storefront::ShowStorePrice(*_buyButton, product->Id);
    _buyButton->OnClick = [this] { PurchaseStash(); };
}

void PiggyBankDialog::PurchaseStash() {
    const PiggyBankStashProductDefinition* const product = Storefront::Catalogue().GetPiggyBankProduct(BagCount());
    // The product was looked up anew, as the bag count may differ from when the button was drawn.
    // A missing one is refused without asking the stash.
    const OperationResult verdict =
        product ? Storefront::Piggy().CanClaimStashContents(product->StashSize) : OperationResult::ItemUnavailable;
    if (verdict == OperationResult::Ok) {
        const PurchasePayload order = PurchasePayload::Default(product->Id);
        return Storefront::Store().Purchase(product->Id, &order);
    }
    // An unopened bag is the one refusal that the player can mend himself, so it gets its own
    // message and the bags in question swell.
    if (verdict != OperationResult::PendingBagReveal)
        return Storefront::Screens().ShowLightweightNotification("common.error.generic");
    Storefront::Screens().ShowLightweightNotification("piggybank.stash.reveal");
    for (int32_t index = BagCount() - 1; index >= 0; index--) {
        // Cells and bags share their indices. There must be a cell for each bag, as at() throws
        // otherwise.
        if (!Storefront::Piggy().Bags[index].Revealed) _items.at(index)->HighlightBag();
    }
}

std::vector<TextKey> PiggyBankDialog::GetOddsLines(const std::vector<EntityIdWithAmount>& entries) {
    struct Line {
        // Points into the caller's list, which has to outlive the lines. The texts that are
        // returned no longer need it.
        const EntityIdWithAmount* First;
        int32_t Weight;
    };
    std::vector<Line> lines;
    for (const EntityIdWithAmount& entry : entries) {
        // Heroes of one rarity share a line, and so do weapons of one rarity. Anything else gets a
        // line of its own, even when the same thing is listed twice.
        const auto sharesLine = [&](const Line& line) {
            if (line.First->Type != entry.Type || (entry.Type != EntityType::Hero && entry.Type != EntityType::Weapon))
                return false;
            return GetRarity(*line.First, Storefront::Rules()) == GetRarity(entry, Storefront::Rules());
        };
        const auto line = std::ranges::find_if(lines, sharesLine);
        // The cast gives both branches the type void, as push_back has it.
        line == lines.end() ? lines.push_back({&entry, 1}) : void(line->Weight++);
    }
    // Equally likely ones stand by type, in the order in which the types first appear.
    std::ranges::stable_sort(lines, {}, [&](const Line& line) {
        // The weight is negated so that the heaviest line comes first: 3 and 1 become -3 and -1.
        // Lines that match in weight and type keep their order, because the sort is stable.
        return std::pair(-line.Weight, std::ranges::find(entries, line.First->Type, &EntityIdWithAmount::Type));
    });

    std::vector<TextKey> texts;
    for (const Line& line : lines) {
        // Counts in tenths of a percent: 3 of 8 entries give 375, shown as 37.5. Each line is
        // rounded alone, so three equal ones read 33.3 and add up to 99.9. An empty list has no
        // lines, and nothing is divided by zero.
        const int64_t perMil = std::llround(1000.0 * line.Weight / static_cast<double>(entries.size()));
        texts.push_back(TextKey::Format("odds.chest.item", OddsName(*line.First),
                                        L(std::to_string(perMil / 10) + "." + std::to_string(perMil % 10))));
    }
    return texts;
}

void ShowPiggyBankDialog(ActivityManager& screens) {
    // Without bags, ConfigureContent would try to close a dialog that is not yet shown.
    if (BagCount() == 0) return;
    auto& dialog = screens.MakeDialog<PiggyBankDialog>();
    dialog.ConfigureContent();
    screens.ShowDialogWithoutButtons("piggybank.title", dialog, DialogType::Normal);
}

// ---- a bag ----

void PiggyBankItemRevealDialog::ConfigureContent(int32_t bagIndex) {
    ActivityManager& screens = Storefront::Screens();
    _bagIndex = bagIndex;
    // A copy, so that the dialog can still draw and explain the bag after it has left the stash.
    // An index without a bag makes at() throw.
    _bag = std::make_shared<PiggyBankBag>(Storefront::Piggy().Bags.at(bagIndex));
    _titleImage->SetSprite(Storefront::ItemImage(BagItemId(*_bag)));
    _description->SetKey(HasChoice(*_bag) ? "piggybank.bag.pick.description" : "piggybank.bag.pick.single.description");
    for (int32_t index = 0; index < std::ssize(_items); index++) {
        // With three things in a bag with a choice, cells 0 to 2 are used and the rest hidden; a
        // common bag uses cell 0 alone.
        const bool used = index < std::ssize(_bag->Contents) && (index == 0 || HasChoice(*_bag));
        _items[index]->Owner().SetActive(used);
        if (used)
            _items[index]->InitItem(
                _bag->Contents[index], [this, index] { ChooseItemInUi(index); }, false);
    }

    // Grey, yet it still takes a press: ChooseBagItem then asks the player to pick something.
    _okButton->SetStyle(ButtonStyle::GreyedOut);
    _okButton->OnClick = [this] { ChooseBagItem(); };
    _infoButton->OnClick = [this, &screens] {
        screens.ShowInformationBox("items.name.piggybank_common_bag", "piggybank.bag.description",
                                   _infoButton->Transform());
    };
    _itemButton->OnClick = [this, &screens] {
        const bool hardMode =
            Storefront::Rules().Map->IsProgressEnoughToAccessHardMode(*Storefront::Progress().Map, MapSeasons::Season1);
        CommonUtils::ShowItemTooltip(BagItemId(*_bag), screens.Configurations(), screens, hardMode,
                                     _itemButton->Transform());
    };
    // Stands last, as it turns the OK button from grey to normal. A bag that was opened before
    // starts with its earlier choice.
    if (!HasChoice(*_bag) || _bag->Revealed) ChooseItemInUi(_bag->ChosenItemIndex);
}

// A common bag has been seen, however it is closed.
void PiggyBankItemRevealDialog::Enter() {
    // Closing a common bag counts as pressing OK, and so reveals it. A bag with a choice that is
    // closed without OK stays as it was.
    if (!HasChoice(*_bag)) Frame().Dismissed = [this] { ChooseBagItem(); };
}

void PiggyBankItemRevealDialog::CheckTutorials() {
    if (HasChoice(*_bag) && !_bag->Revealed)
        ShowPiggyTipOnce(SimpleTutorialType::PiggyBankSpecialCrate, "tutorial.piggybank.specialcrate",
                         engine::Alignment::LowerCenter, false);
}

void PiggyBankItemRevealDialog::ChooseItemInUi(int32_t itemIndex) {
    // The first press picks a thing, and a second on the same one explains it. From -1, a press on
    // cell 2 selects it; the next finds 2 already there and shows the tooltip. In a common bag the
    // first press does so, as its thing is picked beforehand.
    if (std::exchange(_chosenItemIndex, itemIndex) == itemIndex) {
        const EntityIdWithAmount& thing = _bag->Contents.at(itemIndex);
        return ShowEntityTooltip(Storefront::Screens(), thing.Type, thing.Id.value_or(""), thing.Amount, false,
                                 _items.at(itemIndex)->Transform(), false);
    }
    for (int32_t index = 0; index < std::ssize(_items); index++)
        _items[index]->SetSelected(index == itemIndex && HasChoice(*_bag));
    _okButton->SetStyle(ButtonStyle::Normal);
}

void PiggyBankItemRevealDialog::ChooseBagItem() {
    if (_chosenItemIndex < 0)
        return Storefront::Screens().ShowLightweightNotification("piggybank.bag.pick.description");
    // Asks the live stash and not the copy in _bag, since the bag may have been sold or recycled
    // meanwhile.
    const OperationResult verdict = Storefront::Piggy().CanChooseBagItem(_bagIndex, _chosenItemIndex);
    if (verdict == OperationResult::Ok) Storefront::Game().ChoosePiggyBankBagItem(_bagIndex, _chosenItemIndex);
    // Confirming the same thing again changes nothing, and is no error to tell the player of.
    if (verdict == OperationResult::Ok || verdict == OperationResult::ItemAlreadyChosen) return Close();
    Close([] { Storefront::Screens().ShowLightweightNotification("common.error.generic"); });  // the bag has gone
}

void ShowPiggyBankItemRevealDialog(ActivityManager& screens, int32_t bagIndex) {
    auto& dialog = screens.MakeDialog<PiggyBankItemRevealDialog>();
    dialog.ConfigureContent(bagIndex);
    screens.ShowDialogWithoutButtons("piggybank.title", dialog, DialogType::Normal);
}

}  // namespace morvik
