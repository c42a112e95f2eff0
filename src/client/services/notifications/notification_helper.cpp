/*
 * Connects the notification service with the app's events and the server. Reminders pass through
 * ScheduleNotification, which checks the delay and the switch. Changes of the token or the switch
 * set _reportDue and call ReportToServer, which sends the present state at once or, without a
 * connection, when the connection event calls it again.
 */
#include "client/services/notifications/notification_helper.h"

#include "client/content/localisation/language.h"
#include "client/runtime/inject.h"
#include "client/services/app_flow.h"
#include "client/services/notifications/android_notifications_helper.h"
#include "client/session/server_connector.h"
#include "core/support/logging.h"
#include "net/messages/account_messages.h"

namespace morvik {

COMPONENT_FIELDS(NotificationHelper) = {
    INJECT(_serverConnector),
};

NotificationHelper::NotificationHelper() : _notificationService(std::make_unique<AndroidNotificationsHelper>()) {}
NotificationHelper::~NotificationHelper() = default;

void NotificationHelper::PostAwake() {
    // This comes before the subscriptions, so that the channel has been added before an AppFlow
    // event can schedule anything.
    _notificationService->Initialize();
    _subscriptions = {
        _notificationService->PushTokenReceived.Subscribe([this](const std::string& token) { TakePushToken(token); }),
        _notificationService->SupportMessageReceived.Subscribe([this] { OnSupportPushMessageReceived.Fire(); }),
        _serverConnector->OnMainServiceConnectionChanged.Subscribe([this](bool) { ReportToServer(); }),
        AppFlow::EnableNotifications.Subscribe([this](bool enable) { EnableNotifications(enable); }),
        AppFlow::CancelAndClearNotifications.Subscribe([this] { CancelAndClearNotifications(); }),
        AppFlow::ScheduleNotification.Subscribe(
            [this](const Reminder& reminder) { ScheduleNotification(reminder.Text, reminder.DelaySeconds); }),
    };
}

bool NotificationHelper::NotificationsEnabled() const { return _notificationService->NotificationsEnabled(); }

void NotificationHelper::ScheduleNotification(const TextKey& textKey, int64_t delaySeconds) {
    // The limit of 3888000 seconds is 45 days of 86400. Exactly 45 days still passes; a second
    // more is dropped without a log line.
    if (delaySeconds > MaximumSecondsUntilNotification) return;
    const std::string text = Language::GetText(textKey);
    if (NotificationsEnabled()) return _notificationService->ScheduleNotification(text, delaySeconds);
    Logging::LogInfo("Would have scheduled notification " + text + " in " +
                     Language::GetFormattedTimespan(static_cast<float>(delaySeconds), true, false) +
                     " but notifications are disabled");
}

void NotificationHelper::CancelAndClearNotifications() { _notificationService->CancelAndClearNotifications(); }

void NotificationHelper::EnableNotifications(bool enableNotifications) {
    if (enableNotifications == NotificationsEnabled()) return;
    _notificationService->EnableNotifications(enableNotifications);
    // A token that is already known is announced and reported again, since switching off has the
    // server told to remove it. While none has come this does nothing, and the subscription brings
    // the first one.
    if (enableNotifications) return TakePushToken(_pushToken);
    _reportDue = true;
    ReportToServer();
}

void NotificationHelper::TakePushToken(const std::string& pushToken) {
    if (pushToken.empty()) return;
    _pushToken = pushToken;
    OnPushTokenReceived.Fire(_pushToken);
    _reportDue = true;
    ReportToServer();
}

// What holds when there is a connection is told, however often the switch was thrown before.
void NotificationHelper::ReportToServer() {
    if (!_reportDue || !_serverConnector->MainServiceConnected()) return;
    // Cleared before sending, so that a change is reported once. Off, on and off again without a
    // connection end in a single RemovePushDataRequest.
    _reportDue = false;
    if (!NotificationsEnabled()) return _serverConnector->SendMainServiceMessage(RemovePushDataRequest(), true);
    // Notifications can be on before a token exists. The report is then dropped, and TakePushToken
    // makes it due again when a token comes.
    if (_pushToken.empty()) return;
    SetPushDataRequest request;
    request.Token = _pushToken;
    request.Language = NameOf(Language::Current());
    request.IsAndroid = true;
    _serverConnector->SendMainServiceMessage(request, true);
}

}  // namespace morvik
