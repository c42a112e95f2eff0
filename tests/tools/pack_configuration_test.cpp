#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "rules/configuration/configuration_files.h"
#include "tests/tools/run_tool.h"

namespace morvik {
namespace {

class PackConfigurationTest : public testing::Test {
protected:
    void CopySources() const {
        using std::filesystem::copy_options;
        std::filesystem::copy("assets/configuration", _folder.Path / "json",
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
    const ClientConfigAndId written = ReadDefaultConfigAndId("assets/configuration");
    EXPECT_EQ(packed.ToString(), written.ToString());
    EXPECT_EQ(packed.OtherConfig, written.OtherConfig);
}

TEST_F(PackConfigurationTest, TellsWhereTheFaultIs) {
    std::string large = "{\"texts\": [\"\"";
    for (int i = 0; i < 7; i++) large += ", \"" + std::string(60'000, 'a') + "\"";
    const struct {
        const char* File;
        std::string Text;
        const char* Message;
    } faults[] = {
        {"json/shop.json", "{\n\"a\": 1,\n}", "shop.json, line 3, "},
        {"json/other.json",
         "{\n\"logic\": {\n\"alliance\": [],\n\"progression\": {\"xpLevels\": [\n{\"level\": 1, \"requiredXp\": 0,\n"
         "\"maximumPveEnergy\": 1, \"goldReward\": 0},\n{\"level\": 2}]}}}",
         "other.json, line 7: No value for mandatory field requiredXp"},
        {"json/battle.json", large + "]}", "battle.json: too large to send, 420"},
    };
    for (const auto& fault : faults) {
        SCOPED_TRACE(fault.Message);
        CopySources();
        _folder.Write(fault.File, fault.Text);
        const ToolRun run = Pack();
        EXPECT_EQ(run.ExitCode, 1);
        EXPECT_THAT(run.Messages, testing::HasSubstr(fault.Message));
        EXPECT_FALSE(std::filesystem::exists(Output()));
    }
}

}  // namespace
}  // namespace morvik
