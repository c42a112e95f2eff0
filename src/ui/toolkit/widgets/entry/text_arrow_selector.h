#pragma once

#include <functional>
#include <memory>
#include <string_view>

#include "client/runtime/zor_behaviour.h"

namespace morvik {

class StyledText;
class TextKey;
namespace engine {
class Image;
class Sprite;
}  // namespace engine

// A value between two arrows that step through the choices, round and round. Its owner writes the label.
class TextArrowSelector : public ZorBehaviour {
public:
    int32_t SelectedIndex = 0;

    // `onIndexUpdated` is called at once, and after every step.
    void Configure(int32_t stepCount, int32_t initialIndex, std::function<void(int32_t)> onIndexUpdated,
                   bool hasIcon = false);
    void SetText(std::string_view text);
    void SetKey(const TextKey& key);
    void SetIcon(std::shared_ptr<engine::Sprite> sprite, bool showIcon = true);
    void IncreaseIndex() { Step(1); }
    void DecreaseIndex() { Step(-1); }

protected:
    void OnEnabled() override;

private:
    void EnsureTemplate();
    void Step(int32_t direction);

    std::function<void(int32_t)> _onIndexUpdated;
    engine::Handle<StyledText> _text;
    engine::Handle<engine::Image> _icon;
    int32_t _stepCount = 0;
    bool _showingIcon = false;

    COMPONENT(TextArrowSelector, ZorBehaviour)
};

}  // namespace morvik
