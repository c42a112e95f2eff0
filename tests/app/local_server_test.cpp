/*
 * Runs the client's session against a real server process, and checks that a player gets in and is
 * known again after restarts, damaged files, a lost key and a killed server. A LocalServer puts
 * its address and key into ServerSettings, and UseServer() can change them; the client takes them
 * from there in Surroundings(). So one of the two has to come before LogsIn(). Time passes for the
 * client only while Soon() calls Frame(), which is why the tests wait through it.
 */
#include "app/local_server.h"

#include <poll.h>

#include <chrono>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <thread>

#include "client/progress/saved_progress.h"
#include "core/support/files.h"
#include "core/support/folder_lock.h"
#include "engine/device/preferences.h"
#include "net/messages/progress_messages.h"
#include "net/wire/handshake.h"
#include "tests/client/session/session_test_base.h"

namespace morvik {
namespace {

// The client's own session, over TLS, with the server's program.
class LocalServerTest : public SessionTest {
protected:
    // Reads the settings at each call, so a client that starts after a change of server gets the
    // new address and key.
    SessionSurroundings Surroundings() override {
        SessionSurroundings surroundings = SessionTest::Surroundings();
        surroundings.ServerUrl = ServerSettings::Current().Url;
        surroundings.Links =
            LinkMakers::Tcp(std::make_shared<VerifyingTlsAuthentication>(ServerSettings::Current().Key));
        return surroundings;
    }

    // Returns as soon as the condition holds, or after about 20 seconds. The condition is asked
    // once more at the end, so what the last frame brought still counts.
    template <class Condition>
    bool Soon(const Condition& condition) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (!condition() && std::chrono::steady_clock::now() < end) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Frame();
        }
        return condition();
    }
    static std::string Address() {
        const std::string& url = ServerSettings::Current().Url;
        return url.substr(url.find("//") + 2, url.size() - url.find("//") - 3);
    }
    // An error ends the wait at once and makes the login fail, even if the connection came about
    // as well.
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

    // The old server is ended before the next is made; a plain assignment would start the second
    // while the first still had the folder.
    server.reset();
    ASSERT_TRUE(Soon([this] { return !_connector->MainServiceConnected(); }));
    server = std::make_unique<LocalServer>();
    ASSERT_TRUE(LogsIn());
    EXPECT_EQ(_connector->PlayerId(), player);
    EXPECT_THAT(Errors, testing::IsEmpty());
}

// Every stored file in turn, of the client and of the server; in three ways that take turns.
TEST_F(LocalServerTest, NoDamagedFileLocksThePlayerOut) {
    auto server = std::make_unique<LocalServer>();
    ASSERT_TRUE(LogsIn());
    const std::string player = _connector->PlayerId();
    std::vector<std::string> paths;
    for (const auto& file : std::filesystem::recursive_directory_iterator(engine::Folders::Private())) {
        // Of the cached parts one stands for all, and nobody logs in as a made-up player.
        const std::string path = file.path();
        // "x.json" is taken only with "x.json.copy" beside it. The copy does not end in ".json",
        // so it passes this check and is damaged in a round of its own.
        const bool madeUp = path.ends_with(".json") && !std::filesystem::exists(path + ".copy");
        const bool otherPart = path.find("Cache") != path.npos && path.find("/other") == path.npos;
        if (file.is_regular_file() && !madeUp && !otherPart) paths.push_back(path);
    }
    // Keeps the test from passing with hardly any files to damage.
    ASSERT_GE(paths.size(), 6u);
    // A directory is listed in no fixed order; sorting settles which file gets which damage.
    std::sort(paths.begin(), paths.end());

    for (size_t i = 0; i < paths.size(); i++) {
        SCOPED_TRACE(paths[i]);
        // The server is down while the file changes, so it can neither write over the damage nor
        // go on with what it has in memory.
        server.reset();
        // A file that cannot be read stands as one blank, which leaves the third way a character
        // to change, at index 0.
        std::string content = ReadFile(paths[i]).value_or(" ");
        // File 0 is emptied, file 1 loses its second half, file 2 has one bit turned over in its
        // middle, and file 3 is emptied again. Of 100 bytes the second way keeps 50, and the third
        // changes the one at index 50.
        if (i % 3 == 0) content.clear();
        if (i % 3 == 1) content.resize(content.size() / 2);
        if (i % 3 == 2) content[content.size() / 2] ^= '\x01';
        WriteFile(paths[i], content);
        server = std::make_unique<LocalServer>();
        ASSERT_TRUE(LogsIn());
        EXPECT_EQ(_connector->PlayerId(), player);
    }
}

TEST_F(LocalServerTest, WhoseKeyIsGoneStaysHimself) {
    auto server = std::make_unique<LocalServer>();
    ASSERT_TRUE(LogsIn());
    const std::string player = _connector->PlayerId();
    // The saved progress names the player, which leaves a trace of him once the protected storage
    // is set aside below.
    engine::Preferences::InFile(engine::Folders::Private() + SavedProgressFile)
        ->SetString("Progress", R"({"Player":")" + player + "\"}");
    server.reset();
    engine::ProtectedStorage::SetAside();
    server = std::make_unique<LocalServer>();
    ASSERT_TRUE(LogsIn());
    EXPECT_EQ(_connector->PlayerId(), player);
}

TEST_F(LocalServerTest, APlayerWhoIsGoneForGoodBeginsAnew) {
    auto server = std::make_unique<LocalServer>();
    ASSERT_TRUE(LogsIn());
    const std::string player = _connector->PlayerId();
    server.reset();
    // Only the server forgets: the client's own files stay, so it comes back as somebody whom the
    // server does not know.
    std::filesystem::remove_all(engine::Folders::Private() + "/server");
    server = std::make_unique<LocalServer>();
    ASSERT_TRUE(LogsIn());
    EXPECT_NE(_connector->PlayerId(), player);
}

TEST_F(LocalServerTest, AFullDiskKeepsNobodyOut) {
    const std::string folder = engine::Folders::Private();
    // /dev/null is no folder, so nothing can be created below it, whatever rights the test runs
    // with.
    engine::Folders::Use("", "/dev/null/nothing-can-be-written-here");
    {
        const LocalServer server;
        EXPECT_TRUE(LogsIn());
        EXPECT_FALSE(_connector->PlayerId().empty());
    }
    engine::Folders::Use("", folder);
}

TEST_F(LocalServerTest, ComesBackAtItsAddressAfterAKillAndKeepsOthersOut) {
    LocalServer server;
    const std::string url = ServerSettings::Current().Url;
    // The running server holds this lock, so a second holder has to be turned away.
    EXPECT_THROW(FolderLock(engine::Folders::Private() + "/server", "server"), InputOutputException);

    kill(server.Process(), SIGKILL);
    // Process() still gives the killed one's id here, since a new one is started by Watch(), which
    // the loop calls until the id changes.
    const pid_t killed = server.Process();
    while (server.Process() == killed) server.Watch();
    EXPECT_EQ(ServerSettings::Current().Url, url);
    EXPECT_TRUE(LogsIn());
    // A stopped process does not act on a polite signal such as SIGTERM, so the destructor, which
    // comes next, meets a server that does not react.
    kill(server.Process(), SIGSTOP);  // it ends all the same
}

TEST_F(LocalServerTest, SilentConnectionsKeepNobodyOut) {
    const LocalServer server;
    // Holds the connections open until the test ends; without it each would close at once.
    std::vector<Descriptor> silent;
    for (int i = 0; i < 300; i++) {
        silent.push_back(ConnectTcp("127.0.0.1", ServerAddress::Parse(ServerSettings::Current().Url).Port, false, 4096,
                                    4096, [](int descriptor, short events) {
                                        pollfd waited{descriptor, events, 0};
                                        poll(&waited, 1, -1);
                                    }));
    }
    EXPECT_TRUE(LogsIn());
    // On Linux this folder has one entry for each descriptor that the process has open.
    const auto descriptors = std::filesystem::directory_iterator("/proc/" + std::to_string(server.Process()) + "/fd");
    EXPECT_LT(std::distance(begin(descriptors), end(descriptors)), 500);  // files need some of a thousand
}

TEST_F(LocalServerTest, AnotherServerIsNamedWithItsKey) {
    const LocalServer server;
    const KeyDigest key = ServerSettings::Current().Key;
    const std::string address = Address();
    // An address alone keeps the key in use; one with a slash and a key after it names both.
    UseServer(address);
    EXPECT_EQ(ServerSettings::Current().Key, key);
    EXPECT_TRUE(LogsIn());

    EXPECT_THROW(UseServer("127.0.0.1:abc/" + key.ToString()), ArgumentException);
    UseServer(address + "/" + std::string(32, '0'));
    EXPECT_FALSE(LogsIn());
    EXPECT_THAT(Errors, testing::ElementsAre("network"));
}

TEST_F(LocalServerTest, EveryServerKnowsItsPlayerAgain) {
    engine::Folders::Use(_folder / "assets", _folder / "elsewhere");
    // Lives through the whole test with a folder of its own, while playerOf() goes back to the
    // client's folder each time.
    const LocalServer other;
    const std::string address = Address() + "/" + ServerSettings::Current().Key.ToString();
    const auto playerOf = [&](bool there) {
        engine::Folders::Use(_folder / "assets", _folder / "private");
        // Declared out here so that the client's own server lives until the player's id has been
        // read. It stays empty when the other server is meant.
        std::optional<LocalServer> own;
        there ? UseServer(address) : (void)own.emplace();
        EXPECT_TRUE(LogsIn());
        return _connector->PlayerId();
    };
    const std::string here = playerOf(false), there = playerOf(true);
    EXPECT_NE(here, there);
    EXPECT_EQ(playerOf(false), here);
    EXPECT_EQ(playerOf(true), there);

    // A build that had one player for all servers was last used over there.
    const std::string own = _folder / "private";
    // The settings still name the other server, because playerOf(true) was called last; so its key
    // finds the folder of the player who was used there.
    for (const char* file : {"/protected", "/protected.copy"})
        std::filesystem::rename(own + "/servers/" + ServerSettings::Current().Key.ToString() + file, own + file);
    std::filesystem::remove_all(own + "/servers");
    EXPECT_EQ(playerOf(true), there);
}

}  // namespace
}  // namespace morvik
