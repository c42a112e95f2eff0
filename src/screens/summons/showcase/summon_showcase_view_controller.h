/*
 * Holds the widgets of the summon showcase and turns the state of the screen into what they show.
 * Prepare receives the activity, and a handle to it stays here for later questions and requests.
 * The private methods fall into three groups, header, draw area and previews, each written in the
 * source named above it, and the widget handles further down follow the same grouping. Among the
 * previews, heroes and weapons have their own update methods, while ShowCommonStats serves both.
 */
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/support/event.h"
#include "core/support/vectors.h"
#include "engine/scene/component.h"

namespace morvik {

namespace engine {
class Graphic;
class Image;
}  // namespace engine
// The fixed underlying type lets ShowCommonStats take this enum by value without its header. It
// must stay the same as in the full definition, or the two declarations clash.
enum class ElementType : int32_t;
class ActivityLayout;
class BattleStat;
class CustomButton;
class EntityIdWithAmount;
class FeaturedHeroSummonViewPortrait;
class GenericButton;
class HeroConfiguration;
class IndividualStats;
class ItemPreviewSelector;
class ResourceCount;
class StyledText;
class SummonChestProgressBar;
class SummonShowcaseActivity;
class WeaponConfiguration;
struct CharacterStats;
struct ItemPreviewData;

// The showcase's widgets; all that they do is the screen's.
class SummonShowcaseViewController : public engine::Component {
public:
    void Prepare(SummonShowcaseActivity& activity);
    void UpdateDraw1();  // all buttons that draw, and the row above them
    void UpdateAdButtonIcon();
    void ScrollToWeapon();

    // These are const but hand out widgets that the caller may change: the constness covers the
    // handles held here, not what they point to.
    ItemPreviewSelector& Carousel() const;
    engine::Transform& DrawSingleButton() const;

    void OnFrame() override;

protected:
    void OnEnabled() override;
    // Destroys the subscriptions held so far, so whatever is to be heard after the component is
    // enabled again has to be subscribed anew.
    void OnDisabled() override { _subscriptions.clear(); }

private:
    // showcase_header.cpp
    bool IsDailySummon() const;
    bool HasBonusChest() const;
    void ShowTitleAndDescription();
    void ShowInfoButtons();
    void RefreshChest();

    // showcase_draw_area.cpp
    void BindDrawButtons();
    bool IsFreeDraw() const;
    void ShowDailyTimer();
    void ShowOwnedTokens(const std::string& token);

    // showcase_previews.cpp
    void InitializeItemPreviewList();
    std::shared_ptr<const ItemPreviewData> MakePreview(const EntityIdWithAmount& entity) const;
    // The pointer leaves room for an item without a hero. UpdateHeroStats takes a reference, so
    // test the result for null before passing it on.
    const HeroConfiguration* TryGetHeroConfig(const ItemPreviewData& item) const;  // also of a costume item
    void BindStats();
    void OnSelectionChanged();
    void ShowDisplayingItemInfo();
    void UpdateHeroStats(const HeroConfiguration& hero);
    void UpdateWeaponStats(const WeaponConfiguration& weapon);
    // Takes single values in place of a configuration, so that heroes and weapons can share it;
    // isHero tells it which of the two it has.
    void ShowCommonStats(ElementType element, int32_t rarity, const CharacterStats& stats, bool isHero);
    void ShowWeaponPassive(const WeaponConfiguration& weapon);
    void SetFeaturedPortraitsIfNeeded();

    engine::Handle<SummonShowcaseActivity> _activity;
    std::vector<Subscription> _subscriptions;
    // A copy of the rules' answer, not the answer itself, so it can lag behind them until the
    // buttons are refreshed.
    bool _canPlayDailySummon = false;  // as the buttons show it

    // ---- header ----
    engine::Handle<ActivityLayout> _activityLayout;
    engine::Handle<StyledText> _description, _descriptionAlt, _scheduledLotteryInfoButtonText, _disclaimer;
    engine::Handle<engine::Object> _descriptionAltSeparator, _eventStuff;
    engine::Handle<engine::Image> _eventBackground;
    engine::Handle<engine::Graphic> _themeColor, _themeColor2;
    engine::Handle<CustomButton> _costumeInfoButton, _oddsInfoButton, _scheduledLotteryInfoButton;
    Color _epicHeroBorderColor, _epicWeaponBorderColor, _dailyBorderColor, _eventBorderColor;
    engine::Handle<SummonChestProgressBar> _summonChestProgressBar;

    // ---- draw area ----
    engine::Handle<GenericButton> _draw1Button, _draw10Button;
    engine::Handle<CustomButton> _drawAdButton;
    bool _tenWithTokens = false;
    engine::Handle<ResourceCount> _draw1Cost, _draw10Cost;
    engine::Handle<engine::Object> _draw1Contents, _draw1DailyFree, _adIconObject, _adLoadingObject,
        _freeLotteryTimerObject, _freeLotteryTimerClock, _nextFreeText, _guaranteedObject;
    engine::Handle<StyledText> _draw1DailyAmount, _freeLotteryTimerText, _freeLotteryTimerFriendly, _guaranteedText;

    // ---- previews ----
    engine::Handle<ItemPreviewSelector> _itemPreviewSelector;
    std::vector<engine::Handle<engine::Graphic>> _coloredElements;
    engine::Handle<StyledText> _name, _weaponPassivePropertyLevel;
    engine::Handle<BattleStat> _battleHealth, _battleAttack, _battleDefense;
    engine::Handle<CustomButton> _infoButton, _starsButton, _elementButton, _familyButton, _costumeBonusButton,
        _weaponPassivePropertyButton;
    engine::Handle<engine::Image> _stars, _edgeTop, _edgeBottom, _weaponPassivePropertyIcon,
        _weaponPassivePropertyBorder;
    engine::Handle<IndividualStats> _weaponBonusStats;
    engine::Handle<engine::Object> _statsPanel, _weaponPassiveProperty, _featuredPortraitsContainer;
    std::vector<engine::Handle<FeaturedHeroSummonViewPortrait>> _featuredPortraits;

    COMPONENT(SummonShowcaseViewController, engine::Component)
};

}  // namespace morvik
