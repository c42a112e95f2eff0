#include "rules/configuration/part_configurations.h"

namespace morvik {

MODEL_MEMBERS(BattleConfiguration) = {};
MODEL_MEMBERS(ShopConfiguration) = {};
MODEL_MEMBERS(MapConfiguration) = {};
MODEL_MEMBERS(QuestsConfiguration) = {};

}  // namespace morvik
