/*
 * Looks up the hero or costume named by the two ids afresh on each call, and its configuration by
 * the id found there, so callers see the latest progress.
 */
#include "screens/heroes/upgrade/owned_hero_activity.h"

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/state/game_progress.h"

namespace morvik {

COMPONENT_FIELDS(OwnedHeroActivity) = {};

const HeroDefinition& OwnedHeroActivity::Hero() const {
    return engine::Existing(Progress().Heroes->GetOwnedHeroDefinition(OwnedHeroId, CostumeId));
}

const HeroConfiguration& OwnedHeroActivity::HeroConfig() const {
    return Progress().Config->Battle->GetHeroConfig(Hero().Id);
}

}  // namespace morvik
