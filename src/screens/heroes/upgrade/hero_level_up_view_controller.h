#pragma once

#include <set>

#include "screens/heroes/costumes/costume_item_portrait.h"
#include "screens/heroes/upgrade/hero_sacrifice.h"
#include "ui/presentation/portraits/portrait_cells.h"
#include "ui/toolkit/layout/composite_view.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

class ActivityLayout;
class CostumeItemSorter;
class HeroLevelUpActivity;
class HeroSorter;
class LogicConfiguration;
class Tabs;
class UpgradeShowcase;

// The hero, what can be fed to it, and what the selection would give. It never changes the player's state.
class HeroLevelUpViewController : public CompositeView {
public:
    void Prepare(HeroLevelUpActivity& activity);
    void Refresh();  // keeps what is selected and may still be
    void RefreshXpAndCost();
    void ClearSelectedHeroes();

    HeroPortrait* GetHeroPortrait(int32_t index) const;  // none while it is out of sight
    engine::Transform& LevelUpButtonRect() { return Part("LevelUp").Transform(); }
    void SortForTutorial();

    void OnFrame() override;

protected:
    engine::Object& PartsRoot() override { return *_contents; }
    void OnEnabled() override;
    void OnDisabled() override { _subscriptions.clear(); }

private:
    using CostumeCopy = std::pair<std::string, int32_t>;  // an item's id, and which of its copies

    HeroSacrifice Selection() const;
    bool RefusesMore();  // and says why
    void InitXpBar();
    void InitSacrificeTabs();
    void OnTabSwitched(TabType tab);
    HeroDefinition HeroAfter(int32_t addedXp) const;

    void RebuildHeroes();
    std::shared_ptr<HeroGridItemConfig> MakeHeroCell(const KeyHeroDefinitionPair& hero,
                                                     const std::vector<TeamDefinition>& teams);
    void OnClickHero(const std::string& ownedHeroId);

    void RebuildCostumeItemsIfNeeded();
    void MarkCostumeCell(CostumeItemGridItemConfig& cell, const CostumeCopy& copy) const;
    void CostumeItemOnClick(const CostumeCopy& copy);

    engine::Handle<ActivityLayout> _activityLayout;
    engine::Handle<engine::Object> _contents;
    engine::Handle<UpgradeShowcase> _showcase;
    engine::Handle<HeroSorter> _heroSorter;
    engine::Handle<CostumeItemSorter> _costumeItemSorter;
    engine::Handle<Tabs> _sacrificeTabs;
    std::shared_ptr<engine::Template> _heroPortraitTemplate, _costumeItemPortraitTemplate;

    engine::Handle<HeroLevelUpActivity> _activity;
    std::shared_ptr<const LogicConfiguration> _listedConfig;  // the costume cells point into it
    TabType _currentSacrificeTab = TabType::HeroSacrifice;
    OrderedSet<std::string> _selectedHeroes;
    std::set<CostumeCopy> _selectedCostumeItems;
    std::unique_ptr<HeroGrid> _heroGrid;
    std::unique_ptr<CostumeItemGrid> _costumeItemGrid;
    std::vector<Subscription> _subscriptions;

    COMPONENT(HeroLevelUpViewController, CompositeView)
};

}  // namespace morvik
