/*
 * Keeps a list of ids, the hero's own look first and costumes behind it, with an index of the one
 * on show. One of the two Init methods must fill the list before anything reads the visible id. A
 * tap on an arrow moves the index and fires OnVisibleCostumeChanged; the listener then has to call
 * Refresh, because stepping doesn't redraw the arrows itself.
 */
#include "screens/heroes/costumes/costume_selector.h"

#include <algorithm>

#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "engine/drawing/image.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/costume_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/owned_hero.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/level/progression_state.h"
#include "rules/state/game_progress.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

namespace {

// Moves the info part left of the centre to leave room for the equip button; the summon preview
// hides that button and puts the part at 0.
constexpr float InfoBesideEquip = -132;

}  // namespace

COMPONENT_FIELDS(CostumeSelector) = {FIELD(_defaultSize), FIELD(_previewSize)};

GenericButton& CostumeSelector::EquipButton() { return Part<GenericButton>("Equip"); }

void CostumeSelector::Init(const GameProgress& progress, const KeyHeroDefinitionPair& ownedHeroInfo,
                           const std::string& currentlyShownId, std::function<void()> onInsufficientLevelArrowClicked) {
    const std::string& heroId = ownedHeroInfo.HeroDefinition.Id;
    std::vector<const CostumeItemConfiguration*> items;
    for (const auto& stack : progress.Inventory->GetItems(ItemType::Costume)) {
        // The cast is unchecked and relies on GetItems returning costume items only for this type.
        const auto& item =
            static_cast<const CostumeItemConfiguration&>(*progress.Config->Inventory->Items.Item(stack->Id));
        if (item.ParentHeroId == heroId) items.push_back(&item);
    }
    // Newest first; costumes with the same date keep their inventory order.
    std::ranges::stable_sort(items, std::greater(), &CostumeItemConfiguration::CanBeReceivedDate);

    std::vector<std::string>& ids = _costumeIdsForCurrentHero = {heroId};
    for (const CostumeItemConfiguration* item : items) ids.push_back(item->CostumeId);
    // If the shown id isn't listed, find gives the end, which is the very index that push_back
    // fills next. With {hero, A} and B on show, the index is 2, and B is then added at 2.
    _selectedCostumeIndex = std::ranges::find(ids, currentlyShownId) - ids.begin();
    if (_selectedCostumeIndex == ids.size()) ids.push_back(currentlyShownId);

    const bool unlocked = progress.Progression->XpLevel >= progress.Config->Costumes->CostumesXpLevelRequirement;
    EquipButton().SetActive(unlocked);
    // An empty function tells BindArrows to let the arrows step; otherwise both arrows run the
    // callback and the index stays put.
    BindArrows(unlocked ? nullptr : std::move(onInsufficientLevelArrowClicked));
}

void CostumeSelector::InitForCostumeSummonPreview(const GameProgress& progress, const std::string& costumeId) {
    const BattleConfiguration& battle = *progress.Config->Battle;
    _costumeIdsForCurrentHero = {battle.GetHeroConfig(costumeId).ParentHeroId, costumeId};
    for (std::string& other : battle.GetOtherCostumeIds(costumeId, progress.Time))
        _costumeIdsForCurrentHero.push_back(std::move(other));
    // The parent hero is at 0 and the previewed costume at 1, so the left arrow leads to the hero
    // and the right one to the other costumes, if there are any.
    _selectedCostumeIndex = 1;
    BindArrows(nullptr);
}

void CostumeSelector::BindArrows(const std::function<void()>& locked) {
    for (const bool forward : {false, true}) {
        OnTap(
            forward ? "Right" : "Left", locked ? locked : [this, forward] { ShowAdjacentCostume(forward); });
    }
}

bool CostumeSelector::HasNeighbour(bool forward) const {
    // Adding 1 to the index, rather than taking 1 from the size, keeps the unsigned sum right for
    // an empty list, where 0 - 1 would wrap round.
    return forward ? _selectedCostumeIndex + 1 < _costumeIdsForCurrentHero.size() : _selectedCostumeIndex > 0;
}

void CostumeSelector::ShowAdjacentCostume(bool forward) {
    if (!HasNeighbour(forward)) return;
    forward ? _selectedCostumeIndex++ : _selectedCostumeIndex--;
    // Passes a copy, since a listener that calls Init again would replace the list that the
    // returned reference points into.
    Fire(OnVisibleCostumeChanged, std::string(CurrentlyVisibleCostumeId()));
}

void CostumeSelector::Refresh(bool summonPreview, bool costumeActive) {
    Transform().SetSize(summonPreview ? _previewSize : _defaultSize);
    for (const bool forward : {false, true}) {
        const char* const arrow = forward ? "Right" : "Left";
        // Only the colour is dimmed; alpha stays 1, so an arrow without a neighbour looks dark,
        // not see-through.
        const float light = HasNeighbour(forward) ? 1 : 0.3f;
        Part<CustomButton>(arrow).SetInteractable(HasNeighbour(forward));
        Part<CustomButton>(arrow).ButtonImage()->SetColor({light, light, light, 1});
    }
    Part("Info").Transform().SetAnchoredPosition({summonPreview ? 0 : InfoBesideEquip, 4});
    if (!Show("Equip", !summonPreview)) return;
    EquipButton().SetStyle(costumeActive ? ButtonStyle::Claim : ButtonStyle::Normal);
    EquipButton().SetContents({costumeActive ? "costume.equipped" : "costume.equip"});
}

}  // namespace morvik
