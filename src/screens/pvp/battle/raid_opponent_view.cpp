/*
 * Draws the player's team facing the opponent's, with the prizes and the buttons. Prepare ties the
 * buttons to the activity and picks texts and resources for a tournament or a raid.
 * ShowSearchingForOpponentView hides the opponent's half until OnOpponentFound has filled it. The
 * view itself remembers just the activity and whether a search is on; energy, costs and team power
 * are read anew at each refresh. The player's own rank is requested separately and filled in when
 * the answer comes.
 */
#include <algorithm>

#include "client/content/localisation/language.h"
#include "client/events/leaderboard_manager.h"
#include "client/runtime/engine_tools.h"
#include "engine/scene/field_types.h"
#include "net/messages/leaderboard_messages.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/opponent_data.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/item_type.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/teams/team_definition.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/pvp/raid_season_state.h"
#include "rules/state/costs.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation_result.h"
#include "rules/state/resource_type.h"
#include "screens/pvp/battle/raid_opponent.h"
#include "screens/pvp/parts/player_panels.h"
#include "ui/presentation/resources/resource_count.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(RaidOpponentViewController) = {};

void RaidOpponentViewController::Prepare(RaidOpponentActivity& activity) {
    // Stored before anything else, since RefreshOwnTeam at the end and the later refreshes reach
    // the mode and the team through it.
    _activity = activity;
    const bool tournament = activity.IsPvpEvent();
    auto& layout = Part<ActivityLayout>("Layout");
    layout.SetTitleKey(tournament             ? "raids.tab.tournament"
                       : activity.IsOutpost() ? "outpost.title"
                                              : "raids.opponent.title");
    layout.SetFirstLeftResourceBar(tournament ? ResourceType::PvpEventEnergy : ResourceType::PvpEnergy);
    layout.SetFirstRightResourceBar(tournament ? ResourceType::Gold : ResourceType::Food);
    layout.SetCloseButtonAction([&activity] { activity.Close(); });
    OnTap("Buttons/Battle", [&activity] { activity.Continue(); });
    ButtonAt("Buttons/Battle").SetCostly();
    OnTap("Buttons/Reroll", [&activity] { activity.RerollOpponent(); });
    OnTap("Own/Edit", [&activity] { activity.EditTeam(-1); });

    Part<PlayerProfileInfo>("Own/Player").ShowOwnPlayer();
    // Rank 0 stands for a rank not yet known; RequestOwnRank replaces it.
    Label("Own/Rank").SetKey(RankText(tournament ? "raids.tournament.rank.current" : "raids.rank", 0));
    Label("Versus/Own/Caption").SetKey(tournament ? "raids.tournament.team.attack" : "raids.attackteam");
    Label("Versus/Theirs/Caption").SetKey(tournament ? "raids.tournament.team.defense" : "raids.defenseteam");
    Label("Theirs/Loot/Caption").SetKey(tournament ? "raids.tournament.available_bounty" : "raids.available_loot");
    // Puts the caption first, or last where the language runs right to left: with 5 children it
    // gets index 4 instead of 0.
    Part("Theirs/Loot/Caption").SetSiblingIndex(Language::RightToLeft() ? Part("Theirs/Loot").ChildCount() - 1 : 0);
    Show("Own/TeamName", !tournament);
    if (Show("Own/Defeats", tournament)) {
        ShowDefeats("Own/Defeats");
        // The tournament score is not known yet, so the text stays empty until the ranking
        // arrives. Raid trophies are at hand and shown at once, a negative number as 0.
        CountAt("Own/Trophies").Configure(ResourceType::PvpEventBounty, TextKey());
    } else {
        CountAt("Own/Trophies")
            .Configure(ResourceType::Trophies, std::max(0, Progress().SeasonTrophies()), false, false, true, true);
    }
    RefreshOwnTeam();
}

void RaidOpponentViewController::OnEnabled() {
    // RequestOwnRank uses _activity, so Prepare must have run by the time the delayed action
    // fires.
    BehaviourExtension::ExecuteDelayedAction(*this, [this] { RequestOwnRank(); });
}

// Without an answer the dashes stay.
void RaidOpponentViewController::RequestOwnRank() {
    const auto ignore = [](const std::string&) {};
    if (!_activity->IsPvpEvent()) {
        return Leaderboards().RequestGlobalPlayersLeaderboard(
            [this](const LeaderboardResponse& board) {
                // The mode is asked again because the screen may have been prepared for a
                // tournament since the request. Without this a raid rank would overwrite the
                // tournament's. The other callback guards the opposite case.
                if (!_activity->IsPvpEvent()) Label("Own/Rank").SetKey(RankText("raids.rank", board.MyRankingPosition));
            },
            ignore);
    }
    Leaderboards().RequestPvpEventPersonalRanking(
        [this](const PvpEventRankingResponse& own) {
            if (!_activity->IsPvpEvent()) return;
            ShowTournamentScore("Own/Trophies", own.Ranking.Score);
            Label("Own/Rank").SetKey(RankText("raids.tournament.rank.current", own.Ranking.Rank));
        },
        ignore);
}

void RaidOpponentViewController::ShowSearchingForOpponentView(bool show) {
    // Set ahead of the RefreshResources call below, which reads it to keep the refill hint hidden
    // during a search.
    _searching = show;
    Show("Searching", show);
    Show("Theirs", !show);
    Show("Versus/Theirs/Power", !show);
    Show("Buttons/Reroll", !show && _activity->OffersReroll());
    Show("Buttons/Battle", !show);
    ButtonAt("Own/Edit").SetInteractable(!show);
    // The screen cannot be closed by its button while a search runs. A found opponent unlocks it
    // through this line, a failed search through AllowClosing.
    Part<ActivityLayout>("Layout").ToggleCloseButton(!show);
    RefreshResources();
}

void RaidOpponentViewController::AllowClosing() { Part<ActivityLayout>("Layout").ToggleCloseButton(true); }

void RaidOpponentViewController::SetPreparingForBattle(bool preparing) {
    Show("Buttons/Battle/Loading", preparing);
    Show("Blocker", preparing);
    ButtonAt("Buttons/Reroll").SetInteractable(!preparing);
    // The contents make way for the loading sign. Switching it off does not bring them back, so
    // RefreshResources has to follow.
    if (preparing) ButtonAt("Buttons/Battle").SetContents({});
}

void RaidOpponentViewController::RefreshResources() {
    const auto colorOf = [](bool available) {
        return available ? TextColor::ResourceAvailable : TextColor::ResourceUnavailable;
    };
    const bool tournament = _activity->IsPvpEvent();
    const bool canBattle = tournament ? Progress().PvpEvents->CanBattle() : Progress().PvpEnergy.GetCurrentAmount() > 0;
    const auto energy =
        CommonIcons::GetResourceIcon(tournament ? ResourceType::PvpEventEnergy : ResourceType::PvpEnergy);
    GenericButton& battle = ButtonAt("Buttons/Battle");
    // Skipped during the warm-up, or a change of energy would write the text back beneath the
    // loading sign.
    if (!PreparingForBattle()) battle.SetContents({"raids.attack", energy, colorOf(canBattle), L(1)});
    battle.SetActive(canBattle);
    battle.SetGlowEnabled(canBattle);
    // The hint needs all of these at once: no search, no tournament, no energy left and a refill
    // in the inventory.
    Show("RefillHint",
         !_searching && !tournament && !canBattle && Progress().Inventory->GetRefill(RefillType::PvpEnergy));

    // In the other modes the reroll button is hidden, so its price need not be worked out.
    if (!_activity->OffersReroll()) return;
    const SimpleCost& cost = Progress().Battling->GetRerollCost();
    // Any refusal, not just a lack of food, gives the price the unavailable colour.
    const bool affordable = Progress().Battling->CanReroll() == OperationResult::Ok;
    ButtonAt("Buttons/Reroll")
        .SetContents(
            {"raids.reroll", CommonIcons::GetResourceIcon(cost.Resource), colorOf(affordable), L(cost.Amount)});
}

void RaidOpponentViewController::RefreshOwnTeam() {
    const TeamDefinition team = _activity->AttackTeam();
    // A tapped member opens the editor at its index, while the edit button passes -1.
    Part<TeamStrip>("Own/Team").ShowOwnTeam(team, [this](int32_t index) { _activity->EditTeam(index); });
    ShowTeamPower("Versus/Own/Power", Progress().Heroes->GetTeamPower(team));
    Label("Own/TeamName").SetKey(MainTeamName(_activity->SelectedTeamIndex));
}

void RaidOpponentViewController::OnOpponentFound(const OpponentData& opponent) {
    const bool tournament = _activity->IsPvpEvent();
    Part<PlayerProfileInfo>("Theirs/Player").Show(opponent, "");
    Part<TeamStrip>("Theirs/Team").ShowOtherTeam(opponent.Team);
    ShowTeamPower("Versus/Theirs/Power", Progress().Heroes->GetTeamPower(opponent.Team));
    Label("Theirs/Rank")
        .SetKey(RankText(tournament ? "raids.tournament.rank.current" : "raids.rank", opponent.RankingPosition));
    if (tournament) {
        ShowTournamentScore("Theirs/Trophies", opponent.PvpEventPublicScore);
    } else {
        CountAt("Theirs/Trophies").Configure(ResourceType::Trophies, opponent.Trophies, false, false, true, true);
    }
    // An outpost's guard is nobody: he has no page and no standing.
    for (const char* ofPlayers : {"Theirs/Info", "Theirs/Trophies", "Theirs/Rank"})
        Show(ofPlayers, !_activity->IsOutpost());
    // The id is copied into the handler because the opponent is only borrowed for this call.
    OnTap("Theirs/Info", [this, id = opponent.Id] { _activity->ShowEnemyTeamInfo(id); });

    ShowLoot(opponent);
    ShowTrophiesAtStake(opponent);
    // Comes after everything is filled in, so the opponent's half does not appear with the
    // previous opponent's data. It also brings back the buttons.
    ShowSearchingForOpponentView(false);
    ActivityManager::LetPlayerLook();
    ZorAudio::PlaySound("ui_item_appear");
}

void RaidOpponentViewController::ShowLoot(const OpponentData& opponent) {
    const auto show = [this](const char* path, ResourceType resource, int32_t amount) {
        // An amount of zero hides the row, which is how the calls below leave out what does not
        // apply.
        if (!Show(path, amount != 0)) return;
        CountAt(path).Configure(resource, TextKey::Literal(Language::ShortenedNumber(amount)));
        ExplainResource(path, resource);
    };
    show("Theirs/Loot/Food", ResourceType::Food, opponent.FoodLoot);
    show("Theirs/Loot/Iron", ResourceType::Iron, opponent.IronLoot);
    // A negative number of recruits is raised to 0 and so hides the row.
    show("Theirs/Loot/Recruits", ResourceType::Recruits, std::max(0, opponent.RecruitsOnWin));
    // A bounty of 50 and 100 base points show 150. The results screen scales both parts by the
    // heroes killed, so its bonus and bounty reach these full values only when the whole team is
    // beaten.
    const int32_t points = opponent.PvpEventBounty + Rules().PvpEvents->PvpEventScoring.BaseWinPoints;
    show("Theirs/Loot/Bounty", ResourceType::PvpEventBounty, _activity->IsPvpEvent() ? points : 0);
}

void RaidOpponentViewController::ShowTrophiesAtStake(const OpponentData& opponent) {
    if (Show("Theirs/Loot/SeasonOver", opponent.IsAttackerDuringCooldown)) ExplainSeasonOver("Theirs/Loot/SeasonOver");
    // A change on either outcome is enough, provided the season has trophies at stake. The
    // cooldown note and tournaments both rule the row out.
    const bool atStake = (opponent.TrophiesOnWin != 0 || opponent.TrophiesOnDefeat != 0) &&
                         Progress().RaidSeasonState->TrophiesAreAtStake();
    if (!Show("Theirs/Loot/Stake", atStake && !opponent.IsAttackerDuringCooldown && !_activity->IsPvpEvent())) return;
    // The loss is capped by what the player has: with -30 on defeat and 12 season trophies,
    // min(30, 12) shows -12.
    const int32_t loss = std::min(std::abs(opponent.TrophiesOnDefeat), Progress().SeasonTrophies());
    CountAt("Theirs/Loot/Stake")
        .Configure(ResourceType::Trophies,
                   TextKey::Format("common.value_and_max",
                                   L("[##ResourceAvailable]+" + std::to_string(opponent.TrophiesOnWin) + "[#]"),
                                   L("[##ResourceUnavailable]-" + std::to_string(loss) + "[#]")));
    Explain("Theirs/Loot/Stake", "resources.name.trophiesraid", "resources.description.trophiesraid");
}

}  // namespace morvik
