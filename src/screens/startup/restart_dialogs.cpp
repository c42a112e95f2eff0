/*
 * Turns an error code or a ban into a dialog whose buttons lead to a restart or another way out.
 * RestartDueToAnError first sends off codes with a flow of their own, then tells the progress
 * manager how far its state still holds, and last chooses texts and buttons. RestartDueToBan takes
 * its text from BanMessageOf and adds the buttons that the ban allows. The button callbacks hold
 * the Conductor's bare pointer, so it must outlive the dialogs.
 */
#include <algorithm>

#include "client/content/localisation/language.h"
#include "client/progress/game_progress_manager.h"
#include "client/services/app_flow.h"
#include "client/session/server_connector.h"
#include "core/support/build_info.h"
#include "core/support/logging.h"
#include "engine/device/engine_log.h"
#include "net/messages/session_messages.h"
#include "screens/startup/conductor.h"
#include "screens/startup/restart_texts.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/simple_dialog.h"

// The dialogs that end a session. Each stands on the reconnect screen, where the flow waits for it.

namespace morvik {

namespace {

// Both end in a dot, so that a code or the name of a kind can be joined on directly.
const std::string RestartTitle = "dialog.reconnect.title.", RestartMessage = "dialog.reconnect.message.";

struct ErrorKind {
    const char* Prefix;
    const char* Title;
    const char* Message;
};
constexpr ErrorKind ErrorKinds[] = {
    {"network", "network", "network"},
    {"update.", "update", "update"},
    {"client.error", "unknown", "unknown.simple"},
    {"device.deleted", "server.device.deleted", "server.device.deleted"},
};

}  // namespace

RestartTexts RestartTextsOf(const std::string& shownCode) {
    // Both texts must exist, or else neither is used, so a title never stands over a message of
    // another kind.
    if (Language::HasText(RestartTitle + shownCode) && Language::HasText(RestartMessage + shownCode)) {
        return {RestartTitle + shownCode, RestartMessage + shownCode};
    }
    for (const ErrorKind& kind : ErrorKinds) {
        // The first matching prefix wins. A code "client.error.x" without texts of its own gets
        // the title "unknown" and the message "unknown.simple", which, unlike the last fallback,
        // is not given the code.
        if (shownCode.starts_with(kind.Prefix)) return {RestartTitle + kind.Title, RestartMessage + kind.Message};
    }
    engine::EngineLog::Write(LogKind::Error, "Unexpected error code: " + shownCode);
    return {RestartTitle + "unknown", TextKey::Format(RestartMessage + "unknown", L(shownCode))};
}

TextKey BanMessageOf(const PlayerBannedResponse& ban) {
    const std::string banned = RestartMessage + "server.banned";
    // Both times come from the server's answer, so the device's clock has no part in it. A result
    // of 0 is treated below as a ban without end.
    const int64_t secondsLeft = std::max<int64_t>(ban.ExpiresAt - ban.ServerTime, 0);
    const TextKey time = Language::GetFriendlyTime(secondsLeft, 2), reason = RestartMessage + ban.ReasonKey;
    // The key "server.banned" is that of the general text, so it does not count as a reason.
    const bool hasReason = ban.ReasonKey != "server.banned" && Language::HasText(reason.Id);
    if (secondsLeft == 0 && !hasReason) return banned;
    // An ExpiresAt of 5000 and a ServerTime of 1400 leave 3600 seconds; with a known reason that
    // takes ".temp.header_with_reason", which is then set into ".common".
    const TextKey header = secondsLeft == 0 ? TextKey::Format(banned + ".perm.header", reason)
                           : hasReason      ? TextKey::Format(banned + ".temp.header_with_reason", reason, time)
                                            : TextKey::Format(banned + ".temp.header_no_reason", time);
    return TextKey::Format(banned + ".common", header);
}

void Conductor::RestartDueToAnError(const std::string& errorCode) {
    // This code and the next leave before Restarting fires and before the progress manager is told
    // anything.
    if (errorCode == "account_change") return SwitchAccount();
    if (errorCode == "api.deprecated") return BuildInfo::IsBeta ? ShowBetaClosedDialog() : ShowForcedUpdateDialog();
    Logging::LogWarning("Restarting. ErrorCode: " + errorCode);
    AppFlow::Restarting.Fire(errorCode);
    for (const char* distrusted : {"server.concurrent_login", "client.error"}) {
        // The whole code must match in these loops, while RestartTextsOf also goes by the
        // beginning of a code.
        if (errorCode == distrusted) _gameProgressManager->Confuse();
    }
    for (const char* refused : {"server.concurrent_modification", "server.admin_modification", "server.error"}) {
        if (errorCode == refused) _gameProgressManager->OnStateRefused();
    }
    if (errorCode == "server.protocol_error") _gameProgressManager->ConfuseAndDropLog();  // it refuses what is in it
    if (BuildInfo::IsBeta && errorCode.starts_with("api.unknown")) return ShowBetaClosedDialog();

    const bool isConflict = errorCode == "server.error" || errorCode == "server.protocol_error";
    // Just the texts are swapped for a conflict. The buttons below still go by the real code.
    const RestartTexts texts = RestartTextsOf(isConflict ? "network.conflict" : errorCode);
    const auto goOn = [this] { DoRestartApp(false); };
    ActivityManager::Buttons buttons{{"common.ok", goOn, ButtonStyle::Green}};
    if (errorCode == "unknown_device" || errorCode.ends_with("device.deleted")) {
        const auto beginAnew = [this] {
            // Must come before the restart, so that the app starts again with the new
            // registration.
            _serverConnector->RegisterAnew();
            DoRestartApp(true);
        };
        buttons = {{"dialog.reconnect.begin_anew", beginAnew, ButtonStyle::Red},
                   {"common.retry", goOn, ButtonStyle::Green}};
    }
    _activityManager->ShowPriorityDialog("Restart", texts.Title, {}, texts.Message, SimpleDialog::MediumPriority, true,
                                         DialogType::DecisionNeeded, DialogSize::Default, std::move(buttons));
}

void Conductor::RestartDueToBan() {
    // Must be set before this method is called. The local pointer keeps the answer alive for the
    // inbox button, whatever happens to the member, which tryAgain resets.
    const std::shared_ptr<const PlayerBannedResponse> ban = _playerBannedResponse;
    ActivityManager& manager = *_activityManager;
    // A ban that is over, or lifted by now, is not told again. One that holds comes back with the next login.
    const auto tryAgain = [this] {
        _playerBannedResponse.reset();
        _serverConnector->CloseMainConnection();
        DoRestartApp(false);
    };
    ActivityManager::Buttons buttons{{"common.ok", tryAgain}};
    // Needs the server's leave and a hook that is set; otherwise the button is left out.
    if (ban->AllowContactSupport && AppFlow::OpenSupport) {
        buttons.emplace_back("common.support", manager.CloseThen(AppFlow::OpenSupport));
    }
    if (ban->AllowReadMails && AppFlow::OpenInboxWhileBanned) {
        const auto readMails = [this, ban] {
            // A missing list counts as empty, and null mails are skipped. The mails go in before
            // the inbox opens, so that it can find them.
            for (const auto& mail : ban->IncomingMails.value_or(std::vector<std::shared_ptr<Mail>>())) {
                if (mail) _gameProgressManager->AddMailOfBan(*mail);
            }
            AppFlow::OpenInboxWhileBanned();
        };
        buttons.emplace_back("button.inbox", manager.CloseThen(readMails));
    }
    manager.ShowPriorityDialog("Restart", RestartTitle + "server.banned", {}, BanMessageOf(*ban),
                               SimpleDialog::MediumPriority, true, DialogType::DecisionNeeded, DialogSize::Medium,
                               std::move(buttons));
}

// It never goes away.
void Conductor::ShowForcedUpdateDialog() {
    const auto update = [this] {
        OpenStoreUrl();
        // Runs on a press of the button, not at once, so the method does not call itself without
        // end.
        ShowForcedUpdateDialog();
    };
    _activityManager->ShowPriorityDialog("ForcedUpdate", "dialog.update.title", {}, "dialog.update.message",
                                         SimpleDialog::HighPriority, true, DialogType::DecisionNeeded,
                                         DialogSize::Default, {{"common.update", update, ButtonStyle::Green}});
}

void Conductor::ShowBetaClosedDialog() {
    _activityManager->ShowPriorityDialog("BetaClosed", "beta.closed.title", {}, "beta.closed.message",
                                         SimpleDialog::HighPriority, true, DialogType::DecisionNeeded,
                                         DialogSize::Default, {{"common.ok", [this] { DoRestartApp(true); }}});
}

}  // namespace morvik
