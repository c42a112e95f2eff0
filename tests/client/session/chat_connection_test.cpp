#include "client/session/server_connector.h"
#include "tests/client/session/session_test_base.h"

namespace morvik {
namespace {

class ChatConnectionTest : public SessionTest {
protected:
    ChatConnectionTest() {
        StartApp();
        Frame(60);
        EXPECT_FALSE(Chat);  // it waits for the main service
        LogIn();
        EXPECT_TRUE(Chat);
    }
    // Frames until the client connects again.
    int SecondsToNextConnection() {
        const auto old = Chat;
        for (int seconds = 0; seconds < 100; seconds++) {
            // The first round lets no time pass, so a result of 0 means that the client
            // reconnected at once; -1 means that it didn't within the rounds tried.
            Frame(seconds == 0 ? 0 : 1);
            if (Chat != old) return seconds;
        }
        return -1;
    }
    void Acknowledge(const char* frame) {
        chat::AckResponse response;
        response.Ref = frame;
        Chat->Answer(response);
        Frame();
    }
};

TEST(ChatAddressTest, IsTheConfiguredOneButForOurOwnServers) {
    const std::string game = "morlink://10.0.0.5:9443/";
    // For localhost with the flag set, the host comes from the game address and the port is the
    // game's plus one: 9443 becomes 9444, and the configured 8444 is ignored. Any other host, or a
    // cleared flag, leaves the configured address as it is.
    EXPECT_EQ(ChatAddress({"localhost", 8444}, game, true).ToString(), "10.0.0.5:9444");
    EXPECT_EQ(ChatAddress({"chat.example", 8444}, game, true).ToString(), "chat.example:8444");
    EXPECT_EQ(ChatAddress({"localhost", 7000}, game, false).ToString(), "localhost:7000");
}

TEST_F(ChatConnectionTest, LogsInAsTheMainServiceDid) {
    EXPECT_EQ(Chat->Host, "localhost:8444");
    EXPECT_EQ(Chat->LastFrame(), "LoginRequest");
    EXPECT_EQ(Chat->Sent[0].GetField("deviceId").Str(), "device7");
    // Only the answer to the login request counts as being connected; this one, for another frame,
    // must not. Until then messages aren't sent, so Sent still holds just the login.
    Acknowledge("PingRequest");
    EXPECT_FALSE(_connector->Chat().ChatServiceConnected());
    _connector->Chat().SendChatServiceMessage(chat::PingRequest(), true);
    EXPECT_EQ(Chat->Sent.size(), 1u);
    Acknowledge("LoginRequest");
    EXPECT_TRUE(_connector->Chat().ChatServiceConnected());
    EXPECT_EQ(_log.Text.find("secret"), std::string::npos);
}

TEST_F(ChatConnectionTest, TriesAgainThirtySecondsAfterTheLastAttempt) {
    Frame(5);
    Chat->Fail();
    // The 30 seconds run from the last attempt and not from the failure: 5 had passed before it,
    // so 25 remain.
    EXPECT_EQ(SecondsToNextConnection(), 25);

    chat::ErrorResponse error;
    error.Code = "chat.full";
    Chat->Answer(error);
    EXPECT_EQ(SecondsToNextConnection(), 30);
    EXPECT_NE(_log.Text.find("Chat service connection closed due to chat.full"), std::string::npos);
    EXPECT_THAT(Errors, testing::IsEmpty());

    // An explicit request doesn't wait for the 30 seconds.
    _connector->Chat().ReconnectChatService("room_change", true);
    EXPECT_EQ(SecondsToNextConnection(), 0);
}

TEST_F(ChatConnectionTest, FollowsTheConfiguredAddress) {
    ClientConfigAndId update;
    update.OtherConfig = _installed.Default.OtherConfig;
    update.OtherConfigId = 1;
    _configuration->UpdatePendingConfigurations(update, 0, true);
    // A new configuration id with the same chat address must leave the connection alone; only the
    // changed port below makes a new one.
    const auto same = Chat;
    Frame();
    EXPECT_EQ(Chat, same);

    JsonNode server = update.OtherConfig.GetField("chatServer");
    server.SetField("port", JsonNode(9000));
    update.OtherConfig.SetField("chatServer", server);
    update.OtherConfigId = 2;
    _configuration->UpdatePendingConfigurations(update, 0, true);
    Frame();
    EXPECT_EQ(Chat->Host, "localhost:9000");
}

}  // namespace
}  // namespace morvik
