/*
 * Takes links from Firebase and Facebook and stores the raw text under one preference key, where
 * it survives a restart. ListenWhenReady waits for Firebase before it subscribes. A reader asks
 * HasRawDeeplinkData, takes the parsed link from GetDeepLinkObject and then calls CleanUp, as
 * reading leaves the stored text in place.
 */
#include "client/services/links/deep_link_manager.h"

#include "client/services/analytics/firebase_manager.h"
#include "core/support/logging.h"
#include "engine/device/preferences.h"
#include "engine/scene/field_types.h"
#include "engine/services/services.h"
#include "engine/services/small_services.h"

namespace morvik {

COMPONENT_FIELDS(DeepLinkManager) = {};

void DeepLinkManager::Initialize() {
    StartRoutine(ListenWhenReady());
    ZorSingletonBehavior::Initialize();
}

Routine DeepLinkManager::ListenWhenReady() {
    // Checked once a frame. If Firebase fails or times out, the routine ends without a
    // subscription and the launch link is not taken.
    while (!FirebaseManager::Initialized()) {
        if (FirebaseManager::InitTimeOutOrFailed()) co_return;
        co_yield NextFrame();
    }
    Logging::LogInfo("DeepLinkManager: FirebaseDynamicLinks initialized");
    engine::LinkService& links = *engine::Services::Current().Links;
    _linkReceived = links.LinkReceived.Subscribe(&OnFirebaseDynamicLink);
    // A link that started the app can be older than the subscription, so it is fetched here. The
    // exchange empties it, so that it is taken once.
    if (!links.LaunchLink.empty()) OnFirebaseDynamicLink(std::exchange(links.LaunchLink, {}));
}

void DeepLinkManager::OnFirebaseDynamicLink(const std::string& url) {
    if (url.empty()) return Logging::LogInfo("Dynamic link has no args");
    Logging::LogInfo("Received dynamic link " + url);
    SaveRawDeepLink(url, "firebase");
}

void DeepLinkManager::OnFacebookDeepLink(const std::string& url) {
    if (!url.empty()) SaveRawDeepLink(url, "facebook");
}

void DeepLinkManager::SaveRawDeepLink(const std::string& rawUrl, const std::string& origin) {
    Logging::LogInfo("Raw deeplink detected: '" + rawUrl + "' from: '" + origin + "'");
    // There is one slot: a newer link replaces one that nobody has acted on yet.
    engine::Preferences::Current().SetString(RawDeeplinkUrlKey, rawUrl);
}

bool DeepLinkManager::HasRawDeeplinkData() {
    return !engine::Preferences::Current().GetString(RawDeeplinkUrlKey, "").empty();
}

DeepLink DeepLinkManager::GetDeepLinkObject() {
    // With nothing stored, no pattern fits and the type is None.
    const DeepLink link(engine::Preferences::Current().GetString(RawDeeplinkUrlKey, ""));
    const std::string data = link.Data.value_or("");
    Logging::LogInfo("Raw deeplink data converted into usable deeplink object of type: '" +
                     std::string(NameOf(link.Type)) + "'" + (data.empty() ? "" : " with data: " + data));
    return link;
}

void DeepLinkManager::CleanUp() { engine::Preferences::Current().Delete(RawDeeplinkUrlKey); }

}  // namespace morvik
