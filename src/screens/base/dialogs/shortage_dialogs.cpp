/*
 * Tells the player what he lacks, be it food, iron, recruits, items or storage room, and offers a
 * way to get it. A shortage of food or iron leads to a purchase for gold, which turns into the
 * storage dialog if the stores cannot hold the amount. The storage dialog looks for a remedy in
 * the base and sends the player to the slot or building concerned. Most button actions run after
 * the opening function has returned, so they copy their arguments and read the progress again. The
 * food, iron, recruit and storage dialogs are held back during forced input.
 */
#include "screens/base/dialogs/shortage_dialogs.h"

#include <algorithm>

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "client/progress/visible_progress.h"
#include "client/runtime/engine_tools.h"
#include "client/services/user_settings.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_state.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/building_state.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "screens/base/base_activity.h"
#include "screens/base/openers.h"
#include "screens/map/openers.h"
#include "screens/shop/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/button_info.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(GetMaterialsDialog) = {FIELD(_text), FIELD(_image), FIELD(_shopButton)};

namespace {

// Nothing but resources or a busy builder stands in the way.
bool IsUpgradable(const BuildingState* building) {
    using enum OperationResult;
    const OperationResult verdict = building->CanBeUpgraded();
    return verdict == Ok || verdict == NotEnoughFood || verdict == NotEnoughIron || verdict == OtherConstructionOngoing;
}

// Where one more of the kind may be built.
std::optional<std::string> FindRoomFor(const BaseActivity& base, BuildingType type) {
    const std::vector<std::string> slots = base.FindFreeSlotsForBuilding(type);
    if (slots.empty() || base.CurrentBase().HasReachedBuildingLimit(type, false, true)) return std::nullopt;
    return slots.front();
}

// For a dialog's button.
ActivityManager::Action CloseThenOnBase(ActivityManager& manager, std::function<void(BaseActivity&)> action) {
    return manager.CloseThen([&manager, action] { StartBaseActivityIfNeededAndPerformAction(manager, action); });
}

// Takes the first upgradable building in the order GetBuildings returns, not the lowest or
// cheapest one.
std::optional<std::string> GetUpgradableSlot(ActivityManager& screens, BuildingType buildingType) {
    for (const BuildingState* building :
         screens.Screen<BaseActivity>().CurrentBase().GetBuildings(buildingType, false)) {
        if (IsUpgradable(building)) return building->Slot;
    }
    return std::nullopt;
}

// Tries an upgradable house, then a free slot for a new one, then an active house, then simply the
// first. isEmpty tells the caller whether the slot is vacant, and so whether to call SelectSlot or
// SelectBuilding. The result is nullopt only with neither a house nor room for one.
std::optional<std::string> GetHouseSlotForUpgrade(ActivityManager& screens, bool& isEmpty) {
    const BaseActivity& screen = screens.Screen<BaseActivity>();
    const auto houses = screen.CurrentBase().GetBuildings(BuildingType::House, true);
    // Set before the first return, so that a found house never leaves the caller's old value in
    // place.
    isEmpty = false;
    if (const auto house = std::ranges::find_if(houses, IsUpgradable); house != houses.end()) return (*house)->Slot;
    const std::optional<std::string> room = FindRoomFor(screen, BuildingType::House);
    isEmpty = room.has_value();
    // Also guards the lines below: past this point there is at least one house, so houses.front()
    // is valid.
    if (room || houses.empty()) return room;
    const auto active = std::ranges::find_if(houses, &BuildingState::Active);
    return (active == houses.end() ? houses.front() : *active)->Slot;
}

// The remedy: one more storage, else a larger one, else a higher stronghold.
bool RevealOutOfResourceDialog(ActivityManager& screens, BuildingType storageBuildingType, ResourceType resourceType) {
    // Completes the text keys: a name of "iron" turns "base.buildstorage." into
    // "base.buildstorage.iron". Each message prefix passed to show must therefore end in a dot and
    // have a text for each resource.
    const std::string name = Language::Lower(resourceType);
    // Captures by reference, which holds because it is called only within this function. It
    // returns true so that each branch can return its result directly.
    const auto show = [&](const std::string& message, const ButtonInfo& button) {
        screens.ShowSimpleDialog("OutOfStorage" + morvik::NameOf(resourceType), "base.outofstorage.title",
                                 message + name, DialogType::Normal, {button});
        return true;
    };
    const BaseActivity& screen = screens.Screen<BaseActivity>();
    if (const auto slot = FindRoomFor(screen, storageBuildingType)) {
        // The slot is vacant, so it is opened with SelectSlot; the upgrade branch below has a
        // building and uses SelectBuilding. Both copy the slot into the callback.
        return show("base.buildstorage.",
                    {"base.outofstorage.build." + name,
                     CloseThenOnBase(screens, [slot](BaseActivity& base) { base.SelectSlot(*slot); })});
    }
    if (const auto slot = GetUpgradableSlot(screens, storageBuildingType)) {
        return show("base.upgradestorage.",
                    {"base.outofstorage.upgrade." + name,
                     CloseThenOnBase(screens, [slot](BaseActivity& base) { base.SelectBuilding(*slot); })});
    }
    const BuildingState& stronghold = screen.CurrentBase().Stronghold();
    const std::function<void()> go = CloseThenOnBase(screens, &BaseActivity::GoToStronghold);
    // Comes before the level check, so a stronghold under construction still gets its dialog
    // whatever its level. The button then says only OK, as there is no upgrade left to start.
    if (stronghold.Upgrading()) return show("base.outofstorage.upgradestronghold.", {"common.ok", go});
    if (stronghold.Level >= screen.BaseConfiguration().CurrentStrongholdMaxLevel()) return false;
    return show("base.outofstorage.upgradestronghold.", {"base.upgrade", "buildings.name.stronghold", go});
}

// Puts together the dialog for missing food or iron. The caller supplies the buttons; the way to
// the shop is added here, on the dialog's own shop button, and askAgain is stored in the dialog
// before it is shown.
void ShowGetMaterialsDialog(ActivityManager& screens, const TextKey& title, ResourceType missingResourceType,
                            std::vector<ButtonInfo> buttons, std::function<void()> askAgain) {
    const std::function<void()> openShop = [=, &screens] {
        screens.StartShopActivity(TabType::ShopGems, false, {}, "OutOf" + morvik::NameOf(missingResourceType));
    };
    auto& dialog = screens.MakeDialog<GetMaterialsDialog>();
    dialog.ConfigureDialog(missingResourceType, openShop);
    dialog.AskAgain = std::move(askAgain);
    screens.ShowDialog(title, dialog, DialogType::Normal, std::move(buttons));
}

}  // namespace

// Knows two texts only: any type other than Iron gets the one for food.
void GetMaterialsDialog::ConfigureDialog(ResourceType missingResourceType, std::function<void()> shopButtonAction) {
    _image->SetSprite(CommonIcons::GetResourceIcon(missingResourceType));
    _text->SetKey(missingResourceType == ResourceType::Iron ? "base.getmaterials.missing.iron"
                                                            : "base.getmaterials.missing.food");
    _shopButton->OnClick = std::move(shopButtonAction);
}

// ---- food, iron, recruits, items ----

void ShowGetResourceDialog(ActivityManager& screens, const Cost& cost, ResourceType missingResourceType,
                           std::function<void()> tryAgain) {
    if (screens.IsForcedInputActive()) return;
    const GameProgress& progress = screens.ProgressManager().CurrentProgress();
    const int32_t missing = cost.GetMissingAmount(missingResourceType, progress);
    int64_t price = 0;
    if (missingResourceType == ResourceType::Food) price = progress.Config->Shop->FoodToGold(missing);
    if (missingResourceType == ResourceType::Iron) price = progress.Config->Shop->IronToGold(missing);

    // Asks the shop about the amount fixed at opening, but against the progress of the moment. It
    // is used twice: for the price's colour now and for the verdict when the button is pressed.
    const auto check = [=, &screens] {
        return screens.ProgressManager().CurrentProgress().Shop->CanBuyResource(missingResourceType, missing);
    };
    // Also before anybody buys gems for what his stores cannot hold.
    const auto fits = [=, &screens] {
        const GameProgress& now = screens.ProgressManager().CurrentProgress();
        return int64_t{now.GetResourceAmount(missingResourceType)} + missing <=
               now.Base->GetStorageCapacity(missingResourceType);
    };
    const std::function<void()> buy = screens.CloseThen([=, &screens] {
        // Room is tested first, so a player short of both room and gold is sent to his stores and
        // not to the gem shop.
        const OperationResult verdict = fits() ? check() : OperationResult::OutOfStorage;
        if (verdict == OperationResult::NotEnoughGems) ShowOutOfGoldDialog(screens);
        if (verdict == OperationResult::OutOfStorage) ShowOutOfStorageDialog(screens, missingResourceType);
        // After either dialog above, or any other refusal, nothing is bought and tryAgain is not
        // fired.
        if (verdict != OperationResult::Ok) return;
        screens.ProgressManager().BuyResource(missingResourceType, missing);
        Fire(tryAgain);
    });
    // Works out the shortage afresh and opens a new dialog with a new amount and price, passing
    // tryAgain on. If the missing amount has been covered meanwhile, it does nothing.
    const auto askAgain = [=, &screens] {
        if (cost.GetMissingAmount(missingResourceType, screens.ProgressManager().CurrentProgress()) > 0)
            ShowGetResourceDialog(screens, cost, missingResourceType, tryAgain);
    };
    // Only colours the price. The button keeps its action, and pressing it without enough gold
    // leads to the out-of-gold dialog.
    const TextColor color =
        check() == OperationResult::NotEnoughGems ? TextColor::ResourceUnavailable : TextColor::Default;
    // The label shows at least 1, so a shortage whose price comes to 0 is not presented as free.
    ShowGetMaterialsDialog(screens, "base.getmaterials.title", missingResourceType,
                           {{"common.notnow", std::function<void()>(), ButtonStyle::Darkened},
                            {"common.getwith", CommonIcons::GetIcon(IconType::Gold), color,
                             L(std::max<int64_t>(price, 1)), buy, ButtonStyle::Green}},
                           askAgain);
}

void ShowOutOfRecruitsDialog(ActivityManager& screens) {
    if (!screens.IsForcedInputActive())
        screens.ShowSimpleDialog("NotEnoughRecruits", "base.insufficientrecruits.title",
                                 "base.insufficientrecruits.message");
}

// The promotion flag chooses the message only; title, button and tracking id stay the same.
void ShowNotEnoughItemsDialog(ActivityManager& screens, bool promotion) {
    // Season, difficulty and current level are read when the button is pressed, so the player
    // lands in the province that is current then.
    const std::function<void()> toMap = [&screens] {
        const auto& settings = UserSettings::Settings();
        GoToProvince(screens, screens.ProgressManager().CurrentProgress().Map->GetCurrentLevelId(
                                  settings.ActiveMapSeason, settings.ActiveLevelDifficultyMode));
    };
    screens.ShowSimpleDialog("NotEnoughItems", "common.insufficientitems.title",
                             promotion ? "heroascension.insufficientitems.message" : "common.insufficientitems.message",
                             DialogType::Normal, {{"common.go", toMap}});
}

// ---- storage ----

void ShowOutOfStorageNotification(ActivityManager& screens, ResourceType resourceType, int32_t verticalOffset) {
    screens.ShowLightweightNotification("base.outofstorage." + Language::Lower(resourceType), verticalOffset);
}

// Returns whether a dialog was shown, so a caller can fall back on something else. It is false
// during forced input, for types other than food, iron and recruits, and when
// RevealOutOfResourceDialog finds no remedy.
bool ShowOutOfStorageDialog(ActivityManager& screens, ResourceType resourceType) {
    if (screens.IsForcedInputActive()) return false;
    if (resourceType == ResourceType::Food)
        return RevealOutOfResourceDialog(screens, BuildingType::FoodStorage, resourceType);
    if (resourceType == ResourceType::Iron)
        return RevealOutOfResourceDialog(screens, BuildingType::IronStorage, resourceType);
    if (resourceType != ResourceType::Recruits) return false;

    // The house is looked up inside the callback, once the base screen is at hand, and not while
    // the dialog is being built. An upgrade or a new house started in between is thus taken into
    // account.
    const std::function<void()> toHouse = CloseThenOnBase(screens, [&screens](BaseActivity& base) {
        bool isEmpty = false;
        const std::string slot = GetHouseSlotForUpgrade(screens, isEmpty).value_or("");
        isEmpty ? base.SelectSlot(slot) : base.SelectBuilding(slot);
    });
    // Recruits are limited by houses and not by a storage building, so there are two remedies:
    // more housing, or using up recruits in a training camp.
    screens.ShowSimpleDialogWide(
        "OutOfStorageRecruits", "base.housesfull.title", "base.housesfull.message", DialogType::Normal,
        {{"button.upgradehouse", toHouse},
         {"button.trainvillagers", CloseThenOnBase(screens, &BaseActivity::SelectHighestTrainingCamp)}});
    return true;
}

}  // namespace morvik
