/*
 * Checks that new rules alone change nothing in a player's state when the house rules are off. Two
 * configurations are built from the same shipped rules, the newer one with its events an hour
 * later and the first entry gone from two mission tables. The player starts under the older one,
 * gets some progress, and is then reloaded under the newer one. The state's JSON from before and
 * after must not differ.
 */
#include "rules/configuration/logic_configuration.h"
#include "rules/events/event_operations.h"
#include "tests/rules/player_test.h"

namespace morvik {
namespace {

// Rebuilds arrays item by item and descends into the other fields. Only values under the two time
// keys are shifted, so durations and other numbers stay as they are.
JsonNode OneHourLater(const JsonNode& node) {
    if (node.IsArray()) {
        JsonNode items = JsonNode::Array();
        for (const JsonNode& item : node.Items()) items.Add(OneHourLater(item));
        return items;
    }
    JsonNode moved = node;
    for (const auto& [key, value] : node.Fields()) {
        const bool isTime = key.Str() == "startTime" || key.Str() == "endTime";
        moved.SetField(std::string(key.Str()), isTime ? JsonNode(value.Long() + 3600) : OneHourLater(value));
    }
    return moved;
}

// The list needs at least one item, as subspan(1) on an empty span is undefined.
JsonNode WithoutFirst(const JsonNode& list) {
    JsonNode left = JsonNode::Array();
    for (const JsonNode& item : list.Items().subspan(1)) left.Add(item);
    return left;
}

std::shared_ptr<const LogicConfiguration> RulesElsewhere(bool areNew) {
    ClientConfigAndId record = ReadDefaultConfigAndId("assets/rules");
    JsonNode logic = record.OtherConfig.GetField("logic");
    logic.SetField("houseRules", JsonNode(false));
    if (areNew) {
        logic.SetField("events", OneHourLater(logic.GetField("events")));
        JsonNode missions = logic.GetField("missions");
        for (const char* table : {"wantedMissions", "questMissions"})
            missions.SetField(table, WithoutFirst(missions.GetField(table)));
        logic.SetField("missions", missions);
    }
    record.OtherConfig.SetField("logic", logic);
    const std::shared_ptr<const ClientConfig> config = record.Apply();
    // This pointer shares ownership of the whole ClientConfig while pointing at its Logic, which
    // keeps both alive.
    return {config, &config->Logic};
}

// Other servers leave a player's state as it stands when new rules come. A client that did more by itself would be
// refused at each start.
class NewRulesElsewhereTest : public PlayerTest {};

TEST_F(NewRulesElsewhereTest, LeaveTheStateAsItIs) {
    Reload(RulesElsewhere(false));
    // Gives the state a finished tutorial and started events, so the reload has something it could
    // disturb.
    Do<CompleteTutorialOperation>(R"("tutorial": "Onboarding")");
    Do<StartChallengeEventsOperation>(R"("isInAlliance": false)");
    const JsonNode before = JsonHandler::Write(State());
    Reload(RulesElsewhere(true));
    const JsonNode difference = Difference(before, JsonHandler::Write(State()));
    EXPECT_TRUE(difference.IsNull()) << ToJsonText(difference);
}

}  // namespace
}  // namespace morvik
