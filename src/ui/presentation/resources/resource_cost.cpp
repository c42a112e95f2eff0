/*
 * Fills a price tag with an icon, a shortened amount and a colour that tells whether the player's
 * current progress covers it. Init does all of this in one pass and nothing here listens for later
 * changes, so the colour holds for the progress at that moment.
 */
#include "ui/presentation/resources/resource_cost.h"

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "ui/presentation/entities/affordability.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(ResourceCost) = {FIELD(_button), FIELD(_icon), FIELD(_cost), INJECT(_activityManager)};

void ResourceCost::Init(ResourceType resourceType, int32_t amount, bool isGreyedOut, bool hideAmountSymbol) {
    // The affordability check below already reads _activityManager, so the injected handles have
    // to be filled first.
    EnsureInjection();
    _icon->SetSprite(CommonIcons::GetResourceIcon(resourceType));
    _icon->SetMaterial(isGreyedOut ? UiStyles::Instance().GrayscaleMaterial : nullptr);

    const bool enough =
        CommonUtils::HasEnough(resourceType, amount, _activityManager->ProgressManager().CurrentProgress());
    // Greying out is tested first, so a greyed tag is FadedGrey even when the player has enough.
    _cost->SetColor(isGreyedOut ? TextColor::FadedGrey
                    : enough    ? TextColor::ResourceAvailable
                                : TextColor::ResourceUnavailable);
    const std::string number = Language::ShortenedNumber(amount);
    hideAmountSymbol ? _cost->SetText(number) : _cost->SetKey("common.amount.highlighted", number);

    // The type is captured by value because the tap comes long after Init has returned.
    OnClick = [this, resourceType] {
        _activityManager->ShowInformationBox(Language::GetResourceNameKey(resourceType),
                                             Language::GetResourceDescriptionKey(resourceType), Transform());
    };
}

}  // namespace morvik
