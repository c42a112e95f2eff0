/*
 * Shows the owned heroes and weapons on two sliding pages and runs the modes that change what a
 * tap on a card does. Prepare hands over the activity, without which OnEnabled and OnFrame do
 * nothing; OnEnabled then binds buttons and sorters, and OnDisabled drops the subscriptions.
 * Dialogs and other screens are mostly left to the activity, while the mode flags and the set of
 * selected weapons are kept here. Refresh rebuilds both lists and then trims that set, which
 * single taps and the rarity buttons both fill. After a disassembly, OnDisassemblyDone leaves the
 * mode, rebuilds the lists and binds the buttons again.
 */
#include "screens/heroes/roster/roster_view_controller.h"

#include <algorithm>

#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "client/runtime/ui_tools.h"
#include "client/services/entity_highlight_manager.h"
#include "engine/drawing/image.h"
#include "engine/input/scroll_view.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/shop/shop_events.h"
#include "rules/state/game_progress.h"
#include "screens/heroes/roster/roster_activity.h"
#include "screens/weapons/card/owned_weapons.h"
#include "ui/presentation/portraits/hero_sorter.h"
#include "ui/presentation/portraits/weapon_sorter.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/buttons/tabs.h"
#include "ui/toolkit/widgets/icons/count_indicator.h"

// The roster's pages, buttons and modes; its lists are in roster_lists.cpp.

namespace morvik {

namespace {

constexpr Vector2 HiddenPage{-1125, 0}, HiddenPanel{0, -600};
constexpr float PageSlideDuration = 0.075f, PanelSlideDuration = 0.2f;

// Formats the pair first and passes it on as the argument of key: with 12 of 50 slots used,
// common.value_and_max gets 12 and 50.
TextKey SlotsUsed(const char* key, int32_t used, int32_t cap) {
    return {key, TextKey::Format("common.value_and_max", used, cap)};
}

}  // namespace

COMPONENT_FIELDS(RosterViewController) = {FIELD(_contents),
                                          FIELD(_tabs),
                                          FIELD(_heroSorter),
                                          FIELD(_weaponSorter),
                                          FIELD(_heroPortraitTemplate),
                                          FIELD(_emptyHeroSlotTemplate),
                                          FIELD(_weaponPortraitTemplate),
                                          FIELD(_emptyWeaponSlotTemplate),
                                          FIELD(_revealCurve),
                                          FIELD(_hideCurve),
                                          FIELD(_showsOriginalHeroesRegardlessOfEquippedCostumes),
                                          INJECT(_highlightManager)};

const GameProgress& RosterViewController::Progress() const { return _activity->Progress(); }
engine::Transform& RosterViewController::WeaponsTab() { return _tabs->GetTabRectTransform(TabType::RosterWeapons); }
engine::Transform& RosterViewController::DisassemblyButton() {
    return Part("Bars/Bottom/Buttons/Disassembly").Transform();
}
GenericButton& RosterViewController::ConfirmDisassemblyButton() {
    return Part<GenericButton>("Bars/Disassembly/Confirm");
}
HeroSorter& RosterViewController::HeroSorter() const { return *_heroSorter; }
engine::Object& RosterViewController::LoadingIndicator() { return Part("Loading"); }

void RosterViewController::Prepare(RosterActivity& activity, TabType initialTab) {
    // Refresh below reads _highlightManager, so the injection must come first.
    EnsureInjection();
    _activity = activity;
    // Kept apart from _subscriptions so that it outlives OnDisabled: progress renewed while the
    // roster is inactive sets the flag, and OnEnabled refreshes later.
    _renewed = activity.Manager().ProgressManager().OnRenewed.Subscribe([this] {
        _activity->RefreshViewOnResume = !IsActive();
        if (IsActive()) Refresh();
    });
    _heroSorter->Init(false);
    _weaponSorter->Init(true);
    _levelUpSelectionEnabled = _disassemblySelectionEnabled = false;
    _selectedWeapons.Clear();
    LoadingIndicator().SetActive(false);
    Refresh();
    _tabs->Prepare({TabType::RosterHeroes, TabType::RosterWeapons});
    _tabs->SwitchTab(initialTab);
    // Called directly, because the tabs' own event is not subscribed to until OnEnabled.
    SwitchTabs(initialTab, false);
}

void RosterViewController::Refresh() {
    RebuildHeroes();
    RebuildWeapons();
    RefreshHeroCapText();
    RefreshWeaponCapText();
    UpdateNewLabelIndicators();
    // Comes after the rebuilding, because it drops chosen ids that the new weapon list no longer
    // holds.
    RefreshSelection();
}

void RosterViewController::RefreshHeroCapText() {
    Label("Pages/Heroes/Slots/Used")
        .SetKey(SlotsUsed("roster.hero_slots_used", Progress().Heroes->OwnedIdToHeroDefinitions.Count(),
                          Progress().Progression->HeroRosterCap()));
}

void RosterViewController::RefreshWeaponCapText() {
    Label("Pages/Weapons/Slots/Used")
        .SetKey(SlotsUsed("roster.weapon_slots_used", Progress().Weapons->OwnedIdToWeaponDefinitions.Count(),
                          Progress().Progression->WeaponRosterCap()));
}

void RosterViewController::UpdateNewLabelIndicators() {
    Part<TabButton>("Tabs/HeroesTab").Indicator().SetCount(_highlightManager->Count(EntityType::Hero));
    Part<TabButton>("Tabs/WeaponsTab").Indicator().SetCount(_highlightManager->Count(EntityType::Weapon));
}

void RosterViewController::OnEnabled() {
    if (!_activity) return;
    BindButtons();
    _subscriptions.push_back(_heroSorter->OnSortingChanged.Subscribe([this] { SortHeroes(HeroesInChosenOrder()); }));
    _subscriptions.push_back(
        _weaponSorter->OnSortingChanged.Subscribe([this] { SortWeapons(WeaponsInChosenOrder()); }));
    _subscriptions.push_back(_tabs->OnTabSwitched.Subscribe([this](TabType tab) { OnTabSwitched(tab); }));
    // A payment that comes now may bring room.
    _subscriptions.push_back(
        _activity->Manager().ProgressManager().OnProductPurchased.Subscribe([this](const auto&) { Refresh(); }));
    if (std::exchange(_activity->RefreshViewOnResume, false)) Refresh();
    // Both calls lay out the bars, and the second one wins. Level-up mode ends on return, whereas
    // a disassembly in progress keeps its mode, its selection and its panel.
    ToggleLevelUpSelection(false, false);
    ToggleDisassemblySelection(_disassemblySelectionEnabled, false);  // the shop may have lain over it
    SwitchTabs(_tabType, false);
    UpdateNewLabelIndicators();
}

void RosterViewController::OnDisabled() {
    _subscriptions.clear();
    // The view can be disabled before Prepare has injected the manager. Clearing the marks on
    // leaving means that what was new on this visit is not counted again on the next.
    if (!_highlightManager) return;
    _highlightManager->Clear(EntityType::Hero);
    _highlightManager->Clear(EntityType::Weapon);
}

void RosterViewController::BindButtons() {
    // The lambdas keep this value, so weapon features unlocked later take effect when the buttons
    // are bound again, in OnEnabled or OnDisassemblyDone.
    const bool unlocked = _activity->AreWeaponFeaturesUnlocked();
    Owner().GetInDescendants<ActivityLayout>()->SetCloseButtonAction([this] { _activity->GoBack(); });
    OnTap("Pages/Heroes/Slots/Buy", [this] { _activity->ShowBuyHeroCapDialog(); });
    OnTap("Pages/Weapons/Slots/Buy", [this] { _activity->ShowBuyWeaponCapDialog(); });
    OnTap("Bars/Bottom/Buttons/EditTeam", [this] { _activity->EditTeam(); });
    OnTap("Bars/Bottom/Buttons/LevelUp", [this, unlocked] {
        unlocked || _tabType == TabType::RosterHeroes
            ? ToggleLevelUpSelection(true, true)
            : ShowWeaponFeaturesLockedDialog(_activity->Manager(), "common.levelup");
    });
    OnTap("Bars/LevelUp/Cancel", [this] { ToggleLevelUpSelection(false, true); });

    auto& disassembly = Part<GenericButton>("Bars/Bottom/Buttons/Disassembly");
    disassembly.SetActive(unlocked);
    disassembly.SetTextColor(unlocked ? TextColor::Default : TextColor::FadedGrey);
    disassembly.OnClick = [this, unlocked] {
        unlocked ? ToggleDisassemblySelection(!_disassemblySelectionEnabled, true)
                 : ShowWeaponFeaturesLockedDialog(_activity->Manager(), "roster.disassembly");
    };
    OnTap("Bars/Disassembly/Cancel", [this] { ToggleDisassemblySelection(false, true); });
    OnTap("Bars/Disassembly/Confirm", [this] { ConfirmDisassembly(); });
    OnTap("Bars/Disassembly/Common", [this] { SelectWeaponsOfRarity(1); });
    OnTap("Bars/Disassembly/Uncommon", [this] { SelectWeaponsOfRarity(2); });
}

void RosterViewController::OnFrame() {
    if (!_activity) return;
    // Just the list in view is updated each frame; the hidden page's pool waits until its tab is
    // chosen.
    _tabType == TabType::RosterWeapons ? _weaponsPooledScroll->Update() : _heroesPooledScroll->Update();
}

void RosterViewController::OnHeroClicked(const std::string& ownedHeroId, const OptionalCostumeId& costumeId) {
    _levelUpSelectionEnabled ? _activity->GoToHeroLevelUp(ownedHeroId, costumeId)
                             : _activity->ShowHeroInformation(ownedHeroId, costumeId);
}

void RosterViewController::OnWeaponClicked(const std::string& ownedWeaponId) {
    if (_disassemblySelectionEnabled) return OnWeaponSelectForDisassembly(ownedWeaponId);
    if (!Progress().Weapons->OwnedIdToWeaponDefinitions.ContainsKey(ownedWeaponId)) return;  // the tutorial's
    _levelUpSelectionEnabled ? _activity->GoToWeaponLevelUp(ownedWeaponId)
                             : ShowRosterWeaponCard(_activity->Manager(), ownedWeaponId);
}

// ---- pages and bars ----

void RosterViewController::OnTabSwitched(TabType tabType) {
    // Choosing the tab already in view must not end level-up mode or start the slide again.
    if (tabType == _tabType) return;
    ToggleLevelUpSelection(false, false);
    SwitchTabs(tabType, true);
}

// Lays the page out even if it is the current one, which Prepare and OnEnabled rely on.
void RosterViewController::SwitchTabs(TabType tabType, bool animated) {
    _tabType = tabType;
    const bool weapons = tabType == TabType::RosterWeapons;
    Show("Pages/Heroes", !weapons);
    Show("Pages/Weapons", weapons);
    // A slide still running would end by switching off its outgoing page, which after a quick
    // change back is the one now coming in.
    StopRoutine(_pageSlide);
    _pageSlide = Slide(Part(weapons ? "Pages/Weapons" : "Pages/Heroes"),
                       Part(weapons ? "Pages/Heroes" : "Pages/Weapons"), HiddenPage, animated ? PageSlideDuration : 0);

    Label("Bars/LevelUp/Text").SetKey(weapons ? "roster.choose_weapon" : "roster.choose_hero");
    weapons ? RefreshWeaponCapText() : RefreshHeroCapText();
    // Disassembly belongs to the weapons page, so leaving that page drops the mode and the
    // selection with it.
    if (!weapons && _disassemblySelectionEnabled) ToggleDisassemblySelection(false, false);
    Show("Bars/Bottom/Buttons/Disassembly", weapons);
    Part<GenericButton>("Bars/Bottom/Buttons/LevelUp").SetActive(!weapons || _activity->AreWeaponFeaturesUnlocked());
    _heroSorter->Owner().SetActive(!weapons);
    _weaponSorter->Owner().SetActive(weapons);
}

void RosterViewController::TogglePanel(std::string_view targetPanel, bool panelEnabled, bool animated) {
    engine::Object &target = Part(targetPanel), &bottom = Part("Bars/Bottom");
    StopRoutine(_panelSlide);
    if (animated) ActivityManager::LetPlayerLook();
    // The target and the bottom bar are both on for the slide, and the bar of the other mode goes
    // at once, whatever an interrupted slide left behind.
    for (engine::Object* bar : Part("Bars").Children()) bar->SetActive(bar == &target || bar == &bottom);
    _panelSlide = Slide(panelEnabled ? target : bottom, panelEnabled ? bottom : target, HiddenPanel,
                        animated ? PanelSlideDuration : 0);
}

engine::RoutineHandle RosterViewController::Slide(engine::Object& in, engine::Object& out, Vector2 hidden,
                                                  float seconds) {
    const auto show = [this, &in, &out, hidden](float phase) {
        // Zero is the place in view. When the reveal curve gives 0.25, the incoming page stands at
        // x = -1125 * 0.75 = -843.75. The clamp keeps a curve that overshoots from carrying it
        // past either end.
        in.Transform().SetAnchoredPosition(hidden * (1 - std::clamp(_revealCurve.Evaluate(phase), 0.0f, 1.0f)));
        out.Transform().SetAnchoredPosition(hidden * std::clamp(_hideCurve.Evaluate(phase), 0.0f, 1.0f));
        // The outgoing object is switched off at phase 1 exactly; until then it has to stay on to
        // be seen moving.
        if (phase == 1) out.SetActive(false);
    };
    // With no time given, or on an inactive view, the end state is set at once and the returned
    // handle is empty.
    if (seconds > 0 && IsActive()) return UiTools::GenericTween(*this, seconds, show);
    show(1);
    return {};
}

void RosterViewController::ToggleLevelUpSelection(bool enabled, bool animated) {
    // The exchange returns the former mode, so cells are refreshed on a real change alone. The
    // panel below is laid out on each call, which OnEnabled needs.
    if (std::exchange(_levelUpSelectionEnabled, enabled) != enabled) {
        for (const auto& item : _heroesPooledScroll->Items()) item.Configuration->ShowLevelUpOverlay = enabled;
        _heroesPooledScroll->RefreshConfigs();
        ShowLevelUpIndicators(enabled);
    }
    TogglePanel("Bars/LevelUp", enabled, animated);
}

// The tutorial calls this too, to hide and show the weapons' overlays without changing the mode.
// The flags are set on the items first, and RefreshConfigs then applies them.
void RosterViewController::ShowLevelUpIndicators(bool value) {
    for (const auto& item : _weaponsPooledScroll->Items()) item.Configuration->ShowLevelUpOverlay = value;
    _weaponsPooledScroll->RefreshConfigs();
}

// ---- choosing weapons to take apart ----

void RosterViewController::ToggleDisassemblySelection(bool enabled, bool animated) {
    // Cleared before RefreshSelection, so that the highlights, the count and the confirming button
    // follow the empty selection.
    if (!enabled) _selectedWeapons.Clear();
    if (std::exchange(_disassemblySelectionEnabled, enabled) != enabled) RefreshSelection();
    TogglePanel("Bars/Disassembly", enabled, animated);
}

// Copies the mode and the selection into the weapon cells. Favourites and team members are marked
// while the mode is on, and these flags are off otherwise. Items are named by owned weapon id,
// hence the lookup by Name.
void RosterViewController::RefreshWeaponAvailability() {
    for (const auto& item : _weaponsPooledScroll->Items()) {
        WeaponCell& cell = *item.Configuration;
        cell.UnavailableIfFavorite = _disassemblySelectionEnabled;
        cell.IsInParty = _disassemblySelectionEnabled && !cell.Teams.empty();
        cell.IsHighlighted = _selectedWeapons.Contains(item.Name);
    }
    _weaponsPooledScroll->RefreshConfigs();
}

void RosterViewController::RefreshSelection() {
    // Loops over a copy, since Remove changes the set. A chosen weapon that has left the list is
    // dropped here and cannot reach the disassembly dialog.
    for (const std::string& id : std::vector(_selectedWeapons.Items())) {
        if (!_weaponsPooledScroll->GetItem(id)) _selectedWeapons.Remove(id);
    }
    RefreshWeaponAvailability();
    Label("Bars/Disassembly/Count").SetKey("weapondisassemble.selected", _selectedWeapons.Count());
    ConfirmDisassemblyButton().SetActive(!_selectedWeapons.Empty());
}

void RosterViewController::OnWeaponSelectForDisassembly(const std::string& ownedWeaponId) {
    if (!MayDisassemble(ownedWeaponId)) return;
    // Add returns false for an id already chosen, so a second tap takes the weapon out again.
    if (!_selectedWeapons.Add(ownedWeaponId)) _selectedWeapons.Remove(ownedWeaponId);
    RefreshSelection();
}

// The rule that single taps and the rarity buttons share: weapons of the main team and favourites
// cannot be chosen.
bool RosterViewController::MayDisassemble(const std::string& ownedWeaponId) const {
    return !_activity->IsWeaponInMainTeam(ownedWeaponId) && !Progress().Weapons->IsFavoriteWeapon(ownedWeaponId);
}

void RosterViewController::SelectWeaponsOfRarity(int32_t rarity) {
    bool matched = false;
    for (const auto& [id, weapon] : Progress().Weapons->OwnedIdToWeaponDefinitions) {
        if (Progress().Config->Battle->GetWeaponConfig(weapon->WeaponDefinition.Id).Rarity != rarity) continue;
        // The first weapon of this rarity replaces the earlier selection. If none is owned, five
        // weapons chosen before stay chosen and the notification appears.
        if (!std::exchange(matched, true)) _selectedWeapons.Clear();
        // The rarity buttons are stricter than a tap: they also pass over weapons in an event
        // defence team.
        if (MayDisassemble(id) && !IsWeaponInPvpEventDefenseTeam(Progress(), id)) _selectedWeapons.Add(id);
    }
    RefreshSelection();
    if (!matched || _selectedWeapons.Empty()) return _activity->ShowNoAvailableWeaponsNotification();

    const auto& items = _weaponsPooledScroll->Items();
    // A highlighted item exists here: RefreshSelection has just dropped ids without an item and
    // highlighted the rest, and the selection is not empty.
    const auto first = std::ranges::find_if(items, [](const auto& item) { return item.Configuration->IsHighlighted; });
    Part<engine::ScrollView>("Pages/Weapons/Grid")
        .SetVerticalPosition(_weaponsPooledScroll->GetVerticalNormalizedPosition(first - items.begin()));
}

void RosterViewController::ConfirmDisassembly() {
    if (_selectedWeapons.Empty()) return _activity->ShowDisassembleMinSelection();
    _activity->ShowDisassemblyDialog(_selectedWeapons, [this] { OnDisassemblyDone(); });
}

// Ends a real disassembly as well as the tutorial's. Leaving the mode comes first, which clears
// the selection before the lists are rebuilt.
void RosterViewController::OnDisassemblyDone() {
    ToggleDisassemblySelection(false, true);
    Refresh();
    BindButtons();  // a tutorial takes the confirming button's action away
}

}  // namespace morvik
