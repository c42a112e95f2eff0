/*
 * Draws a fresh instance id for each asset at construction.
 */
#include "engine/assets/asset.h"

#include "engine/scene/instance_id.h"

namespace morvik::engine {

Asset::Asset() : _instanceId(NextInstanceId()) {}
Asset::~Asset() = default;

}  // namespace morvik::engine
