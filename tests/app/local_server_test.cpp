#include "app/local_server.h"

#include <chrono>
#include <thread>

#include "net/messages/progress_messages.h"
#include "tests/client/session/session_test_base.h"

namespace morvik {
namespace {

// The client's own session, over TLS, with the server's program.
class LocalServerTest : public SessionTest {
protected:
    SessionSurroundings Surroundings() override {
        SessionSurroundings surroundings = SessionTest::Surroundings();
        surroundings.ServerUrl = ServerSettings::Current().Url;
        surroundings.Links =
            LinkMakers::Tcp(std::make_shared<VerifyingTlsAuthentication>(ServerSettings::Current().Key));
        return surroundings;
    }

    template <class Condition>
    bool Soon(const Condition& condition) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (!condition() && std::chrono::steady_clock::now() < end) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Frame();
        }
        return condition();
    }
    bool LogsIn() {
        StartApp();
        return Soon([this] { return _connector->MainServiceConnected() || !Errors.empty(); }) && Errors.empty();
    }
};

TEST_F(LocalServerTest, KnowsThePlayerAfterARestart) {
    auto server = std::make_unique<LocalServer>();
    ASSERT_TRUE(LogsIn());
    const std::string player = _connector->PlayerId();
    EXPECT_FALSE(player.empty());
    std::shared_ptr<GameProgress> state;
    _connector->SendMainServiceRequest<GetProgressResponse>(
        GetProgressRequest(), [&](const GetProgressResponse& response) { state = response.Progress; });
    ASSERT_TRUE(Soon([&] { return state != nullptr; }));
    EXPECT_EQ(state->ConfigId, _configuration->ActiveConfigAndId().ConfigId());

    server.reset();
    ASSERT_TRUE(Soon([this] { return !_connector->MainServiceConnected(); }));
    server = std::make_unique<LocalServer>();
    ASSERT_TRUE(LogsIn());
    EXPECT_EQ(_connector->PlayerId(), player);
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(LocalServerTest, AnotherServerIsNamedWithItsKey) {
    const LocalServer server;
    const std::string url = ServerSettings::Current().Url;
    const KeyDigest key = ServerSettings::Current().Key;
    const std::string address = url.substr(url.find("//") + 2, url.size() - url.find("//") - 3);
    UseServer(address + "/" + std::string(32, '0'));
    EXPECT_FALSE(LogsIn());
    EXPECT_THAT(Errors, testing::ElementsAre("network"));
    Errors.clear();
    UseServer(address);
    EXPECT_EQ(ServerSettings::Current().Key, key);
    EXPECT_TRUE(LogsIn());
}

}  // namespace
}  // namespace morvik
