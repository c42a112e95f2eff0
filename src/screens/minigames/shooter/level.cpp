/*
 * Builds the track of one try from a LevelData and dresses its sides. Init lays ground for the
 * whole length, then walks the items in order, and an item's index, its slot, decides how far
 * ahead it stands. Groups of enemies go through PlaceInFormation, which turns an index and a count
 * into a spot, and they and the boss pass through PlaceEnemy, which enters them in the shared list
 * that Init returns. Roadside takes the same stretch as the ground and strews props along it from
 * a repeatable random sequence.
 */
#include "screens/minigames/shooter/level.h"

#include <numbers>
#include <random>

#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "engine/solid/solid.h"
#include "screens/minigames/shooter/helper.h"
#include "screens/minigames/shooter/obstacles.h"
#include "screens/minigames/shooter/player_controller.h"

namespace morvik::MathShooter {

COMPONENT_FIELDS(Level) = {FIELD(_offsetToFirstObstacle),
                           FIELD(_ground),
                           FIELD(_gateGroup),
                           FIELD(_saw),
                           FIELD(_enemyUnit),
                           FIELD(_boss),
                           FIELD(_barbedWire),
                           FIELD(_sandBags)};
COMPONENT_FIELDS(Roadside) = {FIELD(_props), FIELD(_spacing), FIELD(_distance)};

namespace {

Vector3 PlaceInFormation(Formation formation, int32_t index, int32_t count, Vector3 center) {
    using namespace Helper;
    // Used twice, this flips z there and back: the centre ends where it was, but offsets from it
    // are reversed. With a centre at z 40, VFormation works around -40, and a figure it puts at
    // -38 lands at 38, 2 nearer instead of 2 further.
    constexpr Vector3 FrontToBack{1, 1, -1};
    switch (formation) {
        case Formation::Rows: return StraightRowsFormation(index, count, center, 6);
        case Formation::ScatteredRows: return ScatteredRowsFormation(index, count, center);
        case Formation::LTRLines: return LinesFormation(index, count, center, 1);
        case Formation::RTLLines: return LinesFormation(index, count, center, -1);
        case Formation::LTRPairLines: return PairLinesFormation(index, count, center, 1);
        case Formation::RTLPairLines: return PairLinesFormation(index, count, center, -1);
        case Formation::LTRGroups: return GroupsFormation(index, count, center, 1);
        case Formation::RTLGroups: return GroupsFormation(index, count, center, -1);
        case Formation::V: return VFormation(index, count, center);
        case Formation::InverseV: return VFormation(index, count, center * FrontToBack) * FrontToBack;
        case Formation::PairLineAndRow: return PairLineAndRowFormation(index, count, center);
        case Formation::LTRRows: return RowsFormation(index, count, center, 1);
        case Formation::RTLRows: return RowsFormation(index, count, center, -1);
        case Formation::Lines: return StraightLinesFormation(index, count, center);
        case Formation::VGroups: return VGroupsFormation(index, count, center);
        case Formation::Special: return SpecialFormation(index, count, center);
        // Formation::Group lands here, as does a value without a case. The angle is three quarters
        // of a turn, half a turn from the one that PlayerController gives its own cluster.
        default: return GroupFormation(index, count, center, 1.5f * std::numbers::pi_v<float>);
    }
}

}  // namespace

Enemies Level::Init(PlayerController& playerController, int32_t distanceBetweenObstacles, const LevelData& levelData) {
    _playerController = playerController;
    _slotDistance = static_cast<float>(distanceBetweenObstacles);
    // A new list for each call, so enemies of an earlier level don't linger in it. It has to
    // exist, and the squad and slot distance have to be set, before the first PlaceItem.
    _enemies = std::make_shared<Enemies::element_type>();
    LayGround(_slotDistance * levelData.Items.size(), levelData);
    for (int32_t slot = 0; slot < std::ssize(levelData.Items); slot++) PlaceItem(levelData.Items[slot], slot);
    return _enemies;
}

// Twice as long as its items, so that no end of it is seen.
void Level::LayGround(float itemsLength, const LevelData& levelData) {
    constexpr float BehindStart = 15;
    // The ground is 10 long at scale 1, so 0.2 times the length of the items makes it twice that
    // length. Ten slots of 20 give 200, a scale of 40 and 400 units of ground; centred at 185, it
    // reaches from -15 to 385, the same stretch that Fill gets below.
    const float tiles = 0.2f * itemsLength;
    _ground->Transform().SetLocalScale({1, 1, tiles});
    _ground->Transform().SetLocalPosition({0, 0, itemsLength - BehindStart});
    // The tiling depends on this level's length, so it is set on a copy and the material it came
    // from keeps its own.
    _ground->Material = _ground->Material->Copy();
    _ground->Material->SetVector("_Tiling", {1, tiles, 0, 0});
    if (levelData.Scenery)
        levelData.Scenery->Instantiate<Roadside>(&Owner()).Fill(-BehindStart, 2 * itemsLength - BehindStart);
}

void Level::PlaceItem(const LevelData::LevelItem& item, int32_t slot) {
    const auto ahead = [&](float slots) {
        // Slots count from 0 and the argument adds slots on top. With a slot distance of 20 and an
        // offset of 10, a gate in slot 0 stands at 1 * 20 + 10 = 30, and enemies of the same slot
        // have their centre at 70 before their own Position is added.
        return Vector3{0, 0, (slot + slots) * _slotDistance + _offsetToFirstObstacle};
    };
    switch (item.Type) {
        case ItemType::GateGroup:
            Place(*_gateGroup, ahead(1)).Get<GateGroup>()->Init(item.GateGroup, *_playerController);
            break;
        case ItemType::Saw: Place(*_saw, ahead(1)).Get<Saw>()->Init(item.Saw); break;
        case ItemType::BarbedWire: Place(*_barbedWire, ahead(1.5f)); break;
        case ItemType::SandBags: Place(*_sandBags, ahead(1.5f)); break;
        case ItemType::EnemyUnits: PlaceEnemies(item.EnemyUnits, ahead(3)); break;
        case ItemType::Boss:
            PlaceEnemy(*_boss, ahead(3.25f)).Init(*_playerController, 6 * _slotDistance, item.Boss.Health);
            break;
        case ItemType::None: break;
    }
}

void Level::PlaceEnemies(const LevelData::EnemyUnits& group, Vector3 slot) {
    constexpr float SecondsToMeet = 4;
    const Vector3 center = slot + Vector3{group.Position.x, 0, group.Position.y};
    for (int32_t index = 0; index < group.Amount; index++) {
        EnemyUnit& enemy = PlaceEnemy(*_enemyUnit, PlaceInFormation(group.Formation, index, group.Amount, center));
        // The second argument is the way both sides cover together in 4 seconds when they run at
        // each other: speeds of 3 and 5 give 32. It needs the Speed of the placed copy, so it is
        // worked out after PlaceEnemy.
        enemy.Init(*_playerController, (enemy.Speed + _playerController->Speed) * SecondsToMeet);
    }
}

EnemyUnit& Level::PlaceEnemy(const engine::Template& kind, Vector3 position) {
    EnemyUnit& enemy = *Place(kind, position).Get<EnemyUnit>();
    // Half a turn about the vertical axis, so that it is turned against the direction of the run.
    enemy.Transform().SetLocalRotation({0, 180, 0});
    _enemies->push_back(enemy);
    return enemy;
}

engine::Object& Level::Place(const engine::Template& kind, Vector3 position) {
    engine::Object& copy = kind.Instantiate(&Owner());
    copy.Transform().SetLocalPosition(position);
    return copy;
}

void Roadside::Fill(float from, float to) {
    // Without props the modulo below would divide by zero, and without a positive spacing the loop
    // would never reach its end.
    if (_props.empty() || _spacing <= 0) return;
    std::mt19937 chance(static_cast<uint32_t>(to));  // every try sees the same
    // Steps of a thousandth from 0 to 0.999, so `most` itself is not reached: a draw of 500
    // between 6 and 12 gives 9.
    const auto between = [&](float least, float most) { return Lerp(least, most, (chance() % 1000) / 1000.0f); };
    for (float ahead = from; ahead < to; ahead += _spacing) {
        for (const float side : {-1.0f, 1.0f}) {
            // Each prop uses four draws in a fixed order: which one, how far out, how far ahead,
            // how large. A draw added or moved changes all props after it. The shift ahead stays
            // below half a spacing, so neighbours on one side keep more than the other half
            // between them.
            engine::Transform& prop = _props[chance() % _props.size()]->Instantiate(&Owner()).Transform();
            prop.SetLocalPosition({side * between(_distance.x, _distance.y), 0, ahead + between(0, _spacing / 2)});
            prop.SetLocalScale(between(0.8f, 1.2f));
        }
    }
}

}  // namespace morvik::MathShooter
