/*
 * Answers a battle's questions about a weapon by combining its catalogue entry with the definition
 * held in the instance. Stats are computed anew on each call, and passive effects are created
 * afresh.
 */
#include "rules/model/weapons/weapon_instance.h"

#include "rules/battle/characters/status_effects/status_effect_configuration.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"

namespace morvik {

int32_t WeaponInstance::GetStatValuePerMil(CharacterStat stat) const {
    return _configuration->GetStatValueAtLevelPerMil(stat, _definition, *_levelUpConfiguration);
}

bool WeaponInstance::HasPassive(WeaponPassiveType passiveType) const {
    // PassiveProperty is null for weapons without a passive, so it is tested before its type.
    return _configuration->PassiveProperty && _configuration->PassiveProperty->WeaponPassive == passiveType;
}

std::optional<std::vector<std::shared_ptr<StatusEffectInstance>>> WeaponInstance::GetPassiveStatusEffects(
    const BattleConfiguration& configuration) const {
    const WeaponPassiveConfiguration* passive = _configuration->PassiveProperty.get();
    // nullopt means no passive at all; a passive with an empty id list gives an empty vector
    // instead.
    if (!passive) return std::nullopt;
    const StatusEffectArguments arguments = {.Level = passive->GetStatusEffectLevel(_definition),
                                             .TurnsDuration = passive->StatusEffectTurnsDuration};
    std::vector<std::shared_ptr<StatusEffectInstance>> effects;
    for (const std::string& id : passive->StatusEffectIds) {
        effects.push_back(GLH::Resolve(id, configuration.StatusEffects)->CreateInstance(arguments));
    }
    return effects;
}

}  // namespace morvik
