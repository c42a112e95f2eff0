#pragma once

#include <map>
#include <string>

#include "client/runtime/routine_queue.h"
#include "client/runtime/task.h"
#include "engine/scene/object.h"
#include "rules/common/text_key.h"

namespace morvik {

class StyledText;
namespace engine {
class Slider;
}

// The experience within a level, with a gain that runs over as many levels as it covers.
class AnimatedXpBar : public engine::Component {
public:
    // `levelToXp`: what completes each level; its last level is the highest.
    void Init(int32_t startLevel, int32_t startXp, std::map<int32_t, int32_t> levelToXp);
    void SetTargetXp(int32_t targetXp);  // the whole gain since Init(); counts on from what is shown

private:
    void ShowGain(int32_t gain);
    void SetXpIncrement(int32_t gain);
    void UpdateXp();

    engine::Handle<StyledText> _currentXp, _centerText, _currentMaxXp, _xpIncrement;
    engine::Handle<engine::Slider> _xpSlider;     // before the gain
    engine::Handle<engine::Slider> _newXpSlider;  // after it
    engine::Handle<engine::Object> _maxLevelIndicator;

    std::map<int32_t, int32_t> _levelToXpRequirement;
    int32_t _startLevel = 0, _startXp = 0, _maxLevel = 0;
    int32_t _animationTotalXp = 0;
    const TaskTag _animationTag{"xp_bar_animation"};

    COMPONENT(AnimatedXpBar, engine::Component)
};

// Points that fill milestone after milestone and, behind the last, bonus milestones without end. Gains are played one
// after another.
class AnimatedPointsBar : public engine::Component {
public:
    // `additionalMilestonePointsRequirement`: the points of a bonus milestone; 0 when there are none.
    void Init(int32_t startMilestone, int32_t startPoints, std::map<int32_t, int32_t> milestoneToPointsRequirement,
              TextKey maxReachedText, int32_t additionalMilestonePointsRequirement);
    void SetTargetPoints(int32_t targetPoints);                 // a gain on top of those before it
    void CancelPointsBarAnimation() { _routineQueue.Clear(); }  // the running gain plays to its end
    void RefreshMilestoneObject(bool showAdditionalMilestone, int32_t unclaimedAdditionalMilestoneCount);
    void UpdatePoints();
    void SetTexts(const std::string& centerText, const std::string& currentPointsText,
                  const std::string& maxPointsText);

    bool HasAdditionalMilestones() const { return _additionalMilestonePointsRequirement > 0; }
    // They change sides in a language that is written from right to left.
    StyledText& CurrentPoints() const;
    StyledText& CurrentMaxPoints() const;

protected:
    void OnDisabled() override { CancelPointsBarAnimation(); }

private:
    Routine UpdateSlider(int32_t targetPoints);
    void AddBonusMilestones(int32_t completed);
    void PulseMilestone();

    engine::Handle<StyledText> _currentPoints, _centerText, _currentMaxPoints, _nextMilestone;
    engine::Handle<engine::Slider> _pointsSlider;
    engine::Handle<engine::Object> _nextMilestoneObject, _additionalMilestoneObject;
    engine::Handle<StyledText> _additionalMilestoneText;

    std::map<int32_t, int32_t> _milestoneToPointsRequirement;
    int32_t _startMilestone = 0, _startPoints = 0, _maxMilestone = 0, _currentMilestone = 0;
    TextKey _maxReachedText;
    RoutineQueue _routineQueue;
    int32_t _animationTotalPoints = 0;
    int32_t _additionalMilestonePointsRequirement = 0;
    int32_t _unclaimedAdditionalMilestoneCount = 0;
    bool _unlockedAdditionalMilestones = false;

    COMPONENT(AnimatedPointsBar, engine::Component)
};

}  // namespace morvik
