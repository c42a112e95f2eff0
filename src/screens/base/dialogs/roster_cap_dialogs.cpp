// What is offered when there is no room for another hero or weapon.

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "engine/layout/layout.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/base/openers.h"
#include "screens/shop/openers.h"
#include "ui/presentation/client_data/catalogue_client_data.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/button_info.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

namespace {

// Holds all that differs between heroes and weapons, so that ConfirmCapIncrease and ShowRosterFull
// can serve both. Cap is a pointer to a ProgressionState method and Count a plain function
// pointer; both read the progress they are given and store nothing.
struct Roster {
    // Used for the catalogue lookup, the purchase, the picture and the item's text key, so it has
    // to match in all of them.
    const char* ProductId;
    const char* TrackingId;
    const char* FullTitle;
    const char* FullMessage;
    const char* IncreasedTitle;
    int32_t (ProgressionState::*Cap)() const;
    int32_t (*Count)(const GameProgress& progress);
};

// Button callbacks keep a reference to the roster and run after the function that made them has
// returned. That works because both rosters live at namespace scope; a Roster built on the stack
// would dangle.
constexpr Roster HeroRoster{
    "hero_cap_increase",
    "HeroTrainingCap",
    "herocap.notenough.title",
    "herocap.notenough.message",
    "shop.herocapincrease.title",
    &ProgressionState::HeroRosterCap,
    [](const GameProgress& progress) { return progress.Heroes->OwnedIdToHeroDefinitions.Count(); }};
constexpr Roster WeaponRoster{
    "weapon_cap_increase",
    "WeaponTrainingCap",
    "weaponcap.notenough.title",
    "weaponcap.notenough.message",
    "shop.weaponcapincrease.title",
    &ProgressionState::WeaponRosterCap,
    [](const GameProgress& progress) { return progress.Weapons->OwnedIdToWeaponDefinitions.Count(); }};

SpriteRef ProductImage(ActivityManager& manager, const std::string& productId) {
    return manager.Configurations().ShopClientConfiguration().GetItem(productId).GetImage();
}

// Asks for confirmation, then buys and shows the old and new cap. onDone is fired only after a
// purchase.
void ConfirmCapIncrease(ActivityManager& manager, const Roster& roster, ActivityManager::Action onDone) {
    GameProgressManager& game = manager.ProgressManager();
    ShowShopConfirmationDialog(
        manager, game.CurrentProgress().Config->Shop->GetProduct(roster.ProductId), [&manager, &game, &roster, onDone] {
            // Reads the progress on each call instead of keeping a value, so the same lambda gives
            // the cap before and after the purchase.
            const auto cap = [&] { return ((*game.CurrentProgress().Progression).*roster.Cap)(); };
            // Checked at the moment of confirmation, since the state may have changed while the
            // dialog was open. Any verdict but Ok ends here, with nothing bought and onDone not
            // fired.
            if (game.CurrentProgress().Shop->CanPurchaseProduct(roster.ProductId, false, false) != OperationResult::Ok)
                return ShowProductSoldoutDialog(manager);
            // Must be read before PurchaseProduct. If the product adds 5 places to 20, before
            // stays 20 and the later call to cap gives 25; read afterwards, both would be 25.
            const int32_t before = cap();
            game.PurchaseProduct(roster.ProductId);
            ShowCapIncreasedDialog(manager, before, cap(), roster.IncreasedTitle,
                                   ProductImage(manager, roster.ProductId), Language::GetShopItemKey(roster.ProductId));
            Fire(onDone);
        });
}

// Offers two ways out: cancel fires onCancel, expand leads to the purchase. The expand path passes
// an empty onDone, so the caller hears nothing from it.
void ShowRosterFull(ActivityManager& manager, const Roster& roster, const std::string& cancelCaption,
                    ActivityManager::Action onCancel, const std::string& expandCaption) {
    // During forced input no dialog may come between, so this counts as a cancel and the caller's
    // flow goes on.
    if (manager.IsForcedInputActive()) return Fire(onCancel);
    const GameProgress& progress = manager.ProgressManager().CurrentProgress();
    // Read once, for both the button's label and the test in expand, so the player is judged by
    // the price he saw.
    const int32_t price = progress.Shop->GetGoldPrice(roster.ProductId);
    // After many summons a few more places may still leave no room.
    const TextKey places =
        TextKey::Format("common.value_and_max_spaces", roster.Count(progress), ((*progress.Progression).*roster.Cap)());
    // Gold is read when the button is pressed, against the price from the opening. Exactly enough
    // gold goes on to the confirmation: 100 is not less than 100.
    const auto expand = [&manager, &roster, price] {
        manager.ProgressManager().CurrentProgress().Gold < price ? ShowOutOfGoldDialog(manager)
                                                                 : ConfirmCapIncrease(manager, roster, {});
    };
    manager.ShowSimpleDialog(
        roster.TrackingId, roster.FullTitle, TextKey::Paragraphs({roster.FullMessage, places}), TextSize::Size45,
        engine::Alignment::MiddleCenter, DialogType::Normal, DialogSize::Medium,
        {{cancelCaption, manager.CloseThen([onCancel] { Fire(onCancel); })},
         {expandCaption, CommonIcons::GetIcon(IconType::Gold), L(price), manager.CloseThen(expand)}});
}

}  // namespace

void ShowConfirmHeroCapIncreaseDialog(ActivityManager& screens, std::function<void()> onDone) {
    ConfirmCapIncrease(screens, HeroRoster, std::move(onDone));
}
void ShowConfirmWeaponCapIncreaseDialog(ActivityManager& screens, std::function<void()> onDone) {
    ConfirmCapIncrease(screens, WeaponRoster, std::move(onDone));
}
void ShowHeroCapLimitReachedDialog(ActivityManager& screens, const std::string& cancelCaption,
                                   std::function<void()> onCancel, const std::string& expandCaption) {
    ShowRosterFull(screens, HeroRoster, cancelCaption, std::move(onCancel), expandCaption);
}
void ShowWeaponCapLimitReachedDialog(ActivityManager& screens, const std::string& cancelCaption,
                                     std::function<void()> onCancel, const std::string& expandCaption) {
    ShowRosterFull(screens, WeaponRoster, cancelCaption, std::move(onCancel), expandCaption);
}

// Checks heroes first, then weapons, and fires onCancel once neither stands in the way or the
// player has declined. With both full, cancelling the hero dialog opens the weapon dialog, and
// cancelling that one fires onCancel.
void ShowWeaponOrHeroLimitReachedDialog(ActivityManager& screens, std::function<void()> onCancel,
                                        const std::string& cancelCaption) {
    // Serves as the hero dialog's cancel action and so may run long after this function has
    // returned; captions and callback are therefore copied, and the progress is read inside.
    const std::function<void()> checkWeapons = [=, &screens] {
        const GameProgress& progress = screens.ProgressManager().CurrentProgress();
        // Weapons are not mentioned until the weapon level-up tutorial is completed, even if their
        // roster is full.
        if (!progress.Tutorials->IsTutorialCompleted(TutorialType::WeaponLevelUp) ||
            progress.Weapons->CanGetNewWeapons())
            return Fire(onCancel);
        ShowWeaponCapLimitReachedDialog(screens, cancelCaption, onCancel, "common.cap.notenough.expand");
    };
    if (screens.ProgressManager().CurrentProgress().Heroes->CanGetNewHeroes()) return checkWeapons();
    ShowHeroCapLimitReachedDialog(screens, cancelCaption, checkWeapons, "common.cap.notenough.expand");
}

}  // namespace morvik
