#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "core/json/model.h"

namespace morvik {

// What everybody may see of a player. Leaderboard entries, opponents and alliance members say more.
class PlayerData {
public:
    virtual ~PlayerData() = default;

    std::string Id;
    std::string Name;
    std::string AvatarId;
    std::optional<std::string> AvatarBackgroundId;
    std::optional<std::string> AvatarPinId;
    bool SeasonBundleFrameActive = false;
    int32_t XpLevel = 0;   // 0 or less: unknown
    int32_t Trophies = 0;  // below 0: unknown

    PlayerData AsPlayerData() const { return *this; }  // without what a derived class adds

    // What `other` does not know is kept, and makes no difference.
    void UpdateFrom(const PlayerData& other);
    bool SamePlayerData(const PlayerData& other) const;

    POLYMORPHIC_MODEL(PlayerData)
};

}  // namespace morvik
