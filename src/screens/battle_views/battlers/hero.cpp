/*
 * Runs a hero's card in battle: its look, its numbers, its answers to attacks, heals and armour,
 * and its small movements. Init ties the card to a hero and resets what the last one left behind.
 * An attack or heal first sends its amounts to the text queue, and only a record that is in order
 * may then change the bars. MarkedAsDead and MarkedAsGhost, both set by ShowLook, steer the
 * colours, the low health warning and the special, so they must be right before those are
 * refreshed. Movements are phases set to 1 by a trigger and run down in OnFrame, which also
 * rewrites the numbers when they change.
 */
#include "screens/battle_views/battlers/hero.h"

#include <numbers>

#include "client/services/color_blind_helper.h"
#include "core/support/clock.h"
#include "engine/drawing/image.h"
#include "engine/drawing/palette.h"
#include "engine/layout/layout.h"
#include "engine/scene/field_types.h"
#include "rules/battle/characters/hero_instance.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"

namespace morvik {

// The image, text and object handles named here are used below without a null test, so the card
// cannot do without them.
COMPONENT_FIELDS(Hero) = {
    FIELD(_card),
    FIELD(_frameBackground),
    FIELD(_frame),
    FIELD(_lowHealthSliderFrame),
    FIELD(_manaBg),
    FIELD(_healthBg),
    FIELD(_normalHealthSprite),
    FIELD(_lowHealthSprite),
    FIELD(_healthPoints),
    FIELD(_armorPoints),
    FIELD(_pressedScale),
    FIELD(_attackJumpDuration),
    FIELD(_attackJumpScale),
    FIELD(_attackJumpDistance),
    FIELD(_bonusIconsContainer),
    FIELD(_familyIcon),
    FIELD(_costumeBonusIcon),
    FIELD(_manaFullSound),
    FIELD(_deathSound),
};

void Hero::Init(SpriteRef portrait, const morvik::HeroInstance& hero, const BattleClientConfiguration& clientConfig,
                const BattleConfiguration& battleConfig, const CostumeConfiguration& costumeConfig, float columnSize,
                bool isNewReplacement, bool isBattleStart) {
    HeroInstance = &hero;
    _costumeConfiguration = &costumeConfig;
    _lastManaUpdatedTurn = 0;
    PreventManaPulse = false;
    _pressScale = 1;
    _attackJumpPhase = _dodgeJumpPhase = _hitPhase = 0;
    // A new replacement starts as living even if its instance is not alive yet. Other heroes take
    // their state from the instance.
    MarkedAsDead = !hero.IsAlive() && !isNewReplacement;
    Character::Init(hero, clientConfig, battleConfig, columnSize, isNewReplacement, isBattleStart);

    Image->SetSprite(std::move(portrait));
    _frame->SetSprite(clientConfig.ElementClientData(Element()).CardData.PortraitBorder);
    // An element without a border sprite hides the frame instead of drawing an empty image.
    _frame->SetEnabled(_frame->Sprite() != nullptr);
    ShowLook(MarkedAsDead, MarkedAsDead && hero.IsGhost());
    ShowBonusIcons(*_familyIcon, *_costumeBonusIcon, costumeConfig);
    // Comes after ShowLook, because the text colour and the low health warning depend on
    // MarkedAsDead. It cannot be left to OnFrame, which reacts only when health or armour differ
    // from what was last shown.
    UpdateNumbers();
    HideTargetIndicator();
    PreloadSpecials();
    PreloadSound(_manaFullSound);
    PreloadSound(_deathSound);
}

void Hero::Forget() {
    Character::Forget();
    HeroInstance = nullptr;
}

void Hero::ReplaceCharacterIfNeeded(const morvik::CharacterInstance& instance, BattleViewController&,
                                    const BattleConfiguration& battleConfig, bool isNewReplacement) {
    // The card already shows this instance, and running Init again would cut off its movements and
    // reset its state.
    if (&instance == CharacterInstance) return;
    // Init sets the turn back to 0, so it is saved here and restored afterwards. Had the bar been
    // set in turn 7, a mana record from turn 6 would otherwise be accepted for the new hero.
    const int32_t turn = _lastManaUpdatedTurn;
    // Uses the configurations kept from the first Init, which must therefore have run. The cast to
    // a reference throws if the instance is not a hero.
    Init(_clientConfig->GetHeroPortrait(instance.IdConfig()), dynamic_cast<const morvik::HeroInstance&>(instance),
         *_clientConfig, battleConfig, *_costumeConfiguration, ColumnSize, isNewReplacement, false);
    _lastManaUpdatedTurn = turn;
}

// ---- alive, ghost or dead ----

void Hero::MarkAsDead(bool dead, bool deathResisted) {
    // Has to be read before ShowLook overwrites MarkedAsDead. It limits the death sound to the
    // moment of falling, so marking a fallen hero as dead again is silent.
    const bool falls = dead && !MarkedAsDead;
    ShowLook(dead, deathResisted);
    if (dead && deathResisted && Instance().HasStatusEffect(StatusEffectType::ReviveOnDeath)) ShowEthereal(-1, true);
    if (dead) UnhighlightSpecial();
    UpdateManaUi();
    UpdateNumbers();
    if (falls) ZorAudio::PlaySound(_deathSound);
}

// Sets both flags and paints the card to match. A dead hero is drawn in grey materials, while a
// ghost keeps the normal ones and is tinted by EtherealColor. The flags come first because
// SetMainColor reads them.
void Hero::ShowLook(bool dead, bool ghost) {
    MarkedAsDead = dead;
    MarkedAsGhost = ghost;
    MainColorOverride = ghost ? EtherealColor : DefaultColor;
    ReleaseAllColors();

    const UiStyles& styles = UiStyles::Instance();
    const bool grey = dead && !ghost;
    for (const auto& part : {_frameBackground, _manaBg, _healthBg})
        part->SetMaterial(grey ? styles.GrayscaleMaterial : nullptr);
    Image->SetMaterial(grey ? styles.GrayscaleMaterial : styles.BattlefieldMaterial);
    _frame->SetMaterial(grey ? styles.GrayscaleMaterial : styles.BaseSpriteMaterial);
    // Goes straight to the image, because SetMainColor refuses every colour for a hero who is dead
    // and no ghost.
    if (grey) Image->SetColor({0.5f, 0.5f, 0.5f, 1});

    const float level = ColorBlindHelper::GreyLevel(Element()) / 2;
    // The background loses its element colour for ghosts as well as for the dead. The frame below
    // tells the two apart, with green for a ghost and dark grey for the dead.
    _frameBackground->SetColor(dead ? Color{0.4f, 0.4f, 0.4f, 1} : _clientConfig->ElementClientData(Element()).Color);
    _frame->SetColor(!dead   ? Color{level, level, level, 1}
                     : ghost ? Color{0.2f, 0.5f, 0.2f, 1}
                             : Color{0.25f, 0.25f, 0.25f, 1});
}

engine::Object& Hero::Anchor() const { return Image->Owner(); }
Color Hero::MainColor() const { return Image->Color(); }

// The grey of the dead is no tint, and takes none.
void Hero::SetMainColor(Color color) {
    if (!MarkedAsDead || MarkedAsGhost) Image->SetColor(HasColorOverride() ? MainColorOverride : color);
}

void Hero::ClearHitFlash() {
    // A fallen hero, ghost or not, keeps the colours that ShowLook gave.
    if (!MarkedAsDead) ReleaseAllColors();
}

// ---- steps ----

void Hero::Hit(const AttackInfo& attack, const HitDetails& details) {
    using enum AttackNotificationType;
    const AttackNotificationType notice = attack.AttackNotification;
    if (notice == Ethereal) return ShowEthereal(-1, true);
    // These outcomes end here: no amounts, no jolt and no change to the bars. The notices in the
    // next line only add a word, and the attack is then handled as usual.
    if (notice == Dodged || notice == Missed || notice == Reflected) return ShowNotice(notice);
    if (notice == Countered || notice == SupportAttack || notice == SoulConnectReflect) ShowNotice(notice);

    const IconType icon = GetStagePropertyIcon(attack.SideEffects);
    // Armour and health lost are two texts in the same queue, armour first. A hit that takes 30
    // armour and 50 health shows 30, then 50. Amounts below 1 are left out.
    if (attack.ArmorPoints >= 1) ShowValue(attack.ArmorPoints, BattleTextType::Armor, -1, details.StatusEffectId, icon);
    if (attack.HealthPoints >= 1)
        ShowValue(attack.HealthPoints, BattleTextType::Strong, -1, details.StatusEffectId, icon);
    // The trail flashes red only when armour took no part of the hit.
    if (attack.HealthPoints >= 1 && attack.ArmorPoints < 1)
        FlashHealthTrail(false, engine::Palette::Get("red-dark:0.9"));
    if (attack.HealthPoints + attack.ArmorPoints > 0) _hitPhase = 1;
    // A record that arrives out of order has shown its amounts and jolted the card by now. It must
    // stop here, or its older totals would overwrite newer ones.
    if (!IsHealthUpdateActionInOrder(attack)) return;

    SetReducedMaxHealth(attack);
    ShowValuesOf(attack);
    // Reads the health that ShowValuesOf has just written. A fall replaces the flash below.
    if (VisibleHealth < 1) return Fall(attack);
    if ((details.ForceFlash || !details.StatusEffectId.empty()) && !ColorReservedByAnimationRoots())
        Flash("Hit", engine::Palette::Get("red-dark"), 0.5f, {_heroFlashTag});
}

void Hero::Fall(const AttackInfo& record) {
    // Stops the flashes begun by Hit, Heal or AddArmor before the look changes, so that none of
    // them outlasts the fall.
    TaskManager::KillAllWithTag(_heroFlashTag);
    // Worked out before the status effects are removed. It chooses the ghost look and is also
    // handed on to that removal.
    const bool revives = Instance().IsGhost() || ShouldRevive(record.SideEffects);
    SetMana(record.TargetManaAfterAttack);
    MarkAsDead(true, revives);
    RemoveAllStatusEffects(revives, false);
}

void Hero::Heal(const SpecialActionInfo& action, bool forceFlash) {
    ShowValue(action.HealthPoints, BattleTextType::Healing, -1, action.StatusEffectConfigId);
    // The answer is needed twice: to decide whether the hero rises and whether the bars may
    // change. The newest heal raises a fallen hero if it leaves health above 0. A late one does so
    // only if the hero is alive by now, and then leaves the bars alone.
    const bool isNewest = IsHealthUpdateActionInOrder(action);
    // A heal that is shown late does not raise a hero who has fallen since.
    if (MarkedAsDead && (isNewest ? action.TargetHealthAfterAttack > 0 : IsAlive())) MarkAsDead(false, false);
    if (!isNewest) return;
    ShowValuesOf(action);
    FlashHealthTrail(true);
    if (forceFlash || !action.StatusEffectConfigId.empty())
        Flash("Heal", engine::Palette::Get("green"), 0.5f, {_heroFlashTag});
}

void Hero::AddArmor(const SpecialActionInfo& action, bool forceFlash) {
    if (action.ArmorPoints == 0) return;
    // The amount may be negative, and the last argument tells the two apart: 40 is shown as a
    // friendly effect, -40 is not.
    ShowValue(action.ArmorPoints, BattleTextType::Armor, -1, action.StatusEffectConfigId, IconType::MissingGraphics,
              action.ArmorPoints > 0);
    if (!IsHealthUpdateActionInOrder(action)) return;
    ShowValuesOf(action);
    if (forceFlash || !action.StatusEffectConfigId.empty())
        Flash("Armor", engine::Palette::Get("green"), 0.5f, {_heroFlashTag});
}

// Writes the totals the record ends with, not differences, so a skipped older record leaves no
// gap. Callers ask IsHealthUpdateActionInOrder first.
void Hero::ShowValuesOf(const AttackInfo& record) {
    SetHealth(record.TargetHealthAfterAttack);
    SetArmor(record.TargetArmorAfterAttack);
    UpdateMinionsHealth(record);
}

void Hero::UpdateNumbers() {
    const bool low = HasLowHealth(VisibleHealth);
    // Death goes before low health, so a fallen hero's number is faded and not shown in the
    // warning colour.
    const TextColor color = MarkedAsDead ? TextColor::FadedGrey
                            : low        ? TextColor::ResourceUnavailable
                                         : TextColor::Default;
    _healthPoints->SetText(std::to_string(VisibleHealth));
    if (_healthPoints->Color() != color) _healthPoints->SetColor(color);
    _armorPoints->SetText(std::to_string(VisibleArmor));
    ShowLowHealthIndicator(low, false);
}

void Hero::OnArmorBarShown(bool shown) {
    engine::Transform& icons = _bonusIconsContainer->Transform();
    // The icons make room for the armour bar by moving from 52 to 75. Their x is kept.
    icons.SetAnchoredPosition({icons.AnchoredPosition().x, shown ? 75.0f : 52.0f});
    Character::OnArmorBarShown(shown);
}

void Hero::SetMana(int32_t mana, int32_t currentTurn) {
    // Sets the mark that the overload for records compares with. This one takes any turn, even an
    // earlier one.
    _lastManaUpdatedTurn = currentTurn;
    SetMana(mana);
}

void Hero::SetMana(const AttackInfo& record, int32_t currentTurn) {
    // A record of the same turn still counts. After the bar was set in turn 5, a record of turn 4
    // is dropped and one of turn 5 is used.
    if (currentTurn >= _lastManaUpdatedTurn) SetMana(record);
}

// ---- low health ----

bool Hero::HasLowHealth(int32_t health) const {
    // The limit itself is not low: of 1000 health, 299 counts and 300 does not. The test for an
    // instance comes first, so an empty card never asks for its maximum.
    return CharacterInstance && !MarkedAsDead &&
           static_cast<float>(health) / static_cast<float>(MaxHealth()) < LowHealthLimit;
}

void Hero::ShowLowHealthIndicator(bool show, bool forceAnimationIfNeeded) {
    // Stores the new state and compares it with the old one in a single step. Without a change the
    // pulse runs on undisturbed, unless the caller forces a restart.
    const bool changed = std::exchange(_showingLowHealthIndicator, show) != show;
    if (!changed && !forceAnimationIfNeeded) return;
    if (_lowHealthTask) _lowHealthTask->Kill();
    _lowHealthSliderFrame->Owner().SetActive(show);
    // The pulse may have been stopped at any shade of red, so the bar returns to white before the
    // sprite is chosen.
    _healthSliderFillImage->SetColor(Color::White);
    _healthSliderFillImage->SetSprite(show ? _lowHealthSprite : _normalHealthSprite);
    if (show) _lowHealthTask = TaskManager::Run("HeroLowHealth", this, PulseLowHealth());
}

Routine Hero::PulseLowHealth() {
    while (true) {
        co_yield Task::GenericTween(0.8f, [this](float phase) {
            // Two full waves fit into one tween of 0.8 seconds. At phase 1/8 the strength is 1,
            // with the bar fully red and the frame at half alpha. At 3/8 it is 0, with the bar
            // white and the frame opaque. Each tween starts and ends at 0.5, so repeats join
            // without a jump.
            const float strength = std::sin(phase * 4 * std::numbers::pi_v<float>) / 2 + 0.5f;
            _healthSliderFillImage->SetColor(Lerp(Color::White, engine::Palette::Get("red-dark"), strength));
            _lowHealthSliderFrame->SetAlpha(1 - strength / 2);
        });
        co_yield NextFrame{};
    }
}

// ---- the special ----

void Hero::EnableSpecialIfNeeded(Callback onUseHeroSpecial) {
    if (!CharacterInstance || !Instance().HasSpecialPower() || !HasFullMana() || MarkedAsDead) return;
    HighlightSpecial();
    // A hero who may be the target of an item keeps the click handler already set, though the
    // special is still shown as ready.
    if (!MarkedAsPossibleItemTarget()) OnClick = std::move(onUseHeroSpecial);
    ShowSpecialAsReady(true);
}

void Hero::OnHighlightSpecial() {
    ZorAudio::PlaySound(_manaFullSound);
    ComeToFront();
    AssetBundlesManager::RunLoadRoutine(BundledHeroData::LoadOrGetFromCache(Instance().IdConfig()));  // to lean in
}

void Hero::ShowNotification(TextKey textKey) {
    const double now = Clock::Current().Time();
    // One time serves all keys, so a different message is held back too. Dropped calls do not move
    // it: of calls at 0, 2 and 2.6 seconds, the first and third go on to the queue.
    if (_lastNotificationTimestamp && now - *_lastNotificationTimestamp < 2.5) return;
    _lastNotificationTimestamp = now;
    AddDamageText({.TextKey = std::move(textKey),
                   .Type = BattleTextType::Silenced,
                   .IsHeroText = true,
                   .IsInfoText = true,
                   .AnchoredPosition = {0, 120}});
}

// ---- motion ----

// Not while the row is being laid out: the order of the cards is their place then.
void Hero::ComeToFront() {
    const engine::LayoutGroup* row =
        Owner().Parent() ? static_cast<engine::LayoutGroup*>(Owner().Parent()->Get<engine::LayoutGroup>()) : nullptr;
    if (!row || !row->Enabled()) Owner().SetAsLastSibling();
}

void Hero::TriggerAttackJump() {
    // Triggering again during a jump starts it over, as OnFrame only counts the phase down.
    _attackJumpPhase = 1;
    ComeToFront();
}

void Hero::TriggerDodgeJump() {
    _dodgeJumpPhase = 1;
    ComeToFront();
}

void Hero::OnFrame() {
    Character::OnFrame();
    const float seconds = Clock::Current().UnscaledDeltaTime();
    // A phase runs from 1 to 0; what it moves goes out and comes back.
    const auto swing = [](float& phase, float step) {
        phase = std::max(phase - step, 0.0f);
        // Turns the falling phase into a way out and back: 0 at phase 1, 1 at 0.5 and 0 again at
        // 0. A phase at rest therefore moves nothing.
        return 1 - std::abs(0.5f - phase) * 2;
    };
    // The scale follows the finger by at most 1 per second, so going from 1 to 0.92 takes 0.08
    // seconds.
    _pressScale += std::clamp((IsPointerDown ? _pressedScale : 1) - _pressScale, -seconds, seconds);
    const float jump = swing(_attackJumpPhase, seconds / _attackJumpDuration);
    // A hit fades in 0.3 seconds. The card shakes sideways by less and less, and its drop shrinks
    // with the square of the phase: 24 at phase 1, 6 at phase 0.5.
    _hitPhase = std::max(_hitPhase - seconds / 0.3f, 0.0f);
    _card->Transform().SetAnchoredPosition(
        {10 * _hitPhase * std::sin(_hitPhase * 20), jump * _attackJumpDistance - 24 * _hitPhase * _hitPhase});
    // The dodge lasts half a second. The width shrinks to 0 halfway and grows back to 1.
    _card->Transform().SetLocalScale({1 - swing(_dodgeJumpPhase, 2 * seconds), 1, 1});

    float scale = _pressScale * Lerp(1.0f, _attackJumpScale, jump);
    if (ShowingFullManaGlow && !MarkedAsDead && !PreventManaPulse) {
        // The glow beats once every 1.5 seconds. Nothing happens in the first second, then the
        // card grows to 1.1 times its size at 1.25 and is back at 1.5.
        const float time = static_cast<float>(std::fmod(Clock::Current().UnscaledTime(), 1.5));
        scale *= 1 + 0.1f * std::max(1 - std::abs(time - 1.25f) * 4, 0.0f);
    }
    Transform().SetLocalScale({scale, scale, 1});
    // The exchange hands back the old pair while storing the new one, so the two are compared and
    // the texts are touched only after a change.
    if (CharacterInstance && std::exchange(_numbersShown, {VisibleHealth, VisibleArmor}) != _numbersShown)
        UpdateNumbers();
}

std::string Hero::ToString() const {
    const auto word = [](bool value) { return std::string(value ? "True" : "False"); };
    return "Hero id:" + (CharacterInstance ? Instance().IdConfig() : "") + ", health:" + std::to_string(VisibleHealth) +
           ", mana:" + std::to_string(VisibleMana) + ", marked as dead:" + word(MarkedAsDead) +
           ", null onClick:" + word(!OnClick) + ", special ready:" + word(ShowingSpecialAsReady) +
           ", full mana glow:" + word(ShowingFullManaGlow);
}

}  // namespace morvik
