/*
 * Builds the configuration manager from the device's preferences, a cache path in the private
 * folder and a default path in the packaged one, and enters it in the registry on creation.
 */
#include "app/configuration.h"

#include "client/progress/configuration_manager.h"
#include "client/runtime/registry.h"
#include "engine/device/device.h"
#include "engine/device/preferences.h"

namespace morvik {

COMPONENT_FIELDS(Configuration) = {};

Configuration::Configuration() = default;
// Defined where ConfigurationManager is complete, which deleting it through the unique_ptr needs.
Configuration::~Configuration() = default;

void Configuration::OnCreated() {
    using engine::Folders;
    _manager = std::make_unique<ConfigurationManager>(engine::Preferences::Current(),
                                                      Folders::Private() + "/CachedConfiguration",
                                                      Folders::Packaged() + "/DefaultConfiguration");
    Registry::Instance().RegisterComponent(*_manager);
}

}  // namespace morvik
