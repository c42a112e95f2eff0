/*
 * Fills the two screens that follow a finished PvP battle. Both build on the duel panel: ShowSides
 * puts it into an undecided state, and ShowWinner then lights up one side. For raids these steps
 * lie apart in time: Prepare shows the sides and stores the resources held before the battle, and
 * OnResultsReceived later opens the outcome block with loot, trophies and rematch. The tournament
 * view does both at once in ShowResult and scales its points by the share of opposing heroes
 * killed.
 */
#include <algorithm>

#include "client/content/localisation/language.h"
#include "client/progress/resource_values.h"
#include "client/runtime/engine_tools.h"
#include "engine/drawing/image.h"
#include "engine/drawing/texture.h"
#include "engine/scene/field_types.h"
#include "engine/scene/handle.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/opponent_data.h"
#include "rules/battle/modes/pvp_battle.h"
#include "rules/common/entity.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/pvp/raids_history.h"
#include "rules/state/game_progress.h"
#include "rules/state/resource_type.h"
#include "screens/battle/results/resource_gauge.h"
#include "screens/pvp/battle/pvp_battle_results.h"
#include "screens/pvp/parts/player_panels.h"
#include "ui/presentation/entities/reward_lists.h"
#include "ui/presentation/rewards/item_count_ui.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(DuelView) = {};
COMPONENT_FIELDS(PvpBattleResultsViewController) = {FIELD(_counterSound)};
COMPONENT_FIELDS(PvpEventBattleResultsViewController) = {};

namespace {

// Victory is tested first, so having fled matters only after a loss. A loss with hero health left
// counts as time running out, and one without as a plain defeat.
const char* SubtitleKeyOf(const PvpBattleResult& result, bool fledFromBattle) {
    if (result.IsVictory) return "battleresults.victory.subtitle";
    if (fledFromBattle) return "battleresults.defeat.fled";
    return result.RemainingHeroHealth > 0 ? "battle.endscreen.timesup" : "battleresults.defeat.subtitle";
}

}  // namespace

// ---- the two sides ----

void DuelView::ShowSides(const OpponentData& opponent) {
    Part<PlayerProfileInfo>("Own").ShowOwnPlayer();
    Part<PlayerProfileInfo>("Theirs").Show(opponent, "");
    // ShowWinner switches marks on but never off. All six are hidden here first, or a view used
    // again could show the winner of the battle before as well.
    for (const char* undecided : {"Own/Winner", "Own/Glow", "Theirs/Winner", "Theirs/Glow", "Victory", "Defeat"})
        Show(undecided, false);
    Show("Submitting", true);
    Label("Subtitle").SetText("");
}

void DuelView::ShowWinner(const PvpBattleResult& result, bool fledFromBattle) {
    const std::string winner = result.IsVictory ? "Own" : "Theirs";
    Show(winner + "/Winner", true);
    Show(winner + "/Glow", true);
    Show(result.IsVictory ? "Victory" : "Defeat", true);
    Show("Submitting", false);
    Label("Subtitle").SetKey(SubtitleKeyOf(result, fledFromBattle));
}

// ---- raids ----

void PvpBattleResultsViewController::Prepare(PvpBattleResultsActivity& activity, const OpponentData& opponent,
                                             const ResourceValues& previousResourceValues) {
    // Kept for ShowLoot, which runs when the results are in and then reads the amounts after the
    // battle from the progress.
    _previousResourceValues = previousResourceValues;
    ShowSides(opponent);
    Show("Outcome", false);
    // Both handlers hold the activity by reference, so it has to live as long as they can be
    // tapped.
    OnTap("Outcome/Buttons/Continue", [&activity] { activity.Continue(); });
    OnTap("Outcome/Buttons/Rematch", [&activity] { activity.RematchPvp(); });
}

void PvpBattleResultsViewController::ConfigureRaidTierChange(const std::string& currentTierId,
                                                             const std::string& previousTierId) {
    // Equal tier ids hide the whole block, and the text and logo are left as they were.
    if (!Show("Outcome/TierChange", currentTierId != previousTierId)) return;
    Label("Outcome/TierChange/Text").SetKey(TierChangeText(currentTierId, previousTierId));
    Picture("Outcome/TierChange/Logo").SetSprite(CommonIcons::GetRaidTierIcon(currentTierId));
}

void PvpBattleResultsViewController::OnResultsReceived(const PvpBattleResult& battleResult, bool fledFromBattle) {
    Show("Outcome", true);
    ShowWinner(battleResult, fledFromBattle);
    ShowLoot(battleResult);
    ShowTrophies(battleResult);
    ShowRematch(battleResult);
}

void PvpBattleResultsViewController::ShowLoot(const PvpBattleResult& result) {
    struct Loot {
        const char* Path;
        ResourceType Resource;
        EntityType Entity;
        int32_t Before;
        float Delay;
    };
    const Loot all[] = {
        {"Outcome/Spoils/Row/Food", ResourceType::Food, EntityType::Food, _previousResourceValues.Food, 0},
        {"Outcome/Spoils/Row/Iron", ResourceType::Iron, EntityType::Iron, _previousResourceValues.Iron, 0.4f},
        {"Outcome/Spoils/Row/Recruits", ResourceType::Recruits, EntityType::Recruits, _previousResourceValues.Recruits,
         0.6f}};
    for (const Loot& loot : all) {
        const int32_t amount = CommonUtils::GetTotalEntityAmount(loot.Entity, result.Rewards);
        // Food and iron keep their rows even when nothing was won; recruits get one only for a
        // positive amount.
        if (!Show(loot.Path, amount > 0 || loot.Resource != ResourceType::Recruits)) continue;
        const int32_t capacity = Progress().Base->GetStorageCapacity(loot.Resource);
        // Both levels use the present storage capacity, so the gauge counts up on one unchanging
        // scale.
        const ResourceGauge::Level before{loot.Before, capacity},
            after{Progress().GetResourceAmount(loot.Resource), capacity};
        auto& gauge = Part<ResourceGauge>(loot.Path);
        gauge.Item().InitResource(loot.Resource, 0);
        // After a win the gauge starts at the old level and the task below moves it to the new
        // one. A loss has no count-up, so the present level is shown at once.
        gauge.ShowLevel(result.IsVictory ? before : after);
        ExplainResource(std::string(loot.Path) + "/Item", loot.Resource);
        // The tag lets Leave stop the counting when the screen goes. The delays of 0, 0.4 and 0.6
        // stagger the rows.
        if (result.IsVictory)
            BehaviourExtension::StartTask(*this, gauge.CountUp(loot.Delay, amount, _counterSound, before, after),
                                          {_animationTag});
    }
}

void PvpBattleResultsViewController::ShowTrophies(const PvpBattleResult& result) {
    constexpr const char *Trophies = "Outcome/Spoils/Row/Trophies", *SeasonOver = "Outcome/Spoils/Row/SeasonOver";
    if (Show(SeasonOver, result.IsDuringCooldown)) ExplainSeasonOver(SeasonOver);
    // The season-over note and the trophies exclude each other. Outside the cooldown a change of
    // zero shows neither.
    if (!Show(Trophies, !result.IsDuringCooldown && result.SeasonTrophies != 0)) return;
    Part<ItemCountUi>(Trophies).InitResourcePvp(ResourceType::Trophies, result.SeasonTrophies, !result.IsVictory);
    ExplainResource(Trophies, ResourceType::Trophies);
}

void PvpBattleResultsViewController::ShowRematch(const PvpBattleResult& result) {
    const BattleConfiguration& battle = *Rules().Battle;
    const bool allowed = !result.IsVictory && !result.IsOutpost() && battle.PvpRetryEnabled;
    Show("Outcome/Retries", allowed);
    if (!Show("Outcome/Buttons/Rematch", allowed)) return;

    // A revenge has its own tries, but no rematch is granted beyond those of any raid.
    const RaidsHistory& history = *Progress().RaidsHistory;
    // With PvpMaxRetries at 3 and one retry counted, 2 are left, shown against a maximum of 3 - 1
    // = 2. With four counted the result is -1, which the label shows as 0 while the button is
    // locked.
    int32_t left = battle.PvpMaxRetries - history.GetOpponentRetryCount(result.OpponentData.Id);
    // Without a raid to revenge the pointer is null and the general limit stands alone; otherwise
    // the smaller number counts.
    if (const RaidResult* wrong = history.FindRaidToRevenge(result.OpponentData.Id))
        left = std::min(left, wrong->RetriesLeft);
    Label("Outcome/Retries")
        .SetFormatKey("battleresults.defeat.retriesavailable", std::max(0, left), battle.PvpMaxRetries - 1);
    Label("Outcome/Retries").SetColor(left < 1 ? TextColor::ResourceUnavailable : TextColor::ResourceAvailable);
    ButtonAt("Outcome/Buttons/Rematch").SetInteractable(left > 0);
}

// ---- tournaments ----

void PvpEventBattleResultsViewController::ShowResult(const PvpBattleResult& battleResult, bool fledFromBattle,
                                                     std::function<void()> onContinue) {
    const OpponentData& opponent = battleResult.OpponentData;
    const bool won = battleResult.IsVictory;
    ShowSides(opponent);
    ShowWinner(battleResult, fledFromBattle);
    Label("Subtitle")
        .SetColor(won              ? TextColor::ResourceAvailable
                  : fledFromBattle ? TextColor::Default
                                   : TextColor::ResourceUnavailable);

    const PvpEventScoringConfig& scoring = Rules().PvpEvents->PvpEventScoring;
    const auto heroes = static_cast<int32_t>(opponent.Team.HeroDefinitions.size());
    // Whole-number share in thousandths: 2 of 3 heroes killed give 2 * 1000 / 3 = 666. An empty
    // team yields 0 instead of a division by zero.
    const int32_t killedPerMil = heroes == 0 ? 0 : battleResult.EnemiesKilledCount() * 1000 / heroes;
    Label("Points/Bonus/Caption")
        .SetKey(won ? "raids.tournament.results.win_bonus" : "raids.tournament.results.loss_bonus");
    // Multiplying before dividing keeps the fraction: 100 base points at 666 give 66600 / 1000 =
    // 66, rounded down.
    Label("Points/Bonus/Value")
        .SetText(std::to_string((won ? scoring.BaseWinPoints : scoring.BaseLossPoints) * killedPerMil / 1000));
    Label("Points/Bounty/Value").SetText(std::to_string(opponent.PvpEventBounty * killedPerMil / 1000));
    // The total comes from the scoring rules and is not added up from the two values above.
    Label("Points/Total/Value")
        .SetText(Language::FormattedBigNumber(scoring.CalculatePublicScoreDelta(opponent, battleResult)));
    ShowDefeats("Defeats");
    OnTap("Continue", std::move(onContinue));
}

}  // namespace morvik
