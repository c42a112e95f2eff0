/*
 * Ties each schedule type to the place where its dated entries lie and to the switch that enables
 * it. SchedulesGlobalConfiguration::Init runs each row's ForEachEntry to tag and collect entries,
 * and later asks IsEnabled by type. The rows hold plain function pointers, so the lambdas capture
 * nothing and reach everything through the rules passed in.
 */
#include "rules/configuration/logic_configuration.h"
#include "rules/configuration/schedules.h"
#include "rules/events/events_configuration.h"
#include "rules/missions/season/challenge_seasons_configuration.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/pvp/raids_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"

namespace morvik {

namespace {

using AddScheduleEntry = std::function<void(ScheduleEntry&)>;

// Entries are handed on by reference, not copied: Init() writes the type into them and keeps their
// addresses.
template <class Entries>
void AddEachEntry(Entries& entries, const AddScheduleEntry& add) {
    for (ScheduleEntry& entry : entries) add(entry);
}

template <EventType Type>
void AddEventsOfType(LogicConfiguration& rules, const AddScheduleEntry& add) {
    for (auto* events : {&rules.Events->UniqueEvents, &rules.Events->RecurringEventEntries}) {
        for (GenericEventDefinition& event : *events) {
            // A disabled event is left out here and so never reaches the common list, whereas the
            // entries of a disabled kind are still gathered.
            if (event.Type == Type && !rules.Events->IsDisabled(event)) add(event);
        }
    }
}

template <auto Schedule>
void AddSummonPeriods(LogicConfiguration& rules, const AddScheduleEntry& add) {
    // The values are pointers to the periods, so what is passed on is the period itself and not a
    // copy.
    for (const auto& period : (rules.Shop->Lottery.*Schedule).ScheduledLotteryEntries.Values()) add(*period);
}

// The switch is a template argument, so that each instance is a plain function that fits
// ScheduleKind::IsEnabled.
template <bool EventsConfiguration::*Switch>
bool EventSwitch(const LogicConfiguration& rules) {
    return *rules.Events.*Switch;
}

bool AlwaysScheduled(const LogicConfiguration&) { return true; }

// Keep the rows in the order of the enumeration, since GetSchedulesEndTimes() adds the kinds in
// this order. A type without a row makes IsScheduleEnabled() throw. SeasonalEvents is always off:
// its entries are gathered but get no end time there. The rows from NeonCitySummon to Costume take
// summon periods of the lottery, not events.
constexpr ScheduleKind ScheduleKinds[] = {
    {RecurringScheduleType::RaidSeason, [](auto& rules, auto& add) { AddEachEntry(rules.Raids->SeasonEntries, add); },
     AlwaysScheduled},
    {RecurringScheduleType::PathOfValor,
     [](auto& rules, auto& add) {
         AddEachEntry(rules.ChallengeSeasons->RecurringChallengeSeasons.ChallengeSeasonsEntries, add);
     },
     AlwaysScheduled},
    {RecurringScheduleType::ChallengeEvents, AddEventsOfType<EventType::RecurringChallenge>,
     EventSwitch<&EventsConfiguration::RecurringChallengeEventsEnabled>},
    {RecurringScheduleType::MercenaryEvents, AddEventsOfType<EventType::RecurringMercenary>,
     EventSwitch<&EventsConfiguration::RecurringMercenaryEventsEnabled>},
    {RecurringScheduleType::MasterworkEvents, AddEventsOfType<EventType::RecurringMasterwork>,
     EventSwitch<&EventsConfiguration::RecurringMasterworkEventsEnabled>},
    {RecurringScheduleType::AllianceOps, AddEventsOfType<EventType::AllianceOps>,
     EventSwitch<&EventsConfiguration::RecurringAllianceOpsEnabled>},
    {RecurringScheduleType::SeasonalEvents, AddEventsOfType<EventType::Seasonal>, [](auto&) { return false; }},
    {RecurringScheduleType::Offer, [](auto& rules, auto& add) { AddEachEntry(rules.Shop->ScheduledOffers, add); },
     AlwaysScheduled},
    {RecurringScheduleType::ZombieEvents, AddEventsOfType<EventType::RecurringZombie>,
     EventSwitch<&EventsConfiguration::RecurringZombieEventsEnabled>},
    {RecurringScheduleType::RaidTournament,
     [](auto& rules, auto& add) { AddEachEntry(rules.PvpEvents->PvpEventEntries, add); },
     [](auto& rules) { return rules.PvpEvents->PvpEventsEnabled; }},
    {RecurringScheduleType::NeonCitySummon, AddSummonPeriods<&LotteryConfiguration::Season2Lottery>, AlwaysScheduled},
    {RecurringScheduleType::LegendsSummon, AddSummonPeriods<&LotteryConfiguration::LegendsLottery>, AlwaysScheduled},
    {RecurringScheduleType::MonsterIsland, AddSummonPeriods<&LotteryConfiguration::MonsterIslandLottery>,
     [](auto& rules) { return rules.Events->HexMapEnabled(); }},
    {RecurringScheduleType::MusicEvents, AddSummonPeriods<&LotteryConfiguration::MusicLottery>,
     EventSwitch<&EventsConfiguration::RecurringMusicEventsEnabled>},
    {RecurringScheduleType::Costume, AddSummonPeriods<&LotteryConfiguration::CostumeLottery>,
     EventSwitch<&EventsConfiguration::RecurringCostumeEventsEnabled>},
};

}  // namespace

// The table has static storage, so the span that Init() keeps stays valid.
std::span<const ScheduleKind> ScheduleKind::All() { return ScheduleKinds; }

}  // namespace morvik
