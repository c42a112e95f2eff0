#pragma once

#include <memory>
#include <string>

#include "client/progress/configuration_manager.h"
#include "engine/device/preferences.h"
#include "rules/configuration/configuration_files.h"

namespace morvik {

// The configuration as an installed client finds it: the packed default, and a cache in the folder of the test.
//
//     engine::TemporaryFolder folder;
//     InstalledConfiguration installed(folder / "client");
//     auto manager = installed.Start();    // again for the next start of the app
class InstalledConfiguration {
public:
    explicit InstalledConfiguration(const std::string& folder, int64_t gameTime = 0)
        : Default(ReadDefaultConfigAndId("assets/rules", "", gameTime)),
          CachePath(folder + "/CachedConfiguration"),
          DefaultPath(folder + "/DefaultConfiguration") {
        WriteBinary(Default, DefaultPath + "/combinedConfig", true);
    }

    std::unique_ptr<ConfigurationManager> Start() {
        return std::make_unique<ConfigurationManager>(*Preferences, CachePath, DefaultPath);
    }

    const ClientConfigAndId Default;
    const std::string CachePath;
    const std::string DefaultPath;
    const std::unique_ptr<engine::Preferences> Preferences = engine::Preferences::InMemory();
};

}  // namespace morvik
