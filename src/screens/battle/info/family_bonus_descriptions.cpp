/*
 * Tells what a battler's last family does for him, as InfoLines for the sheet.
 * FamilyBonusDescriptions makes a FamilyDescriber for one call; its Describe gathers the family's
 * special, the battler's bonuses that can apply, the family's passives and the level's boosts for
 * that family, in this order. All of them go through Add, which picks the icon and settles the
 * text at once, because some texts read from effect instances that live only while their line is
 * made.
 */
#include "client/content/localisation/descriptions/composite_texts.h"
#include "client/content/localisation/descriptions/special_description_helper.h"
#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/characters/status_effects/specials/cast_effects.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/family_bonuses/family_bonuses.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_properties.h"
#include "screens/battle/info/info_lines.h"

namespace morvik {

namespace {

// Holds references into the subject and the configuration, so it must not outlive them. The family
// must be configured, as its entry is dereferenced on construction.
class FamilyDescriber {
public:
    FamilyDescriber(const InfoSubject& subject, const std::string& familyId)
        : _subject(subject),
          _battle(*subject.Configurations.LogicConfiguration()->Battle),
          _family(*_battle.Families.Item(familyId)),
          _familyIcon(subject.Configurations.BattleClientConfiguration().GetFamilyIcon(familyId)),
          _members(subject.Character.GetFamilyMemberCount(familyId)) {}

    // For a single call, as it moves the gathered lines out.
    InfoLines Describe() {
        if (!_family.FamilySpecialId.empty()) AddSpecial();
        for (int32_t i = 0; i < _subject.Character.FamilyBonusCount(); i++) {
            const FamilyBonusInstance& bonus = _subject.Character.GetFamilyBonus(i);
            // Bonuses that cannot apply now are left out, so the lines can differ between two
            // looks at the same battler.
            if (bonus.CanApplyBonus()) AddBonus(bonus);
        }
        for (const std::string& id : _family.PassiveSet) AddPassive(id);
        for (const LevelPropertyConfiguration* property : _subject.LevelProperties.Values()) {
            // The level's properties are of many kinds; the cast gives null for those that are no
            // family boost, and the id then drops boosts for other families.
            const auto* boost = dynamic_cast<const BaseFamilyBoostPropertyConfiguration*>(property);
            if (boost && boost->FamilyId == _family.Id) AddLevelBoost(*boost);
        }
        // The family's name goes on whichever line came first, so it stands once above the group.
        // With no lines there is nothing to carry it.
        if (!_lines.empty())
            _lines.front().Title = {"battle.family_bonus_name", TextKey(Language::GetFamilyTitleKey(_family.Id))};
        return std::move(_lines);
    }

private:
    static TextKey WithMembers(const TextKey& text, int32_t members) {
        return TextKey::Format("$$$$", text, TextKey::Format("familybonuses.description.members", members));
    }
    // Falls back to the family's icon both when the id has no client data and when its data has no
    // icon. The title stays empty here, for Describe to set on the first line.
    void Add(const std::string& iconId, const TextKey& description) {
        const auto* look =
            FindClientData(_subject.Configurations.BattleClientConfiguration().StatusEffectsClientData(), iconId);
        _lines.push_back({look && look->Icon ? look->Icon : _familyIcon, {}, SettledText(description)});
    }

    void AddSpecial() {
        // The family's special is described at this fixed level, whatever the level of the
        // battler's own special. Only his base attack enters into it.
        constexpr int32_t Level = 10;
        const auto special =
            SpecialDescriptionHelper::MakeSpecial(_subject.Configurations.LogicConfiguration(), _family.FamilySpecialId,
                                                  Level, _subject.Character.BaseAttack);
        Add({}, TextKey::Lines({TextKey::Highlight(Language::GetSpecialNameKey(_family.FamilySpecialId)),
                                TextKey::Format("specials.familyspecial.trigger_chance",
                                                Language::PerMilToPercentage(_family.SpecialTriggerChancePerMil)),
                                SpecialDescriptionHelper::GetKey(special)}));
    }

    void AddBonus(const FamilyBonusInstance& bonus) {
        std::string key = Language::GetFamilyBonusShortDescription(bonus.Id()), iconId = bonus.Id();
        // An alternating bonus is told by the buff that is active now. The text key gets ".attack"
        // or ".defense" and the icon id "_attack" or "_defense", so both must exist for each such
        // bonus.
        if (const auto* alternating = dynamic_cast<const AlternatingBuffFamilyBonusInstance*>(&bonus)) {
            const std::string buff =
                alternating->GetActiveBuffType() == AlternatingBuffType::AttackMultiplier ? "attack" : "defense";
            key += "." + buff;
            iconId += "_" + buff;
        }
        const auto parameter = [&](const std::string& name) { return bonus.GetTextParameter(name); };
        // Uses the member count stored in the bonus, not _members, since the battler's bonuses are
        // not filtered by this family.
        Add(iconId, WithMembers(TextKey::NamedFormat(key, parameter), bonus.FamilyMembers));
    }

    // Makes an instance of the effect just to read its numbers, with the battler's attack and
    // maximum mana. It is not put on him and is gone when the method ends, after Add has settled
    // the text.
    void AddPassive(const std::string& id) {
        const auto effect =
            _battle.StatusEffects.Item(id)->CreateInstance({.BaseAttack = _subject.Character.GetAttack(false, true),
                                                            .CastedByAlly = true,
                                                            .MaxMana = _subject.Character.MaxMana,
                                                            .BattleConfig = &_battle});
        const auto* minion = dynamic_cast<const SummonMinionOnSpecialStatusInstance*>(effect.get());
        const auto* mana = dynamic_cast<const AllyManaBoostOnSpecialStatusInstance*>(effect.get());
        // Summoning and mana boosts depend on the number of members, so their parameters are asked
        // with _members; the other effects answer by name alone. Both pointers are null for those
        // others.
        const TextKey text =
            TextKey::NamedFormat(Language::GetStatusEffectDescription(*effect), [&](const std::string& name) {
                if (minion) return minion->GetTextParameter(name, _members, _battle);
                return mana ? mana->GetTextParameter(name, _members) : effect->GetTextParameter(name);
            });
        Add(id, minion || mana ? WithMembers(text, _members) : text);
    }

    void AddLevelBoost(const BaseFamilyBoostPropertyConfiguration& boost) {
        const LevelPropertyType type = boost.PropertyType();
        const auto* effects = dynamic_cast<const EffectsOnSpecialFamilyBoostPropertyConfiguration*>(&boost);
        TextKey text = TextKey::NamedFormat(
            Language::GetLevelPropertyStatsShortDescription(_family.Id, type),
            [&](const std::string& name) { return boost.GetTextParameterForMembers(name, _members); });
        // A boost that casts effects mentions the members only if each one raises its chance. With
        // an increment of 0 the count would change nothing, so it is left out. Other boosts
        // mention it regardless.
        if (!effects || effects->ActivationChanceIncrementPerFamilyMemberPerMil != 0)
            text = WithMembers(text, _members);
        // What the effects do stands on a line of its own, under a second key that ends in
        // ".extra".
        if (effects) text = TextKey::Lines({text, Language::GetFamilyBoostDescriptionKey(_family.Id, type) + ".extra"});
        Add(boost.Id, text);
    }

    // The order of these members matters: they are initialised as declared, and _family is looked
    // up through _battle.
    const InfoSubject& _subject;
    const BattleConfiguration& _battle;
    const FamilyConfiguration& _family;
    const SpriteRef _familyIcon;
    const int32_t _members;
    InfoLines _lines;
};

}  // namespace

InfoLines FamilyBonusDescriptions(const InfoSubject& subject) {
    // Has to come before back(), which is undefined on an empty list.
    if (!subject.Character.HasFamily()) return {};
    return FamilyDescriber(subject, subject.Character.Families().back()).Describe();
}

}  // namespace morvik
