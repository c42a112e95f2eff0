#pragma once

#include <string>
#include <vector>

#include "core/collections/ordered_set.h"
#include "rules/common/entity.h"
#include "rules/common/text_key.h"

namespace morvik {

class CharacterLevelUpParameters;
class CostumeItemConfiguration;
class GameProgress;
class HeroConfiguration;
class HeroDefinition;

// What is fed to a hero.
struct HeroSacrifice {
    OrderedSet<std::string> OwnedHeroIds;
    std::vector<std::string> CostumeItemIds;  // one for each copy

    int32_t Count() const { return OwnedHeroIds.Count() + static_cast<int32_t>(CostumeItemIds.size()); }
    std::vector<EntityIdWithAmount> ItemAmounts() const;  // in the order of their first copies
    std::vector<const CostumeItemConfiguration*> CostumeItems(const GameProgress& progress) const;
    int32_t Xp(const HeroConfiguration& receiver, const GameProgress& progress) const;
};

struct XpGain {
    int32_t Levels = 0;
    int32_t XpUsed = 0;  // what goes beyond the highest level is lost
};
XpGain GetLevelsAddedFromXp(const HeroDefinition& hero, const CharacterLevelUpParameters& parameters, int32_t totalXp);

// Something that is about to be used up.
struct Sacrificed {
    std::string NameKey;
    int32_t Rarity = 0;
    int32_t AscensionLevel = 0;

    bool IsValuable() const { return Rarity > 2 || AscensionLevel > 1; }
};

// The two questions about them, by the keys of their texts; none where there is nothing to ask. The first names the
// first valuable thing.
std::optional<TextKey> ValuablesWarning(const std::vector<Sacrificed>& things, const char* one, const char* several);
std::optional<TextKey> TreasuresWarning(const std::vector<Sacrificed>& things, const char* legendary,
                                        const char* ascended);

}  // namespace morvik
