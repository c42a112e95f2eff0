/*
 * Draws the item slots of the edited team and runs the panel in which its battle items are
 * exchanged. ShowItemsEditing builds the list of owned items and the chosen slots from the team's
 * BattleItemIds. ChooseItem and the unequip callback then change that vector, raise
 * _hasChangedTeam and correct the amounts in the list. HideItemsEditing draws the small slots
 * again from the same vector. Nothing is stored here; the flags tell the saving code that the
 * edited teams have changed.
 */
#include <algorithm>

#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "engine/scene/template.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/items/item_data.h"
#include "rules/model/items/items_inventory.h"
#include "rules/state/game_progress.h"
#include "screens/teams/lineup/lineup.h"
#include "screens/teams/team_editing_activity.h"
#include "screens/teams/view/team_editing_view.h"
#include "ui/presentation/entities/reward_lists.h"
#include "ui/presentation/rewards/item_count_ui.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

namespace {

const ItemConfiguration& BattleItem(const GameProgress& progress, const std::string& itemId) {
    return progress.Config->Inventory->GetItem(itemId);
}

int32_t LimitPerBattle(const GameProgress& progress, const std::string& itemId) {
    // A cast on a pointer yields null for an item that is not a battle item, so such an item gets
    // a limit of 0 and AmountTaken gives 0 for it too.
    const auto* item = dynamic_cast<const BattleItemConfiguration*>(&BattleItem(progress, itemId));
    return item ? item->AmountLimitPerBattle : 0;
}

int32_t AmountTaken(const GameProgress& progress, const std::string& itemId) {
    // With a limit of 10, a stock of 4 gives 4 and a stock of 25 gives 10.
    return std::min(LimitPerBattle(progress, itemId), progress.Inventory->GetItemAmount(itemId));
}

}  // namespace

void TeamEditingViewController::UpdateBattleItemsUi(bool autoFill) {
    std::vector<std::string>& ids = Team().BattleItemIds;
    if (std::erase_if(ids, [&](const std::string& id) { return Progress().Inventory->GetItemAmount(id) < 1; }))
        _hasChangedTeam = true;
    if (autoFill) {
        for (TeamDefinition& team : _editedTeams) {
            const bool untouched = team.IsEmpty() && team.BattleItemIds.empty();  // perhaps just bought
            if (Lineup::FillBattleItems(Progress(), team, untouched ? std::vector<std::string>() : _seenItems))
                _hasAutofillChangedTeam = true;
        }
        // The seen list is renewed only after all teams are filled. Done earlier, items that are
        // new since the last fill would be handed to FillBattleItems as already seen.
        _seenItems.clear();
        for (const auto& item : Lineup::OwnedBattleItems(Progress())) _seenItems.push_back(item->Id);
    }

    for (engine::Object* object : Part("Editing/Bottom/Items/Slots").Children()) {
        ItemCountUi& slot = *object->Get<ItemCountUi>();
        const size_t i = object->SiblingIndex();
        if (i >= ids.size()) {
            slot.SetEmpty();
            continue;
        }
        const ItemConfiguration& item = BattleItem(Progress(), ids[i]);
        // An amount given in HexMapBattleItems takes precedence over the one worked out from the
        // stock, and the limit per battle is not applied to it.
        const int32_t* carried = _activity->Inputs().HexMapBattleItems.TryGetValue(ids[i]);
        slot.InitItem(ids[i], carried ? *carried : AmountTaken(Progress(), ids[i]), item.Rarity,
                      _activity->Restrictions().IsItemAllowed(item));
    }
}

void TeamEditingViewController::ShowItemsEditing() {
    if (RefusesEditing()) return;
    ListItems();
    const std::vector<std::string>& ids = Team().BattleItemIds;
    for (engine::Object* object : Part("Items/Chosen").Children()) {
        SelectedBattleItemUi& slot = *object->Get<SelectedBattleItemUi>();
        const size_t i = object->SiblingIndex();
        i < ids.size() ? ShowItemInEditor(slot, ids[i]) : slot.UnequipItem();
    }
    Label("Items/Title")
        .SetKey(_activity->Restrictions().RarityRequirements ? "teamedit.items.valid" : "teamedit.selectitem");
    Show("Items", true);
    Show("Editing", false);
    ActivityManager::LetPlayerLook();
}

void TeamEditingViewController::HideItemsEditing() {
    // Passes false, so that a slot the player has just emptied is not filled again when the panel
    // closes.
    UpdateBattleItemsUi(false);
    Show("Items", false);
    Show("Editing", true);
}

void TeamEditingViewController::ListItems() {
    auto items = Lineup::OwnedBattleItems(Progress());
    std::erase_if(items, [&](const auto& item) { return !_activity->Restrictions().IsItemAllowed(*item->Config); });
    std::ranges::stable_sort(items,
                             [](const auto& a, const auto& b) { return CommonUtils::CompareItemDatas(*a, *b) < 0; });
    Show("Items/None", items.empty());

    engine::Object& list = Part("Items/List/Content");
    list.DestroyChildren();
    for (const auto& item : items) {
        ItemCountUi& entry = _itemEntry->Instantiate<ItemCountUi>(&list);
        // The object's name holds the item id, and RefreshItemAmounts reads it back from there, so
        // it must not be changed to anything else.
        entry.Owner().SetName(item->Id);
        entry.InitItem(item->Id, item->Amount, item->Config->Rarity);
        entry.InScrollableList = true;
        entry.OnClick = [this, id = item->Id] { ChooseItem(id); };
        entry.InfoButton()->OnClick = [this, &entry, id = item->Id, rarity = item->Config->Rarity] {
            ActivityManager& manager = _activity->Manager();
            manager.ShowInformationBox(Language::GetItemNameKey(id), manager.Configurations().GetItemDescription(id),
                                       entry.InfoButton()->Transform(), rarity);
        };
    }
    RefreshItemAmounts();
}

// The list shows what stays at home.
void TeamEditingViewController::RefreshItemAmounts() {
    for (engine::Object* entry : Part("Items/List/Content").Children()) {
        const std::string& id = entry->Name();
        // With 25 owned and a limit of 10, a chosen item shows 15 and one not chosen shows 25.
        const int32_t taken = std::ranges::count(Team().BattleItemIds, id) ? AmountTaken(Progress(), id) : 0;
        entry->Get<ItemCountUi>()->SetAmount(Progress().Inventory->GetItemAmount(id) - taken);
    }
}

void TeamEditingViewController::ShowItemInEditor(SelectedBattleItemUi& slot, const std::string& itemId) {
    const auto unequip = [this, itemId] {
        _hasChangedTeam = true;
        // Erases by id because places shift: once the first of three ids is gone, the item in the
        // second slot has index 0 in the vector.
        std::erase(Team().BattleItemIds, itemId);
        RefreshItemAmounts();
    };
    slot.EquipItem(itemId, _activity->Manager().Configurations().GetItemDescription(itemId),
                   BattleItem(Progress(), itemId).Rarity, AmountTaken(Progress(), itemId),
                   LimitPerBattle(Progress(), itemId), unequip);
}

void TeamEditingViewController::ChooseItem(const std::string& itemId) {
    std::vector<std::string>& ids = Team().BattleItemIds;
    if (std::ranges::count(ids, itemId)) return Notify("teamedit.alreadyequipped");
    if (ids.size() >= Lineup::ItemSlots) return Notify("teamedit.unequip");

    for (engine::Object* object : Part("Items/Chosen").Children()) {
        SelectedBattleItemUi& slot = *object->Get<SelectedBattleItemUi>();
        if (slot.ItemEquipped()) continue;
        ShowItemInEditor(slot, itemId);
        // All slots passed so far are filled and have their ids in the vector, so the index of the
        // first empty slot is a valid place to insert. With b and c in slots 1 and 2 and slot 0
        // empty, choosing a gives a, b, c.
        ids.insert(ids.begin() + object->SiblingIndex(), itemId);
        _hasChangedTeam = true;
        return RefreshItemAmounts();
    }
}

}  // namespace morvik
