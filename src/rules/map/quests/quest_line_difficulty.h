#pragma once

#include "core/json/enum_names.h"

namespace morvik {

// The kind of a quest line.
MORVIK_ENUM(QuestLineDifficulty, None, RecurringCommon, RecurringUncommon, RecurringRare, RecurringWeapon, Special,
            EventEasy, EventMedium, EventHard, SeasonalEventEasy, SeasonalEventNormal, SeasonalEventAdvanced,
            ClassQuest, EventMercenary, EventMasterwork, AllianceRegular, AllianceVeteran, AllianceElite, EventZombie,
            Legends, EventMonsterIsland, EventMusic, RecurringCostume)

}  // namespace morvik
