#pragma once

#include <string>
#include <vector>

#include "rules/common/entity.h"

namespace morvik {

class GameProgress;
class HeroConfiguration;
class LogicConfiguration;

// What the reveal and the claim screen make of the things that were drawn.
namespace SummonedEntities {

using Entities = std::vector<EntityIdWithAmount>;

// Of a hero, or of the costume that an item is; none for all else.
const HeroConfiguration* HeroOf(const EntityIdWithAmount& entity, const LogicConfiguration& config);

bool IsBonusSummon(const EntityIdWithAmount& entity, const GameProgress& progress);  // the hero or weapon of the month
bool IsEventEntity(const EntityIdWithAmount& entity, const GameProgress& progress);
// The key of the banner for what comes from an event, a season or a past month; empty for all else.
std::string EventDrawText(const EntityIdWithAmount& entity, const GameProgress& progress);

// What is revealed: a hero that comes with its costume is seen only in that.
Entities RemoveHeroesWhoseCostumeIsAdded(Entities entities, const LogicConfiguration& config);
// As they are claimed: costumes first, each after the hero that came with it.
Entities InDisplayOrder(const Entities& entities, const LogicConfiguration& config);

}  // namespace SummonedEntities

}  // namespace morvik
