/*
 * Picks which definition speaks for an owned hero: a costume id is first tested for meaning the
 * hero itself, and only then looked up among the attached costumes.
 */
#include "rules/model/heroes/owned_hero.h"

namespace morvik {

MODEL_MEMBERS(KeyHeroDefinitionPair) = {
    MEMBER(Key),
    MEMBER(HeroDefinition),
    MEMBER(Costumes, JsonKey("c"), Optional),
    MEMBER(_activeHeroDefinitionId, JsonKey("a"), Optional),
};

bool KeyHeroDefinitionPair::MeansTheHero(const OptionalCostumeId& costumeId) const {
    return !costumeId || costumeId->empty() || *costumeId == HeroDefinition.Id;
}

const HeroDefinition& KeyHeroDefinitionPair::ActiveHeroDefinition() const {
    return GetHeroDefinition(_activeHeroDefinitionId);
}

bool KeyHeroDefinitionPair::HasCostume(const OptionalCostumeId& costumeId) const {
    // The first test must stay first: it catches an id without a value, which the lookup would
    // dereference.
    return MeansTheHero(costumeId) || (Costumes && Costumes->ContainsKey(*costumeId));
}

// A costume that the hero doesn't have means himself: a saved team may name one.
const HeroDefinition& KeyHeroDefinitionPair::GetHeroDefinition(const OptionalCostumeId& costumeId) const {
    // HasCostume also holds for the hero itself, who may have no Costumes at all, hence the second
    // test.
    return HasCostume(costumeId) && !MeansTheHero(costumeId) ? Costumes->Item(*costumeId) : HeroDefinition;
}

std::vector<HeroDefinition*> KeyHeroDefinitionPair::CostumeDefinitions() {
    std::vector<morvik::HeroDefinition*> definitions;
    if (!Costumes) return definitions;
    for (const std::string& costumeId : Costumes->Keys()) definitions.push_back(&Costumes->Item(costumeId));
    return definitions;
}

}  // namespace morvik
