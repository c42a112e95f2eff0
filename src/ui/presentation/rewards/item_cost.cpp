/*
 * Shows an item's price as owned against needed, with its icon, optional name and rarity stars.
 * Init reads everything from the current progress and configuration once, so it has to be called
 * again after the inventory changes.
 */
#include "ui/presentation/rewards/item_cost.h"

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "engine/drawing/image.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/map_state.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/state/game_progress.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/entities/entity_tooltips.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"

namespace morvik {

COMPONENT_FIELDS(ItemCost) = {FIELD(_button),   FIELD(_icon),           FIELD(_stars),
                              FIELD(_costText), OPTIONAL_FIELD(_title), INJECT(_activityManager)};

void ItemCost::Init(const std::string& itemId, int32_t cost) {
    // Init reads the activity manager in the next statement, so injection must be complete before
    // it.
    EnsureInjection();
    const GameProgress& progress = _activityManager->ProgressManager().CurrentProgress();
    Owner().SetName(itemId);
    if (_title) _title->SetKey(Language::GetItemNameKey(itemId));
    _icon->SetSprite(_activityManager->Configurations().ItemsConfiguration().GetImage(itemId));

    const int32_t owned = progress.Inventory->GetItemAmount(itemId);
    const Color color =
        UiStyles::GetTextColor(owned < cost ? TextColor::ResourceUnavailable : TextColor::ResourceAvailable);
    // Only the owned number is coloured: with 3 owned and a cost of 5 the text is "3/5" with the 3
    // in the unavailable colour, while 5 of 5 counts as available.
    _costText->SetText(Language::ColoredText(std::to_string(owned), color) + "/" + std::to_string(cost));

    // Worked out now and captured by value, so a later tap uses the state from Init.
    const bool hardMode = progress.Config->Map->IsProgressEnoughToAccessHardMode(*progress.Map, MapSeasons::Season1);
    OnClick = [this, itemId, hardMode] {
        CommonUtils::ShowItemTooltip(itemId, _activityManager->Configurations(), *_activityManager, hardMode,
                                     RectTransform());
    };

    const ItemConfiguration& item = progress.Config->Inventory->GetItem(itemId);
    const ItemType type = item.ItemType();
    // Just these three item types show their rarity; -1 makes SetRarity hide the stars.
    SetRarity(type == ItemType::HeroCrafting || type == ItemType::WeaponPart || type == ItemType::SpecialLevelUp
                  ? item.Rarity
                  : -1);
}

void ItemCost::SetRarity(int32_t rarity) {
    _stars->Owner().SetActive(rarity >= 0);
    // The width grows by one native sprite width per rarity step: rarity 3 with a sprite 20 wide
    // gives 60. Rarity 0 stays active at width 0, and max keeps -1 from giving a negative width.
    _stars->Transform().SetSize(engine::Axis::Horizontal, _stars->Sprite()->NativeSize().x * std::max(rarity, 0));
}

}  // namespace morvik
