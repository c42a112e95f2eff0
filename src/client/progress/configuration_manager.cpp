/*
 * Hands out the active configuration, loading it at the first request from the cached parts or,
 * when those cannot be used, from the combined file shipped with the app. Updates gather apart
 * from it in a pending set and are merged in only when no further messages are expected.
 * `_clientConfig` and `_activeConfigAndId` describe the same configuration, so both are replaced
 * together, after `Apply()` has succeeded. Loading and activation both end by handing the language
 * overrides on and telling the listeners.
 */
#include "client/progress/configuration_manager.h"

#include <filesystem>

#include "client/content/localisation/language.h"
#include "client/session/server_settings.h"
#include "core/support/build_info.h"
#include "core/support/clock.h"
#include "core/support/logging.h"
#include "engine/device/preferences.h"
#include "net/wire/handshake.h"
#include "rules/common/glh.h"
#include "rules/configuration/configuration_files.h"

namespace morvik {

namespace {

// The cache counts only while this key holds this value: protocol and client version.
constexpr const char* VersionKey = "version";
std::string VersionValue() { return std::string(MainProtocol::ApiVersion) + "_" + BuildInfo::Version; }
constexpr const char* CombinedConfigFile = "combinedConfig";

}  // namespace

ConfigurationManager::ConfigurationManager(engine::Preferences& preferences, std::string cachePath,
                                           std::string defaultConfigurationPath)
    : _preferences(preferences),
      _cachePath(std::move(cachePath)),
      _defaultConfigurationPath(std::move(defaultConfigurationPath)) {}

const std::shared_ptr<const ClientConfig>& ConfigurationManager::ClientConfiguration() {
    if (!_clientConfig) LoadConfiguration();
    return _clientConfig;
}

// The returned pointer addresses only the logic part but shares ownership of the whole client
// configuration, so the rules stay valid for their holder after an update replaces the active one.
std::shared_ptr<const LogicConfiguration> ConfigurationManager::LogicConfiguration() {
    const std::shared_ptr<const ClientConfig>& config = ClientConfiguration();
    return {config, &config->Logic};
}

const ClientConfigAndId& ConfigurationManager::ActiveConfigAndId() {
    if (!_clientConfig) LoadConfiguration();
    return _activeConfigAndId;
}

void ConfigurationManager::UpdatePendingConfigurations(const ClientConfigAndId& config, int32_t pendingConfigurations,
                                                       bool canApplyInstantly) {
    Logging::LogInfo((_hasPendingConfig ? "Updating pending config with " : "Got config update ") + config.ToString() +
                     ", remaining config updates " + std::to_string(pendingConfigurations));
    _pendingConfigAndId.Merge(config);
    _hasPendingConfig = true;
    // The latest message's count replaces the old one. With messages that say 2, 1 and 0, only the
    // third can activate, and then only if the caller allows it and no battle holds the rules.
    _remainingConfigUpdates = pendingConfigurations;
    if (CanApplyPendingConfigUpdate() && canApplyInstantly && !(RulesInUse && RulesInUse())) ActivatePendingConfig();
}

void ConfigurationManager::ActivatePendingConfig() {
    GLH::AssertWithContext(CanApplyPendingConfigUpdate(),
                           "Tried to activate pending config but conditions were not met, missing " +
                               std::to_string(_remainingConfigUpdates) + " config parts");
    // The pending set is emptied before anything can fail, so parts that cannot be used are not
    // tried again.
    const ClientConfigAndId update = DropPendingConfig();
    // Merging into a copy leaves both active members untouched if Apply() throws.
    ClientConfigAndId config = ActiveConfigAndId();
    config.Merge(update);
    try {
        _clientConfig = config.Apply();
    } catch (const std::exception& error) {
        Logging::LogException("Keeping the active config, cannot use " + update.ToString(), error);
        return;
    }
    _activeConfigAndId = std::move(config);
    // The new parts are enough: the others were read from the cache or written to it with the
    // default.
    SaveParts(update);
    AnnounceConfiguration();
}

ClientConfigAndId ConfigurationManager::DropPendingConfig() {
    _hasPendingConfig = false;
    _remainingConfigUpdates = 0;
    return std::exchange(_pendingConfigAndId, {});
}

void ConfigurationManager::ClearCache() {
    // The version goes first: without it LoadCache() refuses whatever files are left, so a failed
    // removal of the folder can be ignored.
    _preferences.Delete(VersionKey);
    _preferences.Delete("config");
    std::error_code ignored;
    std::filesystem::remove_all(_cachePath, ignored);
}

void ConfigurationManager::LoadConfiguration() {
    if (!LoadCache()) LoadDefault();
    // By now `_clientConfig` is set, so a handler that asks for the configuration does not start
    // another load.
    AnnounceConfiguration();
}

void ConfigurationManager::AnnounceConfiguration() {
    const auto& overrides = _clientConfig->LanguageOverrides;
    Language::UpdateConfiguration(overrides ? &*overrides : nullptr);
    OnConfigurationUpdated.Fire();
}

bool ConfigurationManager::LoadCache() {
    // A cache written under another protocol or client version is refused before its files are
    // read.
    if (_preferences.GetString(VersionKey) != VersionValue()) return false;
    ClientConfigAndId config = ReadCachedParts(_cachePath);
    if (!config.IsComplete()) return false;
    // The house rules go into the configuration in memory; the cached parts are not rewritten
    // here.
    if (ServerSettings::Current().IsOwn) config = WithHouseRules(std::move(config));
    try {
        _clientConfig = config.Apply();
    } catch (const std::exception& error) {
        Logging::LogException("Cannot use the cached config " + config.ToString(), error);
        return false;
    }
    _activeConfigAndId = std::move(config);
    return true;
}

void ConfigurationManager::LoadDefault() {
    Logging::LogWarning("Using default configuration!");
    const int64_t start = Clock::Current().MonotonicMillis();
    ClientConfigAndId config = ReadCompressedBinary(_defaultConfigurationPath + "/" + CombinedConfigFile);
    Logging::LogInfo("Default config " + config.ToString() + " loaded in " +
                     std::to_string(Clock::Current().MonotonicMillis() - start) + " ms");
    // Nothing is left to fall back on, so an exception from here reaches whoever asked for the
    // configuration.
    _clientConfig = config.Apply();
    _activeConfigAndId = std::move(config);
    // Old parts are removed first, so that the cache holds nothing but the default's parts.
    ClearCache();
    SaveParts(_activeConfigAndId);
}

void ConfigurationManager::SaveParts(const ClientConfigAndId& parts) {
    WriteCachedParts(parts, _cachePath);
    // Written after the parts: following ClearCache(), a save that is cut short leaves no version,
    // and the next start does not take the files for a usable cache.
    _preferences.SetString(VersionKey, VersionValue());
}

}  // namespace morvik
