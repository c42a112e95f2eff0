/*
 * Gives out the active configuration and asks LoadConfiguration for it as long as _clientConfig is
 * empty. Loading, like every step that changes or drops a configuration, throws an Exception,
 * which then reaches the caller of the getter.
 */
#include "state/sync/configuration_manager.h"

#include "core/support/errors.h"

namespace morvik {

ConfigurationManager::ConfigurationManager(engine::Preferences& preferences, std::string cachePath,
                                           std::string defaultConfigurationPath)
    : _preferences(preferences),
      _cachePath(std::move(cachePath)),
      _defaultConfigurationPath(std::move(defaultConfigurationPath)) {}

// Answers a reference to the member itself; copy the pointer to hold on to one configuration.
const std::shared_ptr<const ClientConfig>& ConfigurationManager::ClientConfiguration() {
    if (!_clientConfig) LoadConfiguration();
    return _clientConfig;
}
std::shared_ptr<const LogicConfiguration> ConfigurationManager::LogicConfiguration() {
    const std::shared_ptr<const ClientConfig>& config = ClientConfiguration();
    // Points at the logic part but shares ownership of the whole client configuration, so neither
    // goes while a caller keeps this.
    return {config, &config->Logic};
}
const ClientConfigAndId& ConfigurationManager::ActiveConfigAndId() {
    // Emptiness is judged by _clientConfig, so the two members have to be set together.
    if (!_clientConfig) LoadConfiguration();
    return _activeConfigAndId;
}
void ConfigurationManager::UpdatePendingConfigurations(const ClientConfigAndId&, int32_t, bool) {
    throw Exception("not built yet");
}
void ConfigurationManager::ActivatePendingConfig() { throw Exception("not built yet"); }
void ConfigurationManager::DropIncompletePendingConfig() { throw Exception("not built yet"); }
void ConfigurationManager::ClearCache() { throw Exception("not built yet"); }
void ConfigurationManager::LoadConfiguration() { throw Exception("not built yet"); }
void ConfigurationManager::SaveAndApplyConfiguration(const ClientConfigAndId&) { throw Exception("not built yet"); }
void ConfigurationManager::ApplyConfiguration(ClientConfigAndId) { throw Exception("not built yet"); }

}  // namespace morvik
