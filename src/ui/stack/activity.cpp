/*
 * Gives screens and dialogs their shared behaviour: the view is made from a template on first
 * need, switched on and off by the moves, and kept for reuse. ViewRoot stays empty until
 * InstantiateView() has run, which is why the moves test it. Closing, HUD layout and tooltips are
 * passed on to the ActivityManager.
 */
#include "ui/stack/activity.h"

#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "core/support/logging.h"
#include "engine/assets/assets.h"
#include "engine/device/engine_log.h"
#include "engine/scene/template.h"
#include "rules/common/glh.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

COMPONENT_FIELDS(Activity) = {
    INJECT(_activityManager),
};

namespace {

// When both texts are missing, the warning names only the message.
bool IsWholeTooltip(const TextKey& title, const TextKey& message) {
    if (!message.Id.empty() && !title.Id.empty()) return true;
    const std::string missing = message.Id.empty() ? "message" : "title";
    Logging::LogWarning("ERROR: Tried to show a tooltip without a " + missing + ". This is not allowed.");
    return false;
}

}  // namespace

// Injects on demand, so the manager can be reached before anything else has triggered injection.
ActivityManager& Activity::Manager() {
    EnsureInjection();
    return *_activityManager;
}

ITutorialHandler* Activity::TutorialHandler() { return dynamic_cast<ITutorialHandler*>(this); }

// ---- moves ----

void Activity::Enter() {
    if (ViewRoot) ViewRoot->SetActive(true);
}

void Activity::Suspend(bool isVisible) {
    if (ViewRoot) ViewRoot->SetActive(isVisible);
}

void Activity::Leave() {
    if (ViewRoot) ViewRoot->SetActive(false);
}

// The flag is set before Resume() so that an override can see it. A covered screen only keeps the
// flag for its next resume.
void Activity::TakeNewRules() {
    RefreshViewOnResume = true;
    if (Status == ActivityStatus::Active) Resume();
}

// A dialog leaves the HUD as the screen below arranged it.
void Activity::UpdateOverlay() {
    if (IsFullScreen()) Manager().SetOverlayLayout(OverlayLayoutMode());
}

void Activity::Close(std::function<void()> onConcluded) { Manager().CloseActivity(*this, std::move(onConcluded)); }

engine::Object& Activity::InstantiateView() {
    // The view goes just below this layer.
    const engine::Object& layer = IsFullScreen() ? Manager().OverlayObject() : Manager().DialogsTransform();
    if (ViewRoot) {
        // The view is already one of the layer's siblings: with the layer at 5 it goes to 4. A new
        // view, further down, takes the layer's own index instead.
        if (!IsFullScreen()) ViewRoot->SetSiblingIndex(layer.SiblingIndex() - 1);
        return *ViewRoot;
    }
    const std::string path = "Prefabs/Activities/" + Name() + "View";
    const auto viewTemplate = engine::Assets::Load<engine::Template>(path);
    GLH::AssertWithContext(viewTemplate != nullptr,
                           "Screen " + Name() + " of type " + ActualType().Name() + " has no view template at " + path);
    // A copy of an active root would be visible before Enter(), so the loaded template is switched
    // off before it is instantiated.
    if (viewTemplate->Root().Active()) {
        engine::EngineLog::Write(LogKind::Error, "The view template " + path + " must be inactive");
        viewTemplate->Root().SetActive(false);
    }
    ViewRoot = viewTemplate->Instantiate(layer.Parent());
    ViewRoot->SetSiblingIndex(layer.SiblingIndex());
    return *ViewRoot;
}

// ---- tooltips ----

void Activity::ShowInformationBox(const TextKey& title, const TextKey& message, engine::Transform& target,
                                  int32_t rarity, engine::Alignment descriptionAlignment) {
    if (!IsWholeTooltip(title, message)) return;
    Manager().ShowInformationBox(title, message, target, rarity, descriptionAlignment);
}

void Activity::ShowFullInformationBox(const TextKey& title, const TextKey& message, engine::Transform& target,
                                      VerticalPosition verticalPosition, const std::vector<ButtonInfo>& buttons) {
    if (!IsWholeTooltip(title, message)) return;
    Manager().ShowFullInformationBox(title, message, target, verticalPosition, buttons);
}

}  // namespace morvik
