#pragma once

#include <cstdint>
#include <vector>

namespace morvik {

// The names that the parts of a battle know each other by.
//
// A battle owns every character that ever stood in it and frees none before it ends, so characters are handed around
// as plain references, and as plain pointers in lists and where there may be none.

class BattleLogic;
class CharacterInstance;
class CharacterSpecialInstance;
class EnemyInstance;
class HeroInstance;
class StatusEffectInstance;
class WeaponInstance;

using CharacterList = std::vector<CharacterInstance*>;
using EnemyList = std::vector<EnemyInstance*>;
using HeroList = std::vector<HeroInstance*>;

enum class SideAffectedType : int32_t;
enum class SpecialEffectType : int32_t;
enum class TargetType : int32_t;

}  // namespace morvik
