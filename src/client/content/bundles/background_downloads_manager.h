#pragma once

#include <set>
#include <string>

#include "client/runtime/zor_behaviour.h"

namespace morvik {

class AssetBundlesManager;
class ConfigurationManager;
class GameProgressManager;

// Asks ahead of time for the bundles that the player's progress will need.
class BackgroundDownloadsManager : public ZorBehaviour {
public:
    void PrepareMandatoryBundlesBasedOnProgress();  // at start-up and after each completed level
    void DownloadQuestStoryAssets();                // whenever the quests were updated

    // Stories are told on a floor above, which adds the bundles of their backgrounds: for the stories of both seasons'
    // current levels and, once season 2 is open, of its opening; for those of the active event and class quests.
    static inline Event<std::set<std::string>*> CollectMapStoryBundles;
    static inline Event<std::set<std::string>*> CollectQuestStoryBundles;

protected:
    void Initialize() override;

private:
    engine::Handle<ConfigurationManager> _configurationManager;
    engine::Handle<GameProgressManager> _gameProgressManager;
    engine::Handle<AssetBundlesManager> _assetBundlesManager;
    Subscription _levelCompleted;

    COMPONENT(BackgroundDownloadsManager, ZorBehaviour)
};

}  // namespace morvik
