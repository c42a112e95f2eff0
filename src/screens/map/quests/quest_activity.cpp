/*
 * Runs the quest map: opens a quest line, plays its stories, sends the player to battle, and pays
 * out rewards and chests. _activeQuestLineId decides what is shown: NoLine means the map, another
 * value the levels of that line, and both the overlay and the back action follow it. Opening goes
 * from the slot through the level check, the start story and StartQuestLine to ShowStartedLine.
 * Ending begins in Enter and Resume, where EndCompletedLines plays the pending end stories one
 * after another and then collects rewards. After a story the line is looked up again by its id,
 * since it may have vanished meanwhile.
 */
#include "screens/map/quests/quest_activity.h"

#include <cstdio>
#include <numeric>

#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/quests/quest_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/runtime/task.h"
#include "client/services/analytics/analytics_manager.h"
#include "client/services/debug_manager.h"
#include "client/services/feature_status.h"
#include "core/support/logging.h"
#include "engine/assets/assets.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/events/events_state.h"
#include "rules/map/quests/quest_operations.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/missions/active_mission_state.h"
#include "rules/missions/mission_operations.h"
#include "rules/missions/missions_state.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/level/progression_state.h"
#include "rules/shop/loot/loot_configuration.h"
#include "rules/state/game_progress.h"
#include "screens/events/openers.h"
#include "screens/events/parts/event_widgets.h"
#include "screens/hud/overlay_controller.h"
#include "screens/map/openers.h"
#include "screens/map/quests/event_quest_level.h"
#include "screens/map/quests/event_quest_level_info_dialog.h"
#include "screens/map/quests/quest_mission_progress_bar.h"
#include "screens/map/quests/quest_slot.h"
#include "screens/map/quests/quest_view_controller.h"
#include "screens/map/quests/quests_client_configuration.h"
#include "screens/teams/openers.h"
#include "screens/teams/team_edit_type.h"
#include "ui/presentation/rewards/collect_bundle_items_dialog.h"
#include "ui/presentation/rewards/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/openers.h"
#include "ui/stack/screen_table.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(QuestActivity) = {INJECT(_questManager)};

const GameProgress& QuestActivity::CurrentProgress() const {
    return _activityManager->ProgressManager().CurrentProgress();
}

// Loads the file on first use and keeps it in the member, so later calls cost no load and the
// returned reference holds as long as this screen does.
const QuestsClientConfiguration& QuestActivity::ClientConfiguration() {
    if (!_clientConfiguration)
        _clientConfiguration = engine::Assets::Load<QuestsClientConfiguration>("Configuration/QuestsConfig");
    return Present(_clientConfiguration);
}

bool QuestActivity::AllianceJoined() const { return FeatureStatus::Alliance().Joined(); }

int64_t QuestActivity::GetNextEventCountdownTime() const { return _questManager->NextQuestEventCountdown(); }

// ---- moves ----

void QuestActivity::Enter() {
    InstantiateView(_view);
    // RefreshQuests hands its work to the view, so the view must be instantiated and prepared
    // before it is called and before a handler below can run.
    _view->Prepare(*this, *_questManager);
    RefreshQuests(false);  // an event may have begun while the base lay open
    // Emptied before it is filled, so the list holds one set of subscriptions even if Enter runs
    // twice without a Leave between.
    _whileEntered.clear();
    _whileEntered.push_back(_questManager->QuestsUpdated.Subscribe([this] { RefreshQuests(false); }));
    _whileEntered.push_back(Manager().ProgressManager().OnQuestlineRewardsReceived.Subscribe(
        [this](const auto& event) { OnQuestlineRewardsReceived(event); }));
    _questManager->MarkActiveQuestsAsSeen();
    Activity::Enter();
    // Runs after Enter has returned. EndCompletedLines checks Status for itself at that moment, so
    // a screen that is no longer active by then plays no story and collects nothing.
    BehaviourExtension::ExecuteDelayedAction(*this, [this] { EndCompletedLines(); });
}

// A popup may have covered the screen before the rewards were collected.
void QuestActivity::Resume() {
    RefreshQuests(true);
    BehaviourExtension::ExecuteDelayedAction(*this, [this] { EndCompletedLines(); });
}

// Drops the subscriptions made by Enter, whose handlers refresh the view and open dialogs on
// behalf of an entered screen.
void QuestActivity::Leave() {
    _whileEntered.clear();
    Activity::Leave();
}

// Goes back one step at a time: from an open line to the map, and from the map to the base. Both
// count as handled, hence the fixed result.
bool QuestActivity::HandleBackAction() {
    if (_activeQuestLineId == NoLine) {
        Manager().OverlayController().SwitchToBaseWithAnimation(false);
    } else {
        CloseQuestLine(true);
    }
    return true;
}

// Reads the layout from _activeQuestLineId, so a caller that opens or closes a line must set that
// member first. The callback given to the overlay closes the line just as the back action does.
void QuestActivity::UpdateOverlay(bool animateProvinceUi) {
    using enum morvik::OverlayLayoutMode;
    Manager().OverlayController().SetLayout(
        _activeQuestLineId == NoLine ? QuestsMap : QuestsProvince, [this] { CloseQuestLine(true); }, animateProvinceUi,
        true);
}

void QuestActivity::RefreshQuests(bool isResume) {
    GameProgressManager& progress = Manager().ProgressManager();
    if (!progress.HasValidGameProgress()) return;
    // Comes before the view is refreshed, so that challenge events started here are already in the
    // progress that the view reads. While progress can't be modified, the view is still refreshed,
    // only without starting them.
    if (progress.CanModifyProgress()) progress.StartChallengeEventsIfNeeded(AllianceJoined());
    _view->RefreshQuests(isResume);
}

// ---- opening and closing a line ----

void QuestActivity::OpenQuestLineFromSlot(int32_t activeQuestLineId) {
    // Turned away before the configuration is read, because the next statement dereferences it
    // without a check. The refresh brings the map up to date instead.
    if (_questManager->IsQuestlineExpired(activeQuestLineId)) return RefreshQuests(false);
    // The first quest's requirement gates the whole line: with 12 there, a player at level 12 gets
    // in, while one at level 11 sees a dialog that names 12.
    const int32_t requirement =
        _questManager->GetActiveQuestLineConfiguration(activeQuestLineId)->Quests.at(0).XpLevelRequirement;
    if (CurrentProgress().Progression->XpLevel >= requirement) return OpenQuestLine(activeQuestLineId);
    Manager().ShowSimpleDialog("QuestLineLocked", "quests.title",
                               TextKey("quests.level_requirement.stage", requirement));
}

// Does not check the player's level; that is left to OpenQuestLineFromSlot. The zoom is animated
// only when the start story was not due: a first opening passes true for storyShown and so false
// for animate.
void QuestActivity::OpenQuestLine(int32_t activeQuestLineId) {
    ShowStartStoryIfNeeded(activeQuestLineId, [this, activeQuestLineId](bool storyShown) {
        ShowStartedLine(activeQuestLineId, !storyShown);
    });
}

// Expects the line to have been started. A line played on the quest screen opens here, one of
// another ongoing event moves on to that event's screen, and if the event ended during the story
// the player lands on the quest map.
void QuestActivity::ShowStartedLine(int32_t activeQuestLineId, bool animate) {
    const std::string eventId = CurrentProgress().Quests->GetEventOrigin(activeQuestLineId).value_or("");
    const EventType type = _questManager->EventsConfig().GetEventType(eventId);
    if (IsPlayedOnQuestScreen(type)) {
        // Set before the view and the overlay are told, as UpdateOverlay chooses its layout from
        // it.
        _activeQuestLineId = activeQuestLineId;
        _view->OpenActiveQuestLine(animate);
        UpdateOverlay(animate);
    } else if (CurrentProgress().Events->GetOngoingEvent(type)) {
        StartEventActivity(Manager(), eventId, QuestLineDifficulty::None);
    } else {
        Logging::LogInfo("Event " + NameOf(type) + " disappeared while showing story");
        StartQuestActivity(Manager());
    }
}

void QuestActivity::CloseQuestLine(bool animateZoom) {
    // Cleared first, so that UpdateOverlay below picks the layout of the map and not that of the
    // line being closed.
    _activeQuestLineId = NoLine;
    _view->ShowMap(animateZoom);
    if (Status == ActivityStatus::Active) UpdateOverlay(animateZoom);  // a line may expire under another screen
}

// With no steps, or with stories skipped, onFinished runs before this method returns. Callers must
// therefore have their state in order before calling, and can't rely on a pause.
void QuestActivity::PlayStory(const std::vector<StoryStep>& steps, std::function<void()> onFinished) {
    if (steps.empty() || DebugManager::SkipStories) return onFinished();
    AdvanceStorySequence(Manager(), {steps.begin(), steps.end()}, std::move(onFinished));
}

// Passes false to onFinished when the line already had progress, and true after the path through
// PlayStory, even if that had no steps to show. It is not called at all when the line has no
// configuration or is gone once the story ends.
void QuestActivity::ShowStartStoryIfNeeded(int32_t activeQuestLineId, std::function<void(bool)> onFinished) {
    const QuestLineConfiguration* config = _questManager->GetActiveQuestLineConfiguration(activeQuestLineId);
    if (!config) return;
    if (CurrentProgress().Quests->HasProgress(activeQuestLineId)) {
        // Needed even though this line has progress: its event may have gained further lines
        // since, and StartQuestLine starts just those that are missing.
        StartQuestLine(activeQuestLineId);
        return onFinished(false);
    }
    const QuestlineClientData& data = ClientConfiguration().GetQuestLineClientData(*config);
    PlayStory(data.StartStory, [this, activeQuestLineId, onFinished = std::move(onFinished)] {
        // The line may have run out while the story played, and StartQuestLine dereferences it
        // without a check, so it is looked up once more.
        if (!_questManager->GetActiveQuestLine(activeQuestLineId)) return StartQuestActivity(Manager());
        StartQuestLine(activeQuestLineId);
        // The story may have left another screen in front. Switching back to this one comes first,
        // and opening the line is handed over as what concludes the switch.
        StartQuestActivity(Manager(), [onFinished] { onFinished(true); });
    });
}

// All lines of an event start together, and those that new rules add to it at the next look.
void QuestActivity::StartQuestLine(int32_t activeQuestLineId) {
    // The line must still be active, since neither lookup is checked here. An event line brings in
    // the active lines with the same EventOrigin; another line stands alone.
    const ActiveQuestLine& line = *_questManager->GetActiveQuestLine(activeQuestLineId);
    const QuestLineConfiguration& config = *_questManager->GetQuestLineConfiguration(line.QuestLineId);
    std::vector<ActiveQuestLineInfo> infos =
        config.EventQuestLine() ? GetAllEventQuestLines(config.EventOrigin)
                                : std::vector<ActiveQuestLineInfo>{{line.Id, config.Id, line.ExpirationTime}};
    std::erase_if(infos, [&](const auto& info) { return CurrentProgress().Quests->HasProgress(info.Id); });
    if (infos.empty()) return;
    Manager().ProgressManager().StartQuestLine(infos);
    // Sent once for each call that starts something, with the difficulty of the line that was
    // opened, however many lines of the event start with it.
    AnalyticsManager::TrackStartEventQuestLine(config.Difficulty);
}

std::vector<ActiveQuestLineInfo> QuestActivity::GetAllEventQuestLines(const std::string& eventId) const {
    std::vector<ActiveQuestLineInfo> infos;
    for (const ActiveQuestLine& line : _questManager->GetActiveQuestLines()) {
        const QuestLineConfiguration& config = *_questManager->GetQuestLineConfiguration(line.QuestLineId);
        if (config.EventOrigin == eventId) infos.push_back({line.Id, config.Id, line.ExpirationTime});
    }
    return infos;
}

// ---- battles ----

void QuestActivity::StartQuest(int32_t index) {
    // The line may expire while its levels are on screen, so this is asked at the press and not
    // only when the line is opened.
    if (_questManager->IsQuestlineExpired(_activeQuestLineId)) {
        Logging::LogInfo("Quest line no longer exists, returning to quest map!");
        return CloseQuestLine(true);
    }
    const QuestLineConfiguration& line = *_questManager->GetActiveQuestLineConfiguration(_activeQuestLineId);
    // The index is the zero-based place in the line's Quests; at() throws if it lies outside.
    const QuestConfiguration& quest = line.Quests.at(index);
    if (line.IsLegendsQuest()) {
        StartTeamEditingForLegendsQuestActivity(Manager(), quest.Level.Id, _activeQuestLineId,
                                                quest.GetRecommendedTeamPower(_activeQuestLineId, index, line));
    } else {
        StartTeamEditingForQuestActivity(Manager(), quest.Level.Id, _activeQuestLineId,
                                         TeamEditType::QuestBattlePreparation);
    }
}

// Does nothing for a line whose event is not seasonal, so the caller stays where it is. The
// difficulty tells the event's screen which of its lines to return to.
void QuestActivity::GoBackToEvent(const QuestLineConfiguration& questLineConfig) {
    if (_questManager->EventsConfig().IsSeasonalEvent(questLineConfig.EventOrigin))
        StartEventActivity(Manager(), questLineConfig.EventOrigin, questLineConfig.Difficulty);
}

// ---- the end of a line ----

// The other lines of events end on the event's own screen, as long as it shows them.
bool QuestActivity::IsEndedHere(const QuestLineProgress& progress, const QuestLineConfiguration& line) const {
    // The moment of expiry itself counts as over: with an ExpirationTime of 1000, the line has
    // ended at server time 1000. Before that, the type of the event decides.
    return progress.ExpirationTime <= GameTime::ServerTimeSeconds() ||
           IsPlayedOnQuestScreen(_questManager->EventsConfig().GetEventType(line.EventOrigin));
}

// At every look at this screen, whatever became of the results of the last battle: first the stories, then the rewards.
void QuestActivity::EndCompletedLines() {
    // Called again after a delay or a story, so both conditions may have changed since it was
    // requested. Giving up loses nothing, because the next Enter or Resume asks again.
    if (Status != ActivityStatus::Active || !Manager().ProgressManager().CanModifyProgress()) return;
    // Finds the first completed line whose end story is still due and returns with it. With two
    // such lines of separate runs, the first pass plays one, the second pass the other, and the
    // third finds none and goes on to the rewards.
    for (const auto& progress : CurrentProgress().Quests->QuestProgresses.Values()) {
        const QuestLineConfiguration* line = CurrentProgress().Config->Quests->LineOf(*progress);
        if (!line || progress->EndStoryShown || !progress->IsCompleted(*line) || !IsEndedHere(*progress, *line))
            continue;
        // The callback keeps the id and not the progress, which may be gone by the time the story
        // ends.
        return PlayStory(ClientConfiguration().GetQuestLineClientData(*line).EndStory,
                         [this, id = progress->ActiveQuestLineId] {
                             ConcludeQuestLine(id);
                             // Moves on to the next line if this screen is still in front.
                             // Otherwise it switches back here, and the look for completed lines
                             // starts afresh from there. The line must be concluded first, or the
                             // next pass would find it again.
                             Status == ActivityStatus::Active ? EndCompletedLines() : StartQuestActivity(Manager());
                         });
    }
    CollectQuestLineRewardsIfNeeded();
}

// The lines of an event share one story.
void QuestActivity::ConcludeQuestLine(int32_t activeQuestLineId) {
    const QuestsState& quests = *CurrentProgress().Quests;
    // The progress may have disappeared during the story. The lines of the same run are concluded
    // together, so their shared story isn't due again for each of them.
    if (quests.HasProgress(activeQuestLineId))
        Manager().ProgressManager().ConcludeQuestLine(quests.GetLinesOfSameRun(activeQuestLineId));
}

void QuestActivity::CollectQuestLineRewardsIfNeeded() {
    const QuestsState& quests = *CurrentProgress().Quests;
    bool anyPaid = false;
    // The ids are taken into a list first, because collecting acts on the same progresses that the
    // loop would otherwise be walking through.
    for (const int32_t id : quests.QuestProgresses.Keys().ToList()) {
        if (!quests.CanCollectQuestLineRewards(id)) continue;
        Manager().ProgressManager().CollectQuestLineRewards(id);
        anyPaid = true;
    }
    if (anyPaid) return;  // the rest comes when these have been seen
    // Nobody can open the chests of a line that is gone, nor those that it no longer shows. They wait for the server
    // one by one.
    for (const auto& progress : quests.QuestProgresses.Values()) {
        const QuestLineConfiguration* line = CurrentProgress().Config->Quests->LineOf(*progress);
        if (!line) continue;
        const auto shown = static_cast<int32_t>(line->ProgressChests.size());
        const bool isOver = progress->ExpirationTime <= GameTime::ServerTimeSeconds();
        // Starts at 0 for a line that is over, and otherwise just past the chests it shows. With 3
        // shown and 5 earned, a running line tries chests 3 and 4, and an expired one 0 to 4. With
        // 3 shown and 2 earned, a running line tries none, as the player can still open those by
        // hand.
        for (int32_t i = isOver ? 0 : shown; i < std::max(shown, progress->EarnedProgressChests); i++) {
            // Returns after one chest. The next waits for another call of EndCompletedLines, such
            // as the one Resume makes.
            if (quests.CanCollectQuestLineProgressChest(progress->ActiveQuestLineId, i))
                return OpenProgressChest(progress->ActiveQuestLineId, i);
        }
    }
}

// The items come with the event, so this dialog opens with its contents, unlike the chest and
// mission dialogs, which are filled later through RevealRewards.
void QuestActivity::OnQuestlineRewardsReceived(const QuestLineCompletionRewardsReceived& event) {
    const bool mercenary = event.QuestDifficulty == QuestLineDifficulty::EventMercenary;
    ShowCollectBundleItemsDialog(Manager(),
                                 mercenary ? "events.rewards_mercenary.completed" : "events.rewards.completed",
                                 event.ItemsReceived, {}, "common.rewardgiven", true, CollectItemsDialogStyle::Events);
}

// ---- the chests on the way ----

bool QuestActivity::ShowProgressChest(ChestButton& chest, const QuestLineProgress& progress, int32_t chestIndex) {
    const int32_t lineId = progress.ActiveQuestLineId;
    const bool collected = progress.IsProgressChestCollected(chestIndex);
    const bool canCollect = CurrentProgress().Quests->CanCollectQuestLineProgressChest(lineId, chestIndex);
    // The callback holds the chest by reference, so the button must outlive it, but takes the ids
    // by value. It doesn't keep canCollect, since the state is asked for again at the click.
    chest.Init(CommonIcons::GetIcon(IconType::MasterworkChest), canCollect, collected,
               [this, lineId, chestIndex, &chest] { OnProgressChestClicked(lineId, chestIndex, chest); });
    return canCollect;
}

// Decides from the progress at the time of the click, not from what the button shows. A chest that
// can't be opened explains itself in a box beside it: already collected, or not yet unlocked.
void QuestActivity::OnProgressChestClicked(int32_t activeQuestLineId, int32_t chestIndex, ChestButton& chest) {
    const QuestsState& quests = *CurrentProgress().Quests;
    const QuestLineProgress* progress = quests.GetProgress(activeQuestLineId);
    if (!progress) return;
    if (quests.CanCollectQuestLineProgressChest(activeQuestLineId, chestIndex)) {
        // Must come before MarkAsCollected; otherwise a click during the wait would leave the
        // chest looking collected although nothing had been requested.
        if (Manager().ProgressManager().MustWait()) return;
        chest.MarkAsCollected();
        return OpenProgressChest(activeQuestLineId, chestIndex);
    }
    const bool collected = progress->IsProgressChestCollected(chestIndex);
    Manager().ShowInformationBox("quests.chest.title", collected ? "quests.chest.completed" : "quests.chest.unlock",
                                 chest.RectTransform());
}

// The dialog opens at once, and gets its rewards with the server's seed.
void QuestActivity::OpenProgressChest(int32_t activeQuestLineId, int32_t chestIndex) {
    const engine::Handle<CollectBundleItemsDialog> dialog = &ShowCollectBundleItemsDialog(
        Manager(), "quests.chest", {}, {}, "common.rewardgiven", true, CollectItemsDialogStyle::Default, false, false);
    dialog->ComeFrom(IconType::MasterworkChest);
    Manager().ProgressManager().CollectQuestLineProgressChest(
        activeQuestLineId, chestIndex, [dialog](const CollectQuestLineProgressChestOperation& operation) {
            // The player may have closed the dialog before the answer arrives, so the handle is
            // tested first. The chest is collected either way.
            if (dialog) dialog->RevealRewards(operation.EntitiesReceived, "common.empty");
        });
}

// A tap on the mission bar ends in one of three ways: nothing if the line has no mission, a box
// with its name and description while it is unfinished, or the collection of its rewards.
void QuestActivity::CollectQuestMissionRewardsIfNeeded(const std::string& questLineId,
                                                       engine::Transform& missionBarTransform) {
    const ActiveMissionState* mission = CurrentProgress().Missions->GetQuestMission(questLineId);
    if (!mission) return;
    if (!mission->Completed()) {
        return Manager().ShowInformationBox(Language::GetQuestMissionNameKey(questLineId),
                                            Language::GetQuestMissionDescriptionKey(questLineId), missionBarTransform);
    }
    // Tested before the dialog opens, so that no empty dialog is left standing without a request
    // to fill it.
    if (Manager().ProgressManager().MustWait()) return;
    const engine::Handle<CollectBundleItemsDialog> dialog =
        &ShowCollectBundleItemsDialog(Manager(), "missions.completed", {}, {}, "common.rewardgiven");
    Manager().ProgressManager().CollectQuestMissionRewards(
        questLineId, [this, dialog](const CollectQuestMissionRewardsOperation& operation) {
            if (dialog) dialog->RevealRewards(operation.EntitiesReceived, "common.empty");
            const auto isBadge = [](const EntityIdWithAmount& reward) {
                return reward.Id == InventoryConfiguration::LotteryZombiesItemId ||
                       reward.Id == InventoryConfiguration::LotteryZombiesBadgeItemId;
            };
            if (dialog && std::ranges::any_of(operation.EntitiesReceived, isBadge))
                dialog->TriggerZombieBadgeTutorial();
            // Redraws the mission bar's surroundings only while this screen is in front; otherwise
            // Resume or Enter refreshes the view later.
            if (Status == ActivityStatus::Active) _view->RefreshQuests(true);
        });
}

void QuestActivity::ShowTrainerWeaponsOddsInfo(const TrainerRewardConfiguration& trainerWeaponRewardConfig,
                                               engine::Transform& target) {
    const std::vector<int32_t>& weights = trainerWeaponRewardConfig.Weights;
    // The sum takes in the whole list, including entry 0 and the rarities left out below. Weights
    // of 0, 3 and 1 give a sum of 4, and so 75.0 for rarity 1 and 25.0 for rarity 2.
    const int32_t sum = std::accumulate(weights.begin(), weights.end(), 0);
    std::vector<TextKey> lines;
    for (int32_t rarity = 1; rarity < std::ssize(weights); rarity++) {
        // Leaves out rarities that can't be drawn or have no weapons. With no weight above zero,
        // the division below is not reached, so a sum of 0 does no harm.
        if (weights[rarity] <= 0 || CurrentProgress().Config->Battle->GetTrainerWeaponsByRarity(rarity).empty())
            continue;
        char percent[16];
        // The factor 100.0 comes first and makes the whole calculation floating-point; dividing
        // the integers first would cut 3 / 4 down to 0.
        std::snprintf(percent, sizeof percent, "%.1f", 100.0 * weights[rarity] / sum);
        lines.emplace_back("odds.weapon_" + std::to_string(rarity), std::string(percent));
    }
    Manager().ShowInformationBox("odds.chest.title", TextKey::Lines(lines), target);
}

// ---- events that need an alliance ----

void QuestActivity::ShowAllianceRequiredDialog(bool eventStarted) {
    AskToJoinAlliance("quests.ineligible.alliance.message", eventStarted);
}

void QuestActivity::ShowMonsterIslandAllianceRequiredDialog(bool eventStarted) {
    AskToJoinAlliance("quests.ineligible.monsterisland.message", eventStarted);
}

void QuestActivity::AskToJoinAlliance(const std::string& messageKey, bool eventStarted) {
    // Only prepared here and run by the button. For an event under way, ".started" is added to the
    // key, so each message key passed in needs a second text under that name.
    const auto join = Manager().CloseThen([this] { Manager().StartAllianceActivity(TabType::AllianceMembers); });
    ShowAllianceSimpleWideDialog(Manager(), eventStarted ? messageKey + ".started" : messageKey,
                                 {ButtonInfo("alliance.join", join)});
}

// ---- openers ----

void StartQuestActivity(ActivityManager& screens, std::function<void()> conclude) {
    // Also used by the quest screen itself to come back after a story; conclude carries what is
    // left to do there, such as opening the line.
    screens.SwitchToActivity(screens.Screen<QuestActivity>(), {}, std::move(conclude));
}

void GoBackToEvent(ActivityManager& screens, const QuestLineConfiguration& questLineConfig) {
    screens.Screen<QuestActivity>().GoBackToEvent(questLineConfig);
}

// Components, data files, screens and dialogs each have their own registration, so a new quest
// type must be added to the one that fits. CollectBundleItemsDialog is registered here too,
// although it lives with the shared reward widgets.
void RegisterQuestTypes() {
    using engine::ComponentType;
    ComponentType::Register<EventQuestLevel>();
    ComponentType::Register<EventQuestSlot>();
    ComponentType::Register<QuestLevel>();
    ComponentType::Register<QuestManager>();
    ComponentType::Register<QuestMissionProgressBar>();
    ComponentType::Register<QuestSlot>();
    ComponentType::Register<QuestViewController>();
    engine::DataFile::Register<QuestsClientConfiguration>();
    ScreenTable::AddScreen<QuestActivity>();
    ScreenTable::AddDialog<EventQuestLevelInfoDialog>();
    ScreenTable::AddDialog<CollectBundleItemsDialog>();
}

}  // namespace morvik
