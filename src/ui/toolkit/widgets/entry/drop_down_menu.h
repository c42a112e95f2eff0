#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "client/runtime/task.h"
#include "engine/input/pointer.h"
#include "engine/layout/layout.h"
#include "rules/common/text_key.h"

namespace morvik {

class PreciseButton;
class StyledText;
namespace engine {
class Image;
class Sprite;
class Template;
}  // namespace engine

// One thing that can be done with a building.
struct BaseButtonInfo {
    TextKey Text;
    std::function<void()> Action;
    std::shared_ptr<engine::Sprite> Icon;
    std::function<int32_t()> Count = {};  // asked for in every frame
};

class DropDownButton : public engine::Component, public engine::DragHandler {
public:
    void Init(const BaseButtonInfo& buttonInfo, std::function<void()> defaultAction);  // only the first call counts
    void ShowAsFree();

    void OnFrame() override;
    void OnDrag(engine::PointerEvent&) override {}  // the base behind it does not move

private:
    engine::Handle<StyledText> _label;
    engine::Handle<PreciseButton> _button;
    engine::Handle<engine::Image> _icon;
    engine::Handle<StyledText> _counter;  // its parent is its plate
    std::function<int32_t()> _count;
    bool _initialized = false;

    COMPONENT(DropDownButton, engine::Component)
};

// Pops up over a building: its name, a second line, and a row of actions. A tap on one closes it.
class DropDownMenu : public engine::Component, public engine::LayoutController {
public:
    static constexpr float HighlightBaseLength = 266;  // of the band, for each entry
    std::function<void(bool)> OnShown;                 // or hidden

    void ShowDropDown(Vector3 worldPosition, const TextKey& mainLabel, const TextKey& secondLabel, bool animated,
                      const std::vector<BaseButtonInfo>& buttonInfos);
    void Reset();  // closes it
    engine::Found<DropDownButton> GetButton(int32_t index) const;

    void SetLayout(engine::Axis) override { Resize(); }

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void CreateButton(const BaseButtonInfo& info);
    void Resize();
    void Reveal();

    std::shared_ptr<engine::Template> _buttonTemplate;
    engine::Handle<engine::Object> _buttonsParent;
    engine::Handle<engine::Image> _highlight;
    engine::Handle<StyledText> _label, _secondLabel;
    std::vector<engine::Handle<DropDownButton>> _dropDownButtons;
    const TaskTag _fadeTag{"drop_down_fade"};

    COMPONENT(DropDownMenu, engine::Component)
};

}  // namespace morvik
