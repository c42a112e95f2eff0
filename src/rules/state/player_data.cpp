/*
 * Maps a player's public data, merges newer data into it and compares two copies, both by the same
 * notion of unknown values. After UpdateFrom(other), SamePlayerData(other) therefore holds.
 */
#include "rules/state/player_data.h"

namespace morvik {

MODEL_MEMBERS(PlayerData) = {
    MEMBER(Id),
    MEMBER(Name, IgnoreInHash),
    MEMBER(AvatarId),
    MEMBER(AvatarBackgroundId, Optional),
    MEMBER(AvatarPinId, Optional),
    MEMBER(SeasonBundleFrameActive, Optional),
    MEMBER(XpLevel, Optional),
    MEMBER(Trophies, Optional),
};

void PlayerData::UpdateFrom(const PlayerData& other) {
    Id = other.Id;
    Name = other.Name;
    AvatarId = other.AvatarId;
    AvatarBackgroundId = other.AvatarBackgroundId;
    AvatarPinId = other.AvatarPinId;
    SeasonBundleFrameActive = other.SeasonBundleFrameActive;
    // With XpLevel 30 here, an incoming 0 leaves 30. Trophies differ: 0 is a real count and
    // overwrites, only a negative one is skipped.
    if (other.XpLevel > 0) XpLevel = other.XpLevel;
    if (other.Trophies >= 0) Trophies = other.Trophies;
}

bool PlayerData::SamePlayerData(const PlayerData& other) const {
    if (other.XpLevel > 0 && other.XpLevel != XpLevel) return false;
    if (other.Trophies >= 0 && other.Trophies != Trophies) return false;
    return AvatarId == other.AvatarId && AvatarBackgroundId == other.AvatarBackgroundId &&
           AvatarPinId == other.AvatarPinId && SeasonBundleFrameActive == other.SeasonBundleFrameActive &&
           Name == other.Name && Id == other.Id;
}

}  // namespace morvik
