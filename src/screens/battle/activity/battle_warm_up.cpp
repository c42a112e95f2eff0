/*
 * Loads the art and sound of a battle and then calls `onFinished`. Both warm-ups load the scenery
 * first, because that also readies the battle-only configuration in which specials are looked up.
 * The one for PvE then starts its loads side by side under one tag, waits for them and counts the
 * enemies that arrived; the one for PvP takes its loads one after another and counts nothing. As
 * routines outlive the call that makes them, they take teams and ids by value.
 */
#include "screens/battle/activity/battle_warm_up.h"

#include <algorithm>

#include "client/content/bundles/asset_bundles_manager.h"
#include "client/content/bundles/bundled_audio_data.h"
#include "client/content/bundles/bundled_backgrounds.h"
#include "client/progress/configuration_manager.h"
#include "client/runtime/engine_tools.h"
#include "core/support/logging.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_configuration.h"
#include "rules/map/level_properties.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "screens/battle/battle_activity.h"
#include "ui/presentation/art/art_dependencies.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/stack/activity_manager.h"

namespace morvik::BattleWarmUp {

namespace {

// Limits the wait in WarmUpPveBattle; loads that still run after it are killed.
constexpr float LoadingTimeout = 30;

Routine LoadScenery(const BattleClientConfiguration& looks, std::string backgroundId) {
    // Without an id no background is loaded, but the rest still is.
    if (!backgroundId.empty()) {
        co_yield looks.BattleBackgrounds.GetAsync(BundledBackgroundData::KnownOrPlain(backgroundId), {});
        co_yield BundledBackgroundData::LoadOrGetFromCache(backgroundId);
    }
    co_yield CommonUtils::LoadBattlePages();
    co_yield looks.WarmUpRoutine();
    co_yield looks.WarmUpBattleOnlyConfig();
}

// Most specials have no bundle of their own, and name a sound that they share.
Routine LoadSpecial(const BattleClientConfiguration& looks, const BattleConfiguration& battle, std::string specialId) {
    co_yield looks.BattleOnlyConfig().Specials.GetAsync(specialId, {});
    co_yield BundledSpecialData::LoadOrGetFromCache(specialId, battle);
    // A sound named after its special is not loaded separately: for a special "frost", "frost_hit"
    // is skipped while "ice" is loaded by itself.
    const auto look = looks.BattleOnlyConfig().Specials.Get(specialId);
    if (look && !look->Sound.starts_with(specialId))
        co_yield BundledAudioData::Load(look->Sound, BundledAudioType::SoundEffect);
}

// Empty for a property that casts nothing.
std::string SpecialOfLevelProperty(const BattleClientConfiguration& looks, const LevelPropertyConfiguration& property) {
    if (const auto* event = dynamic_cast<const EventSpecialPropertyConfiguration*>(&property)) return event->SpecialId;
    if (const auto* code = dynamic_cast<const CodeElementsPropertyConfiguration*>(&property)) return code->SpecialId;
    // For any other class the name of the property's turn-based animation serves as the special's
    // id, where it has one.
    const LevelPropertyClientData* look = looks.GetLevelPropertyClientData(property.Id);
    return look && look->TurnBasedAnimationData ? look->TurnBasedAnimationData->Name() : "";
}

Routine LoadSpecials(const BattleClientConfiguration& looks, const BattleConfiguration& battle, TeamData team) {
    for (const HeroDefinition& hero : team.HeroDefinitions) {
        co_yield LoadSpecial(looks, battle, battle.Heroes.Item(hero.Id)->SpecialId);
        co_yield CommonUtils::LoadMinionDataIfNeeded(hero.Id, battle, looks);
    }
}

}  // namespace

std::vector<std::string> GetEnemiesForNextBattle(const LevelConfiguration* levelConfig, const std::string& titan) {
    // The level is not looked at here, so it may be null with a titan but not without one.
    if (!titan.empty()) return {titan};

    std::vector<std::string> ids;
    const auto add = [&](const std::string& id) {
        if (std::find(ids.begin(), ids.end(), id) == ids.end()) ids.push_back(id);
    };
    // Boss slots may be empty. Bosses A, none and B with common enemies B and C give A, B, C.
    for (const auto& boss : Present(levelConfig).BossEnemyDefinitions()) {
        if (boss) add(boss->Id);
    }
    for (const std::string& id : levelConfig->CommonEnemyIds) add(id);
    return ids;
}

Routine WarmUpPveBattle(engine::Handle<ActivityManager> manager, TeamData ownTeam, std::vector<std::string> enemyIds,
                        std::string backgroundId, std::function<void()> onFinished,
                        std::vector<std::string> levelPropertyIds) {
    // Held for the whole routine, so that `battle` stays valid if the manager gets a new
    // configuration between two steps.
    const std::shared_ptr<const LogicConfiguration> config = manager->Configurations().LogicConfiguration();
    const BattleConfiguration& battle = *config->Battle;
    const BattleClientConfiguration& looks = manager->Configurations().BattleClientConfiguration();
    // Must come before the loads below, as these may pin art in this very cache when an enemy is a
    // hero.
    BundledHeroData::ClearCache();
    co_yield LoadScenery(looks, backgroundId);

    const TaskTag loading("load_bundled_enemy");
    const auto load = [&](Routine routine) { BehaviourExtension::StartTask(*manager, std::move(routine), {loading}); };
    // The cache cannot tell: a level may have more kinds of enemy than it holds.
    const auto arrived = std::make_shared<size_t>(0);
    // Owns a share of the counter, so a callback that comes after this routine has ended still has
    // something to count on.
    const auto count = [arrived](const auto&) { ++*arrived; };
    for (const std::string& id : enemyIds) {
        // An enemy may be a hero, whose art is loaded as such, yet its specials are read from
        // Enemies either way, so each id must be known there.
        load(battle.Heroes.ContainsKey(id) ? BundledHeroData::LoadAndPinInCache(id, count)
                                           : BundledEnemyData::LoadOrGetFromCache(id, count));
        for (const std::string& specialId : battle.Enemies.Item(id)->SpecialIds) {
            load(LoadSpecial(looks, battle, specialId));
            load(CommonUtils::LoadAlternativeFormHeroes(specialId, battle));
        }
    }
    for (const std::string& id : levelPropertyIds) {
        const std::string specialId = SpecialOfLevelProperty(looks, *battle.LevelProperties.Item(id));
        if (!specialId.empty()) load(LoadSpecial(looks, battle, specialId));
    }
    load(LoadSpecials(looks, battle, ownTeam));
    load(BattleActivity::LoadBattleAudioBundles(manager->Configurations()));
    co_yield TaskManager::WaitForTagToFinish(loading, "LoadingBundledEnemies", LoadingTimeout, false);
    // After a timeout this stops the stragglers, so that they do not load on into the battle.
    TaskManager::KillAllWithTag(loading);

    // Only enemy art is vital: with 3 ids and 2 arrivals the battle does not open, while a special
    // or sound that is late does not hold it back.
    if (*arrived < enemyIds.size()) {
        AssetBundlesManager::OnErrorOccurred.Fire("bundles.downloaderror");
        co_return;
    }
    Logging::LogInfo("Finished Pve warmup. Resources unloaded.");
    onFinished();
}

// There is no overall time limit or count here, so `onFinished` follows once the last load ends,
// whatever arrived.
Routine WarmUpPvpBattle(engine::Handle<ActivityManager> manager, TeamData ownTeam, TeamData opponentTeam,
                        std::string backgroundId, std::function<void()> onFinished) {
    const std::shared_ptr<const LogicConfiguration> config = manager->Configurations().LogicConfiguration();
    const BattleClientConfiguration& looks = manager->Configurations().BattleClientConfiguration();
    BundledEnemyData::ClearCache();
    co_yield LoadScenery(looks, backgroundId);
    co_yield BattleActivity::LoadBattleAudioBundles(manager->Configurations());
    co_yield LoadSpecials(looks, *config->Battle, ownTeam);
    co_yield LoadSpecials(looks, *config->Battle, opponentTeam);
    for (const HeroDefinition& hero : opponentTeam.HeroDefinitions)
        co_yield BundledHeroData::LoadAndPinInCache(HeroClientData::GetHeroAssetId(hero.Id));
    for (const HeroDefinition& hero : opponentTeam.HeroDefinitions)
        co_yield CommonUtils::LoadAlternativeFormHeroes(config->Battle->Heroes.Item(hero.Id)->SpecialId,
                                                        *config->Battle);

    Logging::LogInfo("Finished Pvp warmup. Resources unloaded.");
    onFinished();
}

// Hero art is left alone; WarmUpPveBattle clears that cache when it begins.
void ClearCaches() {
    BundledSpecialData::ClearCache();
    BundledEnemyData::ClearCache();
    BundledBackgroundData::ClearCache();
}

}  // namespace morvik::BattleWarmUp
