#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "engine/motion/curve.h"
#include "rules/common/text_key.h"
#include "ui/toolkit/layout/composite_view.h"

namespace morvik {

class ActivityManager;
class AllianceData;
class AllianceSummary;
class AllianceWarPlayer;
class AllianceWarTeamMember;
class LogicConfiguration;
class WarChestState;
class WarRuleConfiguration;

// To be shown as it stands. For none, and for one who has left, the word for a former member.
std::string WarPlayerName(const AllianceWarPlayer* player);
int32_t MaxHealthOf(const AllianceWarTeamMember& member, const LogicConfiguration& config);  // not of an empty slot

TextKey WarRuleDescription(const WarRuleConfiguration& rule);
// Gives a "templates/war/rule_button" the rule's icon and tooltip.
void ShowWarRule(engine::Object& button, const WarRuleConfiguration& rule, ActivityManager& screens);

// The tug of war between two alliances: "templates/war/score_slider". It takes calls before it is first shown.
class AllianceWarScoreSlider : public CompositeView {
public:
    static constexpr float BaseDigitLimit = 130, DigitWidth = 30;  // kept free at each end, for the scores

    // The enemy's part of the bar.
    static float ValueOf(int32_t allyPoints, int32_t enemyPoints, float max);

    void InitAlliance(bool ally, const AllianceSummary& alliance);
    void ClearEnemyAlliance();
    void UpdateScore(int32_t allyPoints, int32_t enemyPoints);
    bool ShowingUnknownEnemy() { return Part("Enemy/Unknown").Active(); }

protected:
    void Initialize() override;

private:
    engine::Handle<ActivityManager> _activityManager;

    COMPONENT(AllianceWarScoreSlider, CompositeView)
};

// How far the alliance is from its next war chest. A chest that can be collected hops.
class WarChestProgressBar : public CompositeView {
public:
    static constexpr double AnimationCycleDuration = 3;  // seconds; it moves in the last one

    void Init(int32_t pointsNeeded, std::function<void()> onClick);
    void UpdateProgressBar(const WarChestState& chest, const AllianceData& alliance);
    void OnTickUpdate(bool canCollect);
    engine::Transform& ButtonRectTransform() { return Part("Button").Transform(); }
    void OnFrame() override;

private:
    void ShowValue(int32_t points);

    engine::Curve _animationCurve;
    int32_t _pointsNeeded = 0;
    bool _animating = false;

    COMPONENT(WarChestProgressBar, CompositeView)
};

void RegisterWarTypes();

}  // namespace morvik
