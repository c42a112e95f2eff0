#pragma once

#include <memory>
#include <vector>

#include "core/support/event.h"
#include "engine/layout/layout.h"
#include "engine/scene/object.h"
#include "ui/stack/stack_types.h"
#include "ui/toolkit/widgets/buttons/button_info.h"

namespace morvik {

class ConfigurationManager;
class GenericButton;
class ItemConfiguration;
class StyledText;

// One paragraph of a tooltip.
struct InfoBoxText {
    morvik::TextKey TextKey;
    engine::Alignment Alignment = engine::Alignment::MiddleCenter;
};

// The game's one tooltip: it stands beside what was touched until the next touch outside it, or until that is no longer
// shown. Every request for another is ignored meanwhile. Screens reach it through the ActivityManager.
class InformationBox : public engine::Component {
public:
    static constexpr float DefaultWidth = 460, LongWidth = 620, WidestWidth = 860;
    static constexpr float ButtonsPadding = 70, MinimumButtonsWidth = 380;
    static Event<> OnInfoBoxDismissed;

    // The second and third pair are shown when both their texts are given.
    void Show(const TextKey& title, const TextKey& message, int32_t rarity, engine::Transform& target,
              engine::Alignment descriptionAlignment, VerticalPosition verticalPosition,
              std::shared_ptr<const IGameTimer> messageTimer = {}, const TextKey& titleSecondary = {},
              const TextKey& messageSecondary = {}, const TextKey& titleThird = {}, const TextKey& messageThird = {});
    // A press does not close it.
    void Show(const TextKey& title, const TextKey& message, engine::Transform& target,
              VerticalPosition verticalPosition, bool goldenBorder, const std::vector<ButtonInfo>& buttons);
    void Show(const TextKey& title, const TextKey& message, engine::Transform& target,
              VerticalPosition verticalPosition, bool wideMode, bool customContentsOnTop,
              const std::vector<engine::Object*>& customContents);
    void ShowCustomTexts(const TextKey& title, engine::Transform& target, int32_t rarity,
                         const std::vector<InfoBoxText>& texts);
    void ShowItemExtraInfo(ConfigurationManager& configurationManager, const ItemConfiguration& itemConfig,
                           engine::Transform& target, const std::vector<InfoBoxText>& texts, int32_t rarity);
    void Dismiss();

    bool IsShown() const { return Owner().Active(); }
    void OnFrame() override;

private:
    void Begin(const TextKey& title, const TextKey& message, float width, int32_t rarity = 0);
    void Open(engine::Transform& target, VerticalPosition verticalPosition, bool withButtons);
    void EqualizeButtons();
    void FitHeight();
    void PlaceBeside(const engine::Transform& target, VerticalPosition verticalPosition);
    bool PlaceIsShown() const;
    bool CoversDialogButtons(const engine::Transform& target, float lowerEdge) const;

    engine::Handle<StyledText> _title;
    engine::Handle<StyledText> _itemType;                           // its parent is the row
    std::vector<engine::Handle<engine::Object>> _itemTypeElements;  // red, green, blue, yellow, purple
    engine::Handle<StyledText> _message;
    engine::Handle<StyledText> _titleSecondary;
    engine::Handle<StyledText> _messageSecondary;
    engine::Handle<StyledText> _titleThird;
    engine::Handle<StyledText> _messageThird;
    engine::Handle<StyledText> _timer;
    engine::Handle<engine::Object> _frameTransform;
    std::vector<engine::Handle<GenericButton>> _buttons;
    int32_t _paddingX = 0;
    int32_t _paddingY = 0;
    engine::Handle<engine::Object> _stars;  // its parent is the row
    engine::Handle<engine::Object> _topCustomContentParent;
    engine::Handle<engine::Object> _customContentParent;
    engine::Handle<engine::Object> _customTextsParent;
    engine::Handle<engine::Object> _border;
    std::vector<engine::Handle<engine::Object>> _places;  // the target, and all that it lies in
    float _hideCooldown = 0;

    COMPONENT(InformationBox, engine::Component)
};

}  // namespace morvik
