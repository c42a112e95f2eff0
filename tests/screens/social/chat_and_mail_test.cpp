/*
 * Plays chat, inbox, profiles and join requests as a veteran whose game talks to a server in the
 * same process. Tests can hand lines and events straight to the ChatManager, change the server's
 * world directly, or act through the script. The first two show nothing on screen by themselves,
 * so a wait or an expect step follows where the screen has to catch up. Several tests leave out a
 * push or an answer on purpose, to see how the client copes with what it has not been told.
 */
#include <gtest/gtest.h>

#include "client/chat/chat_manager.h"
#include "client/content/localisation/language.h"
#include "client/services/user_settings.h"
#include "client/session/server_connector.h"
#include "core/time/game_time.h"
#include "engine/input/keyboard.h"
#include "engine/scene/world.h"
#include "net/messages/chat_messages.h"
#include "rules/social/alliance/alliance_event.h"
#include "rules/social/inbox/inbox_operations.h"
#include "rules/social/invites/virality_operations.h"
#include "rules/social/invites/virality_state.h"
#include "screens/social/chat/chat_view_controller.h"
#include "screens/social/inbox/inbox_activity.h"
#include "screens/social/profile/recent_activity.h"
#include "server/alliance/alliances.h"
#include "server/game_server.h"
#include "tests/played_game.h"

namespace morvik {
namespace {

class SocialScreensTest : public PlayedGameTest {
protected:
    SocialScreensTest() {
        StartAsVeteran();
        Play("wait 1");
        UserSettings::Settings().ChatHintShown = true;
    }
    void Join() {
        Play("server alliance join 1; tap :CollectBundleItemsDialog/Buttons/:GenericButton; expect top Base");
    }
    static ChatManager& Chat() { return *engine::World::Current().FindFirst<ChatManager>(); }
    World& Server() { return _game->Server().World(); }
    // Takes the first player who is online and does not check that there is one, so the game has
    // to be connected.
    ServerPlayer& Self() { return **std::ranges::find(Server().Players(), true, &ServerPlayer::Online); }

    // Hands the line to the ChatManager without passing the server. Alliance 0, the default,
    // stands for the global chat, and the name serves as the player's id too.
    static void Hear(int64_t time, const std::string& text, int32_t allianceId = 0, const std::string& name = "Pip") {
        chat::ServerChatRequest line;
        line.Time = time;
        line.Name = line.PlayerId = name;
        line.Text = text;
        line.AllianceId = allianceId;
        Chat().OnChatLine(line);
    }
    // A null source or target becomes an event without that player, not a player with an empty
    // name.
    static AllianceEvent Happening(int64_t time, const char* type, const char* source, const char* target = nullptr,
                                   std::vector<std::string> params = {}) {
        const auto player = [](const char* name) {
            PlayerData data;
            if (name) data.Id = data.Name = name;
            return name ? std::optional(data) : std::nullopt;
        };
        return {time, type, player(source), player(target), std::move(params)};
    }
};

TEST_F(SocialScreensTest, TheAlliancesFeedBecomesLines) {
    using enum ChatMessageType;
    Join();
    // Eight events leave four lines. Ann's request turns into the accepted one, Ben's is withdrawn
    // by the next batch, and Cleo's stays pending. The titan attack and the unknown type give no
    // line.
    Chat().OnAllianceEvents(
        {Happening(10, "join_request_received", "Ann", nullptr, {"hi"}),
         Happening(11, "join_request_received", "Ben", nullptr, {"me too"}),
         Happening(12, "join_request_received", "Cleo", nullptr, {""}),
         Happening(13, "join_request_accepted", "Boss", "Ann"), Happening(14, "titan_attacked", "Ann"),
         Happening(15, "of_a_newer_game", "Ann"), Happening(16, "update_featured_message", "Boss", nullptr, {"False"}),
         Happening(17, "update_name", "{1}", nullptr, {"common.ok"})},
        true);
    Chat().OnAllianceEvents({Happening(18, "join_request_invalidated", nullptr, "Ben")}, false);
    Hear(19, "for another alliance", 2);

    const ChatManager::Lines& lines = Chat().AllChatMessages;
    std::vector<ChatMessageType> types;
    for (const auto& line : lines) types.push_back(line->MessageType);
    ASSERT_EQ(types, (std::vector{AcceptedJoinRequest, PendingJoinRequest, FeaturedMessageRemoved, System}));
    EXPECT_EQ(lines[0]->NameOfPlayerWhoReplied, "Boss");
    // The player is called {1} and the alliance common.ok: neither may be taken for a placeholder
    // or a text key.
    EXPECT_EQ(Language::GetText(lines[3]->Text), "[#!]{1}[#] has renamed the alliance to [#!]common.ok[#].");
    EXPECT_EQ(Chat().GetPendingAllianceMessagesCounter(), 1);

    // Events from before the oldest line go, but Cleo still waits for an answer of those who may give it.
    Play("server alliance rank Elder; wait 0.5");
    Hear(17, "first", 1);
    Hear(20, "second", 1);
    // The batch is empty, yet the checks after it expect the kept lines to fit the new rank. As
    // Elder the player sees Cleo's request of time 12 before the line of 17; as Member it is gone,
    // and the counter falls from 3 to 2.
    Chat().OnAllianceEvents({}, false);
    EXPECT_EQ(Chat().AllianceChatMessages.front()->ServerTime, 12);
    EXPECT_EQ(Chat().AllianceChatMessages[1]->ServerTime, 17);
    EXPECT_EQ(Chat().GetPendingAllianceMessagesCounter(), 3);
    Play("server alliance rank Member; wait 0.5");
    Chat().OnAllianceEvents({}, false);
    EXPECT_EQ(Chat().AllianceChatMessages.front()->ServerTime, 17);
    EXPECT_EQ(Chat().GetPendingAllianceMessagesCounter(), 2);
}

TEST_F(SocialScreensTest, AnAllianceIsJoinedInItsNewWayOnceItHasRefusedTheOldOne) {
    Play("open alliance; wait 1; tap List/Join; expect see JoinButtons/Join");
    // Changed on the server without a push, so the open page still offers Join. The refusal has to
    // bring the new type, after which the button is Request.
    for (const auto& alliance : Alliances(Server()).All()) alliance->Type = AllianceType::InviteOnly;
    Play("tap JoinButtons/Join; expect see \"~has just changed\"; back; expect see JoinButtons/Request");
    Play("expect gone JoinButtons/Join");
}

// The chat has a connection of its own.
TEST_F(SocialScreensTest, LinesThatComeBeforeTheirAllianceWaitForIt) {
    // Both lines arrive while the player has no alliance. After joining alliance 1 the first must
    // be there exactly once, and the one for alliance 2 must not show up.
    Hear(10, "hello, newcomer", 1);
    Hear(11, "for another alliance", 2);
    EXPECT_TRUE(Chat().AllianceChatMessages.empty());
    Join();
    const auto isHello = [](const auto& line) { return Language::GetText(line->Text) == "hello, newcomer"; };
    EXPECT_EQ(std::ranges::count_if(Chat().AllianceChatMessages, isHello), 1);
    EXPECT_EQ(std::ranges::count(Chat().AllianceChatMessages, 11, &ChatMessage::ServerTime), 0);
}

TEST_F(SocialScreensTest, AMuteOfWhichANewConnectionDoesNotTellIsOver) {
    Play("server chat mute 600 Spam; wait 1");
    EXPECT_TRUE(Chat().IsMuted());
    // The event is fired by hand, so no notice of the mute comes with it. The 600 seconds are far
    // from over, and still the client must count itself as free to speak.
    engine::World::Current().FindFirst<ServerConnector>()->Chat().OnChatServiceConnectionChanged.Fire(true);
    EXPECT_FALSE(Chat().IsMuted());
}

TEST_F(SocialScreensTest, AReaderKeepsHisPlaceWhileAFullHistoryRollsOn) {
    Play("open chat");
    int64_t time = GameTime::ServerTimeSeconds();
    for (int32_t i = 1; i <= 250; i++) Hear(++time, "line " + std::to_string(i) + ".");
    EXPECT_EQ(Chat().GlobalChatMessages.size(), ChatManager::HistoryCapacity);
    // Scrolls away from the newest line; the long wait lets the list come to rest before the
    // height is measured.
    Play("expect see \"~line 250.\"; drag 540,1400 to 540,600; wait 4; expect see Page/Down");
    engine::Object& watched = _tour->WaitFor("Line[0]/Player/Message");
    const float height = watched.Transform().Position().y;

    Play("press 540,900");
    // A finger is down while lines of 500 letters arrive and a full history drops its oldest ones.
    // The watched line may move by no more than 1.
    for (int32_t i = 0; i < 3; i++)
        Hear(++time, std::string(500, 'w'), 0, "[#ff0000]\u202E{0} and a far too long name");
    Play("wait 0.2; release; wait 0.1");
    Hear(++time, "the last");
    Play("wait 0.1");
    EXPECT_NEAR(watched.Transform().Position().y, height, 1);
    // The expected name has {0} right behind the bracket, so the direction mark between them must
    // be gone, and neither the colour tag nor the placeholder may have been acted upon.
    Play("tap Page/Down; expect see \"~the last\"; expect see \"~ff0000]{0} and\"");
}

TEST_F(SocialScreensTest, AfterALineTheNextIsTypedAtOnceAndNothingElseIsInTheWay) {
    Play("open chat; tap SendBox/Input; type one return; type two return; expect see \"~two\"");
    EXPECT_TRUE(engine::Keyboard::IsOpen());
    Play("tap Page/Room; expect see Rooms/OffTopic");
    EXPECT_FALSE(engine::Keyboard::IsOpen());

    Play("back; tap SendBox/Input");
    engine::Keyboard::SetHeight(800);  // a phone's return key puts it away
    Play("type three return; expect see \"~three\"");
    EXPECT_FALSE(engine::Keyboard::IsOpen());
    // The height is static and would otherwise carry over into later tests.
    engine::Keyboard::SetHeight(0);
}

TEST_F(SocialScreensTest, ALeaderAnswersAJoinRequestInTheChat) {
    Play("server alliance join 1; tap :CollectBundleItemsDialog/Buttons/:GenericButton; server alliance rank Leader");
    // One step of Type makes this alliance invite only, so the visitor has to send a request
    // instead of simply joining.
    Play(
        "tap @Overlay.Alliance; tap Buttons/Settings; tap Type/IncreaseButton; tap Save; wait 1; server alliance "
        "visitor");
    Play(
        "tap Own/ChatHistory/Open; wait 1; until top Chat do back; tap Request/Accept; expect see \"~Let in by Old "
        "Hand\"");
    Play("back; expect text Header/Members has 9/30");
}

TEST_F(SocialScreensTest, ThePinnedMessageLiesOnNoLine) {
    Join();
    Play("open chat; tap AllianceTab; wait 1; until top Chat do back; expect see Pinned/Hide");
    const engine::Object* const contents =
        engine::World::Current().FindFirst<ChatViewController>()->Owner().Find("Layout/Contents");
    // Lowest and highest y of a part. They are taken to world space because parts with different
    // parents share no local axis; y grows upwards, so the list's second must not pass the first
    // of what lies above it.
    const auto edges = [contents](const char* part) {
        const engine::Transform& place = contents->Find(part)->Transform();
        return std::pair(place.ToWorld(place.Rect().Min()).y, place.ToWorld(place.Rect().Max()).y);
    };
    EXPECT_LE(edges("Page/List").second, edges("Page/Pinned").first);
    const float below = edges("Page/List").second;
    Play("tap Pinned/Hide; expect see ShowPinned");
    EXPECT_GT(edges("Page/List").second, below);
    EXPECT_LE(edges("Page/List").second, edges("ShowPinned").first);
}

TEST_F(SocialScreensTest, ALateAnswerAboutOnePlayerLeavesTheNextOnesPageAlone) {
    const std::string first = Server().MadeUpPlayers().at(0)->PlayerId;
    // The first page is left before its delayed answer, which then arrives while the player's own
    // page is open and must not replace it. Later the connection is cut during a search, which
    // must end with a message.
    Play("server delay 1000; open player " + first + "; wait 0.3; back; open player " + Self().PlayerId);
    Play("expect text Found/Name has \"Old Hand\"; expect top PlayerInfo");
    Play("back; open player " + first + "; server cut; expect see \"~could not be\"; expect gone Searching");
}

TEST_F(SocialScreensTest, InviteRewardsAreClaimedFromTheLowestUp) {
    for (int32_t i = 0; i < 3; i++)
        Server().Push(Self(), std::make_shared<InviteSenderSuccessfulInviteResultPendingOperation>());
    // Three invites open two rewards, 1 and 3, but the higher one offers no Claim until the lower
    // is claimed.
    Play("tap @Overlay.Menu; tap @Overlay.Inbox; expect text InvitesTab has 2; tap InvitesTab; expect gone 3/Claim");
    Play(
        "tap 1/Claim; wait 1; until top Inbox do tap Dialogs/Buttons/:GenericButton; expect see 1/Claimed; expect see "
        "3/Claim");
}

TEST_F(SocialScreensTest, MailAndActivitiesOfOtherVersionsAreNotShownRaw) {
    EXPECT_TRUE(InboxActivity::MailSupported(TextMail("", 0, "Hello", "What a day")));
    EXPECT_TRUE(InboxActivity::MailSupported(TextMail("", 0, "mail.news.title", "mail.news.body")));
    // One unknown key is enough to refuse a mail, and so is a key from outside the mail texts.
    // Plain words need no key.
    EXPECT_FALSE(InboxActivity::MailSupported(TextMail("", 0, "mail.news.title", "mail.newer.body")));
    EXPECT_FALSE(InboxActivity::MailSupported(TextMail("", 0, "mail.news.title", "inbox.sender")));

    const auto described = [](const char* source, const char* target) {
        return Language::GetText(RecentActivityItem::ResolveDescription({0, 0, source, target, {}}));
    };
    EXPECT_EQ(described("Purchase", "lottery_basic"), "Bought: " + Language::GetText("items.name.lottery_basic"));
    // An unknown product falls back to the same general text as an unknown source, so no raw id is
    // shown.
    EXPECT_EQ(described("purchase", "newer_product"), "Something changed");
    EXPECT_EQ(described("newer_source", ""), "Something changed");
}

}  // namespace
}  // namespace morvik
