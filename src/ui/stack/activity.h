#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "client/content/playlist_type.h"
#include "client/runtime/zor_behaviour.h"
#include "engine/scene/object.h"
#include "ui/stack/stack_types.h"

namespace morvik {

namespace engine {
enum class Alignment : int32_t;
}
class ActivityManager;
class TextKey;
struct ButtonInfo;

// A screen or dialog that answers the tutorial's active step.
class ITutorialHandler {
public:
    virtual ~ITutorialHandler() = default;
    virtual void CheckTutorials() = 0;
};

// Base of every screen. There is one of each class, on the ActivityManager's object, for the whole run; only the
// manager calls its moves. Its view is the template "Prefabs/Activities/<Name>View", whose root is inactive.
//
//     class ShopActivity : public Activity {
//     public:
//         std::string Name() const override { return "Shop"; }
//         bool IsFullScreen() const override { return true; }
//         void Prepare(TabType tab) { InstantiateView(_view); ... }     // by its opener, before Enter()
//         void Enter() override { _view->Show(...); Activity::Enter(); }
//     private:
//         engine::Handle<ShopViewController> _view;
//         COMPONENT(ShopActivity, Activity)
//     };
//
// It joins the game by ScreenTable::AddScreen<ShopActivity>().
class Activity : public ZorBehaviour {
public:
    ActivityStatus Status = ActivityStatus::Inactive;  // written by the manager
    morvik::PlaylistType PlaylistType = morvik::PlaylistType::SameAsPrevious;
    bool RefreshViewOnResume = false;  // what it lists has changed while it was covered

    virtual std::string Name() const = 0;
    virtual bool IsFullScreen() const = 0;  // it hides all below it
    virtual morvik::OverlayLayoutMode OverlayLayoutMode() const { return morvik::OverlayLayoutMode::None; }
    virtual bool AllowsPopups() const { return false; }
    virtual bool TriggersPopups() const { return false; }
    virtual bool PauseGameTime() const { return false; }
    virtual morvik::PlaylistType Playlist() const { return PlaylistType; }  // what is played while it is on top
    virtual ITutorialHandler* TutorialHandler();
    virtual bool IsOffer() const { return false; }  // the server is told when it opens

    // ---- moves ----
    virtual void Enter();                  // it has become the top by a push or a switch
    virtual void Suspend(bool isVisible);  // something lies above it; also called just before Resume()
    virtual void Resume() {}
    virtual void ConcludeResume() {}  // after the HUD and all listeners know of the resume
    virtual void Leave();
    virtual bool HandleBackAction() { return false; }  // false lets the manager close it
    // The rules have changed while it is open, on top or not. By itself it does what it does when something above it
    // has changed what it shows. It is closed when this fails: what it showed has gone.
    virtual void TakeNewRules();
    // Arranges the HUD for it as the new top. Screens that know better than OverlayLayoutMode() override it.
    virtual void UpdateOverlay();
    virtual void FreeUnusedResources() {}  // the story screen's, at each switch to an ordinary screen

    ActivityManager& Manager();
    engine::Object* View() const { return ViewRoot.Get(); }  // none before it was first prepared
    // Takes it off the stack wherever it lies by now; nothing happens when it is not on it.
    void Close(std::function<void()> onConcluded = {});

    // ---- tooltips ----
    // One without a title or a message is refused with a warning.
    void ShowInformationBox(const TextKey& title, const TextKey& message, engine::Transform& target, int32_t rarity,
                            engine::Alignment descriptionAlignment);
    void ShowFullInformationBox(const TextKey& title, const TextKey& message, engine::Transform& target,
                                VerticalPosition verticalPosition, const std::vector<ButtonInfo>& buttons);

protected:
    // Makes the view at the first call: under the HUD for a full screen, else over it and over the other such views.
    template <class ViewController>
    void InstantiateView(engine::Handle<ViewController>& view) {
        engine::Object& root = InstantiateView();
        if (!view) view = &*root.Get<ViewController>();
    }
    engine::Object& InstantiateView();

    engine::Handle<engine::Object> ViewRoot;
    engine::Handle<ActivityManager> _activityManager;

    COMPONENT(Activity, ZorBehaviour)
};

}  // namespace morvik
