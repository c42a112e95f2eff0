/*
 * Works out which status effect a masterwork rule gives one weapon in its next battle, and how
 * many boosted battles it has left. The rule comes from the started line's configuration and the
 * battles already fought from its QuestLineProgress. EffectOf reduces the answer to the effect's
 * id, which is empty where no rule applies.
 */
#include "rules/map/quests/weapon_boost.h"

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_properties.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/model/teams/team_definition.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/state/game_progress.h"

namespace morvik {

std::optional<WeaponBoost> WeaponBoost::Of(const GameProgress& progress, int32_t activeQuestLineId,
                                           const std::string& ownedWeaponId) {
    if (activeQuestLineId == QuestLineConfiguration::NoQuestLineId ||
        ownedWeaponId == TeamMemberDefinition::DefaultWeaponId)
        return {};
    const QuestLineProgress* played = progress.Quests->GetProgress(activeQuestLineId);
    const QuestLineConfiguration* line = played ? progress.Config->Quests->LineOf(*played) : nullptr;
    if (!line || line->Quests.empty()) return {};

    std::optional<WeaponBoost> boost;
    // Only the first quest is looked at, so the rule must stand there to be found. If it has
    // several such properties, the last one wins.
    for (const std::string& propertyId : line->Quests.front().Level.PropertyIds()) {
        const LevelPropertyConfiguration& property =
            *GLH::Resolve(propertyId, progress.Config->Battle->LevelProperties);
        if (property.PropertyType() != LevelPropertyType::MasterworkBoost) continue;
        const auto& rule = static_cast<const MasterworkBoostPropertyConfiguration&>(property);
        // With a boost count of 3, one battle fought leaves 2; after five it is -2, which still
        // means cooling down.
        const int32_t left = rule.WeaponBoostBattleCount - played->GetBattlesUsedCount(ownedWeaponId);
        boost = {rule.GetBoostStatusEffectId(progress.Weapons->GetOwnedWeaponConfiguration(ownedWeaponId), left > 0),
                 left};
    }
    return boost;
}

}  // namespace morvik
