/*
 * Fills the battler's sheet from one InfoSubject. Show writes the head, the numbers and the charge
 * speed into fixed labels, then empties _rows and builds it anew from the InfoLines that the
 * Describe functions return, each line becoming a copy of the row template. The AsHero flag
 * decides which labels are seen and whether talent, costume, family and weapon are told at all.
 * Place has to come last, since it measures the finished rows to scale the sheet. Between two
 * calls of Show, only the pulse in OnFrame changes anything here.
 */
#include "screens/battle/info/character_info_sheet.h"

#include <algorithm>
#include <cmath>

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/services/color_blind_helper.h"
#include "core/support/clock.h"
#include "engine/drawing/image.h"
#include "engine/layout/layout.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/characters/minions/minion_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_properties.h"
#include "rules/model/weapons/weapon_instance.h"
#include "screens/battle_views/battlers/minion.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

namespace {

// "120 +18", with the change in green or red.
std::string WithBonus(int32_t base, int32_t current) {
    if (current == base) return std::to_string(base);
    const Color color =
        UiStyles::GetTextColor(current > base ? TextColor::ResourceAvailable : TextColor::ResourceUnavailable);
    // Only the plus has to be added, since a negative difference brings its own sign: 120 fallen
    // to 100 gives "120 -20".
    return std::to_string(base) + " " +
           Language::ColoredText((current > base ? "+" : "") + std::to_string(current - base), color);
}

// The campaign's enemies have no ascensions of their own, and wear all their stars in gold.
int32_t GoldenStars(const InfoSubject& subject, int32_t rarity, int32_t ascension) {
    // With rarity 5 and ascension 2, a campaign enemy gets 5 golden stars, but a PvP opponent gets
    // 2.
    return subject.Character.IsEnemy() && !subject.IsPvp ? rarity : ascension;
}

// Goes by the effects configured for the current special, not by those now at work on the battler.
// Without a special there is no link.
bool HasElementLink(const CharacterInstance& character) {
    const CharacterSpecialInstance* special = character.GetCurrentSpecial(true);
    if (!special) return false;
    for (const std::string& id : special->StatusEffectsConfig.Keys()) {
        // The mark may stand anywhere in the id, so "link_a" and "a_link_b" both count.
        if (id.find("link_") != id.npos) return true;
    }
    return false;
}

}  // namespace

COMPONENT_FIELDS(CharacterInfoSheet) = {
    FIELD(_element),
    FIELD(_elementLinkIcon),
    FIELD(_armorIcon),
    FIELD(_name),
    FIELD(_attack),
    FIELD(_defense),
    FIELD(_health),
    FIELD(_armor),
    FIELD(_charge),
    FIELD(_chargeSpeed),
    FIELD(_chargeSpeedOverride),
    FIELD(_stars),
    FIELD(_rows),
    FIELD(_rowTemplate),
    FIELD(_headingTemplate),
    FIELD(_minionsTemplate),
};

// Goes by where the id is configured, not by the side he fights on. A boss, or a battler without a
// current special, is refused even when his id is a hero's.
bool CharacterInfoSheet::UsesHeroLayout(const CharacterInstance& character, ConfigurationManager& configurations) {
    const BattleConfiguration& battle = *configurations.LogicConfiguration()->Battle;
    const bool isHero =
        battle.Heroes.ContainsKey(character.IdConfig()) || battle.AlternativeForms.ContainsKey(character.IdConfig());
    return isHero && character.GetCurrentSpecial(true) && !character.IsBoss();
}

std::string CharacterInfoSheet::ChargeText(int32_t mana, int32_t maxMana) {
    // A maximum of 0 gives a share of 0 instead of a division by zero.
    const float share = maxMana > 0 ? static_cast<float>(mana) / maxMana : 0;
    // 199 of 200 is 0.995, which rounding could turn into a full charge, so it is held at 0.99. At
    // 200 of 200 the cap no longer applies.
    return Language::FormattedPercentage(mana < maxMana ? std::min(share, 0.99f) : share);
}

void CharacterInfoSheet::Show(const InfoSubject& subject) {
    ShowHead(subject);
    ShowNumbers(subject);
    ShowChargeSpeed(subject);

    // Without this, a second Show would add its rows to those of the battler before.
    _rows->DestroyChildren();
    AddRows(DescribeSpecial(subject));
    AddRows(DescribeCharacterProperty(subject));
    AddRows(DescribePassiveSkills(subject));
    if (subject.AsHero) {
        AddRows(DescribeTalent(subject));
        AddRows(DescribeCostumeBonus(subject));
        AddRows(FamilyBonusDescriptions(subject));
        AddWeapon(subject);
    }
    AddSection("battle.info.effects", StatusEffectEntries(subject, false));
    AddSection("battle.info.stacks", StatusEffectEntries(subject, true));
    // Asked here because AddMinions writes its heading unconditionally and would leave it over an
    // empty row.
    if (subject.Character.AliveMinions() > 0) AddMinions(subject);
    Place(subject.Character.IsEnemy());
}

void CharacterInfoSheet::OnFrame() {
    // The sine is moved from -1..1 to 0..1 and repeats about every 1.6 seconds (2π / 4). Unscaled
    // time keeps the pulse steady when game time is slowed or stopped.
    if (_chargeSpeedOverride->Owner().ActiveInTree())
        _chargeSpeedOverride->SetAlpha(static_cast<float>(std::sin(4 * Clock::Current().UnscaledTime()) * 0.5 + 0.5));
}

void CharacterInfoSheet::ShowHead(const InfoSubject& subject) {
    const CharacterInstance& character = subject.Character;
    const auto& looks = subject.Configurations.BattleClientConfiguration();
    _name->SetKey(subject.AsHero ? Language::GetHeroShortNameKey(character.IdConfig())
                                 : Language::GetEnemyNameKey(character.IdConfig()));
    const float grey = ColorBlindHelper::GreyLevel(character.Element());
    _element->SetSprite(looks.GetElementHerald(character.Element()));
    _element->SetColor({grey, grey, grey, 1});
    // The stars are filled only for the hero layout. Otherwise they are hidden and keep what they
    // last held.
    _stars->SetActive(subject.AsHero);
    if (subject.AsHero)
        _rarityStars.SetRarity(*_stars, character.Rarity(),
                               GoldenStars(subject, character.Rarity(), character.Ascension()));

    const Color glow = looks.GetHeraldGlowColor(character.Element());
    _elementLinkIcon->Owner().SetActive(subject.AsHero && HasElementLink(character));
    _elementLinkIcon->SetColor({glow.r + 0.2f, glow.g + 0.2f, glow.b + 0.2f, 1});
    const bool isElemental = character.CharacterProperty() == CharacterPropertyType::ElementalArmor;
    // Elemental armour takes 70% of the glow over a floor of 0.3, so a dark channel stays visible:
    // 0 becomes 0.3, 0.5 becomes 0.65 and 1 stays 1. Other armour is plain grey.
    _armorIcon->SetColor(isElemental ? Color{0.3f + 0.7f * glow.r, 0.3f + 0.7f * glow.g, 0.3f + 0.7f * glow.b, 1}
                                     : Color{0.7f, 0.7f, 0.7f, 1});
}

void CharacterInfoSheet::ShowNumbers(const InfoSubject& subject) {
    const CharacterInstance& character = subject.Character;
    // Switches the label's parent, so whatever else stands beside the number under it goes and
    // comes with it.
    const auto show = [](StyledText& label, bool shown, const std::string& text) {
        label.Owner().Parent()->SetActive(shown);
        label.SetText(text);
    };
    // Heroes show every digit, while other battlers, whose labels also lack attack and defence,
    // get the shortened form.
    const auto ofMaximum = [&](int32_t value, int32_t maximum) {
        if (subject.AsHero) return std::to_string(value) + "/" + std::to_string(maximum);
        return Language::ShortenedNumber(value) + "/" + Language::ShortenedNumber(maximum);
    };
    show(
        *_attack, subject.AsHero,
        WithBonus(character.BaseAttack, character.CurrentAttackPowerForNormalAttacks({.IgnoreNerfAdjustments = true})));
    show(*_defense, subject.AsHero,
         WithBonus(character.BaseDefense, character.CurrentDefense({.IgnoreNerfAdjustments = true})));
    show(*_health, true, ofMaximum(character.CurrentHealth, character.CurrentMaxHealth));
    // Tested on the current armour, not the maximum, so the label goes once the armour is used up.
    show(*_armor, character.CurrentArmor > 0, ofMaximum(character.CurrentArmor, character.MaxArmor));
    show(*_charge, character.HasSpecialPower(), ChargeText(character.CurrentMana, character.MaxMana));
}

void CharacterInfoSheet::ShowChargeSpeed(const InfoSubject& subject) {
    const CharacterInstance& hero = subject.Character;
    // When the level changes the mana speed, the pulsing notice takes the place of the hero's own
    // speed. The two are never shown together, and neither is shown outside the hero layout.
    const bool sameForAll = subject.LevelProperties.ContainsKey(LevelPropertyType::ManaSpeedChanger);
    _chargeSpeedOverride->Owner().SetActive(subject.AsHero && sameForAll);
    _chargeSpeed->Owner().Parent()->SetActive(subject.AsHero && !sameForAll);
    if (!subject.AsHero) return;
    // Takes the hero's mana bonus off his original maximum, multiplying before the integer
    // division so that small bonuses survive: 120 with 50 per mil is 120 - 6000 / 1000 = 114.
    const int32_t mana = hero.OriginalMaxMana() - hero.OriginalMaxMana() * hero.ManaBonusPerMil() / 1000;
    _chargeSpeed->SetKey(Language::GetManaSpeedKey(
        subject.Configurations.LogicConfiguration()->Battle->ManaPointsToManaSpeed(mana), true));
}

// Relies on DescribeWeapon returning lines only when there is a weapon, which is why Weapon() may
// be dereferenced after the empty check.
void CharacterInfoSheet::AddWeapon(const InfoSubject& subject) {
    const InfoLines lines = DescribeWeapon(subject);
    if (lines.empty()) return;
    const WeaponInstance& weapon = *subject.Character.Weapon();
    // The first line names the weapon itself, so its row alone gets the stars. The template must
    // have a child called "Stars".
    RarityStarsController().SetRarity(*AddRow(lines.front()).Find("Stars"), weapon.Rarity(),
                                      GoldenStars(subject, weapon.Rarity(), weapon.AscensionLevel()));
    AddRows({lines.begin() + 1, lines.end()});
}

void CharacterInfoSheet::AddMinions(const InfoSubject& subject) {
    const CharacterInstance& master = subject.Character;
    // The key is put together from the kinds present: both give "battle.summoned.minions.fiends",
    // fiends alone "battle.summoned.fiends".
    AddHeading(std::string("battle.summoned") + (master.HasMinionOfType(MinionType::Ally) ? ".minions" : "") +
               (master.HasMinionOfType(MinionType::Fiends) ? ".fiends" : ""));
    const auto& looks = subject.Configurations.BattleClientConfiguration();
    // One row holds all the minions, each a child of it.
    engine::Object& row = _minionsTemplate->Instantiate(_rows.Get());
    for (const MinionInstance* minion : master.CurrentMinions()) {
        if (!minion->IsAlive()) continue;
        looks.BattleOnlyConfig().Templates.TooltipMinion->Instantiate(&row).Get<Minion>()->Init(
            minion, looks.GetMinionTemplate(minion->Id()), master.IsEnemy(), minion->CurrentHealth, minion->MaxHealth);
    }
}

// An empty section leaves no heading behind.
void CharacterInfoSheet::AddSection(const TextKey& heading, const InfoLines& lines) {
    if (!lines.empty()) AddHeading(heading);
    AddRows(lines);
}

void CharacterInfoSheet::AddHeading(const TextKey& heading) {
    _headingTemplate->Instantiate(_rows.Get()).Get<StyledText>()->SetKey(heading);
}

void CharacterInfoSheet::AddRows(const InfoLines& lines) {
    for (const InfoLine& line : lines) AddRow(line);
}

// Returns the new row so that a caller can fill in more, as AddWeapon does. The paths used here
// must exist in the row template.
engine::Object& CharacterInfoSheet::AddRow(const InfoLine& line) {
    engine::Object& row = _rowTemplate->Instantiate(_rows.Get());
    const auto write = [&](const char* path, const TextKey& text) {
        row.Find(path)->Get<StyledText>()->SetKey(text);
        // An empty key hides its node, so a line without a title or a level leaves no blank text.
        row.Find(path)->SetActive(!text.Id.empty());
    };
    row.Find("Icon")->Get<engine::Image>()->SetSprite(line.Icon ? line.Icon : CommonIcons::GetIcon(IconType::Info));
    write("Icon/Level", line.Level > 0 ? TextKey::Literal(std::to_string(line.Level)) : TextKey());
    write("Texts/Title", line.Title);
    write("Texts/Description", line.Description);
    return row;
}

// Also resets what the last battler left: the scale is written on each call, so a sheet that had
// shrunk returns to 1 for a shorter one.
void CharacterInfoSheet::Place(bool belowEnemies) {
    const float edge = belowEnemies ? 1 : 0, limit = belowEnemies ? 1150 : 1400;
    engine::Transform& place = Transform();
    place.SetPivot({0.5f, edge});
    place.SetAnchoredPosition({0, belowEnemies ? 200.0f : -540.0f});
    // The rows were only just added, so the layout is rebuilt before Size is read; the old height
    // would give a wrong scale.
    engine::Layout::Rebuild(place);
    // A height of 1750 against the limit of 1400 gives 0.8, while 1000 gives 1.4 and is held at 1,
    // so the sheet never grows.
    place.SetLocalScale(std::min(1.0f, limit / place.Size().y));
}

}  // namespace morvik
