/*
 * Finds the period of a summon by type and time, by type and id, or by the product it sells. Ten
 * of the types share one kind of schedule and are reached through PlainSchedule(), while the
 * legends have their own and are handled apart in each lookup. The periods returned are owned by
 * the configuration. Init() has to run before the heroes of a legends period are asked for.
 */
#include "rules/shop/loot/lottery_configuration.h"

#include <array>

#include "rules/common/glh.h"
#include "rules/shop/catalogue/product_definition.h"

namespace morvik {

MODEL_MEMBERS(LotteryConfiguration) = {
    MEMBER(FeaturedRotation),
    MEMBER(ScheduledLotteries),
    MEMBER(MercenaryLottery),
    MEMBER(MasterworkLottery),
    MEMBER(AllianceOpsLottery),
    MEMBER(ZombieLottery),
    MEMBER(MonsterIslandLottery),
    MEMBER(MusicLottery),
    MEMBER(ChallengeLottery),
    MEMBER(CostumeLottery),
    MEMBER(Season2Lottery),
    MEMBER(LegendsLottery),
    MEMBER(MonthlyBonusSummon),
    MEMBER(BonusChests, MappedBy("id")),
    MEMBER(EpicHeroSummonId),
    MEMBER(EpicWeaponSummonId),
    MEMBER(DailySummonId),
    MEMBER(CostumeSummonId),
    MEMBER(FreeDailySummonWaitingTime),
    MEMBER(FeaturedWeaponEnabled, Optional),
    MEMBER(NewEpicAndLegendaryTokensEnabled),
    MEMBER(FreeSummonAdsEnabled),
    MEMBER(FreeAdSummonWaitingTime),
};

namespace {

// Compared as prefixes, so an event id may carry a suffix: "Easter2" is seasonal, "MyEaster" is
// not.
constexpr std::array<std::string_view, 4> SeasonsOfTheYear = {"Easter", "Summer", "Halloween", "Christmas"};

}  // namespace

bool LotteryConfiguration::IsSeasonalEventSummon(std::string_view eventId) {
    return GLH::Any(SeasonsOfTheYear, [&](std::string_view season) { return eventId.starts_with(season); });
}

// Only the legends have something to work out, from the monthly summons and the battle
// configuration, so both must be loaded and reachable through the argument by now.
void LotteryConfiguration::Init(const LogicConfiguration& logicConfiguration) {
    LegendsLottery.Init(logicConfiguration);
}

const ScheduledLotteriesConfig* LotteryConfiguration::PlainSchedule(ScheduledLotteryType type) const {
    switch (type) {
        case ScheduledLotteryType::Normal: return &ScheduledLotteries;
        case ScheduledLotteryType::Mercenary: return &MercenaryLottery;
        case ScheduledLotteryType::Masterwork: return &MasterworkLottery;
        case ScheduledLotteryType::AllianceOps: return &AllianceOpsLottery;
        case ScheduledLotteryType::Zombie: return &ZombieLottery;
        case ScheduledLotteryType::Season2: return &Season2Lottery;
        case ScheduledLotteryType::MonsterIsland: return &MonsterIslandLottery;
        case ScheduledLotteryType::Music: return &MusicLottery;
        case ScheduledLotteryType::Challenge: return &ChallengeLottery;
        case ScheduledLotteryType::Costume: return &CostumeLottery;
        // The legends end up here, as their schedule is of another class. A new type needs a case
        // above and a place in ScheduledLotteryTypes, or the search by product passes it over.
        default: return nullptr;
    }
}

const ScheduledLotteryEntry* LotteryConfiguration::GetActiveEntry(ScheduledLotteryType type, int64_t time) const {
    // Goes through the legends' own method, which also heeds their Enabled switch.
    if (type == ScheduledLotteryType::Legends) return LegendsLottery.GetActiveLegendsLottery(time);
    const ScheduledLotteriesConfig* schedule = PlainSchedule(type);
    return schedule ? schedule->GetActiveScheduledLottery(time) : nullptr;
}

const ScheduledLotteryEntry* LotteryConfiguration::GetEntry(ScheduledLotteryType type,
                                                            const std::string& periodId) const {
    // Generic because the two kinds of schedule hold different entry classes; the result is
    // converted to the common base. Neither the time nor Enabled is looked at, so a past period
    // can be found too.
    const auto findIn = [&](const auto& schedule) -> const ScheduledLotteryEntry* {
        const auto* period = schedule.ScheduledLotteryEntries.TryGetValue(periodId);
        return period ? period->get() : nullptr;
    };
    return type == ScheduledLotteryType::Legends ? findIn(LegendsLottery) : findIn(Present(PlainSchedule(type)));
}

const ScheduledLotteryEntry* LotteryConfiguration::GetActiveScheduledLotteryEntryByProduct(
    const LotteryProductDefinition& productDefinition, int64_t atTime) const {
    // Looks at one active period per type, in the order of ScheduledLotteryTypes. If a Normal and
    // a Costume period both sell the product, the Normal one is returned.
    for (const ScheduledLotteryType type : ScheduledLotteryTypes) {
        const ScheduledLotteryEntry* period = GetActiveEntry(type, atTime);
        if (period && period->ProductId == productDefinition.SingleProductId()) return period;
    }
    return nullptr;
}

}  // namespace morvik
