/*
 * Drives the chat of an in-process server over bare connections: requests are written to JSON and
 * handed to Receive, and answers are read back from the connection's Outgoing messages. The tests
 * cover who may talk, which rooms and alliances a text reaches, and which error a refused one
 * brings. The fixture's clock is the server's time, so adding to it is how a test lets time pass.
 */
#include <gtest/gtest.h>

#include "net/messages/chat_messages.h"
#include "net/messages/player_messages.h"
#include "server/alliance/alliances.h"
#include "tests/server/test_player.h"
#include "tests/tools/run_tool.h"

namespace morvik {
namespace {

class ChatServerTest : public testing::Test {
protected:
    using Words = std::vector<std::string>;

    // A connection to the chat's port.
    struct Talker : GameServer::ChatClient {
        using ChatClient::ChatClient;

        // The token is read at the moment of the call, so a test can swap player.AuthToken
        // beforehand to come with a wrong one.
        void LogIn(const TestPlayer& player, ChatRoomDefinition room = {}) {
            chat::LoginRequest request;
            request.DeviceId = player.DeviceId;
            request.AuthToken = player.AuthToken;
            request.ChatRoom = room;
            Receive(JsonHandler::Write(request));
        }
        void Say(const std::string& text, bool toAlliance = false) {
            chat::ClientChatRequest request;
            request.Text = text;
            request.IsAlliance = toAlliance;
            Receive(JsonHandler::Write(request));
        }
        // The lines and the error that have come since it was last asked.
        Words Heard() {
            Words heard;
            // The exchange empties Outgoing, so a second call without new traffic returns an empty
            // list.
            for (const JsonNode& message : std::exchange(Outgoing, {})) {
                if (message.FindField("text")) heard.emplace_back(message.GetField("text").Str());
                if (message.FindField("code")) heard.push_back("error " + std::string(message.GetField("code").Str()));
            }
            return heard;
        }
    };

    // Runs before a test makes its first player. In contrast, the one made after "player new"
    // finds the chat locked.
    ChatServerTest() { _server.Command("player veteran"); }

    // The search result is dereferenced unchecked, so the player must already be registered with
    // this server.
    void FoundAllianceOf(const TestPlayer& player) {
        World& world = _server.World();
        Alliances(world).Found({}, **std::ranges::find(world.Players(), player.DeviceId, &ServerPlayer::DeviceId));
    }

    ScratchFolder _folder;
    // Stands before the server, whose lambda reads it.
    int64_t _clock = 800'000'000;
    GameServer _server{{_folder.Path, "assets/rules", [this] { return _clock; }, 1, "", false}};
};

TEST_F(ChatServerTest, NobodyTalksWithoutHisOwnLoginAndSession) {
    TestPlayer ann(_server, _clock);
    Talker stranger(_server), thief(_server), own(_server), late(_server);
    stranger.Say("hello");
    EXPECT_EQ(stranger.Heard(), Words{"error unsupported"});

    // The device is a known one and just the token is wrong, yet the answer is unknown_device.
    const std::string token = std::exchange(ann.AuthToken, std::string(32, 'a'));
    thief.LogIn(ann);
    EXPECT_EQ(thief.Heard(), Words{"error unknown_device"});

    ann.AuthToken = token;
    own.LogIn(ann);
    own.Say("hello");
    EXPECT_EQ(own.Heard(), Words{"hello"});
    // The ban has to close a connection that is already open as well as refuse the next login with
    // the right token.
    _server.Command("ban cheating");
    EXPECT_TRUE(own.Closed);
    late.LogIn(ann);
    EXPECT_EQ(late.Heard(), Words{"error no_session"});
}

TEST_F(ChatServerTest, LinesStayInTheirRoomAndAlliance) {
    TestPlayer ann(_server, _clock), ben(_server, _clock), cleo(_server, _clock);
    _server.Command("player new");
    TestPlayer newcomer(_server, _clock);
    FoundAllianceOf(ann);
    Talker anns(_server), bens(_server), cleos(_server), newcomers(_server);
    anns.LogIn(ann);
    anns.Say("before you came");
    anns.Say("our secret", true);
    bens.LogIn(ben, {LanguageType::English, ChatRoomType::Dark});  // no such room
    cleos.LogIn(cleo, {LanguageType::German, ChatRoomType::General});
    newcomers.LogIn(newcomer);
    anns.Say("welcome");
    anns.Say("another secret", true);
    bens.Say("let me in", true);
    newcomers.Say("too early");

    EXPECT_EQ(anns.Heard(), (Words{"before you came", "our secret", "welcome", "another secret"}));
    // Ben lands in ann's room although he asked for another, and even gets what was said there
    // before he came. Her alliance texts are kept from him.
    EXPECT_EQ(bens.Heard(), (Words{"before you came", "welcome", "error not_in_alliance"}));
    EXPECT_EQ(cleos.Heard(), Words{});
    EXPECT_EQ(newcomers.Heard(), Words{"error chat_locked"});
}

TEST_F(ChatServerTest, MutedAndOverlongLinesReachNobody) {
    TestPlayer ann(_server, _clock);
    FoundAllianceOf(ann);
    const auto fateOf = [&](const std::string& text, bool toAlliance) {
        Talker talker(_server);
        talker.LogIn(ann);
        // Throws away what the login brought, so that at(0) below is the fate of this text.
        talker.Heard();
        talker.Say(text, toAlliance);
        return talker.Heard().at(0);
    };
    EXPECT_EQ(fateOf(std::string(201, 'x'), false), "error too_long");
    _server.Command("chat mute 60 Spam global");
    EXPECT_EQ(fateOf("buy now", false), "error muted");
    EXPECT_EQ(fateOf("sorry", true), "sorry");
    // The mute of 60 seconds is over exactly at its 60th second.
    _clock += 60;
    EXPECT_EQ(fateOf("back again", false), "back again");
}

}  // namespace
}  // namespace morvik
