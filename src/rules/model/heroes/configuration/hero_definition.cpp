/*
 * Measures how far an owned character has come and puts characters in order. The growth checks
 * build on each other: ascension and level together mean fully grown, and that in turn opens the
 * talents unless the rules open them earlier. Limits come from the level-up table of the hero's
 * rarity, so the definition itself holds just the progress. Comparison runs from the coarse fields
 * to the fine ones and stops at the first difference.
 */
#include "rules/model/heroes/configuration/hero_definition.h"

#include <compare>
#include <tuple>
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/character_level_up_configuration.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"

namespace morvik {

namespace {

// Gives a plain -1, 0 or 1, so that a caller can test the result in an if and go on to the next
// field on 0.
int32_t SignOf(std::strong_ordering order) { return order < 0 ? -1 : order > 0 ? 1 : 0; }

int32_t CompareTalents(const std::optional<TalentNodeIds>& own, const std::optional<TalentNodeIds>& other) {
    // None sorts before a set that exists, even an empty one; two that are none are equal.
    if (!own || !other) return SignOf(own.has_value() <=> other.has_value());
    if (!GLH::Except(other->Items(), *own).empty()) return -1;
    return GLH::Except(own->Items(), *other).empty() ? 0 : 1;
}

}  // namespace

MODEL_MEMBERS(CharacterDefinition) = {
    MEMBER(Id),
    MEMBER(Level),
    MEMBER(AscensionLevel, Optional),
    MEMBER(SpecialLevel, Optional),
    MEMBER(UnlockedTalentNodeIds, Optional),
    MEMBER(PermanentCostumeBonusLevel, JsonKey("pcb"), Optional),
};
// Stored under the short key "p", as the costume bonus above is under "pcb"; a changed key would
// no longer find existing data.
MODEL_MEMBERS(HeroDefinition) = {MEMBER(Xp), MEMBER(ParentHeroOwnedId, JsonKey("p"), Optional)};

// The class is needed because the same node can give different bonuses to different classes.
int32_t CharacterDefinition::UnlockedTalentSkillNodeCount(const HeroClassConfiguration& classConfig,
                                                          HeroClassType classType) const {
    if (!UnlockedTalentNodeIds) return 0;
    return GLH::Count(*UnlockedTalentNodeIds, [&](int32_t nodeId) {
        return classConfig.GetNodeTalentBonus(nodeId, classType).NodeClass() == TalentNodeClass::TalentSkill;
    });
}

bool CharacterDefinition::HasMaxAscensionLevel(const HeroConfiguration& hero,
                                               const CharacterLevelUpConfiguration& levelUp) const {
    return AscensionLevel >= levelUp.MaxAscensionLevel(hero.Rarity);
}

// Looks at the current ascension level alone, so a hero who can still ascend may also pass.
bool CharacterDefinition::HasMaxLevel(const HeroConfiguration& hero,
                                      const CharacterLevelUpConfiguration& levelUp) const {
    return Level >= levelUp.GetConfig(hero.Rarity, AscensionLevel).MaxLevel;
}

bool CharacterDefinition::HasAbsoluteMaxSpecialLevel(const HeroConfiguration& hero,
                                                     const CharacterLevelUpConfiguration& levelUp) const {
    return SpecialLevel >= levelUp.MaxSpecialLevelAtMaxAscension(hero.Rarity);
}

// Both checks are needed, since Ascend() sets the level back to 1.
bool CharacterDefinition::IsFullyLeveledUp(const LogicConfiguration& config) const {
    const HeroConfiguration& hero = config.Battle->GetHeroConfig(Id);
    return HasMaxAscensionLevel(hero, *config.CharacterLevelUp) && HasMaxLevel(hero, *config.CharacterLevelUp);
}

// Other servers let only the fully grown learn: the rules say where talents do not wait for a later promotion.
bool CharacterDefinition::CanLearnTalents(const LogicConfiguration& config) const {
    const int32_t promotion = config.HeroClass->TalentsFromPromotion;
    // With a promotion of 3, a hero at ascension 3 must reach its top level, while at ascension 4
    // any level will do. Below 3 he must be fully grown, which a rarity with fewer ascension
    // levels can still reach.
    if (promotion <= 0 || AscensionLevel < promotion) return IsFullyLeveledUp(config);
    return AscensionLevel > promotion || HasMaxLevel(config.Battle->GetHeroConfig(Id), *config.CharacterLevelUp);
}

// Checks no limit itself and leaves the special level and talents as they are.
void CharacterDefinition::Ascend() {
    Level = 1;
    AscensionLevel++;
}

int32_t CharacterDefinition::CompareTo(const CharacterDefinition& other) const {
    const auto progress = [](const CharacterDefinition& of) {
        return std::tie(of.Id, of.AscensionLevel, of.Level, of.SpecialLevel);
    };
    if (const int32_t order = SignOf(progress(*this) <=> progress(other))) return order;
    if (const int32_t order = CompareTalents(UnlockedTalentNodeIds, other.UnlockedTalentNodeIds)) return order;
    return SignOf(PermanentCostumeBonusLevel <=> other.PermanentCostumeBonusLevel);
}

// Sets the three levels to 1 because the fields start at 0 while the rules count from 1.
HeroDefinition HeroDefinition::BasicHeroWithId(std::string id) {
    HeroDefinition hero;
    hero.Id = std::move(id);
    hero.Level = 1;
    hero.AscensionLevel = 1;
    hero.SpecialLevel = 1;
    return hero;
}

HeroDefinition HeroDefinition::BasicCostumeWithIdAndParent(std::string id, std::string parentHeroOwnedId) {
    HeroDefinition costume = BasicHeroWithId(std::move(id));
    costume.ParentHeroOwnedId = std::move(parentHeroOwnedId);
    return costume;
}

// Xp and the wearer decide only between definitions that CompareTo() finds equal.
int32_t HeroDefinition::Compare(const HeroDefinition& other) const {
    if (const int32_t order = CompareTo(other)) return order;
    return SignOf(std::tie(Xp, ParentHeroOwnedId) <=> std::tie(other.Xp, other.ParentHeroOwnedId));
}

}  // namespace morvik
