#pragma once

#include <optional>
#include <string>
#include <vector>

#include "rules/model/heroes/configuration/hero_definition.h"

namespace morvik {

// Names one of a hero's costumes. None, the empty text and the hero's own id all mean the hero itself.
using OptionalCostumeId = std::optional<std::string>;

// An owned hero with its owned id and its costumes.
class KeyHeroDefinitionPair {
public:
    std::string Key;
    morvik::HeroDefinition HeroDefinition;                                           // never a costume
    std::optional<IndexedDictionary<std::string, morvik::HeroDefinition>> Costumes;  // none until the first

    // What the hero wears, or the hero itself.
    const morvik::HeroDefinition& ActiveHeroDefinition() const;
    bool HasCostume(const OptionalCostumeId& costumeId) const;
    // Fails for a costume that the hero lacks, unless it has none at all.
    const morvik::HeroDefinition& GetHeroDefinition(const OptionalCostumeId& costumeId) const;
    KeyHeroDefinitionPair Copy() const { return *this; }

    std::vector<morvik::HeroDefinition*> CostumeDefinitions();  // valid until another is attached
    void SetActiveHeroDefinitionId(OptionalCostumeId costumeId) { _activeHeroDefinitionId = std::move(costumeId); }

private:
    bool MeansTheHero(const OptionalCostumeId& costumeId) const;

    OptionalCostumeId _activeHeroDefinitionId;

    MODEL(KeyHeroDefinitionPair)
};

}  // namespace morvik
