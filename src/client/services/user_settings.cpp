/*
 * Keeps one settings object in memory and mirrors it as JSON text under a single preference key.
 * The accessors go through LoadedOrRead(), which reads the text at the first use and again after
 * Unload() or a change of world. Setters change memory only, and Save() writes the whole object
 * back. Popup times are filed by type name in two dictionaries, and the one for major events also
 * remembers an event id.
 */
#include "client/services/user_settings.h"

#include "client/content/localisation/language.h"
#include "core/json/json_handler.h"
#include "core/json/json_text.h"
#include "core/support/logging.h"
#include "engine/device/preferences.h"
#include "engine/scene/world.h"
#include "rules/shop/catalogue/product_definition.h"

namespace morvik {

MODEL_MEMBERS(PopupHistoryDetails) = {
    MEMBER(SeenAt, Optional),
    MEMBER(Cooldown, Optional),
    MEMBER(WasForced, Optional),
};

MODEL_MEMBERS(MajorEventPopupHistoryDetails) = {
    MEMBER(LastEventId, Optional),
};

// Stored text that lacks the key SfxVolume gives a volume of 0, not the 1 of GetDefault(), since
// the defaults are not merged into what is read.
MODEL_MEMBERS(SettingsObject) = {
    MEMBER(SfxVolume, Optional),
    MEMBER(MusicVolume, Optional),
    MEMBER(PushNotificationsEnabled, Optional),
    MEMBER(RegistrationTime, Optional),
    MEMBER(LastAllianceChatSeenTime, Optional),
    MEMBER(HexMapStorySeen, Optional),
    MEMBER(LastFeaturedAllianceMessageSeenTime, OrEmpty),
    MEMBER(FeaturedAlliancePreviewHidden, Optional),
    MEMBER(RelocateHintShown, Optional),
    MEMBER(ChatHintShown, Optional),
    MEMBER(OldAllianceMessage1, Optional),
    MEMBER(OldAllianceMessage2, Optional),
    MEMBER(GameLanguage, Optional),
    MEMBER(ChatLanguage, Optional),
    MEMBER(ChatRoomType, Optional),
    MEMBER(HeroSortingType, Optional),
    MEMBER(CostumeItemSortingType, Optional),
    MEMBER(WeaponSortingType, Optional),
    MEMBER(ActiveMapSeason, Optional),
    MEMBER(ActiveLevelDifficultyMode, Optional),
    MEMBER(PopupHistory, OrEmpty),
    MEMBER(MajorEventPopupHistory, OrEmpty),
    MEMBER(VipDroneColor, Optional),
    MEMBER(PathOfValorStartedPopupShownTime, Optional),
    MEMBER(PathOfValorEndedPopupShownTime, Optional),
    MEMBER(InviteCode, Optional),
    MEMBER(ColorBlindMode, Optional),
    MEMBER(ConversionValue, Optional),
    MEMBER(LastSafeQuitTime, Optional),
};

Event<> UserSettings::OnChatRoomChanged;

namespace {

constexpr const char* UserSettingsPref = "user_settings";

struct LoadedSettings {
    SettingsObject Settings;
    // Stays true until the next read, although the defaults are already saved by then.
    bool FirstTime;
    int32_t World;  // each world is a run of the app
};
std::optional<LoadedSettings> Loaded;

SettingsObject ReadSettings(const std::string& text) {
    if (text.empty()) return SettingsObject::GetDefault();
    try {
        return JsonHandler::Read<SettingsObject>(ParseJson(text));
    } catch (const std::exception& error) {
        Logging::LogWarning(std::string("The user settings cannot be read: ") + error.what());
        return SettingsObject::GetDefault();
    }
}

LoadedSettings& LoadedOrRead() {
    if (!Loaded || Loaded->World != engine::World::Number()) {
        // Empty text means a first run. Unreadable text leads to the defaults too, but with
        // FirstTime false.
        const std::string text = engine::Preferences::Current().GetString(UserSettingsPref, "");
        Loaded = {ReadSettings(text), text.empty(), engine::World::Number()};
        // Stores a first run's defaults at once, so that the next read finds text. Loaded has to
        // be set before, as Save() does nothing without it.
        UserSettings::Save();
    }
    return *Loaded;
}

}  // namespace

// Runs while Loaded is still empty or out of date, so it must not call UserSettings::Settings():
// that would start the same read again without end.
SettingsObject SettingsObject::GetDefault() {
    SettingsObject settings;
    settings.SfxVolume = settings.MusicVolume = 1;
    settings.PushNotificationsEnabled = true;
    settings.OldAllianceMessage1 = settings.OldAllianceMessage2 = -1;
    settings.GameLanguage = Language::GetSystemLanguage();
    settings.ChatLanguage = Language::GetChatLanguage();
    settings.ChatRoomType = ChatRoomType::General;
    // A major event type gets an entry in both dictionaries, though GetPopupHistory() looks only
    // in the second for it.
    for (const EnumTable::Entry& type : EnumTableOf(PopupType{}).Entries()) {
        settings.PopupHistory.SetItem(type.Name, {});
        if (UserSettings::IsMajorEventPopup(PopupType{type.Value}))
            settings.MajorEventPopupHistory.SetItem(type.Name, {});
    }
    return settings;
}

// The reference points into Loaded, so it must not be kept past Unload() or a change of world.
SettingsObject& UserSettings::Settings() { return LoadedOrRead().Settings; }
bool UserSettings::FirstTime() { return LoadedOrRead().FirstTime; }
// FirstTime keeps its value, and OnChatRoomChanged does not fire.
void UserSettings::ResetSettings() { Settings() = SettingsObject::GetDefault(); }
// Changes made since the last Save() are lost.
void UserSettings::Unload() { Loaded.reset(); }

void UserSettings::Save() {
    // Saving before the first use reads nothing and leaves the stored text alone.
    if (!Loaded) return;
    engine::Preferences::Current().SetString(UserSettingsPref, ToJsonText(JsonHandler::Write(Loaded->Settings)));
}

// ---- chat ----

ChatRoomDefinition UserSettings::CurrentChatRoom() {
    ChatRoomDefinition room;
    room.Language = Settings().ChatLanguage;
    room.RoomType = Settings().ChatRoomType;
    return room;
}

void UserSettings::SetChatLanguage(LanguageType language) {
    // Stored before the event fires, so that a handler calling CurrentChatRoom() gets the new
    // language. The event fires for an unchanged language too.
    Settings().ChatLanguage = language;
    OnChatRoomChanged.Fire();
}

void UserSettings::SetChatRoomType(ChatRoomType roomType) {
    Settings().ChatRoomType = roomType;
    OnChatRoomChanged.Fire();
}

int64_t UserSettings::GetLastFeaturedAllianceMessageSeenTime(int32_t allianceId) {
    // The key is the id as decimal text, 42 as "42". An alliance without an entry gives 0.
    const int64_t* time = Settings().LastFeaturedAllianceMessageSeenTime.TryGetValue(std::to_string(allianceId));
    return time ? *time : 0;
}

void UserSettings::SetLastFeaturedAllianceMessageSeenTime(int32_t allianceId, int64_t time) {
    Settings().LastFeaturedAllianceMessageSeenTime.SetItem(std::to_string(allianceId), time);
}

// ---- popups ----

bool UserSettings::IsMajorEventPopup(PopupType type) {
    return type == PopupType::MajorEventActive || type == PopupType::SecondMajorEventActive;
}

MajorEventPopupHistoryDetails UserSettings::GetPopupHistory(PopupType type) {
    MajorEventPopupHistoryDetails history;
    if (IsMajorEventPopup(type)) {
        if (const auto* stored = Settings().MajorEventPopupHistory.TryGetValue(NameOf(type))) history = *stored;
    } else if (const auto* stored = Settings().PopupHistory.TryGetValue(NameOf(type))) {
        // Only the base part is copied, so LastEventId stays empty for these types.
        static_cast<PopupHistoryDetails&>(history) = *stored;
    }
    return history;
}

// For types that IsMajorEventPopup() rejects: GetPopupHistory() would not find a major event's
// entry here.
void UserSettings::SetPopupHistory(PopupType type, int64_t time, int64_t cooldown, bool wasForced) {
    Settings().PopupHistory.SetItem(NameOf(type), {time, cooldown, wasForced});
}

void UserSettings::SetMajorEventPopupHistory(PopupType type, int64_t time, int64_t cooldown, bool wasForced,
                                             const std::string& lastEventId) {
    Settings().MajorEventPopupHistory.SetItem(NameOf(type), {{time, cooldown, wasForced}, lastEventId});
}

}  // namespace morvik
