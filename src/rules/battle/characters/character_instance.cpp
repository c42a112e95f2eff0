/*
 * Builds a fighter's starting state from its configuration, definition, weapon and blessings, and
 * answers basic questions about it. The constructor only stores what it is given; Init then
 * derives the numbers and creates the skills. Init passes the stats down a chain whose later steps
 * read members filled by earlier ones, so its order matters. Weapon values arrive per mil: flat
 * stats divide them by 1000, while rates, themselves per mil, add them unchanged. The setters
 * adjust health, mana, attack and defense afterwards, and two helpers create the step records
 * about this character.
 */
#include "rules/battle/characters/character_instance.h"

#include <algorithm>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/blessings/blessings.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/battle/skills/family_bonuses/family_bonuses.h"
#include "rules/battle/skills/passives/passive_skill_instance.h"
#include "rules/battle/skills/properties/choice/special_choice.h"
#include "rules/battle/skills/talents/talent_skill_instance.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_properties.h"
#include "rules/model/heroes/configuration/character_configuration.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/weapons/weapon_instance.h"

namespace morvik {

// The parameters are moved from first, so later initialisers must read the members
// BaseConfiguration and BaseDefinition instead. _families is a view into the configuration's own
// list and stays valid because BaseConfiguration holds that configuration for the character's
// whole life.
CharacterInstance::CharacterInstance(bool isEnemy, std::shared_ptr<const CharacterConfiguration> characterConfig,
                                     std::shared_ptr<const CharacterDefinition> definition,
                                     const CharacterArguments& arguments)
    : BaseConfiguration(std::move(characterConfig)),
      BaseDefinition(std::move(definition)),
      Index(arguments.Index),
      IsReplacement(arguments.IsReplacement),
      _battleLogic(arguments.Battle),
      _config(arguments.Config),
      _battleConfig(*arguments.Config.Battle),
      _isEnemy(isEnemy),
      _element(Present(BaseConfiguration).Element),
      _weapon(arguments.Weapon),
      _families(BaseConfiguration->Families) {}

CharacterInstance::~CharacterInstance() = default;

void CharacterInstance::Init(const CharacterArguments& arguments) {
    const CharacterStats stats = BaseConfiguration->GetStats(_config, Present(BaseDefinition), true);
    InitializeTalentAndFamilyBonuses(stats);
    // Must precede the health step, which scales MaxHealth by the HpBonus blessing. Enemies skip
    // it, so their blessing slots stay empty.
    if (!IsEnemy()) InitializeBlessings(arguments.BlessingsToAmounts);
    InitializeHealthManaAndArmor(stats);
    InitializeAttackDefenseAndRates(stats, arguments.BaseAttackMultiplier);
    AddFamilyStatusEffects();
    // Passive skills and specials are both built with Attack, so they have to follow the step that
    // sets it.
    _passiveSkills = BaseConfiguration->GetPassiveSkills(_battleConfig, Attack, this);
    if (arguments.SpecialConfig) InitializeSpecials(*arguments.SpecialConfig);
    // Comes after InitializeSpecials, which fills RandomSpecialInstances.
    ResetCustomSpecialsIfNeeded(_battleLogic.Random, true);
}

void CharacterInstance::InitializeTalentAndFamilyBonuses(const CharacterStats& stats) {
    // Without a class there is no talent to look up, and TalentSkill stays null.
    if (HeroClass() != HeroClassType::None) {
        const std::string& talentId = _config.HeroClass->ClassTalents.Item(HeroClass())->TalentSkillId;
        TalentSkill = _battleConfig.TalentSkills.Item(talentId)->CreateInstance(
            this, _battleConfig, stats.TalentSkillActivationPerMil, &_battleLogic.Random);
    }
    for (const std::string& family : _families) {
        // Creates one instance for each pair of family and bonus id; empty ids in a bonus set are
        // skipped.
        for (const std::string& bonusId : _battleConfig.Families.Item(family)->BonusSet) {
            if (bonusId.empty()) continue;
            _familyBonuses.push_back(
                _battleConfig.FamilyBonuses.Item(bonusId)->CreateInstance(family, _battleConfig, 1));
        }
    }
}

void CharacterInstance::InitializeBlessings(const BlessingAmounts* blessingsToAmounts) {
    if (!blessingsToAmounts) return;
    for (const auto& [blessing, amount] : *blessingsToAmounts) {
        // The blessing's type is its slot, so a second blessing of the same type would replace the
        // first.
        At(Blessings, static_cast<int32_t>(blessing->Blessing())) =
            blessing->CreateInstance(this, amount, &_battleLogic, _battleConfig);
    }
}

void CharacterInstance::InitializeHealthManaAndArmor(const CharacterStats& stats) {
    if (TalentsActive()) {
        // The bonus is the gap between health with talents and health without: 1500 against 1380
        // gives 120. With no unlocked node it stays 0.
        TalentHealthBonus = stats.Health - BaseConfiguration->GetStats(_config, *BaseDefinition, false).Health;
    }
    WeaponHealthBonus = GetWeaponStatValuePerMil(CharacterStat::Health) / 1000;
    OriginalMaxHealth = stats.Health + WeaponHealthBonus;
    // Widened to 64 bits because the product can pass the 32-bit limit before the division. With
    // stats.Health 1500, a weapon bonus of 50 and a multiplier of 1100, 1550 becomes 1705.
    MaxHealth =
        static_cast<int32_t>(int64_t{BlessingMultiplierPerMil(BlessingType::HpBonus)} * OriginalMaxHealth / 1000);
    CurrentHealth = CurrentMaxHealth = BattleMaxHealth = MaxArmor = MaxHealth;
    // Starting armour is a share of stats.Health alone, without weapon or blessing, although
    // MaxArmor equals the full MaxHealth. At 200 per mil, 1500 health gives 300 armour.
    CurrentArmor = stats.Health * BaseConfiguration->ArmorPerMil / 1000;

    const auto* speed = _battleLogic.FindLevelProperty<ManaSpeedChangerLevelPropertyEffectConfiguration>(
        LevelPropertyType::ManaSpeedChanger);
    // A mana speed property of the level replaces the character's own maximum; the weapon's mana
    // is added in both cases.
    MaxMana = speed ? _battleConfig.ManaSpeedToManaPoints(speed->ManaSpeed) : OriginalMaxMana();
    MaxMana += GetWeaponStatValuePerMil(CharacterStat::Mana) / 1000;
}

void CharacterInstance::InitializeAttackDefenseAndRates(const CharacterStats& stats, int32_t baseAttackMultiplier) {
    const auto weapon = [this](CharacterStat stat) { return GetWeaponStatValuePerMil(stat); };
    // The multiplier covers the weapon's share too: (700 + 50000 / 1000) * 1200 / 1000 = 900.
    // Defense has no such multiplier.
    Attack = BaseAttack = (stats.Attack + weapon(CharacterStat::Attack) / 1000) * baseAttackMultiplier / 1000;
    Defense = BaseDefense = stats.Defense + weapon(CharacterStat::Defense) / 1000;
    _baseCriticalChancePerMil = stats.CriticalChancePerMil + weapon(CharacterStat::CriticalChance);
    _baseArmorBonusDamagePerMil = stats.ArmorBonusDamagePerMil + weapon(CharacterStat::ArmorDamage);
    _baseDodgePerMil = stats.DodgePerMil + weapon(CharacterStat::Dodge);
    _baseResistancePerMil = stats.ResistancePerMil + weapon(CharacterStat::Resistance);
    _baseAccuracyPerMil = stats.AccuracyPerMil + weapon(CharacterStat::Accuracy);
    _baseArmorPiercingPerMil = stats.ArmorPiercingPerMil + weapon(CharacterStat::ArmorPiercing);
    _healingBonusPerMil = stats.HealingBonusPerMil;
    _manaBonusPerMil = stats.ManaBonusPerMil;
}

void CharacterInstance::InitializeSpecials(const CharacterSpecialConfiguration& specialConfig) {
    Special =
        std::make_shared<CharacterSpecialInstance>(specialConfig, _battleConfig, SpecialLevel(), Attack, IsBoss());
    // Created only along with Special, so a character without a special configuration has neither.
    _mindlessAttackSpecial = std::make_shared<CharacterSpecialInstance>(
        _battleConfig.MindlessAttackSpecial(), _battleConfig, SpecialLevel(), Attack, IsBoss(), true);
    if (const auto* random =
            Special->GetSpecialProperty<RandomSpecialPropertyInstance>(SpecialProperty::RandomSpecial)) {
        RandomSpecialInstances = random->RandomSpecialInstances(_battleConfig, SpecialLevel(), Attack, IsBoss());
    }
}

bool CharacterInstance::IsHero() const { return BaseConfiguration->GetIsHero(); }
const std::string& CharacterInstance::IdConfig() const { return BaseConfiguration->Id; }
HeroClassType CharacterInstance::HeroClass() const { return BaseConfiguration->ClassType; }
CharacterPropertyType CharacterInstance::CharacterProperty() const { return BaseConfiguration->CharacterProperty; }
int32_t CharacterInstance::Level() const { return BaseDefinition->Level; }
int32_t CharacterInstance::SpecialLevel() const { return BaseDefinition->SpecialLevel; }
int32_t CharacterInstance::Ascension() const { return BaseDefinition->AscensionLevel; }
int32_t CharacterInstance::Rarity() const { return BaseConfiguration->GetRarity(); }
int32_t CharacterInstance::OriginalMaxMana() const { return BaseConfiguration->MaxMana; }
bool CharacterInstance::TalentsActive() const { return BaseDefinition->UnlockedTalentNodesCount() > 0; }
bool CharacterInstance::IsCostume() const { return BaseConfiguration->IsCostume(); }
int32_t CharacterInstance::GetCostumeBonusLevel() const { return BaseDefinition->PermanentCostumeBonusLevel; }
std::string CharacterInstance::CostumeBonusesId() const {
    return BaseConfiguration->GetCostumeBonusesId(_battleConfig);
}

std::string CharacterInstance::MaxLevelCostumeBonusId() const {
    return BaseConfiguration->GetMaxLevelCostumeBonusesId(_battleConfig);
}

const OrderedSet<int32_t>& CharacterInstance::UnlockedTalentNodes() const {
    // The result is returned by reference, so the empty set must outlive the call; a local one
    // would dangle.
    static const OrderedSet<int32_t> none;
    return BaseDefinition->UnlockedTalentNodeIds ? *BaseDefinition->UnlockedTalentNodeIds : none;
}

int32_t CharacterInstance::GetWeaponStatValuePerMil(CharacterStat stat) const {
    return _weapon ? _weapon->GetStatValuePerMil(stat) : 0;
}

std::string CharacterInstance::ToString() const {
    std::string effects;
    for (const StatusEffectInstance* effect : _currentStatusEffects) {
        effects += (effects.empty() ? "" : ", ") + effect->ToString();
    }
    // Each part brings its own leading separator: number("level", 80) gives ", level:80".
    const auto number = [](const char* name, int32_t value) { return ", " + (name + (":" + std::to_string(value))); };
    return (IsEnemy() ? "Enemy id:" : "Hero id:") + IdConfig() + number("level", Level()) + number("index", Index) +
           number("health", CurrentHealth) + number("max health", MaxHealth) + number("mana", CurrentMana) +
           number("max mana", MaxMana) + ", status effects:[" + effects + "]";
}

bool CharacterInstance::IsPossibleTarget(SpecialEffectType specialEffectType, bool hasOnlyMainEffect,
                                         bool allowGhosts) const {
    // A ghost counts only when the caller allows ghosts; anyone else has to be alive.
    const bool present = IsGhost() ? allowGhosts : IsAlive();
    switch (specialEffectType) {
        // When the special has more than its main effect, a target at full health is still
        // accepted, since the other effects may matter. Mana and revival follow the same pattern,
        // but revival ignores allowGhosts.
        case SpecialEffectType::Heal: return present && (!hasOnlyMainEffect || CurrentHealth < CurrentMaxHealth);
        case SpecialEffectType::Revival: return !hasOnlyMainEffect || !IsAlive();
        case SpecialEffectType::AddMana: return present && (!hasOnlyMainEffect || CurrentMana < MaxMana);
        case SpecialEffectType::EatMinions: return present && AliveMinions() > 0;
        default: return present;
    }
}

// Measured against MaxHealth, not the healing limit: with MaxHealth 1500 and CurrentMaxHealth
// lowered to 1200, a fully healed character reads 800.
int32_t CharacterInstance::HealthPerMil() const { return DivOrZero(CurrentHealth * 1000, MaxHealth); }

// Only the upper limit is applied; zero or a negative value is stored as given.
void CharacterInstance::SetCurrentHealth(int32_t health) { CurrentHealth = std::min(CurrentMaxHealth, health); }
void CharacterInstance::SetCurrentMana(int32_t mana) { CurrentMana = std::min(MaxMana, mana); }

void CharacterInstance::SetMaxHealth(int32_t health) {
    // CurrentHealth, CurrentMaxHealth and BattleMaxHealth keep their values. If CurrentMaxHealth
    // is 1200, asking for 1000 sets these three to 1200.
    OriginalMaxHealth = MaxHealth = MaxArmor = std::max(CurrentMaxHealth, health);
}

void CharacterInstance::SetBattleMaxHealth(int32_t health) {
    // Can only lower the limit: after 1200, a later call with 1400 leaves it at 1200. MaxHealth is
    // untouched, so shares per mil keep their base.
    BattleMaxHealth = CurrentMaxHealth = std::min(CurrentMaxHealth, health);
    CurrentHealth = std::min(CurrentHealth, health);
}

void CharacterInstance::ApplyAttackAndDefenseMultipliers(int32_t attackMultiplierPerMil,
                                                         int32_t defenseMultiplierPerMil) {
    // Works on the present value, so repeated calls compound, and fractions are cut off: 701 at
    // 1250 per mil gives 876. BaseAttack and BaseDefense stay as they were.
    Attack = attackMultiplierPerMil * Attack / 1000;
    Defense = defenseMultiplierPerMil * Defense / 1000;
}

SpecialAction CharacterInstance::NewRecord(SpecialEffectType effect, int32_t healthPoints, int32_t armorPoints,
                                           int32_t manaPoints) {
    // The record is only returned; the caller has to add it to a list of actions.
    return std::make_shared<SpecialActionInfo>(_battleLogic.GetNewSpecialActionIndex(), *this, effect, healthPoints,
                                               armorPoints, manaPoints);
}

SpecialActionInfo& CharacterInstance::Notify(const SpecialActions& actions, AttackNotificationType notification,
                                             bool isMainTarget) {
    // Unlike NewRecord, this adds the record at once and returns a reference, so the caller can
    // fill in further fields.
    SpecialActionInfo& record = actions.Add(_battleLogic.GetNewSpecialActionIndex(), *this, notification);
    record.IsMainTarget = isMainTarget;
    return record;
}

}  // namespace morvik
