/*
 * Runs the dialogs through which a player looks at an alliance and gets into it. The inspecting
 * dialog opens with a waiting view and is filled when the data arrives; from there the player
 * joins at once or sends a request with a message, depending on the alliance's type. The advert
 * shows one recommended alliance at a time and can open the inspecting dialog for it. Answers may
 * come after a dialog has closed, so the request callbacks hold an engine::Handle and test it
 * before they touch the dialog.
 */
#include "screens/social/alliance/dialogs/joining_dialogs.h"

#include <algorithm>

#include "client/alliance/alliance_manager.h"
#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/runtime/registry.h"
#include "engine/scene/template.h"
#include "rules/common/formatting_tags.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/shop/rewards/entity_values.h"
#include "rules/social/alliance/alliance_info_type.h"
#include "rules/social/alliance/war_state.h"
#include "rules/state/game_progress.h"
#include "screens/social/alliance/alliance_widgets.h"
#include "screens/social/alliance/banner/alliance_banner.h"
#include "screens/social/alliance/openers.h"
#include "screens/social/profile/openers.h"
#include "ui/presentation/tiles/grid_item.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/stack/dialogs/openers.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"
#include "ui/toolkit/widgets/entry/zor_input_field.h"

namespace morvik {

COMPONENT_FIELDS(InspectAllianceDialog) = {
    FIELD(_header),       FIELD(_membersList),      FIELD(_joinButton),       FIELD(_requestJoinButton),
    FIELD(_okButton),     FIELD(_warEnergies),      FIELD(_joinButtons),      FIELD(_loadingObjects),
    FIELD(_foundObjects), FIELD(_joiningIndicator), INJECT(_activityManager), INJECT(_allianceManager)};
COMPONENT_FIELDS(AllianceRequestJoinDialog) = {FIELD(_banner), FIELD(_allianceName), FIELD(_message)};
COMPONENT_FIELDS(JoinAllianceAdvertDialog) = {FIELD(_allianceViewButton),
                                              FIELD(_rewardsInfoButton),
                                              FIELD(_joinAllianceButton),
                                              FIELD(_findNewAllianceButton),
                                              FIELD(_allianceInfoContainer),
                                              FIELD(_fetchingAllianceIndicator),
                                              FIELD(_joiningAllianceIndicator),
                                              FIELD(_rewardsParent),
                                              FIELD(_banner),
                                              FIELD(_allianceName),
                                              FIELD(_description),
                                              INJECT(_activityManager),
                                              INJECT(_allianceManager)};

namespace {

// Negative season trophies count as 0, so a requirement of 0 is met by any player: max(0, -5) >= 0
// holds.
bool HasTrophiesToJoin(ActivityManager& screens, const AllianceData& alliance) {
    return std::max(0, screens.ProgressManager().CurrentProgress().SeasonTrophies()) >= alliance.TrophyRequirement;
}

// The dialog closes when it has worked. `onFailed` is called only while the dialog is still there.
void JoinFromDialog(AbstractDialog& dialog, ActivityManager& screens, AllianceManager& alliances,
                    const AllianceData& alliance, std::function<void()> onFailed) {
    // The news of joining is shown even if the dialog is gone by now, as the player has joined all
    // the same. Markup in the alliance's name is disabled, so that it can't style the message.
    const auto joined = [shown = engine::Handle(dialog), &screens](const AllianceData& own) {
        if (shown) shown->Close();
        ShowAllianceInfoDialog(screens, AllianceInfoType::Joined, {L(DisableMarkup(own.Name))});
    };
    alliances.JoinAlliance(alliance, joined,
                           [shown = engine::Handle(dialog), &screens, onFailed](const std::string& error) {
                               if (shown) onFailed();
                               ShowAllianceSimpleDialog(screens, Language::GetAllianceErrorKey(error));
                           });
}

}  // namespace

// ---- inspecting ----

void ShowInspectAllianceDialog(ActivityManager& screens, int32_t allianceId, bool showWarEnergies, bool isAlly) {
    const engine::Handle dialog(screens.MakeDialog<InspectAllianceDialog>());
    // The dialog is up with its loading view before the request is sent, so the player needn't
    // wait for the answer to see something.
    dialog->ShowSearchingPlayerView(true);
    screens.ShowDialogWithoutButtons("alliance.info.title", *dialog, DialogType::Normal);
    const auto openMember = [&screens](const AllianceMember& member) {
        StartPlayerInfoActivity(screens, member.Id, false, {}, true, false);
    };
    const auto found = [=](const AllianceData& alliance, const std::vector<AllianceMember>& members) {
        if (dialog) dialog->ConfigureContent(alliance, members, openMember, showWarEnergies, isAlly);
    };
    Registry::GetOnlyIfNoOtherWay<AllianceManager>().GetAllianceDataAndMembers(
        allianceId, found, [&screens, dialog](const std::string& error) {
            if (!dialog) return;
            dialog->Close();
            screens.ShowAllianceLightweightError(error);
        });
}

// The player's alliance can change while the dialog is open or covered, so the buttons are chosen
// on each enabling and again when a different alliance is announced.
void InspectAllianceDialog::OnEnabled() {
    ConfigureJoinButtons();
    _allianceChanges = _allianceManager->OnCurrentAllianceChange.Subscribe([this](bool isDifferent) {
        if (isDifferent) ConfigureJoinButtons();
    });
}

void InspectAllianceDialog::ShowSearchingPlayerView(bool show) {
    _loadingObjects->SetActive(show);
    _foundObjects->SetActive(!show);
}

void InspectAllianceDialog::ConfigureContent(const AllianceData& alliance, const std::vector<AllianceMember>& members,
                                             std::function<void(const AllianceMember&)> onClickMember,
                                             bool showWarEnergies, bool isAlly) {
    ShowSearchingPlayerView(false);
    _warEnergies->Owner().SetActive(false);
    // WarCreated has to be asked first, because ShowWarEnergies dereferences WarState.
    if (showWarEnergies && _allianceManager->WarCreated()) ShowWarEnergies(isAlly);
    _joinButton->OnClick = [this] { Join(); };
    _requestJoinButton->OnClick = [this] { RequestJoin(); };
    _okButton->OnClick = [this] { Close(); };
    ShowAlliance(alliance);
    _membersList->Populate(members, std::move(onClickMember), false);
}

// Serves the first answer and also LookAgain, so it sets the joining state and the buttons anew.
// `_alliance` has to be stored before Obstacle is called, which reads the trophy requirement and
// the member count from it.
void InspectAllianceDialog::ShowAlliance(const AllianceData& alliance) {
    _alliance = alliance;
    _header->Show(alliance);
    ShowJoining(false);
    // An alliance that is neither Open nor InviteOnly gets neither button.
    _joinButton->Owner().SetActive(alliance.Type == AllianceType::Open);
    _requestJoinButton->Owner().SetActive(alliance.Type == AllianceType::InviteOnly);
    for (const auto& button : {_joinButton, _requestJoinButton}) button->SetActive(!Obstacle());
    ConfigureJoinButtons();
}

// Whoever is refused finds here why: it has just got full, or is joined in another way.
void InspectAllianceDialog::LookAgain() {
    // The members in the answer are ignored, so their list stays as it was.
    const auto found = [shown = engine::Handle(*this)](const AllianceData& alliance, const auto&) {
        if (shown) shown->ShowAlliance(alliance);
    };
    // A failure is passed over in silence, as the player is already being told of the refusal that
    // led here.
    _allianceManager->GetAllianceDataAndMembers(_alliance.Id, found, [](const std::string&) {});
}

// Sums what the players of one side have left, taking a negative rest as 0: 3, -1 and 2 give 5.
// Before the war has started the total is shown as 0, whatever the players hold.
void InspectAllianceDialog::ShowWarEnergies(bool isAlly) {
    const AllianceWarClientState& war = *_allianceManager->WarState;
    int32_t total = 0;
    for (const auto& player : (isAlly ? war.Allies() : war.Enemies()).Values())
        total += std::max(0, player->WarEnergyLeft);
    _warEnergies->Owner().SetActive(true);
    _warEnergies->SetKey("alliance.war.total_energy", war.Started ? total : 0);
}

// The two are opposites: whoever is in an alliance gets the OK button, anyone else the join
// buttons. Which join button fits the alliance's type is settled in ShowAlliance.
void InspectAllianceDialog::ConfigureJoinButtons() {
    _joinButtons->SetActive(!_allianceManager->AllianceJoined());
    _okButton->Owner().SetActive(_allianceManager->AllianceJoined());
}

void InspectAllianceDialog::ShowJoining(bool joining) {
    _joiningIndicator->SetActive(joining);
    _joinButton->SetContents(joining ? std::vector<ButtonContent>() : std::vector<ButtonContent>{"alliance.join"});
}

// Gives the first reason that keeps the player out, or nothing. The order counts: a player below
// the required level hears of that before trophies or a full alliance. With MaxMembers at 50, an
// alliance of 50 is full and one of 49 isn't.
std::optional<TextKey> InspectAllianceDialog::Obstacle() const {
    const AllianceConfiguration& rules = _allianceManager->Config();
    if (!_allianceManager->FeatureAvailable())
        return TextKey("alliance.info.level_requirement", rules.PlayerLevelRequirement);
    if (!HasTrophiesToJoin(*_activityManager, _alliance)) return "alliance.error.not_enough_trophies";
    if (_alliance.MembersCount >= rules.MaxMembers) return "alliance.error.full";
    return std::nullopt;
}

// Checks against the alliance as it was last fetched, so the request can still be refused; then
// LookAgain fetches the present state.
void InspectAllianceDialog::Join() {
    if (const auto obstacle = Obstacle()) return ShowAllianceSimpleDialog(*_activityManager, *obstacle);
    _joinButton->SetInteractable(false);
    ShowJoining(true);
    // Capturing `this` is enough here, as JoinFromDialog calls this only while the dialog exists.
    JoinFromDialog(*this, *_activityManager, *_allianceManager, _alliance, [this] {
        ShowJoining(false);
        ConfigureJoinButtons();
        LookAgain();
    });
}

void InspectAllianceDialog::RequestJoin() {
    if (const auto obstacle = Obstacle()) return ShowAllianceSimpleDialog(*_activityManager, *obstacle);
    // The callback holds copies of the handles and the id, because the message may be sent after
    // the inspecting dialog has gone. A request that succeeds leaves that dialog as it is; a
    // refused one makes it look again.
    ShowAllianceRequestJoinDialog(
        *_activityManager, _alliance,
        [shown = engine::Handle(*this), screens = _activityManager, alliances = _allianceManager,
         allianceId = _alliance.Id](const std::string& message) {
            alliances->RequestJoinAlliance(
                allianceId, message, [screens] { screens->ShowLightweightNotification("alliance.requestjoin.sent"); },
                [shown, screens](const std::string& error) {
                    screens->ShowAllianceLightweightError(error);
                    if (shown) shown->LookAgain();
                });
        });
}

// ---- asking to join ----

void ShowAllianceRequestJoinDialog(ActivityManager& screens, const AllianceData& alliance,
                                   std::function<void(const std::string&)> onSendRequest) {
    AllianceRequestJoinDialog& dialog = screens.MakeDialog<AllianceRequestJoinDialog>();
    dialog.ConfigureContent(alliance);
    // The message is read while the dialog still exists and travels by value into the callback
    // given to Close, which sends it.
    const auto send = [&dialog, onSendRequest] {
        dialog.Close([onSendRequest, message = dialog.RequestMessage()] { onSendRequest(message); });
    };
    screens.ShowDialog("alliance.requestjoin.title", dialog, DialogType::Normal,
                       {{"common.cancel", {}, ButtonStyle::Darkened}, {"common.send", send}});
}

void AllianceRequestJoinDialog::ConfigureContent(const AllianceData& alliance) {
    _banner->Initialize(alliance);
    _allianceName->SetText(DisableMarkup(alliance.Name));
}

// Whoever types nothing sends the placeholder text.
std::string AllianceRequestJoinDialog::RequestMessage() const {
    return _message->Text().empty() ? _message->PlaceholderText() : _message->Text();
}

// ---- the advert ----

namespace {

// Gold has a fixed key, while other things are named by their id. Only heroes and weapons get
// their rarity along with the name.
TextKey JoinRewardName(const EntityIdWithAmount& reward, const LogicConfiguration& config) {
    const std::string id = reward.Id.value_or("");
    if (reward.Type == EntityType::Gold) return "resources.name.gold";
    if (reward.Type != EntityType::Hero && reward.Type != EntityType::Weapon) return Language::GetItemNameKey(id);
    const std::string name =
        reward.Type == EntityType::Hero ? Language::GetHeroNameKey(id) : Language::GetWeaponNameKey(id);
    return TextKey::Format("common.rarity_and_name", Language::GetRarityName(GetRarity(reward, config)), name);
}

}  // namespace

// Returns the dialog because it opens without alliances: until the caller hands some over with
// UpdateAlliances, it shows the fetching indicator.
JoinAllianceAdvertDialog& ShowJoinAllianceAdvertDialog(ActivityManager& screens) {
    JoinAllianceAdvertDialog& dialog = screens.MakeDialog<JoinAllianceAdvertDialog>();
    dialog.Configure();
    screens.ShowDialogWithoutButtons("join_alliance_dialog.title", dialog, DialogType::Normal);
    return dialog;
}

// To be run once per dialog, as ShowRewards adds its tiles to the parent without removing earlier
// ones.
void JoinAllianceAdvertDialog::Configure() {
    _findNewAllianceButton->OnClick = [this] {
        Close([screens = _activityManager] { screens->StartAllianceActivity(TabType::AllianceMembers); });
    };
    ShowRewards();
    UpdateAlliance();
}

// Each reward appears as a tile in the dialog and as a line of amount and name in the box behind
// the info button. That text is put together once, here, and copied into the click action.
void JoinAllianceAdvertDialog::ShowRewards() {
    std::vector<TextKey> lines;
    for (const EntityIdWithAmount& reward : _allianceManager->Config().JoinAllianceRewards) {
        UiStyles::Instance().GridItem->Instantiate<GridItem>(_rewardsParent.Get()).Init(reward);
        const TextKey name = JoinRewardName(reward, *_activityManager->ProgressManager().CurrentProgress().Config);
        lines.push_back(
            TextKey::Format(Language::BulletPoint, TextKey::Format(Language::CombinedTexts, reward.Amount, name)));
    }
    const TextKey message = TextKey::Paragraphs({"dialog.alliance_join.info.message", TextKey::Lines(lines)});
    _rewardsInfoButton->OnClick = [this, message] {
        _activityManager->ShowInformationBox("battleresults.victory.youwon", message, _rewardsInfoButton->Transform());
    };
}

void JoinAllianceAdvertDialog::UpdateAlliances(std::vector<AllianceData> alliances) {
    UpdateRecommendedAlliancesList(std::move(alliances));
    UpdateAlliance();
}

// Leaves the display alone and only sets the new list to its start; UpdateAlliances also shows the
// first entry.
void JoinAllianceAdvertDialog::UpdateRecommendedAlliancesList(std::vector<AllianceData> alliances) {
    _recommendedAlliances = std::move(alliances);
    _currentAllianceIndex = 0;
}

// Hands out the alliances in turn. Before a list has been given it just returns null; at the end
// of a list it also starts a fetch, so with three entries the fourth call does. The pointer leads
// into `_recommendedAlliances` and is good only until that list is replaced.
const AllianceData* JoinAllianceAdvertDialog::NextAlliance() {
    if (!_recommendedAlliances) return nullptr;
    if (_currentAllianceIndex < _recommendedAlliances->size())
        return &(*_recommendedAlliances)[_currentAllianceIndex++];
    StartRoutine(FetchAlliancesWithDelay());
    return nullptr;
}

// More than a refresh: each call moves on to the next alliance. If there is none yet, the alliance
// and its join button give way to the fetching indicator.
void JoinAllianceAdvertDialog::UpdateAlliance() {
    const AllianceData* next = NextAlliance();
    _allianceInfoContainer->SetActive(next);
    _joinAllianceButton->Owner().SetActive(next);
    _findNewAllianceButton->SetInteractable(next);
    _fetchingAllianceIndicator->SetActive(!next);
    if (!next) return;
    _banner->Initialize(*next);
    _allianceName->SetText(DisableMarkup(next->Name));
    ShowAllianceDescription(*_description, *next);
    // The click actions copy the id and the alliance, as the list that `next` points into can be
    // replaced before a tap.
    _allianceViewButton->OnClick = [this, allianceId = next->Id] {
        ShowInspectAllianceDialog(*_activityManager, allianceId);
    };
    _joinAllianceButton->SetContents({"alliance.join"});
    _joinAllianceButton->SetInteractable(HasTrophiesToJoin(*_activityManager, *next) &&
                                         next->MembersCount < _allianceManager->Config().MaxMembers);
    _joinAllianceButton->OnClick = [this, alliance = *next] { Join(alliance); };
}

// Waits for both the 0.7 seconds and the answer. The pause keeps the indicator from merely
// flashing up and, when answers stay empty and there is no older list, spaces out the repeated
// requests.
Routine JoinAllianceAdvertDialog::FetchAlliancesWithDelay() {
    _requestAnswered = false;
    const auto answered = [self = engine::Handle(*this)](const std::vector<AllianceData>& alliances) {
        if (!self) return;
        // An empty answer, which is also what an error is turned into, keeps the old list. As the
        // index goes back to 0, a list of three then starts again with its first alliance.
        if (!alliances.empty()) self->_recommendedAlliances = alliances;
        self->_currentAllianceIndex = 0;
        self->_requestAnswered = true;
    };
    _allianceManager->FetchRecommendedAlliancesForAdvert(answered, [answered](const std::string&) { answered({}); });
    co_yield WaitForScaledSeconds{0.7f};
    while (!_requestAnswered) co_yield NextFrame{};
    UpdateAlliance();
}

void JoinAllianceAdvertDialog::Join(const AllianceData& alliance) {
    // The indicator doubles as the mark that a join is under way, so a second tap does nothing.
    if (_joiningAllianceIndicator->Active()) return;
    _joiningAllianceIndicator->SetActive(true);
    _joinAllianceButton->SetContents({});
    _findNewAllianceButton->SetInteractable(false);
    // The name is copied into the callback, which runs after this call and can't count on
    // `alliance` still being there.
    JoinFromDialog(*this, *_activityManager, *_allianceManager, alliance, [this, name = DisableMarkup(alliance.Name)] {
        _joiningAllianceIndicator->SetActive(false);
        _joinAllianceButton->SetContents({TextKey("join_alliance_dialog.button.join", name)});
        _findNewAllianceButton->SetInteractable(true);
    });
}

// In the next frame, which is outside the move that has uncovered it.
void JoinAllianceAdvertDialog::Resume() {
    // The player may have joined through the inspecting dialog opened from here, and then the
    // advert has nothing left to offer.
    if (!_allianceManager->AllianceJoined()) return;
    BehaviourExtension::ExecuteDelayedAction(*_activityManager, [self = engine::Handle(*this)] {
        if (self) self->Close();
    });
}

}  // namespace morvik
