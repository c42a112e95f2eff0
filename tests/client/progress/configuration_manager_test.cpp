/*
 * The manager of the rules is tested over restarts: what it reads from its cache, when it falls
 * back to the default configuration, and how an update from the server becomes active. The fixture
 * keeps one installation, with its folder and preferences, and Restart puts a new manager on top
 * of it, so whatever survives a restart was stored. Rules are loaded on first use, and an update
 * stays pending until its parts are complete and nothing holds it back.
 */
#include "client/progress/configuration_manager.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "client/session/server_settings.h"
#include "core/support/logging.h"
#include "rules/common/text_key.h"
#include "tests/client/progress/installed_configuration.h"
#include "tests/engine/temporary_folder.h"
#include "tests/rules/earlier_rules.h"

namespace morvik {
namespace {

class WarningLog : public LogSink {
public:
    // The sink is global, so it has to be taken out again before this object goes.
    WarningLog() { Logging::UseSink(this); }
    ~WarningLog() override { Logging::UseSink(nullptr); }
    void LogInfo(std::string_view) override {}
    void LogWarning(std::string_view message) override { Warnings.emplace_back(message); }
    // Counted with the warnings, so a test that expects none notices exceptions too.
    void LogException(std::string_view message, const std::exception&) override { Warnings.emplace_back(message); }

    std::vector<std::string> Warnings;
};

class ConfigurationManagerTest : public testing::Test {
protected:
    ConfigurationManagerTest() { Restart(); }

    void Restart() {
        // Cleared before the start, so that the warnings and UsesDefault speak of the new manager
        // alone.
        _log.Warnings.clear();
        _manager = _installed.Start();
        _updated = _manager->OnConfigurationUpdated.Subscribe([this] { _updates++; });
    }
    // Asking for the configuration makes the manager load it, and only then can the warning
    // appear. Exactly one is expected, so ask after a Restart.
    bool UsesDefault() {
        _manager->ClientConfiguration();
        return std::count(_log.Warnings.begin(), _log.Warnings.end(), "Using default configuration!") == 1;
    }

    // One part as the server pushes it after a change.
    ClientConfigAndId Changed(ConfigPartId part, std::initializer_list<const char*> path, JsonNode value) const {
        // Goes down the path and puts each changed node back into its parent. For {"logic",
        // "initialGemAmount"} the amount is set in the logic node, which then replaces the one in
        // the part. The path must not be empty, as its first key is read unchecked.
        const std::function<JsonNode(JsonNode, const char* const*)> set = [&](JsonNode node, const char* const* key) {
            node.SetField(*key, key + 1 == path.end() ? value : set(node.GetField(*key), key + 1));
            return node;
        };
        ClientConfigAndId update;
        update.SetPart(part, set(_installed.Default.GetPart(part), path.begin()));
        // Differs from the default's hash, so that the tests can tell whose part is active.
        update.SetPartHash(part, 77);
        return update;
    }
    ClientConfigAndId ChangedGems(int32_t amount) const {
        return Changed(ConfigPartId::other, {"logic", "initialGemAmount"}, JsonNode(amount));
    }
    // The field means nothing to the rules; it shows whether the cache keeps what this build
    // cannot read.
    ClientConfigAndId ChangedShop() const { return Changed(ConfigPartId::shop, {"unknownToThisBuild"}, JsonNode(1)); }

    int32_t Gems() { return _manager->LogicConfiguration()->InitialGemAmount; }

    engine::TemporaryFolder _folder;
    // Declared before the manager, so that it can still take messages while the manager is being
    // destroyed.
    WarningLog _log;
    InstalledConfiguration _installed{_folder / "client"};
    std::unique_ptr<ConfigurationManager> _manager;
    Subscription _updated;
    int _updates = 0;
};

TEST_F(ConfigurationManagerTest, FirstStartFillsTheCache) {
    // Starting reads nothing yet; the next line triggers the load.
    EXPECT_FALSE(_manager->Loaded());
    EXPECT_TRUE(UsesDefault());
    EXPECT_EQ(_updates, 1);
    EXPECT_EQ(_manager->ActiveConfigIds().ConfigId(), _installed.Default.ConfigId());
    // The ids carry hashes without the contents.
    EXPECT_TRUE(_manager->ActiveConfigIds().OtherConfig.IsNull());

    Restart();
    EXPECT_FALSE(UsesDefault());
    EXPECT_EQ(_manager->ActiveConfigAndId().ConfigId(), _installed.Default.ConfigId());
    EXPECT_THAT(_log.Warnings, testing::IsEmpty());
}

TEST_F(ConfigurationManagerTest, ItemsAreDescribedWithTheirNumbers) {
    const TextKey crate = _manager->GetItemDescription("refill_food_medium");
    EXPECT_EQ(crate.Id, "items.description.generic.refill_food");
    EXPECT_EQ(std::get<std::string>(crate.Arguments.value().at(0).Value), "25K");
    EXPECT_EQ(_manager->GetItemDescription("lottery_costume_key").GetArgument("amount"), "5");
    EXPECT_EQ(_manager->GetItemDescription("battle_espresso").GetArgument("mana"), "50");
    EXPECT_EQ(_manager->GetItemDescription("battle_war_horn").GetArgument("attack"), "+30");
    // An unknown item still gets a description, and an argument it lacks reads as empty text.
    EXPECT_EQ(_manager->GetItemDescription("unknown").GetArgument("amount"), "");
}

TEST_F(ConfigurationManagerTest, UnusableCacheGivesWayToTheDefault) {
    const std::string other = _installed.CachePath + "/other";
    const std::pair<const char*, std::function<void()>> damages[] = {
        {"a missing part", [&] { std::filesystem::remove(other); }},
        {"half a part", [&] { std::filesystem::resize_file(other, std::filesystem::file_size(other) / 2); }},
        {"no part at all", [&] { std::ofstream(other) << "{}"; }},
        {"rules that cannot be used",
         [&] { WriteBinary(Changed(ConfigPartId::other, {"logic"}, JsonNode::Object()), other, false); }},
        {"another client version", [&] { _installed.Preferences->SetString("version", "v101_51.0.0"); }},
    };
    for (const auto& [name, damage] : damages) {
        SCOPED_TRACE(name);
        // Makes sure that the cache is filled before it is damaged; on the first round nothing has
        // been loaded yet.
        _manager->ClientConfiguration();
        damage();
        Restart();
        EXPECT_TRUE(UsesDefault());
        // The fallback has to repair the cache, so the second start must do without the default.
        Restart();
        EXPECT_FALSE(UsesDefault());
    }
}

// An earlier build's cache does not say whose rules it holds.
TEST_F(ConfigurationManagerTest, WhatOurOwnServerHasSentBeforeAnUpdateAreTheHousesRules) {
    _manager->ClientConfiguration();
    const ClientConfigAndId earlier = AsAnEarlierBuildKeptThem(_installed.Default);
    WriteCachedParts(earlier, _installed.CachePath);
    // The same cached files are read twice. Only the kind of server decides about HouseRules, and
    // the id stays that of the earlier parts.
    for (const bool isOwn : {true, false}) {
        ServerSettings::Current().IsOwn = isOwn;
        Restart();
        EXPECT_EQ(_manager->LogicConfiguration()->HouseRules, isOwn);
        EXPECT_EQ(_manager->ActiveConfigIds().ConfigId(), earlier.ConfigId());
    }
}

TEST_F(ConfigurationManagerTest, UpdateWaitsForItsLastPart) {
    const auto old = _manager->LogicConfiguration();
    // The second argument is the number of parts still to come. With 1 left the update is kept but
    // cannot be activated, and the old rules object stays in use.
    _manager->UpdatePendingConfigurations(ChangedGems(1234), 1, true);
    EXPECT_TRUE(_manager->HasPendingConfig());
    EXPECT_FALSE(_manager->CanApplyPendingConfigUpdate());
    EXPECT_THROW(_manager->ActivatePendingConfig(), GameLogicException);
    EXPECT_EQ(_manager->LogicConfiguration(), old);

    // With nothing left to come, both parts become active together and without a further call.
    _manager->UpdatePendingConfigurations(ChangedShop(), 0, true);
    EXPECT_FALSE(_manager->HasPendingConfig());
    EXPECT_EQ(Gems(), 1234);
    EXPECT_EQ(old->InitialGemAmount, 300);  // whoever began with the old rules goes on with them
    // One for the first load and one for the whole update, not one for each part.
    EXPECT_EQ(_updates, 2);

    Restart();
    EXPECT_EQ(Gems(), 1234);
    EXPECT_EQ(_manager->ActiveConfigIds().ShopConfigId, 77);
    EXPECT_EQ(_manager->ActiveConfigAndId().ShopConfig.GetField("unknownToThisBuild").Long(), 1);
}

TEST_F(ConfigurationManagerTest, UpdateWaitsForTheBattleAndTheRegistration) {
    bool battle = true;
    // While this returns true a complete update only waits. It is not activated by itself later:
    // someone has to call ActivatePendingConfig.
    _manager->RulesInUse = [&] { return battle; };
    _manager->UpdatePendingConfigurations(ChangedGems(1), 0, true);
    EXPECT_EQ(Gems(), 300);
    EXPECT_TRUE(_manager->CanApplyPendingConfigUpdate());
    battle = false;
    _manager->ActivatePendingConfig();
    EXPECT_EQ(Gems(), 1);

    // With false as the last argument the update stays pending even though no battle is on.
    _manager->UpdatePendingConfigurations(ChangedGems(2), 0, false);
    EXPECT_EQ(Gems(), 1);
    _manager->DropPendingConfig();
    EXPECT_FALSE(_manager->HasPendingConfig());
}

TEST_F(ConfigurationManagerTest, BrokenUpdateIsDropped) {
    const auto active = _manager->LogicConfiguration();
    // The first load has just warned about the default, which would spoil the count below.
    _log.Warnings.clear();
    _manager->UpdatePendingConfigurations(Changed(ConfigPartId::other, {"logic", "legal"}, JsonNode()), 0, true);
    EXPECT_FALSE(_manager->HasPendingConfig());
    EXPECT_EQ(_manager->LogicConfiguration(), active);
    EXPECT_EQ(_manager->ActiveConfigIds().ConfigId(), _installed.Default.ConfigId());
    EXPECT_EQ(_log.Warnings.size(), 1u);
    // Listeners do not hear of an update that failed.
    EXPECT_EQ(_updates, 1);
    // The broken part must not have reached the cache either, or this start would need the
    // default.
    Restart();
    EXPECT_FALSE(UsesDefault());
}

}  // namespace
}  // namespace morvik
