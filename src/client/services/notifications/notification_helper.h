#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "client/runtime/zor_behaviour.h"

namespace morvik {

class AndroidNotificationsHelper;
class ServerConnector;
class TextKey;

// Schedules the notes that the device shows while the app sleeps, and gives the server the token for its own. They are
// off after the start, until somebody switches them on. It also follows the notification events of AppFlow.
class NotificationHelper : public ZorBehaviour {
public:
    static constexpr int64_t MaximumSecondsUntilNotification = 3888000;

    NotificationHelper();
    ~NotificationHelper() override;

    void ScheduleNotification(const TextKey& textKey, int64_t delaySeconds);
    void CancelAndClearNotifications();
    void EnableNotifications(bool enableNotifications);
    bool NotificationsEnabled() const;

    const std::string& PushToken() const { return _pushToken; }  // empty until one has come
    Event<std::string> OnPushTokenReceived;
    Event<> OnSupportPushMessageReceived;  // the support has written

protected:
    void PostAwake() override;

private:
    void TakePushToken(const std::string& pushToken);
    void ReportToServer();

    engine::Handle<ServerConnector> _serverConnector;
    std::unique_ptr<AndroidNotificationsHelper> _notificationService;
    std::vector<Subscription> _subscriptions;
    std::string _pushToken;
    bool _reportDue = false;

    COMPONENT(NotificationHelper, ZorBehaviour)
};

}  // namespace morvik
