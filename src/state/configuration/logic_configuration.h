#pragma once

#include <cstdint>

#include "core/json/owned.h"
#include "state/rules/timed_resource_state.h"

namespace morvik {

class AllianceConfiguration;
class BaseConfiguration;
class LegalConfiguration;
class ProgressionConfiguration;
class SchedulesGlobalConfiguration;

// What the rules read: a section for each feature. It is made anew for every activation (client_config.h) and does not
// change after Init(), so that a state, a battle or a screen may go on with the one that it began with.
//
//     std::shared_ptr<const LogicConfiguration>   keeps the whole configuration alive, the client's part included.
class LogicConfiguration {
public:
    LogicConfiguration();
    ~LogicConfiguration();

    // Builds the tables of the sections and checks them; fails with a GameLogicException at the first fault.
    void Init();

    Owned<ProgressionConfiguration> Progression;
    Owned<BaseConfiguration> Base;
    Owned<AllianceConfiguration> Alliance;
    TimedResourceConfiguration PveEnergy;
    TimedResourceConfiguration PvpEnergy;
    TimedResourceConfiguration VideoAds;
    int32_t InitialGemAmount = 0;
    Owned<LegalConfiguration> Legal;
    Owned<SchedulesGlobalConfiguration> SchedulesGlobalConfig;

    MODEL(LogicConfiguration)
};

}  // namespace morvik
