#include "rules/battle/characters/status_effects/modifiers/stat_modifiers.h"

#include "core/support/string_utils.h"

namespace morvik {

MODEL_MEMBERS(AttackModifierStatusConfiguration) = {MEMBER(AttackMultiplierPerMil),
                                                    MEMBER(AttackMultiplierIncrementPerLevelPerMil)};
MODEL_MEMBERS(NormalAttackModifierStatusConfiguration) = {MEMBER(MaxAttackMultiplierPerMil)};
MODEL_MEMBERS(FixedAttackModifierStatusConfiguration) = {MEMBER(BaseAttackIncrement),
                                                         MEMBER(AttackIncrementPerLevelPerMil)};
MODEL_MEMBERS(OpposingElementAttackModifierStatusConfiguration) = {MEMBER(AttackMultiplierPerMil),
                                                                   MEMBER(AttackMultiplierPerLevelPerMil)};
MODEL_MEMBERS(ElementalAttackModifierStatusConfiguration) = {MEMBER(AttackMultiplierPerMil),
                                                             MEMBER(AttackMultiplierIncrementPerLevelPerMil)};
MODEL_MEMBERS(DefenseModifierStatusConfiguration) = {MEMBER(DefenseMultiplierPerMil),
                                                     MEMBER(DefenseMultiplierPerLevelPerMil)};
MODEL_MEMBERS(FixedDefenseModifierStatusConfiguration) = {MEMBER(BaseDefenseIncrement),
                                                          MEMBER(DefenseIncrementPerLevelPerMil)};
MODEL_MEMBERS(SpecialSkillDefenseModifierStatusConfiguration) = {MEMBER(DefenseMultiplierPerMil),
                                                                 MEMBER(DefenseMultiplierIncrementPerLevelPerMil)};
MODEL_MEMBERS(WeakElementDefenseModifierStatusConfiguration) = {MEMBER(DefenseModifierPerMil),
                                                                MEMBER(DefenseModifierPerLevelPerMil)};
MODEL_MEMBERS(ElementalDefenseModifierStatusConfiguration) = {MEMBER(DefenseMultiplierPerMil),
                                                              MEMBER(DefenseMultiplierIncrementPerLevelPerMil)};
MODEL_MEMBERS(WeaponStatsModifierStatusConfiguration) = {MEMBER(AttackMultiplierIncrementPerMil),
                                                         MEMBER(DefenseMultiplierIncrementPerMil)};
MODEL_MEMBERS(AccuracyModifierStatusConfiguration) = {MEMBER(AccuracyIncrementPerMil),
                                                      MEMBER(AccuracyIncrementPerLevelPerMil)};
MODEL_MEMBERS(DodgeModifierStatusConfiguration) = {MEMBER(DodgeModifierPerMil), MEMBER(DodgeModifierPerLevelPerMil)};
MODEL_MEMBERS(CriticalChanceModifierStatusEffectConfiguration) = {MEMBER(CritIncrementPerMil),
                                                                  MEMBER(IncrementPerLevelPerMil)};
MODEL_MEMBERS(ManaGenerationModifierStatusConfiguration) = {MEMBER(ManaGenerationMultiplierPerMil),
                                                            MEMBER(ManaGenerationMultiplierIncrementPerLevelPerMil)};
MODEL_MEMBERS(HealingReceivedModifierStatusConfiguration) = {MEMBER(HealMultiplierPerMil),
                                                             MEMBER(HealMultiplierPerLevelPerMil)};
MODEL_MEMBERS(ArmorReceivedModifierStatusConfiguration) = {MEMBER(ArmorReceivedMultiplierPerMil),
                                                           MEMBER(ArmorReceivedMultiplierPerLevelPerMil)};
MODEL_MEMBERS(SpecialSkillDamageModifierStatusConfiguration) = {MEMBER(DamageMultiplierPerMil),
                                                                MEMBER(DamageMultiplierIncrementPerLevelPerMil)};
MODEL_MEMBERS(DamageReceivedModifierStatusConfiguration) = {MEMBER(DamageMultiplierPerMil),
                                                            MEMBER(DamageMultiplierPerLevelPerMil)};
MODEL_MEMBERS(StatusDamageReceivedModifierStatusConfiguration) = {
    MEMBER(DamageMultiplierPerMil), MEMBER(DamageMultiplierPerLevelPerMil), MEMBER(ShowPassiveStatusEffectIcon)};
MODEL_MEMBERS(ItemDamageModifierStatusConfiguration) = {MEMBER(DamageModifierPerMil),
                                                        MEMBER(DamageModifierPerLevelPerMil)};
MODEL_MEMBERS(ReceivedSpecialDamageModifierStatusConfiguration) = {MEMBER(DamageModifierPerMil),
                                                                   MEMBER(DamageModifierPerLevelPerMil)};

void AddStatModifierKinds() {
    AddKind<AttackModifierStatusConfiguration, AttackModifierStatusInstance>(StatusEffectType::AttackModifier);
    AddKind<AttackModifierStatusConfiguration, WarAttackModifierStatusInstance>(StatusEffectType::WarAttackModifier);
    AddKind<NormalAttackModifierStatusConfiguration, NormalAttackModifierStatusInstance>(
        StatusEffectType::NormalAttackModifier);
    AddKind<FixedAttackModifierStatusConfiguration, FixedAttackModifierStatusInstance>(
        StatusEffectType::FixedAttackModifier);
    AddKind<OpposingElementAttackModifierStatusConfiguration, OpposingElementAttackModifierStatusInstance>(
        StatusEffectType::OpposingElementAttackModifier);
    AddKind<ElementalAttackModifierStatusConfiguration, ElementAttackStatusInstance>(
        StatusEffectType::RedAttackModifier);
    AddKind<ElementalAttackModifierStatusConfiguration, ElementAttackStatusInstance>(
        StatusEffectType::YellowAttackModifier);
    AddKind<ElementalAttackModifierStatusConfiguration, ElementAttackStatusInstance>(
        StatusEffectType::PurpleAttackModifier);
    AddKind<ElementalAttackModifierStatusConfiguration, ElementAttackStatusInstance>(
        StatusEffectType::BlueAttackModifier);
    AddKind<ElementalAttackModifierStatusConfiguration, ElementAttackStatusInstance>(
        StatusEffectType::GreenAttackModifier);
    AddKind<DefenseModifierStatusConfiguration, DefenseModifierStatusInstance>(StatusEffectType::DefenseModifier);
    AddKind<DefenseModifierStatusConfiguration, DefenseModifierStatusInstance>(StatusEffectType::TalentDefenseModifier);
    AddKind<FixedDefenseModifierStatusConfiguration, FixedDefenseModifierStatusInstance>(
        StatusEffectType::FixedDefenseModifier);
    AddKind<SpecialSkillDefenseModifierStatusConfiguration, SpecialSkillDefenseStatusInstance>(
        StatusEffectType::SpecialSkillDefenseModifier);
    AddKind<WeakElementDefenseModifierStatusConfiguration, WeakElementDefenseModifierStatusInstance>(
        StatusEffectType::WeakElementDefenseModifier);
    AddKind<ElementalDefenseModifierStatusConfiguration, ElementDefenseStatusInstance>(
        StatusEffectType::RedDefenseModifier);
    AddKind<ElementalDefenseModifierStatusConfiguration, ElementDefenseStatusInstance>(
        StatusEffectType::YellowDefenseModifier);
    AddKind<ElementalDefenseModifierStatusConfiguration, ElementDefenseStatusInstance>(
        StatusEffectType::PurpleDefenseModifier);
    AddKind<ElementalDefenseModifierStatusConfiguration, ElementDefenseStatusInstance>(
        StatusEffectType::BlueDefenseModifier);
    AddKind<ElementalDefenseModifierStatusConfiguration, ElementDefenseStatusInstance>(
        StatusEffectType::GreenDefenseModifier);
    AddKind<WeaponStatsModifierStatusConfiguration, WeaponStatsModifierStatusInstance>(
        StatusEffectType::WeaponStatsModifier);
    AddKind<AccuracyModifierStatusConfiguration, AccuracyModifierStatusInstance>(StatusEffectType::AccuracyModifier);
    AddKind<DodgeModifierStatusConfiguration, DodgeModifierStatusInstance>(StatusEffectType::DodgeModifier);
    AddKind<CriticalChanceModifierStatusEffectConfiguration, CriticalChanceModifierStatusEffectInstance>(
        StatusEffectType::CriticalChanceModifier);
    AddKind<ManaGenerationModifierStatusConfiguration, ManaGenerationModifierStatusInstance>(
        StatusEffectType::ManaGenerationModifier);
    AddKind<HealingReceivedModifierStatusConfiguration, HealingReceivedModifierStatusInstance>(
        StatusEffectType::HealMultiplier);
    AddKind<ArmorReceivedModifierStatusConfiguration, ArmorReceivedModifierStatusInstance>(
        StatusEffectType::ArmorReceivedMultiplier);
    AddKind<SpecialSkillDamageModifierStatusConfiguration, SpecialSkillDamageStatusInstance>(
        StatusEffectType::SpecialSkillDamageModifier);
    AddKind<DamageReceivedModifierStatusConfiguration, DamageReceivedModifierStatusInstance>(
        StatusEffectType::DamageReceivedModifier);
    AddKind<DamageReceivedModifierStatusConfiguration, DamageReceivedModifierStatusInstance>(
        StatusEffectType::CriticalDamageReceivedModifier);
    AddKind<DamageReceivedModifierStatusConfiguration, DamageReceivedModifierStatusInstance>(
        StatusEffectType::OpposingElementDamageModifier);
    AddKind<StatusDamageReceivedModifierStatusConfiguration, StatusDamageReceivedModifierStatusInstance>(
        StatusEffectType::StatusDamageReceivedModifier);
    AddKind<ItemDamageModifierStatusConfiguration, ItemDamageModifierStatusInstance>(
        StatusEffectType::ItemDamageModifier);
    AddKind<ReceivedSpecialDamageModifierStatusConfiguration, ReceivedSpecialDamageModifierStatusInstance>(
        StatusEffectType::ReceivedSpecialDamageModifier);
}

namespace {

struct ElementalModifierTypes {
    ElementType Element;
    StatusEffectType Attack;
    StatusEffectType Defense;
};

constexpr ElementalModifierTypes ElementalModifiers[] = {
    {ElementType::Red, StatusEffectType::RedAttackModifier, StatusEffectType::RedDefenseModifier},
    {ElementType::Yellow, StatusEffectType::YellowAttackModifier, StatusEffectType::YellowDefenseModifier},
    {ElementType::Purple, StatusEffectType::PurpleAttackModifier, StatusEffectType::PurpleDefenseModifier},
    {ElementType::Blue, StatusEffectType::BlueAttackModifier, StatusEffectType::BlueDefenseModifier},
    {ElementType::Green, StatusEffectType::GreenAttackModifier, StatusEffectType::GreenDefenseModifier},
};

ElementType ElementOfModifier(StatusEffectType type) {
    for (const ElementalModifierTypes& row : ElementalModifiers) {
        if (row.Attack == type || row.Defense == type) return row.Element;
    }
    return ElementType::None;
}

}  // namespace

std::string ElementTextKey(ElementType element) { return "element." + StringUtils::ToLowerInvariant(NameOf(element)); }

std::string AttackModifierStatusConfiguration::GetTextParameterForTalentOrProperty(std::string_view name,
                                                                                   bool isBoss) const {
    if (name == "attack") return FormatValue(ValueFormat::Change, AttackMultiplierPerMil);
    return StatusEffectConfiguration::GetTextParameterForTalentOrProperty(name, isBoss);
}

DescribedValue AttackModifierStatusInstance::Describe(std::string_view name) const {
    if (name == "attack") return DescribedValue::Change(AttackMultiplierPerMil());
    return {};
}

DescribedValue WarAttackModifierStatusInstance::Describe(std::string_view name) const {
    if (name == "stackcount") return DescribedValue::Integer(Level);
    return AttackModifierStatusInstance::Describe(name);
}

DescribedValue NormalAttackModifierStatusInstance::Describe(std::string_view name) const {
    if (name == "maxattack") return DescribedValue::Change(MaxAttackMultiplierPerMil());
    return AttackModifierStatusInstance::Describe(name);
}

std::string FixedAttackModifierStatusConfiguration::GetTextParameterForTalentOrProperty(std::string_view name,
                                                                                        bool isBoss) const {
    if (name == "attack") return FormatValue(ValueFormat::Points, BaseAttackIncrement);
    return StatusEffectConfiguration::GetTextParameterForTalentOrProperty(name, isBoss);
}

DescribedValue FixedAttackModifierStatusInstance::Describe(std::string_view name) const {
    if (name == "attack") return DescribedValue::Points(AttackIncrement());
    return {};
}

std::string OpposingElementAttackModifierStatusConfiguration::GetTextParameterForTalentOrProperty(std::string_view name,
                                                                                                  bool isBoss) const {
    if (name == "attack") return FormatValue(ValueFormat::Change, AttackMultiplierPerMil);
    return StatusEffectConfiguration::GetTextParameterForTalentOrProperty(name, isBoss);
}

DescribedValue OpposingElementAttackModifierStatusInstance::Describe(std::string_view name) const {
    if (name == "damage") return DescribedValue::Change(AttackMultiplierPerMil());
    return {};
}

DescribedValue ElementAttackStatusInstance::Describe(std::string_view name) const {
    if (name == "attack") return DescribedValue::Change(AttackMultiplierPerMil());
    if (name == "element") return DescribedValue::Prepared(ElementTextKey(Element()));
    return {};
}

StatusEffectType ElementalAttackModifierStatusConfiguration::ElementToStatusEffectType(ElementType element) {
    for (const ElementalModifierTypes& row : ElementalModifiers) {
        if (row.Element == element) return row.Attack;
    }
    return StatusEffectType::None;
}

ElementType ElementalAttackModifierStatusConfiguration::Element() const { return ElementOfModifier(StatusEffect()); }

std::string DefenseModifierStatusConfiguration::GetTextParameterForTalentOrProperty(std::string_view name,
                                                                                    bool isBoss) const {
    if (name == "defense") return FormatValue(ValueFormat::Change, DefenseMultiplierPerMil);
    return StatusEffectConfiguration::GetTextParameterForTalentOrProperty(name, isBoss);
}

DescribedValue DefenseModifierStatusInstance::Describe(std::string_view name) const {
    if (name == "defense") return DescribedValue::Change(DefenseMultiplierPerMil());
    return {};
}

std::string FixedDefenseModifierStatusConfiguration::GetTextParameterForTalentOrProperty(std::string_view name,
                                                                                         bool isBoss) const {
    if (name == "defense") return FormatValue(ValueFormat::Points, BaseDefenseIncrement);
    return StatusEffectConfiguration::GetTextParameterForTalentOrProperty(name, isBoss);
}

DescribedValue FixedDefenseModifierStatusInstance::Describe(std::string_view name) const {
    if (name == "defense") return DescribedValue::Points(DefenseIncrement());
    return {};
}

std::string SpecialSkillDefenseModifierStatusConfiguration::GetTextParameterForTalentOrProperty(std::string_view name,
                                                                                                bool isBoss) const {
    if (name == "primaryeffect" || name == "secondaryeffect" || name == "specialskilldefense") {
        return FormatValue(ValueFormat::Change, DefenseMultiplierPerMil);
    }
    return StatusEffectConfiguration::GetTextParameterForTalentOrProperty(name, isBoss);
}

DescribedValue SpecialSkillDefenseStatusInstance::Describe(std::string_view name) const {
    if (name == "specialskilldefense") return DescribedValue::Change(DefenseMultiplierPerMil());
    return {};
}

std::string WeakElementDefenseModifierStatusConfiguration::GetTextParameterForTalentOrProperty(std::string_view name,
                                                                                               bool isBoss) const {
    if (name == "primaryeffect" || name == "secondaryeffect") {
        return FormatValue(ValueFormat::Change, DefenseModifierPerMil);
    }
    return StatusEffectConfiguration::GetTextParameterForTalentOrProperty(name, isBoss);
}

DescribedValue WeakElementDefenseModifierStatusInstance::Describe(std::string_view name) const {
    if (name == "defensemodifier") return DescribedValue::Change(DefenseMultiplierPerMil());
    return {};
}

DescribedValue ElementDefenseStatusInstance::Describe(std::string_view name) const {
    if (name == "defense") return DescribedValue::Change(DefenseMultiplierPerMil());
    if (name == "element") return DescribedValue::Prepared(ElementTextKey(Element()));
    return {};
}

StatusEffectType ElementalDefenseModifierStatusConfiguration::ElementToStatusEffectType(ElementType element) {
    for (const ElementalModifierTypes& row : ElementalModifiers) {
        if (row.Element == element) return row.Defense;
    }
    return StatusEffectType::None;
}

ElementType ElementalDefenseModifierStatusConfiguration::Element() const { return ElementOfModifier(StatusEffect()); }

DescribedValue WeaponStatsModifierStatusInstance::Describe(std::string_view name) const {
    if (name == "attack") return DescribedValue::Increment(AttackMultiplierIncrementPerMil());
    if (name == "defense") return DescribedValue::Increment(DefenseMultiplierIncrementPerMil());
    return {};
}

DescribedValue AccuracyModifierStatusInstance::Describe(std::string_view name) const {
    if (name == "accuracy") return DescribedValue::Increment(AccuracyIncrementPerMil());
    return {};
}

DescribedValue DodgeModifierStatusInstance::Describe(std::string_view name) const {
    if (name == "dodge") return DescribedValue::Increment(DodgeModifierPerMil());
    return {};
}

DescribedValue CriticalChanceModifierStatusEffectInstance::Describe(std::string_view name) const {
    if (name == "crit") return DescribedValue::Increment(CritIncrementPerMil());
    return {};
}

std::string ManaGenerationModifierStatusConfiguration::GetTextParameterForTalentOrProperty(std::string_view name,
                                                                                           bool isBoss) const {
    if (name == "manaregen") return FormatValue(ValueFormat::Change, ManaGenerationMultiplierPerMil);
    return StatusEffectConfiguration::GetTextParameterForTalentOrProperty(name, isBoss);
}

DescribedValue ManaGenerationModifierStatusInstance::Describe(std::string_view name) const {
    if (name == "manaregen") return DescribedValue::Change(ManaGenerationMultiplierPerMil());
    return {};
}

DescribedValue HealingReceivedModifierStatusInstance::Describe(std::string_view name) const {
    if (name == "healing") return DescribedValue::Change(HealMultiplierPerMil());
    return {};
}

DescribedValue ArmorReceivedModifierStatusInstance::Describe(std::string_view name) const {
    if (name == "armormultiplier") return DescribedValue::Change(ArmorReceivedMultiplierPerMil());
    return {};
}

std::string SpecialSkillDamageModifierStatusConfiguration::GetTextParameterForTalentOrProperty(std::string_view name,
                                                                                               bool isBoss) const {
    if (name == "specialskilldamage") return FormatValue(ValueFormat::Percent, DamageMultiplierPerMil);
    if (name == "specialskilldamageperlevel") {
        return FormatValue(ValueFormat::Percent, DamageMultiplierIncrementPerLevelPerMil);
    }
    return StatusEffectConfiguration::GetTextParameterForTalentOrProperty(name, isBoss);
}

DescribedValue SpecialSkillDamageStatusInstance::Describe(std::string_view name) const {
    if (name == "specialskilldamage") return DescribedValue::Change(DamageMultiplierPerMil());
    return {};
}

std::string DamageReceivedModifierStatusConfiguration::GetTextParameterForTalentOrProperty(std::string_view name,
                                                                                           bool isBoss) const {
    if (name == "attack") return FormatValue(ValueFormat::Change, DamageMultiplierPerMil);
    return StatusEffectConfiguration::GetTextParameterForTalentOrProperty(name, isBoss);
}

DescribedValue DamageReceivedModifierStatusInstance::Describe(std::string_view name) const {
    if (name == "damage") return DescribedValue::Change(DamageMultiplierPerMil());
    return {};
}

std::string StatusDamageReceivedModifierStatusConfiguration::GetTextParameterForTalentOrProperty(std::string_view name,
                                                                                                 bool isBoss) const {
    if (name == "primaryeffect" || name == "secondaryeffect") {
        return FormatValue(ValueFormat::Change, DamageMultiplierPerMil);
    }
    return StatusEffectConfiguration::GetTextParameterForTalentOrProperty(name, isBoss);
}

DescribedValue StatusDamageReceivedModifierStatusInstance::Describe(std::string_view name) const {
    if (name == "damagemultiplier") return DescribedValue::Change(DamageReceivedModifierPerMil());
    return {};
}

std::string ItemDamageModifierStatusConfiguration::GetTextParameterForTalentOrProperty(std::string_view name,
                                                                                       bool isBoss) const {
    if (name == "primaryeffect" || name == "secondaryeffect") {
        return FormatValue(ValueFormat::Change, DamageModifierPerMil);
    }
    return StatusEffectConfiguration::GetTextParameterForTalentOrProperty(name, isBoss);
}

DescribedValue ItemDamageModifierStatusInstance::Describe(std::string_view name) const {
    if (name == "damagemodifier") return DescribedValue::Change(DamageMultiplierPerMil());
    return {};
}

std::string ReceivedSpecialDamageModifierStatusConfiguration::GetTextParameterForTalentOrProperty(std::string_view name,
                                                                                                  bool isBoss) const {
    if (name == "primaryeffect" || name == "secondaryeffect") {
        return FormatValue(ValueFormat::Change, DamageModifierPerMil);
    }
    return StatusEffectConfiguration::GetTextParameterForTalentOrProperty(name, isBoss);
}

DescribedValue ReceivedSpecialDamageModifierStatusInstance::Describe(std::string_view name) const {
    if (name == "damagemodifier") return DescribedValue::Change(DamageModifierPerMil());
    return {};
}

}  // namespace morvik
