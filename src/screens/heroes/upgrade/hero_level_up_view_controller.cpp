/*
 * Shows the hero to be levelled, the grids of heroes and costume items that can be fed to it, and
 * a preview of what the selection brings. A tap on a cell changes one of the two selected sets,
 * marks the affected cells anew and ends in RefreshXpAndCost, which works out experience, preview
 * and price through the activity. Refresh rebuilds the lists as well, and drops selected heroes
 * that can no longer be given up. Prepare has to come first, since the rest relies on the activity
 * it sets. OnFrame then keeps the grid of the chosen tab up to date.
 */
#include "screens/heroes/upgrade/hero_level_up_view_controller.h"

#include <algorithm>

#include "client/content/localisation/language_keys.h"
#include "client/runtime/inject.h"
#include "engine/input/scroll_view.h"
#include "engine/scene/template.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/model/heroes/configuration/character_level_up_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/state/game_progress.h"
#include "screens/heroes/costumes/costume_item_sorter.h"
#include "screens/heroes/upgrade/hero_level_up_activity.h"
#include "screens/heroes/upgrade/upgrade_showcase.h"
#include "screens/teams/lineup/lineup.h"
#include "ui/presentation/portraits/hero_sorter.h"
#include "ui/presentation/tooltips/openers.h"
#include "ui/stack/activity_layout.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/bars/level_bars.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/buttons/tabs.h"

namespace morvik {

COMPONENT_FIELDS(HeroLevelUpViewController) = {
    FIELD(_activityLayout),
    FIELD(_contents),
    FIELD(_showcase),
    FIELD(_heroSorter),
    FIELD(_costumeItemSorter),
    FIELD(_sacrificeTabs),
    FIELD(_heroPortraitTemplate),
    FIELD(_costumeItemPortraitTemplate),
};

namespace {

constexpr const char* HeroList = "Choice/Lists/Heroes";
constexpr const char* CostumeList = "Choice/Lists/Costumes";

// Copy 2 of an item "mask" is named "mask.2". CostumeItemOnClick builds the same names to find all
// copies of an item, so both must use this function.
std::string CostumeCellName(const std::string& itemId, int32_t copy) { return itemId + "." + std::to_string(copy); }

}  // namespace

void HeroLevelUpViewController::Prepare(HeroLevelUpActivity& activity) {
    _activity = &activity;
    _activityLayout->SetCloseButtonAction([this] { _activity->GoBack(); });
    _heroSorter->Init(false);
    _costumeItemSorter->Init();
    _sacrificeTabs->Prepare({TabType::HeroSacrifice, TabType::CostumeItemSacrifice});
    OnTap("Xp", [this] { ShowXpTooltip(_activity->Manager(), Part("Xp").Transform()); });
    // Must precede Refresh, which keeps whatever is selected and still allowed; a selection made
    // for an earlier hero would otherwise carry over.
    ClearSelectedHeroes();
    Refresh();
    // Kept out of Refresh, because that also runs when the player comes back to this screen.
    for (const char* list : {HeroList, CostumeList})
        Part<engine::ScrollView>(list).Content->Transform().SetAnchoredPosition({});
}

void HeroLevelUpViewController::OnEnabled() {
    _subscriptions.push_back(_heroSorter->OnSortingChanged.Subscribe([this] { RebuildHeroes(); }));
    _subscriptions.push_back(_costumeItemSorter->OnSortingChanged.Subscribe([this] { RebuildCostumeItemsIfNeeded(); }));
    _subscriptions.push_back(_sacrificeTabs->OnTabSwitched.Subscribe([this](TabType tab) { OnTabSwitched(tab); }));
    // Comes after the subscriptions, so that the switch it makes reaches OnTabSwitched and the
    // right list is shown.
    InitSacrificeTabs();
}

void HeroLevelUpViewController::OnFrame() {
    // Only the grid on the chosen tab is updated. Either grid can be null before its first
    // rebuild, and the costume grid is not built for a plain hero.
    if (_currentSacrificeTab == TabType::HeroSacrifice) {
        if (_heroGrid) _heroGrid->Update();
    } else if (_costumeItemGrid) {
        _costumeItemGrid->Update();
    }
}

void HeroLevelUpViewController::InitSacrificeTabs() {
    const bool isCostume = _activity->Hero().IsCostume();
    _sacrificeTabs->Owner().SetActive(isCostume);
    // The lists begin below the header, and below the tabs too when they are shown: a header of 80
    // and tabs of 60 put the top at 140, while a plain hero gets 80.
    const float top =
        Part("Choice/Header").Transform().Size().y + (isCostume ? _sacrificeTabs->Transform().Size().y : 0);
    Part("Choice/Lists").Transform().SetOffsetMax({0, -top});
    // A costume returns to the tab used last. A plain hero has no tabs to switch with, so the hero
    // list is forced.
    _sacrificeTabs->SwitchTab(isCostume ? _currentSacrificeTab : TabType::HeroSacrifice);
}

void HeroLevelUpViewController::OnTabSwitched(TabType tab) {
    _currentSacrificeTab = tab;
    const bool heroes = Show(HeroList, tab == TabType::HeroSacrifice);
    Show(CostumeList, !heroes);
    // The sorting button has to act on the list in view, so the sorter of that list takes it over
    // at each switch.
    heroes ? _heroSorter->SetSortingButtonAction() : _costumeItemSorter->SetSortingButtonAction();
}

// ---- the hero and the preview ----

void HeroLevelUpViewController::Refresh() {
    const HeroDefinition& hero = _activity->Hero();
    _activityLayout->SetTitleKey(hero.IsCostume() ? "costumelevelup.title" : "herolevelup.title");
    Label("Choice/Header/Caption").SetKey(hero.IsCostume() ? "herolevelup.sacrificecostume" : "herolevelup.sacrifice");
    _showcase->ShowHero(_activity->HeroConfig(), Language::GetHeroShortNameKey(hero.Id));
    _showcase->ShowStars(hero.AscensionLevel);
    _showcase->ShowTeamCost(false);
    // The order matters from here on: the bar needs its levels before RefreshXpAndCost sets a
    // target on it, and RebuildHeroes may shrink the selection that RefreshXpAndCost then counts
    // and prices.
    InitXpBar();
    RebuildHeroes();
    RebuildCostumeItemsIfNeeded();
    RefreshXpAndCost();
}

void HeroLevelUpViewController::InitXpBar() {
    const HeroDefinition& hero = _activity->Hero();
    const CharacterLevelUpParameters& parameters = _activity->Parameters();
    std::map<int32_t, int32_t> levelToXp;
    // Both ends are included: level 12 with a cap of 15 gives entries for 12, 13, 14 and 15.
    for (int32_t level = hero.Level; level <= parameters.MaxLevel; level++)
        levelToXp[level] = parameters.XpToNextLevel(level);
    Part<AnimatedXpBar>("Xp/Bar").Init(hero.Level, hero.Xp, std::move(levelToXp));
}

HeroSacrifice HeroLevelUpViewController::Selection() const {
    HeroSacrifice selection{_selectedHeroes, {}};
    // The copy number is dropped, so two selected copies of one item put its id in the list twice.
    for (const auto& [itemId, copy] : _selectedCostumeItems) selection.CostumeItemIds.push_back(itemId);
    return selection;
}

void HeroLevelUpViewController::ClearSelectedHeroes() {
    _selectedHeroes.Clear();
    _selectedCostumeItems.clear();
}

HeroDefinition HeroLevelUpViewController::HeroAfter(int32_t addedXp) const {
    const CharacterLevelUpConfiguration& levelUp = *_activity->Progress().Config->CharacterLevelUp;
    const HeroConfiguration& kind = _activity->HeroConfig();
    // A copy, so the preview can raise level and bonus without touching the player's hero.
    HeroDefinition hero = _activity->Hero();
    hero.Level += _activity->Parameters().LevelsIncreased(hero.Level, hero.Xp, addedXp);
    const bool isFullyGrown = hero.HasMaxAscensionLevel(kind, levelUp) && hero.HasMaxLevel(kind, levelUp);
    // Growth is tested after the level has been raised, so a costume one level short of its final
    // cap qualifies if the selection brings that level. Without added experience nothing is
    // raised, and the preview shows no change for an empty selection.
    if (addedXp > 0 && hero.IsCostume() && isFullyGrown && hero.AscensionLevel < hero.PermanentCostumeBonusLevel)
        hero.TemporaryIncreaseCostumeBonusLevel(1);
    return hero;
}

void HeroLevelUpViewController::RefreshXpAndCost() {
    const HeroSacrifice selection = Selection();
    // The bar, the preview and the button all work from this one figure, so they cannot disagree.
    const int32_t xp = _activity->GainFrom(selection).XpUsed;
    Label("Choice/Header/Count/Text").SetText(std::to_string(selection.Count()));
    Part<AnimatedXpBar>("Xp/Bar").SetTargetXp(xp);

    const LogicConfiguration& config = *_activity->Progress().Config;
    const HeroDefinition after = HeroAfter(xp);
    _showcase->ShowChange(UpgradeValues::Of(_activity->Hero(), config), UpgradeValues::Of(after, config), {});
    _showcase->ShowMaxLevel(after.Level >= _activity->Parameters().MaxLevel);

    const int32_t cost = _activity->FoodCost(selection);
    const bool canPay = _activity->HasEnough(ResourceType::Food, cost);
    // An empty selection costs 0, which is no obstacle to paying, so it is the test on experience
    // that keeps the button off.
    const bool active = canPay && xp > 0;
    const TextColor priceColor = cost == 0 ? TextColor::FadedGrey
                                 : canPay  ? TextColor::ResourceAvailable
                                           : TextColor::ResourceUnavailable;
    UpgradeShowcase::ShowPrice(Part<GenericButton>("LevelUp"), "common.levelup", active, cost, priceColor);
    // The verdict is fixed when the button is set up, while the selection is read at the tap. Any
    // change to the selection must therefore end in this function, or the button would act on an
    // old verdict.
    OnTap("LevelUp", [this, active] {
        active ? _activity->LevelUp(Selection()) : _activity->ShowCannotLevelUpHeroNotification(Selection());
    });
}

bool HeroLevelUpViewController::RefusesMore() {
    // Tests the selection as it stands, before the new pick. At level 38 with a cap of 40, picks
    // worth one level still admit another worth five; once the cap is reached, no more are taken.
    // When there is room the showcase cheers, so this should be called once per pick and not as a
    // plain question.
    const bool full = _activity->WillReachMaxLevelAfterLevelUp(Selection());
    full ? _activity->ShowMaxLevelReachedNotification() : _showcase->Cheer();
    return full;
}

// ---- heroes ----

std::shared_ptr<HeroGridItemConfig> HeroLevelUpViewController::MakeHeroCell(const KeyHeroDefinitionPair& hero,
                                                                            const std::vector<TeamDefinition>& teams) {
    const Heroes& heroes = *_activity->Progress().Heroes;
    const auto cell = std::make_shared<HeroGridItemConfig>();
    cell->CellTemplate = &_heroPortraitTemplate->Root();
    cell->OwnedHeroInfo = hero;
    cell->OwnedHeroId = hero.Key;
    cell->Size = HeroPortraitSize::Compact;
    cell->Teams = HeroGridItem::GetHeroTeams(teams, hero.Key);
    cell->IsInParty = !cell->Teams.empty();
    cell->IsInEventTeam = Lineup::BearsEventMark(_activity->Progress(), hero.Key);
    // This mark shows bare membership of the team, whereas the test below asks the activity, which
    // also requires a war to be on.
    cell->IsInWarDefenseTeam = heroes.IsHeroInWarDefense(hero.Key);
    cell->IsInPvpEventDefense = _activity->IsInPvpEventDefenseTeam(hero.Key);
    cell->HasTalents = hero.HeroDefinition.UnlockedTalentNodesCount() > 0;
    cell->HasCostumes = heroes.HasCostumesForHero(hero.Key);
    cell->CostumeAmount = heroes.OwnedCostumesForHero(hero.Key).Count();
    cell->UnavailableIfFavorite = cell->UnavailableIfWarTeam = true;

    // Any one of these reasons holds a hero back. Such a cell cannot be tapped and is never
    // highlighted, and RebuildHeroes relies on the missing highlight to drop the hero from the
    // selection.
    const bool isKept = cell->HasTalents || cell->IsInParty || cell->IsInPvpEventDefense ||
                        heroes.IsFavoriteHero(hero.Key) || _activity->IsInWarDefenseTeam(hero.Key);
    cell->ClickEnabled = cell->ShowInfoButton = !isKept;
    cell->IsHighlighted = !isKept && _selectedHeroes.Contains(hero.Key);
    cell->OnClick = [this](const std::string& ownedHeroId, const OptionalCostumeId&) { OnClickHero(ownedHeroId); };
    cell->OnInfoButtonClick = [this](const std::string& ownedHeroId, const OptionalCostumeId& costumeId) {
        _activity->ShowHeroInformation(ownedHeroId, costumeId);
    };
    return cell;
}

// The weakest lead, and those that cannot be given up come last.
void HeroLevelUpViewController::RebuildHeroes() {
    const Heroes& heroes = *_activity->Progress().Heroes;
    const std::vector<TeamDefinition> teams = heroes.GetMainTeams();
    HeroGrid::Configurations cells;
    for (const auto& [ownedId, hero] : heroes.OwnedIdToHeroDefinitions) {
        // The hero being levelled cannot be fed to itself.
        if (ownedId != _activity->OwnedHeroId) cells.emplace_back(ownedId, MakeHeroCell(*hero, teams));
    }
    const HeroOrder order = _heroSorter->Order();
    const ElementType element = _activity->HeroConfig().Element;
    std::ranges::stable_sort(cells, [&](const auto& a, const auto& b) {
        // Cells that can be tapped lead whatever the sorting. Among equals, b is passed before a,
        // which turns the sorter's order round.
        if (a.second->ClickEnabled != b.second->ClickEnabled) return a.second->ClickEnabled;
        return order.CompareOwnedHeroes(b.second->OwnedHeroInfo, a.second->OwnedHeroInfo, HeroSorter::CurrentSorting(),
                                        element, true) < 0;
    });
    HeroGrid::CreateOrUpdate(_heroGrid, cells, Part(HeroList), *Part<engine::ScrollView>(HeroList).Content);
    Show("Choice/Lists/Heroes/None", cells.empty());

    // Loops over a copy, because Remove changes the set. A selected hero goes if it has left the
    // grid or its new cell is held back.
    for (const std::string& ownedId : std::vector(_selectedHeroes.Items())) {
        const HeroGrid::Item* item = _heroGrid->GetItem(ownedId);
        if (!item || !item->Configuration->IsHighlighted) _selectedHeroes.Remove(ownedId);
    }
}

void HeroLevelUpViewController::OnClickHero(const std::string& ownedHeroId) {
    // Remove succeeds if the hero was selected, so a second tap always takes it out; only
    // additions can be refused.
    if (!_selectedHeroes.Remove(ownedHeroId)) {
        if (RefusesMore()) return;
        _selectedHeroes.Add(ownedHeroId);
    }
    const HeroGrid::Item& item = engine::Existing(_heroGrid->GetItem(ownedHeroId));
    // The configuration is updated even for a cell out of sight, so that the mark is right when it
    // scrolls in; only a visible cell has to be redrawn now.
    item.Configuration->IsHighlighted = _selectedHeroes.Contains(ownedHeroId);
    if (item.IsVisible()) item.Component()->Refresh();
    RefreshXpAndCost();
}

HeroPortrait* HeroLevelUpViewController::GetHeroPortrait(int32_t index) const {
    // The index is a place in the grid's present order and not tied to a hero, so after sorting it
    // may find another one.
    if (!_heroGrid || index < 0 || index >= std::ssize(_heroGrid->Items())) return nullptr;
    const HeroGrid::Item& item = _heroGrid->Items()[index];
    return item.IsVisible() ? &*item.View->Get<HeroPortrait>() : nullptr;
}

void HeroLevelUpViewController::SortForTutorial() {
    std::set<std::string> wanted{"drone_operator", "communications_operator", "shotgun_guy"};
    HeroGrid::Configurations cells;
    for (const HeroGrid::Item& item : _heroGrid->Items()) {
        const HeroGridItemConfig& cell = *item.Configuration;
        // Erasing the id on a match moves up only the first free hero of each kind, and duplicates
        // stay where they were. Each match goes in at the very front, so matches found in the
        // order A, B, C come out as C, B, A.
        const bool leads = !cell.IsInParty && wanted.erase(cell.OwnedHeroInfo.ActiveHeroDefinition().Id) > 0;
        cells.emplace(leads ? cells.begin() : cells.end(), item.Name, item.Configuration);
    }
    Part<engine::ScrollView>(HeroList).Content->Transform().SetAnchoredPosition({});
    _heroGrid->UpdateConfigurations(cells);
}

// ---- costume items ----

// One copy of each costume always stays with the player.
void HeroLevelUpViewController::MarkCostumeCell(CostumeItemGridItemConfig& cell, const CostumeCopy& copy) const {
    // With three copies owned and two selected, 2 >= 3 - 1 locks the third; with one selected, 1
    // >= 2 fails and both others stay open. A single copy is locked from the start, as 0 >= 0.
    // Selected copies remain clickable, so they can be taken back.
    const auto selected = std::ranges::count(_selectedCostumeItems, copy.first, &CostumeCopy::first);
    cell.IsHighlighted = _selectedCostumeItems.contains(copy);
    cell.IsLastCopy = !cell.IsHighlighted && selected >= _activity->Progress().Inventory->GetItemAmount(copy.first) - 1;
    cell.ClickEnabled = !cell.IsLastCopy;
}

void HeroLevelUpViewController::RebuildCostumeItemsIfNeeded() {
    const GameProgress& progress = _activity->Progress();
    // Returns before the grid is made, so callers cannot count on _costumeItemGrid being set
    // afterwards.
    if (!_activity->Hero().IsCostume() || !progress.Config->Events->RecurringCostumeEventsEnabled) return;

    CostumeItemGrid::Configurations cells;
    for (const auto& stack : progress.Inventory->GetItems(ItemType::Costume)) {
        for (int32_t index = 0; index < stack->Amount; index++) {
            // Each copy gets a cell of its own: a stack of 3 yields the indices 0, 1 and 2, which
            // are selected separately.
            const CostumeCopy copy{stack->Id, index};
            const auto cell = std::make_shared<CostumeItemGridItemConfig>();
            cell->CellTemplate = &_costumeItemPortraitTemplate->Root();
            cell->CostumeItem = stack->Config->As<CostumeItemConfiguration>();
            cell->OnClick = [this, copy](const CostumeItemConfiguration&) { CostumeItemOnClick(copy); };
            MarkCostumeCell(*cell, copy);
            cells.emplace_back(CostumeCellName(stack->Id, index), cell);
        }
    }
    std::ranges::stable_sort(cells, [this](const auto& a, const auto& b) {
        return _costumeItemSorter->CompareCostumeItems(*a.second, *b.second) < 0;
    });
    CostumeItemGrid::CreateOrUpdate(_costumeItemGrid, cells, Part(CostumeList),
                                    *Part<engine::ScrollView>(CostumeList).Content);
    // Replaced only after the grid has its new cells, because the old cells point into the
    // configuration held until now.
    _listedConfig = progress.Config;
}

void HeroLevelUpViewController::CostumeItemOnClick(const CostumeCopy& copy) {
    if (_selectedCostumeItems.erase(copy) == 0) {
        if (RefusesMore()) return;
        _selectedCostumeItems.insert(copy);
    }
    // One pick can lock the last free copy, and taking one back can release it, so every copy of
    // this item is marked again. The copies are numbered from 0 without gaps, so the first name
    // the grid does not know ends the walk.
    for (int32_t index = 0; const auto* item = _costumeItemGrid->GetItem(CostumeCellName(copy.first, index)); index++) {
        MarkCostumeCell(*item->Configuration, {copy.first, index});
        if (item->IsVisible()) item->Component()->Refresh();
    }
    RefreshXpAndCost();
}

}  // namespace morvik
