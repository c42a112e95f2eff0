#pragma once

#include <memory>

#include "rules/configuration/client_config.h"
#include "rules/configuration/configuration_files.h"

namespace morvik {

// The shipped configuration with the files of every_kind/, after which each kind of status effect, property, talent,
// family bonus, blessing and minion effect is in use. Their heroes, "tester...", have one of their specials each.
inline std::shared_ptr<const LogicConfiguration> ConfigurationOfEveryKind() {
    static const std::shared_ptr<const ClientConfig> config =
        ReadDefaultConfigAndId("assets/rules", "tests/rules/battle/configuration/every_kind").Apply();
    return {config, &config->Logic};
}

}  // namespace morvik
