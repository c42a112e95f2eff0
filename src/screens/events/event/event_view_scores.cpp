/*
 * Fills what waits for the server, namely the score line, the boards and the rank rewards, and
 * adds the rules text. The score line shows dashes until a ranking arrives; the answer then stores
 * the ranks and, on the rewards tab, builds the rewards again with them. In alliance events the
 * chosen tabs decide between the player's figures and the alliance's. The same ranking answer can
 * find the line's lock changed, and then the levels are rebuilt too.
 */
#include <cmath>

#include "client/content/localisation/language.h"
#include "client/events/leaderboard_manager.h"
#include "engine/input/scroll_view.h"
#include "engine/scene/template.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/state/game_progress.h"
#include "screens/events/event/event_activity.h"
#include "screens/events/event/event_view.h"
#include "screens/events/parts/event_rewards_tier_view.h"
#include "screens/events/parts/event_widgets.h"
#include "screens/events/parts/sliding_panels.h"
#include "screens/social/alliance/alliance_widgets.h"
#include "screens/social/alliance/openers.h"
#include "screens/social/profile/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"

// What depends on the server's counting: the score line, the boards and the rewards. And the rules.
namespace morvik {

namespace {

// Serves players and alliance members with one body: the element type decides at compile time how
// a row is marked. Nothing is sorted here, so the list has to arrive in the order of its ranks.
template <class Player>
LeaderboardRows MakeEventRows(const std::vector<Player>& players, EventActivity& activity,
                              QuestLineDifficulty difficulty) {
    constexpr bool IsMember = std::same_as<Player, EventLeaderboardAllianceMember>;
    // The rows keep this handler and with it a reference to the activity, which must therefore
    // outlive them. An empty id opens nothing.
    const auto showPlayer = [&activity, difficulty](const std::string& id) {
        if (!id.empty()) StartPlayerInfoActivity(activity.Manager(), id, false, difficulty);
    };
    LeaderboardRows rows;
    for (const Player& player : players) {
        // The player is copied, so the row does not depend on the answer after the handler
        // returns. The rank is the row's place, read before the row is added: the first gets 0 + 1
        // = 1, and equal scores still get different ranks.
        LeaderboardItemConfig row{.PlayerData = std::make_shared<Player>(player),
                                  .RankingPosition = static_cast<int32_t>(rows.size()) + 1,
                                  .OnClick = showPlayer,
                                  .IsEvent = !IsMember,
                                  .IsMember = IsMember};
        // For members this branch is not compiled, so their type needs no Alliance field.
        if constexpr (!IsMember) row.Alliance = player.Alliance;
        rows.emplace_back(player.Id, std::move(row));
    }
    return rows;
}

}  // namespace

// Wraps a handler so that it runs only while the view exists, its build is still the one the
// request was made for, and the screen is not inactive. The handle is tested first, because the
// other two are read through it. Handlers given to it can therefore capture a bare this. The body
// stands in this source, so another source that wants to use the template needs it moved to a
// header.
template <class Answer, class Handler>
std::function<void(const Answer&)> EventView::ForThisBuild(Handler handler) {
    return [self = engine::Handle<EventView>(this), build = _build, handler](const Answer& answer) {
        if (self && self->_build == build && self->_activity->Status != ActivityStatus::Inactive) handler(answer);
    };
}

// ---- the score line ----

void EventView::UpdatePersonalScore() {
    _leftTitle->SetKey("events.score.personal");
    _rightTitle->SetKey("events.result.rank");
    // The dashes also remain when the request fails, since its error handler does nothing.
    _leftNumber->SetText("-");
    _rightNumber->SetText("-");
    const auto show = ForThisBuild<EventRanking>([this](const EventRanking& ranking) {
        _leftNumber->SetText(Language::FormattedBigNumber(ranking.Score));
        _rightNumber->SetText(RankTextOrDash(ranking.Rank));
        // Has to be stored before AddRewards, which reads it. Rewards built before the answer were
        // made with the earlier value.
        _currentPlayerRank = ranking.Rank;
        if (_currentContentTab == TabType::EventRewards) AddRewards();
    });
    _activity->Leaderboards().RequestEventPersonalRanking(_activity->CurrentEvent().Id, CurrentQuestLineDifficulty(),
                                                          show, [](const std::string&) {});
}

// True on two tabs, the ranking rewards and the top players. The board of the alliance's own
// members gives false, so the alliance's figures stand above it, as they do on the levels.
bool EventView::ShowsPlayerStats() const {
    if (_currentContentTab == TabType::EventRewards)
        return _currentAllianceRewardsTab == TabType::AllianceEventRankingRewards;
    return _currentContentTab == TabType::EventLeaderboard &&
           _currentAllianceLeaderboardTab == TabType::AllianceEventTopPlayers;
}

void EventView::UpdateAllianceEventScore() {
    const bool levels = _currentContentTab == TabType::EventLevels;
    _leftTitle->SetKey(ShowsPlayerStats() ? "events.score.personal" : "alliance.score.title");
    // On the levels the right side holds a second score, the player's own beside the alliance's.
    // On the other tabs it holds a rank.
    _rightTitle->SetKey(levels               ? "events.score.personal"
                        : ShowsPlayerStats() ? "events.result.rank"
                                             : "events.result.alliance");
    _leftNumber->SetText("-");
    _rightNumber->SetText("-");
    _activity->RequestAllianceEventRanking(
        ForThisBuild<AllianceEventRankingResponse>([this](const auto& ranking) { OnAllianceRanking(ranking); }));
}

// Makes the same choices by tab as UpdateAllianceEventScore made for the titles. The two must
// change together, or a number would stand under the wrong title.
void EventView::OnAllianceRanking(const AllianceEventRankingResponse& ranking) {
    const bool levels = _currentContentTab == TabType::EventLevels;
    _leftNumber->SetText(
        Language::FormattedBigNumber(ShowsPlayerStats() ? ranking.PersonalScore : ranking.CombinedScore));
    _rightNumber->SetText(levels ? Language::FormattedBigNumber(ranking.PersonalScore)
                                 : RankTextOrDash(ShowsPlayerStats() ? ranking.PlayerRank : ranking.Rank));
    // Both ranks are stored before the rewards are rebuilt, as AddRewards picks one of them by the
    // chosen rewards tab.
    _currentPlayerRank = ranking.PlayerRank;
    _currentAllianceRank = ranking.Rank;
    if (_currentContentTab == TabType::EventRewards) AddRewards();

    const QuestLineConfiguration* line = _activity->SelectedLineConfiguration();
    if (!levels || !line) return;
    // If the lock is as it was when the levels were built, the rows still hold and just the notice
    // is brought up to date.
    if (_builtUnlocked == _activity->IsQuestLineUnlocked(*line)) return UpdateDifficultyLockedText(*line);
    // Both are measured while the old rows still stand: where the levels opened and where the
    // scroll is now. If they opened at 1 and the scroll is at 0.8, the difference of 0.2 is above
    // the tolerance and the position is left alone.
    const float opened = GetNormalisedVerticalPosition(), now = _panels->Newest().Scroll->VerticalPosition();
    _panels->ClearReferences(_panels->Newest());
    AddLevels();
    if (std::abs(now - opened) > 0.01f) return;  // he has scrolled already
    // AddLevels has chosen the focus anew, and a line that has just opened now has one. The
    // position is handed over as a function, so that the places and sizes are read when it is
    // called.
    _panels->Scroll([this] { return GetNormalisedVerticalPosition(); });
}

// ---- boards ----

void EventView::AddLeaderboard() {
    _panels->Newest().LoadingIndicator->SetActive(true);
    // Wrapped like the answers, so that a request of an earlier build cannot put its failure on
    // the newer panel.
    const auto onError = ForThisBuild<std::string>([this](const std::string& error) {
        _panels->Newest().ShowFailure();
        // The panel shows the failure in whatever state the wrapper lets through, but the message
        // needs the screen to be active.
        if (_activity->Status == ActivityStatus::Active) _activity->Manager().ShowLightweightError(error);
    });
    LeaderboardManager& server = _activity->Leaderboards();
    // One answer brings all three alliance boards, so the request names no tab and the handler
    // chooses among them.
    if (IsAllianceEvent()) {
        return server.RequestAllianceEventLeaderboard(
            ForThisBuild<AllianceEventLeaderboardResponse>(
                [this](const auto& boards) { OnAllianceLeaderboardLoaded(boards); }),
            onError);
    }
    const auto show = ForThisBuild<EventLeaderboardResponse>([this](const EventLeaderboardResponse& board) {
        _panels->Newest().SetLeaderboardContent(
            MakeEventRows(board.TopPlayers, *_activity, CurrentQuestLineDifficulty()));
    });
    server.RequestEventLeaderboard(_activity->CurrentEvent().Id, CurrentQuestLineDifficulty(), show, onError);
}

// Tests for the members and the top players; whatever other tab is set gets the alliances.
void EventView::OnAllianceLeaderboardLoaded(const AllianceEventLeaderboardResponse& boards) {
    ScrollReferences& panel = _panels->Newest();
    if (_currentAllianceLeaderboardTab == TabType::AllianceEventMembers) {
        panel.SetLeaderboardContent(MakeEventRows(boards.TopMembers, *_activity, CurrentQuestLineDifficulty()));
    } else if (_currentAllianceLeaderboardTab == TabType::AllianceEventTopPlayers) {
        panel.SetLeaderboardContent(MakeEventRows(boards.TopPlayers, *_activity, CurrentQuestLineDifficulty()));
    } else {
        const auto inspect = [this](int32_t id) { ShowInspectAllianceDialog(_activity->Manager(), id); };
        panel.SetAllianceLeaderboardContent(MakeEventAllianceRows(
            boards.TopAlliances, _activity->CurrentProgress().Config->Alliance->MaxMembers, inspect));
    }
}

// ---- rewards ----

const RankRewards* EventView::RankRewardsOf(const QuestLineConfiguration& line) const {
    const EventsConfiguration& events = *_activity->CurrentProgress().Config->Events;
    // Alliance events look up their rewards by the line's origin, so lines of one origin share
    // them, while other events look them up by the line's own id. The result is null where the
    // table has no entry, and AddRewards then leaves the ranks out.
    if (!IsAllianceEvent()) return events.EventQuestLineToFinalRewards.TryGetValue(line.Id);
    return (ShowsPlayerStats() ? events.AllianceEventPlayerRankRewards : events.AllianceEventAllianceRankRewards)
        .TryGetValue(line.EventOrigin);
}

// Again when the rank has come.
void EventView::AddRewards() {
    const QuestLineConfiguration* line = _activity->SelectedLineConfiguration();
    if (!line) return;
    ScrollReferences& panel = _panels->Newest();
    // A second run meets the tiers of the first on the same panel, and without clearing they would
    // stand there twice.
    _panels->ClearReferences(panel);
    if (const RankRewards* rewards = RankRewardsOf(*line)) {
        // The rank has to belong to the table RankRewardsOf chose: the alliance's rank for the
        // alliance table, the player's for the other two.
        panel.AddRankRewards(*rewards,
                             IsAllianceEvent() && !ShowsPlayerStats() ? _currentAllianceRank : _currentPlayerRank);
    }
    if (IsAllianceEvent() || line->CompletionRewards.empty()) return;
    // May be null, and then the completion tier counts as not yet collected.
    const QuestLineProgress* progress =
        _activity->CurrentProgress().Quests->GetProgress(_activity->SelectedQuestLineId());
    panel.AddRewardsTier().Configure(
        line->CompletionRewards,
        line->IsMercenary() ? "events.rewards_mercenary.completion" : "events.rewards.completion",
        EventRewardsTierView::TierType::Completion, line->IsMercenary(), progress && progress->RewardsCollected);
}

// ---- rules ----

void EventView::AddRules() {
    engine::Object* column = _panels->Newest().VerticalLayout.Get();
    _rulesTemplate->Instantiate<StyledText>(column).SetKey(RulesKey());
    if (!IsSeasonalEvent()) _scoringTemplate->Instantiate(column);
}

TextKey EventView::RulesKey() const {
    const std::string& id = _activity->CurrentEvent().Id;
    const auto scoreFor = [this](QuestLineDifficulty difficulty) {
        return L(Language::FormattedBigNumber(_activity->GetMinimumAllianceScoreForDifficulty(difficulty)));
    };
    switch (Kind()) {
        case EventType::RecurringChallenge: return id == "RecurringMutant" ? "events.rules_mutant" : "events.rules";
        // The key is made from the event's id, so each seasonal event needs a text of its own: an
        // id of Spring would ask for events.rules_seasonal.Spring.
        case EventType::Seasonal: return "events.rules_seasonal." + id;
        case EventType::RecurringMercenary: return "events.rules_mercenary";
        // The text takes two scores, the veteran threshold first and the elite one second. The
        // order must match the places in the text.
        case EventType::AllianceOps:
            return TextKey::Format("events.rules_alliance", scoreFor(QuestLineDifficulty::AllianceVeteran),
                                   scoreFor(QuestLineDifficulty::AllianceElite));
        case EventType::RecurringMasterwork: return "events.rules_masterwork";
        case EventType::RecurringZombie: return "events.rules_zombie";
        case EventType::RecurringMusic: return "events.rules_music";
        // A kind with no case of its own gets the general rules, so a new one shows some text
        // before it is given a case.
        default: return "events.rules";
    }
}

}  // namespace morvik
