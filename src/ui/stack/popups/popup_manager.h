#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "rules/configuration/popup_type.h"

namespace morvik {

class PopupOverrideConfiguration;

struct PopupSetting {
    int32_t Priority = 0;  // the highest is offered first
    int64_t CooldownSeconds = 0;
    int32_t CooldownXpLevels = 0;
    int32_t DelayOnStartupSeconds = 0;
    bool ShowInstantlyIfPossible = false;
    bool WaitForShopInitialization = false;
    bool IgnoreActivityTriggersPopupsRequirement = false;
};

// What the queue asks of the game around it.
class PopupSurroundings {
public:
    virtual ~PopupSurroundings() = default;
    virtual bool ArePopupsAllowed() const = 0;
    virtual bool TriggersPopups() const = 0;  // the screen on top
    virtual int32_t CurrentXpLevel() const = 0;
    virtual const PopupOverrideConfiguration* FindOverride(PopupType type) const = 0;
    virtual void ShowPopupsIfNeeded() = 0;
};

// Adverts, offers and news wait here for a screen that lets them out, by priority and with a cooldown for each type,
// which the user settings remember. What is refused or dropped leaves no trace. Those with a delay after the start are
// spread over the visit: they keep a distance from each other too, however long the player was in battle.
class PopupManager {
public:
    using Action = std::function<void()>;
    static constexpr int64_t DefaultCooldown = 14400;

    // The store's service answers it; without one no popup waits for the shop.
    std::function<bool()> CanProcessPurchases;

    explicit PopupManager(PopupSurroundings& surroundings);

    // Content that is first visible (in server seconds) after the type was last shown passes a cooldown once.
    void TryEnqueue(PopupType type, Action action, int64_t firstVisibleAt = 0, std::string lastEventId = "");
    Action TryDequeue();  // the next that may be shown now, which counts as shown; or none
    void Clear();         // a new session: the delays begin anew, and only what the player has got is still told

    PopupSetting GetPopupSetting(PopupType type) const;
    bool HasPopupTypeInQueue(PopupType type) const;
    bool IsOnCooldown(PopupType type) const;

    void ForcePopupOfType(PopupType type) { _forcedPopup = type; }  // only it comes out, whatever its cooldown
    bool ForcingPopup() const { return _forcedPopup.has_value(); }
    void BlockPopups() { _blockPopups = true; }
    void RestoreDefaultBehaviour();

private:
    struct Popup {
        PopupType Type;
        PopupManager::Action Action;
        int64_t FirstVisibleAt;
        std::string LastEventId;
    };

    const std::vector<std::pair<PopupType, PopupSetting>>& Settings() const;
    bool CanDequeue(PopupType type) const;
    bool IsSpread(PopupType type) const;  // over the visit
    bool RecordShow(const Popup& popup);  // false when its cooldown drops it
    bool IsOnLevelCooldown(PopupType type) const;
    bool IsOnSecondsCooldown(PopupType type) const;
    int64_t SharedCooldown(int64_t cooldownSeconds) const;

    PopupSurroundings& _surroundings;
    mutable std::vector<std::pair<PopupType, PopupSetting>> _popupSettings;
    std::map<int32_t, std::deque<Popup>, std::greater<>> _priorityQueue;
    int64_t _startedAtMillis;
    std::optional<int64_t> _spreadShownAtMillis;  // the latest of them
    bool _blockPopups = false;
    std::optional<PopupType> _forcedPopup;
};

}  // namespace morvik
