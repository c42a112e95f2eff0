#include "screens/map/quests/quest_mission_progress_bar.h"

#include <algorithm>
#include <cmath>

#include "client/content/localisation/language_keys.h"
#include "client/runtime/time_provider.h"
#include "engine/drawing/image.h"
#include "engine/layout/slider.h"
#include "engine/scene/field_types.h"
#include "rules/missions/active_mission_state.h"
#include "screens/map/quests/quests_client_configuration.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

COMPONENT_FIELDS(QuestMissionProgressBar) = {FIELD(_name), FIELD(_value), FIELD(_slider),        FIELD(_glow),
                                             FIELD(_icon), FIELD(_frame), FIELD(_animationCurve)};

void QuestMissionProgressBar::Init(const ActiveMissionState& mission, const QuestlineClientData& questClientData,
                                   std::function<void()> onClick) {
    OnClick = std::move(onClick);
    _frame->SetColor(questClientData.MissionBarColor);
    _animateChest = mission.Completed();
    _glow->SetActive(_animateChest);
    if (!_animateChest) _icon->Transform().SetLocalScale(1);
    _name->SetKey(Language::GetQuestMissionNameKey(mission.TrackId));
    _slider->SetLimits(0, static_cast<float>(mission.GoalAmount()));
    _slider->SetValue(static_cast<float>(mission.TotalAmount()));
    _value->SetFormatKey("common.value_and_max", mission.TotalAmount(), mission.GoalAmount());
}

void QuestMissionProgressBar::OnFrame() {
    SimpleButton::OnFrame();
    if (!_animateChest) return;
    const auto cycle =
        static_cast<float>(std::fmod(TimeProvider::Instance().UnscaledTimeSinceStartup(), AnimationCycleDuration));
    const float scale = _animationCurve.Evaluate(std::max(0.f, cycle - (AnimationCycleDuration - 1)));
    _icon->Transform().SetLocalScale({scale, scale, 1});
}

}  // namespace morvik
