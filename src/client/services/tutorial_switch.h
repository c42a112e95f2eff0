#pragma once

#include <set>

#include "rules/tutorial/tutorial_types.h"

namespace morvik {

// Which tutorials may begin. The game switches all on; tours and tests run with none, and switch on those they show.
// Screens ask TutorialTracker::CanStart() and IsDue().
class TutorialSwitch {
public:
    static inline bool All = false;
    static inline std::set<TutorialType> Flows;
    static inline std::set<SimpleTutorialType> Tips;

    static bool Allows(TutorialType flow) { return All || Flows.contains(flow); }
    static bool Allows(SimpleTutorialType tip) { return All || Tips.contains(tip); }
};

}  // namespace morvik
