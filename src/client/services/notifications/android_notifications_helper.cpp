/*
 * Passes local notifications and push messages between the app and the engine's notification
 * service. The ids of scheduled notifications are kept as a JSON list in the preferences, so that
 * a later run can still cancel them. Push listening starts when notifications are first enabled;
 * tokens go to the listeners of PushTokenReceived and to AppsFlyer, while messages matter only
 * when they come from the support.
 */
#include "client/services/notifications/android_notifications_helper.h"

#include "client/services/tracking/appsflyer_manager.h"
#include "core/json/json_handler.h"
#include "core/json/json_text.h"
#include "core/support/build_info.h"
#include "core/support/logging.h"
#include "engine/device/preferences.h"
#include "engine/services/notifications.h"
#include "engine/services/services.h"

namespace morvik {

namespace {

constexpr const char* ScheduledIdsKey = "scheduled_notifications_android";

engine::NotificationService& Scheduler() { return *engine::Services::Current().Notifications; }

std::vector<int32_t> ScheduledIds() {
    try {
        const std::string stored = engine::Preferences::Current().GetString(ScheduledIdsKey, "[]");
        return JsonHandler::Read<std::vector<int32_t>>(ParseJson(stored));
    } catch (const std::exception&) {
        return {};  // cancelling all reaches them too
    }
}

void StoreScheduledIds(const std::vector<int32_t>& ids) {
    engine::Preferences::Current().SetString(ScheduledIdsKey, ToJsonText(JsonHandler::Write(ids)));
}

}  // namespace

void AndroidNotificationsHelper::Initialize() {
    const engine::NotificationPermission permission = Scheduler().Permission();
    Logging::LogInfo("NH: Permission status: " + NameOf(permission));
    if (permission == engine::NotificationPermission::NotRequested) Scheduler().RequestPermission();
    Scheduler().AddChannel({DefaultChannelId, "Default Channel", "Generic notifications"});
}

void AndroidNotificationsHelper::EnableNotifications(bool enable) {
    _enabled = enable;
    // Switching off leaves the subscriptions in place, so switching on again does not register
    // twice.
    if (enable && !_tokens.Active()) RegisterForPushTokens();
}

void AndroidNotificationsHelper::RegisterForPushTokens() {
    _tokens = Scheduler().PushTokenReceived.Subscribe([this](const std::string& token) {
        PushTokenReceived.Fire(token);
        AppsflyerManager::AndroidUninstallToken(token);
    });
    // Of a message only its origin is looked at; without that entry, or with another value in it,
    // the message is ignored.
    _messages = Scheduler().PushMessageReceived.Subscribe([this](const std::map<std::string, std::string>& data) {
        const auto origin = data.find("origin");
        if (origin != data.end() && origin->second == "helpshift") SupportMessageReceived.Fire();
    });
    // Listening starts after both subscriptions, so a token that comes at once finds its listener.
    // An exception becomes a warning and does not reach whoever enabled the notifications.
    try {
        Scheduler().ListenForPush();
    } catch (const std::exception& error) {
        Logging::LogWarning(std::string("Firebase messaging exception: ") + error.what());
    }
}

void AndroidNotificationsHelper::ScheduleNotification(const std::string& text, int64_t delaySeconds) {
    // The list is read, extended and written back whole: [3, 7] becomes [3, 7, 8] when the
    // scheduler returns 8. _enabled is not looked at here; the caller has to do that.
    std::vector<int32_t> ids = ScheduledIds();
    ids.push_back(Scheduler().Schedule({BuildInfo::ProductName, text, SmallIconId, DefaultChannelId, delaySeconds}));
    StoreScheduledIds(ids);
}

void AndroidNotificationsHelper::CancelAndClearNotifications() {
    for (const int32_t id : ScheduledIds()) Scheduler().Cancel(id);
    StoreScheduledIds({});
    Scheduler().CancelAll();
}

}  // namespace morvik
