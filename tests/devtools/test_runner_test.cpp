/*
 * Ticks two of three added tests on the test runner's page, runs them by tour steps and reads the
 * results back from TestRunner. The first one throws, yet the other still runs, and the one left
 * unticked keeps the status None.
 */
#include "devtools/runner/test_runner.h"

#include <gtest/gtest.h>

#include "app/registered_types.h"
#include "devtools/tours/tour.h"

namespace morvik {
namespace {

TEST(TestRunnerMenuTest, TheSelectedTestsRunInTurnAndAFailureDoesNotStopThem) {
    RegisterAllTypes();
    FastGame game({.CanDraw = false});
    Tour tour(game, "");
    AutomaticTestManager::AddTest({"Menu", "Fails", [](GameWrapper&) { throw TestException("On purpose"); }});
    AutomaticTestManager::AddTest({"Menu", "LeftOut", [](GameWrapper&) {}});
    AutomaticTestManager::AddTest({"Menu", "Waits", [](GameWrapper& wrapper) { wrapper.WaitForSeconds(1); }});
    // Negative indices count from the end, whatever was registered before: Test[-3] is Fails and
    // Test[-1] is Waits.
    tour.RunText(
        "allow \"On purpose\"; until started do if see :TermsOfServiceDialog do tap Accept; open "
        "templates/devtools/test_runner;"
        "tap Test[-3]/Selected; tap Test[-1]/Selected; tap RunSelected;"
        "expect text TestRunner/Status/Text[-1] has Menu.Waits; expect see TestRunner/Panel",
        "test");

    EXPECT_EQ(TestRunner::StatusLine(), "  All tests finished [2/2 Done, 1 failed]");
    // Read backwards, so last[0] is Waits, last[1] is LeftOut and last[2] is Fails.
    const auto last = TestRunner::AvailableTests().rbegin();
    EXPECT_EQ(last[2].Status, TestStatus::Failure);
    EXPECT_EQ(last[1].Status, TestStatus::None);
    EXPECT_EQ(last[0].Status, TestStatus::Success);
}

}  // namespace
}  // namespace morvik
