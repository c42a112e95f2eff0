/*
 * Rule ids and numbers are turned into text keys here and compared with a table of expected keys.
 * Some keys depend on which texts exist, so the test first overrides English texts, then loads
 * English, and only then asks for keys. The overrides hold for the whole process and are taken
 * away at the end.
 */
#include "client/content/localisation/language_keys.h"

#include <gtest/gtest.h>

#include "engine/engine.h"
#include "rules/configuration/client_config.h"
#include "rules/model/base/building_type.h"

namespace morvik {
namespace {

TEST(LanguageKeysTest, SharedNamesThresholdsAndFallbacks) {
    using namespace Language;
    engine::InitializeEngine();
    LanguageOverrideConfiguration texts;
    for (const char* key : {"heroes.name.turncoat", "common.error.busy", "alliance.error.Full"}) {
        texts.OverrideEntries.push_back({key, "x"});
    }
    texts.OverrideEntries.push_back({"shop.item.description.pvp_shield_hours#2", "{0} hours"});
    texts.OverrideEntries.push_back({"shop.item.description.pvp_shield_days#2", "{0} days"});
    const Overrides overrides{{"English", texts}};
    UpdateConfiguration(&overrides);
    Load(LanguageType::English);
    // 172800 seconds are exactly 48 hours and still read in hours; one second more gives "2 days".
    // Both use the plural form #2, and only the text's first line is compared.
    const auto shield = [](int32_t seconds) {
        const std::string text = GetText(GetPvpShieldItemDescriptionKey(seconds));
        return text.substr(0, text.find('\n'));
    };

    // The texts above steer the fallbacks: "turncoat" has one under heroes.name, "nobody" has none
    // and stays under enemies.name. "Full" has its own alliance text, "Busy" only a common one,
    // "unheard_of" neither.
    const std::pair<std::string, const char*> cases[] = {
        {GetHeroShortNameKey("red_trainer"), "heroes.name.trainer"},
        {GetWeaponNameKey("rifle_default"), "weapon.name.default"},
        {GetWeaponNameKey("rifle_common_default"), "weapon.name.rifle_common_default"},
        {GetEnemyNameKey("turncoat"), "heroes.name.turncoat"},
        {GetEnemyNameKey("nobody"), "enemies.name.nobody"},
        {GetManaSpeedKey(72) + GetManaSpeedKey(71, true), "stats.mana.very_faststats.mana.short.fast"},
        {GetBuildingDescriptionLongKey(BuildingType::Stronghold), "buildings.description.stronghold.long"},
        {GetStrongholdUpgradeInfo(20), "buildings.upgradeinfo.stronghold.lategame"},
        {shield(172800) + ", " + shield(172801), "48 hours, 2 days"},
        {GetQuestNameKey("event_hard_zoo_easy"), "quests.name.event_zoo"},
        {GetAllianceErrorKey("Full").Id, "alliance.error.Full"},
        {GetAllianceErrorKey("Busy").Id, "common.error.busy"},
        {GetAllianceErrorKey("unheard_of").Id, "common.error.generic"},
    };
    for (const auto& [key, expected] : cases) EXPECT_EQ(key, expected);
    UpdateConfiguration(nullptr);
}

}  // namespace
}  // namespace morvik
