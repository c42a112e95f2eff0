/*
 * Builds the list of notifications for a player who leaves, from timers and schedules in the
 * state. The helpers append delays in seconds, reckoned by the state's own clock. RemindersOf then
 * shortens them by the time that clock lags behind the server, drops what is already due, and puts
 * the comeback reminders in front. That order matters, since the comeback delays count from now
 * and must not be shortened.
 */
#include "screens/startup/reminders.h"

#include <algorithm>

#include "client/content/localisation/language_keys.h"
#include "client/services/feature_status.h"
#include "core/time/game_time.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "rules/hexmap/hex_map_state.h"
#include "rules/map/map_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/production/production_state.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"

namespace morvik {

namespace {

constexpr int64_t MinimumSecondsForImportantNotifications = 30, MinimumSecondsForTrivialNotifications = 3600;
constexpr int32_t LowEnergy = 6;

void RemindIfLater(std::vector<Reminder>& reminders, TextKey text, int64_t seconds, int64_t thanSeconds) {
    // The limit itself is left out: an upgrade with 30 seconds left gives no reminder, one with 31
    // does. A limit of 0 drops what has already happened.
    if (seconds > thanSeconds) reminders.push_back({std::move(text), seconds});
}

void RemindOfBuildings(std::vector<Reminder>& reminders, const BaseState& base) {
    for (const BuildingType type : {BuildingType::Forge, BuildingType::TrainingCamp, BuildingType::Weaponsmith}) {
        // Training camp and weaponsmith share a text, and the building's name passed along with it
        // tells them apart.
        const char* const key = type == BuildingType::Forge ? "notifications.forge" : "notifications.training";
        for (const BuildingState* building : base.GetBuildings(type, false)) {
            RemindIfLater(reminders, {key, TextKey(Language::GetBuildingNameKey(type))},
                          building->As<ProductionState>()->ActionTimer().SecondsLeft(),
                          MinimumSecondsForTrivialNotifications);
        }
    }
    const auto remindOfWork = [&](const char* key, const std::vector<std::string>& slots) {
        for (const std::string& slot : slots) {
            const BuildingState& building = base.GetBuildingState(slot);
            RemindIfLater(reminders, {key, TextKey(Language::GetBuildingNameKey(building.TypeOfBuilding()))},
                          building.BuildingTimer().SecondsLeft(), MinimumSecondsForImportantNotifications);
        }
    };
    remindOfWork("notifications.upgrade", base.GetCurrentlyUpgradingSlots());
    remindOfWork("notifications.convert", base.GetCurrentlyConvertingSlots());
}

void RemindOfCalendar(std::vector<Reminder>& reminders, const GameProgress& progress) {
    const MapConfiguration& map = *progress.Config->Map;
    const auto remindOfSeason = [&](const ScheduledSeasonUnlocksConfig& schedule) {
        // front() needs at least one entry. Just that first one is looked at, and if its start has
        // passed, the limit of 0 drops it.
        if (schedule.ScheduledUnlocksEntries.empty()) return;
        RemindIfLater(reminders, "notifications.new_season",
                      schedule.ScheduledUnlocksEntries.front().StartTime - progress.Time, 0);
    };
    if (map.IsProgressEnoughToAccessSeason2(*progress.Map)) remindOfSeason(map.ScheduledUnlocksSeason);
    if (map.IsProgressEnoughToAccessHardMode(*progress.Map, MapSeasons::Season2)) {
        remindOfSeason(map.ScheduledUnlocksSeasonHardMode);
    }
    for (const auto& entry : progress.Config->Shop->Lottery.LegendsLottery.ScheduledLotteryEntries.Values()) {
        if (entry->StartDate <= progress.Time) continue;
        // Ends the search at the first entry still to come, in the order of Values(), so there is
        // one such reminder at most.
        return reminders.push_back({"notifications.global.event.legends", entry->StartDate - progress.Time});
    }
}

void RemindOfHexMapEnergy(std::vector<Reminder>& reminders, const GameProgress& progress) {
    const AllianceStatus alliance = FeatureStatus::Alliance();
    if (!alliance.HexMapRunning || !alliance.HexMap) return;
    const HexMapState& map = *alliance.HexMap;
    const int64_t refill =
        map.LastEnergyUpdateTime + progress.Config->Events->HexMap->GetEnergyRefillIntervalSeconds(map.Duration);
    // A refill at or after the end of the map is not told. With a last update at 1000, an interval
    // of 600 and an end at 1500, the refill would come at 1600, so nothing is added.
    if (refill < map.EndTime()) {
        RemindIfLater(reminders, "notifications.monsterisland.energy", refill - progress.Time, 0);
    }
}

}  // namespace

std::vector<Reminder> RemindersOf(const GameProgress& progress) {
    std::vector<Reminder> reminders;
    // With 7 or more energy there is no reminder; with 6 or less it is due when the energy is
    // full.
    if (progress.PveEnergy.GetCurrentAmount() <= LowEnergy) {
        reminders.push_back({"notifications.pveenergy", progress.PveEnergy.GetSecondsUntilFull()});
    }
    RemindOfBuildings(reminders, *progress.Base);
    RemindIfLater(reminders, "notifications.summon", progress.Shop->FreeDailySummonTimer().SecondsLeft(),
                  MinimumSecondsForImportantNotifications);
    RemindOfCalendar(reminders, progress);
    RemindOfHexMapEnergy(reminders, progress);

    // The state's clock stands while the app connects, and who then puts it away may have been gone for a night.
    const int64_t behind = std::max<int64_t>(0, GameTime::ServerTimeSeconds() - progress.Time);
    // If the state is 28,800 seconds behind, a delay of 30,000 becomes 1,200, and one of 3,600
    // becomes -25,200 and is erased below. A state ahead of the server changes nothing, as the lag
    // is then cut to 0.
    for (Reminder& reminder : reminders) reminder.DelaySeconds -= behind;
    std::erase_if(reminders, [](const Reminder& reminder) { return reminder.DelaySeconds <= 0; });

    constexpr int64_t Day = 86'400;
    const char* const comeback = "notifications.comeback";
    // Inserted last, so these stay at 259,200, 604,800 and 1,209,600 seconds, and the result is
    // never empty.
    reminders.insert(reminders.begin(), {{comeback, 3 * Day}, {comeback, 7 * Day}, {comeback, 14 * Day}});
    return reminders;
}

}  // namespace morvik
