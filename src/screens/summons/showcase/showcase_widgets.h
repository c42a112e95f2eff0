/*
 * Declares the small widgets of the summon showcase: a stat with its icon, a featured hero's
 * portrait and the progress bar of the bonus chest. The view passes them configuration and state,
 * and they keep only what they need to draw.
 */
#pragma once

#include <functional>
#include <string>

#include "engine/motion/curve.h"
#include "ui/presentation/resources/resource_count.h"

namespace morvik {

namespace engine {
class Slider;
}
enum class CharacterStat : int32_t;
class BattleClientConfiguration;
class HeroConfiguration;
class LotteryProductDefinition;
class ScheduledLotteryState;

// A stat's icon and number.
class BattleStat : public ResourceCount {
public:
    static constexpr float DefaultHeight = 70;

    // Forwards to the text version, so it resets the icon's tint as well.
    void Configure(CharacterStat stat, int32_t value) { Configure(stat, std::to_string(value)); }
    void Configure(CharacterStat stat, const std::string& text);
    void SetIconTint(Color color);
    // A CustomHeight of zero or less counts as not set and gives the default.
    float GetHeight() const override { return CustomHeight > 0 ? CustomHeight : DefaultHeight; }

protected:
    void SetCustomization() override;

    COMPONENT(BattleStat, ResourceCount)
};

// The small portrait of a hero that a summon's period features.
class FeaturedHeroSummonViewPortrait : public engine::Component {
public:
    // The callback replaces the button's earlier handler.
    void Configure(const BattleClientConfiguration& looks, const HeroConfiguration& hero,
                   std::function<void()> showHeroInfoMaxStats);

private:
    engine::Handle<CustomButton> _button;
    engine::Handle<engine::Image> _portrait, _background, _border;
    engine::Handle<engine::Object> _starsParent;

    COMPONENT(FeaturedHeroSummonViewPortrait, engine::Component)
};

// The summons on the way to the next bonus chest. A chest that can be opened hops now and then.
class SummonChestProgressBar : public engine::Component {
public:
    // In seconds. OnFrame keeps the last second for the hop, so the value must be above 1 for the
    // chest to rest at all.
    static constexpr double AnimationCycleDuration = 3;

    CustomButton& Button() const { return *_button; }
    void RefreshProgressBar(const LotteryProductDefinition& product, const ScheduledLotteryState& state);
    void OnFrame() override;

private:
    engine::Handle<engine::Slider> _summonChestSlider;
    engine::Handle<StyledText> _summonChestSliderText, _unclaimedChests;
    engine::Handle<engine::Image> _sliderBackground, _sliderFill;
    engine::Handle<engine::Object> _glow;
    engine::Handle<CustomButton> _button;
    engine::Curve _chestAnimationCurve;
    // Stays false until the first RefreshProgressBar, so OnFrame does nothing before there is a
    // state to show.
    bool _animateChest = false;

    COMPONENT(SummonChestProgressBar, engine::Component)
};

}  // namespace morvik
