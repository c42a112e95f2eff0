#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "screens/social/alliance/banner/alliance_client_configuration.h"
#include "ui/toolkit/lists/pooled_scroll.h"

namespace morvik {

namespace engine {
class Image;
}
class AllianceBanner;
class CustomButton;

// A symbol or a flag in its carousel.
class AllianceArtItem : public engine::Component, public IScrollListItem<AllianceArtData> {
public:
    int32_t MinSize() const override { return 100; }
    int32_t MaxSize() const override { return 140; }
    float ScaleDuration() const override { return 0.15f; }
    int32_t Height(const AllianceArtData&) override { return 220; }
    void SetConfiguration(const AllianceArtData& art) override;
    void SetPhase(float phase) override;

private:
    engine::Handle<engine::Image> _image;
    engine::Handle<engine::Object> _scaler, _emptyObject;

    COMPONENT(AllianceArtItem, engine::Component)
};

// A row of symbols or flags between two arrows.
class AllianceArtCarousel : public engine::Component {
public:
    std::function<void(const std::string& id)> OnFocused;

    void Fill(std::vector<AllianceArtData> table);
    void ScrollTo(const std::string& id);  // to the first for an unknown one
    void OnFrame() override;

private:
    void Step(int32_t direction);

    engine::Handle<engine::ScrollView> _scrollRect;
    engine::Handle<CustomButton> _arrowLeft, _arrowRight;
    TemplateRef _itemTemplate;
    std::unique_ptr<PooledScroll<AllianceArtData, AllianceArtItem>> _scroll;

    COMPONENT(AllianceArtCarousel, engine::Component)
};

// A swatch of the colour picker, and the buttons that open it.
class AllianceBannerColor : public engine::Component {
public:
    void Initialize(Color color, bool selected);
    void SetSelected(bool selected) { _selectedFrame->SetActive(selected); }
    void SetOnClick(std::function<void()> action);

private:
    engine::Handle<engine::Image> _color;
    engine::Handle<engine::Object> _selectedFrame;
    engine::Handle<CustomButton> _button;

    COMPONENT(AllianceBannerColor, engine::Component)
};

// The banner editor: "templates/alliance/banner_creator". Whenever it is shown it returns to the banner that it was
// opened with, unless only another screen has covered it.
class AllianceBannerCreator : public engine::Component {
public:
    struct Choice {
        std::string SymbolId, FlagId;  // empty: the first
        int32_t ColorLeftIndex = 33, ColorRightIndex = 15;
    };

    void Initialize(Choice current);
    const Choice& Current() const { return _preview; }

    // "symbol2" comes before "symbol10".
    static bool NameCountLess(std::string_view x, std::string_view y);

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void MakeSwatches();
    void ReturnToOpeningChoice();
    void ChangeColor(bool left, int32_t index);
    void OpenColorPicker(bool left);

    engine::Handle<AllianceArtCarousel> _symbols, _flags;
    engine::Handle<AllianceBanner> _banner;
    engine::Handle<AllianceBannerColor> _colorLeftPreview, _colorRightPreview;
    engine::Handle<CustomButton> _colorPicker;
    engine::Handle<engine::Object> _swatchesParent;
    TemplateRef _swatchTemplate;
    std::vector<engine::Handle<AllianceBannerColor>> _colors;  // by index
    Choice _opening, _preview;
    bool _covered = false;

    COMPONENT(AllianceBannerCreator, engine::Component)
};

}  // namespace morvik
