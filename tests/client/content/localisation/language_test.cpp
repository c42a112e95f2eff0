/*
 * These tests follow a text from the rows of a table to what the player reads: parsing and
 * normalising, loading a language, overriding texts, resolving keys with their arguments, plurals,
 * numbers and the shaping of Arabic letters. The loaded language and the overrides are shared by
 * the whole process, so the fixture loads English before each of its tests and clears the
 * overrides after it. A test that overrides texts has to load a language afterwards to see them.
 */
#include "client/content/localisation/language.h"

#include <gtest/gtest.h>

#include "client/content/localisation/arabic_support.h"
#include "client/content/localisation/text_table.h"
#include "core/support/string_utils.h"
#include "engine/engine.h"
#include "rules/configuration/client_config.h"
#include "tests/engine/temporary_folder.h"

namespace morvik {
namespace {

class LanguageTest : public testing::Test {
protected:
    LanguageTest() {
        engine::InitializeEngine();
        Language::Load(LanguageType::English);
    }
    // Without this, the overrides of one test would show up in the next one's Load.
    ~LanguageTest() override { Language::UpdateConfiguration(nullptr); }

    static void Override(const std::string& language, const std::vector<std::pair<std::string, std::string>>& texts) {
        LanguageOverrideConfiguration entries;
        for (const auto& [key, text] : texts) entries.OverrideEntries.push_back({key, text});
        const Language::Overrides overrides{{language, entries}};
        Language::UpdateConfiguration(&overrides);
    }
};

TEST(TextTableTest, ReadsRowsAsTheyAreQuoted) {
    TextTable table;
    // Within quotes a doubled quote stands for one, a comma is plain text, and both a CRLF and a
    // written \n end up as a line feed. Empty lines and further columns are skipped, and the last
    // row needs no line end.
    ASSERT_TRUE(table.Read("KEY,TEXT\r\n\r\na,\"x, \"\"y\"\"\"\nb,\"one\r\ntwo\\nthree\",more\nc,\"\"\nd,\ne,1\ne,2"));
    EXPECT_EQ(*table.Find("a"), "x, \"y\"");
    EXPECT_EQ(*table.Find("b"), "one\ntwo\nthree");
    // An empty text counts as none, quoted or not, so a lookup can fall back. Of two rows with the
    // same key the later one wins.
    EXPECT_FALSE(table.Find("c") || table.Find("d"));
    EXPECT_EQ(*table.Find("e"), "2");
    // A header other than KEY,TEXT is refused before anything is replaced: the rows read earlier
    // can still be found.
    EXPECT_FALSE(table.Read("ID,TEXT\na,b\n"));
    EXPECT_TRUE(table.Find("e"));
}

TEST(TextTableTest, NormalisesTypographyAndSparesMarkup) {
    TextTable table;
    for (const bool french : {false, true}) {
        // The spaces at both ends go, the wide U+3000 included, and the curly apostrophe becomes a
        // straight one. "5 %" is closed up, except in French, where the space before a colon,
        // percent or exclamation mark becomes non-breaking. The percent signs within brackets are
        // markup and keep their surroundings.
        table.Read("KEY,TEXT\na,\u3000 l’or : [%80]5 %[%] [%%] !  ");
        table.Normalise(french, french);
        EXPECT_EQ(*table.Find("a"), french ? "l'or\u00A0: [%80]5\u00A0%[%] [%%]\u00A0!" : "l'or : [%80]5%[%] [%%] !");
    }
}

TEST_F(LanguageTest, EveryLanguageHasATableAndOthersReadEnglish) {
    for (const Language::LocaleMapping& locale : Language::OrderedLanguageLocaleMapping()) {
        bool changed = false;
        const Subscription watch = Language::LanguageChanged.Subscribe([&] { changed = true; });
        Language::Load(locale.Type);
        EXPECT_TRUE(changed) << locale.Name;
    }
    // The request is accepted, but Current then names the language really in use, not the one
    // asked for.
    Language::Load(LanguageType::Arabic);
    EXPECT_EQ(Language::Current(), LanguageType::English);
}

TEST_F(LanguageTest, OverridesShowFromTheNextLoadAndGoAtOnce) {
    Override("English", {{"common.cancel", "Never mind"}});
    // The fixture has loaded English already, so the new text has to wait for the next Load.
    // Taking the overrides away needs no Load.
    EXPECT_EQ(Language::GetText("common.cancel"), "Cancel");
    Language::Load(LanguageType::English);
    EXPECT_EQ(TextSource::Current().GetText("common.cancel"), "Never mind");
    Language::UpdateConfiguration(nullptr);
    EXPECT_EQ(Language::GetText("common.cancel"), "Cancel");
}

TEST_F(LanguageTest, KeysAreResolvedInAllTheirForms) {
    Override("English",
             {{"hit", "{Who} hits for {damage}{ }"}, {"gems", "{0} gems"}, {"stray", "a {9}"}, {"open", "{"}});
    Language::Load(LanguageType::English);
    // The resolver is asked for "who" although the text says {Who}. What it returns is looked up
    // in turn: "button.ok" reads OK, while "7" has no text and stays.
    const auto named = [](const std::string& name) { return name == "who" ? "button.ok" : "7"; };
    // A string argument is looked up as a key, so "button.skip" reads Skip, whereas L keeps it as
    // written. "{ }" holds no name and is left alone. The same 25000 is shortened for gems but
    // written out for the days left.
    const std::pair<TextKey, const char*> cases[] = {
        {Language::Literal("{0} button.ok"), "{0} button.ok"},
        {TextKey::Highlight("button.skip"), "[#!]Skip[#]"},
        {TextKey::Format("$:", "button.skip", 12), "Skip: 12"},
        {TextKey::Format("$,", L("button.skip"), "$"), "button.skip, $"},
        {TextKey::BulletsLines({"button.ok", "button.skip", "no.such"}), "[*] OK\n[*] Skip\n[*] no.such"},
        {TextKey::Lines({}), ""},
        {TextKey::NamedFormat("hit", named), "OK hits for 7{ }"},
        {{"time.daysleft", 25000, true}, "25000 days left"},
        {{"gems", 25000, true}, "25K gems"},
    };
    for (const auto& [key, text] : cases) EXPECT_EQ(Language::GetText(key), text);

    const engine::LogLines log;
    // There is no argument 9, so the text comes back unformatted and the log names its key. A lone
    // brace does no harm either.
    EXPECT_EQ(Language::GetText("stray", "x"), "a {9}");
    EXPECT_EQ(Language::GetText("open"), "{");
    EXPECT_TRUE(log.Contain("Failed to localize message stray"));
}

TEST_F(LanguageTest, WhatHasNoNameYetIsCalledByWhatCanBeRead) {
    EXPECT_EQ(Language::GetText("heroes.name.night_owl"), "heroes.name.night_owl");
    // GetShownText makes "Long howl" from the last part of an argument's key that has no text. A
    // key that stands alone, such as "no.such", is shown as it is.
    EXPECT_EQ(Language::GetShownText({"battle.enemy.special", TextKey("specials.name.long_howl")}),
              Language::GetText({"battle.enemy.special", "Long howl"}));
    EXPECT_EQ(Language::GetShownText("no.such"), "no.such");
}

TEST_F(LanguageTest, PluralsFollowTheLanguage) {
    // Each digit below is the form for the quantity in the same place. 21 is form 1 in Russian but
    // 3 in Polish, 22 is form 2 in both, and 11, 12 and 111 take form 3 in both.
    const int32_t quantities[] = {0, 1, 2, 5, 11, 12, 21, 22, 111, -1};
    const std::pair<LanguageType, const char*> cases[] = {{LanguageType::English, "2122222222"},
                                                          {LanguageType::Russian, "3123331233"},
                                                          {LanguageType::Polish, "3123333233"}};
    for (const auto& [language, expected] : cases) {
        Language::Load(language);
        std::string forms;
        for (const int32_t quantity : quantities) forms += std::to_string(Language::GetPluralId(quantity));
        EXPECT_EQ(forms, expected);
    }
    // This relies on Polish being the last language of the loop above.
    EXPECT_EQ(Language::GetText(Language::GetFriendlyTimeLeft(5 * 86400)), "Zostało 5 dni");
    EXPECT_EQ(Language::GetText("odds.draw", 5, false), "5 losowań");
}

TEST_F(LanguageTest, NumbersAndTimes) {
    using namespace Language;
    // Value and sum are rounded separately, a half going to the even number: 1225 gives 122 and
    // 1235 gives 124, so the change reads +2. From 1230 to 1234 both give 123, and no change is
    // shown.
    const auto withChange = [](int32_t value, int32_t increment) {
        return GetFormattedValueAndIncrementDelta(value, increment, StringUtils::FormatPerMilAsPercent,
                                                  StringUtils::FormatPerMilAsPercent);
    };
    // 90061 seconds are 1d 1h 1m 1s, cut to two units; units of zero are kept after the first.
    // Numbers are shortened from 10000 of a unit on and cut, not rounded: 9999999 gives 9999K. A
    // name's cut that would fall inside an emoji drops it whole.
    const std::pair<std::string, const char*> cases[] = {
        {GetRankText(22) + GetRankText(111) + GetRankText(101), "22nd111th101st"},
        {FriendlyTimeText(90061, 2), "1d 1h"},
        {FriendlyTimeText(3600, 3), "1h 0m 0s"},
        {FriendlyTimeText(-5, 2), "0s"},
        {FormattedRaceTime(83.456f), "01:23.46"},
        {FormattedHoursMinutesSeconds(3723) + " " + FormattedMinutesSeconds(3723), "01:02:03 02:03"},
        {ShortenedNumber(9999) + " " + ShortenedNumber(9999999) + " " + ShortenedNumber(10000000), "9999 9999K 10M"},
        {FormattedBigNumber(-123456) + " " + FormattedBigNumber(1234567), "-123,456 1,234,567"},
        {FormattedPercentage(0.125f) + GetMultiplier(1050) + GetRoman(39), "12%x1.05XXXIX"},
        {withChange(1230, 4), "123"},
        {withChange(1225, 10), "[#85FF48]124 (+2)[#] "},
        {StringUtils::FormatPerMilAsPercentChange(800) + StringUtils::FormatPerMilAsPercentChange(1025), "‑20+2"},
        {GetLengthLimitedName("Commander123"), "Commander..."},
        {GetLengthLimitedName("Sergeant😀😀"), "Sergeant..."},
    };
    for (const auto& [text, expected] : cases) EXPECT_EQ(text, expected);
    Load(LanguageType::Japanese);
    EXPECT_EQ(FriendlyTimeText(90, 2), "1分30秒");
    Load(LanguageType::German);
    EXPECT_EQ(PerMilToPercentage(50, true) + GetIncrementDelta(5, true), "+5\u00A0% [#85FF48](+5\u00A0%)[#]");
}

TEST(ArabicSupportTest, LettersTakeTheFormOfTheirPlace) {
    // The marker lies above the last Unicode code point, so it cannot be mistaken for a letter.
    constexpr int32_t Beh = 0x628, Dal = 0x62F, Lam = 0x644, Alef = 0x627, Hamza = 0x621, Marker = 0x1000000;
    using Codes = std::vector<int32_t>;
    // Three Beh take the initial, medial and final form. Dal and Hamza do not join the letter
    // after them, and a letter without neighbours keeps its plain code. Lam and Alef merge into
    // one code. The vowel mark 0x64E is removed, and the marker passes through without parting its
    // neighbours.
    const std::pair<Codes, Codes> cases[] = {
        {{Beh, Beh, Beh}, {0xFE91, 0xFE92, 0xFE90}},    {{Dal, Beh, ' ', Beh}, {Dal, Beh, ' ', Beh}},
        {{Beh, Lam, Alef, Beh}, {0xFE91, 0xFEFB, Beh}}, {{Beh, 0x64E, Marker, Beh}, {0xFE91, Marker, 0xFE90}},
        {{Beh, Hamza, Beh}, {Beh, Hamza, Beh}},
    };
    // Copied, because Fix changes the codes in place and may shorten them.
    for (auto [codes, shaped] : cases) {
        ArabicSupport::Fix(codes);
        EXPECT_EQ(codes, shaped);
    }
}

}  // namespace
}  // namespace morvik
