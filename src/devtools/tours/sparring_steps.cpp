/*
 * Starts a battle put together from "key=value" words, then plays it by automatic moves and
 * compares what the screen shows with what the rules hold. Opening draws a team from a seed,
 * replaces the heroes that were named, begins the battle and switches to its screen. "spar" picks
 * up that same screen from the stack, so it must come after "open sparring". Between the two,
 * SparringIsOver tells that the battle has ended: opening clears it, the screen's callback sets
 * it, and the move loop and its checks stop on it.
 */
#include "devtools/tours/sparring_steps.h"

#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "core/support/parse_number.h"
#include "devtools/tours/frame_meter.h"
#include "devtools/tours/screen_steps.h"
#include "devtools/tours/tour.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/battle/characters/minions/minion_instance.h"
#include "rules/battle/modes/sample_battles.h"
#include "rules/battle/modes/sample_teams.h"
#include "rules/common/glh.h"
#include "rules/configuration/client_config.h"
#include "rules/configuration/configuration_files.h"
#include "rules/map/level_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/state/game_progress.h"
#include "screens/battle/activity/battle_warm_up.h"
#include "screens/battle/battle_activity.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/battle/info/battle_info_panel.h"
#include "screens/battle/view/battler_views.h"
#include "screens/battle_views/battlers/minion.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

// Kept outside the functions because the battle ends long after OpenSparring has returned.
bool SparringIsOver = false;

// "key=value" words; a value may be a list with commas.
class SparringOptions {
public:
    explicit SparringOptions(Tour::Words words) : _words(words) {}

    // The "=" is part of the comparison, so asking for "man" does not find "mana=full". The first
    // match wins, and "key=" with nothing behind it gives an empty text, not the default.
    std::string Text(const std::string& key, std::string otherwise = {}) const {
        for (const std::string& word : _words) {
            if (word.starts_with(key + "=")) return word.substr(key.size() + 1);
        }
        return otherwise;
    }
    int32_t Number(const std::string& key, int32_t otherwise) const {
        return RequireNumber<int32_t>(Text(key, std::to_string(otherwise)));
    }
    std::vector<std::string> List(const std::string& key) const {
        std::vector<std::string> items;
        // Each round drops the item just taken and its comma: "a,b" yields "a", leaves "b", yields
        // "b" and ends. "a,,b" has an empty item in the middle, but a comma at the end adds none.
        for (std::string rest = Text(key); !rest.empty(); rest.erase(0, items.back().size() + 1))
            items.push_back(rest.substr(0, rest.find(',')));
        return items;
    }

private:
    Tour::Words _words;
};

// Without additions the battle uses the rules that the player's state already has. Otherwise the
// default files are read together with the folder, once per folder name, and kept for later
// battles.
std::shared_ptr<const LogicConfiguration> SparringConfiguration(Tour& tour, const std::string& additions) {
    if (additions.empty()) return tour.WaitForState().CurrentProgress().Config;
    static std::map<std::string, std::shared_ptr<const ClientConfig>> read;
    auto& config = read[additions];
    if (!config) config = ReadDefaultConfigAndId("assets/rules", additions).Apply();
    // Points at the logic part while sharing ownership of the whole configuration.
    return {config, &config->Logic};
}

// As before a level of the campaign.
void WarmUpSparring(Tour& tour, const LevelConfiguration& level, const BattleData& battle) {
    // The flag is shared with the callback, since the task runs on the manager and could finish
    // after this function has been left by a failed wait.
    const auto isWarm = std::make_shared<bool>(false);
    ActivityManager& manager = ScreensOfTour();
    BehaviourExtension::StartTask(
        manager,
        BattleWarmUp::WarmUpPveBattle(manager, battle.OwnTeam, BattleWarmUp::GetEnemiesForNextBattle(&level, ""),
                                      level.BattlegroundId, [isWarm] { *isWarm = true; }));
    tour.WaitUntil([&] { return *isWarm ? "" : "the battle's art is loading"; });
}

void OpenSparring(Tour& tour, Tour::Words words) {
    const SparringOptions options(words);
    const auto config = SparringConfiguration(tour, options.Text("additions"));
    // The one seed serves both the battle and the drawing of the team, so the same words with the
    // same rules draw the same team again.
    SampleBattle sample{.Type = ParseEnum<BattleType>(options.Text("type", "PvE")), .Seed = options.Number("seed", 1)};
    // Both parts are needed, as in "level=province_3,0"; at() throws if the number is left out.
    if (const auto level = options.List("level"); !level.empty())
        sample.Level = LevelId(level.at(0), RequireNumber<int32_t>(level.at(1)));
    DeterministicRandom random = DeterministicRandom::WithSeed(sample.Seed);
    sample.Team = TeamOfPower(*config, options.Number("power", 1500), random);
    const std::vector<std::string> heroes = options.List("heroes"), weapons = options.List("weapons");
    // Named heroes take the first places, and the others stay as drawn. More names than the team
    // has places make at() throw.
    for (size_t i = 0; i < heroes.size(); i++) {
        sample.Team.HeroDefinitions.at(i) = HeroDefinition::BasicHeroWithId(heroes[i]);
        if (options.Text("grown") == "fully")
            sample.Team.HeroDefinitions.at(i) =
                Heroes::GetFullyUpgradedHeroDefinition(*config, heroes[i], 0, true, true);
        // Weapons go by position: "heroes=a,b weapons=c" gives c to a, and the generic one to b.
        // Weapons beyond the last named hero are ignored, and just the id is replaced in the drawn
        // definition.
        sample.Team.WeaponDefinitions.at(i).Id = i < weapons.size() ? weapons[i] : "generic_default";
    }

    const std::shared_ptr<BattleData> battle = sample.Begin(config);
    battle->StartTimeSeconds = GLH::ServerTimeSeconds();
    if (const auto properties = options.List("properties"); !properties.empty()) {
        battle->LevelProperties = properties;
        // The logic was built without these properties, so it is thrown away and built again. This
        // has to come before the mana below, which is set on the logic's own heroes and would be
        // lost with them.
        battle->Logic.reset();
        battle->InitLogicIfNeeded(config);
    }
    for (HeroInstance* hero : battle->Logic->CurrentHeroes()) {
        if (options.Text("mana") == "full") hero->SetCurrentMana(hero->MaxMana);
    }

    // Warming up looks up the level's configuration, so value() throws if the sample has no level.
    if (options.Text("warm-up") == "yes")
        WarmUpSparring(tour, config->Map->GetLevelConfiguration(sample.Level.value()), *battle);

    // An earlier battle may have left this true, which would end the new one before its first
    // move.
    SparringIsOver = false;
    BattleActivity& screen = ScreensOfTour().Screen<BattleActivity>();
    ScreensOfTour().SwitchToActivity(screen,
                                     [&] { screen.PrepareForCustomBattle(battle, [] { SparringIsOver = true; }); });
}

// Agreement gives an empty text, so results can simply be joined, and an empty whole means that
// nothing is wrong. Armour 3 on the screen against 5 in the rules gives "shows 3 armour and has
// 5".
std::string Differs(const Character& view, const char* what, int64_t shown, int64_t held) {
    if (shown == held) return "";
    return view.Instance().IdConfig() + " shows " + std::to_string(shown) + " " + what + " and has " +
           std::to_string(held) + "; ";
}

// What "in-step" leaves out: armour, an enemy's mana, icons and minions.
std::string CheckDetails(const Character& view) {
    const CharacterInstance& instance = view.Instance();
    // The dead are not compared.
    if (!instance.IsAlive()) return "";
    std::string problems = Differs(view, "armour", view.VisibleArmor, instance.CurrentArmor) +
                           Differs(view, "mana", view.VisibleMana, instance.CurrentMana) +
                           Differs(view, "minions", std::ssize(view.CurrentMinions), instance.AliveMinions());
    std::vector<int32_t> icons = view.ShownStatusEffectKeys();
    for (const StatusEffectInstance* effect : instance.GetStatusEffects()) {
        // Each effect strikes its key from the list of shown icons. With icons 4 and 9 and visible
        // effects 4 and 7, effect 7 is reported as lacking an icon, and the 9 left over counts as
        // one icon too many. A passive effect that is not visible may go without.
        const bool hasIcon = std::erase(icons, effect->Key) > 0;
        if (!hasIcon && (!effect->IsPassive() || effect->PassiveVisible()))
            problems += instance.IdConfig() + " has no icon for " + effect->Id() + "; ";
    }
    return problems + Differs(view, "icons of effects that are gone", std::ssize(icons), 0);
}

// What they say is not looked at, but a missing text or picture fails the tour.
void OpenEverySheet(BattleViewController& view) {
    for (Hero* hero : view.BattleHeroes()) view.OnShowCharacterInfo(*hero, hero->Instance());
    for (const engine::Handle<Enemy>& enemy : view.Enemies()) view.OnShowCharacterInfo(*enemy, enemy->Instance());
    // The sheets share one panel; it is hidden so that it does not cover the moves that follow.
    view.InfoPanel().Hide();
}

void Spar(Tour& tour, Tour::Words words) {
    BattleActivity& battle = ScreensOfTour().Screen<BattleActivity>();
    const std::vector<std::string> inStep = {"in-step"};
    const auto findProblems = [&] {
        BattleViewController& view = battle.BattleView();
        // Asked first, because after the end the views need not match the rules any more; the wait
        // then finishes without a complaint.
        if (SparringIsOver) return std::string();
        // While input is off, view and rules may rightly differ, so they are compared only once
        // the turn has been shown.
        if (!view.UserInputEnabled) return "a turn is being shown:\n" + battle.GetRoutineQueueDebugState();
        std::string problems = tour.Check(inStep);
        for (const Hero* hero : view.BattleHeroes()) problems += CheckDetails(*hero);
        for (const engine::Handle<Enemy>& enemy : view.Enemies()) problems += CheckDetails(*enemy);
        return problems;
    };
    FrameMeter meter;
    const auto isAtRest = [&] {
        // The meter is stopped during the checks, so their cost does not count as time of the
        // game's frames.
        meter.EndFrame();
        const std::string problems = findProblems();
        meter.BeginFrame();
        return problems;
    };
    tour.WaitUntil(isAtRest);
    meter.ForgetTimes();  // of building the screen
    if (SparringIsOver) throw InvalidOperationException("The battle is over before any move");
    // A battle that ends early stops the loop without an error; only one that is over before the
    // first move throws.
    for (int32_t left = RequireNumber<int32_t>(words[0]); left > 0 && !SparringIsOver; left--) {
        // Any second word asks for the sheets. The count runs down, so "spar 10 sheets" opens them
        // before the moves with 8 and 4 left.
        if (words.size() > 1 && left % 4 == 0) OpenEverySheet(battle.BattleView());
        // Switched off by hand, so that the wait below cannot pass on the state from before the
        // move; it has to last until the screen allows input again.
        battle.BattleView().UserInputEnabled = false;
        battle.MakeNextAutoMove(-1);
        tour.WaitUntil(isAtRest);
    }
    Logging::LogInfo(meter.Summary());
}

}  // namespace

void AddSparringSteps() {
    // type=Titan level=province_3,0 properties=bombs,fog heroes=a,b weapons=c,d power=2000 mana=full seed=7
    // grown=fully additions=FOLDER warm-up=yes
    Tour::AddScreen("sparring [OPTION=VALUE] ...", OpenSparring);
    // N counts moves, not rounds, and a difference that does not settle makes the wait of that
    // move fail with the list of what differs.
    Tour::AddStep({"spar", "N [sheets]",
                   "so many automatic moves of a sparring battle; after each, all that is shown is the rules' own",
                   Spar});
}

}  // namespace morvik
