/*
 * Declares a label that keeps its settings in plain fields and makes its text object on demand.
 * The getters read the fields alone, while OnCreated() calls Text(), so that the settings are
 * shown even if no setter is ever called.
 */
#pragma once

#include <cstdint>
#include <string>

#include "engine/scene/component.h"
#include "rules/common/text_key.h"
#include "ui/toolkit/widgets/icons/icon_type.h"

namespace morvik {

class FreetypeText;

// An icon with a text at its right.
//
//     : IconLabel iconType=Time key=building.ready customWidth=300
class IconLabel : public engine::Component {
public:
    morvik::IconType IconType() const { return _iconType; }
    void SetIconType(morvik::IconType icon);
    morvik::TextKey TextKey() const { return _textKey; }  // its id alone
    void SetTextKey(const morvik::TextKey& key);
    // Leaves _textKey as it is, so TextKey() still gives the key that was set before the time.
    void SetFriendlyTime(int64_t time, int32_t maxUnits = 2);
    Color TextColor() const { return _customTextColor; }
    void SetTextColor(Color color);
    void SetOutlineSize(int32_t size);

    // 0 is the template's.
    int32_t Width() const { return _customWidth; }
    int32_t Height() const { return _customHeight; }
    void SetWidth(int32_t width);
    void SetHeight(int32_t height);

protected:
    void OnCreated() override { Text(); }

private:
    // Builds the contents at the first call and gives the same text afterwards.
    FreetypeText& Text();
    void Resize();

    morvik::IconType _iconType = morvik::IconType::MissingGraphics;
    std::string _textKey;
    int32_t _customWidth = 0;
    int32_t _customHeight = 0;
    Color _customTextColor = Color::White;
    int32_t _customOutlineSize = 0;
    // Empty until Text() has built the contents, which is how it knows whether it has to.
    engine::Handle<FreetypeText> _text;

    COMPONENT(IconLabel, engine::Component)
};

}  // namespace morvik
