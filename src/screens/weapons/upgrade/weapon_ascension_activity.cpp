/*
 * Runs the screen on which a weapon is ascended by giving up other weapons and food. The activity
 * reads the weapon from the progress by its owned id, checks the request and leads through food
 * offers and warnings, while the view controller keeps the selection, the grid of candidates and
 * the preview. A tap on a cell changes the selection and the preview, and a tap on the ascend
 * button sends the selection to the activity. Once that is confirmed, the screen closes and the
 * results screen is started with the chosen weapons. Prepare has to come before Enter, as entering
 * already reads the weapon.
 */
#include "screens/weapons/upgrade/weapon_ascension_activity.h"

#include <algorithm>

#include "client/alliance/alliance_manager.h"
#include "client/content/localisation/language_keys.h"
#include "client/runtime/inject.h"
#include "engine/drawing/image.h"
#include "engine/scene/template.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/model/weapons/weapon_level_up_configuration.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/state/game_progress.h"
#include "screens/heroes/openers.h"
#include "screens/heroes/upgrade/hero_sacrifice.h"
#include "screens/heroes/upgrade/upgrade_showcase.h"
#include "screens/teams/lineup/lineup.h"
#include "screens/weapons/card/owned_weapons.h"
#include "screens/weapons/openers.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/presentation/portraits/weapon_sorter.h"
#include "ui/presentation/tooltips/openers.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/card_options.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(WeaponAscensionActivity) = {};
// The view's other members, such as the activity, the selection and the grid, aren't named here,
// because Prepare and the methods it calls set them.
COMPONENT_FIELDS(WeaponAscensionViewController) = {FIELD(_activityLayout), FIELD(_contents), FIELD(_showcase),
                                                   FIELD(_weaponSorter), FIELD(_weaponPortraitTemplate)};

// The lambda refers to the caller's string, so PushActivity has to run it while that string still
// lives.
void StartWeaponAscensionActivity(ActivityManager& screens, const std::string& ownedWeaponId) {
    WeaponAscensionActivity& screen = screens.Screen<WeaponAscensionActivity>();
    screens.PushActivity(screen, [&] { screen.Prepare(ownedWeaponId); });
}

// ---- the screen ----

void WeaponAscensionActivity::Prepare(std::string ownedWeaponId) {
    // Enter() uses _view at once, so it has to exist by then.
    InstantiateView(_view);
    OwnedWeaponId = std::move(ownedWeaponId);
}

void WeaponAscensionActivity::Enter() {
    _view->Prepare(*this);
    // The view has just been filled from the current state, so an older mark has nothing left to
    // ask for.
    RefreshViewOnResume = false;
    Activity::Enter();
}

// Also when nothing was marked: food may have been bought.
void WeaponAscensionActivity::Resume() {
    RefreshViewOnResume = false;
    _view->Refresh();
}

// Marks the weapons after each visit, also when the player goes back without having ascended
// anything.
void WeaponAscensionActivity::Leave() {
    Activity::Leave();
    Manager().MarkWeaponsAsDirty();
}

// Looked up anew at each call, so the callers see a changed weapon without being told of it.
const WeaponDefinition& WeaponAscensionActivity::Weapon() const {
    return Progress().Weapons->GetOwnedWeaponDefinition(OwnedWeaponId);
}

const WeaponConfiguration& WeaponAscensionActivity::WeaponConfig() const {
    return Progress().Weapons->GetOwnedWeaponConfiguration(OwnedWeaponId);
}

// The values of the present ascension level hold both the price of the next ascension and the
// level that must be reached before it.
const WeaponLevelUpParameters& WeaponAscensionActivity::Parameters() const {
    return Progress().Config->WeaponLevelUp->GetConfig(WeaponConfig().Rarity, Weapon().AscensionLevel);
}

void WeaponAscensionActivity::ShowWeaponInformation(const std::string& ownedWeaponId) {
    Manager().StartWeaponInfoActivity(Progress().Weapons->GetOwnedWeaponDefinition(ownedWeaponId),
                                      {.OwnedWeaponId = ownedWeaponId});
}

// The set is taken by value and copied into the callbacks, so that what is confirmed is what was
// chosen, even if the view's selection changes in the meantime.
void WeaponAscensionActivity::Ascend(OrderedSet<std::string> weaponsToSacrifice) {
    switch (Progress().Weapons->CanAscendWeapon(OwnedWeaponId, weaponsToSacrifice)) {
        case OperationResult::Ok:
            return ConfirmSacrifice("weapon.ascension", WarningsAbout(weaponsToSacrifice),
                                    [=, this] { Finish(weaponsToSacrifice); });
        case OperationResult::NotEnoughFood:
            // After the food offer the whole check runs again with the same weapons, so the
            // warnings are still shown before anything is given up.
            return OfferFood(Parameters().AscensionFoodCost, [=, this] { Ascend(weaponsToSacrifice); });
        case OperationResult::MaxWeaponAscensionReached:
            return Manager().ShowLightweightNotification("levelup.maxlevel");
        // Here the weapon itself is not ready, so the message names the level that it has to reach
        // first.
        case OperationResult::InvalidWeaponForAscension:
            return Manager().ShowSimpleDialog("WeaponUpgradeLevelLimit", "weapon.ascension",
                                              {"weapon.ascension.level_limit", Parameters().MaxLevel});
        case OperationResult::InvalidWeaponsToSacrifice:
            return Manager().ShowLightweightNotification("levelup.invalid_weapons_amount");
        default: return;
    }
}

// The other screen is opened from the close action, so it takes the place of this one and isn't
// stacked on top of it.
void WeaponAscensionActivity::GoToLevelUp() {
    Close([this] { StartWeaponLevelUpActivity(Manager(), OwnedWeaponId); });
}

// Gives from none to three warnings: first on valuable weapons, then on the greatest treasures,
// then on the war. One weapon can cause more than one of them.
std::vector<TextKey> WeaponAscensionActivity::WarningsAbout(const OrderedSet<std::string>& weaponsToSacrifice) const {
    const WeaponsState& weapons = *Progress().Weapons;
    std::vector<Sacrificed> things;
    bool takesDefender = false;
    for (const std::string& ownedId : weaponsToSacrifice) {
        const WeaponDefinition& weapon = weapons.GetOwnedWeaponDefinition(ownedId);
        things.push_back({Language::GetWeaponNameKey(weapon.Id), weapons.GetOwnedWeaponConfiguration(ownedId).Rarity,
                          weapon.AscensionLevel});
        takesDefender |= weapons.IsWeaponInWarDefense(ownedId);
    }

    std::vector<TextKey> warnings;
    if (auto warning = ValuablesWarning(things, "weapon.sacrifice.warning_weapon", "weapon.sacrifice.warning_weapons"))
        warnings.push_back(*warning);
    if (auto warning = TreasuresWarning(things, "weapon.sacrifice.warning_weapon_sure_legendary",
                                        "weapon.sacrifice.warning_weapon_sure_ascended")) {
        warnings.push_back(*warning);
    }
    // A defender matters only while a war exists that hasn't ended; at other times it goes without
    // this warning.
    if (takesDefender && Alliance().WarCreatedButNotEnded())
        warnings.emplace_back("weapon.sacrifice.warning_weapon_in war");
    return warnings;
}

// If the check fails now, the screen simply stays open with nothing spent.
void WeaponAscensionActivity::Finish(const OrderedSet<std::string>& weaponsToSacrifice) {
    if (Progress().Weapons->CanAscendWeapon(OwnedWeaponId, weaponsToSacrifice) != OperationResult::Ok)
        return;  // the warnings may have stood for long
    // The close action needs its own copy of the set, since the reference belongs to the
    // confirmation's callback, which may be gone by then.
    Close([=, this] {
        StartWeaponAscensionResultsActivity(Manager(), OwnedWeaponId, weaponsToSacrifice);
        Manager().MarkWeaponsAsDirty();
    });
}

// ---- the view ----

void WeaponAscensionViewController::Prepare(WeaponAscensionActivity& activity) {
    // Set before everything else, because the callbacks and Refresh() all go through it.
    _activity = &activity;
    _activityLayout->SetCloseButtonAction([this] { _activity->GoBack(); });
    _weaponSorter->Init(true);
    // Another order puts the usable weapons in other rows, so the scroll position is worked out
    // again too.
    _sorting = _weaponSorter->OnSortingChanged.Subscribe([this] {
        RebuildWeapons();
        ShowFirstUsable();
    });
    OnTap("Ascend", [this] { _activity->Ascend(_selectedWeapons); });
    // A selection from an earlier visit may belong to another weapon, so it is dropped before
    // Refresh() would mark its cells.
    _selectedWeapons.Clear();
    _showcase->ShowWeapon(activity.WeaponConfig());
    Refresh();
    ShowFirstUsable();

    // A weapon at ascension level 2 asks for 3 stars, and the row is made three stars wide to
    // match. Once per visit is enough, as the ascension isn't applied while this screen is open.
    const int32_t neededRarity = activity.Weapon().AscensionLevel + 1;
    engine::Object& stars = Part("Choice/Header/Stars");
    _requirementStars.SetRarity(stars, neededRarity, 1, false, false, true);
    stars.Transform().SetSize(engine::Axis::Horizontal, _requirementStars.SingleStarWidth() * neededRarity);
    OnTap("Choice/Header/Stars",
          [this] { ShowStarsTooltip(_activity->Manager(), Part("Choice/Header/Stars").Transform()); });
}

void WeaponAscensionViewController::OnFrame() {
    if (_grid) _grid->Update();
}

// The order matters: RebuildWeapons creates the grid and drops weapons from the selection that may
// no longer be used, and the preview reads both.
void WeaponAscensionViewController::Refresh() {
    RebuildWeapons();
    RefreshPreview();
}

void WeaponAscensionViewController::RefreshPreview() {
    const LogicConfiguration& config = *_activity->Progress().Config;
    const WeaponLevelUpParameters& parameters = _activity->Parameters();
    const WeaponDefinition& weapon = _activity->Weapon();
    // The ascension is tried on a copy, so the progress stays as it is while both sets of values
    // are compared.
    WeaponDefinition ascended = weapon;
    ascended.Ascend();
    const bool hasLevel = weapon.Level >= parameters.MaxLevel;
    const bool hasFood = _activity->HasEnough(ResourceType::Food, parameters.AscensionFoodCost);
    // The number must match exactly: with a cost of 3, two selected weapons aren't enough, and
    // OnClickWeapon doesn't let a fourth in.
    const bool canAscend = hasLevel && hasFood && _selectedWeapons.Count() == parameters.AscensionWeaponsCost;

    _showcase->ShowStars(weapon.AscensionLevel, canAscend);
    _showcase->ShowAscensionBar(weapon.AscensionLevel,
                                config.WeaponLevelUp->MaxAscensionLevel(_activity->WeaponConfig().Rarity));
    _showcase->ShowChange(UpgradeValues::Of(weapon, config), UpgradeValues::Of(ascended, config),
                          {.LevelAndCost = true, .Passive = true});

    // The warning colour is kept for the case where the level is reached and food is short. If the
    // level is too low, or the food is there but weapons are still to be chosen, the price is
    // grey.
    const TextColor priceColor = canAscend              ? TextColor::ResourceAvailable
                                 : hasLevel && !hasFood ? TextColor::ResourceUnavailable
                                                        : TextColor::FadedGrey;
    UpgradeShowcase::ShowPrice(Part<GenericButton>("Ascend"), "weapon.ascension", canAscend,
                               parameters.AscensionFoodCost, priceColor);
    Label("Choice/Header/Count/Text")
        .SetFormatKey("levelup.weapon.upgrade_rules.selected", _selectedWeapons.Count(),
                      parameters.AscensionWeaponsCost);
    if (Show("Choice/LevelLimit", !hasLevel)) ShowNextLook();
    // While the level is too low, the level limit panel is shown instead, so an empty list isn't
    // explained as well.
    Show("Choice/Lists/Weapons/None", hasLevel && _grid->Items().empty());
}

void WeaponAscensionViewController::ShowNextLook() {
    const WeaponConfiguration& weapon = _activity->WeaponConfig();
    BundledWeaponData::SetAsync(weapon.Id, Picture("Choice/LevelLimit/Next/Weapon"));
    // Shows the weapon with one ascension more than it has, as the look that further levels lead
    // to.
    _nextStars.SetRarity(Part("Choice/LevelLimit/Next/Stars"), weapon.Rarity, _activity->Weapon().AscensionLevel + 1,
                         false, true, true);
    Label("Choice/LevelLimit/Text").SetKey("weapon.ascension.level_limit", _activity->Parameters().MaxLevel);
    OnTap("Choice/LevelLimit/LevelUp", [this] { _activity->GoToLevelUp(); });
}

// Builds the cell for one candidate, with its team marks and with the rule on whether it may be
// given up. Unusable weapons get a cell too, but one that can't be tapped.
std::shared_ptr<WeaponsGridItemConfig> WeaponAscensionViewController::MakeCell(
    const KeyWeaponDefinitionPair& weapon, const std::vector<TeamDefinition>& teams) {
    const WeaponsState& weapons = *_activity->Progress().Weapons;
    const auto cell = std::make_shared<WeaponsGridItemConfig>();
    // A plain pointer: _weaponPortraitTemplate has to live as long as the cells do.
    cell->CellTemplate = &_weaponPortraitTemplate->Root();
    cell->OwnedWeaponId = weapon.Key;
    cell->Definition = weapon.WeaponDefinition;
    cell->Size = WeaponPortraitSize::Compact;
    cell->IsInParty = WeaponsGridItem::IsInUse(teams, weapon.Key);
    cell->Teams = WeaponsGridItem::GetWeaponTeams(teams, weapon.Key);
    cell->IsInEventTeam = Lineup::BearsEventMark(_activity->Progress(), weapon.Key);
    cell->IsInWarDefenseTeam = weapons.IsWeaponInWarDefense(weapon.Key);
    cell->IsInPvpEventDefenseTeam = IsWeaponInPvpEventDefenseTeam(_activity->Progress(), weapon.Key);
    cell->UnavailableIfFavorite = true;

    // A weapon in a main team or among the favourites is refused here, whatever the rules say of
    // it. The war defence mark doesn't refuse a weapon by itself; WarningsAbout speaks up for
    // those.
    const bool usable = !cell->IsInParty && !weapons.IsFavoriteWeapon(weapon.Key) &&
                        weapons.CanWeaponBeUsedToAscend(_activity->OwnedWeaponId, weapon.Key) == OperationResult::Ok;
    cell->ClickEnabled = cell->ShowInfoButton = usable;
    cell->NotAllowed = !usable;
    // RebuildWeapons relies on this flag being false for an unusable weapon, even if it is still
    // in the selection.
    cell->IsHighlighted = usable && _selectedWeapons.Contains(weapon.Key);
    cell->OnClick = [this](const std::string& ownedWeaponId) { OnClickWeapon(ownedWeaponId); };
    cell->OnInfoButtonClick = [this](const std::string& ownedWeaponId) {
        _activity->ShowWeaponInformation(ownedWeaponId);
    };
    return cell;
}

// In the reverse of the roster's order: the weakest lead.
void WeaponAscensionViewController::RebuildWeapons() {
    const GameProgress& progress = _activity->Progress();
    std::vector<const KeyWeaponDefinitionPair*> candidates;
    for (const auto& [ownedId, weapon] : progress.Weapons->OwnedIdToWeaponDefinitions) {
        // The weapon can't be given up for itself. The pointers lead into the progress and are
        // used only within this method.
        if (ownedId != _activity->OwnedWeaponId) candidates.push_back(weapon.get());
    }
    const WeaponOrder order(progress);
    std::ranges::stable_sort(candidates, [&](const auto* a, const auto* b) {
        // The order is turned round by swapping the arguments, not by reversing the sorted list,
        // so weapons that compare as equal keep their order from the collection.
        return order.CompareOwnedWeapons(*b, *a, WeaponSorter::CurrentSorting(), true) < 0;
    });

    // Fetched once, as each cell looks through the same teams.
    const std::vector<TeamDefinition> teams = progress.Heroes->GetMainTeams();
    WeaponGrid::Configurations cells;
    for (const KeyWeaponDefinitionPair* weapon : candidates) cells.emplace_back(weapon->Key, MakeCell(*weapon, teams));
    WeaponGrid::CreateOrUpdate(_grid, cells, Part("Choice/Lists/Weapons"), Part("Choice/Lists/Weapons/Content"));

    // Walks over a copy, because Remove changes the set itself. A selected weapon goes if it has
    // left the collection or its new cell isn't highlighted, for example because it has become a
    // favourite.
    for (const std::string& ownedId : std::vector(_selectedWeapons.Items())) {
        const WeaponGrid::Item* item = _grid->GetItem(ownedId);
        if (!item || !item->Configuration->IsHighlighted) _selectedWeapons.Remove(ownedId);
    }
}

// The weakest lead, and pages of them may be too weak: the first row with a weapon that it takes comes to the top.
void WeaponAscensionViewController::ShowFirstUsable() {
    // Brings the grid up to date first, since the positions and the content's size are read right
    // below.
    _grid->Update();
    const auto& items = _grid->Items();
    const auto first = std::ranges::find_if(items, [](const auto& item) { return item.Configuration->ClickEnabled; });
    // Zero if no weapon is usable, which also covers an empty list, so front() is reached only
    // when there is an item.
    const float above = first == items.end() ? 0 : first->Position.y - items.front().Position.y;
    engine::Transform& content = Part("Choice/Lists/Weapons/Content").Transform();
    // Limits the scrolling to what lies outside the window. With a usable weapon 900 below the
    // first, content of 1500 and a window of 700, it scrolls by 800 and not 900, so no gap opens
    // at the end. Content shorter than the window gives 0.
    const float hidden = content.Size().y - Part("Choice/Lists/Weapons").Transform().Size().y;
    content.SetAnchoredPosition({0, std::min(above, std::max(hidden, 0.0f))});
}

// A tap works as a switch: Remove tells whether the weapon was selected, and if it wasn't, it is
// added. At the full number a further weapon is turned down with a notice, and neither selection
// nor preview changes.
void WeaponAscensionViewController::OnClickWeapon(const std::string& ownedWeaponId) {
    if (!_selectedWeapons.Remove(ownedWeaponId)) {
        if (_selectedWeapons.Count() >= _activity->Parameters().AscensionWeaponsCost)
            return _activity->Manager().ShowLightweightNotification("weapon.sacrifice.max_selection");
        _selectedWeapons.Add(ownedWeaponId);
        _showcase->Cheer();
    }
    // The tap came from a cell of this grid, so the item has to exist.
    const WeaponGrid::Item& item = engine::Existing(_grid->GetItem(ownedWeaponId));
    // Changing the one cell's configuration avoids rebuilding the grid. A cell out of view has no
    // component to refresh.
    item.Configuration->IsHighlighted = _selectedWeapons.Contains(ownedWeaponId);
    if (item.IsVisible()) item.Component()->Refresh();
    RefreshPreview();
}

}  // namespace morvik
