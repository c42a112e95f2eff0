#pragma once

#include "ui/toolkit/layout/composite_view.h"

namespace morvik {

class HeroConfiguration;
class LogicConfiguration;

// Health, attack and defense before and after an upgrade: "templates/portraits/improved_stats". It needs the rows
// "Health", "Attack" and "Defense", each with the texts "Previous", "Next" and "Increment".
class HeroImprovedStats : public CompositeView {
public:
    COMPONENT(HeroImprovedStats, CompositeView)
};

}  // namespace morvik
