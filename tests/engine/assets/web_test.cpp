/*
 * Checks web requests and the bundle cache against a TestServer on this machine. Handlers run on
 * the server's thread, so what they share with a test is mostly atomic and declared before the
 * server, which must be gone first. Wait runs frames until a request is done. Tests whose handler
 * loops set stop at their end, or the server's destructor would wait for it without end.
 */
#include <gtest/gtest.h>

#include <atomic>
#include <chrono>

#include "engine/assets/bundle.h"
#include "engine/assets/web_request.h"
#include "engine/engine.h"
#include "engine/scene/world.h"
#include "tests/engine/assets/test_server.h"
#include "tests/engine/temporary_folder.h"

namespace morvik::engine {
namespace {

void Sleep(int milliseconds) { std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds)); }

class WebTest : public testing::Test {
protected:
    // Gives up after 5,000 rounds of at least a millisecond each. It then records a failure but
    // still returns the request, so the caller's checks run on an unfinished one.
    template <class Request>
    Request Wait(Request request) {
        for (int i = 0; i < 5'000 && !request->IsDone(); i++) {
            _world.RunFrame();
            Sleep(1);
        }
        EXPECT_TRUE(request->IsDone());
        return request;
    }

    World _world;
    TemporaryFolder _folder;
};

TEST_F(WebTest, GetsAnswersAndClearErrors) {
    std::atomic<bool> stop = false;
    std::atomic<int> rounds = 0;
    const TestServer server([&](const std::string& path, const TestServer::Send& send) {
        if (path == "/round") rounds++;
        if (path == "/good%20one") send(TestServer::Answer("hello"));
        if (path == "/moved") send(TestServer::Redirect("/good%20one"));
        if (path == "/round") send(TestServer::Redirect("/round"));
        if (path == "/file") send(TestServer::Redirect("file:///etc/hostname"));
        if (path == "/missing") send(TestServer::Answer("nothing here", "404 Not Found"));
        // Promises 100 bytes and sends five before the connection closes.
        if (path == "/short") send("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhello");
        while (path == "/slow" && !stop) Sleep(1);
    });
    // Redirects in a circle and to a file end with the last status, 302, and an error. A short
    // answer keeps the body that did arrive but still counts as failed. /slow never answers, hence
    // status 0; it comes last because its handler blocks the server's only connection until stop
    // is set.
    const struct {
        std::string Path;
        int32_t Status;
        std::string Body;
        bool Fails;
    } cases[] = {
        {"/" + EscapeUrl("good one"), 200, "hello", false},
        {"/moved", 200, "hello", false},
        {"/round", 302, "", true},
        {"/file", 302, "", true},
        {"/missing", 404, "", true},
        {"/short", 200, "hello", true},
        {"/slow", 0, "", true},
    };
    for (const auto& expected : cases) {
        const auto request = Wait(WebRequest::Get(server.Url + expected.Path, expected.Path == "/slow" ? 0.2 : 5));
        EXPECT_EQ(request->Status, expected.Status) << expected.Path;
        EXPECT_EQ(request->Body, expected.Body) << expected.Path;
        EXPECT_EQ(!request->Error.empty(), expected.Fails) << expected.Path << ": " << request->Error;
    }
    // The first request and ten more make eleven; then the client gives up on the circle.
    EXPECT_EQ(rounds, 1 + 10);  // redirects that are followed
    stop = true;
}

TEST_F(WebTest, ShowsProgressAndStopsWhenAborted) {
    std::atomic<bool> stop = false;
    const TestServer server([&](const std::string&, const TestServer::Send& send) {
        // A quarter of the promised length, after which the connection stays open, so the request
        // can neither finish nor fail by itself.
        send("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\n" + std::string(25, 'x'));
        while (!stop) Sleep(1);
    });
    const auto request = WebRequest::Get(server.Url);
    while (request->BytesReceived() < 25) Sleep(1);
    EXPECT_FLOAT_EQ(request->Progress(), 0.25f);
    EXPECT_FALSE(request->IsDone());
    request->Abort();
    // Aborting takes effect at once, with no frame in between.
    EXPECT_TRUE(request->IsDone());
    EXPECT_EQ(request->Error, "Aborted");
    stop = true;
}

TEST_F(WebTest, RefusesUnknownCertificates) {
    bool asked = false;
    const TestServer server([&](const std::string&, const TestServer::Send&) { asked = true; },
                            TestServer::Protocol::HttpsWithOwnCertificate);
    const auto request = Wait(WebRequest::Get(server.Url));
    EXPECT_NE(request->Error.find("certificate"), std::string::npos) << request->Error;
    // The client breaks off during the handshake, so the handler is never reached and no request
    // is sent.
    EXPECT_FALSE(asked);
}

TEST_F(WebTest, BundlesAreDownloadedOnceAndOnlyKeptWhole) {
    InitializeEngine();
    WriteFile(_folder / "sky.txt", std::string(50'000, 's'));
    Bundle::Write(_folder / "sky.bundle", {{"sky.txt", _folder / "sky.txt"}});
    std::string bytes;
    ReadFile(_folder / "sky.bundle", bytes);

    std::atomic<int> requests = 0;
    const TestServer server([&](const std::string& path, const TestServer::Send& send) {
        requests++;
        std::string sent = bytes;
        // Answer states the length of what is really sent, so both downloads succeed as web
        // requests. Only the check of the bundle can notice the changed last byte or the missing
        // one.
        if (path == "/damaged") sent.back()++;
        if (path == "/short") sent.pop_back();
        send(TestServer::Answer(sent));
    });
    for (const std::string path : {"/damaged", "/short"}) {
        const auto download = Wait(BundleCache::OpenOrDownload(server.Url + path, "maps/sky", 3));
        EXPECT_FALSE(download->Result);
        EXPECT_TRUE(download->Error.starts_with("Damaged bundle")) << download->Error;
        // A damaged download leaves nothing in the cache, so the next attempt asks the server
        // again.
        EXPECT_FALSE(BundleCache::Holds("maps/sky", 3));
    }
    for (int i = 0; i < 2; i++) {
        const auto download = Wait(BundleCache::OpenOrDownload(server.Url + "/good", "maps/sky", 3));
        ASSERT_TRUE(download->Result) << download->Error;
        EXPECT_EQ(download->Result->Load<TextAsset>("sky")->Text.size(), 50'000u);
        // The two damaged downloads and the first good one make three; the second round is served
        // from the cache and adds none.
        EXPECT_EQ(requests, 3);
    }
    EXPECT_TRUE(BundleCache::Holds("maps/sky", 3));
    // The number belongs to what is looked up: holding 3 says nothing about 4.
    EXPECT_FALSE(BundleCache::Holds("maps/sky", 4));

    // Damaged on disk since: it is fetched again.
    const auto file = *std::filesystem::directory_iterator(Folders::Private() + "/bundles");
    WriteFile(file.path(), "torn");
    EXPECT_TRUE(Wait(BundleCache::OpenOrDownload(server.Url + "/good", "maps/sky", 3))->Result);
    EXPECT_EQ(requests, 4);
    BundleCache::RemoveAll("maps/sky");
    // RemoveAll needs no number and takes the file with it.
    EXPECT_TRUE(std::filesystem::is_empty(Folders::Private() + "/bundles"));
}

TEST(Urls, AreEscapedAndBack) {
    // Every byte of a UTF-8 letter is escaped by itself, so ä becomes %C3%A4. The slash and the
    // question mark are escaped too, while - _ . ~ stay.
    EXPECT_EQ(EscapeUrl("a b/\xC3\xA4?-_.~"), "a%20b%2F%C3%A4%3F-_.~");
    // %zz is not a hexadecimal number and is kept as written.
    EXPECT_EQ(UnescapeUrl("gridmorvik%3A%2F%2Finvite%2FAb12cd3%zz"), "gridmorvik://invite/Ab12cd3%zz");
}

}  // namespace
}  // namespace morvik::engine
