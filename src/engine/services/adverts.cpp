/*
 * Records each request and answers it with events, whose outcome hangs on the error texts and the
 * reward flag.
 */
#include "engine/services/adverts.h"

namespace morvik::engine {

void AdvertStandIn::Start(std::string_view appId, std::string_view) {
    Record("Start", appId);
    Answer([this] { Started.Fire(StartError); });
}

void AdvertStandIn::Load(std::string_view placement) {
    Record("Load", placement);
    // The name is copied, since the view's text need not last until the answer runs.
    Answer([this, name = std::string(placement)] {
        if (LoadError.empty()) _ready.insert(name);
        Loaded.Fire(name, LoadError.empty() ? "partner" : "", LoadError);
    });
}

void AdvertStandIn::Show(std::string_view placement) {
    Record("Show", placement);
    Answer([this, name = std::string(placement)] {
        // Even a failed Show uses up the placement; it takes another Load to be ready again.
        _ready.erase(name);
        Shown.Fire(name, ShowError);
        if (!ShowError.empty()) return;
        if (GivesReward) Rewarded.Fire(name, "");
        Closed.Fire(name, "");
    });
}

}  // namespace morvik::engine
