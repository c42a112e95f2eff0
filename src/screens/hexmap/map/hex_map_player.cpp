/*
 * Fills the markers of alliance members and steers a badge towards a target out of sight. A marker
 * takes its data from UpdateInfo and changes between full and small form in ShowFullVersion. The
 * tracker does nothing until it is configured; each update then places the badge on the border and
 * turns its arrow.
 */
#include "screens/hexmap/map/hex_map_player.h"

#include <cmath>
#include <numbers>

#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "rules/common/formatting_tags.h"
#include "screens/social/profile/profile_avatar.h"
#include "ui/toolkit/graphics/presence.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

COMPONENT_FIELDS(HexMapPlayer) = {FIELD(_allyBackgroundColor), FIELD(_mainPlayerBackgroundColor),
                                  FIELD(_deadHeroesBackgroundColor)};
COMPONENT_FIELDS(HexMapInvestigationPlayer) = {};
COMPONENT_FIELDS(HexMapPlayerTracker) = {};

TextKey HexMapPlayer::NameOf(const PlayerData& member) {
    // Markup in a chosen name is disabled, so that it cannot format the label.
    return member.Name.empty() ? TextKey("alliance.exmember") : TextKey::Literal(DisableMarkup(member.Name));
}

void HexMapPlayer::UpdateInfo(std::shared_ptr<const HexMapPlayerState> state, bool mainPlayer,
                              bool mainPlayerTeamAlive) {
    // The state must not be null, and it is stored first because the lines below read it.
    State = std::move(state);
    Label("Full/Plate/Name").SetKey(NameOf(*State));
    Part<ProfileAvatar>("Full/Avatar").Configure(*State);
    Show("Full/Gleam", mainPlayer);
    const Color ownColor = mainPlayerTeamAlive ? _mainPlayerBackgroundColor : _deadHeroesBackgroundColor;
    Picture("Full/Plate").SetColor(mainPlayer ? ownColor : _allyBackgroundColor);
    // The own marker counts as active whatever its state says.
    MarkAsActive(mainPlayer || State->IsOnline);
}

void HexMapPlayer::MarkAsActive(bool active) { Picture("Full/Online").SetColor(PresenceColor(active)); }

void HexMapPlayer::ShowFullVersion(bool full, int32_t groupIndex, int32_t smallPlayersLimit) {
    Show("Full", full);
    Show("Small", !full && groupIndex <= smallPlayersLimit);
    Show("Plus", !full && groupIndex == smallPlayersLimit);
}

// ---- the tracker ----

void HexMapPlayerTracker::Configure(const PlayerData& playerData, std::function<void()> onClick) {
    Part<ProfileAvatar>("Badge/Avatar").Configure(playerData);
    OnTap("Badge/Button", std::move(onClick));
    _disabled = false;
}

void HexMapPlayerTracker::Disable() {
    Show("Badge", false);
    _disabled = true;
}

void HexMapPlayerTracker::UpdateTracker(Vector2 worldTargetPosition) {
    constexpr float OutOfSight = 0.55f;  // of the area's size, from its middle
    if (_disabled) return;
    const Vector2 direction = Transform().ToLocal(worldTargetPosition).XY();
    const Vector2 size = Transform().Size();
    // The threshold lies a little beyond the edge, which is at 0.5: at a width of 1000 the badge
    // appears past 550 but sits at 500.
    if (!Show("Badge", std::abs(direction.x) > OutOfSight * size.x || std::abs(direction.y) > OutOfSight * size.y))
        return;
    Part("Badge").Transform().SetAnchoredPosition(PointOnRect(direction, size));
    // The angle is in degrees from the x axis, so a target straight above gives 90.
    Part("Badge/Arrow")
        .Transform()
        .SetLocalRotation(std::atan2(direction.y, direction.x) * 180 / std::numbers::pi_v<float>);
}

Vector2 HexMapPlayerTracker::PointOnRect(Vector2 direction, Vector2 size) {
    // Tells how many times farther than the border the target lies. For (600, 200) in 1000 by 800
    // it is 1.2, which gives about (500, 167). A target in the very middle has no direction and
    // gets the middle of the lower edge, which avoids dividing by zero.
    const float timesBeyond = 2 * std::max(std::abs(direction.x) / size.x, std::abs(direction.y) / size.y);
    return timesBeyond > 0 ? direction / timesBeyond : Vector2{0, -size.y / 2};
}

}  // namespace morvik
