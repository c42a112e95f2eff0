#include "app/configuration.h"

#include "core/runtime/registry.h"
#include "engine/device/device.h"
#include "engine/device/preferences.h"
#include "state/sync/configuration_manager.h"

namespace morvik {

COMPONENT_FIELDS(Configuration) = {};

Configuration::Configuration() = default;
Configuration::~Configuration() = default;

void Configuration::OnCreated() {
    using engine::Folders;
    _manager = std::make_unique<ConfigurationManager>(engine::Preferences::Current(),
                                                      Folders::Private() + "/CachedConfiguration",
                                                      Folders::Packaged() + "/DefaultConfiguration");
    Registry::Instance().RegisterComponent(*_manager);
}

}  // namespace morvik
