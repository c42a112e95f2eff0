/*
 * Fills the weapon card from its view config and the current rules. OnPrepare sets what stays the
 * same for one weapon, such as icons, bonuses, passive and status effect, while OnRefresh redoes
 * the level bar and the disassemble button. Parts are found by path in the card's layout, so a
 * renamed part must be renamed here too. Taps on the disassemble button go to the activity, and
 * swipes open the card of the next weapon through ShowRosterWeaponCard. The choice of which detail
 * panels are visible depends on what the bonus, passive and status effect steps report back.
 */
#include "screens/weapons/card/weapon_card_view.h"

#include "client/content/localisation/descriptions/composite_texts.h"
#include "client/content/localisation/descriptions/special_description_helper.h"
#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/runtime/inject.h"
#include "engine/drawing/image.h"
#include "engine/layout/slider.h"
#include "rules/battle/characters/status_effects/modifiers/stat_modifiers.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/state/game_progress.h"
#include "screens/cards/card_scroller_selector.h"
#include "screens/heroes/upgrade/upgrade_showcase.h"
#include "screens/weapons/card/owned_weapons.h"
#include "screens/weapons/card/weapon_card_activity.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/portraits/individual_stats.h"
#include "ui/presentation/tooltips/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/bars/animated_value_field.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(WeaponCardView) = {};

namespace {

// The order is the order of display and also the priority: when there are more non-zero stats than
// boxes, the later ones are left out.
constexpr CharacterStat WeaponBonusStats[] = {
    CharacterStat::CriticalDamageIncrement,
    CharacterStat::CriticalChance,
    CharacterStat::Mana,
    CharacterStat::ArmorDamage,
    CharacterStat::Resistance,
    CharacterStat::Dodge,
    CharacterStat::Health,
    CharacterStat::Accuracy,
    CharacterStat::ArmorPiercing,
};

}  // namespace

// The cast is unchecked, so this view may only be prepared by a WeaponCardActivity, which passes
// itself in its Prepare.
WeaponCardActivity& WeaponCardView::WeaponScreen() const { return static_cast<WeaponCardActivity&>(Screen()); }

void WeaponCardView::PrepareElementData(const ElementClientData& elementData) {
    // The base colours its own parts first; the lines below add those that only the weapon card
    // has.
    AbstractCardView::PrepareElementData(elementData);
    const CardData& look = elementData.CardData;
    Picture("FrontGround/Background").SetColor(look.WeaponBackgroundGradient);
    Picture("FrontGround/Background/Rays").SetColor(look.LightGradient.WithAlpha(0.25f));
    Picture("FrontGround/Background/Glow").SetColor(look.LightGradient.WithAlpha(0.65f));
    Picture("FrontGround/Background/Floor").SetColor(look.LightGradient.WithAlpha(0.5f));
    Picture("Front/Details/Passive/Border").SetColor(look.TintColor);
    for (const char* path : {"Front/Details/Masterwork/Description", "Front/Details/Masterwork/BattlesLeft"})
        Label(path).SetColor(look.TextColor);
}

// Sets every part either way, shown or hidden, so that nothing of an earlier weapon is left when
// the view is prepared again.
void WeaponCardView::OnPrepare() {
    const WeaponConfiguration& weapon = Weapon().Config();
    Show("Front/Icons/Trainer", weapon.IsTrainer);
    OnTooltip("Front/Icons/Trainer",
              [this](engine::Transform& rect) { ShowTrainerWeaponTooltip(Screen().Manager(), rect); });
    OnTooltip("Front/Rarity", [this](engine::Transform& rect) {
        ShowWeaponStarsWithPromotionTooltip(Screen().Manager(), rect, Weapon().Ascension(), Weapon().MaxAscension());
    });
    ShowDisclaimers(IsWeaponOfTheMonth(),
                    weapon.IsTrainer ? "weapons.card.trainerdisclaimer" : "weapons.card.disclaimer");
    ShowFamily();
    // The overlay has to start hidden, because the swipe handler in OnEnter ignores swipes while
    // it is active.
    ShowLoadingIndicator(false);

    Show("Front/Details/Bonuses", ShowBonusStats() > 0);
    // Both are called in any case, as each also fills or hides its own panel. Joining the calls
    // with && would skip the second for a weapon without a passive.
    const bool hasPassive = ShowPassive(), isBoosted = UpdateStatusEffect();
    // Usage and growth give way only when passive and boost are both shown; with one of them or
    // neither they stay.
    for (const char* path : {"Front/Details/Use", "Front/Details/Growth"}) Show(path, !(hasPassive && isBoosted));
    Label("Front/Details/Use/Text")
        .SetKey(weapon.IsTrainer ? "weaponcard.trainer_description"
                                 : "weaponcard.fits." + Language::Lower(weapon.Element));
}

void WeaponCardView::OnRefresh() {
    RefreshDisassembleButton();
    auto& growth = Part<engine::Slider>("Front/Details/Growth/Bar");
    growth.SetLimits(0, Weapon().MaxLevel());
    growth.SetValue(Weapon().Level());
    Label("Front/Details/Growth/Text").SetFormatKey("weaponcard.level_of", Weapon().Level(), Weapon().MaxLevel());
}

void WeaponCardView::OnEnter() {
    Scroller().OnValueChanged = [this](int32_t) {
        // Opening the chosen weapon replaces this card with a freshly prepared one. During a
        // disassembly the swipe is ignored, so that the weapon being taken apart keeps its card.
        if (!Part("Front/Loading").Active()) ShowRosterWeaponCard(Manager(), Scroller().SelectedItem());
    };
}

bool WeaponCardView::IsWeaponOfTheMonth() const {
    const auto* summon = Weapon().LogicConfig().Shop->Lottery.MonthlyBonusSummon.GetActiveBonusSummon(
        BonusSummonType::MonthlyWeapon, WeaponScreen().Progress().Time);
    // Without an active summon the pointer is null and the answer is false. A copy the player
    // already owns is not announced, even if it comes from the same summon.
    return summon && !Weapon().IsOwned() && Weapon().Config().Origin == summon->Id;
}

void WeaponCardView::ShowFamily() {
    const WeaponConfiguration& weapon = Weapon().Config();
    if (!Show("Front/Icons/Family", weapon.HasFamily())) return;
    Picture("Front/Icons/Family/Icon")
        .SetSprite(Manager().Configurations().BattleClientConfiguration().GetFamilyIcon(weapon.Family));
    // The handler reads Weapon() when the tooltip is opened, so it follows the config the view
    // holds at that time.
    OnTooltip("Front/Icons/Family", [this](engine::Transform& rect) {
        ShowWeaponFamilyTooltip(Screen().Manager(), Weapon().Config().Family, Weapon().Config(), &Weapon().Definition(),
                                Weapon().LogicConfig(), rect);
    });
}

// ---- bonuses ----

int32_t WeaponCardView::ShowBonusStats() {
    const auto& boxes = Part("Front/Details/Bonuses").Children();
    // All boxes are switched off first, so those not reached below do not keep the stats of
    // another weapon.
    for (engine::Object* box : boxes) box->SetActive(false);
    int32_t shown = 0;
    for (const CharacterStat stat : WeaponBonusStats) {
        const int32_t value = Part<IndividualStats>("Front/ExtendedStats").GetStatValue(Weapon().Stats(), stat, true);
        // A zero stat takes no box, and once the boxes are full the remaining stats are passed
        // over, which also keeps the index below in range.
        if (value == 0 || shown == std::ssize(boxes)) continue;
        engine::Object& box = *boxes[shown++];
        box.Find("Caption")->Get<StyledText>()->SetKey("stats.title." + Language::Lower(stat));
        box.Find("Icon")->Get<engine::Image>()->SetSprite(CommonIcons::GetCharacterStatIcon(stat));
        AnimatedValueField& field = *box.Get<AnimatedValueField>();
        field.SetFormatting(stat, true);
        // The stat is captured by value, since the loop variable is gone by the time the player
        // taps.
        field.Init(value, [this, stat](engine::Transform& rect) { ShowStatInfo(Manager(), stat, rect, true); });
        box.SetActive(true);
    }
    return shown;
}

bool WeaponCardView::ShowPassive() {
    const WeaponConfiguration& weapon = Weapon().Config();
    // A weapon without a passive has its panel hidden and stops here, before the property is used.
    if (!Show("Front/Details/Passive", weapon.PassiveProperty != nullptr)) return false;
    // The passive's level is worked out from the weapon's definition and then used for label,
    // name, description and tooltip alike, so that all four agree.
    const int32_t level = weapon.PassiveProperty->GetStatusEffectLevel(Weapon().Definition());
    Picture("Front/Details/Passive/Icon")
        .SetSprite(GetWeaponPassiveIcon(weapon, Manager().Configurations().BattleClientConfiguration()));
    Label("Front/Details/Passive/Level").SetText(std::to_string(level));
    Label("Front/Details/Passive/Title")
        .SetKey(SpecialDescriptionHelper::GetWeaponPassiveNameKey(weapon, Weapon().LogicConfig(), level));
    Label("Front/Details/Passive/Description")
        .SetKey(SpecialDescriptionHelper::GetWeaponPassiveDescriptionKey(weapon, Weapon().LogicConfig(), level));
    OnTooltip("Front/Details/Passive", [this, level](engine::Transform& rect) {
        ShowWeaponPassiveInfo(Manager(), Weapon().ConfigId(), level, rect);
    });
    return true;
}

// Shows the boost a status effect gives to the weapon's stats and answers whether there is one.
bool WeaponCardView::UpdateStatusEffect() {
    const BattleConfiguration& battle = *Weapon().LogicConfig().Battle;
    const auto* effect = battle.StatusEffects.TryGetValue(Weapon().StatusEffectId);
    // An unknown effect id and an effect of another kind both end as null, and the card then looks
    // as it does without an effect.
    const auto* boost = effect ? dynamic_cast<const WeaponStatsModifierStatusConfiguration*>(effect->get()) : nullptr;
    // Panel and both boosts are switched together, so they are hidden as well when the effect is
    // gone.
    for (const char* path : {"Front/Details/Masterwork", "Front/Stats/Attack/Boost", "Front/Stats/Defense/Boost"})
        Show(path, boost != nullptr);
    if (!boost) return false;

    const CharacterStats stats = Weapon().Stats();
    const auto* look = FindClientData(Manager().Configurations().BattleClientConfiguration().StatusEffectsClientData(),
                                      Weapon().StatusEffectId);
    // An effect without client data, or without an icon in it, falls back to the placeholder.
    Picture("Front/Details/Masterwork/Icon").SetSprite(CommonIcons::OrPlaceholder(look ? look->Icon : nullptr));
    Label("Front/Details/Masterwork/Title").SetKey(Language::GetStatusEffectNameKey(*boost));
    // The instance exists only to supply the numbers in the description, from this weapon's own
    // attack; it is not applied to a battle.
    const auto instance =
        boost->CreateInstance({.BaseAttack = stats.Attack, .TurnsDuration = 1, .BattleConfig = &battle});
    const auto parameter = [&](const std::string& name) { return instance->GetTextParameter(name); };
    // The callback refers to the local instance, so the text is resolved here and set as finished
    // text. A key kept by the label could call it after the instance is gone.
    Label("Front/Details/Masterwork/Description")
        .SetText(
            Language::GetShownText(TextKey::NamedFormat(Language::GetStatusEffectDescription(*instance), parameter)));

    const int32_t battles = Weapon().StatusEffectBattlesLeft;
    // At zero or fewer battles left the bonus is reported as finished instead of with a count.
    Label("Front/Details/Masterwork/BattlesLeft")
        .SetKey(battles < 1 ? TextKey("weaponcard.masterwork.bonus_finished")
                            : TextKey("weaponcard.masterwork.bonus_battles_left", battles));
    ShowBonus("Front/Stats/Attack/Boost", stats.Attack, boost->AttackMultiplierIncrementPerMil);
    ShowBonus("Front/Stats/Defense/Boost", stats.Defense, boost->DefenseMultiplierIncrementPerMil);
    return true;
}

void WeaponCardView::ShowBonus(std::string_view path, int32_t stat, int32_t incrementPerMil) {
    // The increment is in thousandths and the division drops the fraction: a stat of 250 with an
    // increment of 150 gives 37500 / 1000 = 37. The product is taken in 64 bits, as a stat of
    // 3000000 with an increment of 1000 would already exceed 32.
    const auto bonus = static_cast<int32_t>(int64_t{stat} * incrementPerMil / 1000);
    // Anything below one is written as a plain number in the unavailable colour: a stat of 5 with
    // an increment of 150 comes to 0 and reads "0".
    Label(path).SetText(bonus < 1 ? std::to_string(bonus) : Language::GetAbsoluteIncrement(bonus));
    Label(path).SetColor(bonus < 1 ? TextColor::ResourceUnavailable : TextColor::ResourceAvailable);
}

// ---- favourite and disassembly ----

void WeaponCardView::ChangeFavoriteStatus() {
    // The favourite mark helps to decide whether the weapon can be disassembled, so the button is
    // redone once the base has handled the change.
    AbstractCardView::ChangeFavoriteStatus();
    RefreshDisassembleButton();
}

void WeaponCardView::ConfigureDisassembleButton(bool shown) {
    // Only stored here; the button appears or vanishes at the next RefreshDisassembleButton, which
    // the activity brings about by calling Refresh afterwards.
    _showDisassembleButton = shown;
    OnTap("Front/Disassemble", [this] { WeaponScreen().Disassemble(); });
}

void WeaponCardView::RefreshDisassembleButton() {
    // The caller's wish is not enough: a card without level-up buttons has no disassemble button
    // either.
    if (!Show("Front/Disassemble", _showDisassembleButton && HasLevelUpButtons())) return;
    // These are the same three conditions that WeaponCardActivity::Disassemble checks, and a new
    // one has to be added in both places. There each has its own message, here they only grey the
    // button.
    const bool available = !Weapon().IsFavorite && WeaponScreen().AreFeaturesUnlocked() && !WeaponScreen().IsEquipped();
    Label("Front/Disassemble/Label").SetColor(available ? TextColor::Default : TextColor::FadedGrey);
    Picture("Front/Disassemble/Icon").SetColor(available ? Color::White : Color{0.7f, 0.7f, 0.7f, 1});
    Part<GenericButton>("Front/Disassemble").SetActive(available);
}

void WeaponCardView::ShowLoadingIndicator(bool shown) { Show("Front/Loading", shown); }

}  // namespace morvik
