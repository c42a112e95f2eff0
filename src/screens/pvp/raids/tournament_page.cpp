/*
 * Keeps the tournament tab in step with the local tournament state and with standings fetched from
 * the server. OnTick compares the current phase with the one last shown: if they match it updates
 * the timer, otherwise it rebuilds the page and then asks for the player's ranking and the top
 * players. Placeholders stand in until OnPersonalScore and the board callback replace them.
 * Prepare must run first, because it sets the activity and the tab indicator that other methods
 * use.
 */
#include "screens/pvp/raids/tournament_page.h"

#include "client/content/localisation/descriptions/composite_texts.h"
#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/events/leaderboard_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/session/server_connector.h"
#include "engine/assets/assets.h"
#include "engine/drawing/image.h"
#include "engine/drawing/palette.h"
#include "engine/drawing/texture.h"
#include "engine/scene/field_types.h"
#include "net/messages/leaderboard_messages.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/configuration/team_requirements.h"
#include "rules/common/formatting_tags.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/leaderboard_player_data.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/teams/team_definition.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/pvp/raids_history.h"
#include "rules/state/game_progress.h"
#include "rules/state/resource_type.h"
#include "screens/events/openers.h"
#include "screens/pvp/openers.h"
#include "screens/pvp/parts/player_panels.h"
#include "screens/pvp/raids/raids_activity.h"
#include "screens/social/profile/openers.h"
#include "screens/teams/widgets/team_requirements_panel.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/stack_types.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/button_info.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

DATA_FILE_FIELDS(RaidTournamentClientConfiguration) = {FIELD(TitleColor), FIELD(GradientTopColor),
                                                       FIELD(BannerRimColor)};
COMPONENT_FIELDS(PvpEventLeaderboardPreviewList) = {};
COMPONENT_FIELDS(TournamentPage) = {};

namespace {

constexpr float ScoreLayoutBattlePhaseY = -1055, ScoreLayoutFinishedPhaseY = -1171;

// The rarity text is chosen by a number and the element text by an id: 4 and no_red give
// raids.tournament.limitation.rarity4 and team_element_requirements.no_red, which
// PvpEventRulesDialog lists too.
TextKey LimitationsText(const TeamRarityRequirements& rarities, const std::string& elementsId) {
    return TextKey::Paragraphs(
        {TextKey::Lines({"raids.tournament.limitation.rarities",
                         "raids.tournament.limitation.rarity" + std::to_string(rarities.MaxHeroRarity)}),
         TextKey::Lines({"raids.tournament.limitation.elements", "team_element_requirements." + elementsId})});
}

}  // namespace

// Fills the rows that are already there instead of making new ones, so players beyond the last row
// are dropped and rows beyond the last player are hidden.
void PvpEventLeaderboardPreviewList::UpdateList(const std::vector<EventLeaderboardPlayerData>& players) {
    size_t index = 0;
    for (engine::Object* row : Part("Rows").Children()) {
        row->SetActive(index < players.size());
        if (index >= players.size()) continue;
        // The index moves on here, so in the caption it is already the place counted from 1: the
        // first player gets "1. ".
        const EventLeaderboardPlayerData& player = players[index++];
        row->Find("Caption")->Get<StyledText>()->SetText(std::to_string(index) + ". " + DisableMarkup(player.Name));
        row->Find("Value")->Get<StyledText>()->SetText(std::to_string(player.Score));
    }
    Show("Loading", false);
}

void TournamentPage::Prepare(RaidsActivity& activity, engine::Object& tabIndicator) {
    _activity = activity;
    _tabIndicator = tabIndicator;
    // A board kept from before would pass for a fresh answer in ShowLeaderboardPreview, so it is
    // dropped.
    _leaderboards.reset();
    const auto showTopPlayers = [this] {
        StartLeaderboardActivity(Screens(), TabType::TopPlayers, TabType::TopPlayersTournament);
    };
    OnTap("Leaderboard", showTopPlayers);
    OnTap("Preview", showTopPlayers);
    OnTap("Banner/Rules", [this] { ShowRaidTournamentRules(Screens()); });
    // These handlers hold a plain reference to the activity, which must therefore outlive them.
    OnTap("Register", [&activity] { activity.RegisterToRaidTournament(); });
    OnTap("Find", [&activity] { activity.FindPvpEventOpponent(); });
    OnTap("Continue", [&activity] { activity.ContinueRaidTournament(); });
    OnTap("Defense/Edit", [&activity] { activity.EditTeamTournament(-1); });
    OnTap("Battles/Info", [this] {
        StartPlayerInfoPvpEventActivity(Screens(), Screens().Connector().PlayerId(),
                                        Progress().PvpEvents->ActiveEventStartTime(), true);
    });
    ShowRewardsFor(0, false);
    UpdateTabIndicator();
}

TournamentPage::Phase TournamentPage::CurrentPhase() {
    // A change in one of these four values makes OnTick rebuild the page. Lives and attacks are
    // not among them, so a change in those alone does not.
    const PvpEventState& tournament = *Progress().PvpEvents;
    return {tournament.ActiveEventStartTime(), tournament.IsBattlePhase(), tournament.BattleDay(),
            tournament.IsRegisteredForCurrentEvent()};
}

void TournamentPage::OnTick() {
    // The order of the tests matters: the tournament state may be read only once there is valid
    // progress.
    if (!Screens().ProgressManager().HasValidGameProgress() || !Progress().PvpEvents->IsEnabled()) return;
    // Done before the phase is compared, because the indicator also depends on CanBattle, which is
    // not part of the phase.
    UpdateTabIndicator();
    if (CurrentPhase() == _shownPhase) return UpdateTimer();
    // Refresh goes first: it stores the new phase and drops the cached ranking, so the request
    // after it does not get the old numbers.
    Refresh();
    RequestStandings();
}

// ---- what the state tells ----

void TournamentPage::Refresh() {
    const PvpEventState& tournament = *Progress().PvpEvents;
    const bool registered = tournament.IsRegisteredForCurrentEvent(), finished = tournament.IsFinished();
    const bool registration = tournament.IsRegistrationPhase(), battle = tournament.IsBattlePhase();
    // Stores the present phase and compares the previous one with it. Without the store, OnTick
    // would see a change at every tick and keep asking the server. A Refresh within the same phase
    // leaves the cached ranking alone.
    if (std::exchange(_shownPhase, CurrentPhase()) != CurrentPhase())
        Leaderboards().InvalidatePersonalPvpEventRankingCache();

    // Both notes lie inside "Outside", which ShowLeaderboardPreview shows or hides as a whole.
    Show("Outside/JoinNow", registration);
    Show("Outside/BattlesOn", battle);
    Show("Missed", !registered && !registration);
    Show("Defense", registered && registration);
    if (Show("Battles", registered && battle)) ShowDefeats("Battles/Defeats");
    Show("Score", registered && !registration);
    Part("Score").Transform().SetAnchoredPosition({0, battle ? ScoreLayoutBattlePhaseY : ScoreLayoutFinishedPhaseY});
    Picture("Score/Ground").SetColor(engine::Palette::Get(finished ? "stone-dark" : "blue"));

    ShowRule();
    if (registered && !finished) ShowDefenseTeam();
    ShowButtons();
    ShowLeaderboardPreview();
    UpdateTimer();
}

void TournamentPage::ShowRule() {
    const PvpEventState& tournament = *Progress().PvpEvents;
    const std::string rule = tournament.ActiveEventSpecialRuleId();
    const TextKey name = Language::GetPvpEventNameKey(rule);
    std::vector<TextKey> details{Language::GetPvpEventSpecialRule(Progress().Config, rule)};
    auto& title = Part<FreetypeText>("Banner/Title");
    title.SetKey(name);
    Label("Banner/Rule").SetKey(details.front());
    // An empty rule id has looks of its own, under no_special_rule. If nothing is loaded, the
    // title and the rim keep the colours they had.
    if (const auto looks = engine::Assets::Load<RaidTournamentClientConfiguration>(
            "Configuration/RaidTournamentsData/" + (rule.empty() ? "no_special_rule" : rule))) {
        title.SetColor(looks->TitleColor);
        title.SetGradientTopColor(looks->GradientTopColor);
        Picture("Banner/Rim").SetColor(looks->BannerRimColor);
    }

    const std::string raritiesId = tournament.RarityRequirementsId(), elementsId = tournament.ElementRequirementsId();
    // Both ids must be set, because the lookups below are dereferenced at once. If either is
    // empty, the panel is hidden and the tooltip goes without the paragraph on limits.
    if (Show("Requirements", !raritiesId.empty() && !elementsId.empty())) {
        const TeamRarityRequirements& rarities = *GLH::Resolve(raritiesId, Rules().Battle->TeamRarityRequirements);
        Part<TeamRequirements>("Requirements")
            .InitRequirementsForRaidTournament(rarities,
                                               *GLH::Resolve(elementsId, Rules().Battle->TeamElementRequirements));
        details.push_back(LimitationsText(rarities, elementsId));
    }
    const TextKey heading = TextKey::Lines({"raids.tournament.limitation.special_rule", TextKey::Highlight(name)});
    Explain("Banner/Tooltip", "raids.tournament.special_rule.title",
            TextKey::Format(Language::Colon, heading, TextKey::Paragraphs(details)));
}

void TournamentPage::ShowDefenseTeam() {
    const PvpEventState& tournament = *Progress().PvpEvents;
    const TeamDefinition team = Progress().Heroes->GetPvpEventDefenseTeam(tournament.RarityRequirementsId(),
                                                                          tournament.ElementRequirementsId());
    Label("Defense/Power").SetKey("raids.teampower", Progress().Heroes->GetTeamPower(team));
    // Both strips are filled, whichever is on show: "Defense" belongs to the registration and
    // "Battles" to the battle days.
    for (const char* strip : {"Defense/Team", "Battles/Team"}) {
        Part<TeamStrip>(strip).ShowOwnTeam(team, [this](int32_t index) { _activity->EditTeamTournament(index); });
    }
}

void TournamentPage::ShowButtons() {
    const PvpEventState& tournament = *Progress().PvpEvents;
    const PvpEventsConfiguration& rules = *Rules().PvpEvents;
    // A registered player takes part until the finish. Register needs this flag false and Find
    // needs it true, so the two are not shown together.
    const bool registered = tournament.IsRegisteredForCurrentEvent(),
               takesPart = registered && !tournament.IsFinished();
    const auto gems = CommonIcons::GetResourceIcon(ResourceType::Gold);

    Show("Register", !takesPart);
    GenericButton& join = ButtonAt("Register");
    join.SetInteractable(!registered && tournament.IsRegistrationPhase());
    std::vector<ButtonContent> contents{registered && tournament.IsRegistrationPhase() ? "raids.tournament.registered"
                                                                                       : "raids.tournament.signup"};
    if (!takesPart && rules.RegistrationCost.Amount > 0)
        contents.insert(contents.end(), {gems, L(rules.RegistrationCost.Amount)});
    join.SetContents(contents);

    // Continuing makes sense only with a later battle day or an attack left today. With 5 battle
    // days, day 5 and no attacks left give false, so Continue stays hidden even at zero lives.
    const bool attacksToCome =
        tournament.BattleDay() < rules.PvpEventSchedule.BattleDays || tournament.AvailableAttacks > 0;
    const bool needsLives =
        Show("Continue", registered && tournament.IsBattlePhase() && tournament.LivesLeft < 1 && attacksToCome);
    ButtonAt("Continue").SetContents({"common.continue", gems, L(rules.ContinueCost.Amount)});
    // Find gives way to Continue when the lives run out. Before the battles begin it is visible
    // but cannot be pressed.
    Show("Find", takesPart && !needsLives);
    ButtonAt("Find").SetInteractable(tournament.IsBattlePhase());
}

void TournamentPage::UpdateTimer() {
    const PvpEventState& tournament = *Progress().PvpEvents;
    const PvpEventScheduleConfig& schedule = Rules().PvpEvents->PvpEventSchedule;
    const bool registered = tournament.IsRegisteredForCurrentEvent();
    int64_t seconds = _activity->SecondsToNextPvpEventPhase();
    const char* key = nullptr;
    if (tournament.IsRegistrationPhase()) {
        key = registered ? "raids.tournament.timer.battles_begin" : "raids.tournament.timer.registration_open_until";
    } else if (tournament.IsBattlePhase() && registered) {
        // The last day leads to the end of the event, an earlier one to another battle day: of 5
        // days, day 4 announces the next battle day and day 5 the end.
        key = tournament.BattleDay() == schedule.BattleDays ? "raids.tournament.timer.event_ends"
                                                            : "raids.tournament.timer.next_battle_day";
    } else {
        // Reached after the finish, and also during the battles by a player who did not join. The
        // wait for the next registration replaces the time read above, and -1 means none is
        // scheduled.
        seconds = _activity->SecondsToNextPvpEventRegistrationPhase();
        key = seconds == -1 ? "raids.tournament.next_not_scheduled" : "raids.tournament.timer.next_registration";
    }
    Label("Timer/Phase").SetKey(Language::GetPvpEventTimerKey(tournament, schedule));
    Label("Timer/Description").SetKey(key);
    // Only -1 hides the countdown; 0 is still shown as a time.
    if (Show("Timer/Value", seconds != -1)) Label("Timer/Value").SetFriendlyTime(seconds, 2);
    Show("Processing", registered && tournament.IsFinished() && !tournament.RewardsCollected);
}

void TournamentPage::UpdateTabIndicator() {
    const PvpEventState& tournament = *Progress().PvpEvents;
    const bool canJoin = tournament.IsRegistrationPhase() && !tournament.IsRegisteredForCurrentEvent();
    // The indicator lights up for either reason, and its two marks tell which. They are set even
    // while the indicator itself is hidden.
    _tabIndicator->SetActive(tournament.CanSeeTournament() && (canJoin || tournament.CanBattle()));
    _tabIndicator->Find("Registration")->SetActive(canJoin);
    _tabIndicator->Find("Battle")->SetActive(tournament.CanBattle());
}

// ---- what the server tells ----

void TournamentPage::RequestStandings() {
    // The old standing is wiped first, so that numbers from the previous phase are not taken for
    // current ones while the answer is under way. A score of -1 stands for unknown.
    Label("Score/Tier").SetKey(Language::Dash);
    ShowTournamentScore("Score/Points", -1);
    Show("Score/History", false);
    ShowRewardsFor(0, false);
    if (Progress().PvpEvents->IsRegisteredForCurrentEvent()) {
        Leaderboards().RequestPvpEventPersonalRanking(
            [this](const PvpEventRankingResponse& own) { OnPersonalScore(own); },
            [](const std::string&) {});  // the dashes stay
    }

    Part<PvpEventLeaderboardPreviewList>("Preview").Init();
    // Stays disabled until the boards arrive, and so also after an error.
    Part<CustomButton>("Leaderboard").SetInteractable(false);
    const auto onBoards = [this](const PvpEventLeaderboardResponse& boards) {
        _leaderboards = std::make_shared<PvpEventLeaderboardResponse>(boards);
        Part<CustomButton>("Leaderboard").SetInteractable(true);
        ShowLeaderboardPreview();
    };
    Leaderboards().RequestPvpEventLeaderboardPreview(onBoards, [this](const std::string& error) {
        // The answer may come when the activity is no longer active, and then the error is not
        // shown.
        if (_activity->Status == ActivityStatus::Active) Screens().ShowLightweightError(error);
    });
}

void TournamentPage::ShowRewardsFor(int32_t lootTierThreshold, bool isRanked) {
    // Threshold and isRanked are fixed in the handler, but the phase is tested at the tap. A
    // ranking received during registration thus counts as soon as the battles have begun.
    OnTap("Rewards", [this, lootTierThreshold, isRanked] {
        ShowRaidTournamentRewardsList(Screens(), lootTierThreshold,
                                      isRanked && !Progress().PvpEvents->IsRegistrationPhase());
    });
}

void TournamentPage::OnPersonalScore(const PvpEventRankingResponse& own) {
    const PvpEventState& tournament = *Progress().PvpEvents;
    const PvpEventsConfiguration& rules = *Rules().PvpEvents;
    const bool registered = tournament.IsRegisteredForCurrentEvent();
    const int32_t threshold = rules.GetLootTierThreshold(own.Ranking.Rank, own.PlayerCount);
    // During registration the tier keeps its dash, even though a ranking has arrived.
    if (registered && !tournament.IsRegistrationPhase()) {
        Label("Score/Tier")
            .SetKey(Language::GetDynamicEventLootTierTextKey(rules.GetLootTier(own.Ranking.Rank, own.PlayerCount),
                                                             rules.Rewards));
    }
    ShowTournamentScore("Score/Points", own.Ranking.Score);
    ShowRewardsFor(threshold, registered);

    // Results from the server and from the local state go into one list; the dialog parts them
    // again by IsDefense, so the sources need not be kept separate here.
    std::vector<PvpEventRaidResult> history = own.LatestDefenseResults;
    history.insert(history.end(), tournament.RaidHistory.begin(), tournament.RaidHistory.end());
    // This index counts from 0 and GetRankLetter from 1, hence the + 1 below: index 0 gets the
    // letter that ExplainDefense gives to the first threshold.
    const int32_t grade = rules.GetDefenseScoringIndex(own.DefenseVictories, own.DefenseDefeats);
    const int32_t score = At(rules.PvpEventScoring.DefenseScoringThresholds, grade).Score;
    const int32_t wonPerMil = PvpEventsConfiguration::GetDefenseWinPermil(own.DefenseVictories, own.DefenseDefeats);
    Show("Score/History", true);
    // The list and the numbers are copied into the handler, because the locals are gone by the
    // time of a tap.
    OnTap("Score/History", [=, this] {
        ShowRaidTournamentHistory(Screens(), history, Language::GetRankLetter(grade + 1), score, wonPerMil);
    });
}

void TournamentPage::ShowLeaderboardPreview() {
    const PvpEventState& tournament = *Progress().PvpEvents;
    // True only when an answer has come and its list is empty; having no answer yet does not count
    // as nobody.
    const bool nobody = _leaderboards && _leaderboards->PreviousTopPlayers.empty();
    // After the finish the preview is shown even while the board is still awaited. If the list
    // proves empty, it is hidden again, and a player who did not join sees "Outside" instead.
    const bool hasPreview = Show("Preview", tournament.IsFinished() && !nobody);
    Show("Outside", !hasPreview && !tournament.IsRegisteredForCurrentEvent());
    if (!hasPreview) return;
    Part<CustomButton>("Preview").SetInteractable(_leaderboards != nullptr);
    if (_leaderboards) Part<PvpEventLeaderboardPreviewList>("Preview").UpdateList(_leaderboards->PreviousTopPlayers);
}

}  // namespace morvik
