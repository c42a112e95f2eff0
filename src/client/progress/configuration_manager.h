#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "core/support/event.h"
#include "engine/scene/handle.h"
#include "rules/configuration/client_config.h"
#include "rules/configuration/client_config_and_id.h"

namespace morvik {

namespace engine {
class Preferences;
}

class ItemConfiguration;
class ShopClientConfiguration;
class TextKey;
class AvatarsClientConfiguration;
class BattleClientConfiguration;
class ItemsClientConfiguration;
class TutorialConfiguration;
class TutorialFlowConfiguration;

// Owns the configuration that the game runs on. Ask it every time: whoever must not see a change half-way keeps the
// shared pointer. Main thread only.
class ConfigurationManager : public engine::DataAsset {
public:
    // The preferences outlive the manager. The cache folder is the app's own, the default one is shipped with the app.
    ConfigurationManager(engine::Preferences& preferences, std::string cachePath, std::string defaultConfigurationPath);

    // Each of these loads the configuration when none is active yet: from the cache, or else the built-in default.
    const std::shared_ptr<const ClientConfig>& ClientConfiguration();
    std::shared_ptr<const morvik::LogicConfiguration> LogicConfiguration();
    const ClientConfigAndId& ActiveConfigAndId();
    ClientConfigAndId ActiveConfigIds() { return ActiveConfigAndId().GetIdsOnly(); }

    // Data files of the client, loaded at their first use. Each body lies beside its class.
    const morvik::TutorialFlowConfiguration& TutorialFlowConfiguration();
    const morvik::TutorialConfiguration& TutorialConfiguration();  // on the rules that are active then
    const morvik::BattleClientConfiguration& BattleClientConfiguration();
    const ItemsClientConfiguration& ItemsConfiguration();
    const morvik::ShopClientConfiguration& ShopClientConfiguration();
    const AvatarsClientConfiguration& AvatarsConfiguration();

    static TextKey GetItemName(const ItemConfiguration& itemConfig);
    TextKey GetItemDescription(const std::string& itemId);  // with the item's numbers

    bool Loaded() const { return _clientConfig != nullptr; }

    // A new configuration arrives in messages of some parts each. It waits until the last one is here and the game can
    // take it. One that fails to assemble is dropped with a line in the log, and the active one stays.
    bool HasPendingConfig() const { return _hasPendingConfig; }
    bool CanApplyPendingConfigUpdate() const { return _hasPendingConfig && _remainingConfigUpdates == 0; }
    void UpdatePendingConfigurations(const ClientConfigAndId& config, int32_t pendingConfigurations,
                                     bool canApplyInstantly);
    void ActivatePendingConfig();
    // A new connection asks for everything that is missing again, and the maker may have taken some of it back.
    ClientConfigAndId DropPendingConfig();

    // True while the rules must stay as they are: a battle is being played. Without it they never have to.
    std::function<bool()> RulesInUse;

    Event<> OnConfigurationUpdated;

    void ClearCache();

    // For the registry: one that has loaded nothing yet.
    ConfigurationManager* Copy() const override {
        return new ConfigurationManager(_preferences, _cachePath, _defaultConfigurationPath);
    }

private:
    void LoadConfiguration();
    bool LoadCache();  // false when it cannot be used
    void LoadDefault();
    void AnnounceConfiguration();
    void SaveParts(const ClientConfigAndId& parts);

    engine::Preferences& _preferences;
    std::string _cachePath;
    std::string _defaultConfigurationPath;

    ClientConfigAndId _activeConfigAndId;
    std::shared_ptr<const ClientConfig> _clientConfig;
    ClientConfigAndId _pendingConfigAndId;
    bool _hasPendingConfig = false;
    int32_t _remainingConfigUpdates = 0;

    std::shared_ptr<const morvik::TutorialFlowConfiguration> _tutorialFlows;
    std::shared_ptr<const morvik::TutorialConfiguration> _tutorialBattles;
    std::shared_ptr<const morvik::BattleClientConfiguration> _battleLooks;
    std::shared_ptr<const ItemsClientConfiguration> _itemLooks;
    std::shared_ptr<const morvik::ShopClientConfiguration> _shopLooks;
    std::shared_ptr<const AvatarsClientConfiguration> _avatarLooks;
};

}  // namespace morvik
