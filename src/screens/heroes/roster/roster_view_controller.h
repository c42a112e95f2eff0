/*
 * Declares a view that lists owned heroes and weapons in two grids, one for each roster tab.
 * Prepare() hands it the activity and the tab to begin with, and Refresh() is the entry point for
 * showing changed data. Rebuilding and sorting are split by kind, while the current tab, the two
 * selection flags and the set of chosen weapon ids are state that both pages share. Sliding of
 * pages and of panels is tracked separately.
 */
#pragma once

#include "core/collections/ordered_set.h"
#include "engine/motion/curve.h"
#include "ui/presentation/portraits/portrait_cells.h"
#include "ui/toolkit/layout/composite_view.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

// Declaring these is enough, as the class names them just in references and handles. Code that
// calls their members has to include their headers itself.
class EntityHighlightManager;
class GenericButton;
class HeroSorter;
class RosterActivity;
class Tabs;
class WeaponSorter;

// The roster's two grids, with its modes for choosing what to level up and what to take apart. Cells are named after
// their owned ids. What a tutorial changes here lasts until the next Refresh().
class RosterViewController : public CompositeView {
public:
    void Prepare(RosterActivity& activity, TabType initialTab);
    void Refresh();
    void RefreshHeroCapText();
    void RefreshWeaponCapText();
    void OnDisassemblyDone();

    std::vector<std::string> OwnedHeroesIds() const;  // as they are listed
    std::vector<std::string> OwnedWeaponsIds() const;
    // The vector is a copy but its pointers own nothing and are not cleared when a portrait goes
    // away, so use them at once.
    std::vector<WeaponPortrait*> VisibleWeaponPortraits() const;
    engine::Transform* GetPortraitTransform(int32_t index);  // on the page that is shown; none while out of sight
    engine::Transform& WeaponsTab();
    engine::Transform& DisassemblyButton();
    GenericButton& ConfirmDisassemblyButton();
    engine::Object& LoadingIndicator();
    // The type is written with its namespace because the method has the same name, which hides the
    // class inside this scope.
    morvik::HeroSorter& HeroSorter() const;

    // ---- for tutorials ----
    void AddTutorialWeapon();
    void ShowLevelUpIndicators(bool value);
    void SortHeroesForTutorial();
    void SortWeaponsForTutorial();
    void HighlightHeroForTutorial(const std::string& ownedHeroId);  // puts it first, on its page
    void HighlightWeaponForTutorial(const std::string& ownedWeaponId);

    void OnFrame() override;

protected:
    engine::Object& PartsRoot() override { return *_contents; }
    void OnEnabled() override;
    void OnDisabled() override;

private:
    using HeroCell = HeroGridItemConfig;
    using WeaponCell = WeaponsGridItemConfig;
    // Passing the order as a value lets one sort method serve both the chosen order and a special
    // one.
    template <class Cell>
    using Before = std::function<bool(const Cell&, const Cell&)>;

    const GameProgress& Progress() const;
    void BindButtons();
    void RebuildHeroes();
    void RebuildWeapons();
    std::shared_ptr<WeaponCell> MakeWeaponCell(const std::string& key, const WeaponDefinition& weapon);
    Before<HeroCell> HeroesInChosenOrder() const;
    Before<WeaponCell> WeaponsInChosenOrder() const;
    void SortHeroes(const Before<HeroCell>& before);
    void SortWeapons(const Before<WeaponCell>& before);
    void ScrollToTop(TabType page);
    void UpdateNewLabelIndicators();
    void OnHeroClicked(const std::string& ownedHeroId, const OptionalCostumeId& costumeId);
    void OnWeaponClicked(const std::string& ownedWeaponId);

    void OnTabSwitched(TabType tabType);
    void SwitchTabs(TabType tabType, bool animated);
    void TogglePanel(std::string_view targetPanel, bool panelEnabled, bool animated);
    engine::RoutineHandle Slide(engine::Object& in, engine::Object& out, Vector2 hidden, float seconds);
    void ToggleLevelUpSelection(bool enabled, bool animated);

    void ToggleDisassemblySelection(bool enabled, bool animated);
    void RefreshWeaponAvailability();
    void ConfirmDisassembly();
    void OnWeaponSelectForDisassembly(const std::string& ownedWeaponId);
    bool MayDisassemble(const std::string& ownedWeaponId) const;
    void SelectWeaponsOfRarity(int32_t rarity);
    void RefreshSelection();

    // PartsRoot() dereferences this without a check, so it must be set before a part is looked up.
    engine::Handle<engine::Object> _contents;
    engine::Handle<Tabs> _tabs;
    engine::Handle<morvik::HeroSorter> _heroSorter;
    engine::Handle<WeaponSorter> _weaponSorter;
    std::shared_ptr<engine::Template> _heroPortraitTemplate, _emptyHeroSlotTemplate, _weaponPortraitTemplate,
        _emptyWeaponSlotTemplate;
    engine::Curve _revealCurve, _hideCurve;
    bool _showsOriginalHeroesRegardlessOfEquippedCostumes = false;
    engine::Handle<EntityHighlightManager> _highlightManager;

    engine::Handle<RosterActivity> _activity;
    // The view owns both grids. They are null until built, so code that can run earlier has to
    // test them.
    std::unique_ptr<HeroGrid> _heroesPooledScroll;
    std::unique_ptr<WeaponGrid> _weaponsPooledScroll;
    TabType _tabType = TabType::RosterHeroes;
    // Two independent flags: their types do not stop both from being true, so code that turns one
    // on has to consider the other.
    bool _levelUpSelectionEnabled = false, _disassemblySelectionEnabled = false;
    // Holds ids, not cells, so the choice does not hang on which portraits exist. Being a set, it
    // keeps a weapon once even if it is picked twice.
    OrderedSet<std::string> _selectedWeapons;
    engine::RoutineHandle _pageSlide, _panelSlide;
    Subscription _renewed;
    std::vector<Subscription> _subscriptions;  // while it is shown

    COMPONENT(RosterViewController, CompositeView)
};

}  // namespace morvik
