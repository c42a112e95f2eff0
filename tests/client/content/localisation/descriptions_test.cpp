/*
 * Checks that descriptions of specials, effects, bonuses, items, events and missions come out as
 * finished English text. One group of tests walks whole configurations and follows each text key
 * into its nested keys, looking for missing texts and unanswered placeholders. The other compares
 * rendered lines with exact wording for order, comparisons, ranks and sources. The shipped sample
 * must be complete, while the configuration of every kind has gaps in its texts, so checks on it
 * are narrowed by a prefix or expect a bare key.
 */
#include <gtest/gtest.h>

#include "client/content/localisation/descriptions/composite_texts.h"
#include "client/content/localisation/descriptions/special_description_helper.h"
#include "client/content/localisation/language_keys.h"
#include "engine/engine.h"
#include "rules/battle/characters/blessings/blessing_instance.h"
#include "rules/battle/characters/status_effects/status_effect_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/family_bonuses/family_bonus_instance.h"
#include "rules/battle/skills/passives/passive_skill_instance.h"
#include "rules/battle/skills/talents/talent_skill_instance.h"
#include "rules/events/event_scoring.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "tests/rules/battle/configuration/every_kind.h"
#include "tests/rules/sample_state.h"

namespace morvik {
namespace {

// Holds what the tests share: the English texts, the sample configuration and the recursive check
// of a text key.
class Descriptions : public testing::Test {
protected:
    using Helper = SpecialDescriptionHelper;

    Descriptions() {
        engine::InitializeEngine();
        Language::Load(LanguageType::English);
    }

    // No key in place of its text, and no placeholder that nothing answers. A prefix leaves out all other texts.
    static void ExpectWhole(const TextKey& key, const std::string& prefix = "") {
        // An empty id stands for no text at all and passes.
        if (key.Id.empty()) return;
        // Every id starts with the empty prefix, so without a prefix each key counts.
        const bool counts = key.Id.starts_with(prefix);
        EXPECT_TRUE(!counts || Language::HasText(key.Id)) << key.Id;
        if (counts && key.GetArgument) {
            // Formatting the text is what asks for the names, so just the placeholders that really
            // occur in it are tested. An answer fails when it is empty or, without a prefix, when
            // it still reads as a "specials." key after conversion, which is how a missing text
            // shows.
            Language::GetFormattedTextWithNamedArguments(key.Id, [&](const std::string& name) {
                const std::string value = key.GetArgument(name);
                EXPECT_FALSE(value.empty() ||
                             (prefix.empty() && Language::ConvertToTextIfNeeded(value).starts_with("specials.")))
                    << key.Id << ": " << name;
                return value;
            });
        }
        // Nested keys are followed even if this one was left out by the prefix, since a key inside
        // it may match.
        if (key.SlotKey) ExpectWhole(*key.SlotKey, prefix);
        for (const TextArgument& argument : key.Arguments.value_or(std::vector<TextArgument>())) {
            if (const auto* inner = std::get_if<std::shared_ptr<const TextKey>>(&argument.Value))
                ExpectWhole(**inner, prefix);
        }
    }
    template <class Instance>
    static void ExpectWhole(const std::string& key, const std::shared_ptr<Instance>& instance) {
        // Wraps a plain key so that the instance answers the placeholders, then goes through the
        // same check. The lambda refers to the parameter, which is fine because the key is used up
        // before this returns.
        ExpectWhole(
            TextKey::NamedFormat(key, [&](const std::string& name) { return instance->GetTextParameter(name); }));
    }

    // Of a special of every kind. Its minions and most of its status effects have no texts, and show their keys.
    static std::string LinesOf(const std::string& specialId, Helper::ExtraDescriptions* extras = nullptr) {
        // The nullptr means that there is no second special to compare with. When a table is
        // given, side explanations go there instead of into the returned lines.
        return Language::GetText(
            Helper::GetKey(Helper::MakeSpecial(ConfigurationOfEveryKind(), specialId, 1, 100), nullptr, extras));
    }

    const std::shared_ptr<const LogicConfiguration> _config = SampleConfiguration();
    // A reference into _config, which must therefore be declared first and stay unchanged.
    const BattleConfiguration& _battle = *_config->Battle;
};

TEST_F(Descriptions, AllThatShipsHasItsTextsAndNumbers) {
    // No prefix is passed anywhere in this test, so one missing text at any depth fails it.
    for (const std::string& id : _battle.CharacterSpecials.Keys())
        ExpectWhole(Helper::GetKey(Helper::MakeSpecial(_config, id, 3, 300)));
    for (const auto& [id, effect] : _battle.StatusEffects) {
        // The description and its numbers come from an instance, so one is made with a duration
        // for the text to quote.
        const auto instance = effect->CreateInstance({.TurnsDuration = 3});
        ExpectWhole(Language::GetStatusEffectNameKey(*effect));
        ExpectWhole(Language::GetStatusEffectDescription(*instance), instance);
    }
    for (const auto& [id, skill] : _battle.PassiveSkills)
        ExpectWhole(Language::GetPassiveSkillDescriptionKey(skill->CreateInstance(_battle, 100, nullptr), _battle));
    for (const auto& [id, bonus] : _battle.FamilyBonuses) {
        ExpectWhole(Language::GetFamilyBonusShortDescription(id), bonus->CreateInstance("", _battle, 2));
        ExpectWhole(Language::GetFamilyBonusFullDescription(id), bonus->CreateInstance("", _battle, 2));
    }
    for (const auto& [id, blessing] : _battle.Blessings)
        ExpectWhole("blessing." + id, blessing->CreateInstance(nullptr, 1, nullptr, _battle));
    for (const auto& [id, talent] : _battle.TalentSkills)
        ExpectWhole("hero.talentskill.description." + id, talent->CreateInstance(nullptr, _battle, 100, nullptr));
    for (const std::string& id : _battle.LevelProperties.Keys())
        ExpectWhole(Language::GetLevelPropertyDescription(_config, id));
    for (const auto& weapon : _battle.Weapons.Values()) {
        // A weapon without a passive property has no such text to check.
        if (weapon->PassiveProperty) ExpectWhole(Helper::GetWeaponPassiveFullTextKey(*weapon, *_config, 1));
    }
    for (const auto& item : _config->Inventory->Items.Values()) {
        for (const TextKey& text : Language::GetItemAvailability(*_config, true, *item, false)) ExpectWhole(text);
    }
}

TEST_F(Descriptions, LinesStandInTheOrderOfTheCastWithTheTextsOfTheirKinds) {
    // The line most cases build on. A condition of the strike is added to the same line, while a
    // separate step of the cast gets its own "[*]" line.
    const std::string strike = "[*] Deals 200% damage to the target.";
    const std::pair<const char*, std::string> cases[] = {
        {"any_strike", strike},
        {"with_increased_damage_for_low_health_target",
         strike + " Deals 80% more if the target has less than 50% health."},
        {"with_armor_dependent_status_effects", strike + " Without armour: The target gets \u2011"
                                                         "30% attack for 3 turns."},
        {"with_critical_strike",
         strike + "\n[*] Has a 50% chance of a critical hit. A critical hit does more damage.\n[*] On a critical hit: "
                  "The target gets \u2011"
                  "30% attack for 2 turns."},
        {"with_damage_increased_by_cleared_status_effects",
         "[*] Removes all buffs and ailments from the target and those next to it.\n" + strike +
             "\n[*] Deals 30% more damage for each effect it removes."},
        {"with_status_effect_steal",
         strike + "\n[*] Steals the buffs of the target and those next to it for all allies."},
    };
    for (const auto& [id, text] : cases) EXPECT_EQ(LinesOf(id), text);
    // The kinds without an exact wording above must at least say something.
    for (const std::string& id : ConfigurationOfEveryKind()->Battle->CharacterSpecials.Keys())
        EXPECT_NE(LinesOf(id), "") << id;
}

// A new special is told before anybody has written a text for it.
TEST_F(Descriptions, EveryKindOfPropertyAndStatusEffectIsToldWithItsNumbers) {
    for (const std::string& id : ConfigurationOfEveryKind()->Battle->CharacterSpecials.Keys()) {
        const TextKey description = Helper::GetKey(Helper::MakeSpecial(ConfigurationOfEveryKind(), id, 1, 100));
        // The names of these made-up specials have no texts, so only keys that begin with one of
        // the three prefixes are held to the rule.
        for (const char* prefix : {"specials.property.", "specials.statuseffect.", "statuseffects."})
            ExpectWhole(description, prefix);
    }
}

TEST_F(Descriptions, EveryKindOfStatusEffectHasItsNameAndWords) {
    for (const auto& [id, effect] : ConfigurationOfEveryKind()->Battle->StatusEffects) {
        // Checked before the skip below, so the effects that hang on a minion need a name as well.
        ExpectWhole(Language::GetStatusEffectNameKey(*effect));
        // Those that hang on a minion are told by its name.
        if (effect->KeepConditions || effect->StatusEffect() == StatusEffectType::SummonMinionOnSpecial) continue;
        const auto instance = effect->CreateInstance({.TurnsDuration = 3});
        ExpectWhole(Language::GetStatusEffectDescription(*instance), instance);
    }
}

TEST_F(Descriptions, ExtrasGoIntoAGivenTableUnderTheirLines) {
    Helper::ExtraDescriptions extras;
    // Without a table the same sentence stands in the line about the chance of a critical hit.
    // That is the second line of the special, number 1 when counted from zero.
    EXPECT_EQ(LinesOf("with_critical_strike", &extras).find("does more damage"), std::string::npos);
    EXPECT_EQ(Language::GetText(extras.Item(1)), "[*] A critical hit does more damage.");

    // Emptied so that item 1 can't be left over from the first special. LinesOf is then called
    // just to fill the table, and the extra must equal the whole description of "nibble".
    extras.Clear();
    LinesOf("with_reincarnation", &extras);
    EXPECT_EQ(Language::GetText(extras.Item(1)), LinesOf("nibble"));
}

TEST_F(Descriptions, AComparisonShowsWhatChanges) {
    // Makes the same special at different levels, so that the level alone causes a difference.
    const auto at = [&](int32_t level) { return Helper::MakeSpecial(_config, "sneaker_strike", level, 100); };
    EXPECT_EQ(Language::GetText(Helper::GetKey(at(1), at(1))), "[*] Deals 200% damage to the target.");
    // Damage is 200 at level 1 and 218 at level 3, so the new value is shown with the gain of 18
    // in brackets. Two equal levels, as above, give the plain text.
    EXPECT_NE(Language::GetText(Helper::GetKey(at(1), at(3))).find("218 (+18)"), std::string::npos);
}

TEST_F(Descriptions, ARotationListsItsEntries) {
    const auto special = Helper::MakeSpecial(ConfigurationOfEveryKind(), "with_rotating_special", 1, 100);
    const std::string text = Language::GetText(Helper::GetKey(special, special));
    // Each entry is a coloured name, its lines and then a blank line before the next name. The
    // name appears as its key because this special has no text for it. Ending the search at the
    // next colour tag proves that a second entry follows.
    EXPECT_NE(text.find("[#BFE9FF]specials.name.any_plating\n[#][*] Gives 80 armour to all allies.\n\n[#BFE9FF]"),
              std::string::npos)
        << text;
}

TEST_F(Descriptions, RanksOfRewardTiersAndLevelsOfMissions) {
    // MinRank is the last rank that still belongs to a tier, so a tier begins one after the limit
    // of the tier before it: limits of 10 and 20 give "Rank 11 - 20". The limit of 250 per mil
    // reads as the top 25%, which leaves the bottom 75% to the last tier, which has no limit.
    // After a plain rank of 20, such a tier reads "Rank 21 and below".
    std::vector<DynamicEventRewards> tiers(5);
    tiers[0].MinRank = 1;
    tiers[1].MinRank = 10;
    tiers[2].MinRank = 20;
    tiers[3].MinRankPerMil = 250;
    const std::pair<TextKey, const char*> cases[] = {
        {Language::GetDynamicEventLootTierTextKey(0, tiers), "Rank 1"},
        {Language::GetDynamicEventLootTierTextKey(2, tiers), "Rank 11 - 20"},
        {Language::GetDynamicEventLootTierTextKeyBasedOnMinRankOrMinPerMil(250, tiers), "Top 25%"},
        {Language::GetDynamicEventLootTierTextKey(4, tiers), "Bottom 75%"},
        {Language::GetDynamicEventLootTierTextKey(1, {tiers[2], tiers[4]}), "Rank 21 and below"},
        {Language::GetSeasonMissionNameTextKey("big_win_3"), "missions.name.big_win\u00A0III"},
        {Language::GetSeasonMissionNameTextKey("big_3rd"), "missions.name.big_3rd"},
    };
    // A number at the end of a mission id turns into a Roman numeral after a non-breaking space,
    // so big_win_3 ends in III. In big_3rd the last part isn't a plain number, and the id stays
    // whole.
    for (const auto& [key, text] : cases) EXPECT_EQ(Language::GetText(key), text);
}

TEST_F(Descriptions, TheWeaponsmithIsASecretUntilItsTutorial) {
    const ItemConfiguration& part = _config->Inventory->GetItem("weapon_part_screws");
    // The flag decides whether the Weaponsmith is named. The other source must be listed both
    // times, so hiding one leaves the rest of the text in place.
    for (const bool known : {false, true}) {
        const std::string text =
            Language::GetText(Language::GetItemAvailabilityFromSpecificSourcesTexts(*_config, known, part).value());
        EXPECT_EQ(text.find("Weaponsmith") != std::string::npos, known);
        EXPECT_NE(text.find("Taking weapons apart"), std::string::npos);
    }
}

}  // namespace
}  // namespace morvik
