#include "screens/battle/info/character_info_sheet.h"

#include <algorithm>

#include "client/content/localisation/descriptions/composite_texts.h"
#include "client/content/localisation/descriptions/special_description_helper.h"
#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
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
#include "rules/model/heroes/configuration/hero_class_type.h"
#include "rules/model/weapons/weapon_instance.h"
#include "ui/presentation/art/bundled_art.h"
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
    return std::to_string(base) + " " +
           Language::ColoredText((current > base ? "+" : "") + std::to_string(current - base), color);
}

// Filled in at once: what it is made from may be gone before the row is.
TextKey Settled(const TextKey& key) { return TextKey::Literal(Language::GetText(key)); }

TextKey DescriptionOf(const StatusEffectInstance& effect) {
    std::vector<TextKey> parts{
        TextKey::NamedFormat(Language::GetStatusEffectDescription(effect),
                             [&](const std::string& name) { return effect.GetTextParameter(name); })};
    if (effect.UseGenericTurnsLeftLanguageKey())
        parts.emplace_back("statuseffects.description.turns_left", effect.TurnsLeft);
    const BuffType buff = effect.Buff();
    const bool isMajor = buff == BuffType::MajorBuff || buff == BuffType::MajorDebuff;
    if (effect.IsPassive() || (isMajor && !effect.KeepConditions()))
        parts.emplace_back("statuseffects.description.undispellable");
    return Settled(TextKey::Intersperse("$$$$", parts));
}

}  // namespace

COMPONENT_FIELDS(CharacterInfoSheet) = {
    FIELD(_element), FIELD(_name),   FIELD(_attack), FIELD(_defense), FIELD(_health),
    FIELD(_armor),   FIELD(_charge), FIELD(_stars),  FIELD(_rows),    FIELD(_rowTemplate),
};

bool CharacterInfoSheet::UsesHeroLayout(ICharacterInstance& character, ConfigurationManager& configurations) {
    const BattleConfiguration& battle = *configurations.LogicConfiguration()->Battle;
    const bool isHero =
        battle.Heroes.ContainsKey(character.IdConfig()) || battle.AlternativeForms.ContainsKey(character.IdConfig());
    return isHero && character.GetCurrentSpecial(true) && !character.IsBoss();
}

std::string CharacterInfoSheet::ChargeText(int32_t mana, int32_t maxMana) {
    const float share = maxMana > 0 ? static_cast<float>(mana) / maxMana : 0;
    return Language::FormattedPercentage(mana < maxMana ? std::min(share, 0.99f) : share);
}

void CharacterInfoSheet::Show(const Subject& subject) {
    ICharacterInstance& character = subject.Character;
    _name->SetKey(subject.AsHero ? Language::GetHeroShortNameKey(character.IdConfig())
                                 : Language::GetEnemyNameKey(character.IdConfig()));
    _element->SetSprite(subject.Configurations.BattleClientConfiguration().GetElementHerald(character.Element()));
    for (engine::Object* star : _stars->Children())
        star->SetActive(subject.AsHero && star->SiblingIndex() < character.Rarity());
    ShowNumbers(subject);

    _rows->DestroyChildren();
    AddSpecial(subject);
    if (subject.AsHero) AddEquipment(subject);
    AddPassiveSkills(subject);
    AddMinions(subject);
    AddStatusEffects(subject);
    Place(character.IsEnemy());
}

void CharacterInfoSheet::ShowNumbers(const Subject& subject) {
    ICharacterInstance& character = subject.Character;
    const auto show = [](StyledText& label, bool shown, const std::string& text) {
        label.Owner().Parent()->SetActive(shown);
        label.SetText(text);
    };
    const auto ofMaximum = [](int32_t value, int32_t maximum) {
        return Language::ShortenedNumber(value) + "/" + Language::ShortenedNumber(maximum);
    };
    show(
        *_attack, subject.AsHero,
        WithBonus(character.BaseAttack, character.CurrentAttackPowerForNormalAttacks({.IgnoreNerfAdjustments = true})));
    show(*_defense, subject.AsHero,
         WithBonus(character.BaseDefense, character.CurrentDefense({.IgnoreNerfAdjustments = true})));
    show(*_health, true, ofMaximum(character.CurrentHealth, character.CurrentMaxHealth));
    show(*_armor, character.CurrentArmor > 0, ofMaximum(character.CurrentArmor, character.MaxArmor));
    show(*_charge, character.HasSpecialPower(), ChargeText(character.CurrentMana, character.MaxMana));
}

void CharacterInfoSheet::AddSpecial(const Subject& subject) {
    ICharacterInstance& character = subject.Character;
    ICharacterSpecialInstance* special = character.GetCurrentSpecial(true);
    if (!special) return;

    const SpriteRef icon = subject.Configurations.BattleClientConfiguration().GetSpecialIcon(special->Id());
    const TextKey name = Language::GetSpecialNameKey(special->Id());
    const TextKey description = Settled(SpecialDescriptionHelper::GetKey({std::shared_ptr<void>(), special}));
    if (!subject.AsHero) return AddRow(icon, {"battle.enemy.special", name}, description);

    const int32_t mana = character.OriginalMaxMana() - character.OriginalMaxMana() * character.ManaBonusPerMil() / 1000;
    const TextKey speed = Language::GetManaSpeedKey(
        subject.Configurations.LogicConfiguration()->Battle->ManaPointsToManaSpeed(mana), true);
    const bool sameForAll = subject.LevelProperties.ContainsKey(LevelPropertyType::ManaSpeedChanger);
    const TextKey level = TextKey::Format("battle.info.special", character.SpecialLevel(),
                                          sameForAll ? TextKey("battle.info.speed_override") : speed);
    AddRow(icon, name, TextKey::Lines({TextKey::Highlight(level), description}));
}

void CharacterInfoSheet::AddEquipment(const Subject& subject) {
    ICharacterInstance& hero = subject.Character;
    if (const WeaponInstance* weapon = hero.Weapon();
        weapon && !weapon->Id().ends_with(BattleConfiguration::DefaultWeaponSuffix)) {
        const WeaponConfiguration& config = weapon->Configuration();
        const TextKey passive =
            config.PassiveProperty
                ? Settled(SpecialDescriptionHelper::GetWeaponPassiveDescriptionKey(
                      config, *subject.Configurations.LogicConfiguration(), weapon->AscensionLevel()))
                : TextKey();
        AddRow(LowResWeaponData::LoadOrGetFromCache(weapon->Id(), weapon->Id()),
               Language::GetWeaponNameKey(weapon->Id()), passive);
    }
    if (hero.TalentsActive())
        AddRow(CommonIcons::GetHeroClassIcon(hero.HeroClass()), Language::GetHeroTalentSkillNameKey(hero.HeroClass()),
               {});
    for (const std::string& family : hero.Families()) {
        AddRow(subject.Configurations.BattleClientConfiguration().GetFamilyIcon(family),
               {"battle.family_bonus_name", TextKey(Language::GetFamilyTitleKey(family))},
               TextKey::Format("familybonuses.description.members", hero.GetFamilyMemberCount(family)));
    }
}

void CharacterInfoSheet::AddPassiveSkills(const Subject& subject) {
    for (const auto& skill : subject.Character.PassiveSkills()) {
        const TextKey description =
            Language::GetPassiveSkillDescriptionKey(skill, *subject.Configurations.LogicConfiguration()->Battle);
        AddRow(nullptr, Language::GetPassiveSkillLongTitle(*skill), Settled(description));
    }
}

void CharacterInfoSheet::AddMinions(const Subject& subject) {
    for (const MinionInstance* minion : subject.Character.CurrentMinions()) {
        if (!minion->IsAlive()) continue;
        AddRow(nullptr, "minions.name." + minion->Id(), TextKey::Format("battle.info.minion", minion->CurrentHealth, minion->MaxHealth));
    }
}

void CharacterInfoSheet::AddStatusEffects(const Subject& subject) {
    const auto& looks = subject.Configurations.BattleClientConfiguration().StatusEffectsClientData();
    for (const StatusEffectInstance* effect : subject.Character.GetStatusEffects()) {
        if (effect->IsPassive() && !effect->PassiveVisible()) continue;
        const StatusEffectClientData* look = FindClientData(looks, effect->Configuration.Id);
        const std::string name = Language::GetStatusEffectNameKey(effect->Configuration);
        AddRow(look ? look->Icon : nullptr, Language::HasText(name) ? name : "battle.info.effect",
               DescriptionOf(*effect));
    }
}

void CharacterInfoSheet::AddRow(SpriteRef icon, const TextKey& title, const TextKey& description) {
    engine::Object& row = _rowTemplate->Instantiate(_rows.Get());
    row.Find("Icon")->Get<engine::Image>()->SetSprite(icon ? icon : CommonIcons::GetIcon(IconType::Info));
    row.Find("Texts/Title")->Get<StyledText>()->SetKey(title);
    row.Find("Texts/Description")->Get<StyledText>()->SetKey(description);
    row.Find("Texts/Description")->SetActive(!description.Id.empty());
}

void CharacterInfoSheet::Place(bool belowEnemies) {
    const float edge = belowEnemies ? 1 : 0, limit = belowEnemies ? 1150 : 1400;
    engine::Transform& place = Transform();
    place.SetPivot({0.5f, edge});
    place.SetAnchoredPosition({0, belowEnemies ? 200.0f : -540.0f});
    engine::Layout::Rebuild(place);
    place.SetLocalScale(std::min(1.0f, limit / place.Size().y));
}

}  // namespace morvik
