/*
 * Removes what belongs to one player from the preferences and the settings, then raises a flag
 * that HasJustEnded hands out once. A preference takes part only if NotePreference has recorded
 * its key; settings are all reset except those that are copied back.
 */
#include "client/services/player_scope.h"

#include <sstream>
#include <utility>

#include "client/services/user_settings.h"
#include "engine/device/preferences.h"

namespace morvik {

namespace {

constexpr const char* KeysOfPlayerPref = "keys_of_player";  // one a line

bool ScopeHasEnded = false;

void ForgetPreferences() {
    engine::Preferences& preferences = engine::Preferences::Current();
    std::istringstream keys(preferences.GetString(KeysOfPlayerPref, ""));
    for (std::string key; std::getline(keys, key);) preferences.Delete(key);
    preferences.Delete(KeysOfPlayerPref);
}

void ForgetSettings() {
    // This must be a copy, or the old values would be gone after the reset. A setting that belongs
    // to the device has to be copied back below, otherwise it ends with the player.
    const SettingsObject former = UserSettings::Settings();
    UserSettings::ResetSettings();
    SettingsObject& settings = UserSettings::Settings();
    settings.SfxVolume = former.SfxVolume;
    settings.MusicVolume = former.MusicVolume;
    settings.PushNotificationsEnabled = former.PushNotificationsEnabled;
    settings.GameLanguage = former.GameLanguage;
    settings.ChatLanguage = former.ChatLanguage;
    settings.ColorBlindMode = former.ColorBlindMode;
    settings.ConversionValue = former.ConversionValue;
    settings.LastSafeQuitTime = former.LastSafeQuitTime;
    UserSettings::Save();
}

}  // namespace

void PlayerScope::End() {
    ForgetPreferences();
    ForgetSettings();
    ScopeHasEnded = true;
}

// Reading clears the flag, so the caller must act on a true at once.
bool PlayerScope::HasJustEnded() { return std::exchange(ScopeHasEnded, false); }

void PlayerScope::NotePreference(const std::string& key) {
    engine::Preferences& preferences = engine::Preferences::Current();
    // Each key stands between line breaks, the first one included, so a search for level does not
    // hit level_max. A key that is already listed is not added again.
    const std::string known = preferences.GetString(KeysOfPlayerPref, "\n");
    if (known.find("\n" + key + "\n") == known.npos) preferences.SetString(KeysOfPlayerPref, known + key + "\n");
}

}  // namespace morvik
