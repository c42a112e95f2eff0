/*
 * Shows how a war ended: the result, the score, the top player of each side and the loot. The
 * opener hands the activity to PushResults with a step that fills the view from the operation, and
 * Enter then starts the reward animation and the sound. The Continue button and the back action
 * both lead to the activity's Continue, which plays a sound and closes the screen.
 */
#include "screens/social/war/war_results.h"

#include <algorithm>

#include "client/content/localisation/language_keys.h"
#include "engine/drawing/image.h"
#include "engine/drawing/texture.h"
#include "engine/scene/field_types.h"
#include "rules/common/formatting_tags.h"
#include "rules/social/alliance/alliance_operations.h"
#include "screens/social/profile/profile_avatar.h"
#include "screens/social/war/openers.h"
#include "screens/social/war/war_widgets.h"
#include "ui/presentation/tiles/animated_rewards_list.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/push_results.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

COMPONENT_FIELDS(AllianceWarResultsViewController) = {FIELD(_winSound), FIELD(_victoryRibbon), FIELD(_plainRibbon)};
COMPONENT_FIELDS(AllianceWarResultsActivity) = {};

void StartAllianceWarResults(ActivityManager& screens, const AllianceWarResultPendingOperation& operation) {
    AllianceWarResultsActivity& screen = screens.Screen<AllianceWarResultsActivity>();
    // The operation is captured by reference, so it has to stay alive until the lambda has run.
    PushResults(screens, screen, [&] { screen.Prepare(operation); });
}

void AllianceWarResultsActivity::Prepare(const AllianceWarResultPendingOperation& operation) {
    InstantiateView(_view);
    _view->Prepare(operation, [this] { Continue(); });
}

void AllianceWarResultsActivity::Enter() {
    Manager().AllowUserInput();
    Activity::Enter();
    _view->Enter();
}

bool AllianceWarResultsActivity::HandleBackAction() {
    Continue();
    // Back does the same as the Continue button, and true reports it as handled.
    return true;
}

void AllianceWarResultsActivity::Continue() {
    ZorAudio::PlaySound("ui_collect_valuable");
    Close();
}

void AllianceWarResultsViewController::Prepare(const AllianceWarResultPendingOperation& result,
                                               std::function<void()> onContinue) {
    // A win by default is dressed as a full win. The texts below still use the exact result, so
    // the two can be worded differently.
    const bool won = result.WarResult == WarResultType::Win || result.WarResult == WarResultType::WinByDefault;
    Label("Result/Text").SetKey(Language::GetAllianceWarResultKey(result.WarResult));
    Picture("Result").SetSprite(won ? _victoryRibbon : _plainRibbon);
    Label("Loot/Tier").SetKey(Language::GetAllianceWarLootTierKey(result.WarResult));
    // The parts form opposite pairs: a win shows WinnerGlow and Party, and any other result shows
    // Crest and Glum.
    Show("Crest", !Show("WinnerGlow", won));
    Show("Glum", !Show("Party", won));

    auto& score = Part<AllianceWarScoreSlider>("Score/Slider");
    score.InitAlliance(true, result.AllyAlliance);
    score.InitAlliance(false, result.EnemyAlliance);
    // Negative totals are raised to 0 before they are drawn, so -5 against 20 appears as 0 against
    // 20.
    score.UpdateScore(std::max(0, result.AllyAlliancePoints), std::max(0, result.EnemyAlliancePoints));
    ShowTopPlayer("TopAlly/", result.TopAllyData, result.TopAllyAlliancePointsStolen);
    ShowTopPlayer("TopEnemy/", result.TopEnemyData, result.TopEnemyAlliancePointsStolen);
    // Points without anybody to name are those of members who have left.
    const auto nobody = [](int32_t points) {
        return points > 0 ? "alliance.exmember" : "alliance.war.result.no_top_player";
    };
    // Both texts are set even if a top player was found; ShowTopPlayer has then hidden the label.
    Label("TopAlly/NotFound").SetKey(nobody(result.AllyAlliancePoints));
    Label("TopEnemy/NotFound").SetKey(nobody(result.EnemyAlliancePoints));

    Part<AnimatedRewardsList>("Loot/Rewards").InitRewards(result.Rewards);
    Show("Skip", true);
    OnTap("Skip", [this] {
        Part<AnimatedRewardsList>("Loot/Rewards").FinalizeAnimations();
        Show("Skip", false);
    });
    OnTap("Continue", std::move(onContinue));
}

void AllianceWarResultsViewController::ShowTopPlayer(const std::string& side, const std::optional<PlayerData>& player,
                                                     int32_t points) {
    // The inner call runs first, and its outcome decides whether NotFound appears, so one of the
    // two parts is visible. Without a player the method leaves here, which keeps the dereferences
    // below valid.
    if (Show(side + "NotFound", !Show(side + "Found", player.has_value()))) return;
    Label(side + "Found/Name").SetText(DisableMarkup(player->Name));
    Label(side + "Found/Level/Text").SetText(std::to_string(player->XpLevel));
    Label(side + "Found/Points/Text").SetText(std::to_string(points));
    Part<ProfileAvatar>(side + "Found/Avatar").Configure(*player);
}

void AllianceWarResultsViewController::Enter() {
    // Continue is disabled at first, so a tap carried over from the previous screen does not close
    // this one at once.
    Part<CustomButton>("Continue").DisableTemporary(1);
    // The animation may end after the view is gone, so the callback holds a handle and tests it
    // before use.
    Part<AnimatedRewardsList>("Loot/Rewards").AnimateRewards([self = engine::Handle(*this)] {
        if (self) self->Show("Skip", false);
    });
    ZorAudio::PlaySound(_winSound);
}

}  // namespace morvik
