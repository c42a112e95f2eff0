#pragma once

#include "ui/toolkit/layout/composite_view.h"

namespace morvik {

class HeroConfiguration;
class LogicConfiguration;

// Health, attack and defense before and after an upgrade: "templates/portraits/improved_stats". It needs the rows
// "Health", "Attack" and "Defense", each with the texts "Previous", "Next" and "Increment".
class HeroImprovedStats : public CompositeView {
public:
    // As a result it also shows the increments of 0.
    void ShowStatImprovements(const HeroConfiguration& heroConfig, const LogicConfiguration& config,
                              int32_t previousLevel, int32_t nextLevel, int32_t previousAscensionLevel,
                              int32_t nextAscensionLevel, int32_t permanentCostumeBonusLevel, bool isResults);

    COMPONENT(HeroImprovedStats, CompositeView)
};

}  // namespace morvik
