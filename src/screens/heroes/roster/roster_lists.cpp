/*
 * Builds the cells of the hero grid and the weapon grid from the player's progress, pads both with
 * empty slots up to the roster cap, and sorts them. A rebuild makes new cells; a mere change of
 * order sorts the ones that the grid already has. The grids are created by the first rebuild, so
 * the sorting, reading and tutorial methods need one to have run. A cell counts as filled when it
 * has an OnClick, and comparisons of real heroes or weapons rely on that. The tutorial methods put
 * their own order on top until the next sort or rebuild.
 */
#include <algorithm>
#include <map>
#include <set>

#include "client/services/entity_highlight_manager.h"
#include "engine/input/scroll_view.h"
#include "engine/scene/template.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/state/game_progress.h"
#include "screens/heroes/roster/roster_activity.h"
#include "screens/heroes/roster/roster_view_controller.h"
#include "screens/teams/lineup/lineup.h"
#include "screens/weapons/card/owned_weapons.h"
#include "ui/presentation/portraits/hero_sorter.h"
#include "ui/presentation/portraits/weapon_sorter.h"
#include "ui/toolkit/widgets/buttons/tabs.h"

// What the roster's two grids hold, and in which order.

namespace morvik {

namespace {

constexpr const char* TutorialHeroId = "combat_specialist";
// Names the sample weapon's cell in the grid and is also what a tap on it reports, in place of an
// owned id.
constexpr const char* TutorialWeaponKey = "tutorialWeapon";

// Carries the sort keys with the cell, so they are worked out once per rebuild and not at each
// comparison. Every filled hero cell must be of this type, because the hero order casts to it
// without a check; empty slots are plain cells.
struct SortableHeroCell : HeroGridItemConfig {
    HeroOrder::Keys Keys;
};

template <class Cell>
using Cells = std::vector<std::pair<std::string, std::shared_ptr<Cell>>>;

template <class Cell>
void AddEmptySlots(Cells<Cell>& cells, int32_t cap, const engine::Template& look) {
    const auto empty = std::make_shared<Cell>();
    empty->CellTemplate = &look.Root();
    // All empty slots share one config and differ only in name. With 28 cells and a cap of 30 this
    // adds EMPTY0 and EMPTY1; at or above the cap it adds none.
    for (int32_t i = 0; std::ssize(cells) < cap; i++) cells.emplace_back("EMPTY" + std::to_string(i), empty);
}

// Empty slots, which take no taps, stay last.
template <class Order>
auto EmptySlotsLast(const Order& before) {
    // Two filled cells go to `before`; otherwise a comes first only if it is the filled one, so
    // two empty slots count as equal. The order thus never sees an empty slot, which the hero cast
    // depends on. `before` is held by reference and must outlive the returned comparison.
    return [&before](const auto& a, const auto& b) {
        const bool filled = static_cast<bool>(a->OnClick);
        return filled && b->OnClick ? before(*a, *b) : filled;
    };
}

template <class Grid, class Order>
void ShowSorted(std::unique_ptr<Grid>& grid, engine::Object& list, typename Grid::Configurations cells,
                const Order& before) {
    // Pointers are quicker to shuffle than cells with their names.
    std::vector<typename Grid::Configurations::pointer> order;
    // The pointers lead into `cells`, which must not grow until the loop below has moved
    // everything out.
    for (auto& cell : cells) order.push_back(&cell);
    const auto leads = EmptySlotsLast(before);
    // A stable sort leaves equal cells in the order in which they were added.
    std::stable_sort(order.begin(), order.end(), [&](auto* a, auto* b) { return leads(a->second, b->second); });
    typename Grid::Configurations sorted;
    sorted.reserve(order.size());
    for (auto* cell : order) sorted.push_back(std::move(*cell));
    Grid::CreateOrUpdate(grid, sorted, list, *list.Find("Content"));
    grid->Update();
}

template <class Grid, class Cell>
std::vector<std::string> OwnedIdsOf(const Grid& grid, std::string Cell::*ownedId) {
    std::vector<std::string> ids;
    for (const auto& item : grid.Items()) {
        // Empty slots and the tutorial's sample weapon have no owned id and are left out, so the
        // result holds real possessions in grid order.
        if (const std::string& id = (*item.Configuration).*ownedId; !id.empty()) ids.push_back(id);
    }
    return ids;
}

}  // namespace

void RosterViewController::RebuildHeroes() {
    const Heroes& heroes = *Progress().Heroes;
    const HeroOrder order = _heroSorter->Order();
    // Counted once up front, so each hero below needs a lookup and not a pass over the inventory.
    // Each entry that GetItems returns adds one to its parent hero, starting from 0.
    std::map<std::string, int32_t> costumesByHero;
    for (const auto& costume : Progress().Inventory->GetItems(ItemType::Costume)) {
        costumesByHero[static_cast<const CostumeItemConfiguration&>(
                           *Progress().Config->Inventory->Items.Item(costume->Id))
                           .ParentHeroId]++;
    }
    // Collects the members of all teams first, so that heroes in none of them skip the team
    // lookups below and keep the default marks.
    std::set<std::string> teamMembers;
    for (const TeamDefinition& team : heroes.Teams.Values()) {
        for (const TeamMemberDefinition& member : team.TeamMembers) teamMembers.insert(member.OwnedHeroId);
    }
    const std::vector<TeamDefinition> mainTeams = heroes.GetMainTeams();

    HeroGrid::Configurations cells;
    cells.reserve(heroes.OwnedIdToHeroDefinitions.Count());
    for (const auto& [id, hero] : heroes.OwnedIdToHeroDefinitions) {
        const auto cell = std::make_shared<SortableHeroCell>();
        cell->Keys = order.MakeKeys(*hero);
        cell->CellTemplate = &_heroPortraitTemplate->Root();
        cell->OwnedHeroId = id;
        cell->OwnedHeroInfo = *hero;
        cell->OnClick = [this](const std::string& ownedId, const OptionalCostumeId& costumeId) {
            OnHeroClicked(ownedId, costumeId);
        };
        cell->IsNew = _highlightManager->IsNew(EntityType::Hero, id);
        cell->ShowLevelUpOverlay = _levelUpSelectionEnabled;
        cell->ShowsOriginalHeroRegardlessOfEquippedCostume = _showsOriginalHeroesRegardlessOfEquippedCostumes;
        // Looks under the hero's own definition, as the counts are filed by parent hero. The mark
        // for new costumes, in contrast, is kept by owned id.
        if (const auto costumes = costumesByHero.find(hero->HeroDefinition.Id); costumes != costumesByHero.end()) {
            cell->HasCostumes = true;
            cell->CostumeAmount = costumes->second;
            cell->HasNewCostumes = _highlightManager->IsNew(EntityType::HeroWithCostume, id);
        }
        if (teamMembers.contains(id)) {
            cell->Teams = HeroGridItem::GetHeroTeams(mainTeams, id);
            cell->IsInEventTeam = Lineup::BearsEventMark(Progress(), id);
            cell->IsInWarDefenseTeam = heroes.IsHeroInWarDefense(id);
        }
        cells.emplace_back(id, cell);
    }
    // The slots have to be in before the sort, which hands the whole list to the grid.
    AddEmptySlots(cells, Progress().Progression->HeroRosterCap(), *_emptyHeroSlotTemplate);
    ShowSorted(_heroesPooledScroll, Part("Pages/Heroes/Grid"), std::move(cells), HeroesInChosenOrder());
}

// Leaves OwnedWeaponId empty for the caller to fill in. The tap handler uses the captured key
// instead of the id it is given, so a cell without an owned weapon still answers taps.
std::shared_ptr<WeaponsGridItemConfig> RosterViewController::MakeWeaponCell(const std::string& key,
                                                                            const WeaponDefinition& weapon) {
    const auto cell = std::make_shared<WeaponCell>();
    cell->CellTemplate = &_weaponPortraitTemplate->Root();
    cell->Definition = weapon;
    cell->OnClick = [this, key](const std::string&) { OnWeaponClicked(key); };
    cell->IsNew = _highlightManager->IsNew(EntityType::Weapon, key);
    return cell;
}

void RosterViewController::RebuildWeapons() {
    const WeaponsState& weapons = *Progress().Weapons;
    // Fetched once for the whole loop and shared by all weapons.
    const std::vector<TeamDefinition> teams = Progress().Heroes->GetMainTeams();
    WeaponGrid::Configurations cells;
    for (const auto& [id, weapon] : weapons.OwnedIdToWeaponDefinitions) {
        const auto cell = MakeWeaponCell(id, weapon->WeaponDefinition);
        cell->OwnedWeaponId = id;
        cell->Teams = WeaponsGridItem::GetWeaponTeams(teams, id);
        cell->ShowLevelUpOverlay = _levelUpSelectionEnabled;
        cell->IsInEventTeam = Lineup::BearsEventMark(Progress(), id);
        cell->IsInWarDefenseTeam = weapons.IsWeaponInWarDefense(id);
        cell->IsInPvpEventDefenseTeam = IsWeaponInPvpEventDefenseTeam(Progress(), id);
        cells.emplace_back(id, cell);
    }
    AddEmptySlots(cells, Progress().Progression->WeaponRosterCap(), *_emptyWeaponSlotTemplate);
    ShowSorted(_weaponsPooledScroll, Part("Pages/Weapons/Grid"), std::move(cells), WeaponsInChosenOrder());
}

// ---- orders ----

RosterViewController::Before<HeroGridItemConfig> RosterViewController::HeroesInChosenOrder() const {
    // The sorting is copied when the order is made, so a change of the setting takes effect only
    // with a newly made order. The casts hold for filled cells, the only ones that EmptySlotsLast
    // passes on.
    return [sorting = morvik::HeroSorter::CurrentSorting()](const HeroCell& a, const HeroCell& b) {
        return HeroOrder::Compare(static_cast<const SortableHeroCell&>(a).Keys,
                                  static_cast<const SortableHeroCell&>(b).Keys, sorting) < 0;
    };
}

RosterViewController::Before<WeaponsGridItemConfig> RosterViewController::WeaponsInChosenOrder() const {
    // The weapon order is built once and kept inside the comparison. Weapon cells carry no stored
    // keys, so ids and definitions are compared each time.
    return [order = WeaponOrder(Progress()), sorting = WeaponSorter::CurrentSorting()](const WeaponCell& a,
                                                                                       const WeaponCell& b) {
        return order.CompareOwnedWeapons({a.OwnedWeaponId, a.Definition}, {b.OwnedWeaponId, b.Definition}, sorting) < 0;
    };
}

// Sorts the cells already in the grid. A temporary passed as `before` lasts until the call ends,
// which is as long as the comparison needs it.
void RosterViewController::SortHeroes(const Before<HeroCell>& before) {
    _heroesPooledScroll->Sort(EmptySlotsLast(before));
}
void RosterViewController::SortWeapons(const Before<WeaponCell>& before) {
    _weaponsPooledScroll->Sort(EmptySlotsLast(before));
}

// ---- what others read ----

std::vector<std::string> RosterViewController::OwnedHeroesIds() const {
    return OwnedIdsOf(*_heroesPooledScroll, &HeroCell::OwnedHeroId);
}
std::vector<std::string> RosterViewController::OwnedWeaponsIds() const {
    return OwnedIdsOf(*_weaponsPooledScroll, &WeaponCell::OwnedWeaponId);
}
std::vector<WeaponPortrait*> RosterViewController::VisibleWeaponPortraits() const {
    std::vector<WeaponPortrait*> portraits;
    for (const auto& item : _weaponsPooledScroll->Items()) {
        // An item may have no view at the moment, and an empty slot's view may have no weapon
        // portrait; both are passed over.
        if (item.View && item.View->Get<WeaponPortrait>()) portraits.push_back(item.View->Get<WeaponPortrait>());
    }
    return portraits;
}

// The index counts items in grid order on the page that is open. It gives null when the roster is
// inactive or the item has no view just now; an index outside the list throws.
engine::Transform* RosterViewController::GetPortraitTransform(int32_t index) {
    if (!IsActive()) return nullptr;
    const auto& view = _tabType == TabType::RosterWeapons ? _weaponsPooledScroll->Items().at(index).View
                                                          : _heroesPooledScroll->Items().at(index).View;
    return view ? &view->Transform() : nullptr;
}

// ---- for tutorials ----

void RosterViewController::ScrollToTop(TabType page) {
    auto& list = Part<engine::ScrollView>(page == TabType::RosterWeapons ? "Pages/Weapons/Grid" : "Pages/Heroes/Grid");
    // Stopped first, so that a swing still under way doesn't carry the list off from the top
    // again.
    list.StopMovement();
    list.SetVerticalPosition(1);
}

void RosterViewController::AddTutorialWeapon() {
    // Makes repeated calls harmless: the sample is added once.
    if (_weaponsPooledScroll->GetItem(TutorialWeaponKey)) return;
    WeaponDefinition pistol;
    pistol.Id = "pistol_pp";
    pistol.Level = pistol.AscensionLevel = 1;
    WeaponGrid::Configurations cells;
    // The present configs are passed on as they are, and the sample lands behind them, even behind
    // the empty slots. SortWeaponsForTutorial can then bring it forward, since its OnClick makes
    // it count as filled.
    for (const auto& item : _weaponsPooledScroll->Items()) cells.emplace_back(item.Name, item.Configuration);
    cells.emplace_back(TutorialWeaponKey, MakeWeaponCell(TutorialWeaponKey, pistol));
    _weaponsPooledScroll->UpdateConfigurations(cells);
}

void RosterViewController::SortHeroesForTutorial() {
    const auto rank = [this](const HeroCell& cell) {
        const HeroDefinition& hero = cell.OwnedHeroInfo.ActiveHeroDefinition();
        const bool leads = hero.Id == TutorialHeroId && _activity->IsHeroInMainTeam(cell.OwnedHeroId);
        // Compared with > below, so the tutorial's hero leads if it is in the main team, and the
        // others follow from the strongest down.
        return std::pair(leads, Progress().Config->Battle->GetHeroPower(hero));
    };
    ScrollToTop(TabType::RosterHeroes);
    SortHeroes([&](const HeroCell& a, const HeroCell& b) { return rank(a) > rank(b); });
}

void RosterViewController::SortWeaponsForTutorial() {
    const auto rank = [this](const WeaponCell& cell) {
        const WeaponDefinition& weapon = cell.Definition;
        const bool untouched =
            weapon.Level == 1 && weapon.AscensionLevel == 1 && !_activity->IsWeaponInMainTeam(cell.OwnedWeaponId);
        const bool leads = untouched && (weapon.Id == "assault_rifle_ak" || weapon.Id == "pistol_pp");
        // Compared with <, hence the negations: false comes before true, and -40 before -10. An
        // untouched pistol_pp gives (false, -1, ...) and beats a level 40 weapon with (true, -40,
        // ...), which in turn beats a level 10 one; equal levels go by id.
        return std::tuple(!leads, -weapon.Level, weapon.Id);
    };
    ScrollToTop(TabType::RosterWeapons);
    SortWeapons([&](const WeaponCell& a, const WeaponCell& b) { return rank(a) < rank(b); });
}

void RosterViewController::HighlightHeroForTutorial(const std::string& ownedHeroId) {
    // The page is switched before scrolling and sorting, so the card is brought to the top of the
    // page in view.
    if (_tabs->CurrentTab != TabType::RosterHeroes) _tabs->SwitchTab(TabType::RosterHeroes);
    ScrollToTop(TabType::RosterHeroes);
    SortHeroes([&, before = HeroesInChosenOrder()](const HeroCell& a, const HeroCell& b) {
        // Nothing comes before the wanted hero, not even itself, which keeps the comparison valid
        // for sorting. All other pairs go by the chosen order.
        return b.OwnedHeroId != ownedHeroId && (a.OwnedHeroId == ownedHeroId || before(a, b));
    });
}

void RosterViewController::HighlightWeaponForTutorial(const std::string& ownedWeaponId) {
    if (_tabs->CurrentTab != TabType::RosterWeapons) _tabs->SwitchTab(TabType::RosterWeapons);
    ScrollToTop(TabType::RosterWeapons);
    SortWeapons([&, before = WeaponsInChosenOrder()](const WeaponCell& a, const WeaponCell& b) {
        // The same rule as for heroes. If no cell has the wanted id, both tests drop out and the
        // list simply takes the chosen order.
        return b.OwnedWeaponId != ownedWeaponId && (a.OwnedWeaponId == ownedWeaponId || before(a, b));
    });
}

}  // namespace morvik
