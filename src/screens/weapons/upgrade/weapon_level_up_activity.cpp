/*
 * Runs the screen that raises a weapon's level for food and parts. The activity holds just the
 * owned id and reads the weapon, its costs and its limits from the progress whenever they are
 * needed; the view controller draws them. LevelUpWeapon asks the rules first, then either applies
 * the level through the progress manager and lets the view show it, or tells the player what is
 * missing. Two helpers pick out valuable weapons from a set, and the tutorial can point at this
 * screen's buttons.
 */
#include "screens/weapons/upgrade/weapon_level_up_activity.h"

#include <algorithm>

#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_state.h"
#include "rules/model/weapons/weapon_level_up_configuration.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/state/game_progress.h"
#include "screens/heroes/upgrade/hero_sacrifice.h"
#include "screens/map/openers.h"
#include "screens/weapons/openers.h"
#include "screens/weapons/upgrade/weapon_level_up_view_controller.h"
#include "ui/presentation/entities/affordability.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(WeaponLevelUpActivity) = {};

// The id is captured by reference, so the preparation has to run before the caller's string goes
// away.
void StartWeaponLevelUpActivity(ActivityManager& screens, const std::string& ownedWeaponId) {
    WeaponLevelUpActivity& screen = screens.Screen<WeaponLevelUpActivity>();
    screens.PushActivity(screen, [&] { screen.Prepare(ownedWeaponId); });
}

void WeaponLevelUpActivity::Prepare(std::string ownedWeaponId) {
    InstantiateView(_view);
    _ownedWeaponId = std::move(ownedWeaponId);
}

// The view reads the weapon while it is being prepared, so the id must have been set by Prepare.
void WeaponLevelUpActivity::Enter() {
    _view->Prepare(*this);
    Activity::Enter();
}

void WeaponLevelUpActivity::TakeNewRules() { _view->Refresh(); }

// Depends on rarity and ascension, not on the level; the food cost takes the level as an argument.
const WeaponLevelUpParameters& WeaponLevelUpActivity::Parameters() const {
    const WeaponsState& weapons = *Progress().Weapons;
    return Progress().Config->WeaponLevelUp->GetConfig(weapons.GetOwnedWeaponConfiguration(_ownedWeaponId).Rarity,
                                                       weapons.GetOwnedWeaponDefinition(_ownedWeaponId).AscensionLevel);
}

// Food is compared with the cost of the very next level, and too little of it gives 0. Otherwise
// the smaller of the levels left and the number of times the parts can be paid counts: at level 17
// of 20, parts for five levels give 3 and parts for two give 2. At the maximum level the result is
// 0.
int32_t WeaponLevelUpActivity::GetMaxLevelUpCount() const {
    const WeaponsState& weapons = *Progress().Weapons;
    const int32_t level = weapons.GetOwnedWeaponDefinition(_ownedWeaponId).Level;
    if (!HasEnough(ResourceType::Food, Parameters().FoodCost(level))) return 0;
    const CompositeCost& parts = Parameters().LevelUpCost(weapons.GetOwnedWeaponConfiguration(_ownedWeaponId).Element);
    return std::min(Parameters().MaxLevel - level, CommonUtils::MaxItemPurchase(parts, Progress()));
}

void WeaponLevelUpActivity::LevelUpWeapon() {
    const WeaponsState& weapons = *Progress().Weapons;
    switch (const OperationResult result = weapons.CanLevelUpWeapon(_ownedWeaponId)) {
        case OperationResult::Ok: {
            // Copied before the level-up, so that what the view shows as spent doesn't hang on the
            // state after it.
            const CompositeCost parts =
                Parameters().LevelUpCost(weapons.GetOwnedWeaponConfiguration(_ownedWeaponId).Element);
            Manager().ProgressManager().LevelUpWeapon(_ownedWeaponId);
            Manager().MarkWeaponsAsDirty();
            return _view->ShowLevelUp(parts);
        }
        case OperationResult::NotEnoughFood:
            // Unlike the ascension, this doesn't repeat the request after the offer: the view is
            // refreshed and the player taps again.
            return OfferFood(Parameters().FoodCost(weapons.GetOwnedWeaponDefinition(_ownedWeaponId).Level),
                             [this] { _view->Refresh(); });
        case OperationResult::NotEnoughItems:
            return Manager().ShowLightweightNotification("weapon.insufficient_items.message");
        case OperationResult::MaxWeaponLevelReached: return Manager().ShowLightweightNotification("levelup.maxlevel");
        // The cases above are the answers expected for a weapon on this screen; another one means
        // that the screen and the rules disagree, so it isn't passed over quietly.
        default:
            throw GameLogicException("Unexpected result of a weapon's level-up check: " + std::string(NameOf(result)));
    }
}

// Trainers don't count as valuable, whatever their rarity. The others are judged through
// Sacrificed, the type that the ascension's warnings use too, with the name left empty.
bool WeaponLevelUpActivity::IsValuableWeapon(const std::string& ownedWeaponId, const BattleConfiguration& battle,
                                             const WeaponsState& weapons) {
    const WeaponDefinition& weapon = weapons.GetOwnedWeaponDefinition(ownedWeaponId);
    const WeaponConfiguration& kind = battle.GetWeaponConfig(weapon.Id);
    return !kind.IsTrainer && Sacrificed{{}, kind.Rarity, weapon.AscensionLevel}.IsValuable();
}

// Returns ids of weapon kinds and not owned ids, each kind once, ordered by its highest level. A
// sword at level 10, an axe at 30 and another sword at 40 give sword, axe.
std::vector<std::string> WeaponLevelUpActivity::GetValuableWeapons(const OrderedSet<std::string>& ownedWeaponIds,
                                                                   const BattleConfiguration& battle,
                                                                   const WeaponsState& weapons) {
    std::vector<WeaponDefinition> valuable;
    for (const std::string& ownedId : ownedWeaponIds) {
        if (IsValuableWeapon(ownedId, battle, weapons)) valuable.push_back(weapons.GetOwnedWeaponDefinition(ownedId));
    }
    // Sorting has to come before the ids are gathered, since the first weapon of a kind decides
    // its place.
    std::ranges::stable_sort(valuable, std::greater(), &WeaponDefinition::Level);
    OrderedSet<std::string> ids;
    for (const WeaponDefinition& weapon : valuable) ids.Add(weapon.Id);
    return ids.Items();
}

// Step ids other than these two are ignored.
void WeaponLevelUpActivity::ShowTutorialStep(const std::string& stepId) {
    if (stepId == "confirm_weapon_levelup") {
        PointAt(_view->LevelUpButton().RectTransform(), ArrowPosition::Down, [this] { CompleteStep(); });
    } else if (stepId == "weapon_levelup_end") {
        PointAt(_view->Layout().CloseButtonRect(), ArrowPosition::Down, [this] {
            CompleteStep();
            // The step ends on the map and not on the previous screen, so the close button's usual
            // action is taken away before the move to the province of the current normal level.
            _view->Layout().SetCloseButtonAction({});
            GoToProvince(Manager(),
                         LevelId(Progress().Map->GetCurrentLevelId(MapSeasons::Season1, LevelDifficultyMode::Normal)));
        });
    }
}

}  // namespace morvik
