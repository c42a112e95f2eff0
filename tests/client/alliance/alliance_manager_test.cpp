/*
 * Runs the client's AllianceManager inside a played game, against a server in the same process,
 * and checks what it believes after requests, pushes and lost connections. Text commands given to
 * Play drive screens, server and clock; the tests also reach straight into the server's World to
 * change records behind the client's back. Push sends one server message and waits until it has
 * been handled, so a check may follow at once. Requests made directly on the manager are answered
 * later, and need a "wait" before their results are read.
 */
#include "client/alliance/alliance_manager.h"

#include <gtest/gtest.h>

#include "client/session/server_connector.h"
#include "core/time/game_time.h"
#include "engine/scene/world.h"
#include "net/messages/alliance_messages.h"
#include "net/messages/hex_map_messages.h"
#include "net/messages/war_messages.h"
#include "rules/social/profile/player_info.h"
#include "rules/social/profile/profile_state.h"
#include "screens/social/alliance/alliance_activity.h"
#include "server/alliance/alliances.h"
#include "server/game_server.h"
#include "tests/played_game.h"

namespace morvik {
namespace {

// The player is a member of the first made-up alliance, with seven others.
class AllianceManagerTest : public PlayedGameTest {
protected:
    // Joining brings up a dialog over the base; it is tapped away here so that the tests begin
    // with Base on top.
    AllianceManagerTest() {
        StartAsVeteran();
        Play("wait 1; server alliance join 1");
        Play("tap :CollectBundleItemsDialog/Buttons/:GenericButton; expect top Base");
    }
    static AllianceManager& Manager() { return *engine::World::Current().FindFirst<AllianceManager>(); }
    // The player under test is found as the first one online. The result of the search is
    // dereferenced unchecked, so somebody has to be online.
    ServerPlayer& Self() { return **std::ranges::find(_game->Server().World().Players(), true, &ServerPlayer::Online); }

    // The wait gives the message time to travel and be handled; without it the next check would
    // still see the old state.
    void Push(const ServerToClientMessage& message) {
        _game->Server().World().Notify(Self(), message);
        Play("wait 1.2");
    }
    // The members, if the cache has them.
    static std::optional<AllianceManager::Members> MembersAtOnce() {
        // The answer is shared with the callback because that may run after this function has
        // returned, when the cache was too old. Asking is not free of effects: with an old cache
        // it starts a fetch, whose reply fills the cache a little later.
        const auto answer = std::make_shared<std::optional<AllianceManager::Members>>();
        Manager().GetMembersForCurrentAlliance([answer](const auto& members) { *answer = members; });
        return *answer;
    }
    // Builds the info that rank requests take from the cached member at this place. It throws when
    // the cache is too old or the place is beyond the list, so load the members shortly before.
    static PlayerInfo Fellow(size_t place) {
        const AllianceMember member = MembersAtOnce().value().at(place);
        PlayerInfo info;
        info.Id = member.Id;
        info.AllianceMembership = {{}, member.Rank, member.JoinedAt};
        return info;
    }
    static AllianceWarPlayer Fighter(const std::string& id, int32_t health, int32_t initialHealth) {
        AllianceWarPlayer player;
        player.Id = id;
        player.WarEnergyLeft = 3;
        AllianceWarTeamMember& hero = player.TeamData.TeamMembers.emplace_back();
        hero.OwnedIds.OwnedHeroId = "1";
        hero.CurrentHealth = health;
        hero.InitialHealth = initialHealth;
        return player;
    }
    // A war that starts now, with the player's alliance as 1. The health values matter to the
    // expected points: "wounded" has 5000 of 10000 left, "down" has 0 of 90000.
    AllianceWarPushNotification War() {
        AllianceWarPushNotification push;
        AllianceWarClientState& war = *(push.WarState = std::make_shared<AllianceWarClientState>());
        war.Alliance1Id = 1;
        war.Alliance2Id = war.EnemyAlliance.Id = 2;
        war.StartTime = GameTime::ServerTimeSeconds();
        war.Duration = 1000;
        war.WarRuleConfigId = "heal";
        war.AddAlliancePlayer(1, Fighter(Self().PlayerId, 1000, 1000));
        war.AddAlliancePlayer(2, Fighter("wounded", 5000, 10000));
        war.AddAlliancePlayer(2, Fighter("down", 0, 90000));
        return push;
    }
};

// The failed check after 61 seconds is itself the request that refills the cache, which is why one
// more second is enough for the next check to succeed.
TEST_F(AllianceManagerTest, MembersAreKeptForAMinuteAndOutlastAFailedFetch) {
    EXPECT_EQ(MembersAtOnce().value().size(), 8u);
    Play("wait 61");
    EXPECT_FALSE(MembersAtOnce());
    Play("wait 1");
    EXPECT_TRUE(MembersAtOnce());

    auto& atServer = *Alliances(_game->Server().World()).Find(1);
    atServer.Id = 99;  // the server knows the client's alliance no more, and tells him of no other
    atServer.Members.clear();
    // Without this the fresh cache would answer, and the server's refusal would not be met.
    Manager().MarkAllianceMembersAsDirty();
    size_t told = 0;
    Manager().GetMembersForCurrentAlliance([&](const auto& members) { told = members.size(); });
    Play("wait 1");
    EXPECT_EQ(told, 8u);
    EXPECT_GT(Manager().GetCurrentPlayerJoinedAt(), 0);
    // The old list was handed out, but the failure has not made it fresh: the next asker has to
    // wait for the server again.
    EXPECT_FALSE(MembersAtOnce());
}

TEST_F(AllianceManagerTest, ANewMembersNameIsAskedFor) {
    Play("server alliance visitor; wait 2");
    World& world = _game->Server().World();
    AllianceRecord& atServer = *Alliances(world).Find(1);
    ServerPlayer& newcomer = *world.FindPlayer(atServer.Members.back().PlayerId);
    std::string name;
    const auto ask = [&] {
        Manager().GetMemberName(newcomer.PlayerId, [&](const std::string& told) { name = told; });
        Play("wait 1");
    };
    const AllianceRecord whole = atServer;
    atServer.Id = 99;  // the server refuses to answer this time
    atServer.Members.clear();
    ask();
    EXPECT_EQ(name, "Former member");
    atServer = whole;
    ask();
    EXPECT_EQ(name, world.StateOf(newcomer).Profile->Name);
}

TEST_F(AllianceManagerTest, QuickRequestsGetTheirOwnAnswers) {
    Play("server alliance rank Leader; wait 1");
    Manager().ReloadAllianceMembers();
    Play("wait 1");
    // These infos are read before the requests, since a kick changes the list. The stranger copies
    // a real member and differs in his id, so his rank and membership look ordinary.
    const PlayerInfo coleader = Fellow(1), kicked = Fellow(3), gone = [] {
        PlayerInfo stranger = Fellow(4);
        stranger.Id = "nobody";
        return stranger;
    }();
    std::vector<std::string> answers;
    const auto note = [&](const std::string& answer) { answers.push_back(answer); };
    // No wait stands between the three requests, so they are under way together; each answer must
    // still reach its own callback, in the order of asking. Demoting the member at place 3 removes
    // him, which takes the count from 8 to 7.
    Manager().DemoteMember(
        gone, [&] { note("wrong"); }, note);
    Manager().DemoteMember(
        kicked, [&] { note("kicked"); }, note);
    Manager().PromoteMember(
        coleader, [&] { note("promoted"); }, note);
    Play("wait 2");
    EXPECT_EQ(answers, (std::vector<std::string>{"not_a_member", "kicked", "promoted"}));
    EXPECT_EQ(Manager().CurrentAlliance->MembersCount, 7);
    // Promoting the coleader handed him the lead, so the player has stepped down to Coleader. The
    // same promotion now throws at once instead of calling back.
    EXPECT_EQ(Manager().CurrentAlliance->Rank, AllianceRank::Coleader);
    EXPECT_THROW(Manager().PromoteMember(coleader, {}, {}), GameLogicException);
}

TEST_F(AllianceManagerTest, APinnedMessageLeavesWhatAnotherOfficerChangedMeanwhile) {
    Play(
        "server alliance rank Coleader; wait 1; open featured-message; tap Viewing/Edit; tap Editing/Input; type ! "
        "return");
    // Another officer's change reaches the client while the editor is open. Saving the message
    // afterwards must not write back the requirement that was in force when editing began.
    Alliances alliances(_game->Server().World());
    alliances.Find(1)->TrophyRequirement = 400;
    alliances.PushData(*alliances.Find(1));
    Play("wait 2; tap Editing/Save; wait 1");
    EXPECT_EQ(alliances.Find(1)->TrophyRequirement, 400);
    EXPECT_TRUE(alliances.Find(1)->FeaturedMessage.value().ends_with("everybody!!"));
}

TEST_F(AllianceManagerTest, TheWarFollowsItsPushesAndEndsWithTheMembership) {
    Push(AllianceWarDisconnectedNotification());
    EXPECT_TRUE(Manager().WarTemporarilyDisabled());
    Push(War());
    EXPECT_FALSE(Manager().WarTemporarilyDisabled());
    EXPECT_TRUE(Manager().WarPreparationActive());
    // The fighter carries 3 energy from the start, but it counts as 0 until the war leaves its
    // preparation.
    EXPECT_EQ(Manager().WarEnergyLeft(), 0);
    Push(StartAllianceWarNotification());
    EXPECT_EQ(Manager().WarEnergyLeft(), 3);
    EXPECT_TRUE(Manager().ShouldShowWarIndicator());
    EXPECT_EQ(Manager().GetAllianceWarBattlePoints("wounded", false), 50);
    // The bonus goes by the initial health, since "down" has none left: 90000 gives 450.
    EXPECT_EQ(Manager().GetAllianceWarVictoryBonusPoints("down", false), 450);

    std::vector<std::string> revived;
    const Subscription watching = Manager().OnWarPlayerUpdated.Subscribe(
        [&](const std::string& id, bool isBack) { revived.push_back(id + (isBack ? "+" : "-")); });
    // Each gets 10 health. "down" had 0 and so is back, "wounded" had 5000 and is merely updated,
    // and "nobody" is not in the war and raises no event.
    for (const char* id : {"down", "wounded", "nobody"}) {
        AllianceWarPlayerUpdatedNotification update;
        update.Player = Fighter(id, 10, 10);
        Push(update);
    }
    EXPECT_EQ(revived, (std::vector<std::string>{"down+", "wounded-"}));

    Play("server alliance rank Elder; wait 1");
    EXPECT_TRUE(Manager().TimeOfWarActive());
    Play("server alliance join 2; wait 1");
    // A late start message must not revive the war of the alliance that he has left.
    Push(StartAllianceWarNotification());
    EXPECT_FALSE(Manager().WarState);
}

TEST_F(AllianceManagerTest, AMoveOnTheHexMapTellsItsCostAndStrangersArePassedOver) {
    HexMapPlayerMovedNotification move;
    move.Player.Id = Self().PlayerId;
    move.Player.EnergyLeft = 10;
    HexMapPushNotification map;
    map.HexMapState = std::make_shared<HexMapClientState>();
    // The map gets its own copy of the player, so lowering the energy in the move below leaves the
    // 10 to compare with: 10 - 7 gives the cost of 3.
    map.HexMapState->Players.Add(move.Player.Id, std::make_shared<HexMapPlayerState>(move.Player));
    map.HexMapState->StartTime = GameTime::ServerTimeSeconds();
    map.HexMapState->Duration = 1000;
    Push(map);
    EXPECT_TRUE(Manager().HexMapEventApproaching());
    Push(StartHexMapNotification());

    std::vector<int32_t> costs;
    const Subscription watching = Manager().OnHexMapPlayerMoved.Subscribe(
        [&](const auto&, const auto&, int32_t cost, const auto&, bool) { costs.push_back(cost); });
    move.Player.EnergyLeft = 7;
    Push(move);
    // A stranger's move and two messages without a player filled in must add no cost.
    move.Player.Id = "nobody";
    Push(move);
    Push(HexMapPlayerEnergyAddedNotification());
    Push(HexMapChestCollectedNotification());
    EXPECT_EQ(costs, std::vector{3});
    EXPECT_EQ(Manager().HexMapEnergyLeft(), 7);
    Play("skip 1000; wait 1");
    EXPECT_TRUE(Manager().HexMapEventFinished());
}

// Other servers may say nothing at a login of what there is no more.
TEST_F(AllianceManagerTest, WhatNoLoginTellsOfAnyMoreIsGone) {
    const auto& changed = engine::World::Current().FindFirst<ServerConnector>()->OnMainServiceConnectionChanged;
    HexMapPushNotification map;
    map.HexMapState = std::make_shared<HexMapClientState>();
    map.HexMapState->Duration = 1000;
    // Told means that war and map arrive between the loss of the connection and its return;
    // otherwise they arrived before the loss. Right after the return both are still there in
    // either case, and only time removes what was not mentioned.
    for (const bool isTold : {true, false}) {
        map.HexMapState->StartTime = GameTime::ServerTimeSeconds();
        if (isTold) changed.Fire(false);
        Push(War());
        Push(map);
        if (!isTold) changed.Fire(false);
        changed.Fire(true);
        EXPECT_TRUE(Manager().WarCreated() && Manager().HexMapEventCreated());
        Play("skip 1000; wait 1");
        EXPECT_EQ(Manager().WarCreated(), isTold);
        EXPECT_EQ(Manager().HexMapEventCreated(), isTold);
    }

    Alliances alliances(_game->Server().World());
    alliances.PushData(*alliances.Find(1));
    Play("wait 1");
    std::erase_if(alliances.Find(1)->Members,
                  [&](const MemberRecord& member) { return member.PlayerId == Self().PlayerId; });
    // The server has dropped him without a word. In the first pass the alliance was pushed since
    // the last login, so a reload without him does not end the membership; after a reconnection
    // that brings no such push, the same reload does.
    for (const bool isMember : {true, false}) {
        Manager().ReloadAllianceMembers();
        Play("wait 1");
        EXPECT_EQ(Manager().AllianceJoined(), isMember);
        changed.Fire(false);
        changed.Fire(true);
    }
}

TEST_F(AllianceManagerTest, ARefusedWarTabFallsBackToTheMembersOnce) {
    Play("open alliance War; wait 1");
    AllianceActivity& screen = *engine::World::Current().FindFirst<AllianceActivity>();
    EXPECT_EQ(screen.CurrentTabType, TabType::AllianceWar);
    Push(AllianceWarDisconnectedNotification());
    // Set by hand, so that the refusal meets a screen that still wants the war tab. A single
    // "back" must then uncover Alliance, which a second message on top would prevent.
    screen.CurrentTabType = TabType::AllianceWar;
    Play("back; open alliance War; expect see \"~war cannot be reached\"; back; wait 1; expect top Alliance");
    EXPECT_EQ(screen.CurrentTabType, TabType::AllianceMembers);
}

}  // namespace
}  // namespace morvik
