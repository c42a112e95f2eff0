/*
 * Checks how assets are found, shared, released, loaded beside the frames and reported when
 * damaged, using a made-up kind of asset and a made-up data file. The fixture registers Recipe
 * with its extensions, its maker and two functions for packed recipes, then writes sample files
 * below the assets folder. Both Load and LoadAsync end up in MakeRecipe, whose static counter and
 * thread id show how often and where recipes are made. The collected log lines let a test prove
 * silence as well as a complaint.
 */
#include "engine/assets/assets.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "core/support/errors.h"
#include "engine/assets/data_file.h"
#include "engine/engine.h"
#include "engine/scene/field_types.h"
#include "engine/scene/world.h"
#include "tests/engine/temporary_folder.h"

namespace morvik::engine {
namespace {

// A data asset as features add them; half of them come packed, without files of their own.
class Recipe : public Asset {
public:
    std::string Text;
    // Static, so it carries over from one test to the next: a test that counts has to set it to
    // zero first.
    static inline int Made = 0;
    static inline std::thread::id Maker;
};

// Leaves name and path to its caller; the tests read both although nothing here sets them. The
// exception for damaged content comes before the count, so Made covers successful recipes only,
// and its message ends up in the log.
std::shared_ptr<Asset> MakeRecipe(const std::string&, std::string bytes) {
    if (bytes == "damaged") throw FormatException("No ingredients");
    auto recipe = std::make_shared<Recipe>();
    recipe->Text = std::move(bytes);
    Recipe::Made++;
    Recipe::Maker = std::this_thread::get_id();
    return recipe;
}

class Menu : public DataFile {
public:
    std::map<std::string, std::vector<std::shared_ptr<Recipe>>> Dishes;
    // Stays empty when the file does not mention it, which is different from a price of zero.
    std::optional<int32_t> Price;
    DATA_FILE(Menu)
};
DATA_FILE_FIELDS(Menu) = {FIELD(Dishes), FIELD(Price)};

class AssetsTest : public testing::Test {
protected:
    AssetsTest() {
        InitializeEngine();
        // The first word appears in complaints such as "Damaged recipe bad.recipe". The last two
        // functions list the recipes that have no file and make one of them from its path.
        Assets::Register<Recipe>({"recipe",
                                  {".recipe", ".old"},
                                  MakeRecipe,
                                  false,
                                  [](AssetSource&) {
                                      return std::vector<std::string>{"soups/packed", "apple"};
                                  },
                                  [](AssetSource&, const std::string& path) { return MakeRecipe(path, "packed"); }});
        Write("soups/fish.recipe", "fish");
        Write("soups/hot/chili.old", "chili");
        // Has the same path as fish.recipe once the extension is gone, so only the requested type
        // tells them apart.
        Write("soups/fish.txt", "a text");
        // Begins with the letters of the folder "soups" without lying in it; LoadFolder must leave
        // it out.
        Write("soupsets.recipe", "no soup");
        Write("bad.recipe", "damaged");
    }
    void Write(const std::string& file, std::string_view content) { WriteFile(_folder / ("assets/" + file), content); }

    World _world;
    TemporaryFolder _folder;
    LogLines _log;
};

TEST_F(AssetsTest, AreFoundByPathAndTypeAndSharedWhileHeld) {
    const auto fish = Assets::Load<Recipe>("soups/fish");
    ASSERT_TRUE(fish);
    EXPECT_EQ(fish->Text, "fish");
    EXPECT_EQ(fish->Name(), "fish");
    EXPECT_EQ(fish->Path(), "soups/fish");
    EXPECT_EQ(Assets::Load<Recipe>("soups/fish"), fish);
    EXPECT_EQ(Assets::Load<TextAsset>("soups/fish")->Text, "a text");
    EXPECT_EQ(Assets::Load<Recipe>("apple")->Text, "packed");

    std::vector<std::string> names;
    for (const auto& recipe : Assets::LoadFolder<Recipe>("soups")) names.push_back(recipe->Name());
    // Files come before packed recipes. The folder below is searched too, and chili is found by
    // the second extension.
    EXPECT_EQ(names, (std::vector<std::string>{"fish", "chili", "packed"}));
    EXPECT_TRUE(_log.Lines.empty());
}

TEST_F(AssetsTest, StayUntilTheyAreReleased) {
    // Keeps only the number. A held pointer would keep the recipe alive and defeat the release
    // below.
    const int32_t fish = Assets::Load<Recipe>("soups/fish")->InstanceId();
    const auto apple = Assets::Load<Recipe>("apple");
    EXPECT_EQ(Assets::Load<Recipe>("soups/fish")->InstanceId(), fish);
    Assets::ReleaseUnused();
    // Nobody held fish, so the release dropped it and a new object is made; apple is still held
    // and stays the same object.
    EXPECT_NE(Assets::Load<Recipe>("soups/fish")->InstanceId(), fish);
    EXPECT_EQ(Assets::Load<Recipe>("apple"), apple);
}

TEST_F(AssetsTest, DataFilesAreReadThroughTheirFieldLists) {
    DataFile::Register<Menu>();
    // Dishes names its recipes by path, and reading the file loads them as well.
    Write("menu.data", "Menu\n    dishes={\n        day.one=[soups/fish, apple]\n        day.two=[]\n    }\n");
    Write("wrong.data", "Menu\n    price=3\n    prize=4\n");
    const auto menu = Assets::Load<Menu>("menu");
    ASSERT_TRUE(menu);
    EXPECT_EQ(menu->Dishes.at("day.one").at(0)->Text, "fish");
    EXPECT_TRUE(menu->Dishes.at("day.two").empty());
    EXPECT_FALSE(menu->Price);
    // One unknown field on the third line makes the whole file fail, although the price on the
    // second is right.
    EXPECT_FALSE(Assets::Load<Menu>("wrong"));
    EXPECT_TRUE(_log.Contain("wrong.data:3: there is no field \"prize\""));
}

TEST_F(AssetsTest, AreNoneWhenMissingAndSayOnceWhenDamaged) {
    EXPECT_FALSE(Assets::Load<Recipe>("soups/meat"));
    // The path of a folder is not an asset, and like a missing file it gives nothing and logs
    // nothing.
    EXPECT_FALSE(Assets::Load<Recipe>("soups"));
    EXPECT_TRUE(_log.Lines.empty());
    EXPECT_FALSE(Assets::Load<Recipe>("bad"));
    // The second attempt fails silently: the log below still holds a single line.
    EXPECT_FALSE(Assets::Load<Recipe>("bad"));
    EXPECT_EQ(_log.Lines, (std::vector<std::string>{"Damaged recipe bad.recipe: No ingredients"}));
}

TEST_F(AssetsTest, LoadBesideTheFrames) {
    Recipe::Made = 0;
    const auto first = Assets::LoadAsync<Recipe>("soups/fish");
    const auto second = Assets::LoadAsync<Recipe>("soups/fish");
    const auto bad = Assets::LoadAsync<Recipe>("bad");
    const auto missing = Assets::LoadAsync<Recipe>("soups/meat");
    // A missing asset is known at once, while the others need frames before they are done.
    EXPECT_TRUE(missing->IsDone());
    EXPECT_FALSE(first->IsDone());
    while (!first->IsDone() || !second->IsDone() || !bad->IsDone()) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        _world.RunFrame();
    }
    ASSERT_TRUE(first->Result);
    EXPECT_EQ(first->Result, second->Result);
    // Both requests for fish share one making, and the damaged recipe throws before it is counted.
    EXPECT_EQ(Recipe::Made, 1);
    // Recipes are made on the thread that runs the frames, so a maker may rely on that thread.
    EXPECT_EQ(Recipe::Maker, std::this_thread::get_id());
    EXPECT_FALSE(bad->Result);
    EXPECT_EQ(_log.Lines.size(), 1u);
    // The recipe is still held by first, so there is nothing left to wait for.
    EXPECT_TRUE(Assets::LoadAsync<Recipe>("soups/fish")->IsDone());
}

}  // namespace
}  // namespace morvik::engine
