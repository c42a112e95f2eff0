/*
 * Runs lists of tests one after the other and draws the developers' panel that starts them.
 * TestRunner keeps the list, its counters and a run number in shared state, and the callback of a
 * finished test starts the next one. The menu reads that state anew each frame and writes it into
 * a fixed set of rows. The lists made here point into the deque of AvailableTests, so panel and
 * run see the same Selected and Status.
 */
#include "devtools/runner/test_runner.h"

#include <algorithm>

#include "client/services/common_utils.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(TestRunnerMenu) = {FIELD(_panel), FIELD(_rows), FIELD(_status), FIELD(_rowTemplate)};

namespace {

std::string FullNameOf(const TestMethodDefinition& test) { return test.Test + "." + test.Method; }

void RunAvailableTests(bool onlySelected) {
    TestRunner::Tests tests;
    for (TestMethodDefinition& test : TestRunner::AvailableTests()) {
        // With nothing selected the list stays empty; running it still stops a running test and
        // clears the status line.
        if (test.Selected || !onlySelected) tests.push_back(&test);
    }
    TestRunner::Run(tests);
}

void SelectAvailableTests(bool selected) {
    for (TestMethodDefinition& test : TestRunner::AvailableTests()) test.Selected = selected;
}

}  // namespace

// Copies only the tests not yet copied, so Selected and Status survive: with 3 here and 5 known,
// known[3] and known[4] are added. It has to be a deque, since push_back leaves references to its
// elements valid, and lists and click handlers hold such references.
std::deque<TestMethodDefinition>& TestRunner::AvailableTests() {
    static std::deque<TestMethodDefinition> tests;
    const std::vector<TestMethodDefinition>& known = AutomaticTestManager::Tests();
    while (tests.size() < known.size()) tests.push_back(known[tests.size()]);
    return tests;
}

void TestRunner::Run(const Tests& tests) {
    // The number must change before the old test is stopped. Its callback then sees another run
    // and neither counts nor starts the next test of the old list.
    _run++;
    if (AutomaticTestManager::IsTestRunning()) AutomaticTestManager::StopTestingIfNeeded();
    _tests = tests;
    _testsFinished = _testsFailed = 0;
    RunNext();
}

void TestRunner::RunNext() {
    // _testsFinished is also the index of the test to run, so an empty list ends here at once.
    if (_testsFinished == std::ssize(_tests)) return;
    TestMethodDefinition& test = *_tests[_testsFinished];
    test.Status = TestStatus::Running;
    AutomaticTestManager::StartAutomaticTesting(test, [&test, run = _run](bool succeeded) {
        // The status is stored even for an outdated run, so a test that was stopped does not stay
        // at Running.
        test.Status = succeeded ? TestStatus::Success : TestStatus::Failure;
        if (run != _run) return;
        _testsFinished++;
        if (!succeeded) _testsFailed++;
        RunNext();
    });
}

// A step back from page 0 asks for -1 and stays at 0.
void TestRunner::SetCurrentPage(int32_t page) { _currentPage = std::clamp(page, 0, LastPage()); }

std::string TestRunner::StatusLine() {
    if (_tests.empty()) return "";
    // The check also guards the index, which equals the size once the last test is done. With one
    // of three tests done and failed, the line ends in "[1/3 Done, 1 failed]".
    const std::string name = _testsFinished < std::ssize(_tests)
                                 ? CommonUtils::Truncate(FullNameOf(*_tests[_testsFinished]), 50)
                                 : "All tests finished";
    return "  " + name + " [" + std::to_string(_testsFinished) + "/" + std::to_string(_tests.size()) + " Done, " +
           std::to_string(_testsFailed) + " failed]";
}

// ---- the panel ----

void TestRunnerMenu::OnEnabled() {
    const auto bind = [this](const char* name, const char* caption, std::function<void()> action) {
        GenericButton& button = *_panel->Find(name)->Get<GenericButton>();
        button.SetContents({L(caption)});
        button.OnClick = std::move(action);
    };
    bind("Top/RunAll", "Run All", [] { RunAvailableTests(false); });
    bind("Top/RunSelected", "Run Selected", [] { RunAvailableTests(true); });
    bind("Top/SelectAll", "Select All", [] { SelectAvailableTests(true); });
    bind("Top/SelectNone", "Select None", [] { SelectAvailableTests(false); });
    bind("Pages/Previous", "Previous Page", [] { TestRunner::SetCurrentPage(TestRunner::CurrentPage() - 1); });
    bind("Pages/Next", "Next Page", [] { TestRunner::SetCurrentPage(TestRunner::CurrentPage() + 1); });
    // Counting the children first keeps the rows from being added again when the menu is enabled a
    // second time. Their click handlers are set in DrawRow.
    while (_rows->ChildCount() < TestRunner::PageSize)
        _rowTemplate->Instantiate(_rows.Get()).Find("Run")->Get<GenericButton>()->SetContents({L("Run")});
}

void TestRunnerMenu::OnFrame() {
    // A script's click goes to whatever lies on top, so the panel must be out of the way during a
    // test. The status line stays.
    _panel->SetActive(!AutomaticTestManager::IsTestRunning());
    if (_panel->Active()) DrawDebugMenu();
    DrawStatus();
}

void TestRunnerMenu::DrawDebugMenu() {
    std::deque<TestMethodDefinition>& tests = TestRunner::AvailableTests();
    for (int32_t i = 0; i < TestRunner::PageSize; i++) {
        // If PageSize were 10, row 3 of page 2 would show test 23. Rows past the last test are
        // hidden, not removed.
        const size_t index = TestRunner::CurrentPage() * TestRunner::PageSize + i;
        _rows->Child(i).SetActive(index < tests.size());
        if (index < tests.size()) DrawRow(_rows->Child(i), tests[index]);
    }
    _panel->Find("Pages/Previous")->SetActive(TestRunner::CurrentPage() != 0);
    _panel->Find("Pages/Next")->SetActive(TestRunner::CurrentPage() != TestRunner::LastPage());
}

// A row shows another test after a page change, so its handlers are bound anew on each draw.
void TestRunnerMenu::DrawRow(engine::Object& row, TestMethodDefinition& test) {
    ToggleButton& selected = *row.Find("Selected")->Get<ToggleButton>();
    selected.SetToggle(test.Selected);
    // The click changes only the test; the toggle follows at the next draw.
    selected.OnClick = [&test] { test.Selected = !test.Selected; };
    row.Find("Name")->Get<StyledText>()->SetText(FullNameOf(test));
    row.Find("Run")->Get<GenericButton>()->OnClick = [&test] { TestRunner::Run({&test}); };

    engine::Object& status = *row.Find("Status");
    status.SetActive(test.Status != TestStatus::None);
    status.Find("Text")->Get<StyledText>()->SetText(NameOf(test.Status));
    status.Get<engine::Image>()->SetColor(test.Status == TestStatus::Failure   ? Color{1, 0, 0, 1}
                                          : test.Status == TestStatus::Success ? Color{0, 1, 0, 1}
                                                                               : Color{0.5f, 0.5f, 0.5f, 1});
}

void TestRunnerMenu::DrawStatus() {
    const std::string line = TestRunner::StatusLine();
    // The parent is switched, so whatever else it holds disappears along with an empty text.
    _status->Owner().Parent()->SetActive(!line.empty());
    _status->SetText(line);
}

}  // namespace morvik
