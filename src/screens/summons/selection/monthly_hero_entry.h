#pragma once

#include <cstdint>
#include <string>

#include "engine/scene/component.h"

namespace morvik {

namespace engine {
class Image;
}
enum class ElementType : int32_t;
class CustomButton;
class HeroConfiguration;
class StyledText;
class SummonScreen;
class WeaponConfiguration;
struct SummonSelectionFeaturedClientData;

// The hero's or the weapon's side of the banner.
struct MonthlyEntryHalf {
    engine::Handle<CustomButton> Button;
    engine::Handle<engine::Image> Art, Background, Frame, Stars;
    engine::Handle<StyledText> Name;

    void Show(const std::string& nameKey, Color color, int32_t rarity, const SummonSelectionFeaturedClientData* place);
    FIELD_STRUCT(MonthlyEntryHalf)
};

// The banner above the summons: the hero and the weapon that a summon may give on top this month.
class MonthlyHeroEntry : public engine::Component {
public:
    // A banner without a weapon's half takes no weapon.
    void Configure(const HeroConfiguration& hero, const WeaponConfiguration* weapon, int64_t endTime,
                   SummonScreen& screen);

private:
    void ShowHero(const HeroConfiguration& hero, SummonScreen& screen);
    void ShowWeapon(const WeaponConfiguration& weapon, SummonScreen& screen);

    MonthlyEntryHalf _hero, _weapon;
    engine::Handle<StyledText> _description, _timer;

    COMPONENT(MonthlyHeroEntry, engine::Component)
};

}  // namespace morvik
