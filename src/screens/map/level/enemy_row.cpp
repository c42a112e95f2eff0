/*
 * Draws a level's enemies in two ways: as a row of portraits with one for each kind, and as
 * figures standing in the street as in the last wave. The row gathers kinds, levels and counts
 * first, then shrinks or enlarges itself as a whole to fit. The street reserves a place for each
 * figure at once and lets the art follow, so places may be gone before their art arrives. Both
 * clear their parent first and can be called again.
 */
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
    // The first entry of an id wins. Commons are added first, so a boss among them keeps the
    // common level and a count of 1.
    const auto add = [&](ShownEnemy enemy) {
        if (std::ranges::find(enemies, enemy.Id, &ShownEnemy::Id) == enemies.end()) enemies.push_back(std::move(enemy));
    };
    for (const std::string& id : level.CommonEnemyIds) add({id, level.CommonEnemiesLevel});
    const auto bosses = level.BossEnemyDefinitions();
    for (const auto& boss : bosses) {
        // Bosses A, A, B give A with 2 and B with 1; the second A is counted here but turned away
        // by add. A boss level below 1 means the level of the common enemies.
        const auto count = std::ranges::count_if(bosses, [&](const auto& other) { return other->Id == boss->Id; });
        add({boss->Id, boss->Level >= 1 ? boss->Level : level.CommonEnemiesLevel, static_cast<int32_t>(count)});
    }
    return enemies;
}

// As large as his drawing's grid makes him beside the others.
void SizeAsDrawn(engine::Object& place, const SpriteRef& sprite, float unit) {
    if (!sprite) return;
    const auto* figure = dynamic_cast<const engine::Figure*>(sprite.get());
    // A sprite without a grid is treated as 240 units wide: at 480 pixels the grid is 2, and a
    // unit of 1.05 makes it 252 wide.
    const float grid = figure ? figure->Unit * figure->PixelsPerUnit() : sprite->Size().x / 240;
    place.Transform().SetSize(sprite->Size() * (unit / grid));
}

// The drawing arrives when it is loaded.
void ShowFigure(engine::Object& place, const std::string& id, bool isHero, float unit) {
    if (isHero) {
        auto& image = place.Add<engine::Image>();
        image.SetPointerTarget(false);
        place.Transform().SetSize(Vector2{192, 256} * unit);
        return BundledHeroData::SetAsync(id, image);
    }
    // Holds a handle instead of a reference, because the street may be cleared while the art is
    // loading; then the art is dropped.
    const auto stand = [place = engine::Handle(place), unit](const TemplateRef& art) {
        if (!place || !art) return;
        const engine::Object& figure = art->Instantiate(place.Get());
        if (const engine::Image* image = figure.GetInDescendants<engine::Image>())
            SizeAsDrawn(*place, image->Sprite(), unit);
    };
    AssetBundlesManager::RunLoadRoutine(BundledEnemyData::LoadOrGetFromCache(id, stand));
}

std::vector<std::string> EnemiesOfLastWave(const LevelConfiguration& level) {
    constexpr size_t MostShown = 4;
    std::vector<std::string> ids;
    // Without predetermined waves the common enemies stand in for the last one. Unlike in the row,
    // an id may occur several times.
    if (level.PredeterminedWaves.empty()) {
        ids = level.CommonEnemyIds;
    } else {
        for (const auto& enemy : level.PredeterminedWaves.back().EnemyDefinitions) ids.push_back(enemy->Id);
    }
    // The minimum matters: a plain resize to 4 would pad a shorter list with empty ids.
    ids.resize(std::min(ids.size(), MostShown));
    return ids;
}

// Bosses in front, the others by turns nearer and farther back, and nobody with his feet behind the stage's ribbon.
Vector2 PlaceInWave(size_t index, size_t count, bool isBoss) {
    constexpr float Room = 860;
    constexpr float HalfRibbon = 250, OverRibbon = 58;  // it lies at the middle of the lower edge
    // Four figures get 215 each and stand at -322.5, -107.5, 107.5 and 322.5. The middle two are
    // within the ribbon and are raised to 58; the outer ones stand at 34 and 48, or at 0 if they
    // are bosses.
    const float step = Room / static_cast<float>(count);
    const float x = (static_cast<float>(index) + 0.5f) * step - Room / 2;
    if (std::abs(x) < HalfRibbon) return {x, OverRibbon};
    return {x, isBoss ? 0 : 34 + 14 * static_cast<float>(index % 2)};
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
        // Moves the portrait among the row's children only; the loop runs over the separate list
        // and is not disturbed.
        if (portrait->IsBoss()) portrait->Owner().SetAsLastSibling();
        needed += portrait->GetSize(engine::Axis::Horizontal).Preferred;
    }
    // For a width of 940, portraits needing 1000 are scaled to 0.94, while 500 would give 1.88 and
    // is held at 1.25. With no portraits the division gives infinity and the cap applies.
    row.Transform().SetLocalScale(std::min(LargestEnemyRowScale, width / needed));
}

void ShowLastWave(engine::Object& street, const LevelConfiguration& level, const BattleConfiguration& battle) {
    constexpr float Unit = 1.05f, UnitOfBosses = 1.2f * Unit;
    street.DestroyChildren();
    const std::vector<std::string> ids = EnemiesOfLastWave(level);
    // Bosses are created in the second pass, so they are later siblings and drawn over the others.
    // The index i still runs over the whole wave, so the passes do not change anyone's place.
    for (const bool bosses : {false, true}) {
        for (size_t i = 0; i < ids.size(); i++) {
            // Heroes are looked up first, and the enemy table is asked only about ids that are not
            // heroes.
            const bool isHero = battle.Heroes.ContainsKey(ids[i]);
            const bool isBoss = isHero || battle.Enemies.Item(ids[i])->IsBoss();
            if (isBoss != bosses) continue;
            engine::Object& place = engine::Object::Create(ids[i], &street);
            // The pivot at the middle of the lower edge puts the feet on the place, whatever size
            // the art gets later.
            place.Transform().SetPivot({0.5f, 0});
            place.Transform().SetAnchoredPosition(PlaceInWave(i, ids.size(), isBoss));
            ShowFigure(place, ids[i], isHero, isBoss ? UnitOfBosses : Unit);
        }
    }
}

}  // namespace morvik
