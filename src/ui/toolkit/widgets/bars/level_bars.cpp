/*
 * Plays gains of experience or points across levels and milestones. Both bars keep a fixed start
 * and a running gain; each frame of a tween sets the gain, and Carry() works out the step and the
 * points within it from the start again, so rounding in one frame doesn't add up in the next. The
 * experience bar replaces a running count with a new one, while the points bar queues its gains
 * and moves its start forward after each. The points bar can also extend its own requirements with
 * bonus milestones.
 */
#include "ui/toolkit/widgets/bars/level_bars.h"

#include "client/content/localisation/language.h"
#include "client/runtime/engine_tools.h"
#include "engine/layout/slider.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/animation/scale2.h"
#include "ui/toolkit/animation/ui_animations.h"
#include "ui/toolkit/animation/ui_math.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

// Required fields are used below without a test, optional ones only after one.
COMPONENT_FIELDS(AnimatedXpBar) = {
    FIELD(_currentXp),
    FIELD(_centerText),
    FIELD(_currentMaxXp),
    FIELD(_xpIncrement),
    FIELD(_xpSlider),
    FIELD(_newXpSlider),
    OPTIONAL_FIELD(_maxLevelIndicator),
};
COMPONENT_FIELDS(AnimatedPointsBar) = {
    FIELD(_currentPoints),
    FIELD(_centerText),
    FIELD(_currentMaxPoints),
    OPTIONAL_FIELD(_nextMilestone),
    FIELD(_pointsSlider),
    OPTIONAL_FIELD(_nextMilestoneObject),
    OPTIONAL_FIELD(_additionalMilestoneObject),
    OPTIONAL_FIELD(_additionalMilestoneText),
};

namespace {

// A level or milestone and the points within it; behind the last one, the points that are left over.
struct BarPlace {
    int32_t Step;
    int32_t Points;
};

// Spends the gain step by step. With requirements of 100 for step 1 and 150 for step 2, a gain of
// 200 from 80 points in step 1 uses 20, then 150, and ends at step 3 with 30 points. A gain that
// exactly meets the need moves on to the next step with 0 points. The map must not be empty and
// needs an entry for each step from the start to the last, since at() throws on a gap.
BarPlace Carry(BarPlace place, int32_t gain, const std::map<int32_t, int32_t>& requirements) {
    for (const int32_t last = requirements.rbegin()->first; gain != 0 && place.Step <= last;) {
        const int32_t need = requirements.at(place.Step) - place.Points;
        if (gain < need) break;
        gain -= need;
        place = {place.Step + 1, 0};
    }
    return {place.Step, place.Points + gain};
}

void ShowShare(engine::Slider& slider, int32_t value, int32_t maximum) {
    slider.SetLimits(0, static_cast<float>(maximum));
    slider.SetValue(static_cast<float>(value));
}

Routine CountGain(int32_t from, int32_t to, std::function<void(int32_t)> show) {
    const AnimationData& animation = UiAnimations::Instance().XpBarAnimation;
    return Task::GenericTween(animation.Duration, [=, &animation](float phase) {
        // The clamp keeps a curve that overshoots from showing more than the target. The animation
        // data is held by reference and has to outlive the tween.
        const double share = UiMath::Clamp01(animation.AnimationCurve.Evaluate(phase));
        show(static_cast<int32_t>(from + (to - from) * share));
    });
}

}  // namespace

// ---- experience ----

void AnimatedXpBar::Init(int32_t startLevel, int32_t startXp, std::map<int32_t, int32_t> levelToXp) {
    TaskManager::KillAllWithTag(_animationTag);
    // With no requirements, the start level becomes the highest one and the bar shows as complete.
    if (levelToXp.empty()) levelToXp[startLevel] = 0;
    _startLevel = startLevel;
    _startXp = startXp;
    // Read before the map is moved from on the next line.
    _maxLevel = levelToXp.rbegin()->first;
    _levelToXpRequirement = std::move(levelToXp);
    ShowGain(0);
}

void AnimatedXpBar::SetTargetXp(int32_t targetXp) {
    // Otherwise two counts would take turns writing _animationTotalXp.
    TaskManager::KillAllWithTag(_animationTag);
    BehaviourExtension::StartTask(
        *this, CountGain(_animationTotalXp, targetXp, [this](int32_t gain) { ShowGain(gain); }), {_animationTag});
}

void AnimatedXpBar::ShowGain(int32_t gain) {
    _animationTotalXp = gain;
    SetXpIncrement(gain);
    UpdateXp();
}

void AnimatedXpBar::SetXpIncrement(int32_t gain) {
    _xpIncrement->Owner().SetActive(gain > 0);
    _xpIncrement->SetColor(gain > 0 ? TextColor::ResourceAvailable : TextColor::FadedGrey);
    _xpIncrement->SetText(Language::GetIncrementDelta(gain, false));
}

void AnimatedXpBar::UpdateXp() {
    const auto [level, xp] = Carry({_startLevel, _startXp}, _animationTotalXp, _levelToXpRequirement);
    const bool atEnd = level >= _maxLevel;
    // At the end the bar is drawn as 1 of 1. This also avoids a lookup for the level past the
    // last, which Carry() can return and the map doesn't hold.
    const int32_t required = atEnd ? 1 : _levelToXpRequirement.at(level);

    if (_maxLevelIndicator) _maxLevelIndicator->SetActive(atEnd);
    _centerText->SetText(atEnd ? Language::GetText("common.max") : "/");
    _currentXp->SetText(atEnd ? "" : std::to_string(xp));
    _currentMaxXp->SetText(atEnd ? "" : std::to_string(required));

    // The slider for the experience before the gain empties once the gain leaves the start level.
    // At the highest level one step is allowed: with 5 as the highest, a start at 4 shows it full,
    // a start at 3 empty.
    if (level - _startLevel > (atEnd ? 1 : 0)) {
        _xpSlider->SetValue(0);
    } else {
        ShowShare(*_xpSlider, atEnd ? 1 : _startXp, required);
    }
    ShowShare(*_newXpSlider, atEnd ? 1 : xp, required);
}

// ---- milestones ----

StyledText& AnimatedPointsBar::CurrentPoints() const {
    return Language::RightToLeft() ? *_currentMaxPoints : *_currentPoints;
}

StyledText& AnimatedPointsBar::CurrentMaxPoints() const {
    return Language::RightToLeft() ? *_currentPoints : *_currentMaxPoints;
}

void AnimatedPointsBar::Init(int32_t startMilestone, int32_t startPoints,
                             std::map<int32_t, int32_t> milestoneToPointsRequirement, TextKey maxReachedText,
                             int32_t additionalMilestonePointsRequirement) {
    // The last key is read below and in Carry(), which an empty map can't provide.
    if (milestoneToPointsRequirement.empty()) throw InvalidOperationException("A points bar needs a milestone");
    _milestoneToPointsRequirement = std::move(milestoneToPointsRequirement);
    // Setting both alike keeps the first UpdatePoints() from seeing an advance and pulsing.
    _startMilestone = _currentMilestone = startMilestone;
    _startPoints = startPoints;
    _maxMilestone = _milestoneToPointsRequirement.rbegin()->first;
    _maxReachedText = std::move(maxReachedText);
    _additionalMilestonePointsRequirement = additionalMilestonePointsRequirement;
    _animationTotalPoints = _unclaimedAdditionalMilestoneCount = 0;
    _unlockedAdditionalMilestones = false;
    if (_nextMilestone) _nextMilestone->Transform().SetLocalScale(Scale2::One);
    UpdatePoints();
}

void AnimatedPointsBar::SetTargetPoints(int32_t targetPoints) {
    // Queued rather than started over a running gain, since each gain counts from 0 on top of the
    // start that the one before leaves behind.
    _routineQueue.AddRoutine("updateSlider", UpdateSlider(targetPoints));
    _routineQueue.ExecutePendingRoutines(*this);
}

Routine AnimatedPointsBar::UpdateSlider(int32_t targetPoints) {
    co_yield CountGain(0, targetPoints, [this](int32_t gain) {
        _animationTotalPoints = gain;
        UpdatePoints();
    });
    _startMilestone = _currentMilestone;
    // The slider's limits are in points, so until the bar is complete its value is the points
    // within the current milestone.
    _startPoints = static_cast<int32_t>(_pointsSlider->Value());
    // The gain is now part of the start; left in place, it would be added a second time by the
    // next UpdatePoints().
    _animationTotalPoints = 0;
}

void AnimatedPointsBar::UpdatePoints() {
    auto [milestone, points] =
        Carry({_startMilestone, _startPoints}, _animationTotalPoints, _milestoneToPointsRequirement);
    if (milestone > _maxMilestone && HasAdditionalMilestones()) {
        // With a last milestone of 5, bonus milestones of 100 and 250 points left over, Carry()
        // returns milestone 6. Two are completed, 6, 7 and 8 are added, and the bar shows 50 of
        // 100 in milestone 8. The added entries stay in the map, so later frames reach them
        // through Carry() alone.
        const int32_t completed = points / _additionalMilestonePointsRequirement;
        AddBonusMilestones(completed);
        milestone += completed;
        points %= _additionalMilestonePointsRequirement;
    }
    const bool complete = milestone > _maxMilestone;
    // Comes after the bonus milestones are added, because their unclaimed count decides which text
    // pulses.
    if (!complete && milestone > _currentMilestone) PulseMilestone();
    _currentMilestone = milestone;

    if (_nextMilestone) _nextMilestone->SetText(std::to_string(std::min(milestone, _maxMilestone)));
    if (complete) {
        SetTexts(Language::GetText(_maxReachedText), "", "");
        ShowShare(*_pointsSlider, 1, 1);
    } else {
        const int32_t required = _milestoneToPointsRequirement.at(milestone);
        SetTexts("/", Language::ShortenedNumber(points), Language::ShortenedNumber(required));
        ShowShare(*_pointsSlider, points, required);
    }
}

// Those that are completed, and the one that is being filled. The one that was being filled before is completed too.
void AnimatedPointsBar::AddBonusMilestones(int32_t completed) {
    // Runs once more than `completed`, to add the milestone now being filled.
    for (int32_t i = 0; i <= completed; i++) {
        _milestoneToPointsRequirement[++_maxMilestone] = _additionalMilestonePointsRequirement;
    }
    RefreshMilestoneObject(true,
                           completed + _unclaimedAdditionalMilestoneCount + (_unlockedAdditionalMilestones ? 1 : 0));
    // Set after the count above, which needs to know whether a bonus milestone was already being
    // filled. The first unlock with none completed gives 0; completing that one later gives 1.
    _unlockedAdditionalMilestones = true;
}

void AnimatedPointsBar::PulseMilestone() {
    const engine::Handle<StyledText> text =
        _unclaimedAdditionalMilestoneCount > 0 ? _additionalMilestoneText : _nextMilestone;
    if (!text) return;
    const AnimationData& pulse = UiAnimations::Instance().XpIncrease;
    BehaviourExtension::StartTask(*this, Task::GenericTween(pulse.Duration, [text, &pulse](float phase) {
        // A curve value of 0.2 draws the text at 1.2 times its size.
        text->Transform().SetLocalScale(Scale2(1 + pulse.AnimationCurve.Evaluate(phase)));
    }));
}

void AnimatedPointsBar::RefreshMilestoneObject(bool showAdditionalMilestone,
                                               int32_t unclaimedAdditionalMilestoneCount) {
    if (_nextMilestoneObject) _nextMilestoneObject->SetActive(!showAdditionalMilestone);
    if (_additionalMilestoneObject) _additionalMilestoneObject->SetActive(showAdditionalMilestone);
    if (_additionalMilestoneText) {
        _additionalMilestoneText->SetKey("common.amount.highlighted", unclaimedAdditionalMilestoneCount);
        // Stored only when the text exists, so without it PulseMilestone() keeps to
        // _nextMilestone.
        _unclaimedAdditionalMilestoneCount = unclaimedAdditionalMilestoneCount;
    }
    // Once bonus milestones have been unlocked, hiding them puts back the text for the reached
    // maximum and clears both numbers.
    if (!showAdditionalMilestone && _unlockedAdditionalMilestones) SetTexts(Language::GetText(_maxReachedText), "", "");
}

void AnimatedPointsBar::SetTexts(const std::string& centerText, const std::string& currentPointsText,
                                 const std::string& maxPointsText) {
    _centerText->SetText(centerText);
    CurrentPoints().SetText(currentPointsText);
    CurrentMaxPoints().SetText(maxPointsText);
}

}  // namespace morvik
