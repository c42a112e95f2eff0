#pragma once

#include "rules/model/heroes/owned_hero.h"
#include "screens/heroes/upgrade/upgrade_activity.h"

namespace morvik {

class HeroConfiguration;

// Base of the screens about one of the player's heroes, or about one of its costumes.
class OwnedHeroActivity : public UpgradeActivity {
public:
    std::string OwnedHeroId;
    OptionalCostumeId CostumeId;

    const HeroDefinition& Hero() const;  // or its costume; valid until the next operation
    const HeroConfiguration& HeroConfig() const;

    COMPONENT(OwnedHeroActivity, UpgradeActivity)
};

}  // namespace morvik
