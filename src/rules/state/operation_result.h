#pragma once

#include "core/json/enum_names.h"

namespace morvik {

// What a rule answers, and what its check answers before it is tried. Everything but Ok is a refusal, with one
// exception: NeedRandom means that the cost is taken and the rest follows once the server has sent a seed.
MORVIK_ENUM(OperationResult, Ok, NeedRandom, Disabled, NotEnoughGems, NotEnoughFood, NotEnoughIron, NotEnoughRecruits,
            NotEnoughItems, CannotReturnAllResources, NotEnoughEnergy, OutOfTime, NotEnoughTeamCost, EmptyDefense,
            InvalidTeam, NotVersionSafeTeam, NotEnoughLevel, FeatureLocked, HeroAlreadyUsed, SlotTaken,
            OtherConstructionOngoing, AlreadyUpgrading, NeedsStrongholdUpgrade, UniqueBuildingAlreadyExists,
            AlreadyAtMaxLevel, MaxBuildingsReached, OutOfStorage, OutOfIronStorage, OutOfFoodStorage,
            InvalidRelocateSlots, BuildingInactive, AlreadyConverting, ConversionNotSupported, NeedsBuildingUpgrade,
            InvalidBuildingState, NoSuchBuilding, LimitReached, ForgeLevelTooLow, InvalidForgeRecipeState,
            TrainingCampLevelTooLow, InvalidTrainingCampRecipeState, TrainingWouldBeCancelled, HeroCapReached,
            WeaponsmithLevelTooLow, InvalidWeaponsmithRecipeState, WeaponCapReached, ItemUnavailable, NoOpTransaction,
            SoldOut, AlreadyOwned, BattleVictory, BattleDefeat, MaxWeaponLevelReached, MaxWeaponAscensionReached,
            InvalidWeaponForAscension, InvalidWeaponsToSacrifice, NotEnoughLootTickets, LootTicketsLocked,
            LevelNotCompleted, InvalidLootTicketAmount, ShieldActive, CooldownActive, TooManyTrophies,
            InvalidTalentTree, ResourceCostOverCapacity, AllDrawsUsed, AlreadyHasDeposit, CostumeNotOwned,
            CostumeNotForHero, CostumeDoesNotExist, CostumeAlreadyExists, CostumeAtCurrentMaxAscension,
            CannotChangeCostumeDuringRaidTournament, UnderLeveledToSummon, PendingBagReveal, ItemAlreadyChosen,
            StashNotFull)

}  // namespace morvik
