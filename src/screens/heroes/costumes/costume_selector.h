#pragma once

#include <string>
#include <vector>

#include "ui/toolkit/layout/composite_view.h"

namespace morvik {

class GameProgress;
class GenericButton;
class KeyHeroDefinitionPair;

// Two arrows that step through a hero's own look and its costumes, and the button that puts one on.
class CostumeSelector : public CompositeView {
public:
    std::function<void(const std::string& costumeId)> OnVisibleCostumeChanged;

    // The hero's own look, and the costumes that the player has an item of, the newest first.
    void Init(const GameProgress& progress, const KeyHeroDefinitionPair& ownedHeroInfo,
              const std::string& currentlyShownId, std::function<void()> onInsufficientLevelArrowClicked);
    void InitForCostumeSummonPreview(const GameProgress& progress, const std::string& costumeId);
    void Refresh(bool summonPreview, bool costumeActive = false);
    void ShowAdjacentCostume(bool forward);

    const std::string& CurrentlyVisibleCostumeId() const { return _costumeIdsForCurrentHero.at(_selectedCostumeIndex); }
    GenericButton& EquipButton();

private:
    bool HasNeighbour(bool forward) const;
    void BindArrows(const std::function<void()>& locked);

    Vector2 _defaultSize{340, 120}, _previewSize{250, 80};
    std::vector<std::string> _costumeIdsForCurrentHero;
    size_t _selectedCostumeIndex = 0;

    COMPONENT(CostumeSelector, CompositeView)
};

}  // namespace morvik
