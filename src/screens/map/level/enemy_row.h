#pragma once

namespace morvik {

class ConfigurationManager;
class LevelConfiguration;
namespace engine {
class Object;
class Template;
}  // namespace engine

// Fills a row with one portrait for each kind of enemy that the level holds, the bosses last, and scales it to the
// width as a whole.
void ShowEnemyRow(engine::Object& row, float width, const engine::Template& portraitTemplate,
                  const LevelConfiguration& level, ConfigurationManager& configurations);

}  // namespace morvik
