#pragma once

#include <array>
#include <set>

#include "client/runtime/task.h"
#include "screens/teams/widgets/team_widgets.h"
#include "ui/presentation/portraits/portrait_cells.h"
#include "ui/toolkit/layout/composite_view.h"

namespace morvik {

class GenericButton;
class ItemCountUi;
class TeamEditingActivity;

// Shows the team that is being chosen, and owns the copies that the player edits until they are saved.
class TeamEditingViewController : public CompositeView, public ITeamSelectorEntryActionsHandler {
public:
    using Action = std::function<void()>;

    static constexpr float UnitSelectorAnimationDuration = 0.2f, StatsHeight = 200, TopPanelHeight = 123;

    void Prepare(TeamEditingActivity& activity);
    void Refresh();  // after the player's state has changed
    void ActiveCostumeChanged(const std::string& ownedHeroId, const OptionalCostumeId& costumeId);
    bool HasValidTeam() const;  // no hero is of the prohibited element
    bool CloseTopPanel();       // false when none is open

    void SaveEditedTeamsIfNeeded(const Action& onSuccess);
    void OnTeamsSaved() { _hasChangedTeam = _hasAutofillChangedTeam = false; }
    void ResetEditedTeams();
    void GoBack();

    // team_panels.cpp
    void RefreshResources();
    void DisableBattleButton();
    void SetPreparingForBattle(bool preparing);

    // unit_selector.cpp
    void OnClickHero(int32_t position) override;
    void OnClickHeroClose(int32_t position) override;
    void OnClickWeapon(int32_t position) override;
    void OnClickWeaponClose(int32_t position) override;

    // For scripts; none for what is not there or out of sight.
    engine::Object* GetMemberPortrait(int32_t position, bool weapon);
    engine::Object* GetSelectorCell(int32_t index) const;

    // tutorial_targets.cpp; none for what is not listed or out of sight
    GenericButton& BattleButton();
    engine::Transform& ApplyChangesButton() { return Part("Editing/Bottom/Buttons/Apply").Transform(); }
    engine::Transform& AutoSelectTeamButton() { return Part("Editing/Bottom/Buttons/AutoSelect").Transform(); }
    engine::Transform& CloseBattleItemsButton() { return Part("Items/Close").Transform(); }
    engine::Transform& HideUnitSelectorButton() { return Part("Selector/Top/Hide").Transform(); }
    bool IsUnitSelectorShown() { return Part("Selector").Active(); }
    engine::Transform& EmptyItemSlot();  // the first; there must be one
    engine::Transform* TutorialItemToEquip(const std::string& itemId);
    engine::Transform* GetOwnedHeroRectTransform(const std::string& heroId, int32_t level,
                                                 int32_t ascensionLevel) const;
    engine::Transform* GetOwnedWeaponRectTransform(const std::string& weaponId) const;
    void SortHeroesForTutorial();
    void SortWeaponsForTutorial(const std::string& tutorialWeaponId);
    void SortItemsForTutorial(const std::string& itemId);
    // None of these three counts as a change of the team.
    void UnequipWeapons();
    void RemoveBattleItems();
    void RemoveItemsForSecondBattleItemsTutorial();

    void OnFrame() override;

private:
    const GameProgress& Progress() const;
    const TeamDefinition& Team() const;
    TeamDefinition& Team() { return const_cast<TeamDefinition&>(std::as_const(*this).Team()); }
    TeamMemberDefinition& Member(int32_t position) { return Team().TeamMembers.at(position); }
    bool IsEditOnly() const;
    bool IsOnlyLookedAt() const;
    bool IsEventOrQuestTeam() const;
    bool ShowTeamSelector() const;
    bool HasUnsavedChanges() const;
    bool RefusesEditing();
    void Notify(const char* key);
    void Explain(std::string path, const TextKey& title, const TextKey& text);  // when that button is tapped

    void BindControls();
    void ShowControlsOfMode();
    void TakeStoredTeams();
    void TakeOverNewTeams();
    void RearmEventTeam();
    void OnTeamSelected(int32_t teamIndex);
    void ShowTeamTitle();
    void RefreshSelectedTeam(bool animated);
    void OnTeamEdited();
    void StartBattle();
    void AutoSelectTeamForWar();
    void SetCurrentTeamAsDefenseTeam();
    void OpenTeamSelector();
    void OnTeamChosen(int32_t teamIndex, int32_t heroIndex, int32_t weaponIndex);
    void AfterSavingOrDiscarding(const Action& action);

    // unit_selector.cpp
    void SelectSlot(int32_t heroIndex, int32_t weaponIndex);
    void RefreshUnitSelector();
    void ListFirst(const std::string& configurationId);
    void ListHeroes();
    void ListWeapons();
    void MarkHero(HeroGridItemConfig& card, const std::vector<TeamDefinition>& teams);
    void MarkWeapon(WeaponsGridItemConfig& card, const std::vector<TeamDefinition>& teams);
    void MarkCards();
    void PlaceHero(const std::string& ownedHeroId, const OptionalCostumeId& costumeId);
    void ArmHeroes();
    void GiveBestWeapon(TeamMemberDefinition& member);
    void ChooseWeapon(const std::string& ownedWeaponId);
    void ArmByHand(int32_t position, const std::string& ownedWeaponId);
    void HideUnitSelector();
    void SlideUnitSelector(bool show);
    void PlaceUnitSelector(float shown);
    void ShowBottomElements();
    void ToggleStatsPanel(bool open, bool animated);

    // item_editor.cpp
    void UpdateBattleItemsUi(bool autoFill);
    void ShowItemsEditing();
    void HideItemsEditing();
    void ListItems();
    void ShowItemInEditor(SelectedBattleItemUi& slot, const std::string& itemId);
    void ChooseItem(const std::string& itemId);
    void RefreshItemAmounts();

    // team_panels.cpp
    void UpdateTeamStats(bool animateTeamPower);
    void RefreshAutowinButton();
    void SetupBattleInfoIfNeeded();
    void SetupStageProperty();
    void SetupOccasionRules();
    void ShowWarEnemyInfo();

    TeamEditingActivity* _activity = nullptr;  // outlives its view
    std::vector<TeamDefinition> _editedTeams;
    std::set<std::pair<int32_t, std::string>> _armedByGame;  // team and owned hero
    std::vector<std::string> _seenItems;                     // that the game has put into the teams, as far as they fit
    int32_t _defenseTeamIndex = 0;
    int32_t _selectedHeroIndex = -1;  // at most one of these two is a slot
    int32_t _selectedWeaponIndex = -1;
    std::string _listedFirst;  // the hero or weapon of a tutorial
    int32_t _lastTeamPower = 0;
    bool _hasChangedTeam = false;
    bool _hasAutofillChangedTeam = false;
    bool _hasOpenedTeamSelectorForTeamEditing = false;
    bool _animatingUi = false;
    std::shared_ptr<Task> _slide;  // the latest of the panel
    bool _statsEnabled = false;
    bool _preparingForBattle = false;

    std::shared_ptr<engine::Template> _heroCell, _weaponCell, _itemEntry;
    std::unique_ptr<HeroGrid> _heroGrid;
    std::unique_ptr<WeaponGrid> _weaponGrid;
    std::vector<Subscription> _sortings;

    COMPONENT(TeamEditingViewController, CompositeView)
};

}  // namespace morvik
