/*
 * Computes the stats of a character from its base values, level, ascension, talents and costume
 * bonus, and creates its passive skills. The public path turns a definition and the feature
 * switches into plain arguments, then grows the base values to an effective level. Talent and
 * costume bonuses are each worked out from those grown values and added at the end. Shares are per
 * mil and integer divisions round down, so the order of the steps affects the result.
 */
#include "rules/model/heroes/configuration/character_configuration.h"

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/passives/passive_skill_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/model/heroes/configuration/character_level_up_configuration.h"
#include "rules/model/heroes/configuration/costume_configuration.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/heroes/heroes.h"

namespace morvik {

namespace {

// A multiplier works on the grown value and on the points that the bonus holds so far.
void AddTalentBonus(CharacterStats& sum, const CharacterStats& grown, const TalentBonusConfiguration& bonus,
                    const HeroClassTalentsConfiguration& talents) {
    // With a grown attack of 500 and 20 points so far, 100 per mil adds 520 * 100 / 1000 = 52, for
    // a sum of 72. The same multiplier ahead of the 20 points would add 50 and end at 70, so the
    // order of the nodes matters.
    const int32_t perMil = bonus.PerMil();
    switch (bonus.BonusType) {
        case TalentBonusType::AttackIncrement: sum.Attack += bonus.Points(); break;
        case TalentBonusType::DefenseIncrement: sum.Defense += bonus.Points(); break;
        case TalentBonusType::HealthIncrement: sum.Health += bonus.Points(); break;
        case TalentBonusType::TalentSkill:
            // The chance per node comes from the talents of the class, not from the bonus itself.
            sum.TalentSkillActivationPerMil += talents.TalentSkillActivationPerMilPerNode;
            break;
        case TalentBonusType::HealthMultiplier: sum.Health += (grown.Health + sum.Health) * perMil / 1000; break;
        case TalentBonusType::AttackMultiplier: sum.Attack += (grown.Attack + sum.Attack) * perMil / 1000; break;
        case TalentBonusType::DefenseMultiplier: sum.Defense += (grown.Defense + sum.Defense) * perMil / 1000; break;
        case TalentBonusType::CriticalIncrement: sum.CriticalChancePerMil += perMil; break;
        case TalentBonusType::HealingBonus: sum.HealingBonusPerMil += perMil; break;
        case TalentBonusType::ManaBonus: sum.ManaBonusPerMil += perMil; break;
    }
}

}  // namespace

MODEL_MEMBERS(CharacterConfiguration) = {
    MEMBER(Id),
    MEMBER(Element),
    MEMBER(Families, OrEmpty),
    MEMBER(BaseHealth),
    MEMBER(BaseAttack),
    MEMBER(BaseDefense),
    MEMBER(StatsMultiplierPerLevelPerMil),
    MEMBER(MaxMana),
    MEMBER(CharacterProperty),
    MEMBER(ArmorBonusDamagePerMil),
    MEMBER(ArmorPerMil),
    MEMBER(DodgePerMil),
    MEMBER(CriticalChancePerMil),
    MEMBER(Season, Optional),
    MEMBER(ClassType, Optional),
    MEMBER(ResistancePerMil),
    MEMBER(VersionSafe),
    MEMBER(PassiveSkills, OrEmpty),
};

// Stats without a base value answer 0, and so their grown value is 0 at any level.
int32_t CharacterConfiguration::GetBaseValue(CharacterStat stat) const {
    switch (stat) {
        case CharacterStat::Attack: return BaseAttack;
        case CharacterStat::Defense: return BaseDefense;
        case CharacterStat::Health: return BaseHealth;
        default: return 0;
    }
}

// base * (1 + multiplier * (level - 1)); only the last product has 64 bits.
int32_t CharacterConfiguration::GetGrownValue(CharacterStat stat, int32_t level,
                                              int32_t multiplierPerLevelPerMil) const {
    // Level 1 gives exactly 1000, the unchanged base value. With a multiplier of 20, level 11
    // gives 1200, and a base of 200 grows to 240.
    const int32_t factorPerMil = multiplierPerLevelPerMil * (level - 1) + 1000;
    return static_cast<int32_t>(int64_t{GetBaseValue(stat)} * factorPerMil / 1000);
}

// Decides which bonuses apply and passes null or 0 for those that do not. Talents need the
// caller's wish, a set of unlocked nodes and the enabled class feature; the costume bonus needs a
// positive level and recurring costume events.
CharacterStats CharacterConfiguration::GetStats(const LogicConfiguration& logicConfig,
                                                const CharacterDefinition& definition, bool addTalentTreeBonuses,
                                                int32_t startingNodeIdToIgnore) const {
    const bool hasTalents = addTalentTreeBonuses && definition.UnlockedTalentNodeIds && logicConfig.HeroClass->Enabled;
    const bool hasCostumeBonus =
        definition.PermanentCostumeBonusLevel > 0 && logicConfig.Events->RecurringCostumeEventsEnabled;
    // The pointer refers to the set inside the definition, so nothing is copied and it is needed
    // only during this call.
    return GetStats(definition.Level, definition.AscensionLevel,
                    hasTalents ? &*definition.UnlockedTalentNodeIds : nullptr,
                    hasCostumeBonus ? definition.PermanentCostumeBonusLevel : 0, *logicConfig.HeroClass,
                    *logicConfig.CharacterLevelUp, logicConfig, startingNodeIdToIgnore);
}

CharacterStats CharacterConfiguration::GetStats(int32_t level, int32_t ascensionLevel,
                                                const TalentNodeIds* unlockedTalentNodeIds,
                                                int32_t permanentCostumeBonusLevel,
                                                const HeroClassConfiguration& classConfig,
                                                const CharacterLevelUpConfiguration& levelUpConfig,
                                                const LogicConfiguration& logicConfig,
                                                int32_t startingNodeIdToIgnore) const {
    // Ascension counts as extra levels, depending on rarity: with an increment of 40, level 5
    // grows like level 45. GetRarity is virtual, so a mirrored hero uses the rarity it was given.
    const int32_t effectiveLevel = level + levelUpConfig.AscensionToLevelIncrement(GetRarity(), ascensionLevel);
    // Accuracy has no configured value and starts at 1000 for each character. Fields not named
    // here keep their defaults.
    const CharacterStats grown = {
        .Attack = GetGrownValue(CharacterStat::Attack, effectiveLevel, StatsMultiplierPerLevelPerMil),
        .Defense = GetGrownValue(CharacterStat::Defense, effectiveLevel, StatsMultiplierPerLevelPerMil),
        .Health = GetGrownValue(CharacterStat::Health, effectiveLevel, StatsMultiplierPerLevelPerMil),
        .Mana = MaxMana,
        .ArmorBonusDamagePerMil = ArmorBonusDamagePerMil,
        .DodgePerMil = DodgePerMil,
        .CriticalChancePerMil = CriticalChancePerMil,
        .ResistancePerMil = ResistancePerMil,
        .AccuracyPerMil = 1000,
    };
    // Talents and costumes both work on the grown values, so they do not multiply each other. With
    // 1000 grown, 100 from talents and 50 per mil from a costume, the total is 1150, not 1155.
    const CharacterStats talents =
        GetTalentTreeBonuses(grown, unlockedTalentNodeIds, classConfig, startingNodeIdToIgnore);
    const CharacterStats costumes = GetCostumePermanentBonuses(grown, permanentCostumeBonusLevel, logicConfig);
    return CharacterStats::Add(CharacterStats::Add(grown, talents), costumes);
}

CharacterStats CharacterConfiguration::GetTalentTreeBonuses(const CharacterStats& grown,
                                                            const TalentNodeIds* unlockedTalentNodeIds,
                                                            const HeroClassConfiguration& classConfig,
                                                            int32_t startingNodeIdToIgnore) const {
    CharacterStats sum;
    // Returns before the class is looked up, so a character without a class needs no entry in
    // ClassTalents.
    if (!unlockedTalentNodeIds || unlockedTalentNodeIds->Empty() || ClassType == HeroClassType::None) return sum;
    const HeroClassTalentsConfiguration& talents = *GLH::Resolve(ClassType, classConfig.ClassTalents);
    for (const int32_t nodeId : *unlockedTalentNodeIds) {
        // A negative limit ignores nothing. A limit of 12 leaves out node 12 and those with higher
        // ids, while 0 leaves out all nodes from 0 up.
        if (startingNodeIdToIgnore >= 0 && nodeId >= startingNodeIdToIgnore) continue;
        AddTalentBonus(sum, grown, classConfig.GetNodeTalentBonus(nodeId, ClassType), talents);
    }
    return sum;
}

// Returns only the extra points, which the caller adds to the grown values. A grown attack of 640
// with a bonus of 50 per mil gives 32.
CharacterStats CharacterConfiguration::GetCostumePermanentBonuses(const CharacterStats& grown,
                                                                  int32_t permanentCostumeBonusLevel,
                                                                  const LogicConfiguration& logicConfig) const {
    if (permanentCostumeBonusLevel <= 0) return {};
    const BattleConfiguration& battle = *logicConfig.Battle;
    // Both ids come from virtual methods, so a mirrored hero answers with the ids stored when it
    // was made.
    const CostumeBonuses bonuses = logicConfig.Costumes->GetCostumeBonuses(
        permanentCostumeBonusLevel, GetRarity(), GetCostumeBonusesId(battle), GetMaxLevelCostumeBonusesId(battle));
    return {
        .Attack = grown.Attack * bonuses.AttackBonusPerMil / 1000,
        .Defense = grown.Defense * bonuses.DefenseBonusPerMil / 1000,
        .Health = grown.Health * bonuses.HealthBonusPerMil / 1000,
        .ManaBonusPerMil = bonuses.ManaBonusPerMil,
    };
}

// Builds a fully upgraded definition for this id and time, and sends it through the usual
// calculation with talents switched off.
CharacterStats CharacterConfiguration::GetStatsAtMaxAscension(const LogicConfiguration& logicConfig, int64_t time,
                                                              bool isCostume) const {
    return GetStats(logicConfig, Heroes::GetFullyUpgradedHeroDefinition(logicConfig, Id, time, false, isCostume),
                    false);
}

// Creates new instances on each call, in the order of PassiveSkills, each with the same attack
// value and owner. A character without passive skills gets an empty list.
std::vector<std::shared_ptr<PassiveSkillInstance>> CharacterConfiguration::GetPassiveSkills(
    const BattleConfiguration& battle, int32_t attack, CharacterInstance* owner) const {
    std::vector<std::shared_ptr<PassiveSkillInstance>> skills;
    for (const std::string& id : PassiveSkills) {
        skills.push_back(GLH::Resolve(id, battle.PassiveSkills)->CreateInstance(battle, attack, owner));
    }
    return skills;
}

}  // namespace morvik
