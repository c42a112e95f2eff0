#pragma once

#include <cstdint>

#include "core/json/owned.h"
#include "rules/state/timed_resource_state.h"

namespace morvik {

class AllianceConfiguration;
class BaseConfiguration;
class BattleConfiguration;
class LegalConfiguration;
class MapConfiguration;
class ProgressionConfiguration;
class QuestsConfiguration;
class SchedulesGlobalConfiguration;
class ShopConfiguration;

// What the rules read: a section for each feature. It is made anew for every activation (client_config.h) and does not
// change after Init(), so that a state, a battle or a screen may go on with the one that it began with.
//
//     std::shared_ptr<const LogicConfiguration>   keeps the whole configuration alive, the client's part included.
class LogicConfiguration {
public:
    LogicConfiguration();
    ~LogicConfiguration();

    // Builds the tables of the sections and checks them; fails with a GameLogicException at the first fault. Does
    // nothing for a default configuration and for one without quests: they are not complete.
    void Init();

    Owned<ProgressionConfiguration> Progression;
    Owned<QuestsConfiguration> Quests;  // this one, Battle, Map and Shop are set when the parts are put together
    Owned<BattleConfiguration> Battle;
    Owned<BaseConfiguration> Base;
    Owned<MapConfiguration> Map;
    Owned<ShopConfiguration> Shop;
    Owned<AllianceConfiguration> Alliance;
    TimedResourceConfiguration PveEnergy;
    TimedResourceConfiguration PvpEnergy;
    TimedResourceConfiguration VideoAds;
    int32_t InitialGemAmount = 0;
    bool IsDefault = false;
    Owned<LegalConfiguration> Legal;
    Owned<SchedulesGlobalConfiguration> SchedulesGlobalConfig;

    MODEL(LogicConfiguration)
};

}  // namespace morvik
