#pragma once

#include <cstdint>
#include <string>

#include "core/json/enum_names.h"
#include "screens/summons/summon_screen.h"

namespace morvik {

namespace engine {
class Image;
}
class CustomButton;
class DialogFrame;
class FreetypeText;
class PromoActivity;
class StyledText;
struct ElementClientData;

MORVIK_ENUM(PromoType, Recurring, Seasonal, MapSeason, Legends)

struct PromotedSummonData {
    const LotteryProductDefinition* Product = nullptr;  // none: there is nothing to promote
    std::string FeaturedEntityId = {};
    int64_t EndTime = 0;
};

// The summon of that kind; when none runs, the first scheduled one, or else the featured one.
PromotedSummonData GetPromotedSummonData(PromoType promoType, const GameProgress& progress);

class PromoViewController : public engine::Component {
public:
    static constexpr float HeroFrameSize = 1438.5f;

    void Prepare(PromoActivity& activity, const PromotedSummonData& data);
    void OnFrame() override;

protected:
    void OnEnabled() override;

private:
    std::string ShowArt(const std::string& entityId, bool isHero);  // answers the bundle behind its card
    void ConfigureColorContent(const ElementClientData& element, const std::string& productId);
    void ConfigureEventColorContent(const std::string& productId);
    void SetColors(Color frame, Color banner, Color glow, Color titleBottom, Color titleTop);

    engine::Handle<CustomButton> _closeButton, _goButton;
    engine::Handle<FreetypeText> _promoTitle;
    engine::Handle<StyledText> _promoDescription;
    engine::Handle<engine::Image> _image, _flareGlow, _frame, _background, _topRibbon, _bottomBackground,
        _topBackground;
    engine::Handle<engine::Object> _heroParent, _customArtParent, _animationParent, _flareParent, _dialog;
    engine::Handle<DialogFrame> _dialogFrame;
    Color _eventTitleEffectColor;

    engine::Handle<PromoActivity> _activity;
    int64_t _endTime = 0;

    COMPONENT(PromoViewController, engine::Component)
};

// The poster of one summon, over the base. It closes just before the summon ends.
class PromoActivity : public SummonScreen {
public:
    std::string Name() const override { return "Promo"; }
    bool IsFullScreen() const override { return false; }

    void SetPromoType(PromoType promoType) { _promoType = promoType; }
    void Enter() override;
    void OpenFeaturedSummon();

private:
    engine::Handle<PromoViewController> _view;
    PromoType _promoType = PromoType::Recurring;

    COMPONENT(PromoActivity, SummonScreen)
};

}  // namespace morvik
