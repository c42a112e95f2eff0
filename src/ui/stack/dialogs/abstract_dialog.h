#pragma once

#include <functional>
#include <string>
#include <vector>

#include "client/runtime/zor_behaviour.h"
#include "engine/scene/object.h"

namespace morvik {

namespace engine {
class Image;
}
class Activity;
class DialogFrame;
class GenericButton;

// Base of every dialog's body. Its opener makes one with ActivityManager::MakeDialog<T>(), fills it while it is still
// hidden (its injected fields are set by then) and shows it; it is destroyed when it closes, so late callbacks hold it
// by a handle. Its template "Prefabs/Dialogs/<class name>":
//
//     RewardDialog < templates/ui/dialog
//         : RewardDialog message=Frame/Contents/Message
//         Frame
//             : DialogFrame size=Medium
//             Contents
//                 + Message < templates/ui/paragraph anchors=stretch
class AbstractDialog : public ZorBehaviour {
public:
    std::vector<engine::Handle<GenericButton>> Buttons;

    virtual std::string TrackingId() const = 0;  // one that ends in "Offer" is an offer
    virtual DialogFrame& Frame();                // the first among its descendants
    virtual engine::Image* Dimmer();
    virtual bool AllowsPopups() const { return false; }

    virtual void Enter() {}                         // before it is first shown
    virtual void OnRevealAnimationFrameFinish() {}  // after each frame of its popping up
    virtual void Resume() {}
    virtual void ConcludeResume() {}

    void AddButton(GenericButton& button, bool changeParent);
    void ClearAllButtonActions();

    // Closes this dialog, wherever it lies in the stack by now.
    void Close(std::function<void()> onConcluded = {});

private:
    friend class DialogActivity;

    engine::Handle<Activity> _host;

    COMPONENT(AbstractDialog, ZorBehaviour)
};

}  // namespace morvik
