/*
 * Keeps a character's minions and settles what happens when they are hit or die. Two containers
 * share the work: _keptMinions owns the objects, while Minions holds plain pointers with the
 * newest in front, so walking it backwards takes the oldest first. Damage runs through HitMinion,
 * which has a fallen minion taken out of Minions and then lets its death effects run. Those
 * effects can reach back into the same list, so the damage loops are written to survive its
 * changes.
 */
#include <algorithm>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/characters/minions/minion_instance.h"
#include "rules/common/glh.h"

namespace morvik {

namespace {

// For the steps that must report even where the caller keeps no records.
SpecialActions OrThrowAway(const SpecialActions& actions) { return actions ? actions : SpecialActions(); }

}  // namespace

MinionInstance& CharacterInstance::AddMinion(std::shared_ptr<MinionInstance> minion) {
    // The pointer has to be taken before the move below, which leaves minion empty.
    Minions.insert(Minions.begin(), &Present(minion));
    return *_keptMinions.emplace_back(std::move(minion));
}

// An empty list of types matches every minion; whether a minion is alive plays no part.
std::vector<MinionInstance*> CharacterInstance::GetMinionsOfType(std::initializer_list<MinionType> types) const {
    return GLH::Where(Minions, [&](const MinionInstance* minion) {
        return types.size() == 0 || GLH::ArrayContains(types, minion->Type());
    });
}

int32_t CharacterInstance::AliveMinions() const {
    return GLH::Count(Minions, [](const MinionInstance* minion) { return minion->IsAlive(); });
}

int32_t CharacterInstance::CurrentMinionsHealth() const {
    // Health below zero counts as zero, so -5 and 30 add up to 30, not 25.
    return GLH::Sum(Minions, [](const MinionInstance* minion) { return std::max(0, minion->CurrentHealth); });
}

int32_t CharacterInstance::CurrentFiendsHealth() const {
    return GLH::Sum(Minions, [](const MinionInstance* minion) {
        return minion->Type() == MinionType::Fiends ? std::max(0, minion->CurrentHealth) : 0;
    });
}

bool CharacterInstance::HasMinionOfType(MinionType type) const {
    return GLH::Any(Minions, [&](const MinionInstance* minion) { return minion->IsAlive() && minion->Type() == type; });
}

bool CharacterInstance::HasMinionThatCanResistManaDrain() const {
    return GLH::Any(Minions, [](const MinionInstance* minion) {
        return minion->IsAlive() && minion->ResistSpecialSkillManaDrain();
    });
}

int32_t CharacterInstance::GetMinionHealStealPowerPerMil() const {
    int32_t power = 0;
    for (const MinionInstance* minion : Minions) {
        // The strongest living minion counts, not the sum: 100 and 250 give 250.
        if (minion->IsAlive()) power = std::max(power, minion->PassiveHealStealMultiplierPerMil());
    }
    return power;
}

MinionInstance* CharacterInstance::GetMinionInstanceWithInstanceId(int32_t instanceId) const {
    return GLH::RandomFirst(
        Minions, [&](const MinionInstance* minion) { return minion->IsAlive() && minion->InstanceId == instanceId; });
}

// The oldest first. Answers the damage that is left.
int32_t CharacterInstance::LetMinionsAbsorb(int32_t damage, const SpecialActions& sideEffects) {
    const int32_t aliveBefore = AliveMinions();
    for (size_t i = Minions.size(); i-- > 0;) {
        // A dying minion can provoke another hit on its owner, which shortens the list.
        if (i >= Minions.size()) continue;
        MinionInstance& minion = *Minions[i];
        if (minion.IsAlive() && minion.Type() != MinionType::Fiends) HitMinion(minion, damage, sideEffects);
    }
    // Waits until the whole blow has been shared out, and runs only if fewer minions live than
    // before.
    if (AliveMinions() < aliveBefore) _battleLogic.RemoveKeepConditionStatusEffectsIfNeeded(OrThrowAway(sideEffects));
    return damage;
}

void CharacterInstance::HitActiveFiends(int32_t& damage, const SpecialActions& specialActions) {
    // The copy keeps the iterators valid while HitMinion takes fallen fiends out of Minions.
    // Damage that one fiend leaves over moves on to the next.
    const std::vector<MinionInstance*> fiends = GetMinionsOfType({MinionType::Fiends});
    for (auto fiend = fiends.rbegin(); fiend != fiends.rend() && damage > 0; ++fiend) {
        HitMinion(**fiend, damage, specialActions);
    }
}

void CharacterInstance::HitMinion(MinionInstance& minion, int32_t& damage, const SpecialActions& sideEffects) {
    // The loss is measured, not taken from damage: health going from 50 to 20 is reported as 30,
    // ahead of any death effects.
    const int32_t before = minion.CurrentHealth;
    minion.Hit(damage);
    if (sideEffects && minion.CurrentHealth < before) {
        sideEffects.Add<KillTrapAction>(_battleLogic.GetNewSpecialActionIndex(), *this, before - minion.CurrentHealth);
    }
    HandleMinionDeathIfNeeded(sideEffects, minion);
}

void CharacterInstance::HandleMinionDeathIfNeeded(const SpecialActions& specialActions,
                                                  MinionInstance& minionInstance) {
    if (minionInstance.IsAlive()) return;
    // Goes first, so the death effects no longer find the minion in the list. The reference stays
    // good because _keptMinions still holds the object.
    std::erase(Minions, &minionInstance);
    ApplyOnMinionDeathActionsIfNeeded(specialActions, minionInstance);
}

void CharacterInstance::ApplyOnMinionDeathActionsIfNeeded(const SpecialActions& specialActions,
                                                          MinionInstance& minionInstance) {
    if (!IsAlive()) return;
    _battleLogic.ApplyMinionEffects(minionInstance, *this, OrThrowAway(specialActions), MinionEffectTrigger::Death);
}

std::vector<int32_t> CharacterInstance::KillAllMinions(BattleLogic&, bool shouldKillFiends,
                                                       const SpecialActions& sideEffects) {
    return KillMinions(true, shouldKillFiends, sideEffects);
}

std::vector<int32_t> CharacterInstance::KillAllFiends(BattleLogic&, const SpecialActions& sideEffects) {
    return KillMinions(false, true, sideEffects);
}

std::vector<int32_t> CharacterInstance::KillMinions(bool allies, bool fiends, const SpecialActions& sideEffects) {
    const std::vector<MinionInstance*> killed = GLH::Where(Minions, [&](const MinionInstance* minion) {
        return minion->IsAlive() && (minion->Type() == MinionType::Fiends ? fiends : allies);
    });
    std::vector<int32_t> ids;
    // Two passes: the whole group is dead before the first death effect runs, so no effect meets a
    // minion that is about to be killed.
    for (MinionInstance* minion : killed) {
        minion->Kill();
        ids.push_back(minion->InstanceId);
    }
    for (MinionInstance* minion : killed) ApplyOnMinionDeathActionsIfNeeded(sideEffects, *minion);
    if (sideEffects) _battleLogic.RemoveKeepConditionStatusEffectsIfNeeded(sideEffects);
    return ids;
}

}  // namespace morvik
