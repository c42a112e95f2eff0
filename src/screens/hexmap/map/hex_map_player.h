#pragma once

#include <functional>
#include <memory>

#include "client/runtime/task.h"
#include "rules/hexmap/hex_map_player_state.h"
#include "ui/toolkit/layout/composite_view.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

class TextKey;

// A member's marker: "templates/hexmap/marker". In a crowd it is a small dot.
class HexMapPlayer : public CompositeView {
public:
    static constexpr float TravelSpeed = 2;  // hexes a second

    std::shared_ptr<const HexMapPlayerState> State;
    bool Moving = false;
    std::shared_ptr<Task> Walk;  // the latest

    const std::string& Id() const { return State->Id; }
    int32_t CurrentCellIndex() const { return State->CurrentCellIndex; }
    int32_t EnergyLeft() const { return State->EnergyLeft; }

    void UpdateInfo(std::shared_ptr<const HexMapPlayerState> state, bool mainPlayer, bool mainPlayerTeamAlive);
    void MarkAsActive(bool active);
    // Of the small ones, counted from 1, the last within the limit bears a plus and those beyond it are not seen.
    void ShowFullVersion(bool full, int32_t groupIndex = 0, int32_t smallPlayersLimit = INT32_MAX);

    static TextKey NameOf(const PlayerData& member);

private:
    Color _allyBackgroundColor, _mainPlayerBackgroundColor, _deadHeroesBackgroundColor;

    COMPONENT(HexMapPlayer, CompositeView)
};

// The same as an entry of a dialog.
class HexMapInvestigationPlayer : public HexMapPlayer {
public:
    morvik::CustomButton& CustomButton() { return Part<morvik::CustomButton>("Button"); }

    COMPONENT(HexMapInvestigationPlayer, HexMapPlayer)
};

// A badge on the border of its rectangle that points to the own marker while that is out of sight.
class HexMapPlayerTracker : public CompositeView {
public:
    void Configure(const PlayerData& playerData, std::function<void()> onClick);
    void Disable();
    void UpdateTracker(Vector2 worldTargetPosition);
    static Vector2 PointOnRect(Vector2 direction, Vector2 size);  // from the middle

private:
    bool _disabled = true;

    COMPONENT(HexMapPlayerTracker, CompositeView)
};

}  // namespace morvik
