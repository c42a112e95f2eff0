/*
 * Runs the packing program on a scratch copy of the shipped rules and judges it by exit code,
 * printed messages and output. One test reads the packed result back and compares it with the
 * configuration loaded straight from the sources. The other adds one faulty source per case and
 * expects exit code 1, a message that tells the place, and no output at all.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "rules/configuration/configuration_files.h"
#include "tests/tools/run_tool.h"

namespace morvik {
namespace {

class PackConfigurationTest : public testing::Test {
protected:
    // Can run again on the same folder, as the loop over the faults does: existing files are
    // overwritten, but a file added by a test stays.
    void CopySources() const {
        using std::filesystem::copy_options;
        std::filesystem::copy("assets/rules", _folder.Path / "json",
                              copy_options::recursive | copy_options::overwrite_existing);
    }
    ToolRun Pack() const { return RunTool(PACK_CONFIGURATION, _folder.Path / "json", Output()); }
    std::string Output() const { return _folder.Path / "out/combinedConfig"; }

    ScratchFolder _folder;
};

TEST_F(PackConfigurationTest, PacksWhatAuthorsWrote) {
    CopySources();
    const ToolRun run = Pack();
    ASSERT_EQ(run.ExitCode, 0) << run.Messages;
    const ClientConfigAndId packed = ReadCompressedBinary(Output());
    const ClientConfigAndId written = ReadDefaultConfigAndId("assets/rules");
    EXPECT_EQ(packed.ToString(), written.ToString());
    EXPECT_EQ(packed.OtherConfig, written.OtherConfig);
}

TEST_F(PackConfigurationTest, TellsWhereTheFaultIs) {
    const std::string large = R"({"commanderNames": {"$rows": 7, "$each": "{=n})" + std::string(60'000, 'a') + "\"}}";
    const struct {
        std::string Text;
        const char* Message;
    } faults[] = {
        {"{\n\"a\": 1,\n}", "zz.json, line 3, "},
        {"{\"logic\": {\"progression\": {\"xpLevels\": [\n{\"level\": 1000}]}}}",
         "zz.json, line 2: No value for mandatory field"},
        {"{\"logic\": {\n\"legal\": {\n\"misspelt\": 1}}}", "zz.json, line 3: LegalConfiguration has no such member"},
        {"{\"logic\": {\n\"isDefault\": \"1\"}}", "zz.json, line 2: Expected true or false"},
        {"{\"logic\": {\n\"initialGemAmount\": 1}}", "zz.json, line 2: logic.initialGemAmount is set in another file"},
        {"{\"logic\": {\"challengeSeasons\": {\"uniqueChallengeSeasons\": [\n"
         "{\"id\": \"lost\", \"path\": \"nowhere\", \"fixedMissions\": \"regular\"}]}}}",
         "zz.json, line 2: other.logic.challengeSeasons.uniqueChallengeSeasons[lost].path: there is no \"nowhere\""},
        {large, "other: too large to send"},
    };
    for (const auto& fault : faults) {
        SCOPED_TRACE(fault.Message);
        CopySources();
        _folder.Write("json/other/zz.json", fault.Text);
        const ToolRun run = Pack();
        EXPECT_EQ(run.ExitCode, 1);
        EXPECT_THAT(run.Messages, testing::HasSubstr(fault.Message));
        // The folder serves all cases, so output left by one of them would fail the later ones
        // too.
        EXPECT_FALSE(std::filesystem::exists(Output()));
    }
}

}  // namespace
}  // namespace morvik
