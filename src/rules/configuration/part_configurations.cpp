/*
 * Lists no members for ShopConfiguration, as the class declares none.
 */
#include "rules/configuration/part_configurations.h"

namespace morvik {

MODEL_MEMBERS(ShopConfiguration) = {};

}  // namespace morvik
