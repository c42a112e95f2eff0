/*
 * Lets the player fill one slot of the edited team from a panel of hero or weapon cards.
 * SelectSlot stores the tapped slot in _selectedHeroIndex or _selectedWeaponIndex and sets the
 * other to -1, and this pair decides which grid is listed, marked and updated. RefreshUnitSelector
 * builds and sorts the cards, and MarkCards then writes the marks that depend on the current team.
 * A tap on a card leads to PlaceHero or ChooseWeapon, which change the team and report it through
 * OnTeamEdited. The set _armedByGame remembers, by team and hero, whose weapon the game may still
 * replace.
 */
#include <algorithm>

#include "client/services/feature_status.h"
#include "engine/input/scroll_view.h"
#include "engine/scene/template.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/hexmap/hex_map_player_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/state/game_progress.h"
#include "screens/teams/lineup/lineup.h"
#include "screens/teams/openers.h"
#include "screens/teams/team_editing_activity.h"
#include "screens/teams/view/team_editing_view.h"
#include "ui/presentation/portraits/hero_sorter.h"
#include "ui/presentation/portraits/weapon_sorter.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

namespace {

// The hero grid and the weapon grid are both children of this scroll view, and RefreshUnitSelector
// switches its content between them.
constexpr const char* GridPath = "Selector/View/Bottom/Grid";

// The list ends below its header; this is the room for the flags of the first row.
template <class Card>
struct CardBelowHeader : Card {
    int32_t PaddingTop() const override { return 40; }
};

}  // namespace

// ---- the slots ----

engine::Object* TeamEditingViewController::GetMemberPortrait(int32_t position, bool weapon) {
    // The bound comes from the slots in the scene, not from the team. A position outside them,
    // such as -1, gives null.
    const engine::Object& members = Part("Editing/Members");
    if (position < 0 || position >= members.ChildCount()) return nullptr;
    return members.Child(position).Find(weapon ? "Weapon" : "Hero");
}

// The index counts within the grid of the selected kind of slot. The result is null when no slot
// is selected or the index lies outside that grid.
engine::Object* TeamEditingViewController::GetSelectorCell(int32_t index) const {
    const auto cellOf = [index](const auto& cells) {
        return index >= 0 && index < std::ssize(cells) ? cells[index].View.Get() : nullptr;
    };
    if (_selectedHeroIndex >= 0) return cellOf(_heroGrid->Items());
    return _selectedWeaponIndex >= 0 ? cellOf(_weaponGrid->Items()) : nullptr;
}

// Taps are dropped while the panel slides and on the slot that is already selected. RefusesEditing
// is asked last, so a tap that is dropped anyway does not reach it.
void TeamEditingViewController::OnClickHero(int32_t position) {
    if (!_animatingUi && position != _selectedHeroIndex && !RefusesEditing()) SelectSlot(position, -1);
}

// Each kind of slot is compared with its own index: with hero 2 selected, a tap on weapon 2 still
// gets through and switches the lists.
void TeamEditingViewController::OnClickWeapon(int32_t position) {
    if (!_animatingUi && position != _selectedWeaponIndex && !RefusesEditing()) SelectSlot(-1, position);
}

// The slot is emptied first, so that SelectSlot refreshes the team and the card marks without the
// old hero. This path does not call OnTeamEdited and therefore sets the change flag itself.
void TeamEditingViewController::OnClickHeroClose(int32_t position) {
    Member(position).Remove();
    _hasChangedTeam = true;
    SelectSlot(position, -1);
}

// Going through ArmByHand also takes the hero out of _armedByGame. Without that, ArmHeroes would
// hand out a weapon again as soon as another hero is placed.
void TeamEditingViewController::OnClickWeaponClose(int32_t position) {
    ArmByHand(position, TeamMemberDefinition::DefaultWeaponId);
    OnTeamEdited();
    HideUnitSelector();
}

void TeamEditingViewController::SelectSlot(int32_t heroIndex, int32_t weaponIndex) {
    // This must be read before the fields are overwritten. Moving from hero 1 to hero 3 keeps the
    // list and its scroll position and just marks the cards anew. Moving between weapons builds a
    // new list, because the weapons on offer depend on the element of the hero in the slot.
    const bool sameList = heroIndex >= 0 && _selectedHeroIndex >= 0;
    _selectedHeroIndex = heroIndex;
    _selectedWeaponIndex = weaponIndex;
    if (!Part("Selector").Active()) SlideUnitSelector(true);
    RefreshSelectedTeam(true);
    if (sameList) return MarkCards();
    RefreshUnitSelector();
    // Movement left over from the previous list is stopped first, so that it cannot carry the new
    // one away from its starting position.
    Part<engine::ScrollView>(GridPath).StopMovement();
    Part<engine::ScrollView>(GridPath).SetVerticalPosition(1);
}

// ---- the cards ----

void TeamEditingViewController::RefreshUnitSelector() {
    // With both indices at -1 there is no slot to list for, and ListWeapons would ask for member
    // -1.
    if (_selectedHeroIndex < 0 && _selectedWeaponIndex < 0) return;
    const bool heroes = _selectedHeroIndex >= 0;
    Show("Selector/View/Header/SortHeroes", heroes);
    Show("Selector/View/Header/SortWeapons", !heroes);
    Label("Selector/Top/Title/Text").SetKey(heroes ? "teamedit.selecthero" : "teamedit.selectweapon");
    heroes ? ListHeroes() : ListWeapons();
    Show("Selector/View/Bottom/Grid/Heroes", heroes);
    Show("Selector/View/Bottom/Grid/Weapons", !heroes);
    // This is read after ListWeapons, since it looks at the grid just filled. It can show although
    // the player owns weapons, when none fits the hero's element. While heroes are listed the
    // weapon grid is not touched, as it may not have been created yet.
    Show("Selector/View/Bottom/NoWeapons", !heroes && _weaponGrid->Items().empty());
    Part<engine::ScrollView>(GridPath).Content = &*Part(GridPath).Find(heroes ? "Heroes" : "Weapons");
    MarkCards();
}

// Builds one card for each owned hero with what stays the same while the list is open. Highlight,
// party mark, team badges and whether a card can be tapped are left to MarkCards.
void TeamEditingViewController::ListHeroes() {
    const Heroes& heroes = *Progress().Heroes;
    HeroGrid::Configurations cards;
    for (const auto& [id, hero] : heroes.OwnedIdToHeroDefinitions) {
        const auto card = std::make_shared<CardBelowHeader<HeroGridItemConfig>>();
        card->CellTemplate = &_heroCell->Root();
        card->Size = HeroPortraitSize::Compact;
        card->OwnedHeroId = id;
        card->OwnedHeroInfo = *hero;
        card->HasCostumes = heroes.HasCostumesForHero(id);
        card->CostumeAmount = heroes.OwnedCostumesForHero(id).Count();
        card->IsInWarDefenseTeam = !_activity->IsWar() && heroes.IsHeroInWarDefense(id);
        card->IsInLegendsTeamEdit = _activity->Is(TeamEditType::LegendsQuestBattlePreparation);
        // Look and health are replaced just for a hex map player. This happens before
        // ShownDefinition is read below, so the override is in place when the restrictions are
        // checked.
        if (const auto& player = _activity->Inputs().HexMapPlayer) {
            if (const HeroDefinition* look = heroes.TryGetHexMapHeroDefinition(id))
                card->HeroDefinitionOverride = *look;
            card->Health = Lineup::HealthOnCard(Progress(), FeatureStatus::Alliance().HexMap, hero->HeroDefinition,
                                                player->OwnedHeroIdToHeroHealth.TryGetValue(id));
        }
        const std::string& shownId = card->ShownDefinition().Id;
        // The restrictions are checked against the definition shown on the card, not the owned id,
        // so the answer can change with the costume. The next field tells whether another costume
        // would be allowed.
        card->NotAllowed = !_activity->Restrictions().IsHeroAllowed(Progress().Config->Battle->GetHeroConfig(shownId));
        card->HasAllowedCostumes =
            Lineup::HasAllowedInactiveCostume(Progress(), _activity->Restrictions(), id, shownId);
        card->AlreadyUsed = _activity->IsHeroAlreadyUsed(id);
        card->ShowInfoButton = !_activity->OnOnboardingTutorial();
        card->OnClick = [this](const std::string& ownedId, const OptionalCostumeId& costumeId) {
            PlaceHero(ownedId, costumeId);
        };
        card->OnInfoButtonClick = [this](const std::string& ownedId, const OptionalCostumeId& costumeId) {
            _activity->ShowHeroInformation(ownedId, costumeId);
        };
        cards.emplace_back(id, card);
    }
    const HeroOrder order = Part<HeroSorter>("Selector/View/Header/SortHeroes").Order();
    std::ranges::stable_sort(cards, [&](const auto& a, const auto& b) {
        return order.CompareOwnedHeroes(a.second->OwnedHeroInfo, b.second->OwnedHeroInfo,
                                        HeroSorter::CurrentSorting()) < 0;
    });
    // Two stable passes refine the sorted order without disturbing it inside the groups. Sorted A,
    // B, C, D with B already used gives A, C, D, B, and if D is _listedFirst the second pass gives
    // D, A, C, B.
    std::ranges::stable_partition(
        cards, [](const auto& card) { return !card.second->NotAllowed && !card.second->AlreadyUsed; });
    std::ranges::stable_partition(cards,
                                  [&](const auto& card) { return card.second->ShownDefinition().Id == _listedFirst; });
    HeroGrid::CreateOrUpdate(_heroGrid, cards, Part(GridPath), *Part(GridPath).Find("Heroes"));
}

// The selected slot must hold an owned hero, because the hero's element decides which weapons get
// a card at all.
void TeamEditingViewController::ListWeapons() {
    const WeaponsState& weapons = *Progress().Weapons;
    const ElementType element = Progress().Config->Battle->GetHeroElement(
        *Progress().Heroes->GetOwnedHeroDefinition(Member(_selectedWeaponIndex).OwnedHeroId));
    WeaponGrid::Configurations cards;
    for (const auto& [id, weapon] : weapons.OwnedIdToWeaponDefinitions) {
        const WeaponConfiguration& config = weapons.GetOwnedWeaponConfiguration(id);
        // A weapon without an element suits any hero, and a hero of element All can take any
        // weapon. Otherwise the two elements must be equal.
        if (config.Element != ElementType::None && element != ElementType::All && config.Element != element) continue;
        const auto card = std::make_shared<CardBelowHeader<WeaponsGridItemConfig>>();
        card->CellTemplate = &_weaponCell->Root();
        card->Size = WeaponPortraitSize::Compact;
        card->OwnedWeaponId = id;
        card->Definition = weapon->WeaponDefinition;
        card->ActiveQuestLineId = _activity->Inputs().ActiveQuestLineId;
        card->NotAllowed = !_activity->Restrictions().IsWeaponAllowed(config);
        card->IsInWarDefenseTeam = !_activity->IsWar() && weapons.IsWeaponInWarDefense(id);
        card->ShowInfoButton = !_activity->TutorialActive();
        card->OnClick = [this](const std::string& ownedId) { ChooseWeapon(ownedId); };
        card->OnInfoButtonClick = [this](const std::string& ownedId) { _activity->ShowWeaponInformation(ownedId); };
        cards.emplace_back(id, card);
    }
    const WeaponOrder order(Progress());
    const auto& owned = weapons.OwnedIdToWeaponDefinitions;
    // The comparison needs the owned weapons, while a card carries just the definition, so both
    // are looked up again by their owned id.
    std::ranges::stable_sort(cards, [&](const auto& a, const auto& b) {
        return order.CompareOwnedWeapons(*owned.Item(a.first), *owned.Item(b.first), WeaponSorter::CurrentSorting()) <
               0;
    });
    // Barred weapons sink to the end, then the _listedFirst weapon moves to the front even if it
    // is barred. Within the groups the sorted order stays.
    std::ranges::stable_partition(cards, [](const auto& card) { return !card.second->NotAllowed; });
    std::ranges::stable_partition(cards, [&](const auto& card) { return card.second->Definition.Id == _listedFirst; });
    WeaponGrid::CreateOrUpdate(_weaponGrid, cards, Part(GridPath), *Part(GridPath).Find("Weapons"));
}

// What changes with each tap; the cards keep their places.
void TeamEditingViewController::MarkCards() {
    // When main teams are being edited, the badges follow the working copies, so a hero just moved
    // shows the right teams. Otherwise they come from the player's progress.
    const std::vector<TeamDefinition> teams =
        _activity->EditsMainTeams() ? _editedTeams : Progress().Heroes->GetMainTeams();
    if (_selectedHeroIndex >= 0) {
        for (const auto& item : _heroGrid->Items()) MarkHero(*item.Configuration, teams);
        _heroGrid->RefreshConfigs();
    } else if (_selectedWeaponIndex >= 0) {
        for (const auto& item : _weaponGrid->Items()) MarkWeapon(*item.Configuration, teams);
        _weaponGrid->RefreshConfigs();
    }
}

// The hero in the selected slot is highlighted and those in the other slots are marked as in the
// party, so IsHighlighted has to be set first. Neither kind can be tapped, which keeps a hero from
// entering the same team twice.
void TeamEditingViewController::MarkHero(HeroGridItemConfig& card, const std::vector<TeamDefinition>& teams) {
    const std::string& id = card.OwnedHeroId;
    const bool inTeam = Team().HasHero(id);
    card.IsHighlighted = Member(_selectedHeroIndex).OwnedHeroId == id;
    card.IsInParty = inTeam && !card.IsHighlighted;
    card.ClickEnabled = !inTeam && !card.NotAllowed && !card.AlreadyUsed;
    card.Teams = HeroGridItem::GetHeroTeams(teams, id);
    card.IsInEventTeam = IsEventOrQuestTeam() ? inTeam : Lineup::BearsEventMark(Progress(), id);
}

// Unlike a hero, a weapon that another member carries can still be tapped, because ChooseWeapon
// may offer a swap. Just the weapon already in the selected slot and barred ones are locked.
void TeamEditingViewController::MarkWeapon(WeaponsGridItemConfig& card, const std::vector<TeamDefinition>& teams) {
    const std::string& id = card.OwnedWeaponId;
    card.IsHighlighted = Member(_selectedWeaponIndex).OwnedWeaponId == id;
    card.IsEquipped = Team().HasWeapon(id);
    card.ClickEnabled = !card.NotAllowed && !card.IsHighlighted;
    card.Teams = WeaponsGridItem::GetWeaponTeams(teams, id);
    card.IsInEventTeam = IsEventOrQuestTeam() ? card.IsEquipped : Lineup::BearsEventMark(Progress(), id);
}

// The hero is entered in _armedByGame before ArmHeroes runs, or ArmHeroes would pass over the
// newcomer. The key includes the team index, so the same hero can be armed by hand in one team and
// by the game in another.
void TeamEditingViewController::PlaceHero(const std::string& ownedHeroId, const OptionalCostumeId& costumeId) {
    if (_selectedHeroIndex < 0) return;  // the panel is on its way out
    TeamMemberDefinition& member = Member(_selectedHeroIndex);
    member.Remove();
    member.OwnedHeroId = ownedHeroId;
    member.ActiveHeroDefinitionId = costumeId;
    _armedByGame.insert({_activity->TeamSelectedIndex, ownedHeroId});
    ArmHeroes();
    OnTeamEdited();
}

// Weapons that the game chose give way to a hero who would be too dear beside them.
void TeamEditingViewController::ArmHeroes() {
    // The cost is measured once, with the new hero in the team and before any weapon is laid down.
    // At 105 of 100 each member armed by the game drops to the default weapon and gets a new one;
    // at 95 just those still on the default weapon do. Members armed by hand are left alone in
    // both cases.
    const bool tooDear = Progress().Heroes->GetTeamCost(Team()) > Progress().Progression->MaxTeamCost();
    std::vector<TeamMemberDefinition*> unarmed;
    for (TeamMemberDefinition& member : Team().TeamMembers) {
        if (!_armedByGame.contains({_activity->TeamSelectedIndex, member.OwnedHeroId})) continue;
        if (tooDear) member.OwnedWeaponId = TeamMemberDefinition::DefaultWeaponId;
        if (member.HasDefaultWeapon()) unarmed.push_back(&member);
    }
    // Weapons are given in a second pass, after the ones to be replaced have been laid down.
    // Earlier members choose first, and the search for later ones sees what those were given.
    for (TeamMemberDefinition* member : unarmed) GiveBestWeapon(*member);
}

// The member must belong to Team(), since the search receives the whole team and not this member.
void TeamEditingViewController::GiveBestWeapon(TeamMemberDefinition& member) {
    member.OwnedWeaponId = TeamMemberDefinition::DefaultWeaponId;  // what it costs is free for the next
    const ElementType element = Progress().Config->Battle->GetHeroElement(Lineup::HeroOf(Progress(), member));
    member.OwnedWeaponId = Lineup::FindBestWeaponForElement(Progress(), _activity->Restrictions(), Team(), element,
                                                            _activity->Inputs().ActiveQuestLineId);
}

// Removing the entry makes the choice stick: ArmHeroes skips this hero in this team until
// PlaceHero enters the pair again.
void TeamEditingViewController::ArmByHand(int32_t position, const std::string& ownedWeaponId) {
    Member(position).OwnedWeaponId = ownedWeaponId;
    _armedByGame.erase({_activity->TeamSelectedIndex, Member(position).OwnedHeroId});
}

// A weapon that nobody in the team carries goes straight into the slot. One that is carried opens
// a dialog with a swap, unless it has no element; then the tap does nothing.
void TeamEditingViewController::ChooseWeapon(const std::string& ownedWeaponId) {
    if (_selectedWeaponIndex < 0) return;
    const auto& members = Team().TeamMembers;
    const auto holder = std::ranges::find(members, ownedWeaponId, &TeamMemberDefinition::OwnedWeaponId);
    if (holder == members.end()) {
        ArmByHand(_selectedWeaponIndex, ownedWeaponId);
        return OnTeamEdited();
    }
    // Its holder may be of another colour, and could not take this slot's weapon.
    if (Progress().Weapons->GetOwnedWeaponConfiguration(ownedWeaponId).Element == ElementType::None) return;

    // The swap runs later, from the dialog's button, so both positions are captured as plain
    // numbers and the iterator is not kept. The slot's weapon is saved before it is overwritten:
    // if slot 0 has X and slot 2 has Y, X is put aside, slot 0 gets Y and slot 2 gets X. Both then
    // count as armed by hand.
    const auto swap = [this, slot = _selectedWeaponIndex, other = holder - members.begin()] {
        const std::string given = Member(slot).OwnedWeaponId;
        ArmByHand(slot, Member(other).OwnedWeaponId);
        ArmByHand(other, given);
        OnTeamEdited();
    };
    ActivityManager& manager = _activity->Manager();
    ShowDialogEquipWeapon(manager, holder->OwnedHeroId,
                          {{"common.cancel", {}, ButtonStyle::Darkened}, {"teamedit.swap", manager.CloseThen(swap)}});
}

// HideUnitSelector sets both indices to -1 before the panel leaves, so neither grid is updated
// while it slides out.
void TeamEditingViewController::OnFrame() {
    if (_selectedHeroIndex >= 0) _heroGrid->Update();
    if (_selectedWeaponIndex >= 0) _weaponGrid->Update();
}

// ---- the panel ----

void TeamEditingViewController::HideUnitSelector() {
    if (_slide) _slide->Kill();  // whoever leaves while the panel still comes must not keep its slot
    if (!Part("Selector").Active()) return;
    // The indices are cleared before the slide starts, so taps on cards that are still visible are
    // ignored by PlaceHero and ChooseWeapon.
    _selectedHeroIndex = _selectedWeaponIndex = -1;
    RefreshSelectedTeam(true);
    SlideUnitSelector(false);
}

// The panel is switched on for both directions, since it must be visible while it leaves.
// _animatingUi blocks taps on the slots until the finalizer clears it.
void TeamEditingViewController::SlideUnitSelector(bool show) {
    _animatingUi = true;
    ActivityManager::LetPlayerLook();
    Show("Selector", true);
    ShowBottomElements();
    _slide = TaskManager::Run("ShowUnitSelector", this,
                              Task::GenericTween(UnitSelectorAnimationDuration, [this, show](float phase) {
                                  // At a quarter of the way the panel is 0.25 shown when it comes
                                  // and 0.75 shown when it goes.
                                  PlaceUnitSelector(show ? phase : 1 - phase);
                              }));
    // The handle covers a controller that is gone by then. The exchange lets the closing work run
    // once per slide. The panel is put in its shown position even after hiding, because switching
    // it off is what hides it.
    _slide->AddFinalizer([view = engine::Handle<TeamEditingViewController>(this), show] {
        if (!view || !std::exchange(view->_animatingUi, false)) return;
        view->PlaceUnitSelector(1);
        view->Show("Selector", show);
        view->ShowBottomElements();
    });
}

// At 0 the view lies below its place by its own height plus StatsHeight, at 1 it is in place. The
// top part moves the other way, from 0 down to -TopPanelHeight.
void TeamEditingViewController::PlaceUnitSelector(float shown) {
    Part("Selector/Top").Transform().SetAnchoredPosition({0, -TopPanelHeight * shown});
    engine::Transform& view = Part("Selector/View").Transform();
    view.SetAnchoredPosition({0, -(StatsHeight + view.Size().y) * (1 - shown)});
}

// The bottom row and the panel exclude each other, so this must follow each change of the panel's
// active state. During a slide out the row stays hidden until the finalizer runs.
void TeamEditingViewController::ShowBottomElements() {
    Show("Editing/Bottom", !Part("Selector").Active());
    Show("Editing/Bottom/Items", !_activity->OnOnboardingTutorial());
}

void TeamEditingViewController::ToggleStatsPanel(bool open, bool animated) {
    _statsEnabled = open;
    Show("Selector/View/Header/Stats/On", open);
    // One height drives both parts, so the list begins where the stats end. When closing, a phase
    // of 0.25 leaves three quarters of StatsHeight. The direction is read from _statsEnabled at
    // each step, which is why that field is set first; a phase of 1 gives the final layout at
    // once.
    const auto place = [this](float phase) {
        const float height = StatsHeight * (_statsEnabled ? phase : 1 - phase);
        Part("Selector/View/Stats").Transform().SetSize(engine::Axis::Vertical, height);
        Part("Selector/View/Bottom").Transform().SetOffsetMax({0, -height});
    };
    if (!animated) return place(1);
    TaskManager::Run("ToggleStats", this, Task::GenericTween(UnitSelectorAnimationDuration, place));
}

}  // namespace morvik
