#pragma once

namespace morvik {

class BattleConfiguration;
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

// Lets the figures of the level's last wave stand side by side, bosses in front. They arrive as they are loaded.
void ShowLastWave(engine::Object& street, const LevelConfiguration& level, const BattleConfiguration& battle);

}  // namespace morvik
