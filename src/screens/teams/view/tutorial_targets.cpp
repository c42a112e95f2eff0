// What the tutorials point at, and how they arrange the lists for it.

#include <algorithm>

#include "engine/input/scroll_view.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/state/game_progress.h"
#include "screens/teams/lineup/lineup.h"
#include "screens/teams/view/team_editing_view.h"

namespace morvik {

// ---- heroes and weapons ----

void TeamEditingViewController::SortHeroesForTutorial() { ListFirst("combat_specialist"); }
void TeamEditingViewController::SortWeaponsForTutorial(const std::string& tutorialWeaponId) {
    ListFirst(tutorialWeaponId);
}

// The id has to be stored before the refresh that rebuilds the list, and it stays set afterwards.
// Scrolling to 1 then brings the start of the list into view.
void TeamEditingViewController::ListFirst(const std::string& configurationId) {
    _listedFirst = configurationId;
    RefreshUnitSelector();
    Part<engine::ScrollView>("Selector/View/Bottom/Grid").SetVerticalPosition(1);
}

void TeamEditingViewController::UnequipWeapons() {
    // The default weapon stands for an empty hand. The view is refreshed once, after all positions
    // are done.
    for (int32_t position = 0; position < TeamDefinition::Size; position++)
        ArmByHand(position, TeamMemberDefinition::DefaultWeaponId);
    RefreshSelectedTeam(true);
}

engine::Transform* TeamEditingViewController::GetOwnedHeroRectTransform(const std::string& heroId, int32_t level,
                                                                        int32_t ascensionLevel) const {
    // Without a selected hero slot the selector does not list heroes.
    if (_selectedHeroIndex < 0) return nullptr;
    for (const auto& item : _heroGrid->Items()) {
        const HeroDefinition& hero = item.Configuration->ShownDefinition();
        // Level and ascension tell copies of the same hero apart. An entry without a View has no
        // cell on screen to point at.
        if (hero.Id == heroId && hero.Level == level && hero.AscensionLevel == ascensionLevel &&
            item.Configuration->ClickEnabled && item.View)
            return &item.View->Transform();
    }
    return nullptr;
}

engine::Transform* TeamEditingViewController::GetOwnedWeaponRectTransform(const std::string& weaponId) const {
    if (_selectedWeaponIndex < 0) return nullptr;
    for (const auto& item : _weaponGrid->Items()) {
        // Copies of a weapon are not told apart; the first one that is unequipped and has a cell
        // will do.
        if (item.Configuration->Definition.Id == weaponId && !item.Configuration->IsEquipped && item.View)
            return &item.View->Transform();
    }
    return nullptr;
}

// ---- items ----

void TeamEditingViewController::RemoveBattleItems() {
    Team().BattleItemIds.clear();
    // Passes false for autoFill, so that the slots just emptied are not filled again.
    UpdateBattleItemsUi(false);
}

// Makes room for the grenade, which the player is to pack himself.
void TeamEditingViewController::RemoveItemsForSecondBattleItemsTutorial() {
    std::vector<std::string>& ids = Team().BattleItemIds;
    std::erase(ids, "battle_hand_grenade");
    // If a grenade was removed from a full set, there is room already and nothing else goes.
    // Otherwise the least rare item is dropped, the first one on a tie: of rarities 3, 1, 1 the
    // second entry goes.
    if (ids.size() >= Lineup::ItemSlots) {
        ids.erase(std::ranges::min_element(
            ids, {}, [this](const std::string& id) { return Progress().Config->Inventory->GetItem(id).Rarity; }));
    }
    UpdateBattleItemsUi(false);
}

engine::Transform& TeamEditingViewController::EmptyItemSlot() {
    // Items fill the slots from the front, so their number is the index of the first free slot:
    // with 2 items, child 2 is the third slot.
    return Part("Editing/Bottom/Items/Slots").Child(static_cast<int32_t>(Team().BattleItemIds.size())).Transform();
}

void TeamEditingViewController::SortItemsForTutorial(const std::string& itemId) {
    // Moves just the entry on screen, not the team's items. If the item is not listed, the list is
    // still scrolled to its start.
    if (engine::Transform* entry = TutorialItemToEquip(itemId)) entry->Owner().SetAsFirstSibling();
    Part<engine::ScrollView>("Items/List").SetVerticalPosition(1);
}

engine::Transform* TeamEditingViewController::TutorialItemToEquip(const std::string& itemId) {
    // Entries are found by object name, which has to be the item's id.
    engine::Object* const entry = Part("Items/List/Content").Find(itemId);
    return entry ? &entry->Transform() : nullptr;
}

}  // namespace morvik
