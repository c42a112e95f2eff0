/*
 * Reads heroes, battle forms and families from JSON and answers what depends on the rest of the
 * rules. A costume leaves the choice of its bonus tables to the hero named by ParentHeroId, found
 * through the battle configuration. When a character changes form in battle, a new configuration
 * is built from the form and the character it replaces.
 */
#include "rules/model/heroes/configuration/hero_configuration.h"

#include <algorithm>
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/weapons/weapon_level_up_configuration.h"

namespace morvik {

MODEL_MEMBERS(HeroConfiguration) = {
    MEMBER(Rarity),
    MEMBER(SpecialId),
    MEMBER(Origin, OrEmpty),
    MEMBER(IsTrainer),
    MEMBER(CanBeReceivedDate, Optional),
    MEMBER(FeaturedInUi, Optional),
    MEMBER(ParentHeroId, OrEmpty),
    MEMBER(CostumeBonusesId, OrEmpty),
    MEMBER(MaxLevelCostumeBonusesId, OrEmpty),
};
MODEL_MEMBERS(AlternativeFormConfiguration) = {
    MEMBER(InheritedBaseHealthPercentagePerMil),
    MEMBER(MaximumBaseHealth),
    MEMBER(InheritedBonusAttackPerMil, Optional),
    MEMBER(InheritedBonusDefensePerMil, Optional),
};
MODEL_MEMBERS(FamilyConfiguration) = {
    MEMBER(Id),
    MEMBER(PassiveSet, OrEmpty),
    MEMBER(BonusSet, OrEmpty),
    MEMBER(FamilySpecialId, OrEmpty),
    MEMBER(SpecialTriggerChancePerMil, Optional),
};

// Health is inherited by share and capped, while attack and defense add a share to the form's own
// base. The costume bonus ids are not copied and stay empty.
std::shared_ptr<HeroConfiguration> HeroConfiguration::FromAlternativeForm(const AlternativeFormConfiguration& form,
                                                                          const CharacterInstance& replaced) {
    auto hero = std::make_shared<HeroConfiguration>();
    hero->Id = form.Id;
    hero->SpecialId = form.SpecialId;
    hero->Families = form.Families;
    hero->Rarity = 1;
    hero->Element = replaced.Element();
    // With 250 per mil, a maximum health of 1200 gives 300; a cap of 280 would lower that to 280.
    hero->BaseHealth =
        std::min(replaced.CurrentMaxHealth * form.InheritedBaseHealthPercentagePerMil / 1000, form.MaximumBaseHealth);
    // A form attack of 100 and 150 per mil of a replaced 700 give 205.
    hero->BaseAttack = form.BaseAttack + replaced.BaseAttack * form.InheritedBonusAttackPerMil / 1000;
    hero->BaseDefense = form.BaseDefense + replaced.BaseDefense * form.InheritedBonusDefensePerMil / 1000;
    hero->MaxMana = form.MaxMana;
    hero->CharacterProperty = form.CharacterProperty;
    hero->DodgePerMil = form.DodgePerMil;
    hero->CriticalChancePerMil = form.CriticalChancePerMil;
    hero->VersionSafe = true;
    return hero;
}

// Reads the parent's field directly, so a table named on the costume itself has no effect.
std::string HeroConfiguration::GetCostumeBonusesId(const BattleConfiguration& battle) const {
    return IsCostume() ? battle.GetHeroConfig(ParentHeroId).CostumeBonusesId : CostumeBonusesId;
}

std::string HeroConfiguration::GetMaxLevelCostumeBonusesId(const BattleConfiguration& battle) const {
    return IsCostume() ? battle.GetHeroConfig(ParentHeroId).MaxLevelCostumeBonusesId : MaxLevelCostumeBonusesId;
}

// The stats come from the catalogue entry with this Id, not from this object, so the Id must be
// known there.
int32_t HeroConfiguration::GetMaxHealthWithWeapon(const LogicConfiguration& config, const WeaponDefinition& weapon,
                                                  const HeroDefinition& hero) const {
    const BattleConfiguration& battle = *config.Battle;
    return battle.GetHeroConfig(Id).GetStats(config, hero, true).Health +
           battle.GetWeaponConfig(weapon.Id).GetStats(weapon, *config.WeaponLevelUp).Health;
}

}  // namespace morvik
