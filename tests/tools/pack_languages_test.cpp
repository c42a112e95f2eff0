#include <gmock/gmock.h>

#include "core/support/files.h"
#include "tests/tools/run_tool.h"

namespace morvik {
namespace {

using testing::HasSubstr;

TEST(PackLanguagesTest, FillsWhatALanguageLacksFromEnglish) {
    const ScratchFolder folder;
    folder.Write("in/English/a.json", R"({"hi": "Say \"hi\",\nKim", "cat#1": "cat", "cat#2": "cats"})");
    folder.Write("in/English/b.json", R"({"dog#1": "dog", "dog#2": "dogs"})");
    folder.Write("in/Russian/a.json", R"({"cat": "кошки"})");
    ASSERT_EQ(RunTool(PACK_LANGUAGES, folder.Path / "in", folder.Path / "out").ExitCode, 0);

    EXPECT_EQ(ReadFile(folder.Path / "out/Russian.txt"), R"(KEY,TEXT
"cat","кошки"
"dog#1","dog"
"dog#2","dogs"
"dog#3","dogs"
"hi","Say ""hi"",\nKim"
)");
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.Path / "out"), {}), 18);
}

TEST(PackLanguagesTest, RefusesAKeyThatIsGivenTwice) {
    const ScratchFolder folder;
    folder.Write("in/English/a.json", R"({"ok": "OK"})");
    folder.Write("in/English/b.json", R"({"ok": "Fine"})");
    folder.Write("in/English/c.json", R"({"no": "No", "no": "Never"})");
    const ToolRun run = RunTool(PACK_LANGUAGES, folder.Path / "in", folder.Path / "out");
    EXPECT_EQ(run.ExitCode, 1);
    EXPECT_THAT(run.Messages, HasSubstr("b.json: \"ok\" is given in"));
    EXPECT_THAT(run.Messages, testing::ContainsRegex("c.json.*\"no\""));
}

}  // namespace
}  // namespace morvik
