/*
 * Presents the outcome of an expedition from a pending rewards operation. StartHexMapResults hands
 * PushResults the screen and a callback that prepares it; Prepare creates the view and fills its
 * figures and both reward lists, and Enter then admits input and starts the reveal. Continue, the
 * back action and the view's button all leave through one method.
 */
#include "screens/hexmap/hex_map_results_activity.h"

#include "client/alliance/alliance_manager.h"
#include "client/content/localisation/language_keys.h"
#include "client/runtime/inject.h"
#include "rules/hexmap/hex_map_operations.h"
#include "rules/hexmap/hex_map_state.h"
#include "screens/events/parts/event_widgets.h"
#include "screens/hexmap/openers.h"
#include "ui/presentation/tiles/animated_rewards_list.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/push_results.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

COMPONENT_FIELDS(HexMapResultsActivity) = {INJECT(_allianceManager)};
COMPONENT_FIELDS(HexMapResultsViewController) = {FIELD(_winSound)};

void StartHexMapResults(ActivityManager& screens, const HexMapRewardsPendingOperation& operation) {
    HexMapResultsActivity& screen = screens.Screen<HexMapResultsActivity>();
    PushResults(screens, screen, [&] { screen.Prepare(operation); });
}

// The view has to be instantiated before it is filled. The map is marked only if there is one and
// it is finished, so late results leave a running expedition unmarked.
void HexMapResultsActivity::Prepare(const HexMapRewardsPendingOperation& operation) {
    InstantiateView(_view);
    _view->Prepare(*this, operation);
    // Rewards may wait for the player until the next expedition is under way.
    if (const auto& map = _allianceManager->HexMapState; map && map->Finished) map->Rewarded = true;
}

void HexMapResultsActivity::Enter() {
    Manager().AllowUserInput();
    Activity::Enter();
    _view->RevealRewards();
}

bool HexMapResultsActivity::HandleBackAction() {
    Continue();
    return true;
}

void HexMapResultsActivity::Continue() {
    ZorAudio::PlaySound("ui_collect_valuable");
    Close();
}

void HexMapResultsViewController::Prepare(HexMapResultsActivity& activity,
                                          const HexMapRewardsPendingOperation& operation) {
    Label("Difficulty").SetKey("events.difficulty.value", Language::GetHexMapDifficultyKey(operation.Difficulty));
    Label("Figures/Points/Value").SetText(std::to_string(operation.AlliancePoints));
    Label("Figures/Rank/Value").SetText(RankTextOrDash(operation.AllianceRank));
    // The share arrives in thousandths: 250 stands for a quarter of the island.
    Label("Figures/Explored/Value").SetText(Language::PerMilToPercentage(operation.IslandExploredPerMil));
    Label("Figures/Chests/Value").SetText(std::to_string(operation.TreasureChestsCollected));
    Part<AnimatedRewardsList>("ForRank/Rewards").InitRewards(operation.RankRewards);
    Part<AnimatedRewardsList>("FromChests/Rewards").InitRewards(operation.ChestRewards);
    // The count of chests decides this, not whether the list of rewards is empty.
    Show("FromChests/Nothing", operation.TreasureChestsCollected < 1);
    Show("Skip", true);
    // The handler keeps a plain reference, so the activity must live as long as the button can be
    // tapped.
    OnTap("Continue", [&activity] { activity.Continue(); });
    OnTap("Skip", [this] { FinalizeAnimations(); });
}

void HexMapResultsViewController::RevealRewards() {
    Part<CustomButton>("Continue").DisableTemporary(ActivityLeaveDelay);
    for (AnimatedRewardsList* list : Owner().GetAllInDescendants<AnimatedRewardsList>()) {
        // A list may finish after the view is gone, so the callback tests a handle before it
        // touches the view.
        list->AnimateRewards([self = engine::Handle(this)] {
            if (self) self->Show("Skip", false);
        });
    }
    ZorAudio::PlaySound(_winSound);
}

void HexMapResultsViewController::FinalizeAnimations() {
    for (AnimatedRewardsList* list : Owner().GetAllInDescendants<AnimatedRewardsList>()) list->FinalizeAnimations();
    Show("Skip", false);
}

}  // namespace morvik
