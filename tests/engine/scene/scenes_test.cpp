/*
 * Loads scenes from tree files in a temporary folder and checks which objects come, go and stay.
 * Mark components write + when enabled and - when destroyed into the shared Calls list. Take
 * returns that list and empties it, so an expectation sees what happened since the last Take.
 * Scene One has two objects that refer to each other, Two has a single one.
 */
#include "engine/scene/scenes.h"

#include <gtest/gtest.h>

#include "engine/engine.h"
#include "engine/scene/field_types.h"
#include "engine/scene/world.h"
#include "tests/engine/temporary_folder.h"

namespace morvik::engine {
namespace {

class Mark : public Component {
public:
    static inline std::vector<std::string> Calls;
    Handle<Object> Other;

protected:
    void OnEnabled() override {
        // The part after > appears when Other is already active, so "+A>Deep" shows that Deep
        // stood in the tree before its own hook had run.
        Calls.push_back("+" + Name() + (Other && Other->ActiveInTree() ? ">" + Other->Name() : ""));
    }
    void OnDestroyed() override {
        Calls.push_back("-" + Name());
        Object::Create("echo").Add<Mark>();  // a last effect
    }

    COMPONENT(Mark, Component)
};
COMPONENT_FIELDS(Mark) = {FIELD(Other)};

class ScenesTest : public testing::Test {
protected:
    ScenesTest() {
        ComponentType::Register<Mark>();
        InitializeEngine();
        std::filesystem::create_directories(_folder / "assets/scenes");
        WriteFile(_folder / "assets/scenes/One.tree",
                  "A\n    : Mark other=../B/Deep\nB\n    Deep\n        : Mark other=/A\n");
        WriteFile(_folder / "assets/scenes/Two.tree", "C\n    : Mark\n");
        Mark::Calls.clear();
    }
    static std::vector<std::string> Take() { return std::exchange(Mark::Calls, {}); }
    using Calls = std::vector<std::string>;

    // Declared before _world, so the folder is destroyed after it.
    TemporaryFolder _folder;
    World _world;
};

TEST_F(ScenesTest, ReferencesLeadAcrossTheTopOfAScene) {
    const LogLines log;
    Scenes::Load("One");
    EXPECT_EQ(Take(), (Calls{"+A>Deep", "+Deep>A"}));
    EXPECT_TRUE(log.Lines.empty());
}

TEST_F(ScenesTest, AnotherSceneTakesThePlaceOfAllThatIsNotKept) {
    Scenes::Load("One");
    // Deep is kept although its parent B goes, hence no "-Deep" below. B has no Mark and leaves no
    // entry.
    Scenes::KeepAlive(*_world.FindByName("Deep"));
    Take();
    Scenes::Load("Two");
    EXPECT_EQ(Take(), (Calls{"-A", "+C"}));  // what A's end made is gone with it
    EXPECT_EQ(Scenes::Loaded(), Calls{"Two"});
    EXPECT_EQ(Scenes::Active(), "Two");
    EXPECT_TRUE(_world.FindByName("Deep"));
    EXPECT_FALSE(_world.FindByName("echo"));
    _world.RunFrame();
}

TEST_F(ScenesTest, AMissingSceneChangesNothing) {
    Scenes::Load("Two");
    const LogLines log;
    // Single would clear Two away, but a scene that is not found must leave it loaded and still
    // end the operation.
    const auto load = Scenes::LoadAsync("Nowhere", Scenes::Mode::Single);
    _world.RunFrame();
    EXPECT_TRUE(load->IsDone());
    EXPECT_TRUE(log.Contain("There is no scene \"Nowhere\""));
    EXPECT_EQ(Scenes::Loaded(), Calls{"Two"});
}

TEST_F(ScenesTest, LoadingWaitsForItsPermissionAndShowsAllAtOnce) {
    Scenes::Load("Two");
    Take();
    const auto load = Scenes::LoadAsync("One", Scenes::Mode::Additive);
    load->AllowActivation = false;
    EXPECT_EQ(load->Progress(), 0);
    for (int i = 0; i < 3; i++) _world.RunFrame();
    // Progress waits at 0.9 while activation is not allowed; the objects appear in the frame after
    // the permission.
    EXPECT_NEAR(load->Progress(), 0.9f, 1e-6);
    EXPECT_FALSE(load->IsDone());
    EXPECT_FALSE(_world.FindByName("A"));
    load->AllowActivation = true;
    _world.RunFrame();
    EXPECT_TRUE(load->IsDone());
    EXPECT_EQ(Take().size(), 2u);
    EXPECT_EQ(Scenes::Active(), "Two");
    Scenes::Unload("Two");
    EXPECT_EQ(Scenes::Active(), "One");
}

}  // namespace
}  // namespace morvik::engine
