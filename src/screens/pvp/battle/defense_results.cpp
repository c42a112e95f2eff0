/*
 * Sums up the raids on the player's base that he has not seen yet. The opener collects them, marks
 * them as seen and pushes the screen; the activity creates the view and hands the raids on; the
 * view builds one row per raid while adding up trophies and victories, then derives the verdict
 * and the tier change from those sums.
 */
#include "screens/pvp/battle/defense_results.h"

#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "engine/input/scroll_view.h"
#include "engine/scene/field_types.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/pvp/raids_configuration.h"
#include "rules/pvp/raids_history.h"
#include "rules/state/game_progress.h"
#include "rules/state/resource_type.h"
#include "screens/pvp/openers.h"
#include "screens/social/profile/openers.h"
#include "ui/presentation/resources/resource_count.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/push_results.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(DefenseResultsViewController) = {FIELD(_rowTemplate)};
COMPONENT_FIELDS(DefenseResultsActivity) = {};

void DefenseResultsViewController::Prepare(Activity& activity, const RaidsByIndex& raids) {
    RaidResultList::Configurations rows;
    // The second counter is victories minus defeats: two held and three lost give -1.
    int32_t total = 0, heldMoreThanLost = 0;
    bool trophiesMoved = false;
    for (const auto& raid : raids) {
        rows.push_back({std::to_string(raid.Key),
                        {raid.Value, [this](const std::string& id) { StartPlayerInfoActivity(Screens(), id); }}});
        total += raid.Value->TrophyDelta;
        trophiesMoved |= raid.Value->TrophyDelta != 0;
        heldMoreThanLost += raid.Value->Victory ? 1 : -1;
    }
    // The list is built after the loop because it is constructed from the finished rows.
    auto& scroll = Part<engine::ScrollView>("List");
    _pooledScroll = std::make_shared<RaidResultList>(rows, _rowTemplate->Root(), scroll, *scroll.Content);

    CountAt("Summary/Total").Configure(ResourceType::Trophies, total, false, total != 0, true);
    CountAt("Summary/Total")
        .SetTextColor(total > 0   ? TextColor::ResourceAvailable
                      : total < 0 ? TextColor::ResourceUnavailable
                                  : TextColor::Default);
    // Trophies decide first: +10 and -25 make -15, a loss. If no raid moved any trophies, the
    // count of raids decides, so one held and two lost is a loss too. With +20 and -20 the total
    // is zero but trophies did move, so it counts as won.
    const bool lost = total < 0 || (!trophiesMoved && heldMoreThanLost < 0);  // none do in a season's break
    // Show hands back the visibility it was given, so exactly one of the two pictures is visible.
    Show("Glum", !Show("Crowd", !lost));
    Label("Summary/Result").SetKey(lost ? "defenseresults.result.youlost" : "defenseresults.result.youwon");
    // Progress already includes these raids, so subtracting the total gives the trophies before
    // them: 300 now with a total of -15 means 315 earlier. The tier for that number is compared
    // with the present one.
    Label("Summary/TierChange")
        .SetKey(TierChangeText(Progress().RaidTier(), Rules().Raids->GetRaidTier(Progress().SeasonTrophies() - total)));

    const auto close = [&activity] { activity.Close(); };
    OnTap("Ok", close);
    Part<ActivityLayout>("Layout").SetCloseButtonAction(close);
}

// Both ways out are blocked for the first second, so a tap begun on the screen before does not
// close this one unread.
void DefenseResultsViewController::OnEnabled() {
    BehaviourExtension::ExecuteDelayedAction(*this, [this] {
        ButtonAt("Ok").DisableTemporary(ActivityLeaveDelay);
        Part<ActivityLayout>("Layout").DisableCloseButtonTemporary(ActivityLeaveDelay);
    });
}

void DefenseResultsViewController::OnFrame() {
    // Frames may come before Prepare has created the list.
    if (_pooledScroll) _pooledScroll->Update();
}

void DefenseResultsActivity::Prepare(const RaidsByIndex& defenseResults) {
    InstantiateView(_view);
    _view->Prepare(*this, defenseResults);
}

// ---- openers ----

bool ShowDefenseResultsIfNeeded(ActivityManager& screens) {
    const RaidsHistory& history = *screens.ProgressManager().CurrentProgress().RaidsHistory;
    // Collected before the marking below, which would otherwise leave nothing to show.
    const RaidsByIndex unseen = history.GetUnseenDefenseResults();
    // False tells the caller that no screen was opened.
    if (unseen.Count() == 0) return false;
    history.MarkAllResultsSeen();
    auto& screen = screens.Screen<DefenseResultsActivity>();
    PushResults(screens, screen, [&] { screen.Prepare(unseen); });
    return true;
}

}  // namespace morvik
