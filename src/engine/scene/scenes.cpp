#include "engine/scene/scenes.h"

#include <chrono>

#include "engine/assets/assets.h"
#include "engine/scene/template_reader.h"
#include "engine/scene/world_state.h"

namespace morvik::engine {

namespace {

double LoadingBudget = 4;  // milliseconds a frame

class NothingToLoad : public LoadingOperation {
public:
    bool IsDone() const override { return true; }
};

}  // namespace

// Builds the scene's top-level objects one after another, and shows them together at the end.
class Scenes::Loading : public SceneLoad {
public:
    Loading(std::string name, Mode mode) : _name(std::move(name)), _mode(mode) {}
    ~Loading() override {
        for (Object* object : _built) delete object;
    }

    bool IsDone() const override { return _done; }
    float Progress() const override {
        if (_done) return 1;
        return _total == 0 ? 0 : 0.9f * static_cast<float>(_built.size()) / static_cast<float>(_total);
    }

    // Works for some milliseconds; true when the scene stands.
    bool Work(double milliseconds) {
        using Clock = std::chrono::steady_clock;
        const auto end = Clock::now() + std::chrono::duration<double, std::milli>(milliseconds);
        const std::string file = "scenes/" + _name + ".tree";
        if (!_read) {
            _read = true;
            const auto text = Assets::Load<SceneText>("scenes/" + _name);
            if (!text) EngineLog::Write(LogKind::Error, "There is no scene \"" + _name + "\"");
            std::vector<Template::Problem> problems;
            if (text) _nodes = ParseTemplate(text->Text, file, problems);
            Tell(problems);
            _total = _nodes.size();
        }
        while (_built.size() < _total) {
            if (Clock::now() > end) return false;
            std::vector<Template::Problem> problems;
            _built.push_back(Template::BuildRoot(_nodes[_built.size()], file, problems));
            Tell(problems);
        }
        if (!AllowActivation) return false;
        Show();
        return _done = true;
    }

private:
    static void Tell(const std::vector<Template::Problem>& problems) {
        for (const auto& problem : problems) EngineLog::Write(LogKind::Error, problem.ToString());
    }

    void Show() {
        World::State& state = *World::Current()._state;
        if (_mode == Mode::Single) {
            for (const std::string& other : Loaded()) Unload(other);
        }
        Object& root = state.SceneRoot(_name);
        if (_mode == Mode::Single || state.ActiveScene.empty()) state.ActiveScene = _name;
        const std::vector<Object*> objects = std::exchange(_built, {});
        for (Object* object : objects) object->Attach(root);
        for (const Handle<Object> object : std::vector<Handle<Object>>(objects.begin(), objects.end())) {
            if (object) object->UpdateActive();
        }
    }

    std::string _name;
    Mode _mode;
    std::vector<TemplateNode> _nodes;
    std::vector<Object*> _built;
    size_t _total = 0;
    bool _read = false;
    bool _done = false;
};

void Scenes::Load(std::string_view name, Mode mode) {
    Loading(std::string(name), mode).Work(1e9);
}

std::shared_ptr<SceneLoad> Scenes::LoadAsync(std::string_view name, Mode mode) {
    auto loading = std::make_shared<Loading>(std::string(name), mode);
    // Goes on frame by frame until it is done, also when nobody holds the operation any more.
    struct Step {
        std::shared_ptr<Loading> Scene;
        void operator()() const {
            if (!Scene->Work(LoadingBudget)) World::Current().Post(*this);
        }
    };
    World::Current().Post(Step{loading});
    return loading;
}

void Scenes::Unload(const std::string& name) {
    World::State& state = *World::Current()._state;
    const auto scene = std::find_if(state.Scenes.begin() + 1, state.Scenes.end(),
                                    [&](const World::State::Scene& s) { return s.Name == name; });
    if (scene == state.Scenes.end()) return;
    Object* root = scene->Root;
    root->DestroyChildren();
    state.Scenes.erase(std::find_if(state.Scenes.begin(), state.Scenes.end(),
                                    [&](const World::State::Scene& s) { return s.Root == root; }));
    if (state.ActiveScene == name) state.ActiveScene = state.Scenes.back().Name;
    root->ForgetAll();
    state.DestroyedObjects.push_back(root);
}

std::shared_ptr<LoadingOperation> Scenes::UnloadAsync(std::string_view name) {
    Unload(std::string(name));
    return std::make_shared<NothingToLoad>();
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

const std::string& Scenes::Active() {
    return World::Current()._state->ActiveScene;
}

void Scenes::SetActive(std::string_view name) {
    if (!IsLoaded(name)) throw ArgumentException("Scene \"" + std::string(name) + "\" is not loaded");
    World::Current()._state->ActiveScene = name;
}

void Scenes::KeepAlive(Object& object) {
    Object* top = &object;
    while (top->Parent()) top = top->Parent();
    Object& keep = *World::Current()._state->Scenes[0].Root;
    if (top->_parent == &keep) return;
    top->Detach();
    top->Attach(keep);
}

void Scenes::SetLoadingBudget(double milliseconds) {
    LoadingBudget = milliseconds;
}

}  // namespace morvik::engine
