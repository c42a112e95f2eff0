/*
 * Declares the configurations and cells for the scrolling grids of heroes and weapons. A
 * configuration is both the layout data that the grid asks for and the set of marks that the
 * portrait draws, so a single object serves both. The cell shares that object with its creator,
 * and a change to it shows once the cell is refreshed.
 */
#pragma once

#include "rules/model/heroes/owned_hero.h"
#include "rules/model/teams/team_definition.h"
#include "ui/presentation/portraits/hero_portrait.h"
#include "ui/presentation/portraits/weapon_portrait.h"
#include "ui/toolkit/lists/pooled_grid_scroll.h"

namespace morvik {

// The cells of the grids of heroes and weapons. A grid names each after its owned id, which taps report.

class PortraitCellConfig : public IGridScrollListItemConfig {
public:
    // Not owned. It has to be set before the grid calls Template, which dereferences it without a
    // check, and must live as long as it is used.
    const engine::Object* CellTemplate = nullptr;

    int32_t Width() const override { return 205; }
    int32_t HorizontalSpacing() const override { return 5; }
    int32_t VerticalSpacing() const override { return 40; }
    int32_t PaddingLeft() const override { return 5; }
    int32_t PaddingRight() const override { return 5; }
    int32_t PaddingBottom() const override { return 10; }
    const engine::Object& Template() const override { return *CellTemplate; }
};

// What one hero cell shows and does. The inherited marks carry Size, which decides the height, so
// changing the size changes the layout as well as the drawing.
class HeroGridItemConfig : public PortraitCellConfig, public HeroPortraitMarks {
public:
    using Tap = std::function<void(const std::string& ownedHeroId, const OptionalCostumeId& costumeId)>;

    // Tags are on for grid cells unless the creator turns them off.
    HeroGridItemConfig() { ShowTag = true; }

    KeyHeroDefinitionPair OwnedHeroInfo;
    // Goes to the portrait and to the tap actions. It is not derived from OwnedHeroInfo, so the
    // creator fills in both.
    std::string OwnedHeroId;
    // Replaces the active definition when set, but is ignored if the original hero is asked for.
    std::optional<HeroDefinition> HeroDefinitionOverride;
    bool ShowsOriginalHeroRegardlessOfEquippedCostume = false;
    // Either may stay empty; the cell checks before calling.
    Tap OnClick, OnInfoButtonClick;

    const HeroDefinition& ShownDefinition() const;
    int32_t Height() const override { return Size == HeroPortraitSize::Compact ? 260 : 380; }
    int32_t PaddingTop() const override { return 100; }
};

// "templates/portraits/hero_cell"; without a HeroPortrait beside it, it is an empty slot.
class HeroGridItem : public engine::Component {
public:
    void SetConfiguration(const std::shared_ptr<HeroGridItemConfig>& config);
    void Refresh();

    // The numbers, from 1, of the teams that it stands in.
    static std::vector<int32_t> GetHeroTeams(const std::vector<TeamDefinition>& teams, const std::string& heroId);

private:
    // Null until SetConfiguration, so Refresh on a cell that has a portrait must not run earlier.
    std::shared_ptr<HeroGridItemConfig> _config;

    COMPONENT(HeroGridItem, engine::Component)
};

// The weapon counterpart of the hero configuration. The definition is stored directly, with no
// costume or override to choose between.
class WeaponsGridItemConfig : public PortraitCellConfig, public WeaponPortraitMarks {
public:
    WeaponsGridItemConfig() { ShowTag = true; }

    WeaponDefinition Definition;
    std::string OwnedWeaponId;
    // The cell itself does not read this.
    bool IsEquipped = false;  // for the screen that lists it
    std::function<void(const std::string&ownedWeaponId)> OnClick, OnInfoButtonClick;

    // These heights equal the numbers given for the compact and normal formats in
    // WeaponPortrait::CurrentFormat.
    int32_t Height() const override { return Size == WeaponPortraitSize::Compact ? 240 : 320; }
    int32_t PaddingTop() const override { return 105; }
};

// "templates/portraits/weapon_cell"
class WeaponsGridItem : public engine::Component {
public:
    void SetConfiguration(const std::shared_ptr<WeaponsGridItemConfig>& config);
    void Refresh();

    // True when at least one team holds the weapon.
    static bool IsInUse(const std::vector<TeamDefinition>& teams, const std::string& ownedWeaponId);
    // Here empty teams get no number.
    static std::vector<int32_t> GetWeaponTeams(const std::vector<TeamDefinition>& teams,
                                               const std::string& ownedWeaponId);

private:
    std::shared_ptr<WeaponsGridItemConfig> _config;

    COMPONENT(WeaponsGridItem, engine::Component)
};

using HeroGrid = PooledGridScroll<std::shared_ptr<HeroGridItemConfig>, HeroGridItem>;
using WeaponGrid = PooledGridScroll<std::shared_ptr<WeaponsGridItemConfig>, WeaponsGridItem>;

}  // namespace morvik
