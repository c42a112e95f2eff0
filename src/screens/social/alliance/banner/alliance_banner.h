#pragma once

#include <vector>

#include "core/support/vectors.h"
#include "engine/scene/component.h"
#include "ui/presentation/client_data/client_data_types.h"

namespace morvik {

namespace engine {
class Image;
}
class AllianceSummary;

// An alliance's banner: "templates/alliance/banner", at any size of 5 to 6. It takes calls before it is first shown.
class AllianceBanner : public engine::Component {
public:
    void Initialize(const AllianceSummary& alliance);
    void Initialize(SpriteRef flag, SpriteRef symbol, Color leftColor, Color rightColor);
    void ChangeColor(bool left, Color color);
    void ChangeFlag(SpriteRef flag);
    void ChangeSymbol(SpriteRef symbol);

private:
    void UpdateMirroring();

    engine::Handle<engine::Image> _bannerShape, _bannerShapeMirror, _bannerSymbol;
    std::vector<SpriteRef> _normalFlags, _mirroredFlags;  // each flag whole, and its left half
    SpriteRef _currentFlag;

    COMPONENT(AllianceBanner, engine::Component)
};

}  // namespace morvik
