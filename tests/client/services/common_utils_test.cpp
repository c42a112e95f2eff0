/*
 * Tests stateless helpers for links, mail, dates and text by comparing results with fixed values;
 * opened links are caught by replacing the device's OpenUrl for the length of the test.
 */
#include "client/services/common_utils.h"

#include <gtest/gtest.h>

#include "engine/device/device.h"

namespace morvik {
namespace {

TEST(CommonUtilsTest, OnlyWellFormedLinksAreOpened) {
    std::vector<std::string> opened;
    const auto opener =
        std::exchange(engine::Device::Current().OpenUrl, [&](const std::string& url) { opened.push_back(url); });
    // The empty and blank texts, the inner space and the cut-off escape %2 are dropped without a
    // call. The last link is well formed once its trailing space is trimmed.
    for (const char* url : {"", "  ", "https://a.example/b c", "https://a.example/%2", "https://a.example/%20 "}) {
        CommonUtils::OpenURL(url);
    }
    CommonUtils::SendEmail("hq@a.example", "Two words&bcc=ä");
    engine::Device::Current().OpenUrl = opener;
    EXPECT_EQ(opened, (std::vector<std::string>{"https://a.example/%20",
                                                "mailto:hq@a.example?subject=Two%20words%26bcc%3D%C3%A4"}));
}

TEST(CommonUtilsTest, DatesHashesAndIds) {
    using namespace std::chrono;
    const sys_seconds start = sys_days(2021y / March / 1);
    // The months are 11 apart in the calendar but 12 is expected, so the starting month counts as
    // the first.
    EXPECT_EQ(CommonUtils::GetMonthsSinceReference(sys_days(2022y / February / 15), start), 12);
    EXPECT_ANY_THROW(CommonUtils::GetMonthsSinceReference(start, start));
    // 13 days and 23 hours is still short of two weeks, hence 1; a date before the start gives 0
    // and not a negative count.
    EXPECT_EQ(CommonUtils::GetWeeksSinceReference(start + days(13) + 23h, start), 1);
    EXPECT_EQ(CommonUtils::GetWeeksSinceReference(start - days(8), start), 0);
    EXPECT_EQ(CommonUtils::FormatDateTime(start + 18h + 5min), "2021-03-01 18:05:00");
    EXPECT_EQ(CommonUtils::GetStringHash(""), "D4-1D-8C-D9-8F-00-B2-04-E9-80-09-98-EC-F8-42-7E");
    EXPECT_EQ(CommonUtils::Truncate("Jäger", 2), "Jä");
    // Plain text order would give the opposite sign in both comparisons, as "9" sorts after "1"
    // and "s" before "t".
    EXPECT_LT(CommonUtils::CompareSpecialIds("shot_9", "shot_10"), 0);
    EXPECT_GT(CommonUtils::CompareSpecialIds("shot_1", "test_10"), 0);
}

}  // namespace
}  // namespace morvik
