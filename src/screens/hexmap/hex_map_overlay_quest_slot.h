#pragma once

#include <memory>

#include "screens/hud/overlay_parts.h"
#include "ui/toolkit/layout/composite_view.h"

namespace morvik {

class AllianceManager;
class ClientTimer;
class EventsConfiguration;

// The way to the island on the quest map: "templates/hexmap/slot". To a player without an alliance it shows what he
// misses.
class HexMapOverlayQuestSlot : public CompositeView, public IHexMapOverlayQuestSlot {
public:
    void Configure(ActivityManager& manager, bool shouldShowOngoing) override;
    void OnFrame() override;

private:
    enum class Phase { Approaching, Ongoing, Active, Aftermath, Disabled };

    const EventsConfiguration& Events() const;
    void Refresh();
    void ShowOngoing();
    void ShowPhase(Phase phase, bool grey, int64_t secondsLeft);
    void Open();
    void MarkAsSeen();

    engine::Handle<AllianceManager> _allianceManager;
    engine::Handle<ActivityManager> _activityManager;
    bool _shouldShowOngoing = false;
    std::shared_ptr<ClientTimer> _clientTimer;  // until the looks change by themselves

    COMPONENT(HexMapOverlayQuestSlot, CompositeView)
};

}  // namespace morvik
