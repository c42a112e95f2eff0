#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "core/json/model.h"
#include "core/support/event.h"
#include "rules/configuration/popup_type.h"
#include "rules/map/level_id.h"
#include "rules/social/chat_room.h"

namespace morvik {

enum class VipDroneColor : int32_t;

MORVIK_ENUM(HeroSortingType, ByPower, ByRarity, ByElement, ByName, ByFamily, ByClass)
MORVIK_ENUM(CostumeItemSortingType, ByRarity, ByElement, ByName, ByClass)
MORVIK_ENUM(WeaponSortingType, ByPower, ByRarity, ByElement, ByName)

// When a type of popup was last shown.
class PopupHistoryDetails {
public:
    int64_t SeenAt = 0;    // server seconds, or the player's level where the cooldown counts levels
    int64_t Cooldown = 0;  // below 1: the type's own
    bool WasForced = false;

    MODEL(PopupHistoryDetails)
};

class MajorEventPopupHistoryDetails : public PopupHistoryDetails {
public:
    std::optional<std::string> LastEventId;

    MODEL(MajorEventPopupHistoryDetails, PopupHistoryDetails)
};

// What is stored. A missing key reads as zero, so the values of a new device are those of GetDefault().
class SettingsObject {
public:
    static SettingsObject GetDefault();

    float SfxVolume = 0;
    float MusicVolume = 0;
    bool PushNotificationsEnabled = false;
    int64_t RegistrationTime = 0;
    int64_t LastAllianceChatSeenTime = 0;
    bool HexMapStorySeen = false;
    IndexedDictionary<std::string, int64_t> LastFeaturedAllianceMessageSeenTime;
    bool FeaturedAlliancePreviewHidden = false;
    bool RelocateHintShown = false;
    bool ChatHintShown = false;
    int64_t OldAllianceMessage1 = 0;
    int64_t OldAllianceMessage2 = 0;
    LanguageType GameLanguage = {};
    LanguageType ChatLanguage = {};          // set through UserSettings
    morvik::ChatRoomType ChatRoomType = {};  // set through UserSettings
    morvik::HeroSortingType HeroSortingType = {};
    morvik::CostumeItemSortingType CostumeItemSortingType = {};
    morvik::WeaponSortingType WeaponSortingType = {};
    MapSeasons ActiveMapSeason = {};
    LevelDifficultyMode ActiveLevelDifficultyMode = {};
    IndexedDictionary<std::string, PopupHistoryDetails> PopupHistory;
    IndexedDictionary<std::string, MajorEventPopupHistoryDetails> MajorEventPopupHistory;
    morvik::VipDroneColor VipDroneColor = {};
    int64_t PathOfValorStartedPopupShownTime = 0;
    int64_t PathOfValorEndedPopupShownTime = 0;
    std::optional<std::string> InviteCode;
    int32_t ColorBlindMode = 0;
    int32_t ConversionValue = 0;
    int64_t LastSafeQuitTime = 0;

    MODEL(SettingsObject)
};

// The settings and small memories of this device. They are read at their first use and changed in memory:
// `UserSettings::Settings().SfxVolume = 0.5f`. The app saves them when it goes to the background or quits.
class UserSettings {
public:
    static Event<> OnChatRoomChanged;

    static SettingsObject& Settings();  // the defaults when nothing, or nothing readable, is stored
    static bool FirstTime();            // nothing was stored when they were read
    static void Save();
    static void ResetSettings();  // to the defaults, in memory
    static void Unload();         // the next use reads them anew

    static ChatRoomDefinition CurrentChatRoom();
    static void SetChatLanguage(LanguageType language);
    static void SetChatRoomType(ChatRoomType roomType);

    static int64_t GetLastFeaturedAllianceMessageSeenTime(int32_t allianceId);
    static void SetLastFeaturedAllianceMessageSeenTime(int32_t allianceId, int64_t time);

    static bool IsMajorEventPopup(PopupType type);
    static MajorEventPopupHistoryDetails GetPopupHistory(PopupType type);  // only major events have an event id
    static void SetPopupHistory(PopupType type, int64_t time, int64_t cooldown, bool wasForced);
    static void SetMajorEventPopupHistory(PopupType type, int64_t time, int64_t cooldown, bool wasForced,
                                          const std::string& lastEventId);
};

}  // namespace morvik
