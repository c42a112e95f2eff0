#pragma once

#include <optional>
#include <string>
#include <vector>

#include "client/runtime/zor_behaviour.h"
#include "engine/scene/object.h"

namespace morvik {

namespace engine {
class Image;
}
class GameProgressManager;

// Objects of the base that are there only during some events.
struct SeasonalEventObjects {
    std::vector<std::string> EventIds;
    std::vector<engine::Handle<engine::Object>> SeasonalObjects;

    FIELD_STRUCT(SeasonalEventObjects)
};

// Dresses the island for the seasonal event, whenever it comes into view. It is seen from above, so its sky is the one
// that the sea mirrors.
class SeasonalDecoration : public ZorBehaviour {
protected:
    void OnEnabled() override { CheckMinorEvent(); }

private:
    void CheckMinorEvent();

    engine::Handle<engine::Image> _skyImage;
    engine::Handle<engine::Object> _extraObjects, _extraObjectsTop;  // under and over the buildings
    std::vector<SeasonalEventObjects> _seasonalEventObjects;
    engine::Handle<GameProgressManager> _gameProgressManager;
    std::optional<std::string> _dressedFor;  // empty for no event

    COMPONENT(SeasonalDecoration, ZorBehaviour)
};

}  // namespace morvik
