/*
 * Registers the protective status effects, pairing those that have instance classes with their
 * configurations and adding the rest as plain markers.
 */
#include "rules/battle/characters/status_effects/control/protections.h"

namespace morvik {

MODEL_MEMBERS(DebuffTypeImmunityStatusConfiguration) = {MEMBER(Immunity), MEMBER(HasClearStatusEffectInfoButton)};

void AddProtectionKinds() {
    AddKind<StatusEffectConfiguration, DebuffShieldStatusInstance>(StatusEffectType::DebuffShield);
    // The one kind here with its own configuration, since it must know which effect type it is
    // immune to.
    AddKind<DebuffTypeImmunityStatusConfiguration, DebuffTypeImmunityStatusInstance>(
        StatusEffectType::DebuffTypeImmunity);
    AddKind<StatusEffectConfiguration, ResistNegationStatusEffectInstance>(StatusEffectType::ResistNegation);
    AddMarkerKind(StatusEffectType::DebuffShieldOnGain);
    AddMarkerKind(StatusEffectType::DebuffReflect);
    AddMarkerKind(StatusEffectType::BuffShield);
    AddMarkerKind(StatusEffectType::ResistManaEffects);
    AddMarkerKind(StatusEffectType::ResistSpecialBlocking);
    AddMarkerKind(StatusEffectType::DodgeNegation);
}

}  // namespace morvik
