#pragma once

#include <cstdint>
#include <vector>

#include "core/collections/indexed_dictionary.h"
#include "rules/battle/board/records/battle_types.h"
#include "rules/battle/board/records/element_type.h"

namespace morvik {

class CharacterSpecialPropertyInstance;
class FamilyBonusInstance;
class MinionConfiguration;

// Per target of a cast: whether it was missed.
using TargetMissTable = IndexedDictionary<CharacterInstance*, bool>;

// The working record of one cast of a special, or of a status effect that strikes like one.
struct UseSpecialInfo {
    UseSpecialInfo() = default;
    UseSpecialInfo(CharacterSpecialInstance& special, CharacterInstance& caster) : Special(&special), Caster(&caster) {}

    CharacterSpecialInstance* Special = nullptr;
    CharacterInstance* Caster = nullptr;

    // Every later effect of the cast agrees with the first one on a target.
    TargetMissTable TargetMisses;
    // The taunting characters that the cast has met.
    CharacterList TauntHeroTargets;
    CharacterList TauntEnemyTargets;

    CharacterList DirectEffectTargets;
    int32_t MainTargetIndex = 0;
    bool MainTargetIsEnemy = false;

    IndexedDictionary<CharacterSpecialPropertyInstance*, CharacterList> PropertiesToTargets;
    bool CanApplyProperties = false;
    IndexedDictionary<StatusEffectInstance*, CharacterInstance*> StatusEffectsToStealToOriginalEffectOwners;
    int32_t NumberOfRemovedStatusEffects = 0;
    std::vector<int32_t> AliveOppositeSideCharacterIndexesBeforeSpecial;

    bool IsCursed = false;
    bool IsEventSpecial = false;
    IndexedDictionary<CharacterInstance*, std::vector<FamilyBonusInstance*>> CharactersToActiveFamilyBonuses;

    // Nothing fills these, and nothing reads them.
    IndexedDictionary<CharacterInstance*, const MinionConfiguration*> MinionReceiversFromStatusEffects;
    IndexedDictionary<CharacterInstance*, ElementType> CharactersToElementsBeforeSpecial;
    int32_t DeadHeroCountBeforeSpecial = 0;
    int32_t DeadEnemyCountBeforeSpecial = 0;
    std::vector<int32_t> AliveOppositeSideMinionIndexesBeforeSpecial;
};

}  // namespace morvik
