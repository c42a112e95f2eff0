/*
 * Fills a price entry, a button that opens an explanation, and a picture with its description. The
 * price entry takes its picture from the configuration and its colour from a comparison with the
 * player's progress. That comparison is made once, in Init(), so the colour follows a change of
 * the progress only when Init() is called again.
 */
#include "ui/toolkit/widgets/info/info_rows.h"

#include "client/content/localisation/language.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "engine/device/engine_log.h"
#include "engine/drawing/image.h"
#include "rules/model/items/items_inventory.h"
#include "rules/state/game_progress.h"
#include "ui/presentation/entity_data.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

COMPONENT_FIELDS(EntityCost) = {FIELD(_icon), FIELD(_costText), INJECT(_progressManager),
                                INJECT(_configurationManager)};
COMPONENT_FIELDS(BonusPropertiesInfo) = {FIELD(_button), INJECT(_activityManager)};
COMPONENT_FIELDS(SpriteAndTextComponent) = {FIELD(_image), FIELD(_description)};

void EntityCost::Init(const EntityIdWithAmount& entityWithAmount, bool inactive) {
    // Both managers are used below, so they have to be there even if Init() comes before the
    // component's usual start. GetProgressTotal() does the same, since it can be called without
    // Init().
    EnsureInjection();
    // The null takes away the grey that an earlier Init() may have left.
    _icon->SetMaterial(inactive ? UiStyles::Instance().GrayscaleMaterial : nullptr);
    _icon->SetSprite(CommonUtils::GetEntityData(entityWithAmount, *_configurationManager).Image);
    if (inactive) {
        _costText->SetColor(TextColor::FadedGrey);
    } else {
        // Having exactly the amount is enough: for a price of 500, a player with 500 sees the
        // available colour and one with 499 the other.
        const bool lacking = GetProgressTotal(entityWithAmount) < entityWithAmount.Amount;
        _costText->SetColor(lacking ? TextColor::ResourceUnavailable : TextColor::ResourceAvailable);
    }
    _costText->SetText(Language::ShortenedNumber(entityWithAmount.Amount));
}

int32_t EntityCost::GetProgressTotal(const EntityIdWithAmount& entityWithAmount) {
    EnsureInjection();
    const auto& progress = _progressManager->CurrentProgress();
    switch (entityWithAmount.Type) {
        case EntityType::Food: return progress.Food;
        case EntityType::Iron: return progress.Iron;
        case EntityType::Item: return progress.Inventory->GetItemAmount(entityWithAmount.Id.value_or(""));
        default:
            // Any other type is logged and counts as 0, so an active price above 0 in it is shown
            // as lacking.
            engine::EngineLog::Write(LogKind::Error, "Case not implemented for " + NameOf(entityWithAmount.Type));
            return 0;
    }
}

void BonusPropertiesInfo::OnEnabled() {
    // Assigned and not added, so being enabled again does not open the box twice.
    _button->OnClick = [this] { ShowTooltip(); };
}

void BonusPropertiesInfo::ShowTooltip() {
    _activityManager->ShowInformationBox(TextKey("stats.bonus.label"), TextKey("stats.bonus.description"),
                                         _button->RectTransform());
}

void SpriteAndTextComponent::Init(std::shared_ptr<engine::Sprite> sprite, const TextKey& description) {
    _image->SetSprite(std::move(sprite));
    _description->SetKey(description);
}

}  // namespace morvik
