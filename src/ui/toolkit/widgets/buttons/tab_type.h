/*
 * Names the tabs that a strip of tab buttons can switch between, in one enumeration shared by all
 * screens, so that a strip, its buttons and its listeners can pass a tab around as a plain value.
 */
#pragma once

#include "core/json/enum_names.h"

namespace morvik {

// No entry stands for "no tab". A value-initialised TabType, such as CurrentTab before the first
// switch or a button's target before Init, is therefore the first entry, ShopFeatured, and cannot
// be told from a real choice. Putting another entry first changes that default.
MORVIK_ENUM(TabType, ShopFeatured, ShopGems, ShopResources, ShopBattleItems, ShopVip, InventoryBattleItems,
            InventoryLoot, InventoryPromotionMaterials, InventoryIngredients, InventoryGeneral, OptionsSettings,
            OptionsSupport, OptionsAbout, ChatGlobal, ChatAlliance, InboxMessages, InboxSocial, InboxInvites,
            AllianceCreate, AllianceJoin, AllianceMembers, AllianceTitans, AllianceWar, TopPlayers, TopPlayersGlobal,
            TopPlayersLocal, TopAlliances, AllianceBrowse, EventsEasy, EventsMedium, EventsHard, EventLevels,
            EventLeaderboard, EventRewards, EventRules, ProfileAvatars, ProfileBackgrounds, ProfilePins,
            HeroCardSpecial, HeroCardTalent, LinkDevicesGenerate, LinkDevicesInput, CasinoClassGame, CasinoComingSoon,
            RosterHeroes, RosterWeapons, WeaponParts, WarRules, EnemySupport, AttackHistory, TopAttackers,
            RaidSeasonLoot, RaidSeasonLeaderboard, RaidSeasonTierRewards, RaidSeasonRankRewards, RaidSeasonInfo,
            ChallengeSeasonChallenges, ChallengeSeasonRewards, ChallengeSeasonPerks, AllianceEventAlliances,
            AllianceEventMembers, AllianceEventTopPlayers, AllianceEventCompletionRewards, AllianceEventAllianceRewards,
            AllianceEventRankingRewards, InventoryUtility, InventoryEmblems, PvpEventHistoryAttacks,
            PvpEventHistoryDefenses, TopPlayersPvpEvent, PvpEventRulesGeneral, PvpEventRulesModifiers, RaidsClassic,
            TopPlayersTournament, RaidsEvent, RaidTournamentRulesGeneral, RaidTournamentRulesModifiers, HeroSacrifice,
            CostumeItemSacrifice)

}  // namespace morvik
