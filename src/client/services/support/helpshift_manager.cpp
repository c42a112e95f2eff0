/*
 * Connects the Helpshift service to the player, the app and the notifications. Initialize installs
 * the service and subscribes to progress and connection events, which lead to Refresh; that logs
 * in once the player id and the progress are both there. Opening a page, a section or the
 * conversation passes through the same check, while the general help opens without it. Unread
 * counts are asked for in RequestUnreadCount and come back later as an event, and the rest of the
 * app reads them through FeatureStatus.
 */
#include "client/services/support/helpshift_manager.h"

#include <algorithm>

#include "client/alliance/alliance_manager.h"
#include "client/content/localisation/language.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "client/services/app_flow.h"
#include "client/services/feature_status.h"
#include "client/services/notifications/notification_helper.h"
#include "client/services/service_settings.h"
#include "client/services/tracking/ads_helper.h"
#include "client/session/server_connector.h"
#include "core/json/json_text.h"
#include "core/support/build_info.h"
#include "core/support/logging.h"
#include "core/time/game_time.h"
#include "engine/device/device.h"
#include "engine/services/services.h"
#include "engine/services/support.h"
#include "rules/model/level/progression_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/social/alliance/alliance_data.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"

namespace morvik {

COMPONENT_FIELDS(HelpshiftManager) = {
    INJECT(_gameProgressManager),      INJECT(_serverConnector),    INJECT(_notificationHelper),
    INJECT_OPTIONAL(_allianceManager), INJECT_OPTIONAL(_adsHelper),
};

namespace {

engine::SupportService& Support() { return *engine::Services::Current().Support; }

// Events that need no action here. They are listed so that the warning about an unhandled event is
// kept for other names.
constexpr std::string_view IgnoredSupportEvents[] = {"conversationRejected",
                                                     "helpshiftSessionStarted",
                                                     "conversationStart",
                                                     "conversationEnd",
                                                     "conversationReopened",
                                                     "widgetToggle",
                                                     "csatSubmit",
                                                     "messageAdd",
                                                     "helpshiftSessionEnded",
                                                     "conversationStatus",
                                                     "conversationResolved"};

JsonNode ObjectOfTexts(std::initializer_list<std::pair<const char*, std::string>> texts) {
    JsonNode object = ParseJson("{}");
    for (const auto& [key, text] : texts) object.SetField(key, JsonNode(text));
    return object;
}

}  // namespace

// Each limit belongs to the higher class and the checks run downwards: 1000 is Whale, 999 and 100
// are Dolphin, 99 is Minnow, and 0 or less is NoSpend.
PlayerType HelpshiftManager::GetPlayerType(int32_t dollarsSpent) {
    if (dollarsSpent >= 5000) return PlayerType::SuperWhale;
    if (dollarsSpent >= 1000) return PlayerType::Whale;
    if (dollarsSpent >= 100) return PlayerType::Dolphin;
    return dollarsSpent > 0 ? PlayerType::Minnow : PlayerType::NoSpend;
}

const char* HelpshiftManager::GetLocale(LanguageType language) {
    using enum LanguageType;
    constexpr std::pair<LanguageType, const char*> Locales[] = {{German, "de"},
                                                                {Spanish, "es"},
                                                                {French, "fr"},
                                                                {Korean, "ko"},
                                                                {Italian, "it"},
                                                                {Japanese, "ja"},
                                                                {Polish, "pl"},
                                                                {Portuguese, "pt"},
                                                                {Russian, "ru"},
                                                                {ChineseSimplified, "zh-Hans"},
                                                                {ChineseTraditional, "zh-Hant"}};
    for (const auto& [type, locale] : Locales) {
        if (type == language) return locale;
    }
    // English and any language without a row end here, so a new language gets the English help
    // until it has a row.
    return "en";
}

void HelpshiftManager::Initialize() {
    Logging::LogInfo("Helpshift initializing");
    Support().Install(ServiceSettings::SupportPlatformId(), ServiceSettings::SupportDomain(),
                      ParseJson(R"({"enableLogging": "no", "enableInAppNotification": false})"));
    Support().SetLanguage(GetLocale(Language::Current()));
    // Refresh and RequestUnreadCount leave the service alone until this is set, so it has to
    // follow Install.
    _installed = true;

    const auto keep = [this](Subscription subscription) { _subscriptions.push_back(std::move(subscription)); };
    keep(Support().EventReceived.Subscribe([this](const std::string& name, const JsonNode& data) {
        // The data comes from the service and may not have the expected shape. An exception is
        // logged here and does not travel back into the code that fired the event.
        try {
            HandleHelpshiftEvent(name, data);
        } catch (const std::exception& error) {
            Logging::LogException("Helpshift event handled threw an exception", error);
        }
    }));
    keep(Support().AuthenticationFailed.Subscribe(
        [](const std::string& reason) { Logging::LogWarning("Helpshift authentication failed: " + reason); }));
    // The id and the progress can arrive in either order. Both this event and the next call
    // Refresh, and whichever completes the pair leads to the login.
    keep(_gameProgressManager->OnProgressSet.Subscribe(
        [this](const GameProgress&, UpdateProgressReason) { Refresh(); }));
    keep(_serverConnector->OnMainServiceConnectionChanged.Subscribe([this](bool connected) {
        if (connected) Refresh();
    }));
    keep(_notificationHelper->OnPushTokenReceived.Subscribe(
        [this](const std::string& token) { RegisterPushToken(token); }));
    // A push from the support suggests that the count has changed, so the interval between
    // requests is skipped.
    keep(_notificationHelper->OnSupportPushMessageReceived.Subscribe([this] { RequestUnreadCount(true); }));
    AnswerTheApp();
    ZorBehaviour::Initialize();
}

// These functions hold a plain this, so OnDestroyed has to take back each of them. A new one here
// needs its counterpart there.
void HelpshiftManager::AnswerTheApp() {
    AppFlow::OpenSupport = [this] { OpenSupport(); };
    AppFlow::OpenSupportPage = [this](const std::string& page) { OpenPage(page); };
    AppFlow::OpenSupportSection = [this](const std::string& section) { OpenSection(section); };
    AppFlow::OpenSupportConversation = [this] { OpenConversation(); };
    FeatureStatus::UnreadSupportMessages.Answer = [this] { return UnreadMessagesCount; };
}

void HelpshiftManager::OnDestroyed() {
    _subscriptions.clear();
    AppFlow::OpenSupport = AppFlow::OpenSupportConversation = nullptr;
    AppFlow::OpenSupportPage = AppFlow::OpenSupportSection = nullptr;
    FeatureStatus::UnreadSupportMessages.Answer = nullptr;
}

// ---- who the player is ----

HelpshiftManager::LoginResult HelpshiftManager::Refresh() {
    EnsureInjection();
    const std::string& playerId = _serverConnector->PlayerId();
    // A login needs the installed service, a player id and valid progress, the last because the
    // name is read from it. If one is missing nothing is logged in, and a later call tries again.
    if (!_installed || playerId.empty() || !_gameProgressManager->HasValidGameProgress())
        return LoginResult::NotInitialized;
    const std::string& name = _gameProgressManager->CurrentProgress().Profile->Name;
    // Id and name are both compared, so a player who changes the name is logged in again under the
    // same id.
    if (_loggedInPlayerId == playerId && _loggedInName == name) return LoginResult::LoggedInWithExistingCredentials;
    Login(playerId, name);
    return LoginResult::LoggedInWithNewCredentials;
}

void HelpshiftManager::Login(const std::string& playerId, const std::string& playerName) {
    Logout();
    _loggedInPlayerId = playerId;
    _loggedInName = playerName;
    Logging::LogInfo("Helpshift logged in with id: $" + playerId + " name: $" + playerName);
    Support().Login(playerId, playerName);
    // A token that came before the subscription is not announced again, so it is fetched here.
    // RegisterPushToken drops one that it has already passed on.
    if (!_notificationHelper->PushToken().empty()) RegisterPushToken(_notificationHelper->PushToken());
    RequestUnreadCount(true);
}

void HelpshiftManager::Logout() {
    if (!_loggedInPlayerId) return;
    Logging::LogInfo("Helpshift logout");
    Support().Logout();
    _loggedInPlayerId.reset();
    _loggedInName.reset();
}

void HelpshiftManager::RegisterPushToken(const std::string& token) {
    // The exchange stores the new token and returns the former one, so the tokens A, A, B reach
    // the service as A, B.
    if (std::exchange(_registeredToken, token) != token) Support().RegisterPushToken(token);
}

// ---- the service's screens ----

bool HelpshiftManager::IsReadyToOpen(const std::string& what) {
    // Refresh comes first, so an opening can itself log the player in. Both login results count as
    // ready.
    if (Refresh() != LoginResult::NotInitialized) return true;
    Logging::LogInfo("Helpshift not logged in, can't open " + what);
    return false;
}

// Also for somebody whom the server has never let in: he needs it most.
void HelpshiftManager::OpenSupport() {
    Refresh();
    Support().ShowHelp(ScreenConfiguration());
}

void HelpshiftManager::OpenPage(const std::string& page) {
    if (IsReadyToOpen("page: " + page)) Support().ShowPage(page, ScreenConfiguration());
}

void HelpshiftManager::OpenSection(const std::string& section) {
    if (IsReadyToOpen("section: " + section)) Support().ShowSection(section, ScreenConfiguration());
}

void HelpshiftManager::OpenConversation() {
    UnreadMessagesCount = 0;
    if (IsReadyToOpen("conversions")) Support().ShowConversation();
}

// The service has no form for it, but its help leads to people.
void HelpshiftManager::ReportBug() {
    Logging::LogWarning("Helpshift ReportBug not implemented");
    OpenSupport();
}

JsonNode HelpshiftManager::ScreenConfiguration() const {
    const engine::Device& device = engine::Device::Current();
    // Built anew for every opening, so that the support sees the values of that moment.
    JsonNode configuration =
        ParseJson(R"({"enableContactUs": "ALWAYS", "fullPrivacy": false, "enableFullPrivacy": false, "tags": []})");
    configuration.SetField("customMetadata", ObjectOfTexts({{"player_id", _serverConnector->PlayerId()},
                                                            {"os", device.OperatingSystem},
                                                            {"device", device.Model}}));
    configuration.SetField("customIssueFields", IssueFields());
    return configuration;
}

JsonNode HelpshiftManager::IssueFields() const {
    const AllianceData* const alliance = _allianceManager->CurrentAlliance.get();
    JsonNode fields = ParseJson("{}");
    // An entry is an object with a type and a text: level 12 becomes player_level with the type
    // singleline and the value "12".
    const auto add = [&](const char* name, std::string value, const char* type = "singleline") {
        fields.SetField(name, ObjectOfTexts({{"type", type}, {"value", std::move(value)}}));
    };
    add("account", _serverConnector->DeviceId());
    add("os_version", engine::Device::Current().OperatingSystem);
    // The help can be opened before there is progress. The two entries are then left out, since
    // both are read from it.
    if (_gameProgressManager->HasValidGameProgress()) {
        const GameProgress& progress = _gameProgressManager->CurrentProgress();
        // The number of the enumerator is sent, not its name, so reordering PlayerType changes
        // what the support receives.
        add("spender_type", std::to_string(static_cast<int>(GetPlayerType(progress.Shop->EstimatedDollarsSpent))),
            "dropdown");
        add("player_level", std::to_string(progress.Progression->XpLevel));
    }
    // Without an alliance the id is 0 and the name is empty, so both entries are still present.
    add("alliance", std::to_string(alliance ? alliance->Id : 0));
    add("alliance_name", alliance ? alliance->Name : "");
    add("advertising_id", _adsHelper->AdvertisingId());
    add("game_language", std::string(NameOf(Language::Current())));
    add("game_version", BuildInfo::FullVersion());
    add("player_name", _loggedInName.value_or(""));
    return fields;
}

// ---- unread answers ----

void HelpshiftManager::RequestUnreadCount(bool force) {
    if (!_installed || !_gameProgressManager->HasValidGameProgress()) return;
    const int64_t now = GameTime::ServerTimeSeconds();
    // The time of a forced request counts too, so an ordinary one soon after it is held back. The
    // answer arrives later, in HandleHelpshiftEvent.
    if (!force && now - _lastRequestedUnreadCountTime < SecondsBetweenUnreadRequests) return;
    Support().RequestUnreadCount();
    _lastRequestedUnreadCountTime = now;
}

void HelpshiftManager::HandleHelpshiftEvent(const std::string& eventName, const JsonNode& eventData) {
    if (eventName == "receivedUnreadMessageCount") {
        const JsonNode& count = eventData.GetField("count");
        // Without the field the former count stays and no listener is told.
        if (count.IsNull())
            return Logging::LogWarning("Helpshift Event: " + eventName + " didn't contain expected field: count");
        // The count is stored before the event is fired, so that a listener who asks FeatureStatus
        // gets the new one.
        UnreadMessagesCount = static_cast<int32_t>(count.Long());
        FeatureStatus::UnreadSupportMessagesChanged.Fire();
    } else if (std::count(std::begin(IgnoredSupportEvents), std::end(IgnoredSupportEvents), eventName) == 0) {
        Logging::LogWarning("Helpshift unhandled even " + eventName);
    }
}

}  // namespace morvik
