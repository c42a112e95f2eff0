#include "screens/shop/dialogs/receipt_dialogs.h"

#include "client/progress/game_progress_manager.h"
#include "client/progress/visible_progress.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/model/heroes/configuration/hero_definition.h"
#include "rules/state/game_progress.h"
#include "screens/shop/storefront.h"
#include "ui/presentation/portraits/hero_portrait.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

COMPONENT_FIELDS(CapIncreasedDialog) = {FIELD(_image), FIELD(_previousValue), FIELD(_currentValue), FIELD(_itemTitle)};
COMPONENT_FIELDS(PurchaseCompletedDialog) = {FIELD(_amount), FIELD(_itemIcon)};
COMPONENT_FIELDS(CollectHeroesDialog) = {FIELD(_portrait), FIELD(_heroesParent)};
COMPONENT_FIELDS(ExtraBuildersPurchasedDialog) = {};

void CapIncreasedDialog::ConfigureContent(int32_t previousValue, int32_t currentValue, SpriteRef productSprite,
                                          const TextKey& itemTitle) {
    _previousValue->SetText(std::to_string(previousValue));
    _currentValue->SetText(std::to_string(currentValue));
    _image->SetSprite(std::move(productSprite));
    _itemTitle->SetKey(itemTitle);
}

void ActivityManager::ShowCapIncreasedDialog(int32_t previousValue, int32_t currentValue, Id title,
                                             Sprite productSprite, Id itemTitle) {
    auto& dialog = MakeDialog<CapIncreasedDialog>();
    dialog.ConfigureContent(previousValue, currentValue, std::move(productSprite), itemTitle);
    ShowDialog(title, dialog, DialogType::Normal);
}

void PurchaseCompletedDialog::ConfigureContent(int32_t gems) { _amount->SetText("x " + std::to_string(gems)); }

void PurchaseCompletedDialog::ConfigureAsBattleItem(const std::string& itemId, int32_t amount) {
    _itemIcon->SetSprite(Storefront::ItemImage(itemId));
    _amount->SetText("x " + std::to_string(amount));
}

engine::Transform& PurchaseCompletedDialog::GemIcon() const { return _itemIcon->Transform(); }
StyledText& PurchaseCompletedDialog::AmountLabel() const { return *_amount; }

void PurchaseCompletedDialog::OnCreated() {
    AbstractDialog::OnCreated();
    ZorAudio::PlaySound("ui_collect_valuable");
}

void ActivityManager::ShowBattleItemPurchaseCompleteDialog(Id itemId, int32_t amount) {
    auto& dialog = MakeDialog<PurchaseCompletedDialog>();
    dialog.ConfigureAsBattleItem(itemId, amount);
    ShowDialog("purchasing.purchasecompleted", dialog, DialogType::Normal,
               {{"common.claim", Action(), ButtonStyle::Claim}});
}

void ActivityManager::ShowGemPurchaseCompletedDialog(int32_t gemAmount, bool recurring, bool claimForFree) {
    constexpr float FlightSeconds = 1, StartScale = 2.4f;
    const engine::Handle<PurchaseCompletedDialog> dialog = &MakeDialog<PurchaseCompletedDialog>();
    dialog->ConfigureContent(gemAmount);
    ProgressManager().VisibleProgress().GetGemReserveSlot(gemAmount);
    const Action claim = [this, dialog, gemAmount] {
        ProgressManager().VisibleProgress().ReleaseResources();
        AnimateResource(ResourceType::Gold, gemAmount, &dialog->AmountLabel(), &dialog->GemIcon(), FlightSeconds,
                        StartScale, [dialog] {
                            if (dialog) dialog->Close();
                        });
    };
    ShowDialog(recurring || claimForFree ? "purchasing.recurring.get_rewards" : "purchasing.purchasecompleted", *dialog,
               DialogType::DecisionNeeded, {{"common.claim", claim, ButtonStyle::Claim}});
}

void CollectHeroesDialog::ConfigureContent(const std::vector<HeroDefinition>& heroes) {
    for (const HeroDefinition& hero : heroes)
        _portrait->Instantiate<HeroPortrait>(_heroesParent.Get()).SetDefinition(hero);
}

void ExtraBuildersPurchasedDialog::OnEnabled() { ZorAudio::PlaySound("ui_collect_valuable"); }

}  // namespace morvik
