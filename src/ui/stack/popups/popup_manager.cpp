/*
 * Holds popups in lists by priority and gives out one action at a time for the caller to run.
 * TryEnqueue turns away what is still cooling down, and TryDequeue checks again, since time may
 * have passed and another popup been shown meanwhile. A show is written to UserSettings before its
 * action is returned, so cooldowns count from there. A forced type skips the cooldowns and the
 * startup delay and holds all other types back until RestoreDefaultBehaviour.
 */
#include "ui/stack/popups/popup_manager.h"

#include <algorithm>

#include "client/services/user_settings.h"
#include "core/time/game_time.h"
#include "core/time/real_timer.h"
#include "rules/configuration/client_config.h"

namespace morvik {

namespace {

// The least time between two popups of the types that IsSpread picks out. It is in milliseconds of
// the monotonic clock, while cooldowns are in seconds of server time.
constexpr int64_t DistanceMillis = 110'000;
constexpr int64_t Hour = 3600, Day = 24 * Hour, Week = 7 * Day;

// At once, over any screen that allows popups.
PopupSetting Urgent(int32_t priority) {
    return {.Priority = priority, .ShowInstantlyIfPossible = true, .IgnoreActivityTriggersPopupsRequirement = true};
}

// Asks for a check as soon as it is queued, like Urgent, but still needs a screen that triggers
// popups.
PopupSetting Instant(int32_t priority, int64_t cooldown = 0) {
    return {.Priority = priority, .CooldownSeconds = cooldown, .ShowInstantlyIfPossible = true};
}

// Waits in the queue for the next check and is passed over until purchases can be processed.
PopupSetting Advert(int32_t priority, int64_t cooldown, int32_t delayOnStartup = 0) {
    return {.Priority = priority,
            .CooldownSeconds = cooldown,
            .DelayOnStartupSeconds = delayOnStartup,
            .WaitForShopInitialization = true};
}

// The age is in seconds and changes two rows. A player registered ten days ago, 864,000 seconds,
// has JoinAllianceAdvert on a daily cooldown but PleaseEnableNotifications on a weekly one.
std::vector<std::pair<PopupType, PopupSetting>> BuiltInSettings(int64_t registrationAge) {
    using enum PopupType;
    constexpr int64_t Usual = PopupManager::DefaultCooldown;
    return {
        {InstantPopup, Urgent(1000)},
        {AfterPurchaseInfo, Urgent(200)},
        {RaidSeason, Urgent(180)},
        {PendingOperationUI, Instant(150)},
        {ViralityInviteDetected, Instant(130, Week)},
        {AutomaticallyRecurringOffer, Advert(120, Usual)},
        {AutomaticallyRecurringCheapOffer, Advert(120, Usual)},
        {CalendarOffer, Advert(185, Usual)},
        {PlayerProgressOffer, Advert(120, Usual)},
        {LevelProgressOffer, Advert(120, Usual)},
        {SpecialDayOffer, Advert(120, Usual)},
        {SpecialSummonOffer, Advert(190, Usual)},
        {PromotedSummonAdvert, Advert(100, Usual)},
        {MajorEventActive, Advert(90, 5 * Day)},
        {SecondMajorEventActive, Advert(90, 5 * Day)},
        {SeasonalEventActive, Advert(90, 40 * Day)},
        {VipBoostAdvert, Advert(80, Day)},
        {JoinAllianceAdvert, Advert(0, registrationAge < 2 * Week ? Day : Week)},
        {VipAdvert, Advert(50, 30 * Day)},
        {PathOfValorPopup, {.Priority = 70}},
        {ValorPassOffer, Advert(69, 5 * Day)},
        {ValorPassMidPathAd, Advert(69, 15 * Day)},
        {VipAdvertExpired, Advert(50, 0)},
        {ViralityAdvert, Advert(50, Hour)},
        {LowPriorityPopup, Advert(40, 0)},
        {PleaseEnableNotifications, Advert(0, registrationAge < 5 * Day ? Day : Week)},
        {PleaseLinkYourAccount, Advert(0, Week, 30)},
        {PleaseLikeUsOnFacebook, Advert(0, 30 * Day)},
        {JoinAllianceRewards, Instant(150)},
        {PromotedSeasonalSummonAdvert, Advert(180, Usual)},
        {PromotedMapSeasonSummonAdvert, Advert(180, Usual)},
        {LegendsEventActive, Advert(90, 5 * Day)},
        {PromotedLegendsSummonAdvert, Advert(180, Usual)},
    };
}

// What was got is not queued again, and the tips among them ask whether they still hold. All others are looked for
// whenever the player comes home.
bool TellsWhatWasGot(PopupType type) {
    return type == PopupType::InstantPopup || type == PopupType::AfterPurchaseInfo ||
           type == PopupType::JoinAllianceRewards;
}

// Types that are not major events have no id to compare and count as the same event. For the
// others a new id lifts the cooldown in seconds.
bool IsSameEvent(PopupType type, const std::string& eventId) {
    return !UserSettings::IsMajorEventPopup(type) || UserSettings::GetPopupHistory(type).LastEventId == eventId;
}

// A cooldown stored with the last show wins over the setting: with 3600 set and 1200 stored, 1200
// holds. Values below 1 mean that none was stored.
int64_t CooldownOf(const PopupSetting& setting, const PopupHistoryDetails& history) {
    return history.Cooldown >= 1 ? history.Cooldown : setting.CooldownSeconds;
}

void WriteHistory(PopupType type, int64_t seenAt, int64_t cooldown, bool wasForced, const std::string& eventId) {
    if (UserSettings::IsMajorEventPopup(type)) {
        UserSettings::SetMajorEventPopupHistory(type, seenAt, cooldown, wasForced, eventId);
    } else {
        UserSettings::SetPopupHistory(type, seenAt, cooldown, wasForced);
    }
}

}  // namespace

PopupManager::PopupManager(PopupSurroundings& surroundings)
    : _surroundings(surroundings), _startedAtMillis(MonotonicClockMillis()) {}

// Restarting the clock makes the startup delays run again. A block, a forced type and the time of
// the last spread popup are kept.
void PopupManager::Clear() {
    for (auto& [priority, list] : _priorityQueue)
        std::erase_if(list, [](const Popup& popup) { return !TellsWhatWasGot(popup.Type); });
    _startedAtMillis = MonotonicClockMillis();
}

// The table waits for its first use: the player's age is known only with the server's time.
const std::vector<std::pair<PopupType, PopupSetting>>& PopupManager::Settings() const {
    // Built once and then kept, so the cooldowns that depend on the player's age do not change
    // while this manager lives.
    if (_popupSettings.empty()) {
        _popupSettings = BuiltInSettings(GameTime::ServerTimeSeconds() - UserSettings::Settings().RegistrationTime);
    }
    return _popupSettings;
}

// An override replaces the built-in row as a whole, not field by field. Its values are given by
// position and must follow the order of PopupSetting's members. A type with neither row throws.
PopupSetting PopupManager::GetPopupSetting(PopupType type) const {
    if (const PopupOverrideConfiguration* row = _surroundings.FindOverride(type)) {
        return {row->Priority,
                row->CooldownSeconds,
                row->CooldownXpLevels,
                row->DelayOnStartupSeconds,
                row->ShowInstantlyIfPossible,
                row->WaitForShopInitialization,
                row->IgnoreActivityTriggersPopupsRequirement};
    }
    for (const auto& [rowType, setting] : Settings()) {
        if (rowType == type) return setting;
    }
    throw ArgumentException("No setting for popup " + NameOf(type));
}

// Searches only the list of the type's present priority, the same one TryEnqueue would choose.
bool PopupManager::HasPopupTypeInQueue(PopupType type) const {
    const auto list = _priorityQueue.find(GetPopupSetting(type).Priority);
    return list != _priorityQueue.end() && std::any_of(list->second.begin(), list->second.end(),
                                                       [type](const Popup& popup) { return popup.Type == type; });
}

void PopupManager::RestoreDefaultBehaviour() {
    _blockPopups = false;
    _forcedPopup.reset();
}

// ---- cooldowns ----

bool PopupManager::IsOnCooldown(PopupType type) const { return IsOnLevelCooldown(type) || IsOnSecondsCooldown(type); }

// For these types SeenAt holds a level, not a time. Seen at level 12 with a cooldown of 3, the
// popup is held back at 14 and free at 15.
bool PopupManager::IsOnLevelCooldown(PopupType type) const {
    const int32_t levels = GetPopupSetting(type).CooldownXpLevels;
    return levels >= 1 && _surroundings.CurrentXpLevel() - UserSettings::GetPopupHistory(type).SeenAt < levels;
}

// The last second still counts: seen at 1000 with a cooldown of 3600, it is held back at 4600 and
// free at 4601.
bool PopupManager::IsOnSecondsCooldown(PopupType type) const {
    const PopupSetting setting = GetPopupSetting(type);
    const PopupHistoryDetails history = UserSettings::GetPopupHistory(type);
    return setting.CooldownSeconds >= 1 &&
           GameTime::ServerTimeSeconds() - history.SeenAt <= CooldownOf(setting, history);
}

// Types with the same cooldown come off it together: who is shown while another's still runs gets the rest of that.
int64_t PopupManager::SharedCooldown(int64_t cooldownSeconds) const {
    // Finds the longest rest among types with the same cooldown. If another type was shown 20,000
    // seconds ago on a cooldown of 86,400, the result is 66,400 and both end together. A running
    // one counts as at least 1, because 0 stands for none found.
    int64_t rest = 0;
    for (const auto& [type, builtIn] : Settings()) {
        // Compares the setting in force, overrides included, and not the built-in one from the
        // table.
        const PopupSetting setting = GetPopupSetting(type);
        if (setting.CooldownSeconds != cooldownSeconds || !IsOnSecondsCooldown(type)) continue;
        const PopupHistoryDetails history = UserSettings::GetPopupHistory(type);
        rest =
            std::max<int64_t>({1, rest, history.SeenAt + CooldownOf(setting, history) - GameTime::ServerTimeSeconds()});
    }
    return rest == 0 ? cooldownSeconds : rest;
}

// ---- in and out ----

void PopupManager::TryEnqueue(PopupType type, Action action, int64_t firstVisibleAt, std::string lastEventId) {
    const PopupSetting setting = GetPopupSetting(type);
    if (_forcedPopup != type) {
        const int64_t delayMillis = int64_t{1000} * setting.DelayOnStartupSeconds;
        // What comes too early is dropped, not kept for later, so the caller has to offer it
        // again.
        if (delayMillis > 0 && MonotonicClockMillis() - _startedAtMillis <= delayMillis) return;
        if (IsOnLevelCooldown(type)) return;
        // Something that became visible after the last show may be queued despite the cooldown in
        // seconds, though not despite one in levels.
        const bool isNew = UserSettings::GetPopupHistory(type).SeenAt < firstVisibleAt;
        if (IsSameEvent(type, lastEventId) && IsOnSecondsCooldown(type) && !isNew) return;
    }
    _priorityQueue[setting.Priority].push_back({type, std::move(action), firstVisibleAt, std::move(lastEventId)});
    // The action may therefore run before TryEnqueue returns.
    if (setting.ShowInstantlyIfPossible) _surroundings.ShowPopupsIfNeeded();
}

PopupManager::Action PopupManager::TryDequeue() {
    for (auto& [priority, list] : _priorityQueue) {
        // A refused popup moves to the back and is counted; the loop ends once all that remain
        // have been refused, which restores their order. From A refused, B out of date and C
        // allowed, A goes to the back, B is dropped, C is returned and A stays.
        for (size_t passedOver = 0; passedOver < list.size();) {
            Popup popup = std::move(list.front());
            list.pop_front();
            if (!CanDequeue(popup.Type)) {
                list.push_back(std::move(popup));
                passedOver++;
            } else if (RecordShow(popup)) {
                if (IsSpread(popup.Type)) _spreadShownAtMillis = MonotonicClockMillis();
                return std::move(popup.Action);
            }
        }
    }
    return {};
}

bool PopupManager::CanDequeue(PopupType type) const {
    // Without a forced type value_or compares the type with itself, so nothing is held back on
    // that account.
    if (_blockPopups || _forcedPopup.value_or(type) != type || !_surroundings.ArePopupsAllowed()) return false;
    const PopupSetting setting = GetPopupSetting(type);
    // If no CanProcessPurchases is set, the shop counts as ready.
    if (setting.WaitForShopInitialization && CanProcessPurchases && !CanProcessPurchases()) return false;
    // The distance does not hold back a forced type, nor the first spread popup.
    if (IsSpread(type) && _forcedPopup != type && _spreadShownAtMillis &&
        MonotonicClockMillis() - *_spreadShownAtMillis < DistanceMillis)
        return false;
    return setting.IgnoreActivityTriggersPopupsRequirement || _surroundings.TriggersPopups();
}

// A startup delay marks a type as spread; among the built-in rows only PleaseLinkYourAccount has
// one.
bool PopupManager::IsSpread(PopupType type) const { return GetPopupSetting(type).DelayOnStartupSeconds > 0; }

// Decides and records in one step. On false nothing is written and TryDequeue loses the popup for
// good, as it has already left the list.
bool PopupManager::RecordShow(const Popup& popup) {
    const PopupSetting setting = GetPopupSetting(popup.Type);
    const PopupHistoryDetails history = UserSettings::GetPopupHistory(popup.Type);
    const int64_t cooldown = CooldownOf(setting, history);
    if (_forcedPopup != popup.Type) {
        if (IsOnLevelCooldown(popup.Type)) return false;
        if (IsOnSecondsCooldown(popup.Type) && IsSameEvent(popup.Type, popup.LastEventId)) {
            // What is new since the last show comes through, but only once in a cooldown.
            if (history.SeenAt >= popup.FirstVisibleAt || history.WasForced) return false;
            // Keeps the old SeenAt and cooldown, so the running one ends when it would have
            // anyway. The flag set to true stops a second exception until a regular show clears
            // it.
            WriteHistory(popup.Type, history.SeenAt, cooldown, true, popup.LastEventId);
            return true;
        }
    }
    // The unit must match what the cooldown checks read back: a level for types with a level
    // cooldown, seconds for the others.
    const int64_t seenAt =
        setting.CooldownXpLevels >= 1 ? _surroundings.CurrentXpLevel() : GameTime::ServerTimeSeconds();
    // SharedCooldown is worked out before the history is written, so this show does not count
    // towards its own rest. Forced popups also get here and start a cooldown.
    WriteHistory(popup.Type, seenAt, SharedCooldown(setting.CooldownSeconds), false, popup.LastEventId);
    return true;
}

}  // namespace morvik
