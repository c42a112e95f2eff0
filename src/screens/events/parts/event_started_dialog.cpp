/*
 * Fills and shows the dialog that tells the player an event has started. ShowEventStartedDialog()
 * finds the event or takes its id, makes the dialog, has ConfigureContent() fill it and then puts
 * it on screen with a button that leads to the quests. The event type chooses the message and the
 * frame, while names, colours and pictures are looked up by the event id.
 */
#include "screens/events/parts/event_started_dialog.h"

#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "engine/drawing/image.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/events/events_state.h"
#include "rules/state/game_progress.h"
#include "screens/events/event_client_data.h"
#include "screens/events/openers.h"
#include "screens/events/parts/event_widgets.h"
#include "screens/hud/overlay_controller.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

namespace {

// Types with a text of their own add a suffix, so Legends gives
// "events.newevent.description_legends". The others share the plain key, and a new type works
// without a change here.
std::string StartedMessageOf(EventType type) {
    const std::string key = "events.newevent.description";
    switch (type) {
        case EventType::Seasonal: return key + "_seasonal";
        case EventType::RecurringMercenary: return key + "_mercenary";
        case EventType::AllianceOps: return key + "_alliance";
        case EventType::RecurringMasterwork: return key + "_masterwork";
        case EventType::RecurringZombie: return key + "_zombie";
        case EventType::Legends: return key + "_legends";
        case EventType::MonsterIsland: return key + "_monsterisland";
        case EventType::RecurringMusic: return key + "_musicevent";
        case EventType::RecurringCostume: return key + "_costume";
        default: return key;
    }
}

bool IsMajor(const GenericEventDefinition& event) { return EventTypeUtils::IsMajorEvent(event.Type); }

}  // namespace

COMPONENT_FIELDS(EventStartedDialog) = {FIELD(_eventName),           FIELD(_scene),
                                        FIELD(_newEventStartedText), FIELD(_message),
                                        FIELD(_customBackground),    FIELD(_bottomDarkGradient),
                                        FIELD(_sceneFrame),          FIELD(_tintableGradients),
                                        FIELD(_monsterIslandFrame),  INJECT(_activityManager)};

void EventStartedDialog::ConfigureContent(const std::string& eventId) {
    // _activityManager is used without EnsureInjection(), so the dialog has to be injected before
    // this is called.
    const EventType type = _activityManager->ProgressManager().CurrentProgress().Config->Events->GetEventType(eventId);
    const auto looks = EventsClientConfiguration::GetEventClientData(eventId);
    _eventName->Show(Language::GetEventNameKey(eventId), *looks);
    _scene->Show(*looks);
    _message->SetKey(StartedMessageOf(type));
    _newEventStartedText->SetText(
        Language::ColoredText(Language::GetText("events.newevent.title"), looks->EventStartedTitleGradient));
    // The image is switched off when the event has no background of its own. Setting the sprite in
    // either case also removes one left from an earlier event.
    _customBackground->Owner().SetActive(looks->CustomEventStartedBackground != nullptr);
    _customBackground->SetSprite(looks->CustomEventStartedBackground);
    for (const auto& gradient : _tintableGradients) gradient->SetColor(looks->EventStartedDialogTintLight);
    _bottomDarkGradient->SetColor(looks->EventStartedDialogTintDark);
    _sceneFrame->SetColor(looks->FeaturedTitleTint);
    // The two frames exclude each other: Monster Island has its own, and other types use the
    // tinted one.
    _sceneFrame->Owner().SetActive(type != EventType::MonsterIsland);
    _monsterIslandFrame->SetActive(type == EventType::MonsterIsland);
}

void ShowEventStartedDialog(ActivityManager& screens) {
    const GenericEventDefinition* event =
        screens.ProgressManager().CurrentProgress().Events->GetMostRecentActiveEvent(IsMajor);
    // Without an active major event no dialog is made.
    if (event) ShowEventStartedDialog(screens, event->Id);
}

void ShowEventStartedDialog(ActivityManager& screens, const std::string& eventId) {
    EventStartedDialog& dialog = screens.MakeDialog<EventStartedDialog>();
    // The content is set before the dialog is shown, so it never appears with the template's own
    // texts.
    dialog.ConfigureContent(eventId);
    screens.ShowDialog({}, dialog, DialogType::Normal,
                       {ButtonInfo(
                           "common.go", [&screens] { screens.OverlayController().OpenQuests(); }, ButtonStyle::Green)});
}

}  // namespace morvik
