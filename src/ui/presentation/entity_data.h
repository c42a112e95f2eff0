#pragma once

#include <memory>
#include <optional>

#include "rules/common/text_key.h"

namespace morvik {

class ConfigurationManager;
class EntityIdWithAmount;
namespace engine {
class Sprite;
}

namespace CommonUtils {

// How an entry of a reward or a price is shown.
struct EntityData {
    std::shared_ptr<engine::Sprite> Image;  // may be none
    TextKey NameKey;
    std::optional<TextKey> DescriptionKey;
};

EntityData GetEntityData(const EntityIdWithAmount& entity, ConfigurationManager& configurationManager);

}  // namespace CommonUtils
}  // namespace morvik
