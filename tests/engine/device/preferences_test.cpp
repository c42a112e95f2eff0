/*
 * Checks that preferences come back from their file unchanged, that damaged lines move to a file
 * beside it, and that a process killed at any moment loses at most the change it was making.
 * Results are read through a new object for the same path, so they come from the disk. The kill
 * test shares a page of memory with its writers, which note there what they have saved.
 */
#include "engine/device/preferences.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <random>

#include "tests/engine/temporary_folder.h"

namespace morvik::engine {
namespace {

using namespace std::string_literals;

TEST(Preferences, KeepAllTextsAndBothKinds) {
    const TemporaryFolder folder;
    // Holds a tab, a newline and a backslash, which the file itself uses as marks, and a character
    // of four bytes. The s at the end keeps the text whole, as it would otherwise stop at the zero
    // byte.
    const std::string strange = "a\tb\\n\n\\\0=\xF0\x9F\x98\x80"s;
    auto preferences = Preferences::InFile(folder / "preferences");
    preferences->SetInt("number", INT32_MIN);
    preferences->SetString(strange, strange);
    preferences->SetString("empty", "");
    preferences->SetInt("gone", 1);
    preferences->Delete("gone");
    // A name has one kind at a time, so the text takes the place of the number.
    preferences->SetInt("changed", 1);
    preferences->SetString("changed", "2");

    preferences = Preferences::InFile(folder / "preferences");
    EXPECT_EQ(preferences->GetInt("number"), INT32_MIN);
    EXPECT_EQ(preferences->GetString(strange), strange);
    EXPECT_EQ(preferences->GetString("empty"), "");
    EXPECT_FALSE(preferences->Has("gone"));
    EXPECT_EQ(preferences->GetInt("changed"), std::nullopt);
    EXPECT_EQ(preferences->GetString("changed"), "2");
    preferences->DeleteAll();
    EXPECT_FALSE(Preferences::InFile(folder / "preferences")->Has("number"));
}

TEST(Preferences, SetDamagedLinesAside) {
    const TemporaryFolder folder;
    const std::string path = folder / "preferences";
    // A wrong number, a wrong escape, a power cut's zeros, and a last line whose end is missing.
    const std::string damage = "wrong\ti12x\nwrong\ts\\q\n\0\0\0\nlevel\ti12"s;
    WriteFile(path, "name\tsAda\nlevel\ti7\n" + damage);
    const LogLines log;
    const auto preferences = Preferences::InFile(path);
    EXPECT_TRUE(log.Contain("Damaged preferences"));
    EXPECT_EQ(preferences->GetString("name"), "Ada");
    // The last line would make it 12, but it lacks its newline and may be cut short, so the
    // earlier 7 stays.
    EXPECT_EQ(preferences->GetInt("level"), 7);
    EXPECT_FALSE(preferences->Has("wrong"));
    std::string aside;
    ASSERT_TRUE(ReadFile(path + ".damaged", aside));
    // The unfinished last line gets a newline when it is set aside.
    EXPECT_EQ(aside, damage + '\n');

    // The first opening has taken the damage out of the file, so the second has nothing to report.
    const LogLines next;
    Preferences::InFile(path);
    EXPECT_TRUE(next.Lines.empty());
}

// Writes numbers and texts of all lengths for ever, and notes in shared memory what was saved.
[[noreturn]] void WriteUntilKilled(const std::string& path, std::atomic<int32_t>* saved) {
    const auto preferences = Preferences::InFile(path);
    // Goes on from the last noted number, so the values grow through all rounds.
    for (int32_t i = saved[0] + 1;; i++) {
        preferences->SetInt("number", i);
        // Noted only after the call returns. A kill between the two leaves the file one ahead,
        // such as 42 on disk and 41 here.
        saved[0] = i;
        // The lengths jump about: 977 dots for 1, and for 21 only 517, the rest of 20,517.
        // std::stoi reads the number in front and stops at the first dot.
        preferences->SetString("text", std::to_string(i) + std::string(static_cast<size_t>(i) * 977 % 20'000, '.'));
        saved[1] = i;
    }
}

TEST(Preferences, SurviveKillsAtAnyMoment) {
    const TemporaryFolder folder;
    const std::string path = folder / "preferences";
    // Shared memory outlives the killed writer and shows its notes to this process. It begins as
    // zeros, so the first number is 1.
    void* shared = mmap(nullptr, 4096, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    auto* saved = static_cast<std::atomic<int32_t>*>(shared);
    Preferences::InFile(path)->SetString("name", "Ada");
    std::mt19937 random(1);
    for (int round = 0; round < 200; round++) {
        const int32_t before = saved[1];
        const pid_t writer = fork();
        if (writer == 0) WriteUntilKilled(path, saved);
        while (saved[1] == before) usleep(100);  // however slow the disk is
        // Up to 4 milliseconds more, so the kill falls on a different point of the writing each
        // time.
        usleep(random() % 4'000);
        kill(writer, SIGKILL);
        waitpid(writer, nullptr, 0);

        const auto preferences = Preferences::InFile(path);
        ASSERT_EQ(preferences->GetString("name"), "Ada");
        const int32_t number = preferences->GetInt("number", 0);
        ASSERT_TRUE(number == saved[0] || number == saved[0] + 1) << number << " " << saved[0];
        const int32_t text = std::stoi(preferences->GetString("text", "0"));
        // A text that was written but not noted before one kill may still be the last at the next.
        ASSERT_TRUE(text >= saved[1] && text <= number) << text << " " << saved[1] << " " << number;
    }
    // Shows that the writers got further than the one step that each round waits for.
    EXPECT_GT(saved[0], 300);
    munmap(shared, 4096);
}

}  // namespace
}  // namespace morvik::engine
