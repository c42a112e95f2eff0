/*
 * Declares the button that stands for one summon in the selection list. Configure fills it from a
 * product and ties its click to the activity; afterwards IsExpired tells whether the countdown it
 * shows has run out. The private Show methods are steps of Configure and rely on the activity
 * stored there.
 */
#pragma once

#include <optional>
#include <string>

#include "ui/toolkit/text/text_styles.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

enum class EventType : int32_t;
class LotteryProductDefinition;
class StyledText;
class SummonSelectionActivity;

// One summon in the list. Its look follows from its kind: its id up to the second underscore. Made anew for each
// showing, so what a kind does not touch stays as the template has it.
class SummonSelectionItemView : public CustomButton {
public:
    // Has to come before any use of the private helpers, which read _activity without a check.
    void Configure(const LotteryProductDefinition& product, SummonSelectionActivity& activity);
    bool IsExpired() const;  // the countdown that it shows has run out
    PreciseButton* Button() override { return _button.Get(); }

    // Static, so that an id can be sorted by kind without an entry at hand.
    static std::string KindOf(const std::string& productId);

private:
    void ShowTokenBadge(const LotteryProductDefinition& product);
    void ShowStanding(Color background, Color effect, Color border, engine::Object& decoration);
    void ShowDaily();
    void ShowSeasonal(const LotteryProductDefinition& product);
    void ShowSeason(const LotteryProductDefinition& product);
    void ShowEventSummon(const LotteryProductDefinition& product, EventType event);
    void ShowFeatured(const LotteryProductDefinition& product);
    // Gives an empty string when the product features neither a hero nor a weapon.
    std::string GetFeaturedEntity(const LotteryProductDefinition& product);
    // The text colour gives way to the hero's element colour when ofEvent is set and the entity is
    // a hero.
    void ShowFeaturedEntityIfNeeded(const std::string& entityId, const std::string& productId, bool ofEvent,
                                    TextColor textColor);
    void ShowFeaturedArt(const std::string& entityId, bool isWeapon);
    void SetGlows(Color color);
    void InitTimer(int64_t endTime);

    engine::Handle<PreciseButton> _button;
    engine::Handle<StyledText> _title, _description, _descriptionAlt, _featuredName, _freeText, _timerFriendly;
    // The ad badge and the two summon effects among these may be null.
    engine::Handle<engine::Object> _freeBadge, _freeAdBadge, _featuredArt, _effects, _heroObjects, _weaponObjects,
        _dailyObjects, _borderGold, _borderSeason2, _borderLegends, _borderMonsterIsland, _legendsSummonEffect,
        _monsterIslandSummonEffect;
    engine::Handle<engine::Image> _gleam, _featuredImage, _backgroundImage, _elementalBackgroundImage, _glow, _glow2,
        _glowElemental1, _glowElemental2, _border;
    Color _epicHeroSummonGlow, _epicWeaponSummonGlow, _dailySummonGlow;
    Color _heroEffectColor, _weaponEffectColor, _dailyEffectColor;
    Color _epicHeroBorderColor, _epicWeaponBorderColor, _dailyBorderColor;

    engine::Handle<SummonSelectionActivity> _activity;
    // Empty while no countdown is shown, which also keeps IsExpired false.
    std::optional<int64_t> _shownEndTime;

    COMPONENT(SummonSelectionItemView, CustomButton)
};

}  // namespace morvik
