#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "core/json/enum_names.h"
#include "core/json/model.h"

namespace morvik {

// The kinds of things that rewards, costs and contents consist of. Gold is the premium currency.
MORVIK_ENUM(EntityType, None, Food, Iron, Item, Hero, Weapon, Gold, Recruits, Xp, Avatar, VipPass, AvatarBackground,
            AvatarPin, SeasonPass, ChallengeSeasonPoints, ValorChest, ValorBundleAvatarFrame, HeroCapIncrease,
            WeaponCapIncrease, TeamSlot, VipBoost, HeroWithCostume)

// One entry of a reward, a cost or a content list.
class EntityIdWithAmount {
public:
    EntityType Type = EntityType::None;
    std::optional<std::string> Id;  // none for currencies, resources, experience, points, caps and slots
    int32_t Amount = 0;

    std::string ToString() const;

    bool operator==(const EntityIdWithAmount&) const = default;

    MODEL(EntityIdWithAmount)
};

}  // namespace morvik
