#pragma once

#include <memory>
#include <vector>

#include "engine/scene/component.h"
#include "screens/minigames/shooter/enemy_unit.h"
#include "screens/minigames/shooter/level_data.h"

namespace morvik::engine {
class SolidImage;
}

namespace morvik::MathShooter {

// The track of one try. All that it makes is its child.
class Level : public engine::Component {
public:
    // Answers every enemy and the boss, in the order of placing.
    Enemies Init(PlayerController& playerController, int32_t distanceBetweenObstacles, const LevelData& levelData);

private:
    void LayGround(float itemsLength, const LevelData& levelData);
    void PlaceItem(const LevelData::LevelItem& item, int32_t slot);
    void PlaceEnemies(const LevelData::EnemyUnits& group, Vector3 slot);
    EnemyUnit& PlaceEnemy(const engine::Template& kind, Vector3 position);
    engine::Object& Place(const engine::Template& kind, Vector3 position);

    float _offsetToFirstObstacle = 0;
    engine::Handle<engine::SolidImage> _ground;  // 10 units long
    std::shared_ptr<engine::Template> _gateGroup, _saw, _enemyUnit, _boss, _barbedWire, _sandBags;

    engine::Handle<PlayerController> _playerController;
    float _slotDistance = 0;
    Enemies _enemies;

    COMPONENT(Level, engine::Component)
};

// What grows and lies on both sides of the track.
class Roadside : public engine::Component {
public:
    void Fill(float from, float to);

private:
    std::vector<std::shared_ptr<engine::Template>> _props;
    float _spacing = 4;
    Vector2 _distance{6, 12};  // from the middle of the track: least and most

    COMPONENT(Roadside, engine::Component)
};

}  // namespace morvik::MathShooter
