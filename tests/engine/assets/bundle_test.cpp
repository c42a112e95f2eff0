/*
 * Writes bundles from files and checks what comes back: assets by name, assets with their parts,
 * pictures as sprites, and complaints about damage. The constructor packs four text files into
 * levels.bundle and keeps the raw bytes in _bytes, which the damage test alters and writes back.
 * Bundle::Open finds the file by its bare name because it lies in the assets folder of the
 * temporary folder.
 */
#include "engine/assets/bundle.h"

#include <gtest/gtest.h>

#include <chrono>
#include <random>
#include <thread>

#include "engine/drawing/texture.h"
#include "engine/engine.h"
#include "engine/scene/world.h"
#include "tests/engine/temporary_folder.h"

namespace morvik::engine {
namespace {

class BundleTest : public testing::Test {
protected:
    BundleTest() {
        InitializeEngine();
        // One repeated letter packs very well: the whole bundle stays below 1,000 bytes although
        // this text alone has 100,000.
        const std::string large(100'000, 'x');
        std::map<std::string, std::string> assets;
        for (const auto& [name, content] : std::map<std::string, std::string>{
                 {"jungle.txt", large}, {"jungle/ground.txt", "ground"}, {"jungle/sky.txt", "sky"}, {"ice.txt", ""}}) {
            assets[name] = _folder / ("source/" + name);
            WriteFile(assets[name], content);
        }
        // The keys are the names inside the bundle, the values the files to read.
        Bundle::Write(_file, assets);
        ReadFile(_file, _bytes);
    }

    TemporaryFolder _folder;
    // Initialised from _folder, so it has to be declared after it.
    std::string _file = _folder / "assets/levels.bundle";
    std::string _bytes;
};

TEST_F(BundleTest, HoldsAssetsWithSubAssets) {
    std::shared_ptr<TextAsset> jungle;
    {
        // The bundle is let go at the end of this block, and the text checked after it must
        // outlive it.
        const auto bundle = Bundle::Open("levels.bundle");
        ASSERT_TRUE(bundle);
        EXPECT_EQ(bundle->Files().size(), 4u);
        EXPECT_LT(_bytes.size(), 1'000u);
        jungle = bundle->Load<TextAsset>("jungle");
        EXPECT_EQ(bundle->LoadAll<TextAsset>().size(), 4u);
        const auto parts = bundle->LoadWithSubAssets<TextAsset>("jungle");
        // The asset itself comes first, then the two from the folder of the same name.
        ASSERT_EQ(parts.size(), 3u);
        EXPECT_EQ(parts[0], jungle);
        EXPECT_EQ(parts[2]->Name(), "sky");
        EXPECT_FALSE(bundle->Load<TextAsset>("desert"));
    }
    EXPECT_EQ(jungle->Text.size(), 100'000u);
}

TEST_F(BundleTest, HoldsPicturesAsSprites) {
    Picture picture{2, 3, std::vector<Color32>(6)};
    WriteFile(_folder / "hero.png", picture.EncodePng());
    Bundle::Write(_file, {{"hero/bust.png", _folder / "hero.png"}});
    World world;
    // Nobody keeps the opened bundle, so the running load must manage without its caller holding
    // it. The name "hero" is only a folder here, and the bust inside it is the one result.
    const auto load = Bundle::Open("levels.bundle")->LoadAsync({&Assets::KindOf<Sprite>()}, "hero");
    for (int i = 0; i < 5'000 && !load->IsDone(); i++) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        world.RunFrame();
    }
    ASSERT_EQ(load->Results.size(), 1u);
    EXPECT_EQ(load->Results[0]->Name(), "bust");
    EXPECT_EQ(dynamic_cast<Sprite&>(*load->Results[0]).Size(), (Vector2{2, 3}));
}

TEST_F(BundleTest, ReportsEveryDamage) {
    EXPECT_EQ(Bundle::Check(_file), "");
    // A fixed seed repeats the same 200 damages in each run, so the printed number is enough to
    // find a failing one.
    std::mt19937 random(7);
    for (int i = 0; i < 200; i++) {
        std::string damaged = _bytes;
        if (i % 2 == 0) {
            // The remainder is always smaller than the size, so at least one byte is lost.
            damaged.resize(random() % damaged.size());
        } else {
            // Flips exactly one bit, so the byte always changes.
            damaged[random() % damaged.size()] ^= static_cast<char>(1 << random() % 8);
        }
        WriteFile(_file, damaged);
        ASSERT_NE(Bundle::Check(_file), "") << i;
    }

    std::string ground = _bytes;  // damage in one asset leaves the others alone
    // The search starts behind the first "sky", which is in the list of names, and so skips the
    // name jungle/ground.txt and hits the content. Its first letter turns from g into h.
    ground[ground.find("ground", ground.find("sky") + 1)]++;
    WriteFile(_file, ground);
    const LogLines log;
    const auto bundle = Bundle::Open("levels.bundle");
    EXPECT_EQ(bundle->LoadAll<TextAsset>().size(), 3u);
    EXPECT_TRUE(log.Contain("levels.bundle/jungle/ground.txt: Wrong checksum"));
    EXPECT_FALSE(Bundle::Open("missing.bundle"));
    EXPECT_TRUE(log.Contain("missing.bundle: No such file"));
}

}  // namespace
}  // namespace morvik::engine
