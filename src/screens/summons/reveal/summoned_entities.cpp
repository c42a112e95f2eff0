/*
 * Answers questions about what a draw gave: which hero stands behind an entity, whether it is the
 * bonus of the month or belongs to an event, and which text announces it. It also tidies the lists
 * for display. The functions keep no state and work on the configuration or progress passed in;
 * HeroOf and OriginOf supply the lookups that the bonus and event checks build on.
 */
#include "screens/summons/reveal/summoned_entities.h"

#include <algorithm>

#include "client/content/localisation/language_keys.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_state.h"
#include "rules/map/level_id.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/rewards/entity_values.h"
#include "rules/state/game_progress.h"

namespace morvik::SummonedEntities {

namespace {

std::string OriginOf(const EntityIdWithAmount& entity, const BattleConfiguration& battle) {
    if (entity.Type == EntityType::Hero) return battle.GetHeroConfig(entity.Id.value()).Origin;
    return entity.Type == EntityType::Weapon ? battle.GetWeaponConfig(entity.Id.value()).Origin : "";
}

}  // namespace

// Points into the configuration, which keeps ownership. Null stands for anything that is neither a
// hero nor a costume.
const HeroConfiguration* HeroOf(const EntityIdWithAmount& entity, const LogicConfiguration& config) {
    if (entity.Type == EntityType::Hero) return &config.Battle->GetHeroConfig(entity.Id.value());
    const CostumeItemConfiguration* const costume = TryResolveAsCostumeItem(entity, config);
    return costume ? &config.Battle->GetHeroConfig(costume->CostumeId) : nullptr;
}

bool IsBonusSummon(const EntityIdWithAmount& entity, const GameProgress& progress) {
    const auto type = entity.Type == EntityType::Hero ? BonusSummonType::MonthlyHero : BonusSummonType::MonthlyWeapon;
    const auto* const month =
        progress.Config->Shop->Lottery.MonthlyBonusSummon.GetActiveBonusSummon(type, progress.Time);
    return month && month->Id == OriginOf(entity, *progress.Config->Battle);
}

bool IsEventEntity(const EntityIdWithAmount& entity, const GameProgress& progress) {
    const HeroConfiguration* const hero = HeroOf(entity, *progress.Config);
    if (hero && (entity.Type == EntityType::Item || hero->Season != MapSeasons::Season1)) return true;
    const std::string origin = OriginOf(entity, *progress.Config->Battle);
    // Every string starts with an empty one, so without this check such an entity would match any
    // major event.
    if (origin.empty()) return false;
    const auto events = progress.Events->GetRecentActiveEvents(
        [](const GenericEventDefinition& event) { return EventTypeUtils::IsMajorEvent(event.Type); });
    return std::ranges::any_of(events,
                               [&](const GenericEventDefinition* event) { return event->Id.starts_with(origin); });
}

std::string EventDrawText(const EntityIdWithAmount& entity, const GameProgress& progress) {
    const HeroConfiguration* const hero = HeroOf(entity, *progress.Config);
    if (!IsEventEntity(entity, progress)) {
        // A monthly hero outside any event counts as a legend when it is not the bonus of the
        // active month.
        const bool legend = hero && hero->Origin.starts_with("MonthlyHero") && !IsBonusSummon(entity, progress);
        return legend ? "summon.eventdraw.legends" : "";
    }
    // Tested before the season, so a costume keeps its own text whatever season its hero has.
    if (hero && hero->IsCostume()) return "summon.eventdraw.costume";
    if (hero && hero->Season != MapSeasons::Season1) return "summon.eventdraw." + Language::Lower(hero->Season);
    return "summon.eventdraw";
}

Entities RemoveHeroesWhoseCostumeIsAdded(Entities entities, const LogicConfiguration& config) {
    // Walks over a copy, because the erase below would invalidate the iterators of the list being
    // shortened. One costume removes at most one hero: of hero A, costume of A, hero A, the
    // costume and the second A stay.
    for (const EntityIdWithAmount& entity : Entities(entities)) {
        const CostumeItemConfiguration* const costume = TryResolveAsCostumeItem(entity, config);
        if (!costume) continue;
        const auto wearer =
            std::ranges::find_if(entities, [&](const auto& other) { return other.Id == costume->ParentHeroId; });
        if (wearer != entities.end()) entities.erase(wearer);
    }
    return entities;
}

Entities InDisplayOrder(const Entities& entities, const LogicConfiguration& config) {
    Entities front, rest;
    for (size_t i = 0; i < entities.size(); i++) {
        const EntityIdWithAmount& entity = entities[i];
        const auto* const nextCostume =
            i + 1 < entities.size() ? TryResolveAsCostumeItem(entities[i + 1], config) : nullptr;
        // A hero moves to the front if its costume comes directly after it, and costumes move
        // there anyway; both groups keep their order. Weapon W, hero A, costume of A, hero B
        // becomes A, costume of A, W, B.
        const bool wearsNext = entity.Type == EntityType::Hero && nextCostume && entity.Id == nextCostume->ParentHeroId;
        (wearsNext || TryResolveAsCostumeItem(entity, config) ? front : rest).push_back(entity);
    }
    front.insert(front.end(), rest.begin(), rest.end());
    return front;
}

}  // namespace morvik::SummonedEntities
