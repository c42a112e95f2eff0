/*
 * Holds what a battle character's view does whatever its kind: binding it to a rules instance,
 * combining its colours, and turning pointer events into clicks and long presses. Init binds the
 * view and resets it for reuse; Forget stops its tasks and unbinds it, after which no click is
 * delivered. Colours from several owners are kept in _mainColors and merged into one when the list
 * changes, while the ethereal pulse works through MainColorOverride. ShowAsTarget swaps the click
 * handlers while a target is being chosen.
 */
#include "screens/battle_views/battlers/character.h"

#include <numbers>

#include "client/content/bundles/asset_bundles_manager.h"
#include "client/content/bundles/bundled_audio_data.h"
#include "core/support/clock.h"
#include "engine/drawing/image.h"
#include "engine/layout/slider.h"
#include "engine/scene/field_types.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/model/heroes/configuration/costume_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "screens/battle/hud/battle_widgets.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/toolkit/widgets/bars/animated_slider.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

// Code that uses an OPTIONAL_FIELD has to test it first, as Init does with
// _heroTalentNotification.
COMPONENT_FIELDS(Character) = {
    FIELD(Image),
    FIELD(_targetIndicator),
    FIELD(_statusEffectsGrid),
    FIELD(MinionsList),
    FIELD(LifeSlider),
    OPTIONAL_FIELD(ReducedMaxLifeSlider),
    FIELD(ManaSlider),
    FIELD(ManaContainer),
    FIELD(_healthSliderFillImage),
    FIELD(_decreaseTrail),
    FIELD(_increaseTrail),
    OPTIONAL_FIELD(ArmorIcon),
    FIELD(ArmorSlider),
    FIELD(ManaSliderFillImage),
    FIELD(TextsTransform),
    FIELD(DamageInfoTransform),
    OPTIONAL_FIELD(_heroTalentNotification),
    OPTIONAL_FIELD(_fullManaFlashHighlight),
    OPTIONAL_FIELD(_fullManaHighlight),
    FIELD(_armorDepleted),
    FIELD(_armorShatteredSound),
    OPTIONAL_FIELD(SpecialPowerIndicator),
};

// Keeps pointers to the instance and both configurations, so they must outlive their use by the
// view. It may run again on the same view; old status effects and minions are removed before new
// ones are made.
void Character::Init(const morvik::CharacterInstance& instance, const BattleClientConfiguration& clientConfig,
                     const BattleConfiguration& battleConfig, float columnSize, bool isNewReplacement,
                     bool isBattleStart) {
    CharacterInstance = &instance;
    _clientConfig = &clientConfig;
    _battleConfig = &battleConfig;
    ColumnSize = columnSize;
    IsPointerDown = _isLongPress = _isClickDiscarded = false;
    _texts.Pending.clear();
    // Parts found in the previous character's art must not be returned for the new one.
    _descendantCache.clear();
    MainColorOverride = DefaultColor;

    PreloadSound(_armorShatteredSound);
    InitHighlights();
    InitBars(isNewReplacement, isBattleStart);
    RemoveAllStatusEffects(false, true);
    _removedStatusEffectKeys.clear();
    RemoveAllMinions();
    if (_heroTalentNotification) _heroTalentNotification->Init(instance.HeroClass());
    CreateMinionsIfNeeded();
    AddStatusEffectsIfNeeded();
}

// The tasks are killed before CharacterInstance is cleared, since they work on this view; the
// ethereal pulse would otherwise not end by itself.
void Character::Forget() {
    TaskManager::KillAllWithTag(AddStatusEffectTag);
    for (const auto& task : {_possessionPulse, _animateEtherealTask, _texts.Showing}) {
        if (task) task->Kill();
    }
    CharacterInstance = nullptr;
    OnClick = OnLongPress = nullptr;
}

// IsEnemy and IsAlive answer false without a character; the queries that go through Instance()
// need one to be bound.
bool Character::IsEnemy() const { return CharacterInstance && CharacterInstance->IsEnemy(); }
bool Character::IsHero() const { return Instance().IsHero(); }
bool Character::IsBoss() const { return Instance().IsBoss(); }
bool Character::IsAlive() const { return CharacterInstance && CharacterInstance->IsAlive(); }
ElementType Character::Element() const { return Instance().Element(); }
int32_t Character::Index() const { return Instance().Index; }
int32_t Character::MaxMana() const { return Instance().MaxMana; }
int32_t Character::MaxHealth() const { return Instance().MaxHealth; }
int32_t Character::MaxArmor() const { return Instance().MaxArmor; }

bool Character::ShouldRevive(const SpecialActions& sideEffects) const {
    return std::ranges::any_of(sideEffects, [this](const SpecialAction& effect) {
        return effect->SpecialEffect == SpecialEffectType::ReviveFromDeath && effect->Target == CharacterInstance;
    });
}

void Character::ShowBonusIcons(engine::Image& family, engine::Image& costumeBonus,
                               const CostumeConfiguration& costumes) {
    const morvik::CharacterInstance& instance = Instance();
    const SpriteRef familyIcon =
        instance.HasFamily() ? _clientConfig->GetFamilyIcon(instance.Families().back()) : nullptr;
    family.SetSprite(familyIcon);
    family.Owner().SetActive(familyIcon != nullptr);
    costumeBonus.Owner().SetActive(instance.HasCostumeBonus());
    if (!instance.HasCostumeBonus()) return;
    const bool isMax = costumes.HasMaxLevelCostumeBonus(instance.GetCostumeBonusLevel(), instance.Rarity(),
                                                        instance.CostumeBonusesId(), instance.MaxLevelCostumeBonusId());
    costumeBonus.SetSprite(CommonIcons::GetIcon(isMax ? IconType::CostumeBonusMax : IconType::CostumeBonus));
}

void Character::PreloadSpecials() const {
    if (const CharacterSpecialInstance* special = Instance().GetCurrentSpecial())
        BundledSpecialData::LoadAsync(special->Id());
    for (const std::string& family : Instance().Families()) {
        const std::string& specialId = BattleRules().Families.Item(family)->FamilySpecialId;
        if (!specialId.empty()) BundledSpecialData::LoadAsync(specialId);
    }
}

// Before the bundles are ready the request is dropped here, not queued.
void Character::PreloadSound(const std::string& group) {
    if (AssetBundlesManager::IsReady()) BundledAudioData::LoadAsync(group, BundledAudioType::SoundEffect);
}

// ---- colours ----

void Character::SetMainColor(AnimationRoot& owner, Color color) {
    if (CharacterInstance && MarkedAsDead && CharacterInstance->IsGhost()) return;
    const auto entry = std::ranges::find(_mainColors, owner.InstanceId(), &std::pair<int32_t, Color>::first);
    if (entry == _mainColors.end()) {
        _mainColors.emplace_back(owner.InstanceId(), color);
    } else {
        // One entry per owner: a second colour replaces the first instead of multiplying with it.
        entry->second = color;
    }
    ShowCombinedColor();
}

void Character::ReleaseColor(AnimationRoot& owner) {
    if (std::erase_if(_mainColors, [&](const auto& entry) { return entry.first == owner.InstanceId(); }))
        ShowCombinedColor();
}

void Character::ReleaseAllColors() {
    _mainColors.clear();
    ShowCombinedColor();
}

// The colours multiply; their strengths, counted from the neutral 0.5, add up.
void Character::ShowCombinedColor() {
    Color combined = NeutralColor;
    // Clamping waits until the sum is complete, so a weak colour can offset strong ones: alphas
    // 0.9, 0.9 and 0.2 give 0.5 + 0.4 + 0.4 - 0.3 = 1, where clamping at each step would give 0.7.
    // WithAlpha also replaces the product of the alphas.
    for (const auto& [owner, color] : _mainColors) combined = (combined * color).WithAlpha(combined.a + color.a - 0.5f);
    SetMainColor(combined.WithAlpha(std::clamp(combined.a, 0.0f, 1.0f)));
}

void Character::Flash(std::string debugId, Color color, float duration, std::vector<TaskTag> tags) {
    TaskManager::Run(std::move(debugId), this,
                     Task::GenericTween(duration,
                                        [this, color](float phase) {
                                            // Alpha falls from 1 at the start to 0.75 halfway and
                                            // nears 0.5, the neutral strength, so the last step to
                                            // NeutralColor is small.
                                            SetMainColor(phase < 1 ? color.WithAlpha(1 - phase / 2) : NeutralColor);
                                        }),
                     std::move(tags));
}

// The running pulse itself is the state: it is compared with IsEthereal, so repeated calls change
// nothing until the two differ.
void Character::UpdateCharacter() {
    if (!Instance().HasSpecialPower()) return;
    const bool shown = _animateEtherealTask && _animateEtherealTask->IsAlive();
    if (shown == Instance().IsEthereal()) return;
    if (!shown) {
        _animateEtherealTask = TaskManager::Run("Ethereal", this, AnimateEthereal());
        return;
    }
    // Killed first, so the pulse cannot write over the fade. The fade starts from the colour the
    // pulse had reached, captured when the lambda is made.
    _animateEtherealTask->Kill();
    TaskManager::Run("EtherealOff", this, Task::GenericTween(0.5f, [this, from = MainColorOverride](float phase) {
                         if (MarkedAsDead) return;
                         MainColorOverride = phase < 1 ? Lerp(from, DefaultColor, phase) : DefaultColor;
                         ShowCombinedColor();
                     }));
}

Routine Character::AnimateEthereal() {
    while (true) {
        co_yield Task::GenericTween(3, [this](float phase) {
            // The sine term runs from 0.5 at phase 0 to 1 at phase 0.5 and back to 0.5, so the
            // rounds join without a jump and the blend stays at least halfway to EtherealColor.
            // The loop ends only when its task is killed.
            MainColorOverride =
                Lerp(Color{0, 0, 0, 0.35f}, EtherealColor, std::sin(phase * std::numbers::pi_v<float>) / 2 + 0.5f);
            ShowCombinedColor();
        });
        co_yield NextFrame{};
    }
}

namespace {

// Searches depth first: a child's whole subtree comes before its next sibling, so with equal names
// the earlier branch wins. The parent itself is not tested.
engine::Object* FindPartNamed(const engine::Object& parent, const std::string& name) {
    for (engine::Object* child : parent.Children()) {
        if (child->Name() == name) return child;
        if (engine::Object* found = FindPartNamed(*child, name)) return found;
    }
    return nullptr;
}

}  // namespace

engine::Object* Character::GetDescendant(const std::string& name) {
    if (!_descendantCache.contains(name) && ArtRoot()) _descendantCache[name] = FindPartNamed(*ArtRoot(), name);
    return _descendantCache[name].Get();
}

// ---- being chosen ----

void Character::ShowAsTarget(bool isPossibleTarget, Callback onSelectAsTarget,
                             std::function<void()> onClickUntargetedCharacter) {
    _targetIndicator->SetActive(isPossibleTarget);
    // No long press while a target is being chosen; HideTargetIndicator does not put the handler
    // back, so it must be set again.
    OnLongPress = nullptr;
    OnClick = isPossibleTarget ? std::move(onSelectAsTarget) : nullptr;
    if (isPossibleTarget || !onClickUntargetedCharacter) return;
    OnClick = [onClickUntargetedCharacter](Character&, const morvik::CharacterInstance&) {
        onClickUntargetedCharacter();
    };
}

void Character::HideTargetIndicator() {
    _targetIndicator->SetActive(false);
    OnClick = nullptr;
}

bool Character::MarkedAsPossibleItemTarget() const { return _targetIndicator->Active(); }
Vector3 Character::TargetIndicatorPosition() const { return _targetIndicator->Transform().Position(); }

void Character::OnPointerDown(engine::PointerEvent&) {
    IsPointerDown = true;
    _isLongPress = _isClickDiscarded = false;
    _pointerDownTime = Clock::Current().UnscaledTime();
}

// A press of 0.3 seconds is a long one; until 0.5 seconds its release is still a tap.
void Character::OnFrame() {
    // Without a long press handler the time is not checked, so even a slow press stays a click.
    if (!IsPointerDown || _isClickDiscarded || !OnLongPress || !CharacterInstance) return;
    const double held = Clock::Current().UnscaledTime() - _pointerDownTime;
    _isClickDiscarded = held > 0.5;
    // Held for 0.4 seconds, the handler has run and the release still clicks; held for 0.6, the
    // click is discarded. The exchange lets the handler run once per press.
    if (held <= 0.3 || std::exchange(_isLongPress, true)) return;
    // Copied, because the handler may replace OnLongPress while it runs.
    const Callback handler = OnLongPress;
    handler(*this, Instance());
}

void Character::OnPointerClick(engine::PointerEvent&) {
    IsPointerDown = false;
    // Comes before OnClick is read, so a long press is closed first and the click uses whatever
    // handler is set after that.
    CancelLongPressIfNeeded();
    const Callback handler = OnClick;
    if (!std::exchange(_isClickDiscarded, false) && handler && CharacterInstance) handler(*this, Instance());
}

void Character::OnPointerExit(engine::PointerEvent&) {
    if (std::exchange(IsPointerDown, false)) CancelLongPressIfNeeded();
}

void Character::CancelLongPressIfNeeded() {
    const std::function<void()> handler = OnCancelLongPress;
    // The flag is set only once a long press has been reported, so a short tap does not trigger
    // the cancel handler.
    if (std::exchange(_isLongPress, false) && handler) handler();
}

}  // namespace morvik
