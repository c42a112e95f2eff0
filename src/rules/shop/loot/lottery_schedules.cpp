/*
 * Answers which period or monthly bonus is running at a given time, and works out the heroes of
 * the legends periods. Where periods overlap, the first one listed wins, so the order in the
 * configuration matters. LegendsLotteryEntry::Init() joins the two kinds of schedule: it walks the
 * hero months by their start and collects their heroes for GetManuallyAssociatedHeroes().
 */
#include "rules/shop/loot/lottery_schedules.h"

#include <algorithm>

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_id.h"
#include "rules/shop/catalogue/shop_configuration.h"

namespace morvik {

MODEL_MEMBERS(ScheduledLotteryEntry) = {
    MEMBER(Id),
    MEMBER(ProductId),
    MEMBER(ScheduledHeroes, Optional),
    MEMBER(ScheduledWeapons, Optional),
    MEMBER(FeaturedHero, Optional),
    MEMBER(FeaturedWeapon, Optional),
    MEMBER(StartDate),
    MEMBER(EndDate),
    MEMBER(QuestLine, Optional),
};
// Lists just the field added to the base entry. HotmScheduledHeroes is left out because Init()
// derives it.
MODEL_MEMBERS(LegendsLotteryEntry) = {MEMBER(LatestIncludedHeroOfTheMonthDate)};
MODEL_MEMBERS(ScheduledLotteriesConfig) = {
    MEMBER(ScheduledLotteryEntries, MappedBy("id")),
};
MODEL_MEMBERS(LegendsLotteryConfig) = {
    MEMBER(Enabled),
    MEMBER(ScheduledLotteryEntries, MappedBy("id")),
};
MODEL_MEMBERS(MonthlyBonusSummonDefinition) = {
    MEMBER(Id), MEMBER(Type), MEMBER(StartTime), MEMBER(EndTime), MEMBER(BonusSummonChancePerMil),
};
MODEL_MEMBERS(MonthlyBonusSummonConfig) = {
    MEMBER(BonusSummonDefinitions),
};

namespace {

// A template so that plain and legends periods share one search and each keeps its own entry class
// in the result.
template <class Period>
const Period* FirstActivePeriod(const IndexedDictionary<std::string, std::shared_ptr<Period>>& periods, int64_t time) {
    for (const auto& period : periods.Entries()) {
        if (period.Value->IsActive(time)) return period.Value.get();
    }
    return nullptr;
}

}  // namespace

const ScheduledLotteryEntry* ScheduledLotteriesConfig::GetActiveScheduledLottery(int64_t gameTime) const {
    return FirstActivePeriod(ScheduledLotteryEntries, gameTime);
}

int64_t ScheduledLotteriesConfig::GetCurrentEndTime(int64_t serverTime) const {
    const ScheduledLotteryEntry* period = GetActiveScheduledLottery(serverTime);
    // With a period from 100 to 200, time 199 gives 200, while time 200 gives 0, as the end itself
    // is no longer active.
    return period ? period->EndDate : 0;
}

void LegendsLotteryEntry::Init(const LogicConfiguration& logicConfiguration) {
    // Without this, a repeated Init() would add the same heroes again.
    HotmScheduledHeroes.clear();
    OrderedSet<std::string> origins;  // the same heroes may have several months
    for (const auto* month : logicConfiguration.Shop->Lottery.MonthlyBonusSummon.GetOrderedMonthlyHeroSummons()) {
        // Stopping early relies on the months being sorted by start. A month that starts exactly
        // on the date is still included.
        if (month->StartTime > LatestIncludedHeroOfTheMonthDate) break;
        // Say A starts at 10, B at 20, A again at 30 and C at 40, with the date at 30: the heroes
        // of A and B are taken once each, and C ends the loop.
        if (!origins.Add(month->Id)) continue;
        const std::vector<std::string> heroes = logicConfiguration.Battle->GetEventAssociatedHeroes(month->Id);
        HotmScheduledHeroes.insert(HotmScheduledHeroes.end(), heroes.begin(), heroes.end());
    }
}

void LegendsLotteryConfig::Init(const LogicConfiguration& logicConfiguration) {
    for (const auto& period : ScheduledLotteryEntries.Values()) period->Init(logicConfiguration);
}

const LegendsLotteryEntry* LegendsLotteryConfig::GetActiveLegendsLottery(int64_t gameTime) const {
    // When switched off, no period counts as active, whatever its dates.
    return Enabled ? FirstActivePeriod(ScheduledLotteryEntries, gameTime) : nullptr;
}

const MonthlyBonusSummonDefinition* MonthlyBonusSummonConfig::GetActiveBonusSummon(BonusSummonType bonusSummonType,
                                                                                   int64_t gameTime) const {
    for (const MonthlyBonusSummonDefinition& month : BonusSummonDefinitions) {
        // Both ends are inclusive here, unlike in a ScheduledLotteryEntry. If one month ends at
        // 200 and the next starts at 200, the one listed first is given at that second.
        if (month.Type == bonusSummonType && month.StartTime <= gameTime && gameTime <= month.EndTime) return &month;
    }
    return nullptr;
}

// The pointers lead into BonusSummonDefinitions and become invalid if that vector is changed.
std::vector<const MonthlyBonusSummonDefinition*> MonthlyBonusSummonConfig::GetOrderedMonthlyHeroSummons() const {
    std::vector<const MonthlyBonusSummonDefinition*> months;
    for (const MonthlyBonusSummonDefinition& month : BonusSummonDefinitions) {
        if (month.Type == BonusSummonType::MonthlyHero) months.push_back(&month);
    }
    // Sorts the pointers and leaves the definitions in their listed order, on which
    // GetActiveBonusSummon() depends. Months with the same start keep that order too.
    std::stable_sort(months.begin(), months.end(), [](auto* a, auto* b) { return a->StartTime < b->StartTime; });
    return months;
}

}  // namespace morvik
