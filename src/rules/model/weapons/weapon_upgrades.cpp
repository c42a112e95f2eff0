/*
 * Raises weapons by level and ascension and takes them apart into parts. The Can methods give the
 * reason for a refusal and change nothing; LevelUpWeapon and AscendWeapon assert the same check
 * before they pay, change the weapon, report to the missions and record the teams that use it.
 * Disassembly runs in two passes over one operation: the first removes the weapons and keeps their
 * definitions in it, the second draws the parts with the server's random numbers and donates them.
 */
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/mission_events.h"
#include "rules/missions/missions_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/weapons/weapon_level_up_configuration.h"
#include "rules/model/weapons/weapon_operations.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"

namespace morvik {

// Levels, ascension and disassembly of owned weapons.

namespace {

// Draws nothing when there is no such part.
void DrawWeaponPart(const std::vector<const WeaponPartItemConfiguration*>& candidates, WeaponsState::PartsById& parts,
                    IRandom& random) {
    // Returning before NextInt leaves the random sequence untouched, so an empty candidate list
    // does not shift the draws that follow.
    if (candidates.empty()) return;
    const std::string& partId = At(candidates, random.NextInt(static_cast<int32_t>(candidates.size())))->Id;
    // A part drawn for the first time is entered with amount 0, so the increment below serves
    // first and repeated draws alike.
    if (!parts.ContainsKey(partId)) parts.Add(partId, {EntityType::Item, partId, 0});
    parts.Item(partId).Amount++;
}

}  // namespace

void WeaponsState::RecordTeamsUsing(const std::string& ownedWeaponId) {
    Heroes& heroes = *_progress->Heroes;
    heroes.RecordTeamChanges(heroes.GetTeamsUsingOwnedIds({ownedWeaponId}), false);
}

OperationResult WeaponsState::CanLevelUpWeapon(const std::string& ownedWeaponIdToLevelUp) const {
    if (!Present(_progress).Tutorials->AreWeaponFeaturesUnlocked()) return OperationResult::FeatureLocked;
    const WeaponDefinition& weapon = GetOwnedWeaponDefinition(ownedWeaponIdToLevelUp);
    const WeaponLevelUpParameters& parameters = ParametersOf(weapon);
    if (weapon.Level >= parameters.MaxLevel) return OperationResult::MaxWeaponLevelReached;
    const CompositeCost& cost = parameters.LevelUpCost(GetOwnedWeaponConfiguration(ownedWeaponIdToLevelUp).Element);
    if (const OperationResult result = cost.CanApply(*_progress); result != OperationResult::Ok) return result;
    // Both food amounts are weighed against the same stock: 140 for the level and 50 in the
    // element's cost need 190.
    const int32_t food = parameters.FoodCost(weapon.Level) + cost.Food;
    return _progress->Food < food ? OperationResult::NotEnoughFood : OperationResult::Ok;
}

void WeaponsState::LevelUpWeapon(const LevelUpWeaponOperation& operation) {
    const std::string& ownedId = operation.OwnedWeaponIdToLevelUp;
    GLH::AssertEqual(CanLevelUpWeapon(ownedId), OperationResult::Ok);
    WeaponDefinition& weapon = Definition(ownedId);
    const WeaponLevelUpParameters& parameters = ParametersOf(weapon);
    // The price goes by the level being left, so it is taken before Level++.
    _progress->AddFood(-parameters.FoodCost(weapon.Level), false);
    parameters.LevelUpCost(GetOwnedWeaponConfiguration(ownedId).Element).Apply(*_progress);
    weapon.Level++;
    // -1 stands in the place of the ascension level, which does not change here; AscendWeapon
    // passes it for the level instead.
    _progress->Missions->ProcessEvent(WeaponUpdatedMissionEvent(ownedId, -1, weapon.Level));
    RecordTeamsUsing(ownedId);
}

OperationResult WeaponsState::HasLevelAndFoodForAscension(const std::string& ownedWeaponId) const {
    const WeaponDefinition& weapon = GetOwnedWeaponDefinition(ownedWeaponId);
    const WeaponConfiguration& configuration = GetOwnedWeaponConfiguration(ownedWeaponId);
    const WeaponLevelUpConfiguration& levelUp = *Config().WeaponLevelUp;
    // A weapon must be at the level cap of its current ascension level to ascend; one that is also
    // at its last ascension level is then refused as fully ascended.
    if (!weapon.HasMaxLevel(configuration, levelUp)) return OperationResult::InvalidWeaponForAscension;
    if (weapon.HasMaxAscensionLevel(configuration, levelUp)) return OperationResult::MaxWeaponAscensionReached;
    return _progress->Food < ParametersOf(weapon).AscensionFoodCost ? OperationResult::NotEnoughFood
                                                                    : OperationResult::Ok;
}

OperationResult WeaponsState::CanWeaponBeUsedToAscend(const std::string& ownedWeaponId,
                                                      const std::string& ownedWeaponToSacrifice) const {
    if (ownedWeaponId == ownedWeaponToSacrifice) return OperationResult::InvalidWeaponForAscension;
    const int32_t ascensionLevel = GetOwnedWeaponDefinition(ownedWeaponId).AscensionLevel;
    // The sacrifice needs a rarity above the weapon's ascension level: at ascension level 2,
    // rarity 2 is refused and rarity 3 passes.
    const bool isTooCommon = GetOwnedWeaponConfiguration(ownedWeaponToSacrifice).Rarity <= ascensionLevel;
    if (isTooCommon || IsFavoriteWeapon(ownedWeaponToSacrifice) ||
        _progress->Heroes->IsWeaponInMainTeam(ownedWeaponToSacrifice)) {
        return OperationResult::InvalidWeaponsToSacrifice;
    }
    return OperationResult::Ok;
}

bool WeaponsState::HasRequirementsForAscension(const std::string& ownedWeaponId) const {
    if (HasLevelAndFoodForAscension(ownedWeaponId) != OperationResult::Ok) return false;
    // Counts down and stops as soon as enough candidates are found. The weapon itself is among the
    // keys but is turned away by CanWeaponBeUsedToAscend.
    int32_t missing = ParametersOf(GetOwnedWeaponDefinition(ownedWeaponId)).AscensionWeaponsCost;
    for (const std::string& candidate : OwnedIdToWeaponDefinitions.Keys()) {
        if (CanWeaponBeUsedToAscend(ownedWeaponId, candidate) == OperationResult::Ok) missing--;
        if (missing <= 0) return true;
    }
    return false;
}

OperationResult WeaponsState::CanAscendWeapon(const std::string& ownedWeaponId,
                                              const OrderedSet<std::string>& ownedWeaponsToSacrifice) const {
    if (!Present(_progress).Tutorials->AreWeaponFeaturesUnlocked()) return OperationResult::FeatureLocked;
    if (const OperationResult result = HasLevelAndFoodForAscension(ownedWeaponId); result != OperationResult::Ok)
        return result;
    // The number must match exactly; more weapons than needed are refused too. The set rules out
    // naming one weapon twice.
    if (ownedWeaponsToSacrifice.Count() != ParametersOf(GetOwnedWeaponDefinition(ownedWeaponId)).AscensionWeaponsCost) {
        return OperationResult::InvalidWeaponsToSacrifice;
    }
    for (const std::string& sacrifice : ownedWeaponsToSacrifice) {
        const OperationResult result = CanWeaponBeUsedToAscend(ownedWeaponId, sacrifice);
        if (result != OperationResult::Ok) return result;
    }
    return OperationResult::Ok;
}

void WeaponsState::AscendWeapon(const AscendWeaponOperation& operation) {
    const std::string& ownedId = operation.OwnedWeaponIdToAscend;
    GLH::AssertEqual(CanAscendWeapon(ownedId, operation.OwnedWeaponIdsToSacrifice), OperationResult::Ok);
    WeaponDefinition& weapon = Definition(ownedId);
    // Paid before Ascend, while the weapon still has the ascension level whose cost is due.
    _progress->AddFood(-ParametersOf(weapon).AscensionFoodCost, false);
    RemoveWeapons(operation.OwnedWeaponIdsToSacrifice.Items());
    weapon.Ascend();
    _progress->Missions->ProcessEvent(WeaponUpdatedMissionEvent(ownedId, weapon.AscensionLevel, -1));
    RecordTeamsUsing(ownedId);
}

void WeaponsState::TakeWeaponsToDisassemble(DisassembleWeaponsOperation& operation) {
    const std::vector<std::string>& ownedIds = operation.OwnedWeaponIdsToDisassemble;
    GLH::AssertWithContext(!ownedIds.empty(), "Weapons in Disassemble Operation cannot be empty.");
    GLH::AssertAllExist(ownedIds, OwnedIdToWeaponDefinitions);
    OrderedSet<std::string> distinct;
    // The ids are checked for existence and for repeats before the first weapon is removed, so a
    // bad list fails with the state unchanged.
    for (const std::string& ownedId : ownedIds) GLH::AssertWithContext(distinct.Add(ownedId), ownedId);

    operation.OwnedWeaponsToDisassemble.clear();
    for (const std::string& ownedId : ownedIds) {
        // The definition is copied before the removal, since the second pass has no owned weapon
        // left to read.
        operation.OwnedWeaponsToDisassemble.push_back(Definition(ownedId));
        RemoveWeapons({ownedId});
    }
    _progress->Missions->ProcessEvent(WeaponDisassembledMissionEvent(distinct.Count()));
}

OperationResult WeaponsState::DisassembleWeapons(DisassembleWeaponsOperation& operation) {
    // Without random numbers this is the first pass; NeedRandom asks for the second, which takes
    // the weapons from the operation and not from the state.
    if (!operation.HasRandom()) {
        TakeWeaponsToDisassemble(operation);
        return OperationResult::NeedRandom;
    }
    DeterministicRandom random = operation.GetServerRandom();
    PartsById parts;
    for (const WeaponDefinition& weapon : operation.OwnedWeaponsToDisassemble) DisassembleWeapon(weapon, parts, random);
    operation.EntitiesReceived = parts.Values().ToList();
    Present(_progress).Shop->DonateEntities(operation.EntitiesReceived);
    return OperationResult::Ok;
}

void WeaponsState::DisassembleWeapon(const WeaponDefinition& weaponDefinition, PartsById& parts,
                                     IRandom& random) const {
    const WeaponConfiguration& weapon = Config().Battle->GetWeaponConfig(weaponDefinition.Id);
    const WeaponLevelUpParameters& parameters = ParametersOf(weaponDefinition);
    // Weapons without an element look for their parts under All.
    const ElementType element = weapon.Element == ElementType::None ? ElementType::All : weapon.Element;
    const auto drawPart = [&](int32_t rarity) {
        DrawWeaponPart(Config().Inventory->GetWeaponParts(rarity, element), parts, random);
    };

    if (weapon.IsTrainer) {
        const std::vector<int32_t>& amounts = parameters.TrainerDisassemblyPartsPerRarity;
        // Trainers give fixed numbers of draws: {2, 1} means two of rarity 1 and one of rarity 2.
        // Chance decides only which part of that rarity comes.
        for (int32_t rarity = 1; rarity <= std::ssize(amounts); rarity++) {
            for (int32_t i = 0; i < At(amounts, rarity - 1); i++) drawPart(rarity);
        }
        return;
    }
    for (int32_t i = 0; i < parameters.DisassemblyDraws; i++) {
        // Index 0 stands for no part and index 2 for a part of rarity 2, so a weapon can give
        // fewer parts than DisassemblyDraws.
        const int32_t rarity = GameProgress::GetWeightedRandomIndex(random, parameters.DisassemblyRarityWeights);
        if (rarity > 0) drawPart(rarity);
    }
}

}  // namespace morvik
