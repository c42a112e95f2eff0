/*
 * Fires bullets from a pool that is filled once, so a shot makes no new object. A Shoot event
 * takes the next bullet of the ring, places and turns it, and switches it on. From then on the
 * bullet moves by itself and goes inactive on a hit or when its time is up.
 */
#include "screens/minigames/shooter/bullets.h"

#include <cmath>
#include <numbers>

#include "core/support/clock.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "screens/minigames/shooter/enemy_unit.h"

namespace morvik::MathShooter {

COMPONENT_FIELDS(BulletController) = {FIELD(_speed), FIELD(_lifetime)};
COMPONENT_FIELDS(BulletManager) = {FIELD(_bulletCacheSize), FIELD(_bulletTemplate)};

void BulletController::Init(int32_t damage) {
    _damage = damage;
    _lifetimeLeft = _lifetime;
    Owner().SetActive(true);
}

void BulletController::OnFrame() {
    const float frameTime = Clock::Current().DeltaTime();
    _lifetimeLeft -= frameTime;
    if (_lifetimeLeft <= 0) return Disable();
    Transform().SetLocalPosition(Transform().LocalPosition() + Transform().VectorToWorld({0, 0, _speed * frameTime}));
}

void BulletController::OnContactEnter(engine::Collider& other) {
    if (other.Owner().Tag() != "Enemy") return;
    other.Get<EnemyUnit>()->Damage(_damage);
    Disable();
}

void BulletManager::OnCreated() {
    for (int32_t i = 0; i < _bulletCacheSize; i++)
        _bullets.push_back(_bulletTemplate->Instantiate<BulletController>(&Owner()));
}

void BulletManager::OnEnabled() {
    Listen(Shoot, [this](Vector3 from, Vector3 to, int32_t damage) { OnShoot(from, to, damage); });
}

void BulletManager::OnShoot(Vector3 from, Vector3 to, int32_t damage) {
    // Without bullets there is nothing to index, and the modulo below would divide by zero.
    if (_bullets.empty()) return;
    BulletController& bullet = *_bullets[_bulletIndex];
    _bulletIndex = (_bulletIndex + 1) % _bullets.size();
    const Vector3 way = to - from;
    // Pitch and yaw in radians, turned into degrees below: a way of {1, 0, 1} gives pitch 0 and
    // yaw 45 degrees.
    const Vector3 facing{-std::atan2(way.y, std::hypot(way.x, way.z)), std::atan2(way.x, way.z), 0};
    bullet.Transform().SetPosition(from);
    bullet.Transform().SetLocalRotation(facing * (180 / std::numbers::pi_v<float>));
    // Comes last because it activates the bullet, which by then has its new place and facing.
    bullet.Init(damage);
}

}  // namespace morvik::MathShooter
