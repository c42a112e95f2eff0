#pragma once

#include <functional>
#include <map>

#include "engine/drawing/image.h"
#include "engine/motion/curve.h"
#include "rules/battle/board/records/weapon_attack_info.h"

namespace morvik {

// One shot on its way up a column; pooled, and moved by the battle's view. What it looks like depends on the weapon.
class WeaponProjectile : public engine::Component {
public:
    // The shot of some weapons: a pale picture that takes on the tile's colour.
    struct Shot {
        std::shared_ptr<engine::Sprite> Sprite;
        std::vector<std::string> Weapons;
        float Spin = 0;  // degrees a second
        FIELD_STRUCT(Shot)
    };

    WeaponAttackInfo AttackInfo;
    float DistanceToFog = 0;
    uint32_t UniqueSessionId = 0;  // of this use

    // Leaves it hidden; it fades in when it is shown. The sprite serves weapons without a shot of their own.
    void Init(std::shared_ptr<engine::Sprite> sprite, Color color, const WeaponAttackInfo& attackInfo);
    // Shows it where it lies, growing and trembling until it flies off.
    void Charge(float seconds);
    bool Charging() const { return _charged < 1; }
    float Alpha() const { return _image->Color().a; }
    void SetAlpha(float alpha);
    void InvalidateSessionId() { UniqueSessionId ^= 0x80000000u; }  // its trail lets go
    const Shot* ShotOf(const std::string& weaponId) const;

    void OnFrame() override;

private:
    void ShowAlpha(float alpha);
    void ShowCharge(float charged);

    engine::Handle<engine::Image> _image, _glow;
    std::vector<Shot> _shots;
    float _glowAlpha = 0.8f;
    float _fadeInPhase = 0;
    float _spin = 0;
    float _chargingSeconds = 0, _charged = 1;  // the share of them that is over

    COMPONENT(WeaponProjectile, engine::Component)
};

// The streak behind a shot; pooled. It follows the shot, stays a moment where that ended, and fades.
class WeaponTrail : public engine::Graphic {
public:
    struct NewTrailData {
        int32_t Column = -1;
        int32_t TopRow = -1;
        int32_t BottomRow = INT32_MAX;
        ElementType Element = ElementType::None;
        engine::Handle<WeaponProjectile> Projectile = {};
        Vector3 StartPosition = {};
    };

    void Init(const NewTrailData& data, morvik::Color color, std::function<void(WeaponTrail&)> onReturnToPool);

    std::shared_ptr<engine::Texture> DrawingTexture() const override { return _sprite ? _sprite->Texture() : nullptr; }
    void OnLateFrame() override;

protected:
    void FillMesh(engine::Mesh& mesh) override;

private:
    void Follow();

    std::shared_ptr<engine::Sprite> _sprite;
    float _extraWidth = 0;
    float _maximumLength = 500;
    float _extraLengthPerWeapon = 100;  // these "per weapon" count the rows beyond the first
    float _fadeOutLength = 50;
    float _bottomPivot = 0;
    float _topOffset = 50;
    float _stayDuration = 1;
    float _fadeOutTriggerDistance = 200;
    float _fadeOutDurationMinimum = 0.3f;  // of a trail of full length
    float _fadeOutDurationMaximum = 0.6f;
    float _fadeOutDurationPerWeapon = 0;
    float _fadeOutGrowth = 30;
    engine::Curve _fadeOutGrowthCurve = engine::Curve::Linear(0, 0, 1, 1);
    float _fadeOutTopMove = 50;
    float _opacity = 1;

    engine::Handle<WeaponProjectile> _projectile;
    uint32_t _weaponSessionId = 0;
    float _extraRows = 0;
    float _phase = 0;  // above 1 it stays, below it fades
    float _fadeOutDuration = 0;
    float _halfWidth = 0, _top = 0, _bottom = 0;
    std::function<void(WeaponTrail&)> _onReturnToPool;

    COMPONENT(WeaponTrail, engine::Graphic)
};

}  // namespace morvik
