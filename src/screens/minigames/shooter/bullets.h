#pragma once

#include <memory>
#include <vector>

#include "engine/scene/object.h"
#include "engine/solid/solid.h"
#include "screens/minigames/shooter/listener.h"

namespace morvik::engine {
class Template;
}

namespace morvik::MathShooter {

// Flies along its facing until it meets an enemy or its time is over.
class BulletController : public engine::Component, public engine::ContactHandler {
public:
    void Init(int32_t damage);
    void Disable() { Owner().SetActive(false); }

    void OnFrame() override;
    void OnContactEnter(engine::Collider& other) override;

private:
    int32_t _speed = 20;
    float _lifetime = 1;
    int32_t _damage = 0;
    float _lifetimeLeft = 0;

    COMPONENT(BulletController, engine::Component)
};

// All bullets are made with the scene and used in a ring, also one that still flies.
class BulletManager : public Listener {
public:
    static inline Event<Vector3, Vector3, int32_t> Shoot;  // from, at, with that damage

protected:
    void OnCreated() override;
    void OnEnabled() override;

private:
    void OnShoot(Vector3 from, Vector3 to, int32_t damage);

    int32_t _bulletCacheSize = 64;
    std::shared_ptr<engine::Template> _bulletTemplate;  // inactive
    std::vector<engine::Handle<BulletController>> _bullets;
    size_t _bulletIndex = 0;

    COMPONENT(BulletManager, Listener)
};

}  // namespace morvik::MathShooter
