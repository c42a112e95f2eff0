#include "ui/presentation/portraits/hero_improved_stats.h"

#include "client/content/localisation/language.h"
#include "client/runtime/inject.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

COMPONENT_FIELDS(HeroImprovedStats) = {};

void HeroImprovedStats::ShowStatImprovements(const HeroConfiguration& heroConfig, const LogicConfiguration& config,
                                             int32_t previousLevel, int32_t nextLevel, int32_t previousAscensionLevel,
                                             int32_t nextAscensionLevel, int32_t permanentCostumeBonusLevel,
                                             bool isResults) {
    const auto statsAt = [&](int32_t level, int32_t ascensionLevel) {
        return heroConfig.GetStats(level, ascensionLevel, nullptr, permanentCostumeBonusLevel, *config.HeroClass,
                                   *config.CharacterLevelUp, config);
    };
    const auto showRow = [&](const std::string& row, int32_t before, int32_t after) {
        const bool grows = after > before;
        Label(row + "/Previous").SetText(std::to_string(before));
        Label(row + "/Next").SetText(std::to_string(after));
        Label(row + "/Next").SetColor(grows ? TextColor::ResourceAvailable : TextColor::Default);
        Label(row + "/Increment").SetText(Language::GetIncrementDelta(after - before, false));
        Label(row + "/Increment").SetColor(grows ? TextColor::ResourceAvailable : TextColor::FadedGrey);
        Show(row + "/Increment", grows || isResults);
    };
    const CharacterStats before = statsAt(previousLevel, previousAscensionLevel);
    const CharacterStats after = statsAt(nextLevel, nextAscensionLevel);
    showRow("Health", before.Health, after.Health);
    showRow("Attack", before.Attack, after.Attack);
    showRow("Defense", before.Defense, after.Defense);
}

}  // namespace morvik
