/*
 * Declares the hero card, its sizes, and the set of marks by which a screen controls it. A hero
 * and its marks are stored separately, so that SetDefinition can change one and SetMarks the
 * other, and both end in SetValues, which redraws the card if it can be seen.
 */
#pragma once

#include "rules/model/heroes/configuration/hero_definition.h"
#include "ui/presentation/portraits/card_portrait.h"

namespace morvik {

class HeroConfiguration;

// The values index the table of formats in HeroPortrait::CurrentFormat, so a new size needs an
// entry there at the same place.
enum class HeroPortraitSize : int32_t { Compact, Normal, Tiny };

struct PortraitHealth {
    int32_t Current = 0;
    int32_t Max = 0;
    // What is left of Max after a reduction; the card prints it after the slash and draws the
    // difference to Max as a second bar.
    int32_t ReducedMax = 0;
};

// How a screen marks a hero.
struct HeroPortraitMarks {
    HeroPortraitSize Size = HeroPortraitSize::Normal;
    bool ClickEnabled = true;
    bool IsNew = false;
    bool IsHighlighted = false;
    bool IsDead = false;
    bool ShowInfoButton = false;
    bool ShowCloseButton = false;
    bool ShowLevelUpIndicators = false;
    bool ShowFamily = true;
    // Replaces the count of unlocked talent nodes from 1 upwards; anything lower leaves the count
    // in place.
    int32_t ClassLevelOverride = -1;
    std::optional<PortraitHealth> Health;

    // What makes it unavailable.
    bool IsInParty = false;
    bool NotAllowed = false;
    // Changes only the text shown for NotAllowed and has no effect without it.
    bool HasAllowedCostumes = false;
    bool AlreadyUsed = false;
    bool HasTalents = false;
    bool UnavailableIfFavorite = false;
    bool UnavailableIfWarTeam = false;
    bool ShowLevelUpOverlay = false;  // unavailable at its highest level

    bool HasCostumes = false;
    bool HasNewCostumes = false;
    int32_t CostumeAmount = 0;

    // The tag above it.
    bool ShowTag = false;
    // Must ascend for neighbouring numbers to be joined into a range such as "1-3".
    std::vector<int32_t> Teams;
    bool IsInWarDefenseTeam = false;
    bool IsInEventTeam = false;
    bool IsInPvpEventDefense = false;
    // Alters the texts for other marks: it rewords the overlay and silences the event team's tag.
    bool IsInLegendsTeamEdit = false;
};

// A hero as a card, 196 wide; it starts as an empty slot.
class HeroPortrait : public CardPortrait {
public:
    using PortraitSize = HeroPortraitSize;

    std::function<void()> OnHealthInfoButtonClick;

    // The owned id is empty for a hero that is not the player's.
    void SetValues(std::optional<HeroDefinition> definition, std::string ownedId, std::optional<std::string> costumeId,
                   HeroPortraitMarks marks);
    void SetDefinition(std::optional<HeroDefinition> definition, std::string ownedId = {},
                       std::optional<std::string> costumeId = {}) {
        SetValues(std::move(definition), std::move(ownedId), std::move(costumeId), _marks);
    }
    // The current values are passed as copies, so SetValues can move them back into the same
    // fields.
    void SetMarks(HeroPortraitMarks marks) { SetValues(_definition, _ownedId, _costumeId, std::move(marks)); }

    const std::optional<HeroDefinition>& Definition() const { return _definition; }
    const HeroPortraitMarks& Marks() const { return _marks; }
    bool IsOwned() const { return !_ownedId.empty(); }
    bool IsUnavailable() const;
    bool ShowTag() const;
    engine::Transform& HealthInfoButtonTransform() { return Part("Portrait/HealthInfoButton").Transform(); }

protected:
    Format CurrentFormat() const override;
    bool TakesClicks() const override { return _marks.ClickEnabled; }
    void Draw() override;

private:
    void DrawHero(const HeroConfiguration& hero);
    void DrawTag();
    void DrawClass(const HeroConfiguration& hero);
    void DrawCostumeBadge(const HeroConfiguration& hero);
    void DrawHealth();
    const char* GetHeroUnavailableTextKey() const;
    std::string GetHeroInUseTextKey() const;

    std::optional<HeroDefinition> _definition;
    std::string _ownedId;
    std::optional<std::string> _costumeId;
    HeroPortraitMarks _marks;
    // This and _canBeLeveledUp are findings of the last DrawHero, not inputs; IsUnavailable and
    // ShowTag, when called from outside, answer by that draw.
    bool _isFavorite = false;
    bool _canBeLeveledUp = false;

    COMPONENT(HeroPortrait, CardPortrait)
};

}  // namespace morvik
