#pragma once

#include "core/json/enum_names.h"

namespace morvik {

// The flows: lists of steps through which the player is led.
MORVIK_ENUM(TutorialType, None, Onboarding, BattleItems = 5, WeaponLevelUp, WarPreparation = 8, WarStarted,
            WarEnemySupport, Season2Available, Season2StageProperties, InviteAFriendUnlocked = 14, ZombieBadge,
            SpecialLevelUp = 22, BattleItems2, WeaponDisassemble2, HeroClassesUnlocked = 26, MiniGamesTutorial = 28)

// The hints that a screen shows once.
MORVIK_ENUM(SimpleTutorialType, None, BattleSpecialReminder1 = 2, BattleSpecialReminder2, BattleSpecialReminder3,
            FirstOutpost, FirstHeroBossBattle, FirstBattle, FirstTitanInfo, FirstTitanBattle, EnemyTargeting,
            AdvancedBuildings, EventTeamEditing, FirstWarBattle, WarEnergy, WarAttackTeam, ClassQuestTeamEditing,
            CanNowRaid, FirstZombieQuest = 20, FirstTargetPracticeQuest, TrainerWeaponTutorial, TrainerHeroTutorial,
            CompleteEnemiesWantedChest, BuildMoreBase, FirstHeroBossWave, PiggyBankStart = 30, PiggyBankFull,
            PiggyBankSpecialCrate, PiggyBankRecycle, HardModeVisible, HardModeUnlocked, HardModeTeamEdit,
            HardModeAssassinEnemy, MasterworkTeamEdit, AssassinBadge, HeroTalentsChoice, FeaturedAllianceMessage,
            HexMapTeam)

// The changes of the rules that a running flow can switch on.
MORVIK_ENUM(GameLogicModifier, FreeDailyHeroSummon, FreeDailyWeaponSummon, FreeEpicHeroSummon, FreeEpicWeaponSummon,
            FreeBattle, DontAutoFillBattleItems, MultipleConstructions, FreeBattleContinue, FreeTraining, FreeCrafting,
            BattleGuaranteedHit, FreeSkipTimers, FreeDisassembly, CheapFoodCostAscension, GuaranteedSpawnAssassinEnemy)

}  // namespace morvik
