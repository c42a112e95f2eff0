#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/scene/handle.h"

namespace morvik {

namespace engine {
struct ConsentAnswer;
}
class GameProgressManager;
class ServerConnector;

// For players under the European consent framework: has the consent service ask which partners may use their data, and
// hands the answers to the advert service. The session there follows the account, by an id in the player's state.
class AdvertConsent : public std::enable_shared_from_this<AdvertConsent> {
public:
    AdvertConsent(GameProgressManager& progress, ServerConnector& connector);

    void Refresh();  // whenever the state is set: it may be another player's
    void Tick();

    bool Initialized() const { return _initialized; }
    bool ShouldCollectConsent() const { return _shouldCollectConsent; }
    bool MustAskFirst() const { return UnderTcf() && _initialized && _shouldCollectConsent; }
    void ShowFirstLayer(std::function<void()> then);
    void ShowSecondLayer();

private:
    bool UnderTcf() const;
    void InitializeService(bool reset);
    void OnInitialized(bool shouldCollect, bool reset);
    void RestoreSession(const std::string& controllerId);
    void TakeAnswer(const char* layer, const engine::ConsentAnswer& answer);

    engine::Handle<GameProgressManager> _progress;
    engine::Handle<ServerConnector> _connector;
    bool _initialized = false;
    bool _hasReset = false;
    bool _shouldCollectConsent = false;
};

}  // namespace morvik
