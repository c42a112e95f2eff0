/*
 * Runs the language packer on small scratch folders, with one subfolder of JSON texts per
 * language, and checks its exit code, messages and written tables. English is the measure for the
 * others: what a language lacks is reported and taken from English with exit code 0, while a
 * repeated key or a translation that does not fit English ends in exit code 1.
 */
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
    const ToolRun run = RunTool(PACK_LANGUAGES, folder.Path / "in", folder.Path / "out");
    ASSERT_EQ(run.ExitCode, 0);
    EXPECT_THAT(run.Messages, HasSubstr("\"hi\" of a.json is missing in"));
    // Four rows of the table below come from English, but English itself holds just three of them:
    // hi, dog#1 and dog#2.
    EXPECT_THAT(run.Messages, HasSubstr("Russian lacks 3 texts"));

    // Rows of both sources are sorted by key. The plain cat replaces all numbered forms, and dog#3
    // repeats the last English form because Russian has three. Quotes are doubled, and the line
    // break is written as a backslash and an n.
    EXPECT_EQ(ReadFile(folder.Path / "out/Russian.txt"), R"(KEY,TEXT
"cat","кошки"
"dog#1","dog"
"dog#2","dogs"
"dog#3","dogs"
"hi","Say ""hi"",\nKim"
)");
    // Input exists for two languages, yet 18 entries are written.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.Path / "out"), {}), 18);
}

TEST(PackLanguagesTest, RefusesAKeyThatIsGivenTwice) {
    const ScratchFolder folder;
    folder.Write("in/English/a.json", R"({"ok": "OK"})");
    folder.Write("in/English/b.json", R"({"ok": "Fine"})");
    folder.Write("in/English/c.json", R"({"no": "No", "no": "Never"})");
    // Both faults must come out of one run: ok stands in two files, no stands twice in the same
    // one.
    const ToolRun run = RunTool(PACK_LANGUAGES, folder.Path / "in", folder.Path / "out");
    EXPECT_EQ(run.ExitCode, 1);
    EXPECT_THAT(run.Messages, HasSubstr("b.json: \"ok\" is given in"));
    EXPECT_THAT(run.Messages, testing::ContainsRegex("c.json.*\"no\""));
}

TEST(PackLanguagesTest, RefusesATranslationThatDoesNotFitEnglish) {
    // Placeholders may change their order, and a language with one plural form uses the key
    // without a number. Russian needs {0} even in form #1, which also serves 21 and 31, although
    // the English #1 has none.
    const struct {
        const char* Language;
        const char* Texts;
        const char* Complaint;  // none: it is accepted
    } cases[] = {
        {"German", R"({"of": "Von {1}: [#!]{0}[#]", "day#1": "{0} Tag", "day#2": "{0} Tage"})", nullptr},
        {"Korean", R"({"day": "{0}일"})", nullptr},
        {"German", R"({"off": "Aus"})", R"("off" is no key of English)"},
        {"German", R"({"of": "[#!]{0}[#] von {2}"})", "where English has"},
        {"German", R"({"of": "[#!]{0} von {1}"})", "where English has"},
        {"German", R"({"day#1": "{0} Tag"})", "forms #1 and #2"},
        {"Polish", R"({"day#1": "{0} dzień", "day#2": "{0} dni"})", "forms #1, #2 and #3"},
        {"Russian", R"({"day#1": "день", "day#2": "{0} дня", "day#3": "{0} дней"})", "where English has"},
    };
    for (const auto& [language, texts, complaint] : cases) {
        SCOPED_TRACE(texts);
        const ScratchFolder folder;
        folder.Write("in/English/a.json", R"({"of": "[#!]{0}[#] of {1}", "day#1": "a day", "day#2": "{0} days"})");
        // Most of these translations leave out English keys; that alone is no error, so the
        // complaint is about what they do contain.
        folder.Write("in/" + std::string(language) + "/a.json", texts);
        const ToolRun run = RunTool(PACK_LANGUAGES, folder.Path / "in", folder.Path / "out");
        EXPECT_EQ(run.ExitCode, complaint ? 1 : 0);
        EXPECT_THAT(run.Messages, HasSubstr(complaint ? complaint : ""));
    }
}

}  // namespace
}  // namespace morvik
