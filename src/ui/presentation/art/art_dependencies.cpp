/*
 * Works out from the battle configuration which further art and sounds a hero or special brings
 * along, and yields their loads one by one to whoever runs the routine. The helpers at the top
 * turn a special into minion or form ids, and the routines pass these ids on to the caches of the
 * bundled art. GetBundleDependencies loads nothing and only collects bundle names from a template.
 */
#include "ui/presentation/art/art_dependencies.h"

#include "engine/assets/assets.h"
#include "engine/drawing/texture.h"
#include "engine/scene/template.h"
#include "rules/battle/characters/status_effects/specials/death_effects.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/character_special_configuration.h"
#include "rules/battle/skills/properties/counts/counted_effects.h"
#include "rules/battle/skills/properties/effects/afterlife.h"
#include "rules/common/glh.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/toolkit/graphics/bundled_canvas_sprite.h"

namespace morvik::CommonUtils {

namespace {

// Picks the properties of one type by dynamic_cast and reads from each the string member that the
// caller points to, so one loop serves different property classes.
template <class Property>
std::vector<std::string> IdsInProperties(const CharacterSpecialConfiguration& special,
                                         const BattleConfiguration& battle, std::string Property::*named) {
    std::vector<std::string> ids;
    // Guards the dereference of PropertyIds below.
    if (!special.HasProperty()) return ids;
    for (const std::string& id : *special.PropertyIds) {
        const auto* property = dynamic_cast<const Property*>(GLH::Resolve(id, battle.SpecialProperties).get());
        if (property) ids.push_back(property->*named);
    }
    return ids;
}

// The minion that the special summons directly comes first, then those summoned per kill. An id
// found both ways is listed twice.
std::vector<std::string> MinionsOf(const CharacterSpecialConfiguration& special, const BattleConfiguration& battle) {
    std::vector<std::string> ids =
        IdsInProperties(special, battle, &SummonMinionPerKillSpecialPropertyConfiguration::MinionId);
    if (special.HasMinion()) ids.insert(ids.begin(), *special.SummonedMinionId);
    return ids;
}

std::vector<std::string> AlternativeFormsOf(const CharacterSpecialConfiguration& special,
                                            const BattleConfiguration& battle) {
    std::vector<std::string> ids =
        IdsInProperties(special, battle, &ReincarnationSpecialPropertyConfiguration::AlternativeFormId);
    // The ids from the properties must survive this exit, since a special can reincarnate without
    // having any status effect.
    if (!special.HasStatusEffect()) return ids;
    for (const StatusEffectDefinition& effect : *special.StatusEffects) {
        const auto* revival =
            dynamic_cast<const ReviveOnDeathStatusConfiguration*>(GLH::Resolve(effect.Id, battle.StatusEffects).get());
        if (revival && revival->HasAlternativeForm()) ids.push_back(*revival->AlternativeFormIdAfterDeath);
    }
    return ids;
}

}  // namespace

// All loads are started before the first is awaited, so they overlap and the wait is about that of
// the slowest rather than the sum.
Routine LoadBattlePages() {
    std::vector<std::shared_ptr<engine::AssetLoad<engine::Sprite>>> loads;
    for (const char* onePerPage : {"slot_frame", "tile_purple", "fx_burst", "icon_critical", "bar_frame", "hud_dock",
                                   "portrait_retired_soldier", "minion_guard_drone"})
        loads.push_back(engine::Assets::LoadAsync<engine::Sprite>(onePerPage));
    for (const auto& load : loads) co_yield load;
}

// The id is taken by value because the routine is still running after the caller's string may be
// gone.
Routine LoadMinionDataIfNeeded(std::string heroId, const BattleConfiguration& battle,
                               const BattleClientConfiguration& looks) {
    for (const std::string& id :
         MinionsOf(*battle.CharacterSpecials.Item(battle.Heroes.Item(heroId)->SpecialId), battle)) {
        // A minion without client data is skipped, and the others still load.
        if (const MinionClientData* minion = looks.GetMinionData(id))
            co_yield BundledSpecialData::LoadOrGetFromCache(minion->SummonEffectSound, battle);
    }
}

Routine LoadAlternativeFormHeroes(std::string specialId, const BattleConfiguration& battle) {
    for (const std::string& id : AlternativeFormsOf(*battle.CharacterSpecials.Item(specialId), battle)) {
        // This pins the form's art before it loads, so that later loads do not push it out of the
        // small hero cache.
        Routine art = BundledHeroData::LoadAndPinInCache(id);
        co_yield std::move(art);
        // A form has a special of its own, and it is that special's sounds that are loaded, not
        // those of specialId.
        co_yield BundledSpecialData::LoadOrGetFromCache(battle.AlternativeForms.Item(id)->SpecialId, battle);
    }
}

// A set, so sprites that share a bundle give one name. The result holds at most three names.
std::set<std::string> GetBundleDependencies(const engine::Template& art) {
    std::set<std::string> bundles;
    const std::vector<BundledCanvasSprite*> sprites = art.Root().GetAllInDescendants<BundledCanvasSprite>();
    // With five sprites only indexes 0 and 1 are read; with one or none the size check ends the
    // loop first.
    for (size_t i = 0; i < sprites.size() && i < 2; i++) bundles.insert(sprites[i]->BundleName());
    if (const auto enemy = art.Root().GetInDescendants<BundledEnemy>()) bundles.insert(enemy->BundleName());
    return bundles;
}

}  // namespace morvik::CommonUtils
