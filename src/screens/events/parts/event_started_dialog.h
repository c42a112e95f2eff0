/*
 * Declares the dialog for a started event. ConfigureContent() fills its widgets from an event id
 * and has to run before the dialog is shown.
 */
#pragma once

#include <string>
#include <vector>

#include "ui/stack/dialogs/abstract_dialog.h"

namespace morvik {

class ActivityManager;
class EventScene;
class EventTitle;
class StyledText;

class EventStartedDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "EventStarted"; }
    void ConfigureContent(const std::string& eventId);

private:
    engine::Handle<EventTitle> _eventName;
    engine::Handle<EventScene> _scene;
    engine::Handle<StyledText> _newEventStartedText, _message;
    engine::Handle<engine::Image> _customBackground, _bottomDarkGradient, _sceneFrame;
    // These take the light tint of the event, and _bottomDarkGradient takes the dark one.
    std::vector<engine::Handle<engine::Image>> _tintableGradients;
    // Replaces _sceneFrame for Monster Island events.
    engine::Handle<engine::Object> _monsterIslandFrame;
    engine::Handle<ActivityManager> _activityManager;

    COMPONENT(EventStartedDialog, AbstractDialog)
};

}  // namespace morvik
