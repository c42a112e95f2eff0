#pragma once

#include "core/json/enum_names.h"

namespace morvik {

// The icons that code picks by meaning; their pictures are named in assets/styles/CommonIconsAsset.data.
MORVIK_ENUM(IconType, Food, Iron, Recruits, Gold, Time, Info, Upgrade, Open, PveEnergy, PvpEnergy, PlayVideo, GoldItem,
            GoldOfferItem, Forge = 20, TrainingCamp, MissingGraphics, ResourceBarFood = 24, ResourceBarIron,
            ResourceBarRecruits, Trophies, StatAttack, StatDefence, StatHealth, ButtonMap, ButtonBase, ButtonHeroes,
            ButtonInbox, ButtonInventory, ButtonLottery, ButtonMenu, ButtonMissions, ButtonOptions, ButtonPvp,
            ButtonShop, ButtonAlliances, ButtonBack, RewardPveEnergy, RewardTeamCost, RewardHeroRoster, FoodAndIron,
            Watchtower, ButtonChat, BattleChests, BattleResources, TrainingCollect, MailText, MailDonation, GooglePlay,
            StatCritical, TutorialBase, DefenseOn, DefenseOff, XpIcon, FrameNormal, FrameGolden, SmallGenericShadow,
            BigGenericShadow, SystemMessage = 68, Titan, AllianceEnergy, Facebook, LimitedOffer, ChatGlobal,
            ChatAlliance, FoodProduction, IronProduction, ButtonLeaderboard, LevelLocked, LevelUnlocked, ButtonEvents,
            LevelClaimed, BaseBuilder, WantedChestCommon = 95, WantedChestRare, MailTextUnopened = 98, ConvertBuilding,
            ConvertBuildingAdvanced, HealingBonus = 104, ManaBonus, Barracks, EventButtonStages, EventButtonLeaderboard,
            EventButtonRewards, EventButtonRules, UnlockableAvatar = 115, WarEnergy = 122, WantedChestRareRed = 125,
            WantedChestRareGreen, WantedChestRareBlue, WantedChestRareYellow, WantedChestRarePurple, WarAttack = 131,
            WarEditTeam, VipPass = 136, VipBoost, StagePropertyFog = 141, StagePropertyPoison, StagePropertyHeat,
            StagePropertyWater, WarSupportArrows, WarSupportAid, WarSupportBuff, CasinoEntranceIcon = 151,
            BankEntranceIcon, WeaponsmithIcon = 156, Armor, MailDonationOpened, MailHelpshift, ProvinceCompletionChest,
            StatCriticalDamage, StatDodge, StatArmorDamage, StatResistance, StatMana, StatAccuracy, StatArmorPiercing,
            ButtonChallengeSeason = 170, AssemblyCollect, ButtonMenuSwapped = 200, ChallengeSeasonPoints, ValorChest,
            MegaValorChest, PvpEventAttackEnergy, PvpEventBounty, ValorBundleAvatarFrame, GoldOfferItemMedium = 300,
            GoldOfferItemLarge, GoldOfferItemExtraLarge, RaidTierIron = 400, RaidTierBronze, RaidTierSilver,
            RaidTierGold, RaidTierPlatinum, RaidTierDiamond, RaidTierChallenger, RaidTierMaster, RaidTierGrandmaster,
            RaidTierCopper, HeroClassAssault = 500, HeroClassWarfighter, HeroClassDemolitions, HeroClassMedic,
            HeroClassRecon, HeroClassEngineer, HeroClassSupport, HeroClassSharpshooter, HeroClassSpy, HeroClassSentry,
            HeroClassStatAttack, HeroClassStatDefense, HeroClassStatHealth, HeroClassStatCritical,
            HeroClassStatHealBonus, HeroClassStatManaBonus, HeroClassAssaultEmboss, HeroClassWarfighterEmboss,
            HeroClassDemolitionsEmboss, HeroClassMedicEmboss, HeroClassReconEmboss, HeroClassEngineerEmboss,
            HeroClassSupportEmboss, HeroClassSharpshooterEmboss, HeroClassSpyEmboss, HeroClassSentryEmboss,
            MasterworkChest = 550, Halloween = 600, TournamentChestRewardGold = 700, TournamentChestRewardSilver,
            TournamentChestRewardBronze, TournamentChestRewardIron, HexMapChestKey = 710, HexMapTreasureChest,
            HexMapRelicChest, HexMapEnergy, HexMapDefeated, CostumeBonus, CostumeBonusMax, None = 1000)

}  // namespace morvik
