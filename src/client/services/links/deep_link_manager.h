#pragma once

#include <string>

#include "client/runtime/zor_behaviour.h"
#include "client/services/links/deep_link.h"

namespace morvik {

// Keeps the last link from outside in the preferences, until the start-up sequence acts on it.
class DeepLinkManager : public ZorSingletonBehavior {
public:
    static constexpr const char* RawDeeplinkUrlKey = "raw_deeplink";

    static void OnFirebaseDynamicLink(const std::string& url);
    static void OnFacebookDeepLink(const std::string& url);
    static void SaveRawDeepLink(const std::string& rawUrl, const std::string& origin);
    static bool HasRawDeeplinkData();
    static DeepLink GetDeepLinkObject();
    static void CleanUp();

protected:
    void Initialize() override;

private:
    Routine ListenWhenReady();

    Subscription _linkReceived;

    COMPONENT(DeepLinkManager, ZorSingletonBehavior)
};

}  // namespace morvik
