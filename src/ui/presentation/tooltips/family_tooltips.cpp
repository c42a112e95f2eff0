/*
 * Composes and opens the information boxes about the family of a hero or a weapon. Both functions
 * settle the character's stats first, since the numbers in the texts depend on them, then collect
 * passives and bonuses in a FamilyLines and set these below the family's description. Heroes also
 * get the boosts from level properties. The order of the Add calls is the order on screen, and
 * empty lines separate the groups.
 */
#include "client/content/localisation/descriptions/composite_texts.h"
#include "client/content/localisation/descriptions/special_description_helper.h"
#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "rules/battle/characters/status_effects/specials/cast_effects.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/family_bonuses/family_bonus_configuration.h"
#include "rules/battle/skills/family_bonuses/family_bonus_instance.h"
#include "rules/map/level_properties.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/configuration/hero_definition.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/model/weapons/weapon_definition.h"
#include "ui/presentation/entities/entity_tooltips.h"
#include "ui/presentation/tooltips/openers.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

constexpr int32_t FamilySpecialLevel = 10;

// The lines below a family's description.
class FamilyLines {
public:
    // Keeps references, so the configuration must outlive this object. Both users keep it within a
    // single call.
    FamilyLines(const BattleConfiguration& battle, const FamilyConfiguration& family)
        : _battle(battle), _family(family) {}

    // An effect instance is created just to read the numbers for its text, with this character's
    // attack and mana. `withMembers` adds a second bullet for the two kinds of effect that have a
    // text about the family; without it both casts are skipped and each passive gets one bullet.
    void AddPassives(const CharacterStats& stats, bool withMembers) {
        for (const std::string& id : _family.PassiveSet) {
            const auto effect = _battle.StatusEffects.Item(id)->CreateInstance(
                {.BaseAttack = stats.Attack, .CastedByAlly = true, .MaxMana = stats.Mana, .BattleConfig = &_battle});
            // These pointers look into `effect` and are good for this round of the loop, which is
            // enough because AddBullet resolves its text at once.
            const auto* minion =
                withMembers ? dynamic_cast<const SummonMinionOnSpecialStatusInstance*>(effect.get()) : nullptr;
            const auto* mana =
                withMembers ? dynamic_cast<const AllyManaBoostOnSpecialStatusInstance*>(effect.get()) : nullptr;
            const auto parameter = [&](const std::string& name) {
                if (minion) return minion->GetTextParameter(name, 1, _battle);
                return mana ? mana->GetTextParameter(name, 1) : effect->GetTextParameter(name);
            };
            const std::string key = Language::GetStatusEffectDescription(*effect);
            AddBullet(key, parameter);
            if (minion || mana) AddBullet(key + ".family", parameter);
        }
    }

    void AddBonuses(const std::string& headingKey, bool tellsOfMinimum) {
        for (const std::string& id : _family.BonusSet) {
            const auto bonus = _battle.FamilyBonuses.Item(id)->CreateInstance(_family.Id, _battle, 1);
            // The heading waits for the first bonus because that instance decides on its
            // ".no_minimum" form. Addresses are compared, so `id` must stay a reference: a copy
            // would not match and the heading would be lost. An empty set gets no heading at all.
            if (&id == &_family.BonusSet.front()) {
                Add(Language::GetShownText(headingKey +
                                           (tellsOfMinimum && bonus->NoMinimumMemberCount() ? ".no_minimum" : "")));
            }
            AddBullet(Language::GetFamilyBonusFullDescription(id),
                      [&](const std::string& name) { return bonus->GetTextParameter(name); });
        }
    }

    // Goes through all level properties of the battle configuration and picks the boosts meant for
    // this family.
    void AddLevelBoosts() {
        for (const auto& [id, property] : _battle.LevelProperties) {
            const auto* boost = dynamic_cast<const BaseFamilyBoostPropertyConfiguration*>(property.get());
            if (!boost || boost->FamilyId != _family.Id) continue;
            const LevelPropertyType type = boost->PropertyType();
            // The text is completed before it is compared below. Two rules with the same wording
            // but different numbers thus remain two lines, and just those that read alike are
            // merged.
            const std::string stats = Language::GetShownText(
                TextKey::NamedFormat(Language::GetLevelPropertyStatsFullDescription(_family.Id, type),
                                     [&](const std::string& name) { return boost->GetTextParameter(name, _battle); }));
            if (_text.find(stats) != std::string::npos) continue;  // another stage rule boosts them alike
            // Sets the boost apart from the bonuses. Without bonuses it follows directly on what
            // is there.
            if (!_family.BonusSet.empty()) Add("");
            Add(stats);
            if (type == LevelPropertyType::EffectsOnSpecialFamilyBoost)
                Add(Language::GetShownText(Language::GetFamilyBoostDescriptionKey(_family.Id, type) + ".extra"));
        }
    }

    void Add(const std::string& line) { _text += line + "\n"; }
    // Cuts the newlines at the end, so callers may add an empty line without knowing whether
    // anything follows: "a\n\n" becomes "a". If nothing but newlines was collected, the
    // description stands alone. The lines are finished text by now and no longer keys, hence the
    // literal.
    TextKey Below(const TextKey& description) const {
        const size_t last = _text.find_last_not_of('\n');
        if (last == std::string::npos) return description;
        return TextKey::Paragraphs({description, Language::Literal(_text.substr(0, last + 1))});
    }

private:
    // Turns the key into text immediately, so the callback and all it refers to are free to go
    // when this returns.
    void AddBullet(const std::string& key, const TextKey::NamedArguments& parameter) {
        Add("[*]" + Language::GetShownText(TextKey::NamedFormat(key, parameter)));
    }

    const BattleConfiguration& _battle;
    const FamilyConfiguration& _family;
    std::string _text;
};

TextKey DescribeFamily(ActivityManager& manager, const std::string& key, const FamilyConfiguration& family,
                       int32_t attack) {
    // The chance is stored in thousandths: 250 stands for 25 percent.
    const TextKey description(key, Language::PerMilToPercentage(family.SpecialTriggerChancePerMil));
    if (family.FamilySpecialId.empty()) return description;
    // The special is described at one fixed level, whatever the character's own. Just the attack
    // makes its numbers differ between characters.
    const auto special = SpecialDescriptionHelper::MakeSpecial(manager.Configurations().LogicConfiguration(),
                                                               family.FamilySpecialId, FamilySpecialLevel, attack);
    const TextKey name = TextKey::Highlight(Language::GetSpecialNameKey(family.FamilySpecialId));
    return TextKey::Paragraphs({description, TextKey::Lines({name, SpecialDescriptionHelper::GetKey(special)})});
}

}  // namespace

// A null definition stands for a hero that the player need not own: the numbers are then those of
// a hero with maximum stats.
void ShowHeroFamilyTooltip(ActivityManager& screens, const std::string& family, const HeroConfiguration& heroConfig,
                           const HeroDefinition* definition, const LogicConfiguration& logicConfig,
                           engine::Transform& rect) {
    const HeroDefinition hero =
        definition ? *definition : CommonUtils::MaxStatsHeroDefinition(heroConfig.Id, logicConfig, false);
    const CharacterStats stats = heroConfig.GetStats(logicConfig, hero, true);
    const FamilyConfiguration& config = *logicConfig.Battle->Families.Item(family);
    const bool mercenary = family == FamilyConfiguration::MercenaryFamilyId;
    const bool hasPassives = !config.PassiveSet.empty();
    // Without ".no_minimum" their heading is the description that stands above it already.
    const bool hasOwnHeading = mercenary && !config.BonusSet.empty() &&
                               logicConfig.Battle->FamilyBonuses.Item(config.BonusSet.front())->NoMinimumMemberCount;
    // The first match wins. A family with bonuses alone gets "common_bonus_only", while one
    // passive or a family special turns that into "common". AddBonuses may still append
    // ".no_minimum" to the key.
    const char* const kind = hasOwnHeading                                    ? "mercenary"
                             : hasPassives || !config.FamilySpecialId.empty() ? "common"
                                                                              : "common_bonus_only";

    FamilyLines lines(*logicConfig.Battle, config);
    lines.AddPassives(stats, true);
    // For a mercenary family without bonuses this line is what parts the passives from the level
    // boosts, as AddLevelBoosts adds a gap of its own just when there are bonuses.
    if (hasPassives && (mercenary || !config.BonusSet.empty())) lines.Add("");
    lines.AddBonuses(Language::GetHeroFamilyDescriptionKey(kind), true);
    lines.AddLevelBoosts();
    screens.ShowInformationBox(
        {"battle.family_bonus_name", TextKey(Language::GetFamilyTitleKey(family))},
        lines.Below(DescribeFamily(screens, Language::GetHeroFamilyDescriptionKey(family), config, stats.Attack)), rect,
        0, engine::Alignment::MiddleLeft);
}

// Simpler than for heroes: no texts about family members, no level boosts, and one heading whether
// or not the bonuses need a minimum of members. A null definition means maximum stats here too.
void ShowWeaponFamilyTooltip(ActivityManager& screens, const std::string& family,
                             const WeaponConfiguration& weaponConfig, const WeaponDefinition* definition,
                             const LogicConfiguration& logicConfig, engine::Transform& rect) {
    const WeaponDefinition weapon =
        definition ? *definition : CommonUtils::MaxStatsWeaponDefinition(weaponConfig.Id, logicConfig);
    const CharacterStats stats = weaponConfig.GetStats(weapon, *logicConfig.WeaponLevelUp);
    const FamilyConfiguration& config = *logicConfig.Battle->Families.Item(family);

    FamilyLines lines(*logicConfig.Battle, config);
    lines.AddPassives(stats, false);
    // If no bonuses follow, Below cuts this empty line off again.
    if (!config.PassiveSet.empty()) lines.Add("");
    lines.AddBonuses(Language::GetWeaponFamilyDescriptionKey("common"), false);
    screens.ShowInformationBox(
        Language::GetFamilyTitleKey(family),
        lines.Below(DescribeFamily(screens, Language::GetWeaponFamilyDescriptionKey(family), config, stats.Attack)),
        rect, 0, engine::Alignment::MiddleLeft);
}

}  // namespace morvik
