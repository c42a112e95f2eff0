#pragma once

#include <cstdint>
#include <string>

#include "core/support/event.h"

namespace morvik {

// The device's side of notifications: its channel, its scheduler and its push service.
class AndroidNotificationsHelper {
public:
    static constexpr const char* DefaultChannelId = "default_channel";
    static constexpr const char* SmallIconId = "notify_icon_small";

    void Initialize();  // asks for the permission if nobody ever did

    bool NotificationsEnabled() const { return _enabled; }
    void EnableNotifications(bool enable);  // push tokens come from the first switching on

    void ScheduleNotification(const std::string& text, int64_t delaySeconds);
    void CancelAndClearNotifications();  // also those of earlier runs

    Event<std::string> PushTokenReceived;
    Event<> SupportMessageReceived;

private:
    void RegisterForPushTokens();

    Subscription _tokens, _messages;
    bool _enabled = false;
};

}  // namespace morvik
