// Matched tiles become shots that fly up their columns.
#include "core/support/clock.h"
#include "rules/battle/characters/enemy_instance.h"
#include "screens/battle/background/battle_background_controller.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/battle/board/grid_element.h"
#include "screens/battle/choreography/skill_timing.h"
#include "screens/battle/info/battle_info_panel.h"
#include "screens/battle_views/battlers/hero.h"
#include "screens/battle_views/enemies/enemy.h"
#include "screens/battle_views/enemies/titan_enemy.h"
#include "screens/battle_views/weapons/weapon_effects.h"
#include "ui/presentation/effects/effect_pool.h"
#include "ui/presentation/effects/flying_particles.h"
#include "ui/presentation/effects/particles.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/graphics/gradients.h"

namespace morvik {

namespace {

// The trails of one volley: one for a column, or one for each shot when shots are set side by side.
class VolleyTrails {
public:
    // An offset of 0 lets the shots of a column share a trail; any other value gives each shot its
    // own.
    explicit VolleyTrails(float shotOffset) : _shotOffset(shotOffset) {}

    // 0, +1, -1, +2 ... times the offset.
    float NextOffset(int32_t column) {
        const int32_t count = _shotsPerColumn.at(column)++;
        // Relies on integer division. Counts 0, 1, 2, 3 give 0 * -1, 1 * 1, 1 * -1 and 2 * 1, so
        // the shots spread to both sides in turn. The counter belongs to the column, and at()
        // throws for a column outside 0 to 6.
        return _shotOffset * static_cast<float>((count + 1) / 2 * (2 * (count % 2) - 1));
    }

    void Add(WeaponProjectile& projectile, Vector3 start) {
        const Position cell = projectile.AttackInfo.ProjectilePosition;
        auto trail = std::ranges::find(Trails, cell.X, &WeaponTrail::NewTrailData::Column);
        // The iterator is taken anew from insert, since growing the vector may invalidate the one
        // that find returned.
        if (_shotOffset != 0 || trail == Trails.end()) trail = Trails.insert(Trails.end(), {.Column = cell.X});
        // The highest shot leads the trail and gives it its element, while the lowest one sets
        // where it starts. A trail with TopRow 4 and BottomRow 2 that receives a shot from row 5
        // follows that shot from then on, but keeps its start.
        if (cell.Y > trail->TopRow) {
            trail->TopRow = cell.Y;
            trail->Projectile = projectile;
            trail->Element = projectile.AttackInfo.Element;
        }
        if (cell.Y < trail->BottomRow) {
            trail->BottomRow = cell.Y;
            trail->StartPosition = start;
        }
    }

    std::vector<WeaponTrail::NewTrailData> Trails;

private:
    float _shotOffset;
    std::array<int32_t, 7> _shotsPerColumn{};
};

}  // namespace

// Prepares a whole volley while the tiles are cleared, holds it for a moment, then launches it.
// The routine ends 0.25 seconds after the launch and doesn't wait for the shots to arrive; whoever
// needs that waits for one of the tags of FireWeaponsTask.
Routine BattleViewController::FireWeapons(std::vector<WeaponAttackInfo> attacks) {
    HideHeraldSelectorsIfNeeded();
    std::vector<Handle<WeaponProjectile>> projectiles;
    VolleyTrails trails(static_cast<float>(_projectileOffset) * _weaponsPanel->Transform().WorldScale().x);
    bool hasMatch5 = false, hasSpecial = false;

    for (const WeaponAttackInfo& attack : attacks) {
        const engine::Transform& tile = engine::Existing(GetTile(attack.ProjectilePosition)).Transform();
        const Vector3 center = tile.ToWorld(tile.Rect().Center());
        // An attack without a weapon fires no shot and counts for neither flag, but its tile is
        // still removed below. The centre was read above, while the tile was still there.
        if (attack.Weapon) {
            const float x = center.x + trails.NextOffset(attack.ProjectilePosition.X);
            WeaponProjectile& projectile = InstantiateProjectile(attack, {x, center.y});
            projectiles.emplace_back(projectile);
            trails.Add(projectile, {x, tile.WorldCorners()[0].y});
            hasMatch5 |= attack.Special == SpecialElementType::Match5;
            hasSpecial |= attack.Special != SpecialElementType::None;
        }
        RemoveTile(attack.ProjectilePosition);
        if (attack.Special != SpecialElementType::None) continue;

        MatchedElement& flash = TakeFromPool<MatchedElement>(Animations().MatchedElement, *_elementsGrid);
        flash.Transform().SetPosition(center);
        // Position and scale are set on every use, as a pooled flash may still carry those of its
        // last one.
        flash.Transform().SetLocalScale(1);
        flash.Init(attack.Element);
        ReturnToPoolDelayed(flash.AnimationRoot().Duration(), flash, Animations().MatchedElement);
    }
    for (const WeaponTrail::NewTrailData& data : trails.Trails) {
        WeaponTrail& trail = TakeFromPool<WeaponTrail>(Templates().WeaponTrail, *_weaponsPanel);
        trail.Owner().SetAsFirstSibling();
        // The trail outlives this routine's interest in it, so it gets a callback to go back to
        // the pool once it has faded.
        trail.Init(data, ClientConfig().ElementClientData(data.Element).Color,
                   [this](WeaponTrail& faded) { ReturnToPoolWithoutReparenting(faded, Templates().WeaponTrail); });
    }

    const float pause = hasMatch5 ? 0.85f : 0.3f;
    for (const Handle<WeaponProjectile>& projectile : projectiles) {
        // One special attack is enough to make all shots of the volley charge, for exactly as long
        // as the wait below.
        if (hasSpecial && projectile) projectile->Charge(pause);  // no flash fills the holes
    }
    co_yield WaitForUnscaledSeconds(pause);
    if (!projectiles.empty()) ZorAudio::PlaySound(hasMatch5 ? Sounds().ShieldsBullet5 : Sounds().ShieldsBullet);
    for (const Handle<WeaponProjectile>& projectile : projectiles) {
        // Handles are tested again, because a shot may be gone after the pause.
        if (projectile) projectile->Owner().SetActive(true);
    }
    // Two tags for two kinds of waiting: minions wait for _fireWeaponsTag, passive skills and the
    // effects at the start of a wave for _battleActionTag. The list is moved away, so it must not
    // be used after this.
    TaskManager::Run("FireWeapons", this, FireWeaponsTask(std::move(projectiles)), {_fireWeaponsTag, _battleActionTag});
    co_yield WaitForUnscaledSeconds(0.25f);
    // Raised only now, but the flight reads it in each frame, so shots still in the air speed up
    // with it.
    _currentWeaponWave++;
    _infoPanel->Refresh();
}

WeaponProjectile& BattleViewController::InstantiateProjectile(const WeaponAttackInfo& attack, Vector3 worldPosition) {
    WeaponProjectile& projectile = TakeFromPool<WeaponProjectile>(Templates().Projectile, *_weaponsPanel);
    projectile.Transform().SetSize(_gridElementSize);
    projectile.Transform().SetPosition(worldPosition);
    const ElementClientData& look = ClientConfig().ElementClientData(attack.Element);
    projectile.Init(look.GridProjectileImage, look.Color, attack);
    return projectile;
}

Routine BattleViewController::FireWeaponsTask(std::vector<Handle<WeaponProjectile>> flyingProjectiles) {
    // Kept from the launch, so mana that arrives later is still booked with the turn of its shot.
    const int32_t turn = _turnsShown;
    float speed = 0;  // of the volley, raised once for each shot: a larger volley is faster
    const auto fly = [&](const Handle<WeaponProjectile>& projectile) {
        // A lost shot counts as arrived, which drops it from the list without touching the pool.
        if (!projectile) return true;
        const float seconds = Clock::Current().UnscaledDeltaTime();
        // The wave factor is 1.06 at wave 3 and stays at 1.1 from wave 5 on. It is stored back
        // into speed and so builds up from shot to shot, but the limit is applied before it, which
        // keeps speed at or below 1.1 times MaxProjectileVelocity.
        speed = std::min(speed + ProjectileAcceleration * seconds, MaxProjectileVelocity) *
                std::min(1 + 0.02f * static_cast<float>(_currentWeaponWave), 1.1f);
        engine::Transform& place = projectile->Transform();
        place.SetAnchoredPosition(place.AnchoredPosition() + Vector2{0, seconds * speed});

        const bool arrived =
            projectile->AttackInfo.HasTarget() ? HitReachedTargets(*projectile, turn) : FadeIntoFog(*projectile, turn);
        // The shot goes back to the pool and its handle leaves the list in the same step, so a
        // reused shot isn't moved by this volley.
        if (arrived) {
            projectile->InvalidateSessionId();
            ReturnToPoolWithoutReparenting(*projectile, Templates().Projectile);
        }
        return arrived;
    };
    while (!flyingProjectiles.empty()) {
        // The test moves the shots as well, which works because erase_if calls it exactly once for
        // each element.
        std::erase_if(flyingProjectiles, fly);
        co_yield NextFrame{};
    }
}

// The shot ends at the first enemy that it reaches; the hits on those behind him are shown with his.
bool BattleViewController::HitReachedTargets(WeaponProjectile& projectile, int32_t turn) {
    const std::vector<WeaponAttackTargetInfo>& hits = projectile.AttackInfo.Targets;
    const Vector3 place = projectile.Transform().Position();
    const auto anchorOf = [this](const AttackInfo& hit) {
        return GetCharacter(*hit.Target).Anchor().Transform().Position();
    };
    // One target at or below the height of the shot is enough. With anchors at 500 and 700, a shot
    // at 510 ends here, and both hits are shown at once.
    if (std::ranges::none_of(hits, [&](const AttackInfo& hit) { return anchorOf(hit).y <= place.y; })) return false;

    for (const WeaponAttackTargetInfo& hit : hits) {
        Character& enemy = GetCharacter(*hit.Target);
        ApplySideEffectsAndPlayAnimation(hit.SideEffects);
        if (TitanEnemy* titan = enemy.Get<TitanEnemy>(); titan && hit.StunTarget) titan->Stun(true);
        // Asked before the hit is shown, since the hit may change the minions that the answer
        // depends on.
        const bool absorbed = enemy.MinionsCanAbsorbDamage(hit);
        HitCharacter(enemy, hit,
                     {.PlaySound = &hit == &hits.front(),
                      .Column = projectile.AttackInfo.ProjectilePosition.X,
                      .IsHeroMissing = hit.IsHeroMissing});
        if (!absorbed) {
            Play({.Effect = Animations().BasicAttackCheap,
                  .Properties = {.Target = IsEvaded(hit) ? nullptr : &enemy, .TintGradient = "Fire"},
                  .Anchor = enemy.Anchor(),
                  .Pooled = true,
                  .Offset = {place.x - anchorOf(hit).x, 0}});
        }
        enemy.SetMana(hit);
        for (const SpecialAction& mana : hit.GiveManaToHeroActions) {
            AnimateManaParticles(0.65f, mana, place, turn, true);
            ApplySideEffectsAndPlayAnimation(mana->SideEffects);
        }
    }
    return true;
}

bool BattleViewController::FadeIntoFog(WeaponProjectile& projectile, int32_t turn) {
    const engine::Transform& place = projectile.Transform();
    // Measured from the upper edge of the shot to the top of the panel, and negative once it is
    // past. The alpha is 1 at 300, 0.5 at 50 and 0 at -200, so the shot is fully transparent when
    // it is taken away.
    const float distance = _weaponsPanel->Transform().Rect().YMax() - place.LocalPosition().y - place.Size().y / 2;
    projectile.DistanceToFog = distance;
    if (distance < 300) projectile.SetAlpha(std::clamp((distance + 200) / 500, 0.0f, 1.0f));
    if (distance > -200) return false;

    ShowWeaponManaIfNeeded(projectile, turn);
    for (const SpecialAction& mana : projectile.AttackInfo.GiveManaToHeroDueToMissActions) {
        ApplySideEffectsAndPlayAnimation(mana->SideEffects);
    }
    return true;
}

void BattleViewController::ShowWeaponManaIfNeeded(WeaponProjectile& projectile, int32_t turn) {
    const WeaponAttackInfo& attack = projectile.AttackInfo;
    const engine::Transform& panel = _weaponsPanel->Transform();
    const float x = projectile.Transform().LocalPosition().x;
    const float across = (x - panel.Rect().Center().x) / (panel.Size().x / 2);
    const float fogY = panel.ToLocal(_backgroundController->FogPosition()).y;
    // The start follows a shallow arc: 250 below the fog in the middle of the panel, 255 halfway
    // to a side and 270 at the edge.
    const Vector3 start = panel.ToWorld({x, fogY - 250 - 20 * across * across});

    AnimateManaParticlesScatter(attack.Element, start);
    // The scatter above is shown for every shot that gets here, with or without mana to give.
    if (attack.GiveManaToHeroDueToMissActions.empty()) return;
    const double now = Clock::Current().UnscaledTime();
    // The time is kept between shots, so a volley that fades shot by shot plays the sound at most
    // once in half a second.
    if (now - _lastManaReceivedSoundTime > 0.5) {
        ZorAudio::PlaySound(Sounds().ManaReceived);
        _lastManaReceivedSoundTime = now;
    }
    for (const SpecialAction& mana : attack.GiveManaToHeroDueToMissActions)
        AnimateManaParticles(0.75f, mana, start, turn, false);
}

// The hero's bar fills when the particles arrive.
void BattleViewController::AnimateManaParticles(float duration, const SpecialAction& action, Vector3 start,
                                                int32_t turn, bool small) {
    constexpr float EmitDuration = 0.2f;
    const Handle<Hero> hero = At(_heroes, action->Target->Index);
    const TemplateRef& from = small ? Templates().ManaParticlesSmall : Templates().ManaParticles;
    FlyingParticlesUi& particles = TakeFromPool<FlyingParticlesUi>(from, *_particlesLayer);
    particles.Transform().SetPosition(start);
    particles.SetColor(ClientConfig().ElementClientData(hero->Element()).Color);
    particles.ParticleLifeTime = duration;
    particles.SetTarget(hero->Anchor());
    particles.Emit(EmitDuration, _manaParticleCount, 0.15f);
    // The last particles leave after 0.2 seconds and live for the full duration: with 0.75 the
    // effect is returned after 0.95 seconds.
    ReturnToPoolDelayed(EmitDuration + duration, particles, from);

    // Captures by value, because it runs after this call has returned. The mana is booked when the
    // first particles land, not the last.
    const auto arrive = [this, hero, action, turn] {
        if (_finalAnimationStarted) return;  // nobody is called to cast any more
        hero->SetMana(*action, turn);
        EnableHeroSpecialsIfNeeded();
    };
    // Has a tag of its own, so waiting for battle actions or weapon fire doesn't include particles
    // on their way to a hero.
    TaskManager::Run("AnimateResource/AddMana", this, Task::ExecuteDelayedAction(duration, arrive),
                     {_battleParticlesTag});
}

void BattleViewController::AnimateManaParticlesScatter(ElementType element, Vector3 start) {
    ParticleExplosion& scatter = TakeFromPool<ParticleExplosion>(Templates().ManaParticlesScatter, *_particlesLayer);
    scatter.Transform().SetPosition(start);
    // Tinted by the element of the shot, whereas the flying particles take the colour of the hero
    // who receives them.
    scatter.Init({.TintGradient = GradientDefinitions::GetElementGradient(element)}, 0);
    ReturnToPoolDelayed(0.5f, scatter, Templates().ManaParticlesScatter);
}

}  // namespace morvik
