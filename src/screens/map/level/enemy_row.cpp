#include "screens/map/level/enemy_row.h"

#include <algorithm>
#include <cmath>

#include "engine/drawing/figure.h"
#include "engine/drawing/image.h"
#include "engine/scene/template.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/map/level_configuration.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/presentation/client_data/entity_client_data.h"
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

// As large as his drawing's grid makes him beside the others.
void SizeAsDrawn(engine::Object& place, const SpriteRef& sprite, float unit) {
    if (!sprite) return;
    const auto* figure = dynamic_cast<const engine::Figure*>(sprite.get());
    const float grid = figure ? figure->Unit * figure->PixelsPerUnit() : sprite->Size().x / 240;
    place.Transform().SetSize(sprite->Size() * (unit / grid));
}

}  // namespace

void ShowEnemyRow(engine::Object& row, float width, const engine::Template& portraitTemplate,
                  const LevelConfiguration& level, ConfigurationManager& configurations) {
    row.DestroyChildren();
    std::vector<EnemyPortrait*> portraits;
    for (const ShownEnemy& enemy : EnemiesOf(level)) {
        portraits.push_back(&portraitTemplate.Instantiate<EnemyPortrait>(&row));
        portraits.back()->Configure(enemy.Id, configurations, enemy.Level, level.EnemyAttackMultiplierPerMil,
                                    enemy.Count);
    }

    float needed = 0;
    for (EnemyPortrait* portrait : portraits) {
        if (portrait->IsBoss()) portrait->Owner().SetAsLastSibling();
        needed += portrait->GetSize(engine::Axis::Horizontal).Preferred;
    }
    row.Transform().SetLocalScale(std::min(LargestEnemyRowScale, width / needed));
}

void ShowLastWave(engine::Object& street, const LevelConfiguration& level, const BattleConfiguration& battle) {
    constexpr size_t MostShown = 4;
    constexpr float Room = 860, Unit = 1.05f;
    constexpr float HalfRibbon = 250, OverRibbon = 58;  // the stage's, at the middle of the lower edge
    street.DestroyChildren();
    std::vector<std::string> ids;
    if (!level.PredeterminedWaves.empty()) {
        for (const auto& enemy : level.PredeterminedWaves.back().EnemyDefinitions) ids.push_back(enemy->Id);
    } else {
        ids = level.CommonEnemyIds;
    }
    ids.resize(std::min(ids.size(), MostShown));
    const auto isBoss = [&](const std::string& id) {
        return battle.Heroes.ContainsKey(id) || battle.Enemies.Item(id)->IsBoss();
    };
    const auto stand = [&](size_t i, bool boss) {
        engine::Object& place = engine::Object::Create(ids[i], &street);
        const float step = Room / static_cast<float>(ids.size());
        place.Transform().SetPivot({0.5f, 0});
        const float x = (static_cast<float>(i) + 0.5f) * step - Room / 2;
        const bool isBehindRibbon = std::abs(x) < HalfRibbon;
        place.Transform().SetAnchoredPosition({x, isBehindRibbon ? OverRibbon
                                                  : boss         ? 0.0f
                                                                 : 34 + 14 * static_cast<float>(i % 2)});
        const float unit = boss ? 1.2f * Unit : Unit;
        const engine::Handle<engine::Object> handle = place;
        if (battle.Heroes.ContainsKey(ids[i])) {
            auto& image = place.Add<engine::Image>();
            image.SetPointerTarget(false);
            place.Transform().SetSize(Vector2{192, 256} * unit);
            return BundledHeroData::SetAsync(ids[i], image);
        }
        AssetBundlesManager::RunLoadRoutine(BundledEnemyData::LoadOrGetFromCache(ids[i], [=](const TemplateRef& art) {
            if (!handle || !art) return;
            const engine::Object& figure = art->Instantiate(handle.Get());
            if (const engine::Image* image = figure.GetInDescendants<engine::Image>())
                SizeAsDrawn(*handle, image->Sprite(), unit);
        }));
    };
    for (const bool boss : {false, true}) {
        for (size_t i = 0; i < ids.size(); i++) {
            if (isBoss(ids[i]) == boss) stand(i, boss);
        }
    }
}

}  // namespace morvik
