#include "screens/map/level/enemy_row.h"

#include <algorithm>

#include "engine/scene/template.h"
#include "rules/map/level_configuration.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "ui/presentation/portraits/enemy_portrait.h"

namespace morvik {

namespace {

constexpr float LargestEnemyRowScale = 1.25f;

struct ShownEnemy {
    std::string Id;
    int32_t Level = 0;
    int32_t Count = 1;
};

// Each kind once; a boss that is a common enemy too counts as that.
std::vector<ShownEnemy> EnemiesOf(const LevelConfiguration& level) {
    std::vector<ShownEnemy> enemies;
    const auto add = [&](ShownEnemy enemy) {
        if (std::ranges::find(enemies, enemy.Id, &ShownEnemy::Id) == enemies.end()) enemies.push_back(std::move(enemy));
    };
    for (const std::string& id : level.CommonEnemyIds) add({id, level.CommonEnemiesLevel});
    const auto bosses = level.BossEnemyDefinitions();
    for (const auto& boss : bosses) {
        const auto count = std::ranges::count_if(bosses, [&](const auto& other) { return other->Id == boss->Id; });
        add({boss->Id, boss->Level >= 1 ? boss->Level : level.CommonEnemiesLevel, static_cast<int32_t>(count)});
    }
    return enemies;
}

}  // namespace

void ShowEnemyRow(engine::Object& row, float width, const engine::Template& portraitTemplate,
                  const LevelConfiguration& level, ConfigurationManager& configurations) {
    row.DestroyChildren();
    std::vector<EnemyPortrait*> portraits;
    for (const ShownEnemy& enemy : EnemiesOf(level)) {
        portraits.push_back(&portraitTemplate.Instantiate<EnemyPortrait>(&row));
        portraits.back()->Configure(enemy.Id, configurations, enemy.Level, level.EnemyAttackMultiplierPerMil, enemy.Count);
    }

    float needed = 0;
    for (EnemyPortrait* portrait : portraits) {
        if (portrait->IsBoss()) portrait->Owner().SetAsLastSibling();
        needed += portrait->GetSize(engine::Axis::Horizontal).Preferred;
    }
    row.Transform().SetLocalScale(std::min(LargestEnemyRowScale, width / needed));
}

}  // namespace morvik
