/*
 * Orders the cells of a costume grid by the sorting that the player picked, and opens the menu in
 * which it is picked. The choice lives in the user settings, not in the sorter, so all sorters
 * share it. A change fires OnSortingChanged for the list to sort itself again and marks the heroes
 * as dirty. Init has to run before the menu or a comparison, since both need the injected activity
 * manager.
 */
#include "screens/heroes/costumes/costume_item_sorter.h"

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/runtime/inject.h"
#include "core/support/string_utils.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "screens/heroes/costumes/costume_item_portrait.h"
#include "ui/presentation/portraits/sort_keys.h"
#include "ui/presentation/portraits/sort_menu.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

namespace {

struct CostumeKeys {
    int32_t Rarity;
    ElementType Element;
    std::string Name, Class;
};

// A costume that the battle configuration doesn't know still gets keys: its item's rarity, no
// element and an empty name. Nothing here fails on a null configuration.
CostumeKeys KeysOf(const CostumeItemConfiguration& item, const BattleConfiguration& battle) {
    const HeroConfiguration* const costume = battle.GetCostumeConfig(item.CostumeId);
    const bool hasClass = costume && costume->ClassType != HeroClassType::None;
    // "zzz" stands in for a missing class so that such costumes come after class names that sort
    // before it.
    return {item.Rarity, costume ? costume->Element : ElementType::None,
            costume ? Language::GetText(Language::GetHeroNameKey(item.CostumeId)) : "",
            hasClass ? NameOf(costume->ClassType) : "zzz"};
}

}  // namespace

COMPONENT_FIELDS(CostumeItemSorter) = {FIELD(_sortButton), INJECT(_activityManager)};

void CostumeItemSorter::SetSortingButtonAction() {
    _sortButton->OnClick = [this] { ShowSortingOptions(); };
}

void CostumeItemSorter::ShowSortingOptions() {
    using enum CostumeItemSortingType;
    ShowSortMenu(*_activityManager, *_sortButton, "heroroster.sort.", {ByRarity, ByElement, ByName, ByClass},
                 CurrentSorting(), [this] {
                     OnSortingChanged.Fire();
                     _activityManager->MarkHeroesAsDirty();
                 });
}

int CostumeItemSorter::CompareCostumeItems(const CostumeItemGridItemConfig& item1,
                                           const CostumeItemGridItemConfig& item2) const {
    // A config without a costume goes behind one that has it, and two without are equal. This must
    // come first, as the keys below dereference both pointers.
    if (!item1.CostumeItem || !item2.CostumeItem) return Ascending(!item1.CostumeItem, !item2.CostumeItem);
    const auto config = _activityManager->Configurations().LogicConfiguration();
    const CostumeKeys a = KeysOf(*item1.CostumeItem, *config->Battle), b = KeysOf(*item2.CostumeItem, *config->Battle);
    const int lastCopy = Ascending(item1.IsLastCopy, item2.IsLastCopy);
    // The swapped arguments turn the order round: for rarities 5 and 4 this compares 4 with 5, so
    // the 5 comes first.
    const int rarity = Ascending(b.Rarity, a.Rarity);
    const int element = Ascending(b.Element, a.Element);
    const int name = StringUtils::Compare(a.Name, b.Name);
    // The last-copy difference leads in each case, so the chosen sorting only orders costumes
    // within the two groups. The later entries break ties.
    switch (CurrentSorting()) {
        case CostumeItemSortingType::ByElement: return FirstDifference({lastCopy, element, rarity, name});
        case CostumeItemSortingType::ByName: return FirstDifference({lastCopy, name, rarity});
        case CostumeItemSortingType::ByClass:
            return FirstDifference({lastCopy, Ascending(a.Class, b.Class), rarity, element, name});
        default: return FirstDifference({lastCopy, rarity, element, name});
    }
}

}  // namespace morvik
