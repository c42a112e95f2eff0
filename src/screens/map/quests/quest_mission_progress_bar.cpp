/*
 * Fills the bar of a quest line's mission in a single Init call, which passes amounts and colour
 * to the widgets, so later progress shows only after another call.
 */
#include "screens/map/quests/quest_mission_progress_bar.h"

#include "client/content/localisation/language_keys.h"
#include "engine/drawing/image.h"
#include "engine/layout/slider.h"
#include "engine/scene/field_types.h"
#include "rules/missions/active_mission_state.h"
#include "screens/map/quests/quests_client_configuration.h"
#include "screens/missions/wanted_missions.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

COMPONENT_FIELDS(QuestMissionProgressBar) = {FIELD(_name), FIELD(_value), FIELD(_slider), FIELD(_chest), FIELD(_frame)};

void QuestMissionProgressBar::Init(const ActiveMissionState& mission, const QuestlineClientData& questClientData,
                                   std::function<void()> onClick) {
    OnClick = std::move(onClick);
    _frame->SetColor(questClientData.MissionBarColor);
    _chest->SetReady(mission.Completed());

    _name->SetKey(Language::GetQuestMissionNameKey(mission.TrackId));
    _slider->SetLimits(0, static_cast<float>(mission.GoalAmount()));
    _slider->SetValue(static_cast<float>(mission.TotalAmount()));
    // The text is capped at the goal, so 130 of 100 reads as 100 and 100, while the slider is
    // handed the uncapped 130 and has the goal as its upper limit.
    _value->SetFormatKey("common.value_and_max", std::min(mission.TotalAmount(), mission.GoalAmount()),
                         mission.GoalAmount());
}

}  // namespace morvik
