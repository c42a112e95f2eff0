/*
 * Runs the team screen on working copies of the teams and hands them to the activity when they are
 * to be stored. Prepare takes the copies, wires the controls and ends in Refresh, which cleans the
 * copies, fills in items and redraws. Later edits change the copies and raise _hasChangedTeam,
 * while changes by the game itself raise _hasAutofillChangedTeam; saving and leaving depend on
 * these flags. The selected index lives in the activity and picks the copy that Team() returns, so
 * it has to stay within _editedTeams.
 */
#include "screens/teams/view/team_editing_view.h"

#include <algorithm>

#include "client/content/localisation/language_keys.h"
#include "client/runtime/inject.h"
#include "client/services/alliance_battle_status.h"
#include "engine/scene/template.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/configuration/team_requirements.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/social/alliance/war_state.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/teams/lineup/lineup.h"
#include "screens/teams/team_editing_activity.h"
#include "screens/teams/widgets/team_selector.h"
#include "ui/presentation/portraits/hero_sorter.h"
#include "ui/presentation/portraits/weapon_sorter.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(TeamEditingViewController) = {FIELD(_heroCell), FIELD(_weaponCell), FIELD(_itemEntry)};

const GameProgress& TeamEditingViewController::Progress() const { return _activity->Progress(); }

// at() throws on an index outside the copies, which is why TakeStoredTeams and Refresh bring
// TeamSelectedIndex back into range before anything reads the team.
const TeamDefinition& TeamEditingViewController::Team() const { return _editedTeams.at(_activity->TeamSelectedIndex); }

bool TeamEditingViewController::IsEditOnly() const {
    using enum TeamEditType;
    return _activity->Is(OnlyEditTeam, EditRaidsAttackTeam, EditRaidsDefenseTeam, AllianceWarDefenseTeam) ||
           _activity->IsPvpEvent() || _activity->Inputs().HexMapCampsite;
}

bool TeamEditingViewController::IsOnlyLookedAt() const {
    return _activity->IsHexMapInspect() ||
           (_activity->Is(TeamEditType::AllianceWarAttackTeam) && !_activity->Inputs().WarEnemy);
}

bool TeamEditingViewController::IsEventOrQuestTeam() const {
    return !_activity->EditsMainTeams() && !_activity->IsWar() && !_activity->IsPvpEvent();
}

bool TeamEditingViewController::ShowTeamSelector() const {
    return _activity->EditsMainTeams() && !_activity->Restrictions().HasTeamRequirements();
}

bool TeamEditingViewController::HasValidTeam() const {
    // A member whose hero is no longer owned is passed over, because the id is checked before the
    // hero is looked up. A team without members is valid as well, so StartBattle has to test for
    // emptiness on its own.
    return std::ranges::none_of(Team().FilledSlots(), [&](const TeamMemberDefinition& member) {
        const HeroDefinition* hero = Progress().Heroes->OwnedIdToHeroDefinitions.ContainsKey(member.OwnedHeroId)
                                         ? Progress().Heroes->GetOwnedHeroDefinition(member.OwnedHeroId)
                                         : nullptr;
        return hero && Progress().Config->Battle->GetHeroElement(*hero) == _activity->Restrictions().ProhibitedElement;
    });
}

void TeamEditingViewController::Notify(const char* key) { _activity->Manager().ShowLightweightNotification(key); }

// Only the hex map case gives a notice; while a battle is being prepared the tap is refused in
// silence.
bool TeamEditingViewController::RefusesEditing() {
    if (_activity->IsHexMapInspect()) Notify("teamedit.hexmap.not_editable");
    return _activity->IsHexMapInspect() || _preparingForBattle;
}

void TeamEditingViewController::Explain(std::string path, const TextKey& title, const TextKey& text) {
    // The path and texts are copied into the lambda, since it runs at a later tap, and the part is
    // looked up only then.
    OnTap(path,
          [this, path, title, text] { _activity->Manager().ShowInformationBox(title, text, Part(path).Transform()); });
}

// ---- preparing ----

void TeamEditingViewController::Prepare(TeamEditingActivity& activity) {
    _activity = &activity;
    _listedFirst.clear();
    _hasOpenedTeamSelectorForTeamEditing = _animatingUi = _preparingForBattle = false;
    const int32_t member = activity.Inputs().InitialMember;
    // One number stands for both kinds of selection: below Size it is the place of a hero, from
    // Size on that of a weapon. If Size is 5, then 2 selects the hero at place 2, and 7 selects
    // the weapon at place 2 because 7 - 5 = 2. The index not meant is set to -1, and a negative
    // member leaves the selector closed.
    _selectedHeroIndex = member < TeamDefinition::Size ? member : -1;
    _selectedWeaponIndex = member >= TeamDefinition::Size ? member - TeamDefinition::Size : -1;
    TakeStoredTeams();
    if (activity.Is(TeamEditType::EventBattlePreparation)) RearmEventTeam();

    BindControls();
    ShowControlsOfMode();
    SetupBattleInfoIfNeeded();
    SetupStageProperty();
    SetupOccasionRules();
    for (const char* panel : {"Teams", "Items", "WarEnemy"}) Show(panel, false);
    Show("Editing", true);
    Show("Selector", member >= 0);
    PlaceUnitSelector(1);
    ShowBottomElements();
    Part<TeamStats>("Selector/View/Stats/List").Prepare();
    ToggleStatsPanel(false, false);

    BattleButton().SetInteractable(true);
    SetPreparingForBattle(false);
    Refresh();
}

// Replaces the copies with what the activity holds, so edits not yet saved are lost.
// ResetEditedTeams relies on this to discard them, and the defense team goes back to the stored
// one along with the rest.
void TeamEditingViewController::TakeStoredTeams() {
    _editedTeams = _activity->GetTeams();
    _armedByGame.clear();
    _seenItems.clear();
    _defenseTeamIndex = Progress().Heroes->DefenseTeamIndex;
    // With 3 teams a remembered index of 5 becomes 2. At least one team is required, since with
    // none the upper bound would be -1, below the lower one, which std::clamp does not allow.
    _activity->TeamSelectedIndex = std::clamp<int32_t>(_activity->TeamSelectedIndex, 0, _editedTeams.size() - 1);
    OnTeamsSaved();
}

// A weapon of another colour gives way to the best one of its hero's.
void TeamEditingViewController::RearmEventTeam() {
    // Comes before the loop, which looks up the owned hero and weapon of the members that remain.
    Lineup::RemoveSacrificedHeroesAndWeapons(Progress(), Team());
    for (TeamMemberDefinition& member : Team().TeamMembers) {
        if (member.HasDefaultWeapon()) continue;
        const ElementType element = Progress().Config->Battle->GetHeroElement(Lineup::HeroOf(Progress(), member));
        if (Progress().Weapons->GetOwnedWeaponConfiguration(member.OwnedWeaponId).Element == element) continue;
        GiveBestWeapon(member);
        // An exchange made by the game raises the autofill flag. SaveEditedTeamsIfNeeded saves
        // because of it, but HasUnsavedChanges does not look at it, so it does not by itself make
        // the player confirm on leaving.
        _hasAutofillChangedTeam = true;
    }
}

void TeamEditingViewController::BindControls() {
    // Where the back button leads depends on how the editing was opened: after a member was tapped
    // in the team selector it returns there, otherwise it leaves the screen. Both ways ask about
    // unsaved changes first.
    const auto back = [this] {
        _hasOpenedTeamSelectorForTeamEditing ? AfterSavingOrDiscarding([this] { OpenTeamSelector(); }) : GoBack();
    };
    Part<ActivityLayout>("Layout").SetCloseButtonAction(back);
    OnTap("Editing/Bottom/Buttons/Back", [this] { _activity->Close(); });
    OnTap("Editing/Bottom/Buttons/Battle", [this] { StartBattle(); });
    BattleButton().SetCostly();
    OnTap("Editing/Bottom/Buttons/Apply", [this] {
        SaveEditedTeamsIfNeeded(
            [this] { _hasOpenedTeamSelectorForTeamEditing ? OpenTeamSelector() : _activity->GoBack(); });
    });
    OnTap("Editing/Bottom/Buttons/AutoSelect", [this] { AutoSelectTeamForWar(); });
    OnTap("Editing/Bottom/Buttons/AutoWin",
          [this] { AfterSavingOrDiscarding([this] { _activity->ShowLootTicketDialog(); }); });
    OnTap("Editing/Top/Name", [this] { OpenTeamSelector(); });
    OnTap("Editing/Top/Defense/Toggle", [this] { SetCurrentTeamAsDefenseTeam(); });
    OnTap("Editing/Top/Enemy", [this] { ShowWarEnemyInfo(); });
    OnTap("Selector/Top/Hide", [this] { HideUnitSelector(); });
    OnTap("Selector/View/Header/Stats", [this] { ToggleStatsPanel(!_statsEnabled, true); });
    for (const char* closer : {"Items/Close", "WarEnemy/Backdrop", "WarEnemy/Panel/Ok"})
        OnTap(closer, [this] { CloseTopPanel(); });
    for (engine::Object* slot : Part("Editing/Bottom/Items/Slots").Children())
        slot->Get<CustomButton>()->OnClick = [this] { ShowItemsEditing(); };
    Explain("Editing/Totals/Power", "teamedit.power", "teampower.description");
    Explain("Editing/Totals/Cost", "teamedit.cost", "teamcost.description");
    Explain("WarEnemy/Panel/Power", "teamedit.power", "teampower.description");

    TeamSelector& teams = Part<TeamSelector>("Teams");
    teams.OnTeamSelected = [this](int32_t team, int32_t hero, int32_t weapon) { OnTeamChosen(team, hero, weapon); };
    teams.OnTeamNameChanged = [this](int32_t team, const std::string& name) {
        _editedTeams.at(team).TeamName = name;
        ShowTeamTitle();
    };
    OnTap("Teams/Close", [this] {
        // Has to be read before CloseTopPanel, which closes the selector through OnTeamChosen with
        // -1 for hero and weapon and thereby resets the flag to false. Read afterwards, it would
        // no longer lead to GoBack.
        const bool leave = _hasOpenedTeamSelectorForTeamEditing;
        CloseTopPanel();
        if (leave) GoBack();
    });

    HeroSorter& heroes = Part<HeroSorter>("Selector/View/Header/SortHeroes");
    WeaponSorter& weapons = Part<WeaponSorter>("Selector/View/Header/SortWeapons");
    heroes.Init(_activity->Is(TeamEditType::EventBattlePreparation));
    if (const auto& classes = _activity->Restrictions().HeroClassRequirements)
        heroes.SetCustomPriorityHeroClasses(classes->HeroClasses);
    weapons.Init(true);
    _sortings.clear();
    _sortings.push_back(heroes.OnSortingChanged.Subscribe([this] { RefreshUnitSelector(); }));
    _sortings.push_back(weapons.OnSortingChanged.Subscribe([this] { RefreshUnitSelector(); }));
}

void TeamEditingViewController::ShowControlsOfMode() {
    using enum TeamEditType;
    // A team that is only looked at gets neither Battle nor Apply, even in a mode that is edit
    // only, but the Back button instead.
    const bool fights = !IsEditOnly() && !IsOnlyLookedAt();
    Show("Editing/Bottom/Buttons/Battle", fights);
    Show("Editing/Bottom/Buttons/Apply", IsEditOnly() && !IsOnlyLookedAt());
    Show("Editing/Bottom/Buttons/AutoSelect", _activity->IsWar());
    Show("Editing/Bottom/Buttons/Back", IsOnlyLookedAt());
    Show("Editing/Top/PveEnergy", _activity->Level());
    Show("Editing/Top/TitanEnergy", _activity->Is(TitanBattlePreparation));
    Show("Editing/Top/WarEnergy", _activity->Is(AllianceWarAttackTeam));
    Show("Editing/Top/Enemy", _activity->Inputs().WarEnemy != nullptr);
    if (Show("Editing/Bottom/Notes/NotEditable", IsOnlyLookedAt())) {
        Label("Editing/Bottom/Notes/NotEditable")
            .SetKey(_activity->IsWar() ? "teamedit.war.not_editable" : "teamedit.hexmap.not_editable");
    }
    const bool noItems =
        _activity->IsWar() || _activity->IsPvpEvent() || _activity->Is(EditRaidsAttackTeam, EditRaidsDefenseTeam);
    Show("Editing/Bottom/Items/Slots", !noItems);
    if (Show("Editing/Bottom/Items/None", noItems))
        Label("Editing/Bottom/Items/None")
            .SetKey(_activity->IsWar()        ? "teamedit.items.warnoitems"
                    : _activity->IsPvpEvent() ? "teamedit.items.tournamentnoitems"
                                              : "teamedit.items.raidnoitems");
}

// ---- showing ----

// A payment or a new level may bring one at any time.
void TeamEditingViewController::TakeOverNewTeams() {
    // Only the main teams follow the count in the progress. If there are 3 copies and the count
    // has risen to 4, an empty fourth is added and the edits in the first three stay.
    if (_activity->EditsMainTeams())
        _editedTeams.resize(Progress().Heroes->MainTeamsCount, TeamDefinition::EmptyTeam());
}

// The order matters: new teams are added and lost heroes and weapons removed before the index is
// capped, items are filled in and anything is drawn. All copies are cleaned and not just the
// selected one, because SaveTeams receives them all together.
void TeamEditingViewController::Refresh() {
    TakeOverNewTeams();
    for (TeamDefinition& team : _editedTeams) {
        Lineup::RemoveSacrificedHeroesAndWeapons(Progress(), team);
        Progress().Heroes->LayDownUnfitWeapons(team);
    }
    _activity->TeamSelectedIndex = std::min<int32_t>(_activity->TeamSelectedIndex, _editedTeams.size() - 1);
    // A weapon cannot stay selected at a place that has lost its hero, so the selection moves to
    // the hero side: weapon 3 becomes hero 3, and the weapon index becomes -1.
    if (_selectedWeaponIndex >= 0 && Member(_selectedWeaponIndex).IsEmpty())
        _selectedHeroIndex = std::exchange(_selectedWeaponIndex, -1);

    const bool handPicked = Progress().Tutorials->IsModifierEnabled(GameLogicModifier::DontAutoFillBattleItems) ||
                            _activity->Restrictions().HasTeamRequirements() || _activity->IsWar() ||
                            _activity->IsHexMapInspect();
    UpdateBattleItemsUi(!handPicked);
    OnTeamSelected(_activity->TeamSelectedIndex);
    RefreshUnitSelector();
    if (Part("Items").Active()) ShowItemsEditing();
    if (Part("Teams").Active()) OpenTeamSelector();
}

void TeamEditingViewController::OnTeamSelected(int32_t teamIndex) {
    _activity->TeamSelectedIndex = teamIndex;
    ShowTeamTitle();
    Show("Editing/Top/Defense", Progress().Base->HasWatchtower() && ShowTeamSelector() &&
                                    _activity->Restrictions().ProhibitedElement == ElementType::None);
    Part<ToggleButton>("Editing/Top/Defense/Toggle").SetToggle(teamIndex == _defenseTeamIndex);
    // Passes false, so merely switching to another team does not fill up its items.
    UpdateBattleItemsUi(false);
    RefreshSelectedTeam(false);
}

void TeamEditingViewController::ShowTeamTitle() {
    const TeamRestrictions& limits = _activity->Restrictions();
    std::string subtitle;
    switch (_activity->Inputs().Mode) {
        case TeamEditType::AllianceWarAttackTeam:
            subtitle = Language::GetTeamRequirementKey("war_attack", false);
            break;
        case TeamEditType::AllianceWarDefenseTeam:
            subtitle = Language::GetTeamRequirementKey("war_defense", false);
            break;
        case TeamEditType::HexMapAttackTeam: subtitle = Language::GetTeamRequirementKey("hexmap_attack", false); break;
        case TeamEditType::EditPvpEventDefenseTeam: subtitle = "raids.tournament.team.defense"; break;
        case TeamEditType::EditPvpEventAttackTeam: subtitle = "raids.tournament.team.attack"; break;
        case TeamEditType::LegendsQuestBattlePreparation: subtitle = "teamedit.team.name.legendsquest"; break;
        default:
            // Relies on HasTeamRequirements() being true only when rarity or class requirements
            // are set and a quest line exists, since these are used without a further check. If
            // both requirements are set, the rarity gives the title.
            if (!limits.HasTeamRequirements()) break;
            subtitle = Language::GetTeamRequirementKey(
                limits.RarityRequirements ? limits.RarityRequirements->Id : limits.HeroClassRequirements->Id,
                _activity->QuestLine()->IsAllianceEvent());
    }
    const std::string name = TeamSelector::GetMainTeamName(_activity->TeamSelectedIndex, Team(), true);
    if (Show("Editing/Top/Name", subtitle.empty())) Label("Editing/Top/Name/Text").SetText(name);
    if (Show("Editing/Top/Subtitle", !subtitle.empty())) Label("Editing/Top/Subtitle").SetKey(subtitle);
    Label("Items/Team")
        .SetKey(subtitle.empty()
                    ? TextKey::Literal(name)
                    : TextKey(_activity->QuestLine() && limits.HasTeamRequirements() ? "events.team" : ""));
}

void TeamEditingViewController::RefreshSelectedTeam(bool animated) {
    const TeamMembersConfig config{*_activity, *this, Team(), _selectedHeroIndex, _selectedWeaponIndex};
    for (engine::Object* slot : Part("Editing/Members").Children())
        slot->Get<TeamMemberUi>()->SetConfiguration(config, slot->SiblingIndex(), animated);
    // Prepare leaves at most one of the two indices at 0 or above, so the larger one is the
    // selected place: hero -1 and weapon 3 give 3. If both are -1, nothing is selected and the
    // stats are left as they are.
    if (const int32_t position = std::max(_selectedHeroIndex, _selectedWeaponIndex); position >= 0) {
        const CharacterStats stats =
            Lineup::StatsOf(Progress(), Member(position), _activity->Inputs().ActiveQuestLineId);
        Part<TeamStats>("Selector/View/Stats/List").Refresh(stats, _activity->TeamSelectedIndex, position, animated);
    }
    UpdateTeamStats(animated);
    RefreshResources();
}

void TeamEditingViewController::OnTeamEdited() {
    _hasChangedTeam = true;
    RefreshSelectedTeam(true);
    MarkCards();
}

void TeamEditingViewController::ActiveCostumeChanged(const std::string& ownedHeroId,
                                                     const OptionalCostumeId& costumeId) {
    // A costume may change the class of a hero, so in a class quest he is checked again. HeroOf is
    // asked after ActiveHeroDefinitionId has been set, so the check sees the new costume, and a
    // hero who no longer fits leaves the team.
    const bool classQuest = _activity->Restrictions().HeroClassRequirements != nullptr;
    for (TeamDefinition& team : _editedTeams) {
        for (TeamMemberDefinition& member : team.TeamMembers) {
            if (member.OwnedHeroId != ownedHeroId) continue;
            member.ActiveHeroDefinitionId = costumeId;
            _hasChangedTeam = true;
            if (classQuest && !_activity->Restrictions().IsHeroAllowed(
                                  Progress().Config->Battle->GetHeroConfig(Lineup::HeroOf(Progress(), member).Id)))
                member.Remove();
        }
    }
    // The Refresh below already shows the change, so another one on resume is not needed.
    _activity->RefreshViewOnResume = false;
    Refresh();
}

// Closes one panel per call, the first open one in this order, and returns false when none was
// open, so the caller can tell that there was nothing to close. The team selector is closed by
// choosing the current team again with no member, which also brings the editing part back.
bool TeamEditingViewController::CloseTopPanel() {
    if (Part("WarEnemy").Active()) {
        Show("WarEnemy", false);
    } else if (Part("Teams").Active()) {
        OnTeamChosen(_activity->TeamSelectedIndex, -1, -1);
    } else if (Part("Selector").Active()) {
        HideUnitSelector();
    } else if (Part("Items").Active()) {
        HideItemsEditing();
    } else {
        return false;
    }
    ActivityManager::LetPlayerLook();  // "Fight" may lie under the cross
    return true;
}

// ---- choosing among the main teams ----

void TeamEditingViewController::OpenTeamSelector() {
    if (_preparingForBattle) return;
    TakeOverNewTeams();
    HideUnitSelector();
    Show("Editing", false);
    ActivityManager::LetPlayerLook();
    Part<TeamSelector>("Teams").Open(_editedTeams, _activity->TeamSelectedIndex, _defenseTeamIndex, *_activity);
}

void TeamEditingViewController::OnTeamChosen(int32_t teamIndex, int32_t heroIndex, int32_t weaponIndex) {
    Show("Teams", false);
    Show("Editing", true);
    ActivityManager::LetPlayerLook();
    // The team is switched before the member is handled, so that the hero and weapon indices below
    // refer to the chosen team.
    OnTeamSelected(teamIndex);
    _hasOpenedTeamSelectorForTeamEditing = heroIndex >= 0 || weaponIndex >= 0;
    if (heroIndex >= 0) OnClickHero(heroIndex);
    // An empty place has no hero to carry a weapon, so a tap on its weapon opens the choice of a
    // hero.
    if (weaponIndex >= 0) Member(weaponIndex).IsEmpty() ? OnClickHero(weaponIndex) : OnClickWeapon(weaponIndex);
}

void TeamEditingViewController::SetCurrentTeamAsDefenseTeam() {
    if (_activity->TeamSelectedIndex == _defenseTeamIndex) return Notify("raids.defenseteam.already_set");
    // The new defense team is only noted here. It reaches the progress through SaveTeams, and
    // until then HasUnsavedChanges finds it by comparing with the stored index.
    _hasChangedTeam = true;
    _defenseTeamIndex = _activity->TeamSelectedIndex;
    OnTeamSelected(_defenseTeamIndex);
}

void TeamEditingViewController::AutoSelectTeamForWar() {
    const AllianceWarPlayer* player = AllianceBattleStatus::Current().WarPlayer;
    // A copy and not a reference, since the call below changes Team() in place. It shows which
    // heroes are new, so that only these are marked in _armedByGame, and whether anything changed
    // at all, so that an identical result does not count as an edit.
    const TeamDefinition before = Team();
    const char* why =
        Lineup::AutoSelectTeamForWar(Progress(), Team(), player ? player->UsedOwnedHeroIds : OrderedSet<std::string>(),
                                     _activity->Is(TeamEditType::AllianceWarDefenseTeam));
    if (why) Notify(why);
    for (const TeamMemberDefinition& member : Team().FilledSlots()) {
        if (!before.HasHero(member.OwnedHeroId))
            _armedByGame.insert({_activity->TeamSelectedIndex, member.OwnedHeroId});
    }
    if (Team() != before) OnTeamEdited();
}

// ---- saving and leaving ----

void TeamEditingViewController::SaveEditedTeamsIfNeeded(const Action& onSuccess) {
    using enum TeamEditType;
    TakeOverNewTeams();
    // An empty hex map team ends here with a dialog, and onSuccess does not run.
    if (_activity->Is(HexMapAttackTeam) && Team().IsEmpty()) return _activity->ShowEmptyTeamDialog();
    // A legends quest team is saved even without a change, and a war defense team also when it
    // differs from the one the activity compares with. The attack team of a war is not saved at
    // all: there, as when nothing needs saving, onSuccess runs at once.
    const bool needed =
        _hasChangedTeam || _hasAutofillChangedTeam || _activity->Is(LegendsQuestBattlePreparation) ||
        (_activity->Is(AllianceWarDefenseTeam) && _activity->IsDifferentFromWarDefenseTeam(Team().TeamMembers));
    needed && !_activity->Is(AllianceWarAttackTeam) ? _activity->SaveTeams(_editedTeams, _defenseTeamIndex, onSuccess)
                                                    : onSuccess();
}

void TeamEditingViewController::ResetEditedTeams() {
    TakeStoredTeams();
    Refresh();
}

bool TeamEditingViewController::HasUnsavedChanges() const {
    if (!_hasChangedTeam || _activity->Is(TeamEditType::AllianceWarAttackTeam) || _activity->IsHexMapInspect())
        return false;
    // The flag alone does not suffice, because an edit may have been undone by hand. The copies
    // are therefore compared with the stored teams in pairs, and a different number of teams
    // counts as a change too. AreTeamsDifferent is negated since std::ranges::equal expects a test
    // for equality.
    return _defenseTeamIndex != Progress().Heroes->DefenseTeamIndex ||
           !std::ranges::equal(_editedTeams, _activity->GetTeams(), std::not_fn(Lineup::AreTeamsDifferent));
}

void TeamEditingViewController::AfterSavingOrDiscarding(const Action& action) {
    if (_preparingForBattle) return;
    HasUnsavedChanges() ? _activity->AskPermissionToSaveChanges(action) : action();
}

void TeamEditingViewController::GoBack() {
    AfterSavingOrDiscarding([this] { _activity->GoBack(); });
}

// An empty team is refused before the modes part. A war attack team is then sent directly without
// being saved, while in the other modes the battle starts from the success action of the save, so
// it does not begin with a team that was not stored when saving was needed.
void TeamEditingViewController::StartBattle() {
    if (_preparingForBattle) return;
    const bool forWar = _activity->Is(TeamEditType::AllianceWarAttackTeam);
    if (Team().IsEmpty()) return _activity->ShowEmptyTeamDialog();
    if (forWar) return _activity->SendAllianceWarAttackTeam(Team());
    SaveEditedTeamsIfNeeded([this] { _activity->StartBattle(Team()); });
}

}  // namespace morvik
