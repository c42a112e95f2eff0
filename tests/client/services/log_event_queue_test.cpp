/*
 * Tests a queue of log events that is mirrored in a file, so that events outlast the program until
 * they are acknowledged. The fixture gives each test its own folder and gathers the engine's log
 * lines, which show how often trouble is reported. Reading the file back through a second queue
 * reveals what was really written.
 */
#include "client/services/event_log/log_event_queue.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "core/support/files.h"
#include "engine/device/engine_log.h"

namespace morvik {
namespace {

class LogEventQueueTest : public testing::Test {
protected:
    LogEventQueueTest() {
        _folder = testing::TempDir() + "event-queue-XXXXXX";
        // mkdtemp replaces the X's in place, so _folder then holds the real path that the
        // destructor removes.
        File = std::string(mkdtemp(_folder.data())) + "/queue";
        _lines =
            engine::EngineLog::Line.Subscribe([this](const engine::LogLine& line) { Errors.push_back(line.Message); });
    }
    ~LogEventQueueTest() override { std::filesystem::remove_all(_folder); }

    static ClientEvent Line(const std::string& message, int64_t time = 1) { return {"app", "Log", time, message, {}}; }
    std::vector<std::string> Stored() const {
        LogEventQueue queue(File);
        queue.Load();
        std::vector<std::string> messages;
        for (const ClientEvent& event : queue.NextBatch()) messages.push_back(*event.Message());
        return messages;
    }

    std::string File;
    std::vector<std::string> Errors;

private:
    std::string _folder;
    // Declared after Errors and so destroyed before it, which keeps a late log line from reaching
    // a dead vector.
    Subscription _lines;
};

TEST_F(LogEventQueueTest, RecordsStayInTheFileUntilTheyAreAcknowledged) {
    LogEventQueue queue(File);
    int64_t time = 0;
    // The second "a" repeats the one before it and is merged, leaving five records; the two empty
    // messages both stay. Acknowledging 0 removes nothing, and neither does 6, being more than the
    // queue holds.
    for (const char* message : {"a", "a", "\"b\"\n", "", "", "a"}) queue.Add(Line(message, ++time));
    queue.Acknowledge(0);
    queue.Acknowledge(6);
    EXPECT_EQ(Stored(), (std::vector<std::string>{"a", "\"b\"\n", "", "", "a"}));
    queue.Acknowledge(1);
    // With the "a" gone, the oldest record is the quoted text, added third and so with time 3.
    EXPECT_EQ(queue.OldestTime(), 3);
    EXPECT_EQ(Stored().size(), 4u);
}

TEST_F(LogEventQueueTest, ABacklogIsBoundedAndLeavesInBatches) {
    LogEventQueue queue(File);
    for (int i = 0; i < 130; i++) queue.Add(Line(std::string(3000, 'x')));  // cut, and so no repeats
    for (int i = 0; i < 400; i++) queue.Add(Line(std::to_string(i)));
    EXPECT_EQ(queue.NextBatch().size(), 127u);  // 127 * 2048 <= 261632 < 128 * 2048
    queue.Acknowledge(127);
    // The queue stops at 500 records and refuses newer ones: 130 long and 370 short, the last
    // being "369". After 127 are acknowledged, 3 + 370 = 373 remain.
    EXPECT_EQ(queue.NextBatch().size(), 373u);
    EXPECT_EQ(queue.NextBatch().back().Message(), "369");
}

TEST_F(LogEventQueueTest, TroubleWithTheFileIsToldOnce) {
    WriteFile(File, "[{\"c\":");
    LogEventQueue queue(File);
    queue.Load();
    queue.Add(Line("after"));
    EXPECT_EQ(Stored(), std::vector<std::string>{"after"});
    EXPECT_EQ(Errors.size(), 1u);

    LogEventQueue unwritable(File + "/below-a-file");
    // Feeds each log line back into the failing queue. Reporting every failed write would then
    // never end; telling it once leaves three records: "one", the error line and "two".
    const Subscription comesBack =
        engine::EngineLog::Line.Subscribe([&](const engine::LogLine& line) { unwritable.Add(Line(line.Message)); });
    unwritable.Add(Line("one"));
    unwritable.Add(Line("two"));
    EXPECT_EQ(Errors.size(), 2u);
    EXPECT_EQ(unwritable.NextBatch().size(), 3u);
}

}  // namespace
}  // namespace morvik
