#pragma once

#include "core/json/enum_names.h"

namespace morvik {

// Every kind of change that a player can make. The names travel, the numbers do not.
MORVIK_ENUM(OperationType, Donate, SoftReset, CustomerCare, ConfigUpdated, BuyResource, UseRefillItem,
            AddPendingPurchasePayload, PurchaseProduct, PlayFreeLottery, StartOffer, StartScheduledLottery,
            MarkRotatingProductsAsSeen, CollectVipPackageRewards, CollectBonusLotteryChestRewards,
            PurchaseProductWithRandom, CollectDailyGoldChestRewards, UpdateProfileName, UpdateProfileAvatar,
            UpdateActiveTutorialStep, StartTutorialFlow, AbortTutorialFlow, CompleteSimpleTutorial, CompleteTutorial,
            StartPveBattle, UseLootTickets, StartTitanBattle, RematchPvpRaid, RequestOpponent, RequestPvpEventOpponent,
            StartPvpBattle, StartPvpEventBattle, FinishBattle, StartQuestBattle, UpdateMainTeams, UpdateTeamName,
            UpdateRequirementTeam, UpdateAllianceWarDefenseTeam, UpdatePvpEventDefenseTeam, UpdateLegendsQuestTeam,
            LevelUpHero, AscendHero, LevelUpHeroSpecial, ResetTalentTree, PickCasinoClassCard, LevelUpWeapon,
            AscendWeapon, DisassembleWeapons, ChangeHeroFavoriteStatus, ChangeWeaponFavoriteStatus, DisablePvpShield,
            ReserveWarOpponent, StartWarBattle, PerformBattleAction, CompleteCurrentLevelStory,
            CollectProvinceCompletionRewards, CreateBuilding, UpgradeBuilding, SkipBuildingTimer, CollectResources,
            RelocateBuilding, ConvertToAdvancedBuilding, ConvertFromAdvancedBuilding, CollectTrainedHeroes,
            StartForgeResearch, FinishForgeResearch, StartForgeCrafting, ChangeForgeCraftingAmount, SkipForgeTimer,
            CancelForgeActivity, StartTrainingCampResearch, FinishTrainingCampResearch, StartTrainingCampTraining,
            ChangeTrainingCampTrainingAmount, SkipTrainingCampTimer, CancelTrainingCampActivity,
            StartWeaponsmithResearch, SkipWeaponsmithTimer, FinishWeaponsmithResearch, StartWeaponsmithTraining,
            ChangeWeaponsmithTrainingAmount, CancelWeaponsmithTraining, CollectWeaponsmithTraining, MakeDepositToBank,
            CollectGemsFromBank, CollectWatchtowerResources, CollectMissionRewards, CollectChallengeSeasonMissionPoints,
            CollectWantedMissionRewards, CollectQuestMissionRewards, SkipWantedMissionCooldown, CollectWarChest,
            CollectJoinAllianceRewards, UpdateMissionTracks, ApplyPendingOperations, ReadMail, ApplyMail, DeleteMail,
            BlockPlayer, UnblockPlayer, ViewVideoAd, StartQuestLine, ConcludeQuestLine, CollectQuestLineRewards,
            CollectQuestLineProgressChest, StartChallengeEvents, RegisterToPvpEvent, ContinuePvpEvent, HexMapMove,
            StartHexMapBattle, CollectHexMapChest, DebugRevealHexMap, DebugDonateHexMapRelics,
            MarkLastHexMapWelcomeMessage, CreateCostume, ChangeCostume, AcceptTermsOfService, UpdateGdprConsent,
            ValidateInviteCode, ClaimInviteSenderReward, ClaimInviteReceiverReward, StartAutomaticTesting,
            UpdateWarParticipation, DeclineSaleOfPersonalInformation, StartPvpSeason, ClaimPiggyBankTrashBag,
            ChoosePiggyBankBagItem, StartChallengeSeason, UpdateChallengeSeasonDailyMissions,
            ClaimChallengeSeasonPendingPoints, ClaimChallengeSeasonMilestoneReward,
            ClaimChallengeSeasonAdditionalValorChests, ClaimChallengeSeasonMilestoneValorChest,
            MarkBattleItemProductsAsSeen, ApplyTalentTreeChanges, ResetBattleData, AcceptUkAgeGate,
            UpdateConsentController, CompleteMiniGameLevel, UpdateSeenPrivacyPolicyMigration,
            ClaimPreviousChallengeSeasonRewards)

}  // namespace morvik
