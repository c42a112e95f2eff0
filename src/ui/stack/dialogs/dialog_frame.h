#pragma once

#include <functional>
#include <vector>

#include "engine/scene/object.h"
#include "rules/common/text_key.h"
#include "ui/stack/stack_types.h"

namespace morvik {

namespace engine {
class Image;
}
class CustomButton;
class GenericButton;
class StyledText;

// The look of a dialog: dimmer, panel, title, close button and the row of buttons. It builds itself from
// "DialogFrameTemplate", fills its parent, and lays its children "Contents" and "Buttons" over their places. It takes
// calls before it is first shown.
//
//     : DialogFrame size=Medium style=Bling maxFillContents=true
//
// With `fitted=[Contents/List]` the size is only the largest: the panel is no higher than all its rows,
// in sight or not.
class DialogFrame : public engine::Component {
public:
    static constexpr float DimmerAlphaSmallDialog = 0.7f, DimmerAlphaLargeDialog = 0.8f;
    static constexpr float DimmerAlphaFullScreenDialog = 0.9f, LargeDialogYThreshold = 1300;
    static constexpr const char* ContentsName = "Contents";
    static constexpr const char* ButtonsName = "Buttons";

    std::function<void()> Dismissed;  // the dimmer or the close button was tapped
    bool AnimatingDimmer = false;     // the reveal animation owns the dimmer's opacity

    void SetTitleKey(const TextKey& key);  // an empty one hides the line
    void SetSubtitleKey(const TextKey& key);
    bool Dismissable() const { return _dismissable; }
    void SetDismissable(bool dismissable);
    DialogSize Size() const { return _size; }
    void SetSize(DialogSize size);
    void SetStyle(DialogStyle style);  // adds to the styles set before
    static Vector2 GetFrameSize(DialogSize size);

    engine::Image* Dimmer();
    float DimmerAlpha();
    void SetDimmerAlpha(float alpha);
    float TargetAlpha() const;
    const std::vector<engine::Handle<engine::Image>>& OpaqueImages() const { return _opaqueImages; }

    engine::Object& Contents();
    engine::Object& ButtonContainer();
    void AddButton(GenericButton& button);
    void ResizeAsNeeded();
    void RefreshContents();
    void OnRectResized() override;
    void OnLateFrame() override;

protected:
    void OnEnabled() override;

private:
    void SetupReferences();
    engine::Object& Part(std::string_view path);
    engine::Object& SetUpChild(const char* name, int32_t siblingIndex);
    void PlaceChildren();
    void GivePanelSize(engine::Transform& rect) const;

    DialogSize _size = DialogSize::Default;
    DialogStyle _style = DialogStyle::Default;
    bool _maxFillContents = false;
    std::vector<engine::Handle<engine::Object>> _fitted;
    float _height = 0;  // that fits them; 0: as the size says
    std::vector<engine::Handle<engine::Image>> _opaqueImages;

    TextKey _titleKey;
    TextKey _subtitleKey;
    bool _dismissable = false;
    engine::Handle<engine::Object> _parts;

    COMPONENT(DialogFrame, engine::Component)
};

}  // namespace morvik
