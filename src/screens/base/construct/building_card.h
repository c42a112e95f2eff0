/*
 * Declares the data of an offer and the card that shows it. The screens make BuildingViewConfig
 * values and hand them to a pooled list, which fills cards through SetConfiguration. The card asks
 * the offer for its verdict and sends clicks back through OnClick.
 */
#pragma once

#include "rules/state/operation_result.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/toolkit/lists/pooled_scroll.h"

namespace morvik {

namespace engine {
class Image;
}
class BuildingConfiguration;
class GenericButton;
class LogicConfiguration;
class StyledText;

// One offer of the construct or the convert screen.
struct BuildingViewConfig {
    std::shared_ptr<const LogicConfiguration> Rules;  // keeps the next alive
    const morvik::BuildingConfiguration* BuildingConfiguration = nullptr;
    int32_t StrongholdLevel = 0;
    SpriteRef Picture;
    // Called again whenever the card is filled, so a refreshed card shows a verdict that has
    // changed since the list was made.
    std::function<OperationResult()> CanCreateBuilding;
    int32_t BuildingLevel = 0;  // 0 for a new one
    bool ConvertBuilding = false;
    // Like Disabled, this locks the card even if the verdict is Ok.
    bool ComingSoon = false;
    bool Disabled = false;
    std::function<void()> OnClick;
};

class ConstructBuildingButton : public engine::Component, public IScrollListItem<BuildingViewConfig> {
public:
    // The same for each offer, so a longer description does not make the card taller.
    int32_t Height(const BuildingViewConfig&) override { return 340; }
    int32_t Spacing() const override { return 35; }
    void SetConfiguration(const BuildingViewConfig& offer) override;
    engine::Transform& ButtonRect() const;
    void SetHighlighted() { _highlightPreviewImage = true; }  // until it shows another offer
    void OnFrame() override;

private:
    void UpdateView(const BuildingViewConfig& offer);
    void ShowPrice(const BuildingViewConfig& offer);
    void SetAvailable(bool available);

    engine::Handle<GenericButton> _button;
    engine::Handle<engine::Image> _previewImage;
    engine::Handle<StyledText> _buildingName, _currentLevel, _description, _levelRequirement, _buildTime;
    engine::Handle<engine::Object> _dimmer;
    bool _highlightPreviewImage = false;

    COMPONENT(ConstructBuildingButton, engine::Component)
};

}  // namespace morvik
