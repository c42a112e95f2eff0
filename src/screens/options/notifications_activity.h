#pragma once

#include <string>

#include "ui/stack/activity.h"

namespace morvik {

class CustomButton;
class DialogFrame;
class NotificationsActivity;
class StyledText;

class NotificationsView : public engine::Component {
public:
    void Prepare(NotificationsActivity& activity, bool firstTime);  // once it is shown

private:
    engine::Handle<StyledText> _title, _subtitle;
    engine::Handle<CustomButton> _closeButton, _getNotificationsButton;
    engine::Handle<DialogFrame> _frame;
    engine::Handle<NotificationsActivity> _activity;

    COMPONENT(NotificationsView, engine::Component)
};

// Asks the player to turn notifications on. The base never needs it on a platform where they are on from the start.
class NotificationsActivity : public Activity, public ITutorialHandler {
public:
    bool FirstTime = false;

    void Accept();
    void Dismiss(const std::string& how);  // as analytics names it

    std::string Name() const override { return "GetNotifications"; }
    bool IsFullScreen() const override { return false; }
    void Enter() override;
    bool HandleBackAction() override;
    void CheckTutorials() override;

private:
    void Conclude(const std::string& action);

    engine::Handle<NotificationsView> _view;

    COMPONENT(NotificationsActivity, Activity)
};

}  // namespace morvik
