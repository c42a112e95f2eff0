/*
 * Declares the component the game uses to open support pages or a conversation and to hold the
 * number of unread answers. The two fixed shortcuts add no logic of their own: each passes its
 * constant to OpenSection or OpenPage, so a rule put into those calls covers the shortcuts too.
 * The private optionals keep the login and push token between calls.
 */
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "client/runtime/zor_behaviour.h"
#include "core/json/json_node.h"

namespace morvik {

class AdsHelper;
class AllianceManager;
class GameProgressManager;
class NotificationHelper;
class ServerConnector;
// The fixed underlying type lets GetLocale take the enum by value without its definition. The
// definition must name the same type, or the build fails.
enum class LanguageType : int32_t;

enum class PlayerType { NoSpend, Minnow, Dolphin, Whale, SuperWhale };

// The way to the support service: its help pages, its conversation and the count of its unread answers. Nothing opens
// before the player's id and state are known. It also answers the support hooks of AppFlow and FeatureStatus.
class HelpshiftManager : public ZorBehaviour {
public:
    static constexpr const char* AnnouncementsSection = "25";
    static constexpr const char* LinkAccountFaq = "61";
    static constexpr int64_t SecondsBetweenUnreadRequests = 60;

    int32_t UnreadMessagesCount = 0;

    void OpenSupport();
    void OpenPage(const std::string& page);
    void OpenSection(const std::string& section);
    void OpenAnnouncements() { OpenSection(AnnouncementsSection); }
    void OpenLinkAccountGuide() { OpenPage(LinkAccountFaq); }
    void OpenConversation();
    void ReportBug();
    void RequestUnreadCount(bool force);

    static PlayerType GetPlayerType(int32_t dollarsSpent);
    static const char* GetLocale(LanguageType language);

protected:
    void Initialize() override;
    void OnDestroyed() override;

private:
    // The values are 0, 2 and 3: the last follows from the explicit 2, and 1 is not used. Keep
    // this in mind when casting or logging the number.
    enum class LoginResult { NotInitialized, LoggedInWithNewCredentials = 2, LoggedInWithExistingCredentials };

    void AnswerTheApp();
    LoginResult Refresh();
    bool IsReadyToOpen(const std::string& what);
    void Login(const std::string& playerId, const std::string& playerName);
    void Logout();
    void RegisterPushToken(const std::string& token);
    JsonNode ScreenConfiguration() const;
    JsonNode IssueFields() const;
    void HandleHelpshiftEvent(const std::string& eventName, const JsonNode& eventData);

    engine::Handle<GameProgressManager> _gameProgressManager;
    engine::Handle<ServerConnector> _serverConnector;
    engine::Handle<NotificationHelper> _notificationHelper;
    engine::Handle<AllianceManager> _allianceManager;
    engine::Handle<AdsHelper> _adsHelper;
    std::vector<Subscription> _subscriptions;

    bool _installed = false;
    // An empty optional means no value is held, which stays distinct from a held empty string.
    std::optional<std::string> _loggedInPlayerId;
    std::optional<std::string> _loggedInName;
    std::optional<std::string> _registeredToken;
    int64_t _lastRequestedUnreadCountTime = 0;

    COMPONENT(HelpshiftManager, ZorBehaviour)
};

}  // namespace morvik
