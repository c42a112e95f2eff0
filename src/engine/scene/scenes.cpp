/*
 * Loads scenes into the current world and unloads them. A loading reads the template once, builds
 * the objects under a hidden root that the world does not know yet, then connects the references
 * and hands the root over. Load does this in one call, while LoadAsync posts a step that works
 * within a budget and posts itself again until done. Entry 0 of the world's scene list holds the
 * objects kept alive, so listing and unloading begin at 1.
 */
#include "engine/scene/scenes.h"

#include <chrono>

#include "engine/assets/assets.h"
#include "engine/scene/template_builder.h"
#include "engine/scene/world_state.h"

namespace morvik::engine {

namespace {

constexpr double NoLimit = 1e9;
double LoadingBudget = 4;  // milliseconds a frame

}  // namespace

// Builds the scene's top-level objects one after another, and shows them together at the end.
class Scenes::Loading : public SceneLoad {
public:
    Loading(std::string name, Mode mode)
        : _name(std::move(name)),
          _mode(mode),
          _builder("scenes/" + _name + ".tree"),
          _root(World::State::MakeSceneRoot()) {}
    // Show leaves null here, which delete ignores; until then the loading owns the root.
    ~Loading() override { delete _root; }

    bool IsDone() const override { return _done; }
    float Progress() const override {
        if (_done) return 1;
        // With 3 of 6 objects built this is 0.45. It stays at 0.9 while activation is held back,
        // and the test for empty avoids a division by zero.
        return _nodes.empty() ? 0 : 0.9f * static_cast<float>(_root->ChildCount()) / static_cast<float>(_nodes.size());
    }

    // Works for some milliseconds; true when the scene stands, or there is none.
    bool Work(double milliseconds) {
        using Clock = std::chrono::steady_clock;
        const auto end = Clock::now() + std::chrono::duration<double, std::milli>(milliseconds);
        if (!std::exchange(_read, true)) {
            const std::string path = "scenes/" + _name;
            const auto text = Assets::Load<SceneText>(path);
            if (!text) {
                EngineLog::Write(LogKind::Error, "There is no scene \"" + _name + "\"");
                // Counts as done, so that whoever waits for the load goes on and the step is not
                // posted again.
                return _done = true;
            }
            _nodes = ParseTemplate(text->Text, path + ".tree", _builder.Problems);
        }
        bool builtOne = false;
        // The children already under the root tell where the last call left off.
        for (auto i = static_cast<size_t>(_root->ChildCount()); i < _nodes.size(); i++) {
            // In lockstep a limited call builds one object whatever the clock says, so progress
            // does not depend on the machine's speed. Otherwise the time is checked before each
            // object, and a large one may overrun the budget.
            if (World::Lockstep ? milliseconds < NoLimit && std::exchange(builtOne, true) : Clock::now() > end)
                return false;
            _builder.Build(_nodes[i], _root);
        }
        if (!AllowActivation) return false;
        // References may point to objects further down the file, so this waits until all are
        // built.
        _builder.Connect(*_root);
        for (const auto& problem : _builder.Problems) EngineLog::Write(LogKind::Error, problem.ToString());
        Show();
        return _done = true;
    }

private:
    void Show() {
        World::State& state = *World::Current()._state;
        if (_mode == Mode::Single) {
            // Loaded returns a copy of the names, so unloading may change the list. This must come
            // before the new scene is added, or loading the same name again would unload the new
            // one.
            for (const std::string& other : Loaded()) Unload(other);
        }
        Object& root = *std::exchange(_root, nullptr);
        state.Scenes.push_back({_name, &root});
        if (_mode == Mode::Single || state.ActiveScene.empty()) state.ActiveScene = _name;
        root._activeInTree = true;
        // The flags of the whole scene are set before the components are updated, so that an early
        // component already finds later objects active.
        for (Object* object : root._children) object->UpdateFlags();
        root.UpdateComponents();
    }

    std::string _name;
    Mode _mode;
    std::vector<TemplateNode> _nodes;
    TreeBuilder _builder;
    Object* _root;  // until it is shown
    bool _read = false;
    bool _done = false;
};

// One call is enough, as AllowActivation is true by default and nothing can change it here.
void Scenes::Load(std::string_view name, Mode mode) { Loading(std::string(name), mode).Work(NoLimit); }

std::shared_ptr<SceneLoad> Scenes::LoadAsync(std::string_view name, Mode mode) {
    auto loading = std::make_shared<Loading>(std::string(name), mode);
    // Goes on frame by frame until it is done, also when nobody holds the operation any more.
    struct Step {
        std::shared_ptr<Loading> Scene;
        int32_t World;  // its scenes go with it
        void operator()() const {
            if (World == engine::World::Number() && !Scene->Work(LoadingBudget)) engine::World::Post(*this);
        }
    };
    // Nothing is read or built in this call, so the caller can still set AllowActivation to false.
    World::Post(Step{loading, World::Number()});
    return loading;
}

void Scenes::Unload(std::string_view name) {
    World::State& state = *World::Current()._state;
    for (size_t i = 1; i < state.Scenes.size(); i++) {
        if (state.Scenes[i].Name != name) continue;
        state.DestroyScene(i);
        // If the name is gone from the list, the scene loaded last takes over; with none left,
        // that is entry 0. Of two scenes with equal names the first goes, and the name stays
        // active.
        if (!IsLoaded(state.ActiveScene)) state.ActiveScene = state.Scenes.back().Name;
        return;
    }
}

std::vector<std::string> Scenes::Loaded() {
    std::vector<std::string> names;
    const auto& scenes = World::Current()._state->Scenes;
    for (size_t i = 1; i < scenes.size(); i++) names.push_back(scenes[i].Name);
    return names;
}

bool Scenes::IsLoaded(std::string_view name) {
    const std::vector<std::string> names = Loaded();
    return std::find(names.begin(), names.end(), name) != names.end();
}

const std::string& Scenes::Active() { return World::Current()._state->ActiveScene; }

void Scenes::SetActive(std::string_view name) {
    if (!IsLoaded(name)) throw ArgumentException("Scene \"" + std::string(name) + "\" is not loaded");
    World::Current()._state->ActiveScene = name;
}

void Scenes::KeepAlive(Object& object) {
    Object* top = &object;
    while (top->Parent()) top = top->Parent();
    Object& keep = *World::Current()._state->Scenes[0].Root;
    // Without a parent it is in no scene, and if it is kept already, moving it would change its
    // order.
    if (!top->_parent || top->_parent == &keep) return;
    // Detach and Attach are used directly because the object merely changes its root; the listener
    // is told by hand.
    top->Detach();
    top->Attach(keep);
    if (World::State::Listener) World::State::Listener->OrderChanged(*top);
}

// Read at each step, so it also holds for loads under way.
void Scenes::SetLoadingBudget(double milliseconds) { LoadingBudget = milliseconds; }

}  // namespace morvik::engine
