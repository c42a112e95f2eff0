/*
 * Checks that two components of one scene are given the same configuration manager, and that it
 * holds a usable configuration. The default configuration is first written to a temporary folder
 * and the preferences are kept in memory; then a scene with the services and two components that
 * ask for the manager is switched on.
 */
#include "app/configuration.h"

#include <gtest/gtest.h>

#include "client/progress/configuration_manager.h"
#include "client/runtime/inject.h"
#include "client/runtime/registry.h"
#include "engine/device/preferences.h"
#include "engine/scene/world.h"
#include "rules/configuration/configuration_files.h"
#include "tests/engine/temporary_folder.h"

namespace morvik {
namespace {

// Has one injected field and nothing else, so the test can see what injection puts there.
class Asking : public ZorBehaviour {
public:
    engine::Handle<ConfigurationManager> _configuration;
    COMPONENT(Asking, ZorBehaviour)
};
COMPONENT_FIELDS(Asking) = {INJECT(_configuration)};

TEST(Configuration, ServicesShareTheManagerOfTheDevice) {
    engine::TemporaryFolder folder;
    WriteBinary(ReadDefaultConfigAndId("assets/rules"), folder / "assets/DefaultConfiguration/combinedConfig", true);
    engine::Preferences::Use(engine::Preferences::InMemory());
    {
        engine::World world;
        engine::Object& scene = engine::Object::Create("Services");
        // Inactive while it is put together, so that the services and those who ask for them are
        // all in place when it starts.
        scene.SetActive(false);
        scene.Add<Registry>();
        scene.Add<Configuration>();
        const auto& first = scene.Add<Asking>();
        const auto& second = scene.Add<Asking>();
        scene.SetActive(true);
        // Asserted, since the lines below reach through the injected handle.
        ASSERT_TRUE(first.IsInitialized());
        EXPECT_EQ(first._configuration, second._configuration);
        EXPECT_GT(first._configuration->LogicConfiguration()->InitialGemAmount, 0);
        EXPECT_TRUE(std::filesystem::exists(folder / "private/CachedConfiguration/languageOverrides"));
    }
    // The world has ended with the block above, before its preferences are taken away.
    engine::Preferences::Use(nullptr);
}

}  // namespace
}  // namespace morvik
