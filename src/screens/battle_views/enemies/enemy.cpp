/*
 * Sets up an enemy's view, sizes its art and turns battle results into numbers, flashes, bars and
 * motion. Where art has to be loaded, Init shows a portrait first and a callback swaps in the rest
 * later; TakeArt fits either kind and gives it the present colour. Hits, dodges and attacks set
 * phases, which OnFrame blends into one position and scale. The bars live on a layer beside the
 * view, so OnLateFrame and the enable, disable and destroy hooks keep it in step. Init must come
 * first, as the other steps read EnemyInstance.
 */
#include "screens/battle_views/enemies/enemy.h"

#include "client/services/color_blind_helper.h"
#include "core/support/clock.h"
#include "core/support/geometry/screen_math.h"
#include "engine/drawing/image.h"
#include "engine/drawing/palette.h"
#include "engine/motion/animation.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/character_special_instance.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/presentation/art/living_figure.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/toolkit/animation/ui_math.h"
#include "ui/toolkit/graphics/gradients.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/icons/icon_type.h"

namespace morvik {

namespace {

// JumpLength is in seconds: OnFrame adds seconds / JumpLength to a phase that ends at 1, so the
// hop peaks after 0.1 seconds.
constexpr float JumpLength = 0.2f, JumpHeight = 10;
constexpr float BattlefieldInColumns = 3.74f;  // from the podiums in front up to the counters at the screen's edge
constexpr float TallestArtInColumns = 3.4f;    // of who stands in front, before he is scaled
// Limits only the enlargement by FigureScale; see the end of the size calculation in TakeArt.
constexpr float ColumnsOfScreen = 7;
constexpr float HeroArtScale = 0.8f;  // five of them stand where three enemies do

}  // namespace

// The moving art, its figure and the overlay are absent here because they are made or looked up at
// run time.
COMPONENT_FIELDS(Enemy) = {
    FIELD(_alphaGroupBack),
    FIELD(_alphaGroupFront),
    FIELD(_sliders),
    FIELD(_targetAnchor),
    FIELD(TurnsToAttack),
    FIELD(TurnsToAttackImage),
    FIELD(_barrier),
    FIELD(_barrierShields),
    FIELD(_familyImage),
    FIELD(_costumeBonusImage),
    FIELD(_podium),
    FIELD(_podiumHighlight),
    FIELD(_enemyShadow),
    FIELD(_fogAnimation),
    FIELD(_fogTransforms),
    FIELD(_lightBeam),
    FIELD(_artParent),
    FIELD(_readyToAttackHighlight),
    FIELD(_readyToAttackIndicator),
    FIELD(_readyToAttackCounter),
    FIELD(_specialReadyParent),
    FIELD(_specialReadyFlash),
    FIELD(_pressedScale),
    FIELD(_turnsToAttackFrame),
    FIELD(_customGhostImage),
    FIELD(_turnsToReviveText),
};

// ---- setting up ----

void Enemy::Init(const morvik::EnemyInstance& enemy, engine::Object& enemiesPanel, Arguments arguments) {
    // The arguments and the instance are stored before any size or position is worked out from
    // them. The raised count turns away art still on its way for an earlier Init.
    _arguments = std::move(arguments);
    _initCount++;
    EnemyInstance = &enemy;
    if (Owner().Parent() != &enemiesPanel) Owner().SetParent(&enemiesPanel);
    // Beside the views and after them all: nobody's figure covers the bars of one who stands behind him.
    _alphaGroupFront->Owner().SetParent(&enemiesPanel);
    _alphaGroupFront->Owner().SetAsLastSibling();
    // As a sibling the layer no longer inherits the view's active state, so it is copied here and
    // later by OnEnabled and OnDisabled.
    _alphaGroupFront->Owner().SetActive(Owner().ActiveInTree());
    // Positions are thousandths of a grid element: with elements 100 wide, a left position of 1500
    // gives 150. FigureScale stretches only the vertical part.
    InitialPosition = _arguments.GridElementSize *
                      Vector2{static_cast<float>(enemy.LeftPositionPerMil()),
                              static_cast<float>(enemy.BottomPositionPerMil()) * _arguments.FigureScale} /
                      1000.0f;
    Transform().SetAnchoredPosition(InitialPosition);
    // A provisional height, which TakeArt replaces with that of the art.
    Transform().SetSize({Width(), std::min(Width(), Headroom())});
    Character::Init(enemy, *_arguments.ClientConfig, *_arguments.BattleConfig, _arguments.GridElementSize.x,
                    _arguments.IsNewReplacement, _arguments.IsBattleStart);

    if (_arguments.CustomDeathInfo) _customGhostImage->SetSprite(_arguments.CustomDeathInfo->GhostSprite);
    _readyToAttackHighlight->Init(true, {.TintGradient = "Fire"}, 0);
    _specialReadyFlash->Init(true, {.TintGradient = GradientDefinitions::GetElementGradient(Element())}, 0);
    _turnsToAttackFrame->SetColor(_clientConfig->ElementClientData(Element()).Color);
    _targetAnchor->Transform().SetAnchoredPosition({});
    _randomAnimationDelay = UiMath::RandomRange(0, 6.28f);
    ManaContainer->SetActive(enemy.HasSpecialPower());
    UpdateTurnsToAttack(enemy.CurrentTurnsToAttack());
    UpdateTurnsToRevive(false);
    InitPodium();
    InitFog();
    InitBarrier();
    SetAppearance();
    ShowBonusIcons(*_familyImage, *_costumeBonusImage, *_arguments.CostumeConfig);
    HideTargetIndicator();
    PreloadSpecials();
    OnInit();
    // SetAppearance has changed the view's size, so the bars' layer is lined up now and not a
    // frame late.
    OnLateFrame();
    // It is virtual and so waits for OnInit, in which a derived view can prepare what its override
    // needs.
    UpdateHealth(VisibleHealth);

    // The rules may have played the turn in which he falls already; one who is set up dead stays so.
    if (VisibleHealth > 0) return PlayAppearingOverlay();
    // Kill is not called, so no death animation plays: a ghost gets his ghost look, and anyone
    // else is hidden with the whole view.
    MarkedAsDead = true;
    enemy.IsGhost() ? SetGhostAppearance() : Owner().SetActive(false);
}

// Who stands nearer is larger.
float Enemy::Nearness() const {
    // A bottom position of 0 gives 1.1, 750 gives 1.05, and from 1500 upward it stays at 1.
    return ScreenMath::MapClamped(static_cast<float>(EnemyInstance->BottomPositionPerMil()), 0, 1500, 1.1f, 1);
}

// How tall his art may be where he stands.
float Enemy::Headroom() const {
    // At bottom 0 this leaves 3.74 / 1.1 = 3.4 columns, the same as TallestArtInColumns; at 1500
    // it leaves 2.24. The division makes up for OnFrame, which scales the finished art by
    // Nearness.
    const float depth = static_cast<float>(EnemyInstance->BottomPositionPerMil()) / 1000;
    return (BattlefieldInColumns - depth) / Nearness() * _arguments.GridElementSize.x;
}

float Enemy::Width() const { return _arguments.GridElementSize.x * static_cast<float>(EnemyInstance->SizeInColumns()); }
bool Enemy::HasBossPodium() const { return EnemyInstance->Boss(); }

std::string Enemy::GetSpecial() const {
    const CharacterSpecialInstance* special = Instance().GetCurrentSpecial(true);
    return special ? special->Id() : "";
}

// The exchange clears the flag, so a spawned enemy skips this once and later calls reach the base
// class.
void Enemy::AddStatusEffectsIfNeeded() {
    // Those of a newcomer come as steps of their own; after a revival nobody is one.
    if (!std::exchange(_arguments.IsSpawned, false)) Character::AddStatusEffectsIfNeeded();
}

// The ring's proportions set the height: 3 columns of 100 with a ring of 200 x 80 would give 120,
// cut to a ColumnSize of 100. Without a ring the size is left alone.
void Enemy::InitPodium() {
    const ElementClientData& look = _clientConfig->ElementClientData(Element());
    const SpriteRef& ring = HasBossPodium() ? look.BossPodiumImage : look.PodiumImage;
    const float grey = ColorBlindHelper::GreyLevel(Element());
    // Kept in a member because TintPodium starts from it at each change of colour.
    _podiumColor = {grey, grey, grey, 1};
    _podiumHighlight->SetColor(_podiumColor);
    _podiumHighlight->SetSprite(ring);
    // A giant's is flatter, or it would cover the board.
    if (ring) _podium->Transform().SetSize({Width(), std::min(Width() * ring->Size().y / ring->Size().x, ColumnSize)});
}

void Enemy::InitFog() {
    const ElementClientData& look = _clientConfig->ElementClientData(Element());
    const float columns = static_cast<float>(EnemyInstance->SizeInColumns());
    // Three columns are the reference, with 0.99 for the fog and 1 for the beam; a single column
    // gives 0.33 and 0.85.
    for (const auto& part : _fogTransforms) part->Transform().SetLocalScale(columns * 0.33f);
    _lightBeam->Transform().SetLocalScale(1 + 0.075f * (columns - 3));
    _fogAnimation->Init(
        true, {.TintGradient = GradientDefinitions::GetElementGradient(Element()), .MaskableTint = look.Color}, 0);
    _fogAnimation->Owner().SetActive(!EnemyInstance->Normal());
}

void Enemy::InitBarrier() {
    _barrier->SetActive(Instance().CharacterProperty() == CharacterPropertyType::ElementShield);
    for (const auto& shield : _barrierShields) shield->SetColor(_clientConfig->GetHeraldGlowColor(Element()));
}

void Enemy::SetShadow(Color tint) {
    // Alpha is set after the multiplication, so the shadow is half transparent whatever the tint's
    // own alpha.
    _enemyShadow->SetColor((tint * 0.2f).WithAlpha(0.5f));
    _enemyShadow->SetEnabled(_clientConfig->GetEnemyData(Instance().IdConfig()).ShowShadow);
}

// It brings the art's colour in, and waits with that while the view is hidden.
void Enemy::PlayAppearingOverlay() {
    const BattleAnimations& effects = _clientConfig->BattleOnlyConfig().Animations;
    if (!effects.EnemyAppearingOverlay) return;
    // Another Init may come while the last overlay is still playing.
    if (_overlay) _overlay->Owner().Destroy();
    _overlay = effects.EnemyAppearingOverlay->Instantiate<AnimationRoot>(_targetAnchor.Get());
    _overlay->Transform().SetLocalScale(1 + 0.2f * static_cast<float>(EnemyInstance->SizeInColumns() - 2));
    const std::string& gradient = effects.EnemyAppearingGradient;
    _overlay->Init(true,
                   {.Target = this,
                    .TintGradient = gradient.empty() ? GradientDefinitions::GetElementGradient(Element()) : gradient},
                   0);
    // The colour is cleared only once there is an overlay to bring it back; without a template the
    // early return leaves the enemy visible.
    SetMainColor(Color::Clear);
}

// ---- the art ----

void Enemy::SetAppearance() {
    const std::string& id = Instance().IdConfig();
    // A load may end after the view is gone or has been set up anew. The handle tells the first
    // and the copied count the second, and the callbacks ask before they touch the view.
    const auto isWanted = [view = engine::Handle<Enemy>(this), init = _initCount] {
        return view && view->_initCount == init;
    };
    // Whoever is in neither table is a plain enemy. His portrait stands in until the bundle's
    // figure comes, and stays if none does.
    if (!BattleRules().Heroes.ContainsKey(id) && !BattleRules().AlternativeForms.ContainsKey(id)) {
        ShowStillArt(_clientConfig->GetEnemyData(id).GetPortrait(), 0.7f, 0);
        return AssetBundlesManager::RunLoadRoutine(
            BundledEnemyData::LoadOrGetFromCache(id, [this, isWanted](const TemplateRef& figure) {
                if (figure && isWanted()) ShowMovingArt(*figure, 1, 0);
            }));
    }

    const auto hero = _clientConfig->GetHeroData(id);
    // A boss with a hero's art and a Scale of 1 ends up at 0.8 * 0.8 = 0.64.
    const float scale = hero->Scale * (IsBoss() ? 0.8f : 1) * HeroArtScale, yOffset = hero->YOffset;
    if (hero->Animated()) return ShowMovingArt(*hero->Animation, scale, yOffset);
    // The portrait goes up before the request; in the other order it would cover art that is
    // delivered at once.
    ShowStillArt(_clientConfig->GetHeroPortrait(id), 0.7f, 0);
    AssetBundlesManager::RunLoadRoutine(
        BundledHeroData::LoadOrGetFromCache(id, [this, isWanted, scale, yOffset](const SpriteRef& sprite) {
            if (isWanted()) ShowStillArt(sprite, scale, yOffset);
        }));
}

// Without a sprite the picture is switched off, and the 1 x 1 shape keeps TakeArt from dividing by
// zero.
void Enemy::ShowStillArt(const SpriteRef& sprite, float scale, float yOffset) {
    if (_animatedImage) _animatedImage->Destroy();
    Image->SetSprite(sprite);
    Image->Owner().SetActive(sprite != nullptr);
    _groundPosition = {0, yOffset};
    TakeArt(Image->Owner(), sprite ? sprite->Size() : Vector2{1, 1}, scale);
}

void Enemy::ShowMovingArt(const engine::Template& art, float scale, float yOffset) {
    if (_animatedImage) _animatedImage->Destroy();
    Image->Owner().SetActive(false);
    _animatedImage = art.Instantiate(_artParent.Get());
    _groundPosition = {0, yOffset};
    // The first image found counts as the body and its sprite gives the proportions; failing that,
    // the template's own size does.
    const engine::Image* body = _animatedImage->GetInDescendants<engine::Image>();
    TakeArt(*_animatedImage, body && body->Sprite() ? body->Sprite()->Size() : _animatedImage->Transform().Size(),
            scale);

    Animator = _animatedImage->Get<engine::AnimationPlayer>();
    if (!Animator) return;
    // A speed within a tenth of normal and a random starting point keep equal enemies from moving
    // in unison.
    Animator->Speed = UiMath::RandomRange(0.9f, 1.1f);
    if (Animator->Current()) Animator->SetNormalizedTime(UiMath::RandomRange(0, 1));
}

// The art stands on the podium, as wide as the enemy's columns, and takes the view's present look.
void Enemy::TakeArt(engine::Object& art, Vector2 shape, float scale) {
    // With columns of 100, an enemy 3 columns wide, art of 200 x 400 and scale 1, fitting is
    // min(300 / 200, 340 / 400) = 0.85. The size is then 170 x 340, if the headroom is no less
    // than 340.
    const float fitting = std::min(Width() / shape.x, TallestArtInColumns * ColumnSize / shape.y);
    Vector2 size = shape * std::min(scale * fitting, Headroom() / shape.y);
    // A FigureScale of 1.2 makes 204 x 408 of that. Growth ends at seven columns, here 700 / 170 =
    // 4.1 times, and the floor of 1 keeps that limit from shrinking art that is wider already.
    size *= std::min(_arguments.FigureScale, std::max(ColumnsOfScreen * ColumnSize / size.x, 1.0f));
    art.Transform().StretchToParent();
    _artParent->Transform().SetSize(size);
    Transform().SetSize({Width(), size.y});

    // Pictures of the former art must leave both lists. The new ones take _mainColor below, so art
    // that arrives while the enemy is still invisible starts invisible too.
    _images.clear();
    _untinted.clear();
    for (engine::Graphic* picture : art.GetAllInDescendants<engine::Graphic>()) {
        if (picture->Owner().Tag() == "DoNotTint") {
            _untinted.emplace_back(picture);
            continue;
        }
        picture->SetMaterial(UiStyles::Instance().BattlefieldMaterial);
        picture->SetColor(_mainColor);
        _images.emplace_back(picture);
    }
    // Art without an image has no figure; Act and OnFrame then leave the moves out.
    engine::Image* figure = art.GetInDescendants<engine::Image>();
    _figure = figure ? &LivingFigure::Of(*figure) : nullptr;
}

void Enemy::Act(const char* move) {
    if (_figure) _figure->Play(move);
}

// A move starts only as the phase leaves or crosses zero, so repeated calls do not restart it:
// from rest, -0.5, -0.2, 0.3, 1 plays "windup" at the first value and "strike" at the third. A
// figure that is casting keeps its move.
void Enemy::SetAttackPhase(float phase) {
    if (phase < 0 && _attackPhase >= 0) Act("windup");
    if (phase > 0 && _attackPhase <= 0 && _figure && _figure->Move() != "cast") Act("strike");
    _attackPhase = phase;
}

void Enemy::OnFrame() {
    Character::OnFrame();
    // Frames may pass before Init has named an enemy, and Nearness below needs one.
    if (!EnemyInstance) return;
    if (_overlay && _overlay->PlaybackPosition() >= _overlay->Duration() - 0.02f) _overlay->Owner().Destroy();

    const float seconds = Clock::Current().UnscaledDeltaTime();
    const bool eager = _readyToAttackIndicator->Active() || _specialReadyParent->Active();
    if (_figure) {
        // A dead figure freezes once it has finished falling. An idle one moves at double speed
        // while an attack or special is ready.
        _figure->Still = MarkedAsDead && _figure->Move() != "fall";
        _figure->Speed = eager && _figure->Move() == "idle" ? 2 : 1;
    }
    // The scale changes by at most 1 a second, so the press down to 0.94 takes about 0.06 seconds.
    _pressScale += std::clamp((IsPointerDown ? _pressedScale : 1) - _pressScale, -seconds, seconds);
    // The jump runs up to 1 in 0.2 seconds; dodge and hit run down to 0 in 0.5 and 0.28. Those
    // ends are the resting values: outAndBack is 1 at a half and 0 at both ends, so a finished
    // phase moves nothing.
    _jumpPhase = std::min(_jumpPhase + seconds / JumpLength, 1.0f);
    _dodgePhase = std::max(_dodgePhase - 2 * seconds, 0.0f);
    _hitPhase = std::max(_hitPhase - seconds / 0.28f, 0.0f);
    const auto outAndBack = [](float phase) { return 1 - 2 * std::abs(phase - 0.5f); };

    // A hit knocks him back and squashes him, and he rears up before an attack.
    const float hop = outAndBack(_jumpPhase), recoil = _hitPhase * _hitPhase;
    // The random delay keeps enemies from breathing together; one breath takes about 3.1 seconds.
    const float breath = static_cast<float>(std::sin(2 * (Clock::Current().UnscaledTime() + _randomAnimationDelay)));
    // Breath aside, a fresh hit gives 0.1, which is 1.1 wide and 0.88 high; a full wind-up of -1
    // gives -0.16, which is 0.84 wide and 1.19 high. A lunge leaves this alone and enlarges both
    // sides by up to a fifth.
    const float squash = 0.1f * recoil + 0.012f * breath + 0.16f * std::min(_attackPhase, 0.0f);
    const Vector2 stretch = Vector2{1 + squash, 1 - 1.2f * squash} * (1 + 0.2f * std::max(_attackPhase, 0.0f));
    engine::Transform& art = _artParent->Transform();
    // Only the art's parent moves, so the bars, which follow the view itself, stay where they are.
    // An attack phase of -1 raises the art by 80 and 1 lowers it by 80.
    art.SetAnchoredPosition(_groundPosition +
                            Vector2{60 * outAndBack(_dodgePhase) + 8 * _hitPhase * std::sin(_hitPhase * 20),
                                    JumpHeight * hop * hop + 22 * recoil - 80 * _attackPhase});
    art.SetLocalScale({stretch * (Nearness() * _pressScale), 1});
}

// ---- the bars' layer follows the view ----

void Enemy::OnLateFrame() {
    if (!EnemyInstance) return;
    // Copied late in the frame, when the view's own moves and changes of size are in.
    engine::Transform& front = _alphaGroupFront->Transform();
    front.SetSize(Transform().Size());
    front.SetLocalScale(Transform().LocalScale());
    front.SetAnchoredPosition(Transform().AnchoredPosition() + _alphaGroupBack->Transform().AnchoredPosition());
}

void Enemy::OnEnabled() {
    if (_alphaGroupFront) _alphaGroupFront->Owner().SetActive(true);
}

void Enemy::OnDisabled() {
    if (_alphaGroupFront) _alphaGroupFront->Owner().SetActive(false);
}

void Enemy::OnDestroyed() {
    // A layer that was moved to the panel would outlive the view; one that is still a child goes
    // with it.
    if (_alphaGroupFront && _alphaGroupFront->Owner().Parent() != &Owner()) _alphaGroupFront->Owner().Destroy();
}

// ---- colour ----

void Enemy::SetMainColor(Color color) {
    // The override is put in before the comparison, so a return to neutral changes nothing while
    // the override already shows.
    if (color == NeutralColor && HasColorOverride()) color = MainColorOverride;
    if (color == _mainColor) return;
    // Becoming fully opaque, as when he has appeared, starts the hop.
    if (color.a >= 1 && _mainColor.a < 1) _jumpPhase = 0;
    _mainColor = color;
    for (const auto& picture : _images) {
        if (picture) picture->SetColor(color);
    }
    if (!FadingOut && EnemyInstance && !EnemyInstance->Titan()) TintPodium(color);
}

void Enemy::TintPodium(Color color) {
    // Up to alpha 0.5 the ring only fades in, 0.4 giving 0.8. Above 0.8 it turns towards the main
    // colour: 0.9 is 0.8 of the way, and 1 is all of it.
    _podiumHighlight->SetColor(color.a > 0.8f ? Lerp(_podiumColor, color.WithAlpha(1), 2 * color.a - 1)
                                              : _podiumColor.WithAlpha(std::min(2 * color.a, 1.0f)));
    // Wider podiums swell less: two columns reach 1.15 at full alpha and four reach 1.1. At 0.8
    // and below the scale is 1.
    const float swell = 1.15f - 0.025f * static_cast<float>(EnemyInstance->SizeInColumns() - 2);
    _podium->Transform().SetLocalScale(ScreenMath::MapClamped(color.a, 0.8f, 1, 1, swell));
}

void Enemy::ReleaseColor(AnimationRoot& owner) {
    // While a dead enemy fades out, an effect that lets go of him must not alter his colour.
    if (!MarkedAsDead || !FadingOut) Character::ReleaseColor(owner);
}

// ---- when he attacks ----

bool Enemy::ShouldShowReadyToAttack() const {
    return EnemyInstance->CurrentTurnsToAttack() <= 1 && !ShowingSpecialAsReady && EnemyInstance->BaseAttack > 0;
}

// True means he is dead and the caller should leave the counter alone.
bool Enemy::HandleTurnsToAttackIfDead(int32_t health) {
    if (health > 0) return false;
    ShowReadyToAttack(false, false);
    // Has to follow the call above, which switches this image on for anyone with an attack.
    TurnsToAttackImage->Owner().SetActive(false);
    return true;
}

void Enemy::UpdateTurnsToAttack(int32_t turns) {
    if (HandleTurnsToAttackIfDead(VisibleHealth)) return;
    // Readiness is read from the instance; the number passed in fills only the text.
    ShowReadyToAttack(ShouldShowReadyToAttack() || ShowingSpecialAsReady, ShowingSpecialAsReady);
    TurnsToAttack->SetText(std::to_string(turns));
}

void Enemy::ShowReadyToAttack(bool ready, bool special) {
    // The special's signs win over those of a plain attack. The counter also depends on
    // VisibleHealth, so the health has to be updated before this is called.
    _readyToAttackIndicator->SetActive(ready && !special);
    _readyToAttackHighlight->Owner().SetActive(ready && !special);
    TurnsToAttackImage->Owner().SetActive(!ready && EnemyInstance->BaseAttack > 0);
    _readyToAttackCounter->SetActive(!special && EnemyInstance->BaseAttack > 0 && VisibleHealth > 0);
    _specialReadyParent->SetActive(special);
    _specialReadyFlash->Owner().SetActive(special);
}

void Enemy::OnUnhighlightSpecial() { UpdateTurnsToAttack(EnemyInstance->CurrentTurnsToAttack()); }

void Enemy::OnShowSpecialReady() {
    ShowReadyToAttack(true, true);
    ResetManaSlider();
}

// ---- steps ----

void Enemy::Hit(const AttackInfo& attack, const HitDetails& details) {
    using enum AttackNotificationType;
    const AttackNotificationType notice = attack.AttackNotification;
    // Ethereal, dodged, missed and reflected attacks end with their notice, without numbers or a
    // change of the bars. The group after them adds a notice and goes on to the damage.
    if (notice == Ethereal) return ShowEthereal(-1, true);
    if (notice == Dodged || notice == Missed) return ShowNotice(notice, details.Column);
    if (notice == Reflected) return ShowNotice(notice);
    if (notice == Countered || notice == Resisted || notice == SupportAttack || notice == Protected ||
        notice == SoulConnectReflect)
        ShowNotice(notice);

    // Comes before SetArmor, because ShowAttackStrength asks whether armour was still there when
    // the blow fell.
    const BattleTextType type =
        details.ShowAttackStrength ? ShowAttackStrength(attack, details) : BattleTextType::Normal;
    const IconType icon = GetStagePropertyIcon(attack.SideEffects);
    if (attack.ArmorPoints >= 1)
        ShowValue(attack.ArmorPoints, BattleTextType::Armor, details.Column, details.StatusEffectId, icon);
    if (attack.HealthPoints >= 1) ShowValue(attack.HealthPoints, type, details.Column, details.StatusEffectId, icon);
    if (attack.HealthPoints >= 1 && attack.ArmorPoints < 1)
        FlashHealthTrail(false, engine::Palette::Get("cream-light"));
    if (attack.HealthPoints + attack.ArmorPoints > 0) {
        // OnFrame lets this run out. The dead and the stunned are shaken as well, but keep the
        // move they are in.
        _hitPhase = 1;
        if (!MarkedAsDead && !Stunned) Act("hit");
    }
    if ((details.ForceFlash || !details.StatusEffectId.empty()) && !MarkedAsDead)
        Flash("StatusHit", Color::White, 0.25f);
    // A result that is older than the one on display has shown its numbers, but must not set the
    // bars back.
    if (!IsHealthUpdateActionInOrder(attack)) return;

    // Someone already marked as dead stays at 0 whatever the attack reports; Heal is what revives
    // him.
    UpdateHealth(MarkedAsDead ? 0 : attack.TargetHealthAfterAttack);
    SetArmor(attack.TargetArmorAfterAttack);
    UpdateMinionsHealth(attack);
    HandleTurnsToAttackIfDead(attack.TargetHealthAfterAttack);
}

// Says how the colours met, and answers the look of the number.
BattleTextType Enemy::ShowAttackStrength(const AttackInfo& attack, const HitDetails& details) {
    const auto say = [&](const char* key, BattleTextType type) {
        ShowInfo(key, type, details.Column);
        return type;
    };
    // The first match wins, so a critical hit that is also strong is announced only as critical.
    if (details.IsHeroMissing) return say("battle.attack.heromissing", BattleTextType::HeroMissing);
    if (attack.IsCritical) return say("battle.attack.critical", BattleTextType::Crit);
    if (attack.IsStrongElementAttack) return say("battle.attack.strong", BattleTextType::Strong);
    if (!attack.IsWeakElementAttack) return BattleTextType::Normal;
    if (Instance().CharacterProperty() != CharacterPropertyType::ElementalArmor || VisibleArmor < 1)
        return say("battle.attack.weak", BattleTextType::Weak);
    // Reached only while elemental armour is left: the weak hit is announced as resisted and its
    // number looks normal.
    ShowNotice(AttackNotificationType::Resisted, details.Column);
    return BattleTextType::Normal;
}

void Enemy::Heal(const SpecialActionInfo& action, bool forceFlash) {
    const bool isNewest = IsHealthUpdateActionInOrder(action);
    // Goes first, because the next line decides on revival by the VisibleHealth set here.
    if (isNewest) UpdateHealth(action.TargetHealthAfterAttack);
    if (MarkedAsDead && VisibleHealth > 0) Revive();
    ShowValue(action.HealthPoints, BattleTextType::Healing, -1, action.StatusEffectConfigId);
    FlashHealthTrail(true);
    if (forceFlash || !action.StatusEffectConfigId.empty()) Flash("Heal", engine::Palette::Get("green"), 0.5f);
    if (!isNewest) return;
    SetArmor(action.TargetArmorAfterAttack);
    UpdateMinionsHealth(action);
}

void Enemy::AddArmor(const SpecialActionInfo& action, bool forceFlash) {
    // Only 0 is dropped. A negative amount is a loss of armour and is shown with false as the last
    // argument of ShowValue.
    if (action.ArmorPoints == 0) return;
    ShowValue(action.ArmorPoints, BattleTextType::Armor, -1, action.StatusEffectConfigId, IconType::MissingGraphics,
              action.ArmorPoints > 0);
    if (forceFlash || !action.StatusEffectConfigId.empty()) Flash("Armor", engine::Palette::Get("green"), 0.5f);
    if (!IsHealthUpdateActionInOrder(action)) return;
    UpdateHealth(action.TargetHealthAfterAttack);
    SetArmor(action.TargetArmorAfterAttack);
}

}  // namespace morvik
