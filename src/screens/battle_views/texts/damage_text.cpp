/*
 * Floats a number or a word over a battler and returns it to its pool. Take fetches a text, Show
 * dresses and places it and starts Animate, and a finalizer on that task puts it back. Numbers
 * over the same battler share a list in RisingNumbers; a new one raises the _lift of the older
 * ones in its column, and their own Animate lets _lifted follow. Prewarm sends one text through
 * the same dressing to have the glyphs ready.
 */
#include "screens/battle_views/texts/damage_text.h"

#include <map>
#include <ranges>

#include "core/support/clock.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/effects/effect_pool.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

namespace {

constexpr float ValueTravelDistance = 75, TextTravelDistance = 35;

// The numbers over each battler, the newest last.
std::map<int32_t, std::vector<engine::Handle<DamageText>>> RisingNumbers;

}  // namespace

COMPONENT_FIELDS(DamageText) = {FIELD(_text), FIELD(_icon), FIELD(_scaleUpCurve), FIELD(_healingIcon),
                                FIELD(_armorIcon)};

// Empties only the lists. Texts on their way finish as usual, but newer numbers no longer push
// them.
void DamageText::ForgetRising() { RisingNumbers.clear(); }

DamageText& DamageText::Take(const BattleClientConfiguration& config, engine::Object& parent) {
    return TakeFromPool<DamageText>(config.BattleOnlyConfig().Templates.DamageText, parent);
}

void DamageText::Prewarm(const BattleClientConfiguration& config, engine::Object& parent) {
    const TemplateRef& from = config.BattleOnlyConfig().Templates.DamageText;
    // Created before Take, which draws on the pool of the same template.
    PoolManager::CreatePool(from->Root(), 15);
    DamageText& text = Take(config, parent);
    // Size and outline come with dressing, so each word is warmed up in the type it is listed
    // with.
    const auto warmUp = [&](TextKey key, BattleTextType type) {
        text.Dress(config, {.TextKey = std::move(key), .Type = type});
        text._text->WarmUpCurrentText();
    };
    using enum BattleTextType;
    static constexpr std::pair<const char*, BattleTextType> Words[] = {{"battle.attack.heromissing", HeroMissing},
                                                                       {"battle.attack.critical", Crit},
                                                                       {"battle.attack.strong", Strong},
                                                                       {"battle.attack.weak", Weak},
                                                                       {"battle.reflect", Absorbed},
                                                                       {"battle.deflect", Counterattack},
                                                                       {"battle.miss", Dodge},
                                                                       {"battle.silenced", Silenced},
                                                                       {"battle.resist", Resist},
                                                                       {"battle.immune", Immune}};
    for (const auto& [key, type] : Words) warmUp(key, type);
    for (const BattleTextType type : {Normal, Crit, Weak, Strong}) warmUp(TextKey::Literal("0123456789"), type);
    PutBackInPool(text, from, false);
}

std::shared_ptr<Task> DamageText::Show(const BattleClientConfiguration& config, Vector2 position,
                                       const DamageTextParameters& parameters, engine::Object* layer) {
    // Has to precede PushOthersUp, which measures the font size set here.
    Dress(config, parameters);
    // Read before the text may move to the layer, so that numbers are grouped by battler and not
    // all together under the layer.
    const int32_t parentId = Owner().Parent()->InstanceId();
    const bool stacked = !parameters.IsHeroText && !parameters.IsInfoText;
    // A pooled text still holds the lift of its last use.
    _lift = _lifted = 0;
    Transform().SetAnchoredPosition(position);
    if (layer) Owner().SetParent(layer, engine::Object::Keep::WorldPlacement);
    Owner().SetAsLastSibling();
    // Follows the change of parent, so that the positions compared in there are measured in the
    // layer when there is one.
    if (stacked) PushOthersUp(RisingNumbers[parentId]);

    const auto task =
        TaskManager::Run("DamageText", this, Animate(parameters.IsInfoText ? TextTravelDistance : ValueTravelDistance));
    // Holds a handle and not a pointer, because the text may be gone when the task ends; then
    // there is nothing to put back.
    task->AddFinalizer(
        [text = engine::Handle<DamageText>(this), from = config.BattleOnlyConfig().Templates.DamageText, parentId] {
            std::erase(RisingNumbers[parentId], text);
            if (text) PutBackInPool(*text, from, false);
        });
    return task;
}

// Numbers come in two columns, left and right in turn. The new one takes the lowest place in its own.
void DamageText::PushOthersUp(std::vector<engine::Handle<DamageText>>& rising) {
    constexpr float Aside = 76, LineHeight = 0.86f;
    // Clears out destroyed texts first, as the lines below use the entries unchecked.
    std::erase_if(rising, [](const auto& text) { return !text; });
    _isLeft = rising.empty() || !rising.back()->_isLeft;
    Transform().SetAnchoredPosition(Transform().AnchoredPosition() + Vector2{_isLeft ? -Aside : Aside, 0});

    const auto height = [](const DamageText& text) { return LineHeight * static_cast<float>(text._text->FontSize()); };
    // The height from which the next older number must start. With font size 50 a line is 43: a
    // new number at 0 sends one at 20 up by 23 to 43, and the next must then reach 86.
    float lowest = Transform().AnchoredPosition().y + height(*this);
    // Goes from the newest to the oldest, so each push is passed on to the numbers above.
    for (const auto& other : std::views::reverse(rising)) {
        if (other->_isLeft != _isLeft) continue;
        // Where the other will be once its present push is done, not where it is now; otherwise a
        // push under way would be counted twice.
        const float goesTo = other->Transform().AnchoredPosition().y + other->_lift - other->_lifted;
        other->_lift += std::max(lowest - goesTo, 0.0f);
        lowest = std::max(lowest, goesTo) + height(*other);
    }
    // Added last, or it would push itself.
    rising.emplace_back(*this);
}

void DamageText::Dress(const BattleClientConfiguration& config, const DamageTextParameters& parameters) {
    const BattleTextData& look = config.GetBattleTextData(parameters.Type);
    // A word stands beside its number, and is the smaller of the two.
    _text->SetFontSize(parameters.IsInfoText ? std::min(look.TextSize, 44) : look.TextSize);
    StyledText::ApplyEffect(*_text, EffectType::OutlineStronger);
    _text->SetColor(look.BaseTextColor);
    _text->SetGradientTopColor(look.TopGradientColor);
    _text->SetKey(parameters.TextKey);
    // A MaxWidth of 0 leaves the width as it is.
    if (parameters.MaxWidth > 0) Transform().SetSize(engine::Axis::Horizontal, static_cast<float>(parameters.MaxWidth));

    _icon->SetSprite(IconOf(config, parameters));
    // The last use ended faded out.
    Get<engine::CanvasGroup>()->SetAlpha(1);
    _icon->Owner().SetActive(_icon->Sprite() != nullptr);
    // Moves the text right by half an icon, so that the pair is centered as a whole. With an icon
    // 40 wide and a text of 100, the text sits at 20 and the icon at -50, which together reach
    // from -70 to 70.
    const float half = _icon->Sprite() ? _icon->Transform().Size().x / 2 : 0;
    _text->Transform().SetAnchoredPosition({half, 0});
    if (_icon->Sprite())
        _icon->Transform().SetAnchoredPosition({-std::min(_text->PreferredWidth(), Transform().Size().x) / 2, 0});
}

// The first match wins: the icon of a known status effect, then friendly armor, then healing, and
// last the icon asked for, where MissingGraphics means none.
SpriteRef DamageText::IconOf(const BattleClientConfiguration& config, const DamageTextParameters& parameters) const {
    if (const auto* effect = FindClientData(config.StatusEffectsClientData(), parameters.StatusEffectId))
        return effect->Icon;
    if (parameters.Type == BattleTextType::Armor && parameters.IsFriendlyEffect) return _armorIcon;
    if (parameters.Type == BattleTextType::Healing) return _healingIcon;
    return parameters.Icon == IconType::MissingGraphics ? nullptr : CommonIcons::GetIcon(parameters.Icon);
}

Routine DamageText::Animate(float travelDistance) {
    co_yield Task::GenericTween(0.15f,
                                [this](float phase) { Transform().SetLocalScale(_scaleUpCurve.Evaluate(phase)); });
    // Taken after the pop, during which the text stays in place; a push that arrives meanwhile
    // only adds to _lift and is made up for below.
    const Vector2 start = Transform().AnchoredPosition();
    co_yield Task::GenericTween(Duration, [this, start, travelDistance](float phase) {
        constexpr float PushSpeed = 16;
        // Covers a share of the remaining way in each frame, about 27% at 60 frames a second. The
        // cap keeps a long frame from overshooting.
        _lifted += (_lift - _lifted) * std::min(PushSpeed * Clock::Current().UnscaledDeltaTime(), 1.0f);
        Transform().SetAnchoredPosition(start + Vector2{0, travelDistance * phase + _lifted});
        // Opaque for the first 66% of the time, half gone at 83%.
        Get<engine::CanvasGroup>()->SetAlpha(1 - std::clamp((phase - 0.66f) / 0.34f, 0.0f, 1.0f));
    });
}

}  // namespace morvik
