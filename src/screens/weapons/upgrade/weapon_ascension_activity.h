/*
 * Declares the ascension screen in two halves: the activity, which owns the decision and the way
 * to other screens, and the view controller, which owns the selection and the drawing. They hold
 * handles to each other: the activity prepares and refreshes the view, and the view hands its
 * selection back through Ascend.
 */
#pragma once

#include "core/collections/ordered_set.h"
#include "screens/heroes/upgrade/upgrade_activity.h"
#include "ui/presentation/portraits/portrait_cells.h"
#include "ui/toolkit/layout/composite_view.h"

namespace morvik {

class ActivityLayout;
class UpgradeShowcase;
class WeaponAscensionViewController;
class WeaponLevelUpParameters;
class WeaponSorter;

// The next ascension of a weapon, for food and other weapons. The results screen takes its place and applies it.
class WeaponAscensionActivity : public UpgradeActivity {
public:
    // The key for each lookup of the weapon; Prepare sets it before the screen is entered.
    std::string OwnedWeaponId;

    std::string Name() const override { return "WeaponAscension"; }

    void Prepare(std::string ownedWeaponId);
    void Enter() override;
    void Resume() override;
    void Leave() override;

    const WeaponDefinition& Weapon() const;
    const WeaponConfiguration& WeaponConfig() const;
    const WeaponLevelUpParameters& Parameters() const;

    void Ascend(OrderedSet<std::string> weaponsToSacrifice);
    void GoToLevelUp();
    void ShowWeaponInformation(const std::string& ownedWeaponId);

private:
    std::vector<TextKey> WarningsAbout(const OrderedSet<std::string>& weaponsToSacrifice) const;
    // Runs after the confirmation and checks once more before it closes the screen.
    void Finish(const OrderedSet<std::string>& weaponsToSacrifice);

    engine::Handle<WeaponAscensionViewController> _view;

    COMPONENT(WeaponAscensionActivity, UpgradeActivity)
};

class WeaponAscensionViewController : public CompositeView {
public:
    // Called at each entry; it clears the selection and returns to the first usable weapon.
    void Prepare(WeaponAscensionActivity& activity);
    void Refresh();  // keeps what is selected and may still be

    void OnFrame() override;

protected:
    engine::Object& PartsRoot() override { return *_contents; }

private:
    void RefreshPreview();
    void ShowNextLook();  // while the weapon's level is too low
    void RebuildWeapons();
    std::shared_ptr<WeaponsGridItemConfig> MakeCell(const KeyWeaponDefinitionPair& weapon,
                                                    const std::vector<TeamDefinition>& teams);
    void ShowFirstUsable();
    void OnClickWeapon(const std::string& ownedWeaponId);

    engine::Handle<ActivityLayout> _activityLayout;
    engine::Handle<engine::Object> _contents;
    engine::Handle<UpgradeShowcase> _showcase;
    engine::Handle<WeaponSorter> _weaponSorter;
    // The cells point to its root. Being declared before _grid, it is destroyed after it.
    std::shared_ptr<engine::Template> _weaponPortraitTemplate;

    // Not set until Prepare, and the other methods count on it.
    engine::Handle<WeaponAscensionActivity> _activity;
    RarityStarsController _requirementStars, _nextStars;
    // Holds owned ids, no more than the present ascension costs.
    OrderedSet<std::string> _selectedWeapons;
    // Empty until the first RebuildWeapons, which is why OnFrame tests it.
    std::unique_ptr<WeaponGrid> _grid;
    Subscription _sorting;

    COMPONENT(WeaponAscensionViewController, CompositeView)
};

}  // namespace morvik
