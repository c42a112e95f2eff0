/*
 * Passes requests to two layers that lie above the screens, the information box and the forced
 * input mask, and turns server notices and error ids into texts for lightweight notifications.
 * Forced targets, drags and message boxes share one route: screen arrivals are finished, fingers
 * are let go if the mask was not yet up, the mask is activated and then told what to show.
 * StopAllUserInput puts up the same mask without finishing arrivals, and AllowUserInput takes it
 * down whatever it was showing. Navigation reads the mask's state before it allows dialogs or acts
 * on the back key.
 */
#include "client/content/localisation/language_keys.h"
#include "engine/input/pointer.h"
#include "net/messages/progress_messages.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/layers/information_box.h"
#include "ui/stack/screen_arrival.h"
#include "ui/stack/stack_layers.h"

// What the ActivityManager hands on to the layers above the screens.

namespace morvik {

// ---- the tooltip ----

void ActivityManager::ShowInformationBox(const TextKey& title, const TextKey& message, Target target, int32_t rarity,
                                         engine::Alignment descriptionAlignment, VerticalPosition verticalPosition,
                                         Shared<IGameTimer> messageTimer, const TextKey& titleSecondary,
                                         const TextKey& messageSecondary, const TextKey& titleThird,
                                         const TextKey& messageThird) {
    // Show takes rarity before target, the other way round from this method's parameters. The
    // timer is moved on and is empty here afterwards.
    _informationBox->Show(title, message, rarity, target, descriptionAlignment, verticalPosition,
                          std::move(messageTimer), titleSecondary, messageSecondary, titleThird, messageThird);
}

void ActivityManager::ShowInformationBox(const TextKey& title, Target target, VerticalPosition verticalPosition,
                                         const Buttons& buttons) {
    // The empty braces take the place of the message. The false is what ShowShinyInformationBox
    // passes as true; otherwise the two calls are the same.
    _informationBox->Show(title, {}, target, verticalPosition, false, buttons);
}

void ActivityManager::ShowFullInformationBox(const TextKey& title, const TextKey& message, Target target,
                                             VerticalPosition verticalPosition, const Buttons& buttons) {
    _informationBox->Show(title, message, target, verticalPosition, false, buttons);
}

void ActivityManager::ShowShinyInformationBox(const TextKey& title, Target target, VerticalPosition verticalPosition,
                                              const Buttons& buttons) {
    _informationBox->Show(title, {}, target, verticalPosition, true, buttons);
}

void ActivityManager::ShowInformationBox(const TextKey& title, const TextKey& message, Target target,
                                         VerticalPosition verticalPosition, bool wideMode, bool customContentsOnTop,
                                         const std::vector<engine::Object*>& customContents) {
    _informationBox->Show(title, message, target, verticalPosition, wideMode, customContentsOnTop, customContents);
}

void ActivityManager::ShowInformationBoxWithCustomText(const TextKey& title, Target target, int32_t rarity,
                                                       const std::vector<InfoBoxText>& texts) {
    _informationBox->ShowCustomTexts(title, target, rarity, texts);
}

void ActivityManager::ShowInformationBoxWithItemExtraInfo(const ItemConfiguration& itemConfig, Target target,
                                                          const std::vector<InfoBoxText>& texts) {
    // Rarity goes on only for item types that show it and for battle items. An item with Rarity 3
    // that is neither is passed on with 0.
    const bool hasStars = InventoryConfiguration::HasVisibleRarity(itemConfig.ItemType()) || itemConfig.IsBattleItem();
    _informationBox->ShowItemExtraInfo(Configurations(), itemConfig, target, texts, hasStars ? itemConfig.Rarity : 0);
}

void ActivityManager::HideInformationBox() { _informationBox->Dismiss(); }
bool ActivityManager::ShowsInformationBox() const { return _informationBox->IsShown(); }

// ---- forced input ----

namespace {

// A finger that was dragging would go on, and take what the mask points at off the screen.
void Cover(engine::Object& mask) {
    // The test must come before SetActive, because afterwards the mask would count as active and
    // the fingers would be kept. When one forced step follows another with the mask still up,
    // fingers are left alone.
    if (!mask.ActiveInTree()) engine::Input::Current().LetGoOfFingers();
    mask.SetActive(true);
}

// Finishes the arrivals first, then covers, then returns the mask for the real request. The
// component is dereferenced without a test, so the mask object must carry an IForcedInputMask
// whenever a target, drag or message is asked for.
IForcedInputMask& Shown(engine::Object& mask) {
    ScreenArrival::FinishAll();  // the mask's hole stays where its target lies now
    Cover(mask);
    return *mask.Get<IForcedInputMask>();
}

}  // namespace

void ActivityManager::ForceUserInput(Target target, Action onClick, ArrowPosition arrowPosition,
                                     const TextKey& descriptionKey, engine::Alignment descriptionAnchor,
                                     bool allowTargetInput, bool dimmed, Sprite sprite) {
    Shown(*_forcedInputMask)
        .ForceInput(target, std::move(onClick), arrowPosition, descriptionKey, descriptionAnchor, allowTargetInput,
                    dimmed, std::move(sprite));
}

void ActivityManager::ForceUserInput(Action onClick, ArrowPosition arrowPosition, const TextKey& descriptionKey,
                                     engine::Alignment descriptionAnchor, bool dimmed, MessageBoxAnchors boxAnchors,
                                     const std::vector<engine::Transform*>& targets) {
    Shown(*_forcedInputMask)
        .ForceInput(std::move(onClick), arrowPosition, false, descriptionKey, descriptionAnchor, dimmed, boxAnchors,
                    targets);
}

void ActivityManager::ForceDrag(HandOrientation handOrientation, const TextKey& descriptionKey,
                                engine::Alignment descriptionAnchor, bool dimmed, MessageBoxAnchors boxAnchors,
                                Target origin, Target target) {
    Shown(*_forcedInputMask)
        .ForceDrag(handOrientation, descriptionKey, descriptionAnchor, dimmed, boxAnchors, origin, target);
}

void ActivityManager::ShowMessageBox(Action onClick, const TextKey& textKey, engine::Alignment textAlignment,
                                     Sprite sprite, engine::Alignment anchor, bool dimmed,
                                     const std::vector<std::pair<TextKey, Sprite>>& middleDescriptionsToSprites,
                                     bool smallMiddleSprites) {
    // Input is deaf for SecondsToLook, so the second tap of a quick pair does not reach a message
    // the player has not seen yet. The ForceUserInput overloads and ForceDrag start without this
    // pause.
    LetPlayerLook();
    Shown(*_forcedInputMask)
        .ShowMessage(std::move(onClick), textKey, textAlignment, std::move(sprite), anchor, dimmed, true,
                     middleDescriptionsToSprites, smallMiddleSprites);
}

// The layer swallows every touch by itself; only a tutorial's mask lets some through.
void ActivityManager::StopAllUserInput() {
    // Covering comes first, so the layer is up even when the object carries no IForcedInputMask to
    // be told about it.
    Cover(*_forcedInputMask);
    if (IForcedInputMask* mask = _forcedInputMask->Get<IForcedInputMask>()) mask->StopAllInput();
}

// No count is kept: one call lifts the block however often StopAllUserInput was called, and it
// also takes down a target or message that is still showing.
void ActivityManager::AllowUserInput() { _forcedInputMask->SetActive(false); }

bool ActivityManager::IsForcedInputActive() const { return _forcedInputMask->ActiveInTree(); }

// True while the mask is up and lets nothing through; a missing IForcedInputMask counts as letting
// nothing through. AreDialogsAllowed depends on the difference: it refuses dialogs when the mask
// is active but not blocking.
bool ActivityManager::IsForcedInputBlocking() const {
    const IForcedInputMask* const mask = _forcedInputMask->Get<IForcedInputMask>();
    return IsForcedInputActive() && !(mask && mask->InputAllowed());
}

// ---- notices ----

void ActivityManager::HandleServerLightweightNotification(const morvik::ShowLightweightNotification& notification) {
    // A notice without Params is treated as one with an empty list.
    const std::vector<std::string> params = notification.Params.value_or(std::vector<std::string>());
    // A key that Language does not know is shown literally, so a ready sentence sent as the key
    // still reaches the player. Its Params are dropped in that case.
    const TextKey text = Language::HasText(notification.Key)
                             ? TextKey::FormatList(notification.Key, {params.begin(), params.end()})
                             : TextKey::Literal(notification.Key);
    ShowLightweightNotification(text, 300);
}

// The id alone does not tell which table it belongs to, so the caller has to choose between this
// method and the alliance one.
void ActivityManager::ShowLightweightError(Id error) { ShowLightweightNotification(Language::GetErrorKey(error)); }

void ActivityManager::ShowAllianceLightweightError(Id error) {
    ShowLightweightNotification(Language::GetAllianceErrorKey(error));
}

}  // namespace morvik
