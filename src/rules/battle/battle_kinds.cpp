/*
 * Calls the functions that add the battle's kinds, once for the whole process: status effects,
 * special properties, minions, blessings, passive skills, talents and family bonuses.
 * AddBattleKinds() is the one entry; it runs the two lists above it and then the remaining groups,
 * and after a complete run further calls do nothing. Nothing here runs by itself at program start,
 * so what is added here is there only after that call.
 */
#include "rules/battle/characters/blessings/blessings.h"
#include "rules/battle/characters/minions/minion_configuration.h"
#include "rules/battle/characters/status_effects/control/control_effects.h"
#include "rules/battle/characters/status_effects/control/protections.h"
#include "rules/battle/characters/status_effects/delayed/delayed_damage.h"
#include "rules/battle/characters/status_effects/delayed/stored_damage.h"
#include "rules/battle/characters/status_effects/modifiers/number_effects.h"
#include "rules/battle/characters/status_effects/modifiers/stat_modifiers.h"
#include "rules/battle/characters/status_effects/over_time/damage_over_time.h"
#include "rules/battle/characters/status_effects/over_time/recovery_over_time.h"
#include "rules/battle/characters/status_effects/reactive/reactive_effects.h"
#include "rules/battle/characters/status_effects/specials/cast_effects.h"
#include "rules/battle/characters/status_effects/specials/death_effects.h"
#include "rules/battle/kind_configuration.h"
#include "rules/battle/skills/family_bonuses/family_bonuses.h"
#include "rules/battle/skills/passives/passive_skill_configuration.h"
#include "rules/battle/skills/properties/chains/chain_strikes.h"
#include "rules/battle/skills/properties/chains/volleys.h"
#include "rules/battle/skills/properties/choice/special_choice.h"
#include "rules/battle/skills/properties/counts/counted_effects.h"
#include "rules/battle/skills/properties/damage/damage_terms.h"
#include "rules/battle/skills/properties/effects/afterlife.h"
#include "rules/battle/skills/properties/effects/armor_dependent_status_effects.h"
#include "rules/battle/skills/properties/effects/code_slots.h"
#include "rules/battle/skills/properties/effects/extra_effects.h"
#include "rules/battle/skills/properties/effects/health_effects.h"
#include "rules/battle/skills/properties/statuses/status_properties.h"
#include "rules/battle/skills/talents/talent_skill_configuration.h"

namespace morvik {

namespace {

// In both lists a file of kinds joins with one line.
void AddStatusEffectKinds() {
    AddStatModifierKinds();
    AddNumberKinds();
    AddProtectionKinds();
    AddDamageOverTimeKinds();
    AddRecoveryOverTimeKinds();
    AddDelayedDamageKinds();
    AddStoredDamageKinds();
    AddControlKinds();
    AddReactiveKinds();
    AddCastEffectKinds();
    AddDeathEffectKinds();
}

void AddSpecialPropertyKinds() {
    AddDamageTermKinds();
    AddSpecialChoiceKinds();
    AddChainStrikeKinds();
    AddVolleyKinds();
    AddExtraEffectKinds();
    AddHealthEffectKinds();
    AddStatusPropertyKinds();
    AddCountedEffectKinds();
    AddAfterlifeKinds();
    // These two kinds are added directly, without a function for their group: each call pairs a
    // configuration class and an instance class with a SpecialProperty value.
    AddKind<CodeSlotsPropertyConfiguration, CodeSlotsPropertyInstance>(SpecialProperty::CodeSlots);
    AddKind<ArmorDependentStatusEffectsPropertyConfiguration, ArmorDependentStatusEffectsPropertyInstance>(
        SpecialProperty::ArmorDependentStatusEffects);
}

}  // namespace

void AddBattleKinds() {
    // A local static is initialised once, even when several threads arrive together; the others
    // wait until the lists are complete. If one of the calls throws, the static stays
    // uninitialised and the next call starts again from the first list.
    [[maybe_unused]] static const bool added = [] {
        // None of these may call AddBattleKinds() in turn: entering the initialisation of the same
        // static again is undefined behaviour.
        AddStatusEffectKinds();
        AddSpecialPropertyKinds();
        AddMinionKinds();
        AddBlessingKinds();
        AddPassiveSkillKinds();
        AddTalentSkillKinds();
        AddFamilyBonusKinds();
        // The value is never read; it only gives the static something to hold.
        return true;
    }();
}

}  // namespace morvik
