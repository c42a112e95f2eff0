#pragma once

#include <map>

#include "core/json/enum_names.h"
#include "core/support/event.h"
#include "engine/services/stand_in.h"

namespace morvik::engine {

MORVIK_ENUM(NotificationPermission, NotRequested, Allowed, Denied, DeniedDontAskAgain, RequestPending)

struct NotificationChannel {
    std::string Id;
    std::string Name;
    std::string Description;
    int32_t Importance = 3;  // 0 none, 2 low, 3 default, 4 high
};

struct LocalNotification {
    std::string Title;
    std::string Text;
    std::string SmallIcon;
    std::string Channel;
    int64_t DelaySeconds = 0;  // from now on
};

// Notes that the device shows while the app sleeps, and messages from the game's server.
class NotificationService {
public:
    virtual ~NotificationService() = default;

    virtual NotificationPermission Permission() const = 0;
    virtual void RequestPermission() = 0;
    virtual void AddChannel(const NotificationChannel& channel) = 0;
    virtual int32_t Schedule(const LocalNotification& notification) = 0;  // its id, valid after a restart too
    virtual void Cancel(int32_t id) = 0;
    virtual void CancelAll() = 0;  // shown ones too

    // From now on tokens and messages arrive. Throws when the device has no push service.
    virtual void ListenForPush() = 0;
    Event<std::string> PushTokenReceived;
    Event<std::map<std::string, std::string>> PushMessageReceived;
};

class NotificationStandIn final : public NotificationService, public StandIn {
public:
    NotificationPermission Permitted = NotificationPermission::Allowed;
    std::string PushToken = "push-token-1";
    std::map<int32_t, LocalNotification> Scheduled;

    NotificationStandIn() : StandIn("Notifications") {}
    NotificationPermission Permission() const override { return Permitted; }
    void RequestPermission() override { Record("RequestPermission"); }
    void AddChannel(const NotificationChannel& channel) override { Record("AddChannel", channel.Id, channel.Name); }
    int32_t Schedule(const LocalNotification& notification) override {
        Record("Schedule", notification.Text, notification.DelaySeconds);
        Scheduled[++_last] = notification;
        return _last;
    }
    void Cancel(int32_t id) override {
        Record("Cancel", id);
        Scheduled.erase(id);
    }
    void CancelAll() override {
        Record("CancelAll");
        Scheduled.clear();
    }
    void ListenForPush() override {
        Record("ListenForPush");
        Answer([this] { PushTokenReceived.Fire(PushToken); });
    }

private:
    int32_t _last = 0;
};

}  // namespace morvik::engine
