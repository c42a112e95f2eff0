#include "screens/battle_views/texts/damage_text.h"

#include <deque>
#include <map>

#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/effects/effect_pool.h"
#include "ui/toolkit/animation/ui_math.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

namespace {

constexpr float ValueTravelDistance = 75, TextTravelDistance = 35;

// Where the last numbers of each parent began, so that the next ones begin elsewhere.
std::map<int32_t, std::deque<Vector2>> ParentToLastRandoms;

// How far a place is from the nearest number, in the widths and heights of one.
float RoomAt(Vector2 place, const std::deque<Vector2>& taken) {
    float room = INFINITY;
    for (const Vector2 other : taken)
        room = std::min(room, std::max(std::abs(place.x - other.x) / 135, std::abs(place.y - other.y) / 75));
    return room;
}

// The first draw that covers no other number, or else the one that covers least.
Vector2 DrawStartOffset(int32_t parentId) {
    constexpr size_t MaxRandomCache = 5;
    std::deque<Vector2>& taken = ParentToLastRandoms[parentId];
    Vector2 best;
    float mostRoom = -1;
    for (int32_t draw = 0; draw <= 20 && mostRoom < 1; draw++) {
        const Vector2 place{UiMath::RandomRange(-100, 100), UiMath::RandomRange(-70, 120)};
        if (const float room = RoomAt(place, taken); room > mostRoom) {
            mostRoom = room;
            best = place;
        }
    }
    taken.push_back(best);
    if (taken.size() > MaxRandomCache) taken.pop_front();
    return best;
}

}  // namespace

COMPONENT_FIELDS(DamageText) = {FIELD(_text), FIELD(_icon), FIELD(_scaleUpCurve), FIELD(_healingIcon),
                                FIELD(_armorIcon)};

void DamageText::ClearRandomsCache() { ParentToLastRandoms.clear(); }

DamageText& DamageText::Take(const BattleClientConfiguration& config, engine::Object& parent) {
    return TakeFromPool<DamageText>(config.BattleOnlyConfig().Templates.DamageText, parent);
}

void DamageText::Prewarm(const BattleClientConfiguration& config, engine::Object& parent) {
    const TemplateRef& from = config.BattleOnlyConfig().Templates.DamageText;
    PoolManager::CreatePool(from->Root(), 15);
    DamageText& text = Take(config, parent);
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
    Dress(config, parameters);
    const int32_t parentId = Owner().Parent()->InstanceId();
    const bool scattered = !parameters.IsHeroText && !parameters.IsInfoText;
    Transform().SetAnchoredPosition(scattered ? position + DrawStartOffset(parentId) : position);
    if (layer) Owner().SetParent(layer, engine::Object::Keep::WorldPlacement);
    Owner().SetAsLastSibling();

    const auto task =
        TaskManager::Run("DamageText", this, Animate(parameters.IsInfoText ? TextTravelDistance : ValueTravelDistance));
    task->AddFinalizer([text = engine::Handle<DamageText>(this), from = config.BattleOnlyConfig().Templates.DamageText,
                        parentId, scattered] {
        if (scattered && !ParentToLastRandoms[parentId].empty()) ParentToLastRandoms[parentId].pop_front();
        if (text) PutBackInPool(*text, from, false);
    });
    return task;
}

void DamageText::Dress(const BattleClientConfiguration& config, const DamageTextParameters& parameters) {
    const BattleTextData& look = config.GetBattleTextData(parameters.Type);
    // A word stands beside its number, and is the smaller of the two.
    _text->SetFontSize(parameters.IsInfoText ? std::min(look.TextSize, 44) : look.TextSize);
    StyledText::ApplyEffect(*_text, EffectType::OutlineStronger);
    _text->SetColor(look.BaseTextColor);
    _text->SetGradientTopColor(look.TopGradientColor);
    _text->SetKey(parameters.TextKey);
    if (parameters.MaxWidth > 0) Transform().SetSize(engine::Axis::Horizontal, static_cast<float>(parameters.MaxWidth));

    _icon->SetSprite(IconOf(config, parameters));
    Get<engine::CanvasGroup>()->SetAlpha(1);
    _icon->Owner().SetActive(_icon->Sprite() != nullptr);
    const float half = _icon->Sprite() ? _icon->Transform().Size().x / 2 : 0;
    _text->Transform().SetAnchoredPosition({half, 0});
    if (_icon->Sprite())
        _icon->Transform().SetAnchoredPosition({-std::min(_text->PreferredWidth(), Transform().Size().x) / 2, 0});
}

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
    const Vector2 start = Transform().AnchoredPosition();
    co_yield Task::GenericTween(Duration, [this, start, travelDistance](float phase) {
        Transform().SetAnchoredPosition(start + Vector2{0, travelDistance * phase});
        Get<engine::CanvasGroup>()->SetAlpha(1 - std::clamp((phase - 0.66f) / 0.34f, 0.0f, 1.0f));
    });
}

}  // namespace morvik
