// The numbers and words that rise over a battler, one after the other.
#include "core/support/clock.h"
#include "rules/battle/characters/character_instance.h"
#include "screens/battle/hud/battle_widgets.h"
#include "screens/battle_views/battlers/character.h"
#include "screens/battle_views/texts/damage_text.h"
#include "ui/presentation/client_data/battle_client_configuration.h"

namespace morvik {

namespace {

// One row ties a notification to its text key and to the type of its rising text. The type does
// more than style the text, since IsThrottled compares types and not keys. Missed and Misfired
// both have the type Miss, so a misfire that comes up 0.5 seconds after a miss is dropped although
// its word differs.
struct Notice {
    AttackNotificationType Notification;
    const char* Key;
    BattleTextType Type;
};

// ShowNotice searches this table from the top and takes the first match, so a second row for the
// same notification would have no effect. A notification without a row shows no text. Ethereal has
// none, and Hero::Hit sends it to ShowEthereal instead.
constexpr Notice Notices[] = {
    {AttackNotificationType::Missed, "battle.miss", BattleTextType::Miss},
    {AttackNotificationType::Misfired, "battle.misfire", BattleTextType::Miss},
    {AttackNotificationType::Dodged, "battle.dodge", BattleTextType::Dodge},
    {AttackNotificationType::Countered, "battle.deflect", BattleTextType::Counterattack},
    {AttackNotificationType::Reflected, "battle.reflect", BattleTextType::Absorbed},
    {AttackNotificationType::SoulConnectReflect, "battle.soul_connect_reflect", BattleTextType::Absorbed},
    {AttackNotificationType::Resisted, "battle.resist", BattleTextType::Resist},
    {AttackNotificationType::Protected, "battle.protected", BattleTextType::Protected},
    {AttackNotificationType::SupportAttack, "battle.support_attack", BattleTextType::Crit},
    {AttackNotificationType::Immune, "battle.immune", BattleTextType::Immune},
    {AttackNotificationType::Taunt, "battle.taunt", BattleTextType::Taunt},
    {AttackNotificationType::Cursed, "battle.cursed", BattleTextType::Cursed},
    {AttackNotificationType::Reincarnation, "battle.reincarnation", BattleTextType::Reincarnation},
    {AttackNotificationType::Resurrection, "battle.reincarnation", BattleTextType::Reincarnation},
    {AttackNotificationType::Critical, "battle.attack.critical", BattleTextType::Crit},
    {AttackNotificationType::Stealth, "battle.stealth", BattleTextType::Dodge},
    {AttackNotificationType::BuffAmplified, "battle.buff_amplified", BattleTextType::Buff},
    {AttackNotificationType::DebuffAmplified, "battle.buff_amplified", BattleTextType::Cursed},
    {AttackNotificationType::HealArmorReap, "battle.healandarmorreap", BattleTextType::Absorbed},
    {AttackNotificationType::LowHealth, "battle.lowhealth", BattleTextType::Absorbed},
    {AttackNotificationType::DebuffReturn, "battle.debuffreturn", BattleTextType::Absorbed},
    {AttackNotificationType::Blocked, "battle.blocked", BattleTextType::Blocked},
    {AttackNotificationType::HunterStun, "battle.hunter_stun", BattleTextType::HunterStun},
    {AttackNotificationType::FamilyBonus, "battle.family_bonus_notification", BattleTextType::Blocked},
    {AttackNotificationType::LevelProperty, "battle.level_property_notification", BattleTextType::Blocked},
};

}  // namespace

void Character::ShowNotice(AttackNotificationType notification, int32_t column, bool isChainStrikeMiss) {
    const Notice* notice = std::ranges::find(Notices, notification, &Notice::Notification);
    if (notice == std::end(Notices)) return;
    // The 120 is added to the stack offset from PlaceText. A hero's first text is moved by -50, so
    // a raised "battle.deflect" stands at 70 instead of -50.
    const bool isRaised = notification == AttackNotificationType::Countered && !IsEnemy();
    AddDamageText({.TextKey = notice->Key,
                   .Type = notice->Type,
                   .Column = column,
                   .IsHeroText = !IsEnemy(),
                   .IsInfoText = true,
                   .IsChainStrikeMiss = isChainStrikeMiss,
                   .AnchoredPosition = {0, isRaised ? 120.0f : 0}});
    // The jump does not wait for the queue. It starts at once, even if the word comes later or is
    // throttled.
    if (notification == AttackNotificationType::Dodged) TriggerDodgeJump();
}

// Says "hero.ethereal" for a battler that carries ReviveOnDeath and "hero.revive" for one that
// does not. With allowGhosts false the first case stays silent and leaves the turn counter alone,
// while the second is shown either way.
void Character::ShowEthereal(int32_t column, bool allowGhosts) {
    const bool willRise = Instance().HasStatusEffect(StatusEffectType::ReviveOnDeath);
    if (willRise && !allowGhosts) return;
    if (willRise) UpdateTurnsToRevive(true);
    ShowInfo(willRise ? "hero.ethereal" : "hero.revive", BattleTextType::Crit, column);
}

void Character::ShowPassiveSkill() { ShowInfo("battle.passive", BattleTextType::Protected); }

void Character::ShowTalent() {
    if (_heroTalentNotification) _heroTalentNotification->Show();
}

// Words go through here as info texts, which makes them subject to the throttle in IsThrottled. On
// an enemy it also gives them their own parent and stack.
void Character::ShowInfo(TextKey key, BattleTextType type, int32_t column) {
    AddDamageText(
        {.TextKey = std::move(key), .Type = type, .Column = column, .IsHeroText = !IsEnemy(), .IsInfoText = true});
}

// Numbers are not info texts, so they are never throttled: two hits of 50 in a row show 50 twice.
void Character::ShowValue(int32_t points, BattleTextType type, int32_t column, const std::string& statusEffectId,
                          IconType icon, bool isFriendly) {
    AddDamageText({.TextKey = TextKey::Literal(std::to_string(points)),
                   .Type = type,
                   .Column = column,
                   .IsHeroText = !IsEnemy(),
                   .StatusEffectId = statusEffectId,
                   .Icon = icon,
                   .IsFriendlyEffect = isFriendly});
}

// The first poison or heat effect in the list decides the icon. Effects of another class give a
// null cast and are passed over, as are other stage properties. MissingGraphics is the answer when
// nothing matched.
IconType Character::GetStagePropertyIcon(const SpecialActions& sideEffects) {
    for (const SpecialAction& effect : sideEffects) {
        const auto* stage = dynamic_cast<const StagePropertyActionInfo*>(effect.get());
        if (stage && stage->StageProperty == StagePropertyType::Poison) return IconType::StagePropertyPoison;
        if (stage && stage->StageProperty == StagePropertyType::Heat) return IconType::StagePropertyHeat;
    }
    return IconType::MissingGraphics;
}

// ---- the queue ----

void Character::AddDamageText(DamageTextParameters parameters) { Enqueue(_texts, std::move(parameters)); }

// A task that was cut short, as by hiding the view, is not alive: the next text starts a new one.
void Character::Enqueue(TextQueue& queue, DamageTextParameters parameters) {
    // A text for a hidden battler is dropped, not kept for later.
    if (!Owner().ActiveInTree()) return;
    // The running task looks at Pending again after each wait, so it picks up what is appended
    // here. It is still alive during the wait after its last text, which keeps the delay between
    // that text and a new one.
    if (queue.Showing && queue.Showing->IsAlive()) return queue.Pending.push_back(std::move(parameters));
    // Assigning the whole queue also throws away texts left over from a task that was cut short.
    // It has to be filled before the task runs, because the routine ends as soon as it finds the
    // queue empty.
    queue.Pending = {std::move(parameters)};
    queue.Showing = TaskManager::Run("DamageTexts", this, ShowPendingDamageTexts(&queue));
}

Routine Character::ShowPendingDamageTexts(TextQueue* queue) {
    while (!queue->Pending.empty()) {
        // The text is taken out before the throttle check. Otherwise the continue below would meet
        // the same text again without end.
        DamageTextParameters text = std::move(queue->Pending.front());
        queue->Pending.pop_front();
        if (IsThrottled(text)) continue;
        // Only a word that is really shown sets the time, so dropped ones do not prolong the
        // silence. With the same type coming up at 0, 0.5 and 0.9 seconds, the second is dropped
        // and the third is shown.
        if (text.IsInfoText) _infoTextToLastShownTimeStamp[text.Type] = Clock::Current().Time();

        const bool isWordOfEnemy = text.IsInfoText && !text.IsHeroText;
        engine::Object& parent = isWordOfEnemy ? *DamageInfoTransform : *TextsTransform;
        // The flag serves as index 0 or 1, so words over an enemy and all other texts are counted
        // in separate stacks.
        auto& rising = _risingTexts[isWordOfEnemy];
        // Finished texts have to go first, because the size of the list decides how far the new
        // text is moved.
        std::erase_if(rising, [](const std::shared_ptr<Task>& task) { return !task->IsAlive(); });
        text.MaxWidth = static_cast<int32_t>(parent.Transform().Size().x);
        const Vector2 place = PlaceText(text, static_cast<int32_t>(rising.size()) + 1);
        rising.push_back(DamageText::Take(*_clientConfig, parent).Show(*_clientConfig, place, text, TextLayer()));
        co_yield WaitForUnscaledSeconds(text.NextTextDelay);
    }
}

// Above all battlers and their effects, where the screen has such a layer.
engine::Object* Character::TextLayer() const {
    // Starts at the parent and takes the nearest ancestor that can find the layer. The result may
    // be null.
    for (engine::Object* above = Owner().Parent(); above; above = above->Parent()) {
        if (engine::Object* layer = above->Find("FloatingTexts")) return layer;
    }
    return nullptr;
}

// The same word is not said twice in 0.8 seconds; the names of status effects differ, and always show.
bool Character::IsThrottled(const DamageTextParameters& text) const {
    using enum BattleTextType;
    const bool namesEffect =
        text.Type == Buff || text.Type == Debuff || text.Type == StackBuff || text.Type == StackDebuff;
    if (!text.IsInfoText || text.IsChainStrikeMiss || namesEffect) return false;
    const auto last = _infoTextToLastShownTimeStamp.find(text.Type);
    // A type that has not been shown yet passes, and so does one shown exactly 0.8 seconds ago.
    return last != _infoTextToLastShownTimeStamp.end() && Clock::Current().Time() - last->second < 0.8;
}

// Texts that are shown together stand in a stack.
Vector2 Character::PlaceText(const DamageTextParameters& text, int32_t stacked) const {
    // A hero's texts stack by -50, an enemy's words by 60, and an enemy's numbers are not moved at
    // all. The count wraps after four: an enemy's first to fourth words stand at 60, 120, 180 and
    // 240, and the fifth is back at 60.
    const float step = text.IsHeroText ? -50 : text.IsInfoText ? 60 : 0;
    return text.AnchoredPosition + Vector2{0, step * static_cast<float>((stacked - 1) % 4 + 1)};
}

}  // namespace morvik
