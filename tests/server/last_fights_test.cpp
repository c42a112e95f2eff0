/*
 * Runs the same stories over six kinds of contest: a player is in a fight when the contest ends,
 * and meanwhile he loses his line, his alliance or the rules he began under, or the server dies.
 * Contest holds the shared steps; its subclasses say how their contest begins, ends and is
 * followed by the next, and how its prize is recognised. A story usually calls Begin, combines
 * FightOn, End and ComeBack in its own order, and closes by looking for exactly one prize among
 * the pending operations that the server has stored for the player.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <regex>

#include "core/support/files.h"
#include "rules/battle/modes/battle_data.h"
#include "rules/battle/modes/hex_map_team.h"
#include "rules/battle/modes/titan_battle_result.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/event_battle_score.h"
#include "rules/events/event_operations.h"
#include "rules/events/events_configuration.h"
#include "rules/hexmap/hex_map_operations.h"
#include "rules/map/quests/quest_operations.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/teams/team_operations.h"
#include "rules/pvp/pvp_event_operations.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/pvp/raid_season_operations.h"
#include "rules/pvp/raids_configuration.h"
#include "rules/social/alliance/alliance_operations.h"
#include "rules/social/alliance/titan_result.h"
#include "rules/state/root_operations.h"
#include "server/alliance/titans/titans.h"
#include "server/alliance/war/wars.h"
#include "server/hexmap/expeditions.h"
#include "server/public_data.h"
#include "server/quests/quest_calendar.h"
#include "tests/server/alliance_member_test.h"

// A contest ends while somebody fights in it, whatever becomes of him then: what he does counts, and he has one prize.

namespace morvik {
namespace {

// The subclasses supply the contest, and the helpers here supply the mishaps. Clock, server,
// player and record folder come from the base fixture.
class Contest : public AllianceMemberTest {
protected:
    virtual void Begin() = 0;      // a fight in its last moments
    virtual void End() = 0;        // until those who do not fight have their prizes
    virtual void BeginNext() = 0;  // and whatever takes its place at the server
    virtual void SignUpForNext() {}
    // Must tell this contest's prize from others that may be pending, by identity or start time
    // where the operation carries one and otherwise by its type.
    virtual bool IsPrize(const PendingOperation& pending) const = 0;
    virtual void ExpectWhole(const PendingOperation&) {}  // but for those whose result is one for all
    // The beginning of the name under which the server keeps this contest in its world folder.
    virtual std::string Record() const = 0;
    // Where the rules tell of it. The others have a calendar, with an entry that is on.
    virtual void TakeOut() { ChangeCalendar({}); }
    virtual std::string Calendar() const { return ""; }
    // Changes the calendar entries that are on at this moment, where the start is included and the
    // end is not, and copies the others as they are. Without a value such entries are left out;
    // with one, both their ends move by that many seconds. A contest from 1000 to 2000 moved by
    // 3600 then runs from 4600 to 5600. Other contests in the same calendar that are on now move
    // along.
    void ChangeCalendar(std::optional<int64_t> secondsLater) {
        // Kept for IsPrize, which finds the moved contest by its new start time, and for
        // EndAndKillServer, which has to wait that much longer.
        SecondsMoved = secondsLater.value_or(0);
        Change(Calendar(), [&](const JsonNode& entries) {
            JsonNode changed = JsonNode::Array();
            for (JsonNode entry : entries.Items()) {
                const int64_t start = entry.GetField("startTime").Long(), end = entry.GetField("endTime").Long();
                const bool isOn = start <= _clock && _clock < end;
                if (isOn && !secondsLater) continue;
                if (isOn) entry.SetField("startTime", JsonNode(start + *secondsLater));
                if (isOn) entry.SetField("endTime", JsonNode(end + *secondsLater));
                changed.Add(entry);
            }
            return changed;
        });
    }

    // Looked up at each call, because both the server and its rules are replaced during the tests.
    const LogicConfiguration& Rules() { return *_server->World().Rules(); }
    // Goes forward only: for a moment that is already past it passes zero seconds. Stories can
    // therefore call End a second time without turning the clock back.
    void GoTo(int64_t time) { Pass(std::max<int64_t>(0, time - _clock)); }
    std::vector<std::shared_ptr<PendingOperation>> Prizes() {
        return GLH::Where(Stored().PendingOperations, [this](const auto& pending) { return IsPrize(*pending); });
    }

    // Sends a request and returns its first result as the expected type; another type throws. The
    // reference points into the player's Results, so callers copy what they need at once.
    template <class T>
    const T& Ask(std::shared_ptr<Operation> request) {
        _player->Do(std::move(request));
        return dynamic_cast<const T&>(*_player->Results.at(0));
    }
    // Starts the battle and makes a few moves, so that the fight is under way but not decided when
    // the story goes on.
    void Attack(std::shared_ptr<Operation> start) {
        _player->Do(std::move(start));
        ASSERT_FALSE(_player->Conflict);
        TakeSeed();
        Fight(4);
    }
    // To its end, or as far as many quick moves go.
    void FightOn() {
        // The moves and the finish go through Apply, on the player's own state, because many
        // stories call this while he has no line. The server learns of them with the next Update
        // or ComeBack. When the battle cannot be replayed under new rules there is nothing to move
        // in, and it is just finished.
        if (!_player->State->Battling->BattleReplayFailed()) {  // after new rules
            const BattleData& battle = *_player->State->Battling->BattleData;
            AutoPlayer hands(*battle.Logic, DeterministicRandom::WithSeed(2));
            for (int32_t i = 0; i < 40 && !battle.Logic->IsBattleFinished(); i++)
                _player->Apply(std::make_shared<PerformBattleActionOperation>(hands.NextAction()));
        }
        // The operation is kept because applying it fills in its BattleResult, which ExpectWhole
        // later compares with the prize.
        const auto finish = std::make_shared<FinishBattleOperation>();
        _player->Apply(finish);
        Outcome = finish->BattleResult;
    }
    void ComeBack() {
        _player->Connect(*_server);
        _player->Update();
        EXPECT_FALSE(_player->Conflict);
        // Three separate seconds and not one jump of three, so the server gets to work several
        // times after the player's late operations have arrived.
        for (int32_t second = 0; second < 3; second++) Pass(1);
    }
    // It has stored the player, and not yet that the contest is over.
    void EndAndKillServer() {
        // The world folder is copied before the contest ends and put back afterwards. The
        // restarted server thus finds a player who already has his prize beside a contest that
        // still seems to be open, and will end it a second time.
        const auto records = _folder.Path / "world", copy = _folder.Path / "before";
        std::filesystem::copy(records, copy);
        End();
        // A contest moved by new rules ends that much later than End assumes.
        Pass(SecondsMoved);
        // Checked while the server still runs: without a stored prize the story would not test a
        // second payment.
        ASSERT_EQ(Prizes().size(), 1u);
        _player->Disconnect();
        // The server has to be gone before its records are exchanged beneath it.
        _server.reset();
        std::filesystem::remove_all(records);
        std::filesystem::rename(copy, records);
        StartServer();
    }
    void ExpectOnePrize() {
        const auto prizes = Prizes();
        // An ASSERT, since the next line reads the first prize.
        ASSERT_EQ(prizes.size(), 1u);
        ExpectWhole(*prizes[0]);
    }

    // Set by FightOn. Some ExpectWhole methods cast it without a check to their own kind of
    // result, so FightOn must have run before them.
    std::shared_ptr<BattleResult> Outcome;
    int64_t SecondsMoved = 0;  // the contest, by new rules
};

// The hunt is started and shortened by server commands, and the titan's id stands for the contest
// from then on.
class TitanHuntContest : public Contest {
protected:
    void Begin() override {
        Pass(60);
        _server->Command("titan start 8 titan_desert");
        _server->Command("titan escape 10");
        // Remembered so that a later titan's result is not taken for this one's.
        _id = Titans(_server->World()).Of(1)->Titan.Id;
        const RulesClock now(_clock);
        Attack(std::make_shared<StartTitanBattleOperation>(Titans(_server->World()).Of(1)->Titan, 0));
    }
    void End() override { Pass(300); }
    void BeginNext() override {
        Pass(86'400);
        // Without a new titan the stories about the next contest would prove nothing.
        ASSERT_NE(Titans(_server->World()).Of(1)->Titan.Id, _id);
    }
    std::string Record() const override { return "TitanDirectory"; }
    void TakeOut() override {
        // The island's list names this titan too. It is cleared first, so that no step leaves the
        // list pointing to an enemy that the rules no longer have.
        TakeOutOf("other.logic.events.hexMap.titanEnemyIds", "titan_desert");
        TakeOutOf("battle.enemies", "titan_desert");
    }
    bool IsPrize(const PendingOperation& pending) const override {
        const auto* result = dynamic_cast<const TitanResultPendingOperation*>(&pending);
        return result && result->TitanId == _id;
    }
    void ExpectWhole(const PendingOperation& prize) override {
        const auto& done = static_cast<const TitanBattleResult&>(*Outcome);
        // He fights this titan once, so the prize must show the whole damage of that one battle,
        // to health and armor together, including the moves made before the line was lost.
        EXPECT_EQ(static_cast<const TitanResultPendingOperation&>(prize).PlayerDamage,
                  done.HealthDamageDone + done.ArmorDamageDone);
    }

private:
    std::string _id;
};

class WarContest : public Contest {
protected:
    // The defense team is handed in between the matching and the start of the war. The player then
    // reserves an opponent a minute before the end and attacks him with the same team.
    void Begin() override {
        const auto defense = std::make_shared<UpdateAllianceWarDefenseTeamOperation>();
        defense->Team = _player->State->Heroes->GetMainTeam(0);
        _server->Command("war match");
        _player->Do(defense);
        _server->Command("war start");
        const AllianceWarPersistedState& war = *Wars(_server->World()).Of(1)->State;
        GoTo(war.EndTime() - 60);
        const auto reserve = std::make_shared<ReserveWarOpponentOperation>();
        for (const auto& enemy : war.Alliance2Players.Values()) {
            // Goes through all of them without stopping, so the last one who can be attacked is
            // chosen.
            if (enemy->CanBeAttacked()) reserve->OpponentId = enemy->Id;
        }
        // The answer is put into the player's own state by hand, before the operation that starts
        // the battle.
        _player->State->Battling->WarOpponent = Ask<WarOpponentResponse>(reserve).Opponent;
        const auto start = std::make_shared<StartWarBattleOperation>();
        start->TeamMembers = defense->Team.TeamMembers;
        Attack(start);
    }
    void End() override {
        // The fight began 60 seconds before the end of the war. A full battle limit and 61 seconds
        // later it is one second past both the end and the longest time that a battle may take
        // from there. The extra second is passed separately.
        Pass(AllianceWarController::BattleDurationLimit + 61);
        Pass(1);
    }
    void BeginNext() override {
        // The phases between two wars are passed one by one, in the order in which they follow
        // each other.
        for (const int64_t seconds : {Wars::ResultShownSeconds, Wars::RestSeconds, Wars::PreparationSeconds})
            Pass(seconds);
    }
    std::string Record() const override { return "WarDirectory"; }
    void TakeOut() override {
        // Takes out the very rule under which the current war is fought.
        TakeOutOf("other.logic.alliance.warRules", Wars(_server->World()).Of(1)->State->WarRuleConfigId);
    }
    bool IsPrize(const PendingOperation& pending) const override {
        return pending.OperationType() == PendingOperationType::AllianceWarResult;
    }
};

// A challenge event played through one of its quest lines. Signing up, choosing the team,
// beginning the line and starting the battle build on each other in that order.
class EventContest : public Contest {
protected:
    void Begin() override {
        // Copied, since the pointer leads into rules that may be replaced before the story is
        // over.
        _event = *NextRun();
        GoTo(_event.EndTime() - 600);
        const auto lines = ActiveQuestsAt(Rules(), _clock).ActiveQuestLines;
        // Several quest lines can be active at once; the one wanted belongs to this event and has
        // its easy difficulty.
        const auto line = std::ranges::find_if(lines, [&](const ActiveQuestLine& one) {
            const auto& known = Present(Rules().Quests->GetQuestLineConfiguration(one.QuestLineId));
            return known.EventOrigin == _event.Id && known.Difficulty == QuestLineDifficulty::EventEasy;
        });
        ASSERT_NE(line, lines.end());
        _player->Do(std::make_shared<StartChallengeEventsOperation>());
        const auto team = std::make_shared<UpdateRequirementTeamOperation>();
        team->TeamId = "rare";
        team->Team = _player->State->Heroes->GetBestPvpEventDefenseTeam("rare", "");
        _player->Do(team);
        const auto begin = std::make_shared<StartQuestLineOperation>();
        begin->ActiveQuestLineInfos = {{line->Id, line->QuestLineId, line->ExpirationTime}};
        _player->Do(begin);
        const auto start = std::make_shared<StartQuestBattleOperation>();
        start->LevelId = Rules().Quests->GetQuestLineConfiguration(line->QuestLineId)->Quests.at(0).Level.Id;
        start->ActiveQuestLineId = line->Id;
        Attack(start);
    }
    void End() override { GoTo(_event.QuarantineEndTime); }
    void BeginNext() override {
        // The aftermath has to be over first, so that the search from the new time finds the
        // following run and not this one.
        GoTo(_event.AftermathEndTime + 1);
        GoTo(NextRun()->StartTime() + 1);
    }
    void SignUpForNext() override { _player->Apply(std::make_shared<StartChallengeEventsOperation>()); }
    std::string Record() const override { return "EventLedger"; }
    std::string Calendar() const override { return "other.logic.events.recurringEventEntries"; }
    bool IsPrize(const PendingOperation& pending) const override {
        const auto* results = dynamic_cast<const ApplyEventFinalResultsPendingOperation*>(&pending);
        // Runs of the event share one id, so the start time tells them apart, shifted if the
        // calendar was moved.
        return results && results->EventId == _event.Id && results->EventStartTime == _event.StartTime() + SecondsMoved;
    }
    void ExpectWhole(const PendingOperation& prize) override {
        const auto& results = static_cast<const ApplyEventFinalResultsPendingOperation&>(prize);
        // The final score must be the one that his battle produced, neither zero nor counted
        // twice.
        EXPECT_EQ(results.DifficultyToResult.Item(QuestLineDifficulty::EventEasy).FinalScore,
                  Present(Pending<ApplyEventQuestBattleScoreOperation>()).Score->TotalScore());
    }

private:
    const GenericEventDefinition* NextRun() {
        return Rules().Events->GetFirstMatchingEvent([](const auto& event) { return event.Id == "heist"; }, _clock);
    }
    GenericEventDefinition _event;
};

// A tournament that he joins just after its start and fights in ten minutes before its end.
// Opponents are asked of the server, and the answer goes into his own state before the battle
// starts.
class TournamentContest : public Contest {
protected:
    void Begin() override {
        _event = *Rules().PvpEvents->GetNextEvent(_clock);
        GoTo(_event.StartTime() + 1);
        _player->SignUp(_event);
        const auto team = std::make_shared<UpdateRequirementTeamOperation>();
        team->TeamId = Heroes::GetPvpEventAttackTeamId(_event.RarityRequirementsId, _event.ElementRequirementsId);
        team->Team =
            _player->State->Heroes->GetPvpEventDefenseTeam(_event.RarityRequirementsId, _event.ElementRequirementsId);
        _player->Do(team);
        GoTo(_event.EndTime() - 600);
        _player->State->Battling->RaidEventOpponent =
            Ask<OpponentDataResponse>(std::make_shared<RequestPvpEventOpponentOperation>()).Data;
        Attack(std::make_shared<StartPvpEventBattleOperation>());
    }
    void End() override { GoTo(_event.QuarantineEndTime); }
    // Others take part in them.
    void BeginNext() override {
        // Another player signs up for three tournaments in a row, so the server has later ones
        // with participants while the first player is still away.
        TestPlayer other(*_server, _clock);
        for (int32_t i = 0; i < 3; i++) {
            const PvpEventDefinition next = *Rules().PvpEvents->GetNextEvent(_clock);
            GoTo(next.StartTime() + 1);
            other.SignUp(next);
            other.Update();
            Pass(1);
        }
    }
    // BeginNext stops just after the start of a tournament, so the one started last is the one to
    // join.
    void SignUpForNext() override { _player->SignUp(*Rules().PvpEvents->GetLastStartedEvent(_clock)); }
    std::string Record() const override { return "TournamentsRecord"; }
    std::string Calendar() const override { return "other.logic.pvpEvents.pvpEventEntries"; }
    bool IsPrize(const PendingOperation& pending) const override {
        const auto* rewards = dynamic_cast<const ApplyPvpEventRewardsPendingOperation*>(&pending);
        return rewards && rewards->EventStartTime == _event.StartTime() + SecondsMoved;
    }
    void ExpectWhole(const PendingOperation& prize) override {
        const auto& fight = static_cast<const PvpBattleResult&>(*Outcome);
        const auto& scoring = Rules().PvpEvents->PvpEventScoring;
        // His score has two sources: his attack and what his defense earned. The attack is
        // calculated again from the outcome and subtracted. If the score were 65 and the attack
        // worth 40, the remaining 25 would have to be one of the scores in the defense table; a
        // lost or doubled attack shifts that remainder.
        const int32_t fromDefenses = static_cast<const ApplyPvpEventRewardsPendingOperation&>(prize).Rank.Score -
                                     scoring.CalculatePublicScoreDelta(fight.OpponentData, fight);
        EXPECT_TRUE(GLH::Any(scoring.DefenseScoringThresholds, [&](const auto& grade) {
            return grade.Score == fromDefenses;
        })) << fromDefenses;
    }

private:
    PvpEventDefinition _event;
};

class SeasonContest : public Contest {
protected:
    void Begin() override {
        // Waits for a fresh season, so that he takes part from its beginning whatever the clock
        // said before.
        GoTo(Rules().Raids->GetCurrentSeason(_clock)->EndTime() + 1);
        _season = *Rules().Raids->GetCurrentSeason(_clock);
        _player->Do(std::make_shared<StartRaidSeasonOperation>());
        // The last moments are counted back from the cooldown that closes the season, not from its
        // end: ten minutes before it begins.
        GoTo(_season.EndTime() - Rules().Raids->RaidSeasonCooldownPeriod - 600);
        _player->State->Battling->RaidOpponent =
            Ask<OpponentDataResponse>(std::make_shared<RequestOpponentOperation>()).Data;
        Attack(std::make_shared<StartPvpBattleOperation>());
    }
    void End() override { GoTo(_season.QuarantineEndTime); }
    void BeginNext() override { GoTo(_season.EndTime() + 1); }
    std::string Record() const override { return "RaidSeasonsRecord"; }
    std::string Calendar() const override { return "other.logic.raids.seasonEntries"; }
    bool IsPrize(const PendingOperation& pending) const override {
        return pending.OperationType() == PendingOperationType::ApplyPvpSeasonRewards;
    }
    void ExpectWhole(const PendingOperation& prize) override {
        const auto& rewards = static_cast<const ApplyRaidSeasonRewardsPendingOperation&>(prize);
        // The prize must carry the trophies that the world has for him, so a raid that came in
        // late has to be included.
        EXPECT_EQ(rewards.PlayerTrophies, TrophiesOf(_server->World(), Stored()));
        EXPECT_GT(rewards.SeasonTopPlayers.size(), 10u) << "he was not alone";
    }

private:
    RaidSeasonDefinition _season;
};

// The alliance's expedition on the hex map, with the player beside a hidden horde a minute before
// the end.
class IslandContest : public Contest {
protected:
    void Begin() override {
        _server->Command("hexmap members rest");
        _server->Command("hexmap begin");
        // The commands above may have put the server's clock ahead by an offset. It is moved into
        // the fixture's clock and set to zero, so the time stays the same and GoTo can reckon with
        // absolute times again.
        _clock += std::exchange(_server->World().ClockOffset, 0);
        _player->Update();
        _player->Conflict.reset();            // the time has come with a whole state
        _server->Command("alliance join 1");  // last, and so at the camp beside that cell
        _server->Command("hexmap hide horde 514");
        const auto walk = std::make_shared<HexMapMovePlayerOperation>();
        walk->Path = {512, 513, 514};
        _player->Do(walk);
        const auto map = ExpeditionDirectory::Of(_server->World()).Find(1);
        GoTo(map->Map->EndTime() - 60);
        const auto start = std::make_shared<StartHexMapBattleOperation>(*map->Map->GetRevealedCellWithContents(514));
        start->TeamMembers = map->Map->GetPlayer(Stored().PlayerId)
                                 ->GetTeamMemberDefinitions(_player->State->Heroes->GetMainTeam(0).TeamMembers);
        // Taken after the walk, which may itself score, and before the attack, so that a larger
        // number in the prize comes from later than the walk.
        _pointsBefore = map->Map->GetTotalPoints();
        Attack(start);
    }
    void End() override {
        // Far beyond the minute that was left, with one more second passed separately.
        Pass(3600);
        Pass(1);
    }
    void BeginNext() override { Pass(28 * 86'400); }
    std::string Record() const override { return "ExpeditionDirectory"; }
    // The same calendar as that of the challenge events, so a change here touches those that are
    // on as well.
    std::string Calendar() const override { return "other.logic.events.recurringEventEntries"; }
    bool IsPrize(const PendingOperation& pending) const override {
        return pending.OperationType() == PendingOperationType::HexMapRewards;
    }
    void ExpectWhole(const PendingOperation& prize) override {
        // The points belong to the alliance as a whole, so they can only be expected to have
        // grown.
        EXPECT_GT(static_cast<const HexMapRewardsPendingOperation&>(prize).AlliancePoints, _pointsBefore);
    }

private:
    int32_t _pointsBefore = 0;
};

// Typed tests need a class template as their fixture, so this one simply inherits from the contest
// it is given. The base depends on the type, which is why its members are reached through this.
template <class T>
class LastFight : public T {};
using Contests =
    testing::Types<TitanHuntContest, WarContest, EventContest, TournamentContest, SeasonContest, IslandContest>;
TYPED_TEST_SUITE(LastFight, Contests);

TYPED_TEST(LastFight, CountsWholeWhenTheLineIsLostInIt) {
    this->Begin();
    this->_player->Disconnect();
    this->FightOn();
    // The contest ends while the server knows only the first moves. It must hold his prize back
    // until the rest arrives in ComeBack.
    this->End();
    this->ComeBack();
    this->ExpectOnePrize();
}

// He hears of it at once, and begins the fight anew under them, or without a line only when he has fought it to its
// end.
TYPED_TEST(LastFight, CountsWholeWhenTheRulesChangeInIt) {
    this->Begin();
    this->_server->Command("config battle.damageDivisorForWeaponsPerMil 200");
    // A second change right after the first, to a value outside of battle, so two sets of rules
    // follow each other while one fight is open.
    this->_server->Command("config other.logic.pveEnergy.productionIntervalSeconds 300");
    this->_player->Receive();
    this->_player->NameRules();
    this->FightOn();
    this->_player->Update();
    EXPECT_FALSE(this->_player->Conflict);
    this->End();
    this->ExpectOnePrize();
}
TYPED_TEST(LastFight, CountsWholeWhenTheRulesChangeWhileTheLineIsLost) {
    this->Begin();
    this->_player->Disconnect();
    // Unlike in the story before, he finishes the fight under the rules he began with, and the
    // server has newer ones when it receives the moves.
    this->FightOn();
    this->_server->Command("config battle.damageDivisorForWeaponsPerMil 200");
    this->_server->Command("config other.logic.pveEnergy.productionIntervalSeconds 300");
    this->End();
    this->ComeBack();
    this->ExpectOnePrize();
}

// And the next has begun without him.
TYPED_TEST(LastFight, IsPaidOnceWhenOnlyItsLastWordIsLate) {
    this->Begin();
    // Plays on while the line still holds, so the server has these moves before the line is lost
    // and waits for little more than the finish.
    this->Fight(200);
    this->_player->Disconnect();
    this->FightOn();
    this->End();
    this->BeginNext();
    this->ComeBack();
    this->ExpectOnePrize();
}

TYPED_TEST(LastFight, IsPaidOnceWhenTheServerIsKilled) {
    this->Begin();
    this->FightOn();
    this->_player->Update();
    this->EndAndKillServer();
    this->ComeBack();
    this->ExpectOnePrize();
}

TYPED_TEST(LastFight, IsPaidWhenNewRulesTakeTheContestOut) {
    this->Begin();
    this->FightOn();
    this->_player->Update();
    this->TakeOut();
    // Lets the server run once under the new rules, while the contest has not yet reached its end.
    this->Pass(1);
    this->End();
    this->ExpectOnePrize();
}

// For the contests that have a calendar. The titan hunt and the war have none, so there is no
// entry to move.
template <class T>
class MovedFight : public T {};
using MovableContests = testing::Types<EventContest, TournamentContest, SeasonContest, IslandContest>;
TYPED_TEST_SUITE(MovedFight, MovableContests);

TYPED_TEST(MovedFight, CountsWholeWhenTheContestEnds) {
    constexpr int64_t Day = 86'400;
    this->Begin();
    this->_player->Disconnect();
    this->ChangeCalendar(Day);
    this->Pass(1);
    this->FightOn();
    // Reaches the old end, at which the moved contest must still be running. A day later its new
    // end has come as well.
    this->End();
    this->ComeBack();
    EXPECT_EQ(this->Prizes().size(), 0u) << "it goes on";
    this->Pass(Day);
    this->End();
    this->ExpectOnePrize();
}

// The server that comes back has the shipped rules again.
TYPED_TEST(MovedFight, IsPaidOnceWhenAKilledServerComesBackWithOtherRules) {
    this->Begin();
    this->FightOn();
    this->_player->Update();
    // EndAndKillServer passes this hour too, so the first prize is paid at the moved end.
    this->ChangeCalendar(3600);
    this->Pass(1);
    this->EndAndKillServer();
    this->ComeBack();
    this->End();
    const auto prizes = this->Prizes();
    ASSERT_EQ(prizes.size(), 1u);
    // Prizes() finds only results with the moved start time. The restarted server knows the
    // contest by its shipped time and could pay under that one, so here the operations are counted
    // by type alone.
    EXPECT_EQ(GLH::Where(this->Stored().PendingOperations,
                         [&](const auto& pending) { return pending->OperationType() == prizes[0]->OperationType(); })
                  .size(),
              1u);
}

TYPED_TEST(LastFight, CountsWholeForWhoeverLeavesHisAllianceAfterTheEnd) {
    this->Begin();
    this->_player->Disconnect();
    this->FightOn();
    this->End();
    // He is dismissed between the end and his return, so his result arrives when he no longer
    // belongs to the alliance he fought for.
    Alliances(this->_server->World()).Dismiss(this->Alliance(), this->Stored());
    this->ComeBack();
    this->ExpectOnePrize();
}

// The contest is over, and only waits for him.
TYPED_TEST(LastFight, CountsWholeForWhoeverIsKickedInIt) {
    constexpr int64_t SecondsToTheEnd = 600;  // at most
    this->Begin();
    // The contests begin their fights at most ten minutes before the end, so after this the end
    // has come, while his fight is still open.
    this->Pass(SecondsToTheEnd);
    Alliances(this->_server->World()).Dismiss(this->Alliance(), this->Stored());
    this->FightOn();
    this->_player->Update();
    EXPECT_FALSE(this->_player->Conflict);
    this->End();
    this->ExpectOnePrize();
}

TYPED_TEST(LastFight, CountsWholeWhenTheNextHasBegunAndHeHasSignedUpForIt) {
    this->Begin();
    this->_player->Disconnect();
    this->FightOn();
    this->End();
    this->BeginNext();
    // For the events and tournaments this happens before his old result has been sent, so two
    // contests of one kind meet in his state. The others have nothing to sign up for.
    this->SignUpForNext();
    this->ComeBack();
    this->ExpectOnePrize();
}

TEST_F(EventContest, IsPaidWhenNewRulesTakeOutTheLineThatHeHasPlayed) {
    Begin();
    FightOn();
    _player->Update();
    // The last progress in his state belongs to the quest line that Begin started.
    TakeOutOf("quests.questLines", *_player->State->Quests->QuestProgresses.Values().ToList().back()->ConfigId);
    End();
    ExpectOnePrize();
}

// Else his own state would close it as one that he has not played.
TEST_F(EventContest, IsPlayedAlsoWhenItsLinesGoBeforeTheScoreComes) {
    Begin();
    FightOn();
    _player->Update();
    TakeOutLinesOf("heist");
    FollowRules();
    _player->TakeOver();
    EXPECT_TRUE(_player->State->Events->CurrentEvents().Item("heist")->HasStarted);
}

// He has no fight in it, and the server hears of him only when the next one is over, too.
TEST_F(SeasonContest, IsPaidByItsOwnStandingsToWhoeverHasJoinedItWithoutALine) {
    // Begin is not called, so _season stays empty; this works because the prize is recognised by
    // its type and checked against the world's trophies.
    GoTo(Rules().Raids->GetCurrentSeason(_clock)->EndTime() + 1);
    _player->Disconnect();
    // Applied after the line is gone, so the server cannot know that he joined.
    _player->Apply(std::make_shared<StartRaidSeasonOperation>());
    for (int32_t season = 0; season < 2; season++) {
        // One second before the end and then two seconds on, which is one second past it. The
        // second round does the same with the following season, which is by then the current one.
        GoTo(Rules().Raids->GetCurrentSeason(_clock)->EndTime() - 1);
        Pass(2);
    }
    ComeBack();
    ExpectOnePrize();
}

// With something that waits in it (tests/server/records/).
TYPED_TEST(LastFight, IsPaidFromTheRecordOfAnEarlierBuild) {
    this->Begin();
    this->_player->Disconnect();
    this->FightOn();
    this->End();
    // Read now, because the stored player cannot be asked once the server is gone.
    const std::string name = this->Record() + ".json", id = this->Stored().PlayerId;
    // The path is relative, so the tests have to run from the root of the project.
    const std::string record = ReadFile("tests/server/records/" + name).value();
    this->_server.reset();
    // Both the record and its copy are replaced; otherwise the server would find two that differ.
    // The placeholder in them becomes this player's id, so that the waiting contest is his.
    for (const char* copy : {"", ".copy"})
        WriteFile((this->_folder.Path / "world" / name).string() + copy,
                  std::regex_replace(record, std::regex("PLAYER"), id));
    this->StartServer();
    this->ComeBack();
    this->ExpectOnePrize();
    const auto files = std::filesystem::directory_iterator(this->_folder.Path / "world");
    const auto isIt = [&](const auto& file) { return file.path().filename().string().starts_with(this->Record()); };
    // Just the record and its copy may begin with this name. A file set aside under a longer name
    // would be a third, and would mean that the old record was not understood.
    EXPECT_EQ(std::count_if(begin(files), end(files), isIt), 2) << "none was put aside as damaged";
}

}  // namespace
}  // namespace morvik
