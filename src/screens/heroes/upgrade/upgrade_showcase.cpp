/*
 * Puts a hero or a weapon on a stage and shows how its numbers change through an upgrade.
 * UpgradeValues::Of() takes a snapshot of the numbers, and ShowChange() compares two such
 * snapshots row by row. ShowHero() and ShowWeapon() set the shared state (`_id`, `_rarity`,
 * `_isHero`, `_isCostume`) that the stars, the rows, the cheer and the passive skill read
 * afterwards, so one of them has to run before the rest. Pictures load asynchronously and are
 * checked against `_id` when they arrive.
 */
#include "screens/heroes/upgrade/upgrade_showcase.h"

#include "client/content/localisation/descriptions/special_description_helper.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/runtime/inject.h"
#include "engine/drawing/image.h"
#include "engine/motion/animation.h"
#include "engine/scene/template.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/character_level_up_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/configuration/hero_definition.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/model/weapons/weapon_level_up_configuration.h"
#include "screens/heroes/upgrade/ascension_bar_graphic.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/presentation/art/living_figure.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/overlay/decorations.h"
#include "ui/presentation/portraits/individual_stats.h"
#include "ui/presentation/tooltips/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/bars/animated_value_field.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(UpgradeShowcase) = {INJECT(_activityManager)};

// The team cost is looked up by rarity and ascension level, not by level. Two snapshots of a hero
// at levels 10 and 11 within the same ascension therefore have equal Cost.
UpgradeValues UpgradeValues::Of(const HeroDefinition& hero, const LogicConfiguration& config) {
    const HeroConfiguration& kind = config.Battle->GetHeroConfig(hero.Id);
    return {.Stats = kind.GetStats(config, hero, true),
            .Level = hero.Level,
            .Cost = config.CharacterLevelUp->GetConfig(kind.Rarity, hero.AscensionLevel).TeamCost,
            .Power = config.Battle->GetHeroPower(hero),
            .AscensionLevel = hero.AscensionLevel,
            .Xp = hero.Xp};
}

// Xp is left out, so it keeps its default of 0 for weapons.
UpgradeValues UpgradeValues::Of(const WeaponDefinition& weapon, const LogicConfiguration& config) {
    const WeaponConfiguration& kind = config.Battle->GetWeaponConfig(weapon.Id);
    return {.Stats = kind.GetStats(weapon, *config.WeaponLevelUp),
            .Level = weapon.Level,
            .Cost = config.WeaponLevelUp->GetConfig(kind.Rarity, weapon.AscensionLevel).TeamCost,
            .Power = config.Battle->GetWeaponPower(weapon),
            .AscensionLevel = weapon.AscensionLevel};
}

ElementType ShownElement(ElementType element) { return element == ElementType::None ? ElementType::Blue : element; }

// The weapon must have a PassiveProperty with at least one status effect: the pointer is followed
// unchecked and at(0) throws on an empty list. Only the first effect decides the icon. If no
// client data is found for it, the missing-graphics icon stands in.
std::shared_ptr<engine::Sprite> GetWeaponPassiveIcon(const WeaponConfiguration& weapon,
                                                     const BattleClientConfiguration& looks) {
    const auto* passive =
        FindClientData(looks.WeaponPassiveClientData(), weapon.PassiveProperty->StatusEffectIds.at(0));
    return passive ? passive->GetIcon() : CommonIcons::GetMissingGraphicsIcon();
}

// `level` is the level of the passive effect, not of the weapon. ShowPassive() passes the one
// reached after the upgrade.
void ShowWeaponPassiveInfo(ActivityManager& manager, const std::string& weaponId, int32_t level,
                           engine::Transform& rect) {
    const auto config = manager.Configurations().LogicConfiguration();
    const TextKey text = SpecialDescriptionHelper::GetWeaponPassiveFullTextKey(
        config->Battle->GetWeaponConfig(weaponId), *config, level);
    manager.ShowInformationBox("weapon.passive.title", text, rect, 0, engine::Alignment::MiddleLeft);
}

// Looked up at each call rather than stored, so a tooltip is opened through the manager of the
// screen that is current at the moment of the tap.
Activity& UpgradeShowcase::Screen() const { return engine::Existing(_activityManager->CurrentActivity()); }

// ---- who is shown ----

void UpgradeShowcase::ShowSubject(const std::string& id, ElementType element, int32_t rarity, const TextKey& name) {
    // The activity manager is used below, and by ShowHero() after this returns, so injection has
    // to be done by now.
    EnsureInjection();
    _id = id;
    _rarity = rarity;
    Label("Name").SetKey(name);
    // Removes the animated figure of an earlier hero, which would otherwise stay on stage beside
    // the new subject.
    Part("Stage/Figure/Animation").DestroyChildren();
    Show("Stage/Figure/Hero", _isHero);
    Show("Stage/Figure/Weapon", !_isHero);

    const ElementClientData& look =
        _activityManager->Configurations().BattleClientConfiguration().ElementClientData(ShownElement(element));
    Picture("Ground").SetSprite(look.CardData.BottomBackground);
    Picture("Element").SetSprite(look.GridImage);
    // Tests the real element, not the substitute used for the colours: a subject without an
    // element gets a blue ground but no element icon.
    Show("Element", element != ElementType::None);
    // Overwrites a colour set earlier through SetGlow(), so a caller that wants its own glow sets
    // it after showing the subject.
    SetGlow(look.InnerGlowColor.WithAlpha(0.6f));
    for (const char* rows : {"Values", "Bonuses"}) {
        for (engine::Object* row : Part(rows).Children()) {
            // Rows without a "Frame" child are passed over.
            if (engine::Object* frame = row->Find("Frame"))
                frame->Get<engine::Image>()->SetColor(look.StatIconColor.WithAlpha(0.16f));
        }
    }
}

void UpgradeShowcase::ShowHero(const HeroConfiguration& hero, const TextKey& name) {
    _isHero = true;
    // ShowTeamCost() reads this, so it has to be called after the hero is shown.
    _isCostume = hero.IsCostume();
    ShowSubject(hero.Id, hero.Element, hero.Rarity, name);

    const auto art = _activityManager->Configurations().BattleClientConfiguration().GetHeroData(hero.Id);
    const Vector2 position = art->CardPosition;
    const float scale = art->CardScale;
    // An animated hero replaces the still picture that ShowSubject() has just activated. The early
    // return also keeps the still art from being loaded.
    if (art->Animated()) {
        Show("Stage/Figure/Hero", false);
        art->Animation->Instantiate<CharacterAnimation>(&Part("Stage/Figure/Animation"))
            .Configure(false, position.x, position.y, scale, false);
        return;
    }
    engine::Image& picture = Picture("Stage/Figure/Hero");
    picture.Transform().SetAnchoredPosition(position);
    picture.Transform().SetLocalScale(scale);
    // The id is copied into the callback and compared when the art arrives. If hero A is requested
    // and hero B is shown before A has loaded, A's callback returns false, since `_id` is B's by
    // then.
    BundledHeroData::SetAsync(hero.Id, picture, [this, id = _id](const SpriteRef&) { return _id == id; });
}

void UpgradeShowcase::ShowWeapon(const WeaponConfiguration& weapon) {
    // Clearing `_isCostume` as well matters when the showcase held a costume before:
    // ShowTeamCost() would otherwise keep the cost row hidden for the weapon.
    _isHero = _isCostume = false;
    ShowSubject(weapon.Id, weapon.Element, weapon.Rarity, Language::GetWeaponNameKey(weapon.Id));
    // The shadow is made from the same art as the picture, so both are loaded, each with its own
    // check that the weapon is still the one shown.
    for (const char* path : {"Stage/Figure/Weapon/Shadow", "Stage/Figure/Weapon/Picture"}) {
        BundledWeaponData::SetAsync(weapon.Id, Picture(path), [this, id = _id](const SpriteRef&) { return _id == id; });
    }
}

void UpgradeShowcase::ShowStars(int32_t ascensionLevel, bool highlight) {
    engine::Object& holder = Part("Stars");
    _stars.SetRarity(holder, _rarity, ascensionLevel, false, highlight, true);
    // Makes the holder as wide as the hero's or weapon's rarity in stars: at rarity 5 and 30 units
    // a star, 150 units. The tooltip is attached to this same holder.
    holder.Transform().SetSize(engine::Axis::Horizontal, _stars.SingleStarWidth() * _rarity);
    OnTap("Stars", [this] { ShowStarsTooltip(Screen().Manager(), Part("Stars").Transform()); });
}

void UpgradeShowcase::ShowAscensionBar(int32_t ascensionLevel, int32_t maxAscensionLevel) {
    auto& bar = Part<AscensionBarGraphic>("Stage/AscensionBar");
    bar.SetVisibleElements(maxAscensionLevel);
    // The cast avoids integer division, which would give 0 for anything below the maximum.
    // Ascension 2 of 4 fills 0.5. The maximum must be above zero.
    bar.SetFill(static_cast<float>(ascensionLevel) / maxAscensionLevel);
    // Centres the visible elements by moving the bar half of the width they leave free: a bar 200
    // wide that needs 140 moves by 30. The position is set, not added to, so repeated calls do not
    // make it drift.
    const float unused = bar.Transform().Size().x - bar.GetSize(engine::Axis::Horizontal).Preferred;
    bar.Transform().SetAnchoredPosition({unused / 2, bar.Transform().AnchoredPosition().y});
    bar.Owner().SetActive(true);
}

void UpgradeShowcase::SetGlow(Color color) {
    for (const char* light : {"Stage/Light/Rays", "Stage/Light/Glow"}) Picture(light).SetColor(color);
}

// A hero plays "cheer" on its still picture, while a weapon plays the animation of the whole
// figure.
void UpgradeShowcase::Cheer() {
    _isHero ? LivingFigure::Of(Picture("Stage/Figure/Hero")).Play("cheer")
            : Part<engine::AnimationPlayer>("Stage/Figure").Play();
}

// ---- numbers ----

void UpgradeShowcase::ShowChange(const UpgradeValues& before, const UpgradeValues& after, Forced forced) {
    // The member pointer lets one lambda read the same number from both snapshots. The field is
    // initialised with the earlier value and then told to change to the later one.
    const auto showRow = [&](const char* path, int32_t UpgradeValues::*value, bool force,
                             void (*tooltip)(ActivityManager&, engine::Transform&)) {
        auto& field = Part<AnimatedValueField>(path);
        // `tooltip` is captured by value because the handler runs on a later tap, when this call
        // has long returned.
        field.Init(before.*value, [this, tooltip](engine::Transform& rect) { tooltip(Screen().Manager(), rect); });
        field.ChangeValueWithDelta(before.*value, after.*value, false, false, {}, force);
    };
    showRow("Values/Level", &UpgradeValues::Level, forced.LevelAndCost, &ShowLevelTooltip);
    showRow("Values/Power", &UpgradeValues::Power, forced.Power, &ShowPowerTooltip);
    showRow("Values/Cost", &UpgradeValues::Cost, forced.LevelAndCost, &ShowTeamCostTooltip);

    auto& stats = Part<IndividualStats>("Values");
    stats.InitStats(after.Stats, false, !_isHero, false, false);
    stats.ChangeStatsWithUpgrade(before.Stats, after.Stats, false, false, false);
    Show("Values/Health", _isHero);
    // Show() returns whether the part is shown, so the bonus rows are filled for weapons alone.
    if (Show("Bonuses", !_isHero)) ShowBonuses(before, after, forced);
}

// The rows are those of afterwards, so that a bonus which the upgrade unlocks is among them.
void UpgradeShowcase::ShowBonuses(const UpgradeValues& before, const UpgradeValues& after, Forced forced) {
    auto& bonuses = Part<IndividualStats>("Bonuses");
    bonuses.InitStats(after.Stats, true, true, false, true);
    // Without force and without an increase no change is played, and the rows stay as InitStats()
    // set them from the later stats.
    if (forced.Bonuses || bonuses.HaveStatsIncreased(before.Stats, after.Stats, true)) {
        bonuses.ChangeStatsWithUpgrade(before.Stats, after.Stats, false, true, forced.Bonuses);
    }
    const bool hasPassive = ShowPassive(before, after, forced.Passive);
    // The "None" row depends on both answers, so it comes after the stat rows and the passive have
    // been settled.
    Show("Bonuses/None", !hasPassive && !bonuses.IsAnyStatShowing());
}

// Returns whether the weapon has a passive skill. Without one the row is hidden and the method
// leaves before PassiveProperty is followed.
bool UpgradeShowcase::ShowPassive(const UpgradeValues& before, const UpgradeValues& after, bool forced) {
    ConfigurationManager& configurations = _activityManager->Configurations();
    const WeaponConfiguration& weapon = configurations.LogicConfiguration()->Battle->GetWeaponConfig(_id);
    if (!Show("Bonuses/Passive", weapon.PassiveProperty != nullptr)) return false;

    // The effect's level follows from the ascension level, so a weapon that only gains levels has
    // the same value before and after.
    const int32_t previous = weapon.PassiveProperty->GetStatusEffectLevel(before.AscensionLevel);
    const int32_t next = weapon.PassiveProperty->GetStatusEffectLevel(after.AscensionLevel);
    auto& field = Part<AnimatedValueField>("Bonuses/Passive");
    field.SetIcon(GetWeaponPassiveIcon(weapon, configurations.BattleClientConfiguration()));
    field.Init(previous,
               [this, next](engine::Transform& rect) { ShowWeaponPassiveInfo(*_activityManager, _id, next, rect); });
    field.ChangeValueWithDelta(previous, next, false, false, {}, forced);
    return true;
}

// `active` picks the first colour and enables the button, but the price keeps the colour its
// caller chose, even on an inactive button.
void UpgradeShowcase::ShowPrice(GenericButton& button, const char* captionKey, bool active, int32_t food,
                                TextColor foodColor) {
    const TextColor iconColor = active ? TextColor::Default : TextColor::FadedGrey;
    button.SetContents({captionKey, iconColor, CommonIcons::GetResourceIcon(ResourceType::Food), foodColor, L(food)});
    button.SetActive(active);
}

}  // namespace morvik
