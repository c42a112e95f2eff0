/*
 * Fills a row of stat fields from a CharacterStats record, pairing fields and stats by index.
 * InitStats sets up icon, format and tap action, and the two change methods later update the
 * numbers without repeating that setup, so it comes first. Values pass through GetStatValue, which
 * reads most stats straight from the record but converts mana into a speed using the battle
 * configuration.
 */
#include "ui/presentation/portraits/individual_stats.h"

#include <algorithm>

#include "client/content/localisation/language.h"
#include "client/progress/configuration_manager.h"
#include "client/runtime/inject.h"
#include "engine/drawing/image.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "ui/presentation/tooltips/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/bars/animated_value_field.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(IndividualStats) = {FIELD(_fields), FIELD(_stats), INJECT(_activityManager)};

// Stats with PerMil in their name come back in thousandths, so 125 stands for 12.5 percent. Mana
// is the one case that leaves the switch, because it needs the configuration and therefore the
// injected manager.
int32_t IndividualStats::GetStatValue(const CharacterStats& stats, CharacterStat stat, bool isBonus) {
    switch (stat) {
        case CharacterStat::None: return 0;
        case CharacterStat::Attack: return stats.Attack;
        case CharacterStat::Defense: return stats.Defense;
        case CharacterStat::Health: return stats.Health;
        case CharacterStat::ArmorDamage: return stats.ArmorBonusDamagePerMil;
        case CharacterStat::Dodge: return stats.DodgePerMil;
        case CharacterStat::Resistance: return stats.ResistancePerMil;
        case CharacterStat::CriticalChance: return stats.CriticalChancePerMil;
        case CharacterStat::CriticalDamageIncrement: return stats.CriticalDamagePerMil;
        case CharacterStat::Accuracy: return stats.AccuracyPerMil;
        case CharacterStat::ArmorPiercing: return stats.ArmorPiercingPerMil;
        case CharacterStat::Mana: break;
    }
    EnsureInjection();
    const auto config = _activityManager->Configurations().LogicConfiguration();
    // A bonus is converted as it stands, without taking the ManaBonusPerMil share off first.
    if (isBonus) return config->Battle->ManaPointsToManaSpeedBonus(stats.Mana);
    // The bonus share is removed before the conversion: with Mana 200 and ManaBonusPerMil 100, 200
    // - 20 = 180 points are turned into speed.
    return config->Battle->ManaPointsToManaSpeed(stats.Mana - stats.Mana * stats.ManaBonusPerMil / 1000);
}

void IndividualStats::InitStats(const CharacterStats& stats, bool showPlusSign, bool isBonus, bool showZeroStats,
                                bool optionalBonusProperty) {
    EnsureInjection();
    for (size_t i = 0; i < _fields.size(); i++) {
        // at() throws when there are fewer stats than fields, so a wrongly filled component fails
        // here instead of reading past the end.
        const CharacterStat stat = _stats.at(i);
        const int32_t value = GetStatValue(stats, stat, isBonus);
        // When the caller asks for optional bonuses, attack and defense are still treated as
        // fixed; the flag only reaches the info box.
        const bool optional = optionalBonusProperty && stat != CharacterStat::Attack && stat != CharacterStat::Defense;
        _fields[i]->SetIcon(CommonIcons::GetCharacterStatIcon(stat));
        _fields[i]->SetFormatting(stat, showPlusSign);
        // The tap runs long after this loop, so stat and optional are captured by value.
        _fields[i]->Init(value, [this, stat, optional](engine::Transform& rect) {
            ShowStatInfo(*_activityManager, stat, rect, optional);
        });
        // A field with value 0 is hidden as a whole unless showZeroStats is set. ChangeStats
        // applies the same rule again, so a field can appear or vanish as its value changes.
        _fields[i]->Owner().SetActive(value != 0 || showZeroStats);
    }
}

void IndividualStats::ChangeStats(const CharacterStats& stats, bool animated, bool isBonus, bool showZeroStats) {
    for (size_t i = 0; i < _fields.size(); i++) {
        const int32_t value = GetStatValue(stats, _stats.at(i), isBonus);
        _fields[i]->ChangeValue(value, animated, true);
        _fields[i]->Owner().SetActive(value != 0 || showZeroStats);
    }
}

// Shows the step from one set of stats to another. showPlusSign also serves as the isBonus
// argument of GetStatValue, so with it mana is converted as a bonus. Whether a field is active is
// not decided here; forceShow is handed on to the field.
void IndividualStats::ChangeStatsWithUpgrade(const CharacterStats& previous, const CharacterStats& next, bool animated,
                                             bool showPlusSign, bool forceShow) {
    for (size_t i = 0; i < _fields.size(); i++) {
        const CharacterStat stat = _stats.at(i);
        const bool percentage = CharacterStats::IsPercentage(stat);
        const auto format = [percentage, showPlusSign](int32_t value) {
            if (percentage) return Language::PerMilToPercentage(value, showPlusSign);
            // Negative numbers go through to_string, which writes their minus sign, so the
            // increment text is only used from 0 upwards.
            return showPlusSign && value >= 0 ? Language::GetAbsoluteIncrement(value) : std::to_string(value);
        };
        _fields[i]->ChangeValueWithDelta(GetStatValue(previous, stat, showPlusSign),
                                         GetStatValue(next, stat, showPlusSign), animated, percentage, format,
                                         forceShow, showPlusSign);
    }
}

void IndividualStats::ChangeAllFramesColors(Color color) {
    for (const auto& field : _fields) {
        // A field without an image below it is skipped.
        if (engine::Image* icon = field->Owner().GetInDescendants<engine::Image>()) icon->SetColor(color);
    }
}

// One strictly higher stat is enough, even if others fall: attack 50 to 60 with defense 40 to 30
// gives true. Only the stats listed in this component are compared, and equal values do not count.
bool IndividualStats::HaveStatsIncreased(const CharacterStats& previous, const CharacterStats& next, bool isBonus) {
    return std::ranges::any_of(_stats, [&](CharacterStat stat) {
        return GetStatValue(previous, stat, isBonus) < GetStatValue(next, stat, isBonus);
    });
}

bool IndividualStats::IsAnyStatShowing() const {
    return std::ranges::any_of(_fields, [](const auto& field) { return field->Owner().Active(); });
}

}  // namespace morvik
