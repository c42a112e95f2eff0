#include "app/boot.h"

#include <algorithm>

#include "engine/scene/field_types.h"

namespace morvik {

COMPONENT_FIELDS(Boot) = {
    FIELD(_progress),
};

void Boot::OnFrame() {
    if (!_loadOperation) {
        _progress->Transform().SetAnchors({0, 0}, {0, 1});
        if (++_frameCounter <= 3) return;  // the first picture stands before the loading begins
        engine::Scenes::SetLoadingBudget(12);
        _loadOperation = engine::Scenes::LoadAsync("Main", engine::Scenes::Mode::Additive);
        return;
    }
    const float shown = _progress->Transform().AnchorMax().x;
    _progress->Transform().SetAnchors({0, 0}, {std::max(_loadOperation->Progress(), shown), 1});
    if (!_loadOperation->IsDone() || _loaded) return;
    _loaded = true;
    engine::Scenes::SetLoadingBudget(2);
}

}  // namespace morvik
