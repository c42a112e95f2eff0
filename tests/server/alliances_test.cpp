/*
 * Lets several players send alliance requests to a real server in the same process and checks its
 * refusals, the ranks, the feeds and what is left for absent players. Ask sends one request and
 * returns the refusal, where an empty text means that it was accepted. Settings, To, About and
 * Move build the requests. RankOf, FeedOf and Stored then read the result from the server's world
 * and not from the client. Numbers of alliances follow the order of founding, so the first one
 * founded in a test is 1.
 */
#include "server/alliance/alliances.h"

#include <gtest/gtest.h>

#include "core/json/eva/eva3.h"
#include "net/messages/alliance_messages.h"
#include "net/wire/handshake.h"
#include "rules/shop/shop_operations.h"
#include "rules/social/inbox/inbox_operations.h"
#include "rules/social/inbox/inbox_state.h"
#include "rules/state/pending_operation_type.h"
#include "tests/server/test_player.h"
#include "tests/tools/run_tool.h"

namespace morvik {
namespace {

using enum AllianceRank;

class AlliancesTest : public testing::Test {
protected:
    AlliancesTest() { StartServer(); }
    // Players go while the server they are connected to still stands.
    ~AlliancesTest() override { _players.clear(); }

    // Also serves as a restart. Everybody disconnects, the old server goes, and a new one opens
    // the same folder, so whatever was saved is there again. The players are connected last, once
    // the server is ready for them.
    void StartServer(bool withMadeUpPlayers = false) {
        for (TestPlayer& player : _players) player.Disconnect();
        _server.reset();
        _server.emplace(GameServerSettings{.PlayersFolder = _folder.Path,
                                           .ConfigurationFolder = "assets/rules",
                                           .Now = [this] { return _clock; },
                                           .HasMadeUpPlayers = withMadeUpPlayers,
                                           .TakesStates = true});
        _server->Command("player veteran");
        for (TestPlayer& player : _players) player.Connect(*_server);
    }
    TestPlayer& NewPlayer() { return _players.emplace_back(*_server, _clock); }
    ServerPlayer& Stored(const TestPlayer& player) {
        return **std::ranges::find(_server->World().Players(), player.DeviceId, &ServerPlayer::DeviceId);
    }
    // Made anew for each question, because a restart replaces the world it looks at.
    Alliances All() { return Alliances(_server->World()); }
    AllianceRank RankOf(const TestPlayer& player) {
        const auto membership = All().MembershipOf(Stored(player));
        // None stands for a player without an alliance, so tests can compare ranks without
        // checking for membership first.
        return membership ? membership->Rank : None;
    }
    std::vector<std::string> FeedOf(const TestPlayer& player) {
        std::vector<std::string> types;
        for (const AllianceEvent& event : All().Of(Stored(player))->Feed) types.push_back(event.Type);
        return types;
    }

    // The server's refusal, or nothing.
    static std::string Ask(TestPlayer& player, const ClientToServerMessage& request) {
        // Clears the last refusal, or a request that is accepted would seem to fail for the old
        // reason.
        player.Error.clear();
        player.Send(request);
        return player.Error;
    }
    template <class Request = CreateAllianceRequest>
    static Request Settings(const std::string& name, AllianceType type = AllianceType::Open, int32_t trophies = 0) {
        Request request;
        request.Name = name;
        request.Type = type;
        request.RequiredTrophiesToJoin = trophies;
        return request;
    }
    template <class Request = JoinAllianceRequest>
    static Request To(int32_t allianceId) {
        Request request;
        request.AllianceId = allianceId;
        return request;
    }
    template <class Request>
    Request About(const TestPlayer& player) {
        Request request;
        request.PlayerId = Stored(player).PlayerId;
        return request;
    }
    // seenRank is the rank that the sender believes the member to have. The server compares it
    // with the real one and answers "rank_changed" if they differ, so a request based on an old
    // list does no harm.
    template <class Request>
    Request Move(const TestPlayer& member, AllianceRank seenRank) {
        Request request;
        request.MemberId = Stored(member).PlayerId;
        request.CurrentRank = seenRank;
        return request;
    }
    using Promotion = PromoteAllianceMemberRequest;
    using Demotion = DemoteAllianceMemberRequest;

    int64_t _clock = 830'000'000;
    ScratchFolder _folder;
    std::optional<GameServer> _server;
    // A deque, because tests keep references to several players: adding one at the end leaves the
    // references to the others valid, which a vector would not.
    std::deque<TestPlayer> _players;
};

TEST_F(AlliancesTest, FoundingCostsGemsAndOutlastsARestart) {
    TestPlayer &ann = NewPlayer(), &bob = NewPlayer();
    const int32_t gems = ann.State->Gold;
    // What can't be seen doesn't count towards the length: the first name has one visible letter,
    // the second consists of four blank-looking fillers.
    EXPECT_EQ(Ask(ann, Settings(" a\n\u202E ")), "name_too_short");
    EXPECT_EQ(Ask(ann, Settings("ㅤㅤㅤㅤ")), "name_too_short");
    EXPECT_EQ(Ask(ann, Settings(std::string(25, 'a'))), "name_too_long");
    // The refused attempts have left no charge behind; the accepted one below costs 50.
    EXPECT_TRUE(ann.Pending.empty());
    EXPECT_EQ(Ask(ann, Settings("Owls", AllianceType::Open, 4000)), "");
    ann.TakeOver();
    ann.Update();
    EXPECT_EQ(ann.State->Gold, gems - 50);
    EXPECT_EQ(Ask(ann, Settings("Larks")), "already_in_alliance");
    // "OWLS " is the same name as "Owls": neither case nor a space at the end makes it a new one.
    EXPECT_EQ(Ask(bob, Settings("OWLS ")), "name_taken");
    EXPECT_EQ(Ask(bob, To(1)), "not_enough_trophies");
    EXPECT_EQ(Ask(bob, To(2)), "not_found");

    // Applies to players who are made from here on; the two above stay veterans.
    _server->Command("player new");
    EXPECT_EQ(Ask(NewPlayer(), Settings("Chicks")), "level_too_low");

    StartServer();
    EXPECT_EQ(RankOf(ann), Leader);
    EXPECT_EQ(std::ranges::count(ann.Frames, "UpdateAllianceDataNotification"), 1);
}

TEST_F(AlliancesTest, WhomTheServerHasLostStillLeadsHisAlliance) {
    ASSERT_EQ(Ask(NewPlayer(), Settings<CreateAllianceRequest>("Lost and Found")), "");
    RegistrationRequest request;
    request.InitialProgress = _players.back().State;
    // Progress and file name are taken from the player before he is removed from the list.
    const std::string file = (_folder.Path / (_players.back().DeviceId + ".json")).string();
    _players.pop_back();
    // The server has to be gone before the files are deleted, since a running one could write them
    // again. The copy is deleted too, or the player could be restored from it.
    _server.reset();
    for (const char* copy : {"", ".copy"}) ASSERT_TRUE(std::filesystem::remove(file + copy));
    StartServer();
    // The same progress registers twice. The first newcomer gets the leader's place back, the
    // second finds it taken and belongs to no alliance.
    for (const AllianceRank expected : {Leader, None}) {  // the place is taken once
        GameServer::Client client(*_server);
        client.Receive(JsonHandler::Write(request));
        const auto membership = All().MembershipOf(*_server->World().Players().back());
        EXPECT_EQ(membership ? membership->Rank : None, expected);
    }
}

TEST_F(AlliancesTest, NobodyActsBeyondHisRankOrHisAlliance) {
    TestPlayer &leader = NewPlayer(), &elder = NewPlayer(), &member = NewPlayer(), &stranger = NewPlayer();
    Ask(leader, Settings("Owls"));
    Ask(elder, To(1));
    Ask(member, To(1));
    EXPECT_EQ(Ask(leader, Move<Promotion>(elder, Member)), "");
    // The elder was a Member when the first request was sent and is an Elder now, so repeating it
    // doesn't promote him twice.
    EXPECT_EQ(Ask(leader, Move<Promotion>(elder, Member)), "rank_changed");
    EXPECT_EQ(Ask(elder, Move<Promotion>(member, Member)), "rank_too_low");
    // The rank named here is wrong, and that is what the server reports, although an elder
    // couldn't demote a leader anyway.
    EXPECT_EQ(Ask(elder, Move<Demotion>(leader, Member)), "rank_changed");
    EXPECT_EQ(Ask(member, Move<Demotion>(elder, Elder)), "rank_too_low");
    EXPECT_EQ(Ask(elder, Settings<UpdateAllianceRequest>("Mine")), "rank_too_low");
    EXPECT_EQ(Ask(stranger, Move<Demotion>(member, Member)), "not_in_alliance");
    // With an alliance of his own the stranger passes the first check, and the refusal changes
    // from "not_in_alliance" to "not_a_member".
    Ask(stranger, Settings("Larks"));
    EXPECT_EQ(Ask(stranger, Move<Demotion>(member, Member)), "not_a_member");
    EXPECT_EQ(Ask(leader, About<AcceptJoinAllianceRequest>(NewPlayer())), "no_request");

    auto note = About<SendPrivateMessageRequest>(member);
    // Messages are chosen from templates. Free text is refused even to the leader, and a known
    // template is refused to an elder.
    note.TemplateMessageId = "anything I like";
    EXPECT_EQ(Ask(leader, note), "unknown_message");
    note.TemplateMessageId = "alliance.template.welcome";
    EXPECT_EQ(Ask(elder, note), "rank_too_low");
    EXPECT_EQ(Ask(leader, note), "");
    member.Receive();
    ASSERT_EQ(member.Pending.size(), 1u);
    EXPECT_EQ(member.Pending[0]->OperationType(), PendingOperationType::IncomingMail);

    // There is no rank below Member, so this demotion puts him out of the alliance.
    EXPECT_EQ(Ask(elder, Move<Demotion>(member, Member)), "");
    EXPECT_EQ(RankOf(member), None);
}

TEST_F(AlliancesTest, ThereIsAlwaysOneLeaderUntilTheLastOneGoes) {
    TestPlayer &ann = NewPlayer(), &bob = NewPlayer(), &cid = NewPlayer();
    Ask(ann, Settings("Owls"));
    Ask(bob, To(1));
    Ask(cid, To(1));
    // Three promotions lead from Member over Elder and Coleader to Leader. The last one hands the
    // alliance over, so ann steps down to Coleader in the same request.
    for (const AllianceRank rank : {Member, Elder, Coleader}) Ask(ann, Move<Promotion>(cid, rank));
    EXPECT_EQ(std::tuple(RankOf(ann), RankOf(cid)), std::tuple(Coleader, Leader));
    Ask(cid, LeaveAllianceRequest());
    // When the leader leaves, the highest remaining rank follows: ann as Coleader comes before
    // bob, who is a Member.
    EXPECT_EQ(std::tuple(RankOf(ann), RankOf(bob), RankOf(cid)), std::tuple(Leader, Member, None));
    Ask(ann, LeaveAllianceRequest());
    EXPECT_EQ(RankOf(bob), Leader);
    Ask(bob, LeaveAllianceRequest());
    EXPECT_TRUE(All().Existing().empty());
    // Leaving without being in an alliance is accepted and changes nothing.
    EXPECT_EQ(Ask(bob, LeaveAllianceRequest()), "");
}

TEST_F(AlliancesTest, AnAcceptedRequestWithdrawsTheOthers) {
    TestPlayer &owl = NewPlayer(), &lark = NewPlayer(), &applicant = NewPlayer();
    Ask(owl, Settings("Owls", AllianceType::InviteOnly));
    Ask(lark, Settings("Larks", AllianceType::InviteOnly));
    // An alliance that takes people by invitation can't be joined directly; the applicant has to
    // send a request instead.
    EXPECT_EQ(Ask(applicant, To(1)), "type_changed");
    for (const int32_t id : {1, 2}) EXPECT_EQ(Ask(applicant, To<RequestJoinAllianceRequest>(id)), "");
    EXPECT_EQ(Ask(applicant, To<RequestJoinAllianceRequest>(1)), "already_requested");
    EXPECT_EQ(Ask(owl, About<AcceptJoinAllianceRequest>(applicant)), "");
    EXPECT_EQ(Ask(lark, About<AcceptJoinAllianceRequest>(applicant)), "already_in_alliance_other");
    // The first "join" is the founder's own, the last one the applicant's. In the other alliance
    // his request is marked as invalidated, so its leader no longer finds an open one.
    EXPECT_EQ(FeedOf(owl),
              (std::vector<std::string>{"join", "join_request_received", "join_request_accepted", "join"}));
    EXPECT_EQ(FeedOf(lark), (std::vector<std::string>{"join", "join_request_received", "join_request_invalidated"}));
}

TEST_F(AlliancesTest, ARequestOutlastsAllNewsAndIsTurnedDownWhenNobodyIsLeftToAnswer) {
    TestPlayer &owl = NewPlayer(), &applicant = NewPlayer(), &late = NewPlayer();
    Ask(owl, Settings("Owls", AllianceType::InviteOnly));
    for (TestPlayer* player : {&applicant, &late}) Ask(*player, To<RequestJoinAllianceRequest>(1));
    // Three times as much news as the feed holds pushes out whatever may be pushed out. The length
    // stays at the limit, yet both open requests are still there.
    for (size_t news = 0; news < 3 * Alliances::FeedLength; news++) {
        _clock++;
        All().Announce(*All().Find(1), AllianceEventType::LevelUp, &Stored(owl));
    }
    EXPECT_EQ(All().Find(1)->Feed.size(), Alliances::FeedLength);
    EXPECT_EQ(std::ranges::count(FeedOf(owl), AllianceEventType::JoinRequestReceived), 2);
    EXPECT_EQ(Ask(owl, About<AcceptJoinAllianceRequest>(applicant)), "");
    EXPECT_EQ(RankOf(applicant), Member);

    // With the last member the alliance ends, and the one who still waits for an answer is told so
    // by a popup when he next comes.
    for (TestPlayer* member : {&owl, &applicant}) Ask(*member, LeaveAllianceRequest());
    ASSERT_EQ(Stored(late).PendingOperations.size(), 1u);
    EXPECT_EQ(Stored(late).PendingOperations[0]->OperationType(), PendingOperationType::ShowPopup);
}

TEST_F(AlliancesTest, AFullAllianceTakesNobodyIn) {
    TestPlayer &owl = NewPlayer(), &applicant = NewPlayer();
    Ask(owl, Settings("Owls", AllianceType::InviteOnly));
    Ask(applicant, To<RequestJoinAllianceRequest>(1));
    auto& members = All().Of(Stored(owl))->Members;
    // Fills the list up to 100 with copies of the owner's record, which spares the test 99 more
    // players.
    members.resize(100, members[0]);
    EXPECT_EQ(Ask(owl, About<AcceptJoinAllianceRequest>(applicant)), "full");
    EXPECT_EQ(RankOf(applicant), None);
}

TEST_F(AlliancesTest, WhomHisFellowsFloodWithGiftsComesBackAndLosesNone) {
    TestPlayer &ann = NewPlayer(), &bob = NewPlayer();
    ASSERT_EQ(Ask(ann, Settings("Givers")), "");
    ann.TakeOver();
    ASSERT_EQ(Ask(bob, To(1)), "");
    // Twenty letters of 30,000 characters make 600,000 in all, far more than one visit is meant to
    // deliver. Bob leaves after they are sent, so the gifts below pile up while he is away.
    for (int i = 0; i < 20; i++) _server->Command("mail text Hello " + std::string(30'000, 'a'));
    bob.Disconnect();
    constexpr int32_t Gifts = 250, GemsInEach = 20;
    for (int i = 0; i < Gifts; i++) {
        const auto purchase = std::make_shared<PurchaseProductOperation>();
        purchase->ProductId = "com.zorvane.morvik.party_offer3";
        // A number of its own for each purchase, so that none is taken for a repetition of
        // another.
        purchase->TransactionId = std::to_string(i);
        ann.Apply(purchase);
    }
    // The purchases were applied to ann's state one by one and go to the server together here. No
    // conflict means that both sides arrived at the same state.
    ann.Update();
    ASSERT_FALSE(ann.Conflict);
    EXPECT_FALSE(ann.State->Inbox->GetMails().empty());  // everybody has a gift, and is told to look there

    // Whoever is in no alliance is offered it too.
    TestPlayer& loner = NewPlayer();
    const auto purchase = std::make_shared<PurchaseProductOperation>();
    purchase->ProductId = "com.zorvane.morvik.party_offer3";
    purchase->TransactionId = "alone";
    loner.Do(purchase);
    loner.Update();
    EXPECT_EQ(loner.State->Inbox->GetMails().size(), 1u);

    LoginRequest login;
    login.DeviceId = bob.DeviceId;
    login.AuthToken = bob.AuthToken;
    {
        // A bare connection instead of a TestPlayer, so that each message of the login can be
        // looked at. Each must fit into a buffer of the size that the client receives with;
        // encoding throws if it doesn't. The block closes the connection before bob connects
        // again.
        GameServer::Client connection(*_server);
        connection.Receive(JsonHandler::Write(login));
        connection.Receive(JsonHandler::Write(GetProgressRequest()));
        std::vector<uint8_t> frame(MainProtocol::ReceiveBufferSize);
        for (const JsonNode& message : connection.Outgoing) EXPECT_NO_THROW(JsonToEva3().Encode(frame, message));
    }

    int32_t gems = 0, visits = 0;
    // Begins with 1 just to get in, and ends after the first visit that finds an empty inbox. That
    // visit is counted too: two with mail and one without make 3.
    for (size_t mails = 1; mails > 0; visits++) {
        bob.Connect(*_server);
        bob.TakeOver();
        // A copy, since the deletions below change the inbox while the loop runs over it.
        const auto inbox = bob.State->Inbox->GetMails();
        mails = inbox.size();
        for (const auto& mail : inbox) {
            if (const auto* gift = dynamic_cast<const AllianceGiftMail*>(mail.get())) gems += gift->Donations[0].Amount;
            const auto deletion = std::make_shared<DeleteMailOperation>();
            deletion->MailId = mail->Id;
            bob.Apply(deletion);
        }
        bob.Update();
        ASSERT_FALSE(bob.Conflict);
        bob.Disconnect();
    }
    // 250 gifts of 20 gems are 5,000: none is lost between two visits and none is delivered twice.
    EXPECT_EQ(gems, Gifts * GemsInEach);
    EXPECT_EQ(visits, 3);  // the last one finds nothing
}

TEST_F(AlliancesTest, MadeUpPlayersAnswerRequestsAndVisitANewAlliance) {
    // Starts over with made-up players before the first TestPlayer is made. They own the first
    // alliances, which is why the applicant can ask to join number 3.
    StartServer(true);
    TestPlayer &applicant = NewPlayer(), &founder = NewPlayer();
    Ask(founder, Settings("Larks"));
    EXPECT_EQ(Ask(applicant, To<RequestJoinAllianceRequest>(3)), "");
    _clock += 60;
    _server->Tick();
    EXPECT_EQ(RankOf(applicant), Member);
    const std::vector<MemberRecord>& larks = All().Of(Stored(founder))->Members;
    // The founder and one visitor, who came within the same minute.
    EXPECT_EQ(larks.size(), 2u);

    // The server stands still with the closed game: whoever has asked and gone is a member since then.
    TestPlayer& hasty = NewPlayer();
    EXPECT_EQ(Ask(hasty, To<RequestJoinAllianceRequest>(3)), "");
    // Three days pass in a single tick. The answer to the request must still be dated within a
    // minute of the asking, and the last visitor within an hour, so the dates are not those of the
    // tick.
    const int64_t askedAt = _clock;
    _clock += 3 * 86'400;
    _server->Tick();
    EXPECT_LT(Present(All().MembershipOf(Stored(hasty))).JoinedAt, askedAt + 60);
    EXPECT_GT(larks.size(), 3u);
    EXPECT_LT(larks.back().JoinedAt, askedAt + 3600);

    TestPlayer& latest = NewPlayer();
    Ask(latest, To(All().Of(Stored(founder))->Id));
    Ask(founder, LeaveAllianceRequest());
    // The visitors joined before this player and hold places too, but the lead goes past them to
    // the real one.
    EXPECT_EQ(RankOf(latest), Leader) << "a made-up leader would hand nothing over";
}

}  // namespace
}  // namespace morvik
