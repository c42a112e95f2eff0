/*
 * Works out which bundles the player will need soon and hands their names to AssetBundlesManager,
 * which skips the cached ones. One path follows the map and runs after each completed level, the
 * other follows the quests. In both, listeners of an event add names to a local set before it is
 * passed on.
 */
#include "client/content/bundles/background_downloads_manager.h"

#include "client/content/bundles/asset_bundles_manager.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/map_operations.h"
#include "rules/state/game_progress.h"

namespace morvik {

COMPONENT_FIELDS(BackgroundDownloadsManager) = {
    INJECT(_configurationManager),
    INJECT(_gameProgressManager),
    INJECT(_assetBundlesManager),
};

void BackgroundDownloadsManager::Initialize() {
    _levelCompleted = _gameProgressManager->OnLevelCompleted.Subscribe([this](const LevelCompletedEvent&) {
        // Before the versions are read no bundle exists by name, so each one would be logged as an
        // error and none requested.
        if (_assetBundlesManager->Ready()) PrepareMandatoryBundlesBasedOnProgress();
    });
    ZorBehaviour::Initialize();
}

void BackgroundDownloadsManager::PrepareMandatoryBundlesBasedOnProgress() {
    const std::shared_ptr<const LogicConfiguration> rules = _configurationManager->LogicConfiguration();
    const MapState& map = *_gameProgressManager->CurrentProgress().Map;
    std::set<std::string> bundles;
    if (rules->Map->IsProgressEnoughToAccessHardMode(map, MapSeasons::Season1)) bundles.insert("misc_s1hardmap");
    if (rules->Map->IsProgressEnoughToAccessSeason2(map)) bundles.insert("misc_s2map");
    // The set lives on this stack frame: a listener must add its names during the call and not
    // keep the pointer.
    CollectMapStoryBundles.Fire(&bundles);
    AssetBundlesManager::DownloadInBackgroundIfNeeded(bundles);
}

void BackgroundDownloadsManager::DownloadQuestStoryAssets() {
    if (!_gameProgressManager->HasValidGameProgress() || !_assetBundlesManager->Ready()) return;
    std::set<std::string> bundles;
    CollectQuestStoryBundles.Fire(&bundles);
    AssetBundlesManager::DownloadInBackgroundIfNeeded(bundles);
}

}  // namespace morvik
