/*
 * Declares the team editing screen and the bundle of inputs that tells it which occasion it
 * serves. An opener fills TeamEditInputs, Prepare takes it over, and from then on the mode in it
 * steers which restrictions hold, which teams are loaded and where they are stored. The methods
 * are spread over several source files by subject but share the private fields below. The
 * restrictions, level and quest line are derived from the inputs and the rules by
 * ResolveRestrictions and should not be set elsewhere.
 */
#pragma once

#include <optional>
#include <vector>

#include "client/runtime/task.h"
#include "core/collections/indexed_dictionary.h"
#include "rules/map/level_id.h"
#include "rules/model/heroes/configuration/hero_definition.h"
#include "rules/model/teams/team_definition.h"
#include "screens/teams/lineup/team_restrictions.h"
#include "screens/teams/team_edit_type.h"
#include "ui/stack/activity.h"

namespace morvik {

class AllianceWarPlayer;
class GameProgress;
class HexMapPlayerState;
class LevelConfiguration;
class QuestLineConfiguration;
class QuestManager;
class TeamEditingViewController;
class WeaponDefinition;
struct StoryStep;
enum class OperationResult : int32_t;

// What an opener hands over.
struct TeamEditInputs {
    // Each decision about the occasion goes through this value, and fields that do not belong to
    // the mode keep their defaults.
    TeamEditType Mode = TeamEditType::OnlyEditTeam;
    // Must be set for PveBattlePreparation and the three quest modes, where ResolveRestrictions
    // throws without it.
    std::optional<LevelId> Level;
    std::string TitanId;
    // Used to find the heroes already used in a legends quest and the boost of a weapon.
    int32_t ActiveQuestLineId = -1;
    int32_t InitialTeam = -1;    // below 0: the one that was last used
    int32_t InitialMember = -1;  // opens at once: 0 to 4 a hero, 5 to 9 a weapon
    std::vector<ElementType> EventElements;
    std::string RecommendedTeamPower;

    std::shared_ptr<const AllianceWarPlayer> WarEnemy;  // none: the war's rules are only looked at
    std::function<void(const std::vector<TeamMemberDefinition>&)> OnAttackTeamSelected;

    // A copy of its own, made by the opener, so it stays valid whatever the caller does with the
    // original.
    std::shared_ptr<const HexMapPlayerState> HexMapPlayer;
    bool HexMapInspectMode = false;
    bool HexMapCampsite = false;
    IndexedDictionary<std::string, int32_t> HexMapBattleItems;
};

// Prepares every battle that needs a team, and edits every stored team. It knows what the occasion admits, saves, and
// starts the battle; the copies that are being edited belong to its view.
class TeamEditingActivity : public Activity, public ITutorialHandler {
public:
    using Action = std::function<void()>;

    std::string Name() const override { return "TeamEditing"; }
    bool IsFullScreen() const override { return true; }

    // Has to run before Enter, which reads the inputs and uses the view that is created here.
    void Prepare(TeamEditInputs inputs);
    void Enter() override;
    // Does a full refresh only if RefreshViewOnResume was set while another screen was on top.
    void Resume() override;
    void Leave() override;
    void TakeNewRules() override { ResolveRestrictions(); }  // its view is refreshed then
    bool HandleBackAction() override;
    void GoBack();
    void CheckTutorials() override;

    // ---- the occasion ----
    int32_t TeamSelectedIndex = 0;

    // The reference stays valid as long as the activity, but its content changes with the next
    // Prepare.
    const TeamEditInputs& Inputs() const { return _inputs; }
    // True if the mode is one of those given: Is(a, b) reads as mode == a || mode == b. The
    // constraint on the parameters rejects other types, so an int cannot slip in as a mode.
    bool Is(std::same_as<TeamEditType> auto... modes) const { return ((_inputs.Mode == modes) || ...); }
    const TeamRestrictions& Restrictions() const { return _restrictions; }
    // Null outside PvE and quest battles. The pointer is replaced whenever the rules are resolved
    // again, so ask for it each time instead of keeping it.
    const LevelConfiguration* Level() const { return _levelConfiguration; }
    // Set only in the quest modes, and as short-lived as the level.
    const QuestLineConfiguration* QuestLine() const { return _questLineConfiguration; }
    const GameProgress& Progress() const;
    bool IsPvpEvent() const { return Is(TeamEditType::EditPvpEventDefenseTeam, TeamEditType::EditPvpEventAttackTeam); }
    bool IsWar() const { return Is(TeamEditType::AllianceWarAttackTeam, TeamEditType::AllianceWarDefenseTeam); }
    bool IsQuest() const {
        return Is(TeamEditType::QuestBattlePreparation, TeamEditType::EventBattlePreparation,
                  TeamEditType::LegendsQuestBattlePreparation);
    }
    // The inspect flag counts only together with the hex map mode.
    bool IsHexMapInspect() const { return Is(TeamEditType::HexMapAttackTeam) && _inputs.HexMapInspectMode; }
    bool OnOnboardingTutorial() const;
    bool TutorialActive() const;
    bool IsFreeBattle() const;
    bool IsHeroAlreadyUsed(const std::string& ownedHeroId) const;
    bool HasEnergyForBattle() const;
    // An index, not an id. Prepare uses it when no team was asked for, and discarding changes
    // returns to it.
    int32_t GetLastTeamUsed() const;

    // ---- teams: team_saving.cpp ----
    bool EditsMainTeams() const { return !Is(TeamEditType::AllianceWarAttackTeam) && OwnTeamId().empty(); }
    // Gives all main teams, or a list of exactly one for an occasion with its own team. A war
    // attack also gets a list of one, holding an empty team.
    std::vector<TeamDefinition> GetTeams() const;
    // A refusal is told to the player, and `onSuccess` is not called.
    void SaveTeams(const std::vector<TeamDefinition>& teams, int32_t defenseTeamIndex, const Action& onSuccess);
    // False when the player has no war record, as there is then nothing to compare with.
    bool IsDifferentFromWarDefenseTeam(const std::vector<TeamMemberDefinition>& teamMembers) const;
    // The action runs after either answer: on saving it is handed to the view along with the save,
    // on discarding it runs once the edits are reset.
    void AskPermissionToSaveChanges(const Action& action);
    void ShowEmptyTeamDialog();

    // ---- battles: battle_start.cpp ----
    void StartBattle(const TeamDefinition& team);  // once it is saved
    void SendAllianceWarAttackTeam(const TeamDefinition& selectedTeam);
    void DisableBattleButtonIfQuestExpired();
    int32_t GetLootTicketCount() const;
    void ShowLootTicketDialog();

    // ---- cards ----
    void ShowHeroInformation(const std::string& ownedHeroId, const std::optional<std::string>& costumeId);
    void ShowWeaponInformation(const std::string& ownedWeaponId);
    void ShowHeroInformationWarEnemy(const HeroDefinition& hero);
    void ShowWeaponInformationWarEnemy(const WeaponDefinition& weapon);

private:
    // Must have run before OwnTeamId is asked, because the ids of some teams are made from the
    // requirements found here.
    void ResolveRestrictions();
    bool RefusesDefaultWeapon(const std::string& weaponId);

    std::string OwnTeamId() const;  // of the occasions with one team of their own; else empty
    // Checks and stores in one go, and returns the result of the check; nothing is stored unless
    // that is Ok.
    OperationResult Store(const std::vector<TeamDefinition>& teams, int32_t defenseTeamIndex);
    // Modes other than the war and event defence pass. When it returns false the player has
    // already been told why.
    bool MayStoreDefense(const TeamDefinition& team);
    void ExplainRefusal(OperationResult result, const TeamDefinition& team);
    void NameTeamThatIsTooDear(const std::vector<TeamDefinition>& teams);
    void NotifyNonVersionSafeHeroOrWeapon(const TeamDefinition& team);

    void StartPveBattle(const TeamDefinition& team, const Action& onStarted = {});
    void StartTitanBattle(const TeamDefinition& team);
    void StartQuestBattle(const TeamDefinition& team);
    void OpenQuestBattle(const TeamDefinition& team);
    void ShowWeaponInCooldownDialogIfNeeded(const TeamDefinition& team, const Action& startBattleAction);
    void WarmupBattleAssets(const TeamDefinition& team, Action onFinished);
    bool IsQuestLineExpired() const;

    // team_tutorials.cpp
    bool StartTutorialIfNeeded();
    void StartSimpleTutorialIfNeeded();
    void GuideHeroSwap(std::string_view stepId);
    void GuideWeapon(std::string_view stepId);
    void GuideItems(std::string_view stepId);
    void GuideWarDefense(std::string_view stepId);
    void GuideToBattle(const StoryStep& step);
    void ForceEntryAfter(float delay, std::function<engine::Transform*()> findEntry, Action onClick);
    void ExecuteWarPreparationDefense2Step();
    engine::Transform& GetSwappedHeroRect();

    TeamEditInputs _inputs;
    TeamRestrictions _restrictions;
    // The restrictions hold shared pointers of their own, but the level and the quest line are
    // plain pointers into this object.
    std::shared_ptr<const LogicConfiguration> _enteredWith;  // keeps the next two alive
    const LevelConfiguration* _levelConfiguration = nullptr;
    const QuestLineConfiguration* _questLineConfiguration = nullptr;
    engine::Handle<TeamEditingViewController> _view;
    engine::Handle<QuestManager> _questManager;
    // Filled in Enter and emptied in Leave. The callbacks capture this activity, so they must not
    // outlast its visit.
    std::vector<Subscription> _subscriptions;
    // Marks the loading tasks of the warm-up, so that Leave can stop them together.
    const TaskTag _warmUpTag{"battle_assets_warmup"};

    COMPONENT(TeamEditingActivity, Activity)
};

// Registers the components, the screen and the dialogs of team editing. The body stands with the
// openers.
void RegisterTeamTypes();

}  // namespace morvik
