#pragma once

#include "ui/toolkit/animation/animation_element.h"
#include "ui/toolkit/text/text_styles.h"

namespace morvik {

namespace engine {
class Image;
}

MORVIK_ENUM(ShadowType, None = 0, Tiny = 1, Small = 3, Big = 4, Drop = 8)

// A panel in one of the styles' looks, with its shadow:  : BackgroundImage style=Paper shadowType=Small
class BackgroundImage : public engine::Component {
public:
    BackgroundStyle Style() const { return _style; }
    void SetStyle(BackgroundStyle style);
    engine::Found<engine::Object> ImageObject() const;  // the look's "Border" or "Frame"

protected:
    void OnEnabled() override { Refresh(); }

private:
    void Refresh();
    void ShowShadow();
    void ShowDropShadow(bool shown);

    BackgroundStyle _style = BackgroundStyle::CommonMilitary;
    ShadowType _shadowType = ShadowType::None;
    engine::Handle<engine::Object> _contents, _backgroundObject;
    BackgroundStyle _shownStyle = BackgroundStyle::Empty;

    COMPONENT(BackgroundImage, engine::Component)
};

// Lets effects flash and scale the plain image of its object.
class TargetImage : public engine::Component, public ITargetColorController, public ITargetTransformController {
public:
    engine::Object* GetDescendant(const std::string&) override { return nullptr; }
    engine::Object& Anchor() const override { return Owner(); }
    Color MainColor() const override;
    void SetMainColor(Color color) override;
    void SetMainColor(AnimationRoot&, Color color) override { SetMainColor(color); }
    void ReleaseColor(AnimationRoot&) override {}
    bool IsOnBattlefield() const override { return false; }
    engine::Transform& TargetTransform() const override { return Transform(); }

    COMPONENT(TargetImage, engine::Component)
};

}  // namespace morvik
