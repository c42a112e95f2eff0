#include "app/boot.h"

#include <algorithm>

#include "app/app.h"
#include "app/conductor.h"
#include "app/configuration.h"
#include "app/status_board.h"
#include "client/progress/game_progress_manager.h"
#include "client/session/server_connector.h"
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

void RegisterAppTypes() {
    engine::ComponentType::Register<Boot>();
    engine::ComponentType::Register<Configuration>();
    engine::ComponentType::Register<ServerConnector>();
    engine::ComponentType::Register<GameProgressManager>();
    engine::ComponentType::Register<Conductor>();
    engine::ComponentType::Register<NumberImage>();
    engine::ComponentType::Register<StatusBoard>();
}

}  // namespace morvik
