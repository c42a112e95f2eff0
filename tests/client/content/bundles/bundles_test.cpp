/*
 * Packs small bundles with the real tools, serves them from a host in a temporary folder, and
 * checks how the bundle manager and the caches above it load, fail, retry and resume. The fixture
 * prepares files, settings, a world and the manager; a test then starts loads and runs frames
 * until their results are due. The host's refusals and request count show whether a result came
 * from a retry or from the cache. Clock, preferences, audio player and background caches are
 * global state, so the fixture sets or clears them around its tests.
 */
#include <gtest/gtest.h>
#include <poll.h>
#include <sys/socket.h>

#include "app/registered_types.h"
#include "client/content/bundles/bundled_audio_data.h"
#include "client/content/bundles/bundled_backgrounds.h"
#include "client/content/bundles/resource_cache.h"
#include "client/progress/configuration_manager.h"
#include "client/runtime/registry.h"
#include "client/session/server_settings.h"
#include "core/support/clock.h"
#include "engine/assets/web_request.h"
#include "engine/device/preferences.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "net/connection/socket.h"
#include "rules/configuration/client_config.h"
#include "server/asset_host.h"
#include "tests/engine/temporary_folder.h"
#include "tests/tools/run_tool.h"
#include "ui/toolkit/graphics/bundled_canvas_sprite.h"

namespace morvik {
namespace {

using Manager = AssetBundlesManager;

// Bundles as the build makes them, served by the real host.
class BundlesTest : public testing::Test {
protected:
    // The members are built before this body runs, so the host already has an address while its
    // folder is still to be filled by Pack. The in-memory preferences must be in use before the
    // configuration takes Preferences::Current().
    BundlesTest() {
        RegisterAllTypes();
        Pack();
        Clock::Use(std::make_shared<ManualClock>());
        engine::World::Lockstep = true;
        engine::Preferences::Use(engine::Preferences::InMemory());
        ServerSettings::Current().AssetHost = _host.Url();
        _configuration.emplace(engine::Preferences::Current(), _folder / "cache", _shipped + "/DefaultConfiguration");
        _world.emplace();
        engine::Object::Create("Registry").Add<Registry>().RegisterComponent(*_configuration);
        _manager = engine::Object::Create("Bundles").Add<Manager>();
        Manager::SetFailedDownloads(0);
        Run(1);
    }
    // The background caches and the player pointer are static, so without this they would carry
    // sprites, or a pointer to a test's dead local, into the next test. The world goes while
    // preferences and clock are still set. The configuration is declared before the world and
    // outlives it, which matters because the Registry in that world was given it.
    ~BundlesTest() override {
        BundledBackgroundData::ClearCache();
        BundledSummonBackgroundData::Cache.Clear();
        BundledAudioData::Player = nullptr;
        _world.reset();
        engine::Preferences::Use(nullptr);
        engine::World::Lockstep = false;
        Clock::Use(nullptr);
    }

    void Pack() {
        // Eight units are drawn 16 wide, a scale of 2, so the border of 2 arrives as 4 in the
        // sprite. The colour $ink comes from the STYLE.md written below.
        const std::string picture = R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 8 8" width="16" )"
                                    R"(data-border="2 2 2 2"><path fill="$ink" d="M0 0h8v8H0z"/></svg>)";
        const auto write = [this](const std::string& file, const std::string& text) {
            engine::WriteFile(_folder / ("source/" + file), text);
        };
        write("art/STYLE.md", "| ink | | #102030 | |\n");
        // What is listed here needs no download: a test finds Home loaded although it requested
        // Jungle alone.
        write("bundles/internal.txt", "lowres*\nbattlebackgrounds_home\n");
        for (const std::string id : {"Home", "Jungle"}) {
            for (const char* part : {"_Ground", "_Skyline", "_SkylineTop"})
                write("bundles/battlebackgrounds/" + id + "/" + id + part + ".svg", picture);
        }
        write("bundles/summonbackgrounds/gold.svg", picture);
        write("bundles/enemies/rat.svg", picture);
        // The template under "each" ends up in the bundle of every enemy with {ID} filled in, so
        // enemies_rat gets an "animation" that shows the sprite "rat".
        write("bundles/enemies/each/animation.tree", "Figure\n    : Image sprite={ID}\n");
        write("bundles/fx/Boom.txt", "boom");
        for (int i = 0; i < 12; i++) write("bundles/misc/" + std::to_string(i) + ".txt", "text");
        const std::string tools = std::filesystem::path(AssetHost::BuiltFolder()).parent_path();
        // The atlas tool has to run first, because its output in parts is an input of
        // pack_bundles. Pointing XDG_CACHE_HOME at the temporary folder keeps one run from finding
        // the cached work of another. Empty messages mean that the tool had nothing to complain
        // about.
        EXPECT_EQ(RunTool("cd " + _folder / "" + " && XDG_CACHE_HOME=$PWD " + tools + "/pack_atlas", "source/art",
                          "assets/art parts/art")
                      .Messages,
                  "");
        EXPECT_EQ(
            RunTool("cd " + _folder / "" + " && " + tools + "/pack_bundles", "source/bundles parts", "assets hosted")
                .Messages,
            "");
    }
    // Ten frames are enough for a request that is refused once, its retry and the delivery.
    void Run(int frames = 10) {
        while (frames-- > 0) _world->RunFrame();
    }
    static std::set<std::string> Twelve() {
        std::set<std::string> names;
        for (int i = 0; i < 12; i++) names.insert("misc_" + std::to_string(i));
        return names;
    }

    const std::string _shipped = engine::Folders::Packaged();
    engine::TemporaryFolder _folder;
    AssetHost _host{_folder / "hosted"};
    std::optional<ConfigurationManager> _configuration;
    std::optional<engine::World> _world;
    engine::Handle<Manager> _manager;
    std::vector<std::string> _errors;
    // Declared after _errors, so that the list exists before the first report and the subscription
    // ends before the list is destroyed.
    Subscription _watch =
        Manager::OnErrorOccurred.Subscribe([this](const std::string& code) { _errors.push_back(code); });
};

TEST(BundleVersionsTest, OverridesChainAndNeverAdd) {
    BundleVersionsData versions;
    versions.BundleNameToVersion.Add("map", 7);
    // An override applies when its first number is the current version. With map at 7, the step
    // from 6 is skipped, 7 leads to 8 and 8 to 9. The entry for "other" is ignored because the
    // bundle isn't in the table.
    versions.ApplyOverrides({{"map", 6, 20}, {"map", 7, 8}, {"map", 8, 9}, {"other", 0, 1}});
    EXPECT_EQ(versions.GetVersionedFileName("map"), "map_9");
    EXPECT_THROW(versions.GetVersion("other"), Exception);
}

TEST_F(BundlesTest, ATemplateFindsTheSpritesOfItsBundleWhichIsDownloadedOnce) {
    // The first request is refused and the second succeeds, so two requests in total prove that
    // both loads shared one download.
    _host.Refusals = 1;
    const auto figure = Manager::LoadAssetAsync("enemies_rat", "animation");
    const auto sprite = Manager::LoadBundleSpriteAsync({"enemies_rat", "rat", "rat"});
    Run();
    const auto shown = figure->GetAsset<engine::Template>()->Root().Get<engine::Image>()->Sprite();
    EXPECT_EQ(shown, sprite->GetAsset<engine::Sprite>());
    EXPECT_EQ(shown->Border().x, 4);
    EXPECT_EQ(_host.Requests, 2);

    // The bundle was closed, and comes from the cache now.
    const auto again = Manager::LoadBundleSpriteAsync({"enemies_rat", "rat", "rat"});
    Run();
    // Holding on to the old sprite keeps its address from being reused, so a different pointer
    // really means a newly loaded object.
    EXPECT_NE(again->GetAsset<engine::Sprite>(), shown);
    EXPECT_EQ(_host.Requests, 2);
    std::vector<std::string> wanted{"enemies_rat", "unknown"};
    bool prepared = false;
    // The action runs inside the call, with no frame between. One bundle is cached and the other
    // unknown, and neither is left in the list or reported as an error.
    Manager::PrepareBundlesAndPerformAction(wanted, [&] { prepared = true; });
    EXPECT_TRUE(prepared && wanted.empty() && _errors.empty());
}

TEST_F(BundlesTest, AClientThatStallsHoldsNobodyUp) {
    const std::string port = _host.Url().substr(_host.Url().rfind(':') + 1);
    // This client connects and sends nothing, and the descriptor keeps its connection open for the
    // whole test.
    const Descriptor stalled =
        ConnectTcp("127.0.0.1", std::stoi(port), false, 4096, 4096, [](int socket, short events) {
            pollfd waited{socket, events, 0};
            poll(&waited, 1, -1);
        });
    const auto text = Manager::LoadAssetAsync("misc_1", "1");
    Run();
    EXPECT_TRUE(text->GetAsset<engine::TextAsset>());
    char c;
    // A result of 0 would mean that the host had closed the connection, and 1 that it had sent
    // something.
    EXPECT_EQ(recv(stalled.Value(), &c, 1, MSG_DONTWAIT), -1);  // it still has its own time
}

TEST_F(BundlesTest, AFailedLoadIsReportedAndTheNextOneIsCached) {
    int delivered = 0;
    // Two refusals use up the first attempt and its retry. The three pictures of Jungle share that
    // bundle, so one failed download gives three errors and a count of 3. The callback isn't
    // called for a failure, and the next request finds the host willing again.
    _host.Refusals = 2;
    BundledBackgroundData::GetAsync("Jungle", [&](const auto&) { delivered++; });
    Run();
    EXPECT_EQ(delivered, 0);
    EXPECT_EQ(_errors, std::vector<std::string>(3, "bundles.downloaderror"));
    EXPECT_EQ(Manager::FailedDownloads(), 3);
    EXPECT_FALSE(BundledBackgroundData::Get("Jungle"));

    BundledBackgroundData::GetAsync("Jungle", [&](const auto&) { delivered++; });
    Run();
    EXPECT_EQ(delivered, 1);
    EXPECT_EQ(BundledBackgroundData::Get("Jungle")->SkylineTop->Name(), "Jungle_SkylineTop");
    EXPECT_TRUE(BundledBackgroundData::Get("Home")->Loaded());
}

TEST_F(BundlesTest, AReconnectFailsWhatWaitsAndLeavesNewerLoadsAlone) {
    const auto before = Manager::LoadAssetAsync("misc_1", "1");
    // No frame has run yet, so the first load is certain to be still waiting. It must end as
    // failed without an error report, while the same asset requested afterwards loads normally.
    _manager->OnReconnect();
    const auto after = Manager::LoadAssetAsync("misc_1", "1");
    Run();
    EXPECT_TRUE(before->IsDone() && before->Failed && _errors.empty());
    EXPECT_EQ(after->GetAsset<engine::TextAsset>()->Text, "text");
}

TEST_F(BundlesTest, ABatchStopsAtAFailureAndGoesOnFromThere) {
    int failures = 0, finishedWith = 0;
    _manager->OnDownloadFailure.SubscribeForever([&](const std::string&) { failures++; });
    _manager->OnDownloadFinished.SubscribeForever([&] { finishedWith = _manager->FinishedDownloads; });
    // Starts above zero so that the check at the end can tell that the count was reset.
    Manager::SetFailedDownloads(5);
    Manager::DownloadInBackgroundIfNeeded(Twelve());
    EXPECT_FALSE(_manager->HasPendingDownloads());
    while (_manager->FinishedDownloads < 6) Run(1);
    EXPECT_EQ(_manager->TotalDownloads, 12);
    EXPECT_NEAR(_manager->CurrentDownloadProgress, 0.5f, 0.001f);

    // More refusals than ten frames can use up. The batch reports one failure and then waits, and
    // only now counts as having pending downloads.
    _host.Refusals = 1000;
    Run();
    EXPECT_EQ(failures, 1);
    EXPECT_TRUE(_manager->HasPendingDownloads());

    _host.Refusals = 0;
    _manager->StartDownloads(true);
    // Asks for a bundle that is also in the batch, which must not disturb either of them. Names
    // sort as text, so misc_9 is the last of the set.
    const auto meanwhile = Manager::LoadAssetAsync("misc_9", "9");
    Run(30);
    // The count goes on from 6 to 12 instead of starting again for the rest. It is read inside the
    // event, because it is back at 0 afterwards.
    EXPECT_EQ(finishedWith, 12);
    EXPECT_EQ(_manager->FinishedDownloads, 0);
    EXPECT_EQ(Manager::FailedDownloads(), 0);
    EXPECT_TRUE(meanwhile->GetAsset<engine::TextAsset>());
}

TEST_F(BundlesTest, AnImageShowsTheTwinUntilThePictureIsThere) {
    engine::Image& image = engine::Object::Create("Image").Add<engine::Image>();
    BundledSummonBackgroundData::SetAsync("gold", image);
    // Taken before any frame runs, so this is the half-size twin: 8 wide against 16. Both report
    // the same native size, so the swap doesn't change the layout.
    const auto twin = image.Sprite();
    const auto named = engine::Template::FromText(
        "A\n    : BundledCanvasSprite info={bundleName=enemies_rat assetName=rat spriteName=rat}\n", "a.tree");
    const BundledCanvasSprite& bundled = named->Instantiate<BundledCanvasSprite>();
    // A second instance is destroyed while its sprite is still loading, and the late result must
    // not trouble the first one.
    named->Instantiate().Destroy();
    Run();
    EXPECT_EQ(twin->Size().x, 8);
    EXPECT_EQ(image.Sprite()->Size().x, 16);
    EXPECT_EQ(image.Sprite()->NativeSize(), twin->NativeSize());
    EXPECT_EQ(bundled.Sprite()->Name(), "rat");
}

TEST_F(BundlesTest, ALateSoundPlaysOnlyWhenItHasCome) {
    struct Player : BundledAudioPlayer {
        bool IsMuted(BundledAudioType) const override { return false; }
        bool IsRegistered(const std::string&, BundledAudioType) const override { return Group != nullptr; }
        void Register(const LoadBundleAssetOperation& loaded, BundledAudioType) override {
            Group = loaded.GetAsset<engine::TextAsset>();
        }
        void PlayUnlessItLoops(const std::string&) override { Played++; }
        std::shared_ptr<engine::TextAsset> Group;
        int Played = 0;
    } player;
    BundledAudioData::Player = &player;
    _host.Refusals = 2;
    // Two refusals make the first round fail, so nothing is registered or played. The second round
    // loads the group and plays it once.
    for (const int played : {0, 1}) {
        BundledAudioData::LoadAndPlaySoundGroup("Boom");
        Run();
        EXPECT_EQ(player.Played, played);
    }
    const auto again = Manager::LoadAssetAsync("fx_boom", "Boom");
    Run();
    EXPECT_EQ(again->GetAsset<engine::TextAsset>(), player.Group);  // the bundle stayed open
}

TEST_F(BundlesTest, TheHostServesNothingButBundles) {
    // The encoded slash hides the step up until the path is decoded. Pack did write internal.txt,
    // outside the hosted folder.
    const auto request = engine::WebRequest::Get(Manager::BundlesDownloadUrl() + "..%2Fsource/bundles/internal.txt");
    Run(1);
    EXPECT_EQ(request->Status, 404);
}

TEST_F(BundlesTest, CachesDropTheOldestThatIsNotPinned) {
    BundledDataCache<BundledSummonBackgroundData> cache(2);
    std::vector<std::shared_ptr<BundledSummonBackgroundData>> all;
    // Returns the ids that are still loaded, in the order they were added. The list keeps every
    // entry alive, so one that the cache has dropped can still be asked.
    const auto add = [&](const char* id) {
        all.push_back(std::make_shared<BundledSummonBackgroundData>(id));
        all.back()->Sprite = std::make_shared<engine::Sprite>(nullptr, Rect());
        cache.AddData(all.back());
        std::string loaded;
        for (const auto& data : all) loaded += data->Loaded() ? data->Id : "";
        return loaded;
    };
    add("a"), add("b");
    // Reading "a" makes "b" the oldest, so "c" pushes out "b".
    cache.Get("a");
    EXPECT_EQ(add("c"), "ac");
    // Pins are counted: two pins less one still hold "a". The results fit a search among as many
    // of the oldest entries as exceed the limit of 2. With "d" there are three, so just "a" is
    // looked at and nothing goes. With "e" there are four, so "a" and "c" are looked at and "c"
    // goes.
    cache.PinEntry("a"), cache.PinEntry("a"), cache.RemovePin("a");
    EXPECT_EQ(add("d"), "acd");
    EXPECT_EQ(add("e"), "ade");
    add("a"), add("a");
    EXPECT_EQ(add("f"), "aaaf");  // nothing within reach may go

    ResourceCache<engine::TextAsset> resources("art/", 1);
    // With room for one, "index" pushes out "palette", and the failed lookup of "none" pushes out
    // nothing.
    EXPECT_TRUE(resources.Get("palette") && resources.Get("index") && !resources.Get("none"));
    EXPECT_TRUE(resources.IsCached("index") && !resources.IsCached("palette"));
}

}  // namespace
}  // namespace morvik
