/*
 * Plays a whole registration between the client's scene components and a server end held by the
 * test, over a real local socket. The client is pointed at the test's listener, sends its request
 * when the app has started, and gets a new player's progress as the answer. Both ends run in this
 * one thread, so frames and network calls have to take turns in the right order.
 */
#include "client/session/server_connector.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "app/configuration.h"
#include "client/runtime/registry.h"
#include "client/runtime/time_provider.h"
#include "core/json/eva/eva3.h"
#include "engine/device/preferences.h"
#include "engine/scene/world.h"
#include "net/connection/client_connection.h"
#include "net/messages/messages.h"
#include "net/wire/handshake.h"
#include "rules/configuration/configuration_files.h"
#include "tests/engine/temporary_folder.h"
#include "tests/rules/sample_state.h"

namespace morvik {
namespace {

// The whole client side of a session, from the scene to the socket.
TEST(ServerConnector, RegistersWithARealServer) {
    RegisterMessages();
    engine::TemporaryFolder folder;
    engine::Preferences::Use(engine::Preferences::InMemory());
    // The configuration has to be in the folder before the scene starts.
    WriteBinary(ReadDefaultConfigAndId("assets/rules"), folder / "assets/DefaultConfiguration/combinedConfig", true);
    TcpListener listener;
    const auto identity = std::make_shared<TlsIdentity>();
    // The client must be given the digest of the key that this test's server end will present, and
    // the port the listener was actually given.
    ServerSettings::Current() = {"morlink://127.0.0.1:" + std::to_string(listener.Port()) + "/",
                                 identity->PublicKeyDigest()};
    {
        // The inner block destroys the scene and its connection before the shared settings and
        // preferences are reset below.
        engine::World world;
        engine::Object& scene = engine::Object::Create("Services");
        // Kept inactive until each component is added, so they start together.
        scene.SetActive(false);
        scene.Add<Registry>();
        scene.Add<TimeProvider>();
        scene.Add<Configuration>();
        auto& connector = scene.Add<ServerConnector>();
        scene.SetActive(true);
        connector.OnAppInitCompleted();
        // The client starts connecting here, before Accept is called; that works because the
        // listener is already open and the system holds the connection until it is taken.
        world.RunFrame();

        ClientConnection client(
            listener.Accept(), identity,
            {std::make_unique<JsonToEva3>(), std::make_unique<Eva1ToJson>(), MainProtocol::ReceiveBufferSize,
             MainProtocol::SendBufferSize},
            [](const std::string& line) { return line == MainProtocol::ApiVersion ? "ok" : "unknown"; });
        const auto request = client.Receive(10'000);
        ASSERT_TRUE(request);
        EXPECT_EQ(request->GetField("frame").Str(), "RegistrationRequest");

        std::shared_ptr<GameProgress> progress;
        // Subscribed before the response is sent, so the event can't be missed.
        connector.OnRegistrationComplete.SubscribeForever(
            [&](const RegistrationResponse& response) { progress = response.Progress; });
        RegistrationResponse response;
        response.DeviceId = "device";
        response.ServerTime = 800'000'000;
        response.Progress = NewPlayer();
        client.Send(JsonHandler::Write(response));
        // The answer arrives in real time, so each frame is followed by a short sleep; the limit
        // of 10,000 rounds makes a lost answer fail the test instead of hanging it.
        for (int i = 0; i < 10'000 && !connector.MainServiceConnected(); i++) {
            world.RunFrame();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        ASSERT_TRUE(connector.MainServiceConnected());
        // The client has built its own object from the message, so the two are compared by content
        // through their hashes.
        EXPECT_EQ(JsonHandler::Hash(*progress), JsonHandler::Hash(*response.Progress));
    }
    ServerSettings::Current() = {};
    engine::Preferences::Use(nullptr);
}

}  // namespace
}  // namespace morvik
