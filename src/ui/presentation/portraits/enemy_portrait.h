/*
 * Declares a button that shows one enemy and acts as its own layout element, with its sizes as
 * constants. Configure must run before the portrait shows an enemy or IsBoss means anything.
 */
#pragma once

#include "engine/layout/layout.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

class ActivityManager;
class ConfigurationManager;

// An enemy of a level, which tells of its specials when it is tapped: "templates/ui/enemy_portrait". It sizes itself.
class EnemyPortrait : public CustomButton, public engine::LayoutElement {
public:
    static constexpr float NormalSize = 190, BossSize = 216, BigBossWidth = 432, HeroWidth = 180;

    void Configure(const std::string& enemyId, ConfigurationManager& configurationManager, int32_t level,
                   int32_t attackMultiplierPerMil, int32_t targetSpecialCount);

    bool IsBoss() const { return _isBoss; }
    PreciseButton* Button() override { return _button.Get(); }
    engine::LayoutSize GetSize(engine::Axis axis) const override;

private:
    engine::Handle<PreciseButton> _button;
    engine::Handle<engine::Image> _enemyImage, _heraldImage, _frame;
    engine::Handle<ActivityManager> _activityManager;
    // Starts at the common enemy's size, so that GetSize has a usable answer before Configure has
    // replaced it.
    Vector2 _size{NormalSize, NormalSize};
    bool _isBoss = false;

    COMPONENT(EnemyPortrait, CustomButton)
};

}  // namespace morvik
