/*
 * Shows a weapon in flight and the trail it draws. Init leaves the projectile hidden, Charge shows
 * it, and OnFrame lets it grow, spin and fade in. The trail stays where it started and in each
 * late frame stretches to the projectile's present place, until that nears the fog or is used for
 * another shot; then it fades and hands itself back. The session id tells the trail which shot it
 * belongs to.
 */
#include "screens/battle_views/weapons/weapon_effects.h"

#include "core/support/clock.h"
#include "engine/scene/field_types.h"
#include "rules/model/weapons/weapon_instance.h"
#include "ui/toolkit/animation/ui_math.h"

namespace morvik {

FIELD_STRUCT_FIELDS(WeaponProjectile::Shot) = {FIELD(Sprite), FIELD(Weapons), FIELD(Spin)};
COMPONENT_FIELDS(WeaponProjectile) = {FIELD(_image), FIELD(_glow), FIELD(_shots), FIELD(_glowAlpha)};

// Gives the first entry that lists the weapon, or null. The pointer leads into _shots and holds
// only as long as that list is unchanged.
const WeaponProjectile::Shot* WeaponProjectile::ShotOf(const std::string& weaponId) const {
    const auto shot =
        std::ranges::find_if(_shots, [&](const Shot& each) { return std::ranges::count(each.Weapons, weaponId) > 0; });
    return shot == _shots.end() ? nullptr : &*shot;
}

void WeaponProjectile::Init(std::shared_ptr<engine::Sprite> sprite, Color color, const WeaponAttackInfo& attackInfo) {
    static uint32_t sessions = 0;
    AttackInfo = attackInfo;
    // Counted across all projectiles, so each Init gets a new number and an old trail notices the
    // reuse.
    UniqueSessionId = sessions++;
    // Far away, so that a trail does not begin to fade before a real distance is set.
    DistanceToFog = 10000;

    const Shot* shot = attackInfo.Weapon ? ShotOf(attackInfo.Weapon->Id()) : nullptr;
    _image->SetSprite(shot ? shot->Sprite : std::move(sprite));
    // A shot with its own sprite is tinted, lightened by 40% towards white; the sprite passed in
    // keeps its own colors.
    _image->SetColor(shot ? Lerp(color, Color::White, 0.4f) : Color::White);
    _image->Transform().SetLocalRotation(0);
    _spin = shot ? shot->Spin : 0;
    _glow->SetColor(color);
    _fadeInPhase = 0;
    // Sets place and scale back to those of flight, in case an earlier charge was cut short.
    ShowCharge(1);
    ShowAlpha(0);
    Owner().SetActive(false);
}

void WeaponProjectile::Charge(float seconds) {
    _chargingSeconds = seconds;
    ShowCharge(0);
    Owner().SetActive(true);
}

void WeaponProjectile::ShowCharge(float charged) {
    // Halfway through, the scale is 0.875 and the shake up to 4.5 each way. At 1 the shaking stops
    // and the scale drops from 1.3 to 1.
    constexpr float Small = 0.45f, Large = 1.3f, Tremble = 9;
    _charged = charged;
    const bool flies = charged >= 1;
    const auto shake = [&] { return flies ? 0 : UiMath::RandomRange(-Tremble, Tremble) * charged; };
    const float x = shake(), y = shake();
    _image->Transform().SetAnchoredPosition({x, y});
    for (const auto& part : {_image, _glow}) part->Transform().SetLocalScale(flies ? 1 : Lerp(Small, Large, charged));
}

void WeaponProjectile::OnFrame() {
    const float seconds = Clock::Current().UnscaledDeltaTime();
    _image->Transform().SetLocalRotation(_image->Transform().LocalRotation().z + _spin * seconds);
    // Each frame adds its share of the charging time: 0.1 s out of 0.5 adds 0.2.
    if (Charging()) ShowCharge(std::min(_charged + seconds / _chargingSeconds, 1.0f));
    if (_fadeInPhase < 1) ShowAlpha(_fadeInPhase = std::min(_fadeInPhase + seconds / 0.15f, 1.0f));
}

void WeaponProjectile::SetAlpha(float alpha) {
    // Ends the fade-in, or the next frame would overwrite the alpha given here.
    _fadeInPhase = 1;
    ShowAlpha(alpha);
}

void WeaponProjectile::ShowAlpha(float alpha) {
    _image->SetAlpha(alpha);
    _glow->SetAlpha(_glowAlpha * alpha);
}

// ---- the trail ----

COMPONENT_FIELDS(WeaponTrail) = {
    FIELD(_sprite),
    FIELD(_extraWidth),
    FIELD(_maximumLength),
    FIELD(_extraLengthPerWeapon),
    FIELD(_fadeOutLength),
    FIELD(_bottomPivot),
    FIELD(_topOffset),
    FIELD(_stayDuration),
    FIELD(_fadeOutTriggerDistance),
    FIELD(_fadeOutDurationMinimum),
    FIELD(_fadeOutDurationMaximum),
    FIELD(_fadeOutDurationPerWeapon),
    FIELD(_fadeOutGrowth),
    FIELD(_fadeOutGrowthCurve),
    FIELD(_fadeOutTopMove),
    FIELD(_opacity),
};

void WeaponTrail::Init(const NewTrailData& data, morvik::Color color,
                       std::function<void(WeaponTrail&)> onReturnToPool) {
    _projectile = data.Projectile;
    _weaponSessionId = _projectile->UniqueSessionId;
    _extraRows = static_cast<float>(data.TopRow - data.BottomRow);
    // Above 1 the phase counts the time to stay, below it the fade.
    _phase = _stayDuration + 1;
    _onReturnToPool = std::move(onReturnToPool);
    // Follow never lowers the alpha of a visible trail, so what is left of an earlier use must be
    // cleared before it is called.
    SetColor(color.WithAlpha(0));
    // Also has to precede Follow, which measures from this position.
    Transform().SetPosition(data.StartPosition);
    Follow();
}

void WeaponTrail::Follow() {
    const Vector3 corner = Transform().ToLocal(_projectile->Transform().WorldCorners()[2]);
    const float longest = _maximumLength + _extraLengthPerWeapon * _extraRows;
    _halfWidth = corner.x + _extraWidth;
    _top = corner.y + _topOffset;
    // The lower end rests at the start until the trail has its full length and is then pulled
    // along. With a longest of 300, a top at 200 gives 0 and a top at 500 gives 200.
    _bottom = std::max(_top - longest, 0.0f);
    // A trail at full length fades in the minimum time, a shorter one more slowly; each extra row
    // adds to both.
    _fadeOutDuration =
        _fadeOutDurationPerWeapon * _extraRows +
        Lerp(_fadeOutDurationMaximum, _fadeOutDurationMinimum, std::clamp((_top - _bottom) / longest, 0.0f, 1.0f));
    SetAlpha(_projectile->IsActive() && !_projectile->Charging() ? std::max(Color().a, _projectile->Alpha()) : 0);
}

void WeaponTrail::OnLateFrame() {
    // No callback means that the trail is not in use.
    if (!_onReturnToPool) return;
    MarkMeshDirty();
    // The projectile already flies for another shot; the trail keeps its last shape and fades.
    if (_projectile && _projectile->UniqueSessionId != _weaponSessionId) _projectile = nullptr;
    if (_projectile) Follow();
    if (_projectile && _projectile->DistanceToFog >= _fadeOutTriggerDistance) return;

    // Runs at one per second down to 1, then from 1 to 0 within the fade-out time. A stay of 0.2
    // starts at 1.2 and so holds for 0.2 s.
    _phase -= Clock::Current().DeltaTime() / (_phase > 1 ? 1 : _fadeOutDuration);
    if (_phase > 0) return SetAlpha(std::min(_phase, 1.0f));
    // Cleared before the call, so that it runs once and an Init made from within it is not undone.
    std::exchange(_onReturnToPool, nullptr)(*this);
}

// While it fades its lower end catches up, and it grows wider.
void WeaponTrail::FillMesh(engine::Mesh& mesh) {
    const float faded = 1 - std::clamp(_phase, 0.0f, 1.0f);
    // Capped at the top, so the quad cannot turn over.
    const float bottom = std::min(Lerp(_bottom, _top - _fadeOutLength, faded), _top);
    const float half = _halfWidth + _fadeOutGrowthCurve.Evaluate(faded) * _fadeOutGrowth;
    mesh.AddQuad(
        Rect::FromMinMax({-half, bottom - _bottomPivot * (_top - bottom)}, {half, _top + faded * _fadeOutTopMove}),
        _sprite ? _sprite->UvRect() : Rect{0, 0, 1, 1}, Color().WithAlpha(Color().a * _opacity));
}

}  // namespace morvik
