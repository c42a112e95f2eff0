#pragma once

#include "rules/model/teams/team_definition.h"
#include "ui/presentation/portraits/individual_stats.h"
#include "ui/toolkit/layout/composite_view.h"

namespace morvik {

class GameProgress;
class HeroPortrait;
class TeamEditingActivity;
class TextKey;
class WeaponPortrait;

// Is told of the taps on the slots of the team that is shown.
class ITeamSelectorEntryActionsHandler {
public:
    virtual ~ITeamSelectorEntryActionsHandler() = default;
    virtual void OnClickHero(int32_t position) = 0;
    virtual void OnClickHeroClose(int32_t position) = 0;
    virtual void OnClickWeapon(int32_t position) = 0;
    virtual void OnClickWeaponClose(int32_t position) = 0;
};

struct TeamMembersConfig {
    TeamEditingActivity& Activity;
    ITeamSelectorEntryActionsHandler& ActionsHandler;
    const TeamDefinition& Team;
    int32_t SelectedHero = -1;  // the slot whose hero or weapon is being replaced
    int32_t SelectedWeapon = -1;

    bool Editing() const { return SelectedHero >= 0 || SelectedWeapon >= 0; }
};

// One slot: a hero over its weapon, and their power.
class TeamMemberUi : public CompositeView {
public:
    void SetConfiguration(const TeamMembersConfig& config, int32_t position, bool animatePowerChange);

    HeroPortrait& Hero();
    WeaponPortrait& Weapon();

private:
    void BindTaps(const TeamMembersConfig& config, int32_t position);
    void ShowHero(const TeamMembersConfig& config, int32_t position);
    void ShowWeapon(const TeamMembersConfig& config, int32_t position);

    COMPONENT(TeamMemberUi, CompositeView)
};

// The stats of a hero with its weapon. They count to their new values while the slot stays the same.
class TeamStats : public IndividualStats {
public:
    void Prepare() { _teamId = _position = -1; }
    void Refresh(const CharacterStats& stats, int32_t teamId, int32_t positionInTeam, bool animated);

private:
    int32_t _teamId = -1;
    int32_t _position = -1;

    COMPONENT(TeamStats, IndividualStats)
};

// A slot of the item editor; a tap empties it.
class SelectedBattleItemUi : public CompositeView {
public:
    void EquipItem(const std::string& itemId, const TextKey& itemDescription, int32_t rarity, int32_t amount,
                   int32_t maxAmount, std::function<void()> onUnequip);
    void UnequipItem() { SetEquipped(false); }
    bool ItemEquipped() const { return _itemEquipped; }

private:
    void SetEquipped(bool equipped);

    bool _itemEquipped = false;

    COMPONENT(SelectedBattleItemUi, CompositeView)
};

// "templates/teams/hero_health"
class HeroHealth : public CompositeView {
public:
    void SetHealth(int32_t currentHealth, int32_t maxHealth, int32_t reducedMaxHealth);

    COMPONENT(HeroHealth, CompositeView)
};

}  // namespace morvik
