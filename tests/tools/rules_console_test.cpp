/*
 * Feeds JSON lines to the rules console through its standard input and checks the events, state
 * changes and hashes it prints. The fixture writes the lines into a scratch file and redirects it
 * into the program. The tests play operations, refuse faulty ones, resume from a saved state and
 * ask for a state that does not exist; the exit codes 0, 1 and 2 tell these outcomes apart.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/tools/run_tool.h"

namespace morvik {
namespace {

using testing::ContainsRegex;
using testing::HasSubstr;

class RulesConsole : public testing::Test {
protected:
    ToolRun Run(const std::string& options, const std::string& lines) {
        _folder.Write("lines", lines);
        // The redirection works because RunTool passes its arguments to a shell unquoted.
        return RunTool(RULES_CONSOLE, options, "< " + (_folder.Path / "lines").string());
    }

    ScratchFolder _folder;
};

TEST_F(RulesConsole, PlaysALineAndSaysWhatChanged) {
    const ToolRun run = Run("--seed 5", R"(# spend an energy and wait for the next
{"operationType": "Donate", "gems": 5, "pveEnergy": -2}
{"time": 100000}
)");
    EXPECT_EQ(run.ExitCode, 0);
    // The anchor at the start proves that the comment line prints nothing. Amounts are left open,
    // but the steps of 5 and -2 and the order of the lines are fixed.
    EXPECT_THAT(run.Messages, ContainsRegex("^result Ok\n"
                                            "event GoldChanged by 5 to [0-9]+\n"
                                            "event PveEnergyChanged by -2 to [0-9]+\n"
                                            "changed pveEnergy.lastUpdateAmount: [0-9]+ -> [0-9]+\n"
                                            "changed gold: [0-9]+ -> [0-9]+\n"
                                            "hash -?[0-9]+\n"
                                            "(.*\n)*event PveEnergyChanged by 0 to [0-9]+\n(.*\n)*"
                                            "changed pveEnergy.lastUpdateAmount: "));
}

TEST_F(RulesConsole, ErrorLeavesTheLastGoodState) {
    const std::string save = (_folder.Path / "state.json").string();
    // A refused line does not stop the run: the save in the last line still happens, and the exit
    // code tells of the errors.
    const ToolRun run = Run("", R"({"operationType": "Donate", "gems": 1}
{"operationType": "Donate", "gems": 7, "food": -100000000}
{"operationType": "Donate", "gem": 7}
{"operationType": "Nothing"}
{"time"
{"save": ")" + save + R"("}
)");
    EXPECT_EQ(run.ExitCode, 1);
    EXPECT_THAT(run.Messages, HasSubstr("error GameLogicException: Assertion failed"));
    EXPECT_THAT(run.Messages, HasSubstr("Donate has no member gem\n"));
    EXPECT_THAT(run.Messages, HasSubstr("Unknown type tag"));

    // Nothing of the refused grant is left, and the stored state goes on with the same hash.
    const std::string next = R"({"operationType": "Donate", "gems": 1})"
                             "\n";
    const ToolRun loaded = Run("--state " + save, next);
    EXPECT_EQ(loaded.ExitCode, 0);
    // The run from the saved state plays one grant, the fresh run two. If the refused 7 gems had
    // stayed, the amounts and the hash at the end would differ.
    EXPECT_THAT(Run("", next + next).Messages, testing::EndsWith(loaded.Messages));
}

TEST_F(RulesConsole, MissingFileIsTold) {
    const ToolRun run = Run("--state nowhere", "");
    EXPECT_EQ(run.ExitCode, 2);
    EXPECT_THAT(run.Messages, HasSubstr("nowhere"));
}

}  // namespace
}  // namespace morvik
