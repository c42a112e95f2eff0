#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <vector>

#include "devtools/runner/automatic_test_manager.h"
#include "engine/scene/template.h"

namespace morvik {

class StyledText;

// Plays several of the known scripts one after another, and counts how they end.
class TestRunner {
public:
    static constexpr int32_t PageSize = 15;
    using Tests = std::vector<TestMethodDefinition*>;  // of AvailableTests()

    static std::deque<TestMethodDefinition>& AvailableTests();
    static void Run(const Tests& tests);  // a test that still runs ends as failed, and does not count

    static int32_t CurrentPage() { return _currentPage; }
    static void SetCurrentPage(int32_t page);
    static int32_t LastPage() { return static_cast<int32_t>(AvailableTests().size()) / PageSize; }
    static std::string StatusLine();  // empty before the first run

private:
    static void RunNext();

    static inline Tests _tests;
    static inline int32_t _testsFinished = 0, _testsFailed = 0;
    static inline int32_t _run = 0;
    static inline int32_t _currentPage = 0;
};

// The runner's panel, "templates/devtools/test_runner". It steps aside while a test plays; its status line stays.
class TestRunnerMenu : public engine::Component {
public:
    void OnFrame() override;

protected:
    void OnEnabled() override;

private:
    void DrawDebugMenu();
    void DrawRow(engine::Object& row, TestMethodDefinition& test);
    void DrawStatus();

    engine::Handle<engine::Object> _panel, _rows;
    engine::Handle<StyledText> _status;
    std::shared_ptr<engine::Template> _rowTemplate;

    COMPONENT(TestRunnerMenu, engine::Component)
};

}  // namespace morvik
