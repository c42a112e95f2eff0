/*
 * Shows a weapon beside what it would become one level higher, with the price of that level, and
 * plays the flight of the parts and the flash when a level has been paid. Prepare has to bind the
 * activity first, since the other methods read the weapon and its parameters through it.
 * ShowLevelUp starts the parts from the cost lines that the last Refresh built, then waits;
 * StartWeaponLevelUpAnimation follows, frees the button and refreshes the screen to the new level.
 */
#include "screens/weapons/upgrade/weapon_level_up_view_controller.h"

#include <algorithm>

#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "core/support/clock.h"
#include "engine/drawing/image.h"
#include "engine/scene/template.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/model/weapons/weapon_level_up_configuration.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/state/game_progress.h"
#include "screens/heroes/upgrade/upgrade_showcase.h"
#include "screens/weapons/upgrade/weapon_level_up_activity.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/presentation/effects/animation_root.h"
#include "ui/presentation/rewards/item_cost.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

// The activity, the map of cost lines and the smoke's routine are not listed, because they are set
// while the screen runs.
COMPONENT_FIELDS(WeaponLevelUpViewController) = {
    FIELD(_activityLayout),   FIELD(_contents),      FIELD(_animationParent), FIELD(_smoke),    FIELD(_showcase),
    FIELD(_itemCostTemplate), FIELD(_burstTemplate), FIELD(_startSound),      FIELD(_endSound),
};
COMPONENT_FIELDS(WeaponLevelUpAnimation) = {FIELD(_image)};

GenericButton& WeaponLevelUpViewController::LevelUpButton() { return Part<GenericButton>("LevelUp"); }

// Sets what a level does not change: the figure, the stars and the button's action. The parts that
// depend on the level are left to Refresh.
void WeaponLevelUpViewController::Prepare(WeaponLevelUpActivity& activity) {
    _activity = &activity;
    const WeaponsState& weapons = *activity.Progress().Weapons;
    _showcase->ShowWeapon(weapons.GetOwnedWeaponConfiguration(activity.OwnedWeaponId()));
    _showcase->ShowStars(weapons.GetOwnedWeaponDefinition(activity.OwnedWeaponId()).AscensionLevel);
    _showcase->ShowTeamCost(false);
    LevelUpButton().OnClick = [this] { _activity->LevelUpWeapon(); };
}

// Undoes what a level-up leaves on the screen, such as bursts, smoke or a frozen button, so that a
// showing broken off midway does not carry over into the next.
void WeaponLevelUpViewController::OnEnabled() {
    _activityLayout->SetCloseButtonAction([this] { _activity->GoBack(); });
    _animationParent->DestroyChildren();
    _smoke->Owner().SetActive(false);
    LevelUpButton().SetFrozen(false);
    Refresh();
}

void WeaponLevelUpViewController::Refresh() {
    const GameProgress& progress = _activity->Progress();
    const WeaponDefinition& weapon = progress.Weapons->GetOwnedWeaponDefinition(_activity->OwnedWeaponId());
    const WeaponLevelUpParameters& parameters = _activity->Parameters();
    const bool canGrow = weapon.Level < parameters.MaxLevel;
    // A copy, so the player's state stays untouched. With a maximum of 10, level 4 is compared
    // with 5, but level 10 with itself, and the three flags then mark no change.
    WeaponDefinition next = weapon;
    if (canGrow) next.Level++;
    _showcase->ShowChange(UpgradeValues::Of(weapon, *progress.Config), UpgradeValues::Of(next, *progress.Config),
                          {.Power = canGrow, .Bonuses = canGrow, .Passive = canGrow});
    _showcase->ShowMaxLevel(!canGrow);

    const int32_t levelUps = _activity->GetMaxLevelUpCount();
    if (Show("Available", levelUps > 0)) Label("Available").SetKey("levelup.weapon_parts_available", levelUps);
    ShowItemCosts(
        parameters.LevelUpCost(progress.Weapons->GetOwnedWeaponConfiguration(_activity->OwnedWeaponId()).Element));

    const bool possible = progress.Weapons->CanLevelUpWeapon(_activity->OwnedWeaponId()) == OperationResult::Ok;
    const int32_t food = parameters.FoodCost(weapon.Level);
    // Missing food decides the colour before anything else. Grey is left for a weapon whose food
    // suffices but which CanLevelUpWeapon refuses for another reason.
    const TextColor priceColor = !_activity->HasEnough(ResourceType::Food, food) ? TextColor::ResourceUnavailable
                                 : possible                                      ? TextColor::ResourceAvailable
                                                                                 : TextColor::FadedGrey;
    UpgradeShowcase::ShowPrice(LevelUpButton(), "common.levelup", possible, food, priceColor);
}

void WeaponLevelUpViewController::ShowItemCosts(const CompositeCost& cost) {
    engine::Object& row = Part("Price/Items");
    row.DestroyChildren();
    // The map points at the lines just destroyed, so it is emptied with them, even when the new
    // cost has no items.
    _itemCosts.clear();
    if (!cost.ItemToCount) return;

    std::vector<std::pair<std::string, int32_t>> items;
    for (const auto& [itemId, count] : *cost.ItemToCount) items.emplace_back(itemId, count);
    const InventoryConfiguration& inventory = *_activity->Progress().Config->Inventory;
    // Lowest rarity first; equal ones keep the order of the cost. Rarities 3, 1, 3 become 1, 3, 3,
    // with the former first item still ahead of the former third.
    std::ranges::stable_sort(items, {}, [&](const auto& item) { return inventory.GetItem(item.first).Rarity; });
    for (const auto& [itemId, count] : items) {
        ItemCost& line = _itemCostTemplate->Instantiate<ItemCost>(&row);
        line.Init(itemId, count);
        _itemCosts[itemId] = &line;
    }
}

// Call it before any Refresh for the new level: the lines on the screen must still be those of the
// level paid for, as the parts fly from them.
void WeaponLevelUpViewController::ShowLevelUp(const CompositeCost& cost) {
    constexpr float Flight = WeaponLevelUpActivity::AnimationDuration, SecondsBetweenParts = 0.08f;
    LevelUpButton().SetFrozen(true);
    ZorAudio::StopAllOfGroup(_startSound);
    ZorAudio::PlaySound(_startSound);

    int32_t most = 0;
    for (const auto& [itemId, line] : _itemCosts) {
        const int32_t* count = cost.ItemToCount ? cost.ItemToCount->TryGetValue(itemId) : nullptr;
        // A line whose item is not in the paid cost sends nothing and does not lengthen the wait.
        if (!count) continue;
        most = std::max(most, *count);
        _activity->Manager().AnimateItemCollection(itemId, *count, line->Transform(), &_showcase->Figure(), Flight);
    }
    // The largest count sets the wait, as all items start in the same pass. With 5 parts it is 0.3
    // + 4 * 0.08 = 0.62 seconds.
    BehaviourExtension::ExecuteDelayedAction(*this, Flight + (most - 1) * SecondsBetweenParts,
                                             [this] { StartWeaponLevelUpAnimation(); });
}

void WeaponLevelUpViewController::StartWeaponLevelUpAnimation() {
    const WeaponDefinition weapon = _activity->Progress().Weapons->GetOwnedWeaponDefinition(_activity->OwnedWeaponId());
    // Two fades at once would both set the alpha of the one smoke image.
    StopRoutine(_smokeFade);
    _smokeFade = StartRoutine(FadeSmoke());
    const engine::Handle<WeaponLevelUpAnimation> burst =
        _burstTemplate->Instantiate<WeaponLevelUpAnimation>(_animationParent.Get());
    // The burst lasts as long as Play says. OnEnabled may have destroyed it sooner, hence the test
    // of the handle.
    BehaviourExtension::ExecuteDelayedAction(*this, burst->Play(LowResWeaponData::GetLowResSprite(weapon.Id)), [burst] {
        if (burst) burst->Owner().Destroy();
    });
    _showcase->Cheer();

    // Freed here and not at the end of the burst, so the next level can be bought while the flash
    // still runs.
    LevelUpButton().SetFrozen(false);
    Refresh();
    ZorAudio::StopAllOfGroup(_endSound);
    // The last argument rises with the level: 0.9 at level 5 of 20, 1.2 at the maximum. The float
    // factor comes first, which keeps the division from being one of integers.
    ZorAudio::PlaySound(_endSound, 0, {}, 0.8f + 0.4f * weapon.Level / _activity->Parameters().MaxLevel);
}

// Falls from 0.4 by 0.5 a second, so it lasts about 0.8 seconds, in unscaled time. A fade stopped
// midway leaves the smoke active; the next one starts it again from 0.4.
Routine WeaponLevelUpViewController::FadeSmoke() {
    _smoke->Owner().SetActive(true);
    for (float alpha = 0.4f; alpha > 0; alpha -= 0.5f * Clock::Current().UnscaledDeltaTime()) {
        _smoke->SetAlpha(alpha);
        co_yield NextFrame();
    }
    _smoke->Owner().SetActive(false);
}

float WeaponLevelUpAnimation::Play(SpriteRef weapon) {
    _image->SetSprite(std::move(weapon));
    AnimationRoot& root = *Get<AnimationRoot>();
    root.Init(true, {.TintGradient = "Fire"}, 0);
    Owner().SetActive(true);
    // Read after Init has set up the root; the caller removes the burst by it.
    return root.Duration();
}

}  // namespace morvik
