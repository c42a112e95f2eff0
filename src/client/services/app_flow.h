#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "core/support/event.h"
#include "rules/common/text_key.h"

namespace morvik {

struct Reminder {
    TextKey Text;
    int64_t DelaySeconds;
};

// What the app's flow tells the outside services, and what it asks them. It runs without any of them.
class AppFlow {
public:
    // ---- for analytics ----
    static inline Event<bool> SceneLoadStarted;    // whether it is the first start on this device
    static inline Event<float, bool> SceneLoaded;  // seconds; the same
    static inline Event<> SessionStarted;
    static inline Event<std::string> Restarting;        // with the error code
    static inline Event<int64_t, bool> WaitedForLogin;  // milliseconds before the terms; whether in vain
    static inline Event<int32_t> WaitedForDownloads;    // seconds on the downloading screen
    static inline Event<bool> ReturnedFromBackground;   // whether a new session begins

    // ---- for the device's notifications ----
    static inline Event<bool> EnableNotifications;
    static inline Event<> CancelAndClearNotifications;
    static inline Event<std::vector<Reminder>*> CollectReminders;  // features add theirs as the app goes to sleep
    static inline Event<Reminder> ScheduleNotification;

    static inline Event<std::string> AddressOpened;  // a web page or a mail, by the device

    // Set to true by whoever must not be cut off now: an advert, a purchase.
    static inline Event<bool*> AskIfBusy;
    static inline std::function<bool()> SocialLoginInProgress;

    // A player who is banned or too young is offered what is set.
    static inline std::function<void()> OpenSupport;
    static inline std::function<void(const std::string& page)> OpenSupportPage;
    static inline std::function<void(const std::string& section)> OpenSupportSection;
    static inline std::function<void()> OpenSupportConversation;  // which marks its answers as read
    static inline std::function<void()> OpenInboxWhileBanned;     // it holds the mails of the ban by then
};

}  // namespace morvik
