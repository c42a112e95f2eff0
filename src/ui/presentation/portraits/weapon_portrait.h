#pragma once

#include "rules/model/weapons/weapon_definition.h"
#include "ui/presentation/portraits/card_portrait.h"

namespace morvik {

class WeaponConfiguration;

enum class WeaponPortraitSize : int32_t { Tiny, Compact, Normal };

// How a screen marks a weapon.
struct WeaponPortraitMarks {
    WeaponPortraitSize Size = WeaponPortraitSize::Normal;
    bool ClickEnabled = true;
    bool IsNew = false;
    bool IsHighlighted = false;
    bool ShowInfoButton = false;
    bool ShowCloseButton = false;
    bool ShowFamily = true;
    int32_t ActiveQuestLineId = -1;  // in a masterwork line it shows its boost

    // What makes it unavailable.
    bool IsInParty = false;
    bool NotAllowed = false;
    bool UnavailableIfFavorite = false;
    bool UnavailableIfWarTeam = false;
    bool UnavailableIfPvpEventDefenseTeam = false;
    bool ShowLevelUpOverlay = false;  // unavailable at its highest level

    // The tag above it.
    bool ShowTag = false;
    std::vector<int32_t> Teams;
    bool IsInWarDefenseTeam = false;
    bool IsInEventTeam = false;
    bool IsInPvpEventDefenseTeam = false;
};

// A weapon as a card, 196 wide; it starts as an empty slot.
class WeaponPortrait : public CardPortrait {
public:
    using PortraitSize = WeaponPortraitSize;

    // The owned id is empty or "default" for a weapon that is not the player's.
    void SetValues(std::optional<WeaponDefinition> definition, std::string ownedId, WeaponPortraitMarks marks);
    void SetDefinition(std::optional<WeaponDefinition> definition, std::string ownedId = {}) {
        SetValues(std::move(definition), std::move(ownedId), _marks);
    }
    void SetMarks(WeaponPortraitMarks marks) { SetValues(_definition, _ownedId, std::move(marks)); }

    const std::optional<WeaponDefinition>& Definition() const { return _definition; }
    const WeaponPortraitMarks& Marks() const { return _marks; }
    bool IsOwned() const;
    bool IsUnavailable() const;
    bool ShowTag() const;

protected:
    Format CurrentFormat() const override;
    bool TakesClicks() const override { return _marks.ClickEnabled; }
    void Draw() override;

private:
    bool IsPresent() const;  // in the player's state
    void DrawWeapon(const WeaponConfiguration& weapon);
    void DrawArt();
    void DrawPower(bool present);
    const char* UnavailableKey() const;
    const char* InUseKey() const;

    std::optional<WeaponDefinition> _definition;
    std::string _ownedId;
    WeaponPortraitMarks _marks;
    bool _isFavorite = false;
    bool _hasMaxLevelForCurrAscension = false;

    COMPONENT(WeaponPortrait, CardPortrait)
};

}  // namespace morvik
