/*
 * Holds the settings of the summons together with their schedules, and tells the kinds of summon
 * apart by their ids. The static checks need only an id and no loaded configuration. The lookups
 * below read the schedules held here and return pointers into them, so a result is usable only as
 * long as the configuration keeps that period. After loading, Init() completes the legends
 * periods.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/json/model.h"
#include "rules/shop/loot/loot_configuration.h"
#include "rules/shop/loot/lottery_schedules.h"
#include "rules/shop/offers/rotation_configuration.h"

namespace morvik {

class LotteryProductDefinition;

// Which products the standing summons are, and when the others run.
class LotteryConfiguration {
public:
    // Although a full product id, it is compared as a prefix below:
    // "lottery_featured_mercenary_10" is a mercenary summon as well.
    static constexpr const char* MercenarySummonProductId = "lottery_featured_mercenary_1";
    static constexpr const char* MasterworkSummonProductId = "lottery_featured_weapon_masterwork_1";
    static constexpr const char* AllianceOpsSummonProductId = "lottery_featured_allops_1";
    static constexpr const char* ZombieSummonProductId = "lottery_featured_zombie_1";
    static constexpr const char* Season2SummonProductId = "lottery_season_2";
    // Ends in an underscore because the rest of the id varies from summon to summon; the same goes
    // for the challenge and costume prefixes.
    static constexpr const char* LegendsSummonIdPrefix = "lottery_legends_";
    static constexpr const char* MonsterIslandSummonProductId = "lottery_featured_monsterisland_1";
    static constexpr const char* ChallengeEventSummonIdPrefix = "lottery_featured_event_";
    static constexpr const char* MusicSummonProductId = "lottery_featured_musicevent_1";
    static constexpr const char* CostumeEventSummonIdPrefix = "lottery_costume_";

    // By the id of a summon product.
    static bool IsMercenarySummon(std::string_view id) { return id.starts_with(MercenarySummonProductId); }
    // Its prefix goes on after "lottery_featured_" with "weapon_", so it shares no ids with the
    // mercenary check.
    static bool IsMasterworkSummon(std::string_view id) { return id.starts_with(MasterworkSummonProductId); }
    static bool IsAllianceOpsSummon(std::string_view id) { return id.starts_with(AllianceOpsSummonProductId); }
    static bool IsZombieSummon(std::string_view id) { return id.starts_with(ZombieSummonProductId); }
    // Being a prefix test, this would also accept an id such as "lottery_season_20".
    static bool IsSeason2Summon(std::string_view id) { return id.starts_with(Season2SummonProductId); }
    static bool IsLegendsSummon(std::string_view id) { return id.starts_with(LegendsSummonIdPrefix); }
    static bool IsMonsterIslandSummon(std::string_view id) { return id.starts_with(MonsterIslandSummonProductId); }
    // The "event_" part matters: the music id has "musicevent_" in that place and so is not taken
    // for a challenge.
    static bool IsChallengeEventSummon(std::string_view id) { return id.starts_with(ChallengeEventSummonIdPrefix); }
    static bool IsMusicSummon(std::string_view id) { return id.starts_with(MusicSummonProductId); }
    // Also asked about the product of an active period when buckets are filled, where it decides
    // whether costumes are put among the associated heroes.
    static bool IsCostumeSummon(std::string_view id) { return id.starts_with(CostumeEventSummonIdPrefix); }

    // By the id of an event.
    static bool IsSeasonalEventSummon(std::string_view eventId);

    std::vector<RotationElement> FeaturedRotation;
    // This and the nine schedules after it have the same class, so PlainSchedule() can hand out a
    // pointer to whichever belongs to a type.
    ScheduledLotteriesConfig ScheduledLotteries;
    ScheduledLotteriesConfig MercenaryLottery;
    ScheduledLotteriesConfig MasterworkLottery;
    ScheduledLotteriesConfig AllianceOpsLottery;
    ScheduledLotteriesConfig ZombieLottery;
    ScheduledLotteriesConfig MonsterIslandLottery;
    ScheduledLotteriesConfig MusicLottery;
    ScheduledLotteriesConfig ChallengeLottery;
    ScheduledLotteriesConfig CostumeLottery;
    ScheduledLotteriesConfig Season2Lottery;
    // A class of its own, since its entries carry a list of heroes worked out from past months and
    // the whole schedule can be switched off.
    LegendsLotteryConfig LegendsLottery;
    // Serves two purposes: it tells which monthly bonus is active, and its hero months are the
    // source of the legends' heroes.
    MonthlyBonusSummonConfig MonthlyBonusSummon;
    IndexedDictionary<std::string, std::shared_ptr<SummonChestDefinition>> BonusChests;
    std::string EpicHeroSummonId;
    std::string EpicWeaponSummonId;
    std::string DailySummonId;
    std::string CostumeSummonId;
    int64_t FreeDailySummonWaitingTime = 0;
    bool FeaturedWeaponEnabled = false;             // the weapon of the month is rolled for
    bool NewEpicAndLegendaryTokensEnabled = false;  // special tokens force their rarity
    bool FreeSummonAdsEnabled = false;
    int64_t FreeAdSummonWaitingTime = 0;

    // Can be repeated after the configuration changes, as each legends period empties its list
    // before filling it.
    void Init(const LogicConfiguration& logicConfiguration);

    // Each answers none when there is no such period.
    const ScheduledLotteryEntry* GetActiveEntry(ScheduledLotteryType type, int64_t time) const;
    // Answers by id whether or not the period is running, unlike the two lookups by time.
    const ScheduledLotteryEntry* GetEntry(ScheduledLotteryType type, const std::string& periodId) const;
    // The product is matched by its single product id, the one a period names.
    const ScheduledLotteryEntry* GetActiveScheduledLotteryEntryByProduct(
        const LotteryProductDefinition& productDefinition, int64_t atTime) const;

private:
    const ScheduledLotteriesConfig* PlainSchedule(ScheduledLotteryType type) const;  // none for the legends

    // Goes with the MODEL_MEMBERS list in the source file; a new field has to be entered there to
    // be part of the model.
    MODEL(LotteryConfiguration)
};

}  // namespace morvik
