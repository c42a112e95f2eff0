/*
 * Builds the dialogs that show the outcome of a purchase: a raised cap, gems or battle items
 * received, heroes to collect, extra builders. Configure methods fill in the content, and the
 * opening functions here make a dialog, configure it and then show it. Gems take the longest path:
 * they are reserved in the visible progress before the dialog opens, released when claimed, and
 * then animated from the dialog, which closes last.
 */
#include "screens/shop/dialogs/receipt_dialogs.h"

#include "client/progress/game_progress_manager.h"
#include "client/progress/visible_progress.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/model/heroes/configuration/hero_definition.h"
#include "rules/state/game_progress.h"
#include "screens/shop/openers.h"
#include "screens/shop/storefront.h"
#include "ui/presentation/portraits/hero_portrait.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

COMPONENT_FIELDS(CapIncreasedDialog) = {FIELD(_image), FIELD(_previousValue), FIELD(_currentValue), FIELD(_itemTitle)};
COMPONENT_FIELDS(PurchaseCompletedDialog) = {FIELD(_amount), FIELD(_itemIcon)};
COMPONENT_FIELDS(CollectHeroesDialog) = {FIELD(_portrait), FIELD(_heroesParent)};
// Empty because this dialog has no parts that the code fills in.
COMPONENT_FIELDS(ExtraBuildersPurchasedDialog) = {};

void CapIncreasedDialog::ConfigureContent(int32_t previousValue, int32_t currentValue, SpriteRef productSprite,
                                          const TextKey& itemTitle) {
    _previousValue->SetText(std::to_string(previousValue));
    _currentValue->SetText(std::to_string(currentValue));
    _image->SetSprite(std::move(productSprite));
    _itemTitle->SetKey(itemTitle);
}

void ShowCapIncreasedDialog(ActivityManager& screens, int32_t previousValue, int32_t currentValue,
                            const std::string& title, std::shared_ptr<engine::Sprite> productSprite,
                            const std::string& itemTitle) {
    auto& dialog = screens.MakeDialog<CapIncreasedDialog>();
    dialog.ConfigureContent(previousValue, currentValue, std::move(productSprite), itemTitle);
    screens.ShowDialog(title, dialog, DialogType::Normal);
}

// Sets the amount only, so the icon stays the one in the template. ConfigureAsBattleItem replaces
// both.
void PurchaseCompletedDialog::ConfigureContent(int32_t gems) { _amount->SetText("x " + std::to_string(gems)); }

void PurchaseCompletedDialog::ConfigureAsBattleItem(const std::string& itemId, int32_t amount) {
    _itemIcon->SetSprite(Storefront::ItemImage(itemId));
    _amount->SetText("x " + std::to_string(amount));
}

// These two give the claim animation its starting points within the dialog.
engine::Transform& PurchaseCompletedDialog::GemIcon() const { return _itemIcon->Transform(); }
StyledText& PurchaseCompletedDialog::AmountLabel() const { return *_amount; }

void PurchaseCompletedDialog::OnCreated() {
    AbstractDialog::OnCreated();
    // Plays on creation, and so for gems and battle items alike, before the content is configured.
    ZorAudio::PlaySound("ui_collect_valuable");
}

void ShowBattleItemPurchaseCompleteDialog(ActivityManager& screens, const std::string& itemId, int32_t amount) {
    auto& dialog = screens.MakeDialog<PurchaseCompletedDialog>();
    dialog.ConfigureAsBattleItem(itemId, amount);
    // The claim button gets an empty function, since the items were already bought when this opens
    // and there is nothing left to do.
    screens.ShowDialog("purchasing.purchasecompleted", dialog, DialogType::Normal,
                       {{"common.claim", std::function<void()>(), ButtonStyle::Claim}});
}

void ShowGemPurchaseCompletedDialog(ActivityManager& screens, int32_t gemAmount, bool recurring, bool claimForFree) {
    constexpr float FlightSeconds = 1, StartScale = 2.4f;
    // A handle rather than a reference, because the claim and the end of the animation come much
    // later and the last step has to test whether the dialog still exists.
    const engine::Handle<PurchaseCompletedDialog> dialog = &screens.MakeDialog<PurchaseCompletedDialog>();
    dialog->ConfigureContent(gemAmount);
    // Must come before the dialog is shown, as the claim below is what releases the reserve.
    screens.ProgressManager().VisibleProgress().GetGemReserveSlot(gemAmount);
    const std::function<void()> claim = [&screens, dialog, gemAmount] {
        // Releases every reserve, not just the one made here, and does so before the animation
        // starts.
        screens.ProgressManager().VisibleProgress().ReleaseAll();
        // The dialog is closed only from the final callback, because the animation uses its label
        // and icon and they have to last until then.
        screens.AnimateResource(ResourceType::Gold, gemAmount, &dialog->AmountLabel(), &dialog->GemIcon(),
                                FlightSeconds, StartScale, [dialog] {
                                    if (dialog) dialog->Close();
                                });
    };
    // Recurring and free gems share one title, since neither is an ordinary purchase at that
    // moment.
    screens.ShowDialog(recurring || claimForFree ? "purchasing.recurring.get_rewards" : "purchasing.purchasecompleted",
                       *dialog, DialogType::DecisionNeeded, {{"common.claim", claim, ButtonStyle::Claim}});
}

void CollectHeroesDialog::ConfigureContent(const std::vector<HeroDefinition>& heroes) {
    // Adds one portrait per hero and removes none, so a second call would append to the first. An
    // empty list leaves the parent as it was.
    for (const HeroDefinition& hero : heroes)
        _portrait->Instantiate<HeroPortrait>(_heroesParent.Get()).SetDefinition(hero);
}

// Tied to enabling rather than creation, so the sound plays again if the dialog is enabled again.
void ExtraBuildersPurchasedDialog::OnEnabled() { ZorAudio::PlaySound("ui_collect_valuable"); }

}  // namespace morvik
