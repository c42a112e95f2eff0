/*
 * Declares a component that shows character stats in a row of animated fields, set up once with
 * InitStats and then updated in place.
 */
#pragma once

#include <vector>

#include "client/runtime/zor_behaviour.h"
#include "rules/model/heroes/configuration/character_stats.h"

namespace morvik {

class ActivityManager;
class AnimatedValueField;

// A list of stats: `fields[i]` shows `stats[i]`.
class IndividualStats : public ZorBehaviour {
public:
    void InitStats(const CharacterStats& stats, bool showPlusSign, bool isBonus, bool showZeroStats,
                   bool optionalBonusProperty);
    void ChangeStats(const CharacterStats& stats, bool animated, bool isBonus, bool showZeroStats);
    // Passing showPlusSign means that both records are bonuses, not totals.
    void ChangeStatsWithUpgrade(const CharacterStats& previous, const CharacterStats& next, bool animated,
                                bool showPlusSign, bool forceShow);
    void ChangeAllFramesColors(Color color);

    // Not static, because mana needs the injected configuration; the other stats do not use the
    // component's state.
    int32_t GetStatValue(const CharacterStats& stats, CharacterStat stat, bool isBonus);
    bool HaveStatsIncreased(const CharacterStats& previous, const CharacterStats& next, bool isBonus);
    bool IsAnyStatShowing() const;

private:
    std::vector<engine::Handle<AnimatedValueField>> _fields;
    // Needs at least as many entries as _fields, in the same order. Entries beyond that are not
    // shown but still count in HaveStatsIncreased.
    std::vector<CharacterStat> _stats;
    engine::Handle<ActivityManager> _activityManager;

    COMPONENT(IndividualStats, ZorBehaviour)
};

}  // namespace morvik
