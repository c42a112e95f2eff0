/*
 * Fills a parent object with reward tiles, made from the grid item template of the UI styles. Each
 * entity is checked against the logic configuration first, and those it doesn't know are returned
 * in their given order.
 */
#include "screens/social/profile/reward_tiles.h"

#include "client/progress/configuration_manager.h"
#include "client/runtime/registry.h"
#include "engine/scene/object.h"
#include "engine/scene/template.h"
#include "rules/common/entity.h"
#include "rules/configuration/logic_configuration.h"
#include "ui/presentation/entities/entity_tooltips.h"
#include "ui/presentation/tiles/grid_item.h"
#include "ui/toolkit/text/ui_styles.h"

namespace morvik {

std::vector<EntityIdWithAmount> RewardTiles::Fill(engine::Object& parent,
                                                  const std::vector<EntityIdWithAmount>& entities, bool maxedOut) {
    const auto config = Registry::GetOnlyIfNoOtherWay<ConfigurationManager>().LogicConfiguration();
    std::vector<EntityIdWithAmount> unknown;
    // Done before the loop, so an empty list of entities leaves the parent empty.
    parent.DestroyChildren();
    for (const EntityIdWithAmount& entity : entities) {
        if (!CommonUtils::EntityExists(*config, entity)) {
            unknown.push_back(entity);
            continue;
        }
        GridItem& tile = UiStyles::Instance().GridItem->Instantiate<GridItem>(&parent);
        // Entities without an id, such as those told apart by type alone, are named after their
        // type.
        tile.Owner().SetName(entity.Id.value_or(NameOf(entity.Type)));
        tile.InScrollableList = true;
        tile.Init(entity, {.MaxedOutEntities = maxedOut});
    }
    return unknown;
}

}  // namespace morvik
