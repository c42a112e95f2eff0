#pragma once

#include <vector>

#include "client/runtime/zor_behaviour.h"
#include "engine/input/pointer.h"
#include "screens/tutorial/forced_input/holes.h"
#include "ui/stack/stack_layers.h"

namespace morvik {

namespace engine {
class CanvasGroup;
class TextureImage;
}  // namespace engine
class ActivityManager;
class ForcedInputMessageBox;
class TutorialArrow;
class TutorialHand;

// Lies above all screens and takes every touch. It hands on those inside the targets of the last request, around which
// it leaves holes in its dimming. Holes, arrow and hand follow a target that moves or is laid out later.
// Screens ask for it through the ActivityManager.
class ForcedInputMask : public ZorBehaviour,
                        public IForcedInputMask,
                        public engine::PointerDownHandler,
                        public engine::PointerUpHandler,
                        public engine::PointerClickHandler,
                        public engine::DragHandler {
public:
    static constexpr float DefaultOpacity = 0.5f;
    static constexpr float Padding = 90;  // on a canvas that is 1920 high

    static ForcedInputMask& Of(const ActivityManager& manager);

    void BuildMaskTexture() override { _holeMask.BuildMaterial(); }
    void ForceInput(engine::Transform& target, Action onClick, ArrowPosition arrowPosition,
                    const TextKey& descriptionKey, engine::Alignment descriptionAnchor, bool allowTargetInput,
                    bool dimmed, Sprite sprite) override;
    void ForceInput(Action onClick, ArrowPosition arrowPosition, bool rebuildMaskOnTargetResize,
                    const TextKey& descriptionKey, engine::Alignment descriptionAnchor, bool dimmed,
                    MessageBoxAnchors boxAnchors, const std::vector<engine::Transform*>& targets) override;
    void ForceDrag(HandOrientation handOrientation, const TextKey& descriptionKey, engine::Alignment descriptionAnchor,
                   bool dimmed, MessageBoxAnchors boxAnchors, engine::Transform& origin,
                   engine::Transform& target) override;
    void ShowMessage(Action onClick, const TextKey& textKey, engine::Alignment textAlignment, Sprite sprite,
                     engine::Alignment anchor, bool dimmed, bool revealAnimation,
                     const std::vector<std::pair<TextKey, Sprite>>& middleDescriptionsToSprites,
                     bool smallMiddleSprites) override;
    void StopAllInput() override;
    bool InputAllowed() const override;
    bool DismissMessage() override;

    // What the player sees: where to tap, or from where to where to drag, in pixels. Empty while nothing is shown.
    std::vector<Vector2> ShownPoints() const;
    bool ShowsDrag() const { return _dragRequested; }

    void OnPointerDown(engine::PointerEvent& event) override;
    void OnPointerUp(engine::PointerEvent& event) override;
    void OnPointerClick(engine::PointerEvent& event) override;
    void OnDrag(engine::PointerEvent& event) override;
    void OnLateFrame() override;
    void OnAppPaused(bool paused) override;

protected:
    void PostAwake() override;
    void SetScreenSizeDependantElements() override;
    void OnDisabled() override;

private:
    using Targets = std::vector<engine::Handle<engine::Object>>;

    void Init(const std::vector<engine::Transform*>& targets, bool passing, bool dimmed, bool reveal = true);
    void Describe(const TextKey& key, engine::Alignment anchor, MessageBoxAnchors boxAnchors, const Sprite& sprite = {},
                  Action buttonAction = {});
    void PointAtTargets(ArrowPosition arrowPosition);
    std::vector<Rect> PaddedTargetRects() const;
    float ScaledPadding() const;
    Vector2 ArrowPoint() const;
    bool HasRoomForArrow() const;
    void RedrawHoles();
    Targets TargetsAt(Vector2 screenPoint) const;
    void Forward(engine::Object& target, engine::Input::Kind kind, engine::PointerEvent event);
    void LogBlockedClickIfNeeded();
    void KeepMessageOffTarget();
    void WatchTargets();

    engine::Handle<engine::CanvasGroup> _canvasGroup;
    engine::Handle<engine::TextureImage> _dimmer;
    engine::Handle<engine::Object> _contentArea;
    engine::Handle<ForcedInputMessageBox> _messageBox;
    engine::Handle<TutorialArrow> _arrow;
    engine::Handle<TutorialHand> _hand;
    engine::Handle<ActivityManager> _activityManager;

    HoleMask _holeMask;
    Targets _targets;
    std::vector<Rect> _targetRects;  // as last drawn
    engine::Handle<engine::Object> _selectedTarget, _targetHit;
    Action _onClick;
    ArrowPosition _arrowPosition = ArrowPosition::None;
    bool _passingInputEvents = false;
    bool _dragRequested = false;
    Rect _drawnArea;  // a window may be resized while a hole is shown
    bool _revealing = false;
    bool _logNextBlockedClick = false;
    int64_t _blockedSinceMillis = 0;
    int32_t _nextClickFrame = 0;
    float _secondsOutOfReach = 0;
    int32_t _vainRounds = 0;  // in which the screen on top had nothing better to ask for
    Subscription _screenChanges;

    COMPONENT(ForcedInputMask, ZorBehaviour)
};

}  // namespace morvik
