#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>

#include "rules/battle/board/records/battle_enums.h"
#include "rules/battle/board/records/battle_types.h"

namespace morvik {

// The named arguments and compound answers of BattleLogic's rules of damage and targeting.

class StatusEffectConfiguration;
class StatusEffectDefinition;

// Who deals a blow: one character, or a list that outlives the call.
class Attackers {
public:
    Attackers() = default;
    Attackers(CharacterInstance& attacker) : _one(&attacker) {}
    Attackers(const CharacterList& attackers) : _many(attackers) {}

    CharacterInstance* const* begin() const { return _one ? &_one : _many.data(); }
    CharacterInstance* const* end() const { return begin() + Count(); }
    int32_t Count() const { return _one ? 1 : static_cast<int32_t>(_many.size()); }
    CharacterInstance* First() const { return Count() > 0 ? *begin() : nullptr; }

private:
    CharacterInstance* _one = nullptr;
    std::span<CharacterInstance* const> _many;
};

// What raises or lowers the base damage of a blow.
struct DamageTerms {
    bool IsCritical = false;
    bool IsStrongElementAttack = false;
    bool IsWeakElementAttack = false;
    bool IsWeaponAttack = false;
    bool IsWeakPointHit = false;
    int32_t ComboDamageBonusPerMil = 0;
};

// What decides which modifiers a blow meets.
struct BlowKind {
    bool IsCritical = false;
    bool IsStrongElementAttack = false;
    bool BypassDefensiveBuffs = false;
    const CharacterSpecialInstance* Special = nullptr;  // none for normal attacks, support attacks and minions
};

// A blow after its modifiers.
struct ModifiedDamage {
    int32_t Damage = 0;
    int32_t DamageForCounterAttackAndReflect = 0;
    AttackNotificationType Notification = AttackNotificationType::None;
    bool BypassDefensiveBuffs = false;
};

// What a counter-attack needs to know of the defender from before the hit, which may kill it.
struct DefenderBeforeHit {
    explicit DefenderBeforeHit(const CharacterInstance& defender);

    int32_t Health;
    int32_t Armor;
    std::optional<int32_t> DamageDeflectionPerMil;
};

struct TargetOptions {
    bool FilterBySpecialMainEffectType = false;  // only those whom a heal, mana or revival would do good
    bool AllowGhosts = false;
    bool AddPropertyTargets = false;      // the first property of the caster's special may change the list
    bool PrioritizeAliveTargets = false;  // where the rules choose the main target: a ghost only when nobody lives
};

struct ChosenTargets {
    CharacterInstance* MainTarget = nullptr;  // none when nobody can be reached
    CharacterList Targets;
};

// How an effect of a cast meets one target.
struct EffectCheck {
    std::optional<int32_t> CustomEffectAccuracyPerMil{};
    bool IsDirectTarget = false;
    // What a mirroring target gives to the caster instead; without a configuration it is found by the id.
    const StatusEffectDefinition* StatusEffectForReflect = nullptr;
    const StatusEffectConfiguration* ConfigurationForReflect = nullptr;
    bool IsFirstOnTargetList = false;
    bool ShouldByPassCheck = false;  // a reflection is recorded, and the effect applies all the same
};

struct MissRoll {
    bool IsDirectTarget = false;
    bool IsMainTarget = false;
    std::optional<int32_t> CustomEffectAccuracyPerMil{};
    bool IsChainStrike = false;
    std::string CustomAnimationId{};
};

struct SummonOptions {
    bool FromBuff = false;
    int32_t BonusHealthIncrementPerMil = 0;
    int32_t BonusPowerIncrementPerMil = 0;
    std::optional<int32_t> LevelOverride{};
    std::string SpecialId{};  // empty for none
};

// Who orders a cast: only a character's own special costs its mana.
enum class CastKind { Own, Family, Event };

}  // namespace morvik
