/*
 * Holds the one current world and drives its frames. RunFrame fires the stage events in a fixed
 * order and steps the components between them, through lists of handles that grow on enabling and
 * are swept after a pass has met inactive entries. Hooks, actions and stage events run through
 * RunGuarded, so an exception in one is logged and the frame goes on. Destroyed scene roots,
 * objects and components wait in the state until Free deletes them, at the end of a frame or of
 * the world.
 */
#include "engine/scene/world.h"

#include <algorithm>
#include <utility>

#include "core/support/clock.h"
#include "engine/assets/assets.h"
#include "engine/scene/screen_resized.h"
#include "engine/scene/world_state.h"

namespace morvik::engine {

namespace {

World* CurrentWorld = nullptr;
int32_t WorldNumber = 0;

}  // namespace

World::World() : _state(std::make_unique<State>()) {
    // Thrown before anything global is touched. No destructor runs for a constructor that throws,
    // so the existing world stays current.
    if (CurrentWorld) throw InvalidOperationException("There is a world already");
    CurrentWorld = this;
    WorldNumber++;
    _state->SceneRoot("");
}

World::~World() {
    _state->ActiveScene = "";  // the last to go takes what the others' last hooks make
    while (!_state->Scenes.empty()) _state->DestroyScene(_state->Scenes.size() - 1);
    _state->Free();
    Assets::ReleaseUnused();  // what was done to templates is no part of the next world
    // Cleared after the scenes and Free, so the hooks and destructors they run can still call
    // Current.
    CurrentWorld = nullptr;
}

World& World::Current() {
    if (!CurrentWorld) throw InvalidOperationException("There is no world");
    return *CurrentWorld;
}

int32_t World::Number() { return WorldNumber; }

void World::Listen(TreeListener* listener) { State::Listener = listener; }

void World::AtEndOfFrame(std::function<void()> action) { _state->EndOfFrame.push_back(std::move(action)); }

void World::Post(std::function<void()> action) {
    const std::lock_guard lock(State::PostedLock);
    State::Posted.push_back(std::move(action));
}

void World::RunFrame() {
    State& state = *_state;
    Clock::Current().BeginFrame();
    RunGuarded([this] { Begin.Fire(); });

    state.RunPosted();
    RunGuarded([this] { Input.Fire(); });
    // Comes before the first Step, so OnStart precedes a component's first OnFrame.
    state.StartNewcomers();

    bool allActive = state.Step(state.Frame, &Component::OnFrame);
    RunGuarded([this] { GameTasks.Fire(); });
    state.Routines.Step();
    RunGuarded([this] { Motion.Fire(); });
    // Unlike &&, this runs the late pass even when the first one met inactive components.
    allActive &= state.Step(state.LateFrame, &Component::OnLateFrame);
    // Sweeping waits for both passes, since erasing during one would shift the entries it is
    // walking over.
    if (!allActive) state.DropInactive();

    RunGuarded([this] { Layout.Fire(); });
    RunGuarded([this] { Draw.Fire(); });

    // The list is taken out first, so an action added by one of these waits for the next frame.
    for (const auto& action : std::exchange(state.EndOfFrame, {})) RunGuarded(action);
    state.Routines.StepEndOfFrame();
    // Until here destroyed objects stay allocated, so a hook may destroy its own component while
    // Step is still calling it.
    state.Free();
}

void World::State::RunPosted() {
    std::vector<std::function<void()>> actions;
    {
        const std::lock_guard lock(PostedLock);
        // Only the swap happens under the lock. An action can therefore call Post itself without a
        // deadlock, and what it posts runs in the next frame.
        actions.swap(Posted);
    }
    for (const auto& action : actions) RunGuarded(action);
}

void World::State::StartNewcomers() {
    // OnStart may enable further components; they are started in this same frame.
    while (!ToStart.empty()) {
        for (const Handle<Component>& component : std::exchange(ToStart, {})) {
            // A component switched off and on again before its start is listed twice, and _started
            // skips the second entry. An inactive one is dropped here and listed again by Enabled.
            if (!component || !component->_active || component->_started) continue;
            // Set before the hook, so one that throws is not started again.
            component->_started = true;
            RunGuarded([&] { component->OnStart(); });
        }
    }
}

// Those that are enabled meanwhile have their first step in the next frame.
bool World::State::Step(const std::vector<Handle<Component>>& components, void (Component::*hook)()) {
    bool allActive = true;
    // Hooks may add to this very list and make it reallocate, so it is walked by index up to the
    // count at the beginning.
    for (size_t i = 0, count = components.size(); i < count; i++) {
        Component* component = components[i].Get();
        if (!component || !component->_active) {
            allActive = false;
        } else if (component->_started) {
            RunGuarded([&] { (component->*hook)(); });
        }
    }
    return allActive;
}

void World::State::DropInactive() {
    for (auto* components : {&Frame, &LateFrame}) {
        std::erase_if(*components, [](const Handle<Component>& component) {
            if (component && component->_active) return false;
            // One flag covers both lists. That works because an inactive component leaves both in
            // the same call; Enabled may then add it anew.
            if (component) component->_inFrameLists = false;
            return true;
        });
    }
}

void World::State::Enabled(Component& component) {
    if (!component._started) ToStart.emplace_back(component);
    // Switched off and on before a sweep, a component is still listed. A second entry would step
    // it twice a frame.
    if (component._inFrameLists) return;
    const ComponentType& type = component.ActualType();
    // Components that override neither hook stay out of the lists and cost a frame nothing.
    const bool frame = type.Overrides(Hook::Frame), late = type.Overrides(Hook::LateFrame);
    if (frame) Frame.emplace_back(component);
    if (late) LateFrame.emplace_back(component);
    component._inFrameLists = frame || late;
}

void World::State::Free() {
    // Destructors may destroy more.
    while (!DestroyedObjects.empty() || !DestroyedComponents.empty()) {
        // The list is emptied before it is walked, so what a destructor adds lands in a fresh one
        // for the next round.
        for (Component* component : std::exchange(DestroyedComponents, {})) delete component;
        for (Object* object : std::exchange(DestroyedObjects, {})) delete object;
    }
}

// The reference outlasts growth of Scenes, because each root is allocated on its own.
Object& World::State::SceneRoot(const std::string& name) {
    for (const Scene& scene : Scenes) {
        if (scene.Name == name) return *scene.Root;
    }
    Object* root = MakeSceneRoot();
    root->_activeInTree = true;
    Scenes.push_back({name, root});
    return *root;
}

Object* World::State::MakeSceneRoot() {
    auto* root = new Object;
    root->_isScene = true;
    // With a size of zero all anchors fall on one point: a top-level object's size is its
    // SizeDelta, and its place is its AnchoredPosition.
    root->_transform.SetSizeDelta({});
    return root;
}

void World::State::DestroyScene(size_t index) {
    Object* root = Scenes[index].Root;
    root->_destroying = true;
    root->_activeInTree = false;  // what the last hooks make here comes to no life any more
    root->DestroyChildren();
    // Hooks run by DestroyChildren may have changed the list, so the entry is found by its root
    // and not by the index.
    std::erase_if(Scenes, [root](const Scene& scene) { return scene.Root == root; });
    root->ForgetAll();
    DestroyedObjects.push_back(root);
}

// ---- finding ----

std::vector<Object*> World::Roots() const {
    std::vector<Object*> roots;
    for (const State::Scene& scene : _state->Scenes) {
        const auto children = scene.Root->Children();
        roots.insert(roots.end(), children.begin(), children.end());
    }
    return roots;
}

namespace {

// Depth first: an object comes before its children, and its whole subtree before its next sibling.
// Among several matches the first in this order wins.
template <class Matches>
Object* FindBelow(const Object& parent, const Matches& matches) {
    for (Object* child : parent.Children()) {
        if (matches(*child)) return child;
        if (Object* found = FindBelow(*child, matches)) return found;
    }
    return nullptr;
}

}  // namespace

Found<Object> World::FindByTag(std::string_view tag) const {
    for (const State::Scene& scene : _state->Scenes) {
        const auto matches = [tag](const Object& object) { return object.ActiveInTree() && object.Tag() == tag; };
        if (Object* found = FindBelow(*scene.Root, matches)) return Found<Object>(found);
    }
    return nullptr;
}

Found<Object> World::FindByName(std::string_view name) const {
    for (const State::Scene& scene : _state->Scenes) {
        const auto matches = [name](const Object& object) { return object.Name() == name; };
        if (Object* found = FindBelow(*scene.Root, matches)) return Found<Object>(found);
    }
    return nullptr;
}

// ---- the app ----

namespace {

template <class Call>
void TellAll(const World& world, Hook hook, const Call& call) {
    for (const Object* root : world.Roots()) {
        // Handles are gathered before the hooks run, so a component destroyed by an earlier hook
        // is skipped, and activity is checked just before each call.
        for (const Handle<Component>& component : ComponentsBelow(*root)) {
            if (component && component->IsActive() && component->ActualType().Overrides(hook)) {
                RunGuarded([&] { call(*component); });
            }
        }
    }
}

}  // namespace

void World::PauseApp(bool paused) {
    if (!paused) Clock::Current().Skip();
    TellAll(*this, Hook::AppPaused, [paused](Component& component) { component.OnAppPaused(paused); });
}

void World::FocusApp(bool focused) {
    TellAll(*this, Hook::AppFocused, [focused](Component& component) { component.OnAppFocused(focused); });
}

void World::QuitApp() {
    TellAll(*this, Hook::AppQuit, [](Component& component) { component.OnAppQuit(); });
}

void World::ResizeScreen() {
    TellAll(*this, Hook::ScreenSizeChanged, [](Component& component) { component.OnScreenSizeChanged(); });
    // Subscribers come after the components and find what their hooks have done.
    ScreenResized.Fire();
}

}  // namespace morvik::engine
