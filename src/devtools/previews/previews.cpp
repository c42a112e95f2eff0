/*
 * Shows one wave of enemies before the background of their level, taken from a battle that is set
 * up but not played. The tour's command reaches OpenBattlefield, which finds the level and passes
 * it to Prepare. Prepare sets the scenery, creates a campaign or tutorial battle with a fixed seed
 * and makes a view for each enemy of the wave. The views are built from enemies that belong to
 * _battle, so that battle has to stay as long as they do.
 */
#include "devtools/previews/previews.h"

#include "client/progress/configuration_manager.h"
#include "client/runtime/inject.h"
#include "devtools/tours/screen_steps.h"
#include "devtools/tours/tour.h"
#include "engine/assets/assets.h"
#include "engine/input/pointer.h"
#include "engine/scene/template.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/pve_battle.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/tutorial/tutorial_configuration.h"
#include "screens/battle/background/battle_background_controller.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/battle_views/enemies/enemy.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

COMPONENT_FIELDS(DebugInput) = {};
COMPONENT_FIELDS(BattlefieldTester) = {FIELD(_backgroundController), FIELD(_enemiesPanel), FIELD(_elementsGrid),
                                       INJECT(_configurationManager)};
COMPONENT_FIELDS(AbstractVisualization) = {};
COMPONENT_FIELDS(CardVisualization) = {};
COMPONENT_FIELDS(EnemyVisualization) = {};
COMPONENT_FIELDS(ItemVisualization) = {};
COMPONENT_FIELDS(StoryVisualization) = {};
COMPONENT_FIELDS(UIVisualization) = {};
COMPONENT_FIELDS(WaveVisualization) = {};

namespace {

// Takes the first match in the table's own order. Looking by element means that no particular id
// has to exist in the configuration, but a table without a blue entry ends in an exception.
template <class Table>
std::string FirstBlueOf(const Table& table) {
    for (const auto& [id, entry] : table) {
        if (entry->Element == ElementType::Blue) return id;
    }
    throw InvalidOperationException("There is nothing blue");
}

// Somebody has to face them.
TutorialLevelParameters LoneHero(const BattleConfiguration& battle) {
    TutorialLevelParameters parameters;
    parameters.TeamMembers.push_back({FirstBlueOf(battle.Heroes), 1, 1, FirstBlueOf(battle.Weapons), 1, 1});
    parameters.Seed = BattlefieldTester::Seed;
    return parameters;
}

// The province of the onboarding's battles is "tutorial".
void OpenBattlefield(Tour&, Tour::Words words) {
    // Kept between calls, so that a second command refills the same battlefield instead of laying
    // another one over it.
    static engine::Handle<BattlefieldTester> tester;
    ActivityManager& screens = ScreensOfTour();
    if (!tester)
        tester = engine::Assets::Load<engine::Template>("templates/devtools/battlefield")
                     ->Instantiate<BattlefieldTester>(&screens.DialogsTransform());

    // The words are the province, the index and the wave: "tutorial 3 0" shows the first wave of
    // level 3 on the tutorial's map. The last two have to be numbers, as std::stoi throws
    // otherwise.
    const bool tutorial = words[0] == "tutorial";
    ConfigurationManager& configurations = screens.Configurations();
    const MapConfiguration& map =
        tutorial ? configurations.TutorialConfiguration().Map() : *configurations.LogicConfiguration()->Map;
    tester->Prepare(map.GetLevelConfiguration({words[0], std::stoi(words[1])}), std::stoi(words[2]), tutorial);
}

}  // namespace

bool DebugInput::GetKey(char keyCode) {
    // try_emplace stores the key's state only if there is no entry yet. So a key that was up when
    // first asked about stays up until SetKey, and one reported by SetKey stays down whatever the
    // device says.
    return _keysDown.try_emplace(keyCode, engine::Input::Current().KeyPressed(keyCode)).first->second;
}

void BattlefieldTester::Prepare(const LevelConfiguration& level, int32_t wave, bool tutorial) {
    // Everything below reads _configurationManager, so the injection has to come first.
    EnsureInjection();
    _backgroundData = _configurationManager->BattleClientConfiguration().GetBackground(level.BattlegroundId);
    // The old views go before _battle is replaced below, since they were made from the enemies it
    // owns.
    _enemiesPanel->DestroyChildren();
    _backgroundController->Configure(Present(_backgroundData), false, tutorial);

    _battle = tutorial ? TutorialBattle(level) : CampaignBattle(level);
    std::vector<engine::Handle<Enemy>> views;
    for (const EnemyInstance* enemy : At(_battle->Logic->EnemyWaves, wave))
        views.emplace_back(InstantiateEnemy(*enemy));
    // Sorting compares the views with each other and so waits until the whole wave is there.
    BattleViewController::SortEnemyTransformsByPositionY(views);
}

// A new one each time, so that a wave always looks the same.
std::shared_ptr<BattleData> BattlefieldTester::CampaignBattle(const LevelConfiguration& level) const {
    const std::shared_ptr<const LogicConfiguration> config = _configurationManager->LogicConfiguration();
    const auto battle = std::make_shared<PveBattleData>();
    battle->Random = DeterministicRandom::WithSeed(Seed);
    battle->OwnTeam = LoneHero(*config->Battle).Team();
    battle->LevelId = level.Id;
    // Comes last because it is handed nothing but the configuration; the random numbers, the team
    // and the level have to be in the battle by then.
    battle->InitLogicIfNeeded(config);
    return battle;
}

std::shared_ptr<BattleData> BattlefieldTester::TutorialBattle(const LevelConfiguration& level) const {
    // Static, because the battle it is given to lives on in _battle after this method returns. The
    // event has no effect here.
    static struct : ITutorialBattleListener {
        void DarkLordKilledParty() override {}
    } nobody;
    const TutorialConfiguration& tutorial = _configurationManager->TutorialConfiguration();
    TutorialLevelParameters parameters = tutorial.ParametersOf(level.Id);
    // Overrides the seed that came with the level's parameters, so that the tutorial's waves
    // repeat themselves as the campaign's do.
    parameters.Seed = Seed;
    return TutorialBattleData::Create(level.Id, parameters, tutorial.Logic, nobody, 0, 1);
}

Enemy& BattlefieldTester::InstantiateEnemy(const EnemyInstance& enemyInstance) {
    const BattleClientConfiguration& looks = _configurationManager->BattleClientConfiguration();
    const BattleTemplates& templates = looks.BattleOnlyConfig().Templates;
    // Asked of the battle and not of the manager, because a tutorial battle is created with the
    // tutorial's own logic configuration. _battle therefore has to be set before any enemy is
    // instantiated.
    const LogicConfiguration& config = _battle->Logic->Config();
    // Divided by the battle's columns and rows below, this gives the size of one cell: a board 700
    // wide with 7 columns would make cells 100 wide.
    const Vector2 board = _elementsGrid->Transform().Size();

    // Titans have a template of their own, but both templates yield an Enemy and are set up alike
    // from here on.
    Enemy& enemy =
        (enemyInstance.IsTitan() ? templates.Titan : templates.Enemy)->Instantiate<Enemy>(_enemiesPanel.Get());
    enemy.Init(enemyInstance, *_enemiesPanel,
               {.ClientConfig = &looks,
                .BattleConfig = &*config.Battle,
                .CostumeConfig = &*config.Costumes,
                .GridElementSize = {board.x / BattleLogic::Columns, board.y / BattleLogic::Rows}});
    // Tints the shadow to suit the background, which Prepare has fetched before it makes the
    // enemies.
    enemy.SetShadow(_backgroundData->CheckerboardTint);
    return enemy;
}

void RegisterPreviewTypes() {
    using engine::ComponentType;
    ComponentType::Register<DebugInput>();
    ComponentType::Register<BattlefieldTester>();
    ComponentType::Register<CardVisualization>();
    ComponentType::Register<EnemyVisualization>();
    ComponentType::Register<ItemVisualization>();
    ComponentType::Register<StoryVisualization>();
    ComponentType::Register<UIVisualization>();
    ComponentType::Register<WaveVisualization>();
    // The three words after the name arrive in OpenBattlefield as words[0] to words[2].
    Tour::AddScreen("battlefield PROVINCE INDEX WAVE", OpenBattlefield);
}

}  // namespace morvik
