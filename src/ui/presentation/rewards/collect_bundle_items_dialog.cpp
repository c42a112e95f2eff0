/*
 * Presents received rewards coming out of a chest and lets the player claim them.
 * ShowCollectBundleItemsDialog builds and configures the dialog before showing it, since OnEnabled
 * decides by the configured items whether to reveal them or to wait with the buttons off.
 * RevealRewards does the revealing, either from there or when called later with the items.
 * _rewardsReceived records that it has happened and steers re-enabling, closing and ShowAgain.
 */
#include "ui/presentation/rewards/collect_bundle_items_dialog.h"

#include "client/progress/game_progress_manager.h"
#include "client/progress/visible_progress.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "engine/scene/field_types.h"
#include "ui/presentation/entities/reward_lists.h"
#include "ui/presentation/rewards/openers.h"
#include "ui/presentation/rewards/reward_chest.h"
#include "ui/presentation/tiles/animated_rewards_list.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

namespace {

DialogStyle GetFrameStyle(CollectItemsDialogStyle style) {
    switch (style) {
        case CollectItemsDialogStyle::Default: return DialogStyle::Default;
        case CollectItemsDialogStyle::Mystic: return DialogStyle::MysticBling;
        case CollectItemsDialogStyle::Events: return DialogStyle::EventBling;
        default: return DialogStyle::Bling;
    }
}

}  // namespace

COMPONENT_FIELDS(CollectBundleItemsDialog) = {FIELD(_descriptionText), FIELD(_nothingText), FIELD(_rewardsList),
                                              FIELD(_chest),           FIELD(_winSound),    INJECT(_activityManager)};

void CollectBundleItemsDialog::ConfigureContent(std::vector<EntityIdWithAmount> items, bool animated,
                                                const TextKey& descriptionKey, CollectItemsDialogStyle dialogStyle,
                                                bool isWarChestRewards, bool showDescription) {
    _items = std::move(items);
    _animated = animated;
    _isWarChestRewards = isWarChestRewards;
    _descriptionText->Owner().SetActive(showDescription);
    if (showDescription) _rewardsList->Transform().SetOffsetMax({-10, -110});  // it makes room
    // An empty key leaves the text that the label already has.
    if (!descriptionKey.Id.empty()) _descriptionText->SetKey(descriptionKey);
    Frame().SetStyle(GetFrameStyle(dialogStyle));
}

CollectBundleItemsDialog& CollectBundleItemsDialog::ComeFrom(IconType chest) {
    _chest->SetLook(chest);
    _chestLook = chest;
    return *this;
}

// Gives an empty function while there is nothing to repeat. Otherwise it copies the opener, the
// items and the chest's look, so the result does not depend on this dialog still existing.
std::function<void()> CollectBundleItemsDialog::ShowAgain() const {
    if (!_rewardsReceived || _items.empty()) return {};
    return [open = OpenAnother, items = _items, chest = _chestLook] {
        CollectBundleItemsDialog& dialog = open(items);
        if (chest) dialog.ComeFrom(*chest);
    };
}

void CollectBundleItemsDialog::OnCreated() {
    AbstractDialog::OnCreated();
    // Closes a dialog that is still waiting once the continuation ends, as its buttons are off and
    // no rewards came. After a reveal it stays until it is claimed.
    _continuationEnded = _activityManager->ProgressManager().OnContinuationEnded.Subscribe([this] {
        if (!_rewardsReceived) Close();
    });
}

void CollectBundleItemsDialog::OnEnabled() {
    if (_rewardsReceived) return ShowAll();  // another dialog has covered it, perhaps while its tiles were coming up
    // An empty list means waiting, except for a war chest, where it is a result: that one is
    // revealed at once with the "common.empty" message and can be claimed.
    _items.empty() && !_isWarChestRewards ? AllowClaim(false) : RevealRewards(_items, "common.empty");
}

// Gives back what HoldResourcesBack reserved, whether the dialog closes or is merely covered by
// another.
void CollectBundleItemsDialog::OnDisabled() {
    if (_activityManager) _activityManager->ProgressManager().VisibleProgress().ReleaseAll();
}

void CollectBundleItemsDialog::AllowClaim(bool allowed) {
    for (const auto& button : Buttons) button->SetInteractable(allowed);
}

void CollectBundleItemsDialog::RevealRewards(const std::vector<EntityIdWithAmount>& items,
                                             const std::string& nothingMessage) {
    // Sets the flag and tests its old value in one step, so a second call neither replaces the
    // items nor reserves them twice.
    if (std::exchange(_rewardsReceived, true)) return;
    // OnEnabled passes _items itself, which makes this a self-assignment; a vector keeps its
    // contents then.
    _items = items;
    _nothingText->SetKey(nothingMessage);
    AllowClaim(true);
    // Up to four rewards are centred, five or more are not.
    _rewardsList->Centered = _items.size() < 5;
    _rewardsList->InitRewards(_items);
    HoldResourcesBack();
    ZorAudio::PlaySound(_winSound);
    if (!_animated) return ShowAll();
    // The list and the message for an empty one wait until the chest calls back. Without animation
    // ShowAll puts both up directly.
    _chest->Open([this] {
        _nothingText->Owner().SetActive(_items.empty());
        _rewardsList->FlyOutOf(_chest->Mouth());
    });
}

// The end state without the flight, used for unanimated dialogs and for one that is enabled again
// after its reveal.
void CollectBundleItemsDialog::ShowAll() {
    _chest->ShowOpen();
    _nothingText->Owner().SetActive(_items.empty());
    _rewardsList->RevealAllItemsInstantly(true, false);
}

// Reserves the totals of Gold, Iron and Food among the items, with Gold going into the gem slot.
// Other entity types are not held back.
void CollectBundleItemsDialog::HoldResourcesBack() {
    VisibleProgress& visible = _activityManager->ProgressManager().VisibleProgress();
    visible.GetGemReserveSlot(CommonUtils::GetTotalEntityAmount(EntityType::Gold, _items));
    visible.GetIronReserveSlot(CommonUtils::GetTotalEntityAmount(EntityType::Iron, _items));
    visible.GetFoodReserveSlot(CommonUtils::GetTotalEntityAmount(EntityType::Food, _items));
}

CollectBundleItemsDialog& ShowCollectBundleItemsDialog(ActivityManager& screens, const std::string& titleKey,
                                                       const std::vector<EntityIdWithAmount>& entities,
                                                       std::function<void()> buttonAction,
                                                       const TextKey& descriptionKey, bool animated,
                                                       CollectItemsDialogStyle dialogStyle, bool isWarChestRewards,
                                                       bool showDescription) {
    CollectBundleItemsDialog& dialog = screens.MakeDialog<CollectBundleItemsDialog>();
    // What its button leads to belongs to the screens that were open then.
    dialog.OpenAnother = [=, &screens](const auto& items) -> CollectBundleItemsDialog& {
        // The empty braces stand for buttonAction, so claiming in the repeated dialog closes it
        // and plays the sound without running the first action again.
        return ShowCollectBundleItemsDialog(screens, titleKey, items, {}, descriptionKey, animated, dialogStyle,
                                            isWarChestRewards, showDescription);
    };
    dialog.ConfigureContent(entities, animated, descriptionKey, dialogStyle, isWarChestRewards, showDescription);
    const std::function<void()> claim = screens.CloseThen([buttonAction = std::move(buttonAction)] {
        // The action is optional, and calling an empty std::function would throw.
        if (buttonAction) buttonAction();
        ZorAudio::PlaySound("ui_collect_valuable");
    });
    screens.ShowDialog(titleKey, dialog, DialogType::DecisionNeeded,
                       {ButtonInfo("common.claim", claim, ButtonStyle::Claim)});
    // Returned so that the caller can go on with it, as ShowAgain does with ComeFrom.
    return dialog;
}

}  // namespace morvik
