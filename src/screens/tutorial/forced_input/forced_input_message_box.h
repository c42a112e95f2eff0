#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "engine/scene/component.h"
#include "rules/common/text_key.h"
#include "ui/stack/stack_types.h"

namespace morvik {

namespace engine {
enum class Alignment : int32_t;
class Image;
class LayoutGroup;
class Sprite;
class Template;
}  // namespace engine
class CustomButton;
class StyledText;

// The tutorials' words. Its own rectangle is the room in which the box is aligned.
class ForcedInputMessageBox : public engine::Component {
public:
    using Sprite = std::shared_ptr<engine::Sprite>;
    using Descriptions = std::vector<std::pair<TextKey, Sprite>>;

    // Without an action there is no button.
    void Configure(const TextKey& textKey, engine::Alignment anchor, const Sprite& sprite,
                   engine::Alignment textAlignment, std::function<void()> buttonAction,
                   const Descriptions& middleDescriptions = {}, bool smallSprites = false);
    void Place(MessageBoxAnchors anchors);
    bool Covers(Vector2 screenPoint) const;
    // If it lies on that part of the screen, the box goes to the far edge of its room.
    void KeepClearOf(const Rect& onScreen);
    bool ButtonShown() const;
    CustomButton& Button() const;

protected:
    void OnDisabled() override;

private:
    Rect BoxOnScreen() const;

    engine::Handle<StyledText> _text;
    engine::Handle<engine::Image> _picture, _elementsHelper;
    engine::Handle<CustomButton> _button;
    engine::Handle<engine::LayoutGroup> _areaLayout, _boxLayout;
    engine::Handle<engine::Object> _middleDescriptions;
    std::shared_ptr<engine::Template> _largeItem, _smallItem;
    bool _buttonShown = false;

    COMPONENT(ForcedInputMessageBox, engine::Component)
};

}  // namespace morvik
