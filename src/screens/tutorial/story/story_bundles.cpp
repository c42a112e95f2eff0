// The sceneries of the stories that lie ahead are downloaded before they are told.

#include "client/content/bundles/background_downloads_manager.h"
#include "client/content/story/season_story_configuration.h"
#include "client/content/story/tutorial_flow_configuration.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/quests/quest_manager.h"
#include "client/runtime/registry.h"
#include "client/services/feature_status.h"
#include "engine/device/engine_log.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/map_state.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/state/game_progress.h"
#include "screens/map/quests/quest_activity.h"
#include "screens/map/quests/quests_client_configuration.h"
#include "screens/tutorial/story/story_activity.h"
#include "ui/presentation/art/art_dependencies.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/screen_table.h"

namespace morvik {

namespace {

using Bundles = std::set<std::string>;

// The set drops duplicates, so a bundle that several stories share is listed once.
void AddStoryBundles(ActivityManager& manager, const std::vector<StoryStep>& steps, Bundles& bundles) {
    bundles.merge(CommonUtils::GetStoryBundlesDependencies(steps, manager.Configurations()));
}

// Gathers the bundles of the stories on the map. The steps for Season 2 count only once progress
// is enough to enter it, whereas the season stories are looked up for both seasons, at the current
// level of each in normal mode.
void CollectMapStoryBundles(ActivityManager& manager, Bundles& bundles) {
    const GameProgress& progress = manager.ProgressManager().CurrentProgress();
    if (progress.Config->Map->IsProgressEnoughToAccessSeason2(*progress.Map)) {
        AddStoryBundles(manager, manager.Configurations().TutorialFlowConfiguration().Season2AvailableSteps, bundles);
    }
    for (const MapSeasons season : {MapSeasons::Season1, MapSeasons::Season2}) {
        const auto stories = SeasonStoryConfiguration::Of(season);
        for (const SeasonStorySteps* story :
             stories->GetAllStories(progress.Map->GetCurrentLevelId(season, LevelDifficultyMode::Normal))) {
            AddStoryBundles(manager, story->Steps, bundles);
        }
    }
}

// Gathers the bundles of the start and end stories of the active quest lines. The class quest line
// is fetched separately and may be null.
void CollectQuestStoryBundles(ActivityManager& manager, Bundles& bundles) {
    const QuestManager& quests = Registry::GetOnlyIfNoOtherWay<QuestManager>();
    const auto add = [&](const ActiveQuestLine& line, bool isClassQuest) {
        const QuestLineConfiguration* config = quests.GetActiveQuestLineConfiguration(line.Id);
        // Lines without a configuration are left out, and so are those without an event origin,
        // unless it is the class quest line, which is taken either way.
        if (!config || (config->EventOrigin.empty() && !isClassQuest)) return;
        const QuestlineClientData& data =
            manager.Screen<QuestActivity>().ClientConfiguration().GetQuestLineClientData(*config);
        AddStoryBundles(manager, data.StartStory, bundles);
        AddStoryBundles(manager, data.EndStory, bundles);
    };
    for (const ActiveQuestLine& line : quests.GetActiveQuestLines()) add(line, false);
    if (const ActiveQuestLine* line = quests.GetActiveClassQuestLine()) add(*line, true);
    // This must follow the last lookup, because GetStoryBundlesDependencies reads its sceneries
    // through the same configuration and would have them loaded again.
    manager.Configurations().TutorialFlowConfiguration().ReleaseStoryData();
}

// Ties the collectors to the downloads: the downloads manager fires an event with a set, and the
// handler adds its bundles to it. A change in the quests starts the download of their story assets
// anew. The collecting handlers refer to the activity manager, so their subscriptions are handed
// to it to keep.
void DownloadStoriesAhead(ActivityManager& manager) {
    using Downloads = BackgroundDownloadsManager;
    manager.Keep(Downloads::CollectMapStoryBundles.Subscribe(
        [&manager](Bundles* bundles) { CollectMapStoryBundles(manager, *bundles); }));
    manager.Keep(Downloads::CollectQuestStoryBundles.Subscribe(
        [&manager](Bundles* bundles) { CollectQuestStoryBundles(manager, *bundles); }));
    manager.Keep(FeatureStatus::QuestsUpdated.Subscribe(
        [] { Registry::GetOnlyIfNoOtherWay<Downloads>().DownloadQuestStoryAssets(); }));
}

}  // namespace

std::set<std::string> CommonUtils::GetStoryBundlesDependencies(const std::vector<StoryStep>& steps,
                                                               ConfigurationManager& configManager) {
    // The backgrounds are gathered first so that each is looked up once: ten steps before two
    // sceneries need two lookups, not ten.
    std::set<StoryBackground> backgrounds;
    for (const StoryStep& step : steps) backgrounds.insert(step.Background);
    Bundles bundles;
    for (const StoryBackground background : backgrounds) {
        // A background without a scenery is logged and passed over, and the bundles of the others
        // are still returned. The conditional can stand as a statement because neither branch
        // yields a value.
        const auto scenery = configManager.TutorialFlowConfiguration().GetParallaxTemplate(background);
        scenery ? bundles.merge(GetBundleDependencies(*scenery))
                : engine::EngineLog::Write(LogKind::Error, "Story background not found " + NameOf(background));
    }
    return bundles;
}

// Registers the component types of the story's view and bubble as well as the screen.
// DownloadStoriesAhead is handed over as a function and not called, since there is no activity
// manager here to give it.
void RegisterStoryScreenTypes() {
    engine::ComponentType::Register<StoryViewController>();
    engine::ComponentType::Register<StorySpeech>();
    ScreenTable::AddScreen<StoryActivity>();
    ScreenTable::AddSetUp(DownloadStoriesAhead);
}

}  // namespace morvik
