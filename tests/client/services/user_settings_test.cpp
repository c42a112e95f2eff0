/*
 * Tests how user settings are loaded, defaulted and saved, using preferences held in memory.
 * UserSettings keeps its loaded state between calls, so the tests unload it to force the next use
 * to read the stored text, as a new run of the program would.
 */
#include "client/services/user_settings.h"

#include <gtest/gtest.h>

#include "core/json/json_text.h"
#include "engine/device/preferences.h"

namespace morvik {
namespace {

class UserSettingsTest : public testing::Test {
protected:
    UserSettingsTest() {
        engine::Preferences::Use(engine::Preferences::InMemory());
        // Without this, settings loaded by an earlier test would hide the fresh, empty
        // preferences.
        UserSettings::Unload();
    }
    ~UserSettingsTest() override {
        UserSettings::Unload();
        engine::Preferences::Use(nullptr);
    }
    static void Store(std::string_view text) {
        engine::Preferences::Current().SetString("user_settings", text);
        UserSettings::Unload();
    }
};

TEST_F(UserSettingsTest, TheFirstUseStoresTheDefaultsAndLaterRunsReadWhatWasSaved) {
    // This first use also writes the defaults, which is why the text can be parsed on the next
    // line without a Save.
    EXPECT_TRUE(UserSettings::FirstTime());
    const JsonNode stored = ParseJson(*engine::Preferences::Current().GetString("user_settings"));
    EXPECT_EQ(stored.GetField("chatRoomType").Str(), "General");
    EXPECT_EQ(stored.GetField("oldAllianceMessage1").Long(), -1);
    EXPECT_TRUE(stored.GetField("majorEventPopupHistory").FindField("SecondMajorEventActive"));
    EXPECT_FALSE(stored.FindField("registrationTime"));

    // 0 differs from the default of 1, so finding it again after unloading proves that it came
    // from the store, while the untouched music volume is still 1.
    UserSettings::Settings().SfxVolume = 0;
    UserSettings::SetMajorEventPopupHistory(PopupType::MajorEventActive, 5, 6, true, "heist");
    UserSettings::SetLastFeaturedAllianceMessageSeenTime(7, 99);
    UserSettings::Save();
    UserSettings::Unload();
    EXPECT_FALSE(UserSettings::FirstTime());
    EXPECT_EQ(UserSettings::Settings().SfxVolume, 0);
    EXPECT_EQ(UserSettings::Settings().MusicVolume, 1);
    EXPECT_EQ(UserSettings::GetPopupHistory(PopupType::MajorEventActive).LastEventId, "heist");
    EXPECT_EQ(UserSettings::GetLastFeaturedAllianceMessageSeenTime(7), 99);
}

TEST_F(UserSettingsTest, WhatCannotBeReadGivesTheDefaultsAndWhatIsMissingIsEmpty) {
    // One text is cut off and the other is valid JSON with an unknown language; either way the
    // defaults are used and no exception gets out.
    for (const char* damaged : {"{\"sfxVolume\":", "{\"gameLanguage\":\"Martian\"}"}) {
        Store(damaged);
        EXPECT_EQ(UserSettings::Settings().SfxVolume, 1) << damaged;
    }
    // An unknown field is ignored without spoiling the known one beside it, and a popup with no
    // history gives an empty entry with time 0.
    Store(R"({"musicVolume":0.5,"fromTheFuture":1})");
    EXPECT_EQ(UserSettings::Settings().MusicVolume, 0.5f);
    EXPECT_EQ(UserSettings::GetPopupHistory(PopupType::VipAdvert).SeenAt, 0);
}

}  // namespace
}  // namespace morvik
