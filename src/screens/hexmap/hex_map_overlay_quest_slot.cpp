/*
 * Draws the island event's slot on the quest map and opens the island from it. Configure has to
 * come first, since it fills in the alliance manager and the activity manager that the other
 * methods read. Refresh then picks a phase from the alliance's own event, or through ShowOngoing
 * from the event calendar, and ShowPhase draws it and starts its countdown. When the countdown
 * ends, OnFrame calls Refresh again, which moves the slot on to its next phase.
 */
#include "screens/hexmap/hex_map_overlay_quest_slot.h"

#include "client/alliance/alliance_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/cached_pref.h"
#include "client/runtime/inject.h"
#include "client/services/debug_manager.h"
#include "client/services/feature_status.h"
#include "core/time/client_timer.h"
#include "engine/drawing/image.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/hexmap/hex_map_state.h"
#include "rules/state/game_progress.h"
#include "screens/hexmap/hex_map_client_configuration.h"
#include "screens/hexmap/openers.h"
#include "screens/map/openers.h"
#include "screens/map/quests/quest_activity.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

COMPONENT_FIELDS(HexMapOverlayQuestSlot) = {INJECT_OPTIONAL(_allianceManager)};

const EventsConfiguration& HexMapOverlayQuestSlot::Events() const {
    return *_activityManager->ProgressManager().CurrentProgress().Config->Events;
}

void HexMapOverlayQuestSlot::Configure(ActivityManager& manager, bool shouldShowOngoing) {
    EnsureInjection();
    _activityManager = &manager;
    _shouldShowOngoing = shouldShowOngoing;
    OnTap("Button", [this] { Open(); });
    Refresh();
}

void HexMapOverlayQuestSlot::OnFrame() {
    if (_clientTimer && _clientTimer->Finished()) Refresh();
}

void HexMapOverlayQuestSlot::Refresh() {
    // Dropped first because some phases start no new countdown; a finished timer left in place
    // would make OnFrame refresh on every frame.
    _clientTimer.reset();
    Show("Button/New", Events().HexMapEnabled() && _allianceManager->HexMapEventUnseen());
    if (_shouldShowOngoing) return ShowOngoing();
    if (!_allianceManager->HexMapEventCreated()) return;
    const HexMapState& map = *_allianceManager->HexMapState;
    // The order decides: a disabled event shows as such whatever its time, and Active is what
    // remains when it is neither approaching nor finished.
    if (!Events().HexMapEnabled()) {
        ShowPhase(Phase::Disabled, true, 0);
    } else if (_allianceManager->HexMapEventApproaching()) {
        ShowPhase(Phase::Approaching, false, map.TimeToStart());
    } else if (_allianceManager->HexMapEventFinished()) {
        ShowPhase(Phase::Aftermath, true, 0);
    } else {
        ShowPhase(Phase::Active, false, map.TimeToFinish());
    }
    // An approaching event is shown with its countdown but cannot be tapped until the map has
    // started.
    Part<CustomButton>("Button").SetInteractable(map.Started);
}

// On its first day the boat still waits for those who find an alliance.
void HexMapOverlayQuestSlot::ShowOngoing() {
    constexpr int64_t SecondsPerDay = 86'400;
    QuestActivity& quests = _activityManager->Screen<QuestActivity>();
    const int64_t now = GameTime::ServerTimeSeconds();
    const GenericEventDefinition* event = Events().GetOngoingEvent(EventType::MonsterIsland, now);
    // Leaves the slot as it is when another screen is on top, no event is running, or the player
    // is eligible for it.
    if (_activityManager->CurrentActivity() != &quests || !event ||
        event->IsPlayerEligible(_allianceManager->AllianceJoined()))
        return;
    // An hour after the start, 3,600 of 86,400 seconds have passed, so the slot shows Approaching
    // with 82,800 left. From 86,400 on it shows Ongoing and counts down to the event's end.
    const bool started = now - event->StartTime() >= SecondsPerDay;
    ShowPhase(started ? Phase::Ongoing : Phase::Approaching, true,
              (started ? event->EndTime() : event->StartTime() + SecondsPerDay) - now);
    // Tappable in both phases, as the tap only explains that an alliance is required.
    Part<CustomButton>("Button").SetInteractable(true);
    OnTap("Button", [&quests, started] { quests.ShowMonsterIslandAllianceRequiredDialog(started); });
}

void HexMapOverlayQuestSlot::ShowPhase(Phase phase, bool grey, int64_t secondsLeft) {
    // The children must stand in the order of the Phase values, as each is matched by its
    // position.
    for (engine::Object* words : Part("Button/Plate/Phases").Children())
        words->SetActive(words->SiblingIndex() == static_cast<int32_t>(phase));
    for (const char* picture : {"Button/Disc", "Button/Icon"})
        Picture(picture).SetMaterial(grey ? UiStyles::Instance().GrayscaleMaterial : nullptr);
    Show("Button/Glow", phase == Phase::Active);
    // Phases given 0 seconds hide the timer and create none, so OnFrame has nothing to wait for.
    if (!Show("Button/Timer", secondsLeft > 0)) return;
    _clientTimer = std::make_shared<ClientTimer>(secondsLeft);
    Label("Button/Timer/Text").SetKey(_clientTimer, 2);
}

void HexMapOverlayQuestSlot::MarkAsSeen() {
    if (const auto& map = _allianceManager->HexMapState)
        CachedPrefLong(AllianceManager::LastSeenHexMapKey).SetValue(map->StartTime);
    // Fired after the preference is written, so that whoever listens can already read the new
    // value.
    FeatureStatus::HexMapChanged.Fire();
}

void HexMapOverlayQuestSlot::Open() {
    constexpr const char* DefaultHexMapId = "monster_island";
    ActivityManager& screens = *_activityManager;
    if (!_allianceManager->HexMapEventStarted()) return;
    if (!Events().HexMapEnabled()) return screens.ShowLightweightNotification("event.disabled");

    const auto looks = HexMapClientConfiguration::Load();
    const HexMapClientData* map = looks->GetHexMapClientData(DefaultHexMapId);
    // Used both directly and as the ending of the story, so the event is marked as seen only when
    // the island is about to open.
    const auto setSail = [this, &screens] {
        MarkAsSeen();
        StartHexMapActivity(screens);
    };
    // The story is for the first visit to an event. It is also passed over when the configuration
    // has no such map or no steps, or when debugging skips stories.
    if (!_allianceManager->HexMapEventUnseen() || !map || map->StartStory.empty() || DebugManager::SkipStories)
        return setSail();
    AdvanceStorySequence(screens, {map->StartStory.begin(), map->StartStory.end()}, screens.CloseThen(setSail));
}

}  // namespace morvik
