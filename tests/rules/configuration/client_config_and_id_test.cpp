/*
 * Checks the record that holds the parts of the configuration, each as JSON with an id of its own:
 * how it is filled, merged, compared, written and assembled into a ClientConfig. The first tests
 * set short texts and ids by hand, since merging and comparing do not need real content. The later
 * ones read the shipped rules, change a copy and call CalculateIds, without which the ids would
 * still be those of the old content.
 */
#include "rules/configuration/client_config_and_id.h"

#include <gtest/gtest.h>

#include <ranges>

#include "core/json/json_handler.h"
#include "rules/configuration/client_config.h"
#include "rules/configuration/configuration_files.h"
#include "rules/model/level/progression_state.h"

namespace morvik {
namespace {

// The hash is whatever the test wants and is not worked out from the content.
ClientConfigAndId With(ConfigPartId part, const char* content, int32_t hash) {
    ClientConfigAndId record;
    record.SetPart(part, JsonNode(content));
    record.SetPartHash(part, hash);
    return record;
}

TEST(ClientConfigAndId, IdIsNeverUnknown) {
    ClientConfigAndId record;
    EXPECT_EQ(record.ConfigId(), 1);
    record.SetPartHash(ConfigPartId::battle, 5);
    record.SetPartHash(ConfigPartId::shop, 6);
    // 3 is the exclusive or of 5 and 6 (101 and 110 give 011). With no hash at all the id is 1,
    // not 0.
    EXPECT_EQ(record.ConfigId(), 3);
    EXPECT_EQ(record.ToString(), "ConfigId=3, battleConfigId=5, shopConfigId=6");
}

TEST(ClientConfigAndId, MergeReplacesOnlyWhatTheOtherHas) {
    ClientConfigAndId record = With(ConfigPartId::battle, "old battle", 1);
    record.Merge(With(ConfigPartId::shop, "old shop", 2));
    record.Merge(With(ConfigPartId::shop, "new shop", 3));
    EXPECT_EQ(record.BattleConfig.Str(), "old battle");
    EXPECT_EQ(record.ShopConfig.Str(), "new shop");
    EXPECT_FALSE(record.IsComplete());

    // The battle part has id 1 on both sides and is left out. The entry for the shop carries that
    // part alone.
    const auto changed = record.Diff(With(ConfigPartId::battle, "old battle", 1));
    ASSERT_EQ(changed.Count(), 1);
    EXPECT_EQ(changed.Item(ConfigPartId::shop).ShopConfigId, 3);
    EXPECT_TRUE(changed.Item(ConfigPartId::shop).BattleConfig.IsNull());
}

TEST(ClientConfigAndId, TravelsWithWhatItHas) {
    const JsonNode json = JsonHandler::Write(With(ConfigPartId::map, "m", 9));
    ASSERT_EQ(json.Count(), 2u);
    EXPECT_EQ(json.GetField("mapConfig").Str(), "m");
    EXPECT_EQ(JsonHandler::Read<ClientConfigAndId>(json).MapConfigId, 9);
}

TEST(ClientConfigAndId, ShippedConfigurationAssembles) {
    ClientConfigAndId record = ReadDefaultConfigAndId("assets/rules");
    ASSERT_TRUE(record.IsComplete());
    const std::shared_ptr<const ClientConfig> config = record.Apply();
    EXPECT_EQ(config->Logic.Progression->GetLevelConfiguration(1).RequiredXp, 0);
    // Only the content goes, while ShopConfigId keeps its value; the missing content is enough to
    // make Apply fail.
    record.ShopConfig = {};
    EXPECT_THROW(record.Apply(), InvalidOperationException);
}

// Client and server may know more or less of a part; what they both know decides.
TEST(ClientConfigAndId, IdsFollowWhatIsUnderstood) {
    const ClientConfigAndId shipped = ReadDefaultConfigAndId("assets/rules");
    ClientConfigAndId record = shipped;
    record.OtherConfig.SetField("unknownToThisBuild", JsonNode(1));
    record.CalculateIds();
    EXPECT_EQ(record.ConfigId(), shipped.ConfigId());

    // The value must differ from the shipped one, or the ids would agree.
    record.OtherConfig.SetField("downloadOnDemandFailureLimit", JsonNode(4));
    record.CalculateIds();
    EXPECT_EQ(record.Diff(shipped).Count(), 1);
    EXPECT_NE(record.OtherConfigId, shipped.OtherConfigId);
}

TEST(ClientConfigAndId, IdsTellTheOrderOfListsAndEverySecond) {
    const ClientConfigAndId shipped = ReadDefaultConfigAndId("assets/rules");
    // Each call starts from a fresh copy, so one change never adds to another.
    const auto idWith = [&](const char* key, const JsonNode& value) {
        ClientConfigAndId record = shipped;
        record.QuestsConfig.SetField(key, value);
        record.CalculateIds();
        return record.QuestsConfigId;
    };
    const JsonNode& lines = shipped.QuestsConfig.GetField("questLines");
    JsonNode backwards = JsonNode::Array();
    for (const JsonNode& line : std::views::reverse(lines.Items())) backwards.Add(line);
    EXPECT_EQ(idWith("questLines", lines), shipped.QuestsConfigId);
    EXPECT_NE(idWith("questLines", backwards), shipped.QuestsConfigId);
    // At this size a 32-bit float moves in steps of 64, so ids worked out through one could not
    // tell these two numbers apart.
    EXPECT_NE(idWith("specialQuestGapSeconds", JsonNode(820'281'600)),
              idWith("specialQuestGapSeconds", JsonNode(820'281'601)));
}

}  // namespace
}  // namespace morvik
