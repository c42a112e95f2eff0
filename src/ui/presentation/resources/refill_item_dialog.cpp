/*
 * Takes the player through using a refill item: a dialog shows it, a second one warns if part of
 * the refill would be lost, and then the item is used. The state can change while a dialog is
 * open, so the callbacks keep the item's id and look up amount and configuration again when they
 * run. RefillButton and PromptPveEnergyRefill lead here from dialogs about missing energy, with
 * the shop as the fallback for battle energy.
 */
#include "ui/presentation/resources/refill_item_dialog.h"

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/state/game_progress.h"
#include "ui/presentation/resources/openers.h"
#include "ui/presentation/resources/resource_bar.h"
#include "ui/presentation/rewards/item_count_ui.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/openers.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

namespace {

// Alliance energy is the default, so a new refill type needs its own case or the dialog shows the
// alliance bar for it.
ResourceType RefilledResource(RefillType type) {
    switch (type) {
        case RefillType::Food: return ResourceType::Food;
        case RefillType::Iron: return ResourceType::Iron;
        case RefillType::PveEnergy: return ResourceType::PveEnergy;
        case RefillType::PvpEnergy: return ResourceType::PvpEnergy;
        default: return ResourceType::AllianceEnergy;
    }
}

}  // namespace

COMPONENT_FIELDS(RefillItemDialog) = {FIELD(_item), FIELD(_itemDescription), FIELD(_resourceBar),
                                      INJECT(_activityManager)};

void RefillItemDialog::ConfigureContent(const RefillItemConfiguration& itemConfig) {
    _trackingId = "RefillItem" + NameOf(itemConfig.TypeOfRefill);
    _item->InitItem(itemConfig.Id,
                    _activityManager->ProgressManager().CurrentProgress().Inventory->GetItemAmount(itemConfig.Id));
    _itemDescription->SetKey(_activityManager->Configurations().GetItemDescription(itemConfig.Id));
    _resourceBar->SetResourceType(RefilledResource(itemConfig.TypeOfRefill));
}

// The energies share one message, while food and iron have their own.
void TellFull(ActivityManager& screens, const RefillItemConfiguration& refill) {
    switch (refill.TypeOfRefill) {
        case RefillType::Food: return screens.ShowLightweightNotification("inventory.food_full");
        case RefillType::Iron: return screens.ShowLightweightNotification("inventory.iron_full");
        default: return screens.ShowLightweightNotification("inventory.energy_full");
    }
}

void ShowRefillItemDialog(ActivityManager& screens, const RefillItemConfiguration& itemConfig) {
    // The id is copied because the lambdas run after this function has returned, when the
    // reference to the configuration may no longer hold.
    const std::string id = itemConfig.Id;
    const auto use = [&screens, id] {
        const GameProgress& progress = screens.ProgressManager().CurrentProgress();
        // If the last one has gone in the meantime, nothing happens and no message appears.
        if (progress.Inventory->GetItemAmount(id) < 1) return;
        // The cast to a reference throws std::bad_cast for an id that is not a refill item.
        const auto& item = dynamic_cast<const RefillItemConfiguration&>(progress.Config->Inventory->GetItem(id));
        if (item.GetObtainableAmount(progress) < 1) return TellFull(screens, item);  // since the dialog has opened
        screens.ProgressManager().UseRefillItem(id);
        screens.ShowLightweightNotification("inventory.item_used");
    };
    const auto useOrWarn = [&screens, id, use] {
        const GameProgress& progress = screens.ProgressManager().CurrentProgress();
        const auto& item = dynamic_cast<const RefillItemConfiguration&>(progress.Config->Inventory->GetItem(id));
        // Only an item with a specific amount can be wasteful: with a refill of 10 and room for 4
        // the warning comes up, with room for 10 the item is used at once.
        const bool wasteful = item.TypeOfRefillAmount == RefillAmountType::Specific &&
                              item.GetObtainableAmount(progress) < item.RefillAmount;
        // The warning is a dialog of its own, so its confirmation has to close it before use runs.
        // Without a warning, the button below has already dealt with the first dialog.
        wasteful ? ShowRefillItemDialogWarning(screens, item, screens.CloseThen(use)) : use();
    };
    RefillItemDialog& dialog = screens.MakeDialog<RefillItemDialog>();
    // The content goes in before the dialog is shown, because TrackingId returns what
    // ConfigureContent stores.
    dialog.ConfigureContent(itemConfig);
    screens.ShowDialog(Language::GetItemNameKey(id), dialog, DialogType::Normal,
                       {{"common.use", screens.CloseThen(useOrWarn)}});
}

void ShowRefillItemDialogWarning(ActivityManager& screens, const RefillItemConfiguration& itemConfig,
                                 std::function<void()> onConfirm) {
    // The text names first what the item holds, then how much of it still fits.
    const TextKey message = TextKey::Format(
        "refill.confirm.inefficient." + Language::GetGenericTypeOfRefillId(itemConfig), L(itemConfig.RefillAmount),
        L(itemConfig.GetObtainableAmount(screens.ProgressManager().CurrentProgress())));
    screens.ShowSimpleDialog(
        "RefillConfirm",
        itemConfig.IsRefillOfCategory(RefillCategory::Energy) ? "refill.confirm.title.energy" : "refill.confirm.title",
        message, DialogType::Normal, {ButtonInfo("common.no"), {"common.yes", std::move(onConfirm), ButtonStyle::Red}});
}

std::optional<ButtonInfo> RefillButton(ActivityManager& manager, RefillType type) {
    if (!manager.ProgressManager().CurrentProgress().Inventory->GetRefill(type)) return {};
    return ButtonInfo("button.userefill", manager.CloseThen([&manager, type] {
        // The item is looked up again on the click; if it is gone by then, the old dialog closes
        // and no new one opens.
        if (const auto* refill = manager.ProgressManager().CurrentProgress().Inventory->GetRefill(type))
            ShowRefillItemDialog(manager, *refill);
    }));
}

void PromptPveEnergyRefill(ActivityManager& manager, const std::string& trackingId, const std::string& shopContext) {
    const ButtonInfo buy("button.buyrefill", manager.CloseThen([&manager, shopContext] {
        manager.StartShopActivity(TabType::ShopResources, false, {}, shopContext);
    }),
                         ButtonStyle::Green);
    // The refill item takes precedence, and the shop button is used when RefillButton returns
    // nothing.
    ShowPveEnergySimpleDialog(manager, trackingId, {RefillButton(manager, RefillType::PveEnergy).value_or(buy)});
}

}  // namespace morvik
