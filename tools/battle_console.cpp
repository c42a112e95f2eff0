// Plays battles of every kind, without a screen or a server.
//
//     tools/build battle_console
//     build/battle_console [--mode MODE] [--seed N] [--level PROVINCE/INDEX] [--power N]
//                          [--file FILE] [--configuration FOLDER] [--count N] [--quiet]
//
// The modes are pve, tutorial, quest, event, music, raid, tournament, titan, war and hexmap (a titan; a horde with its
// level). The team is a new player's, or five heroes of about that power. It prints a line for each step that a screen
// would be told, the board and all healths after each turn, and last the result and the generator's state.
//
// For balancing: --count plays so many seeds, and prints the share won and the mean turns. --level all does that for
// each level of the campaign.
//
// A file says the same and more; all of it may be left out:
//
//     {"mode": "pve", "seed": 5, "level": "province_1/2", "power": 1500,
//      "configuration": {"minimumDamage": [50]},       changes to the battle part, in the form of json_difference.cpp
//      "team": {"heroDefinitions": [...], "weaponDefinitions": [...]},
//      "actions": [{"actionType": "SwitchElements", "x1": 0, "y1": 0, "x2": 1, "y2": 0}]}    in place of automatic play

#include <iomanip>
#include <iostream>
#include <span>

#include "core/json/json_difference.h"
#include "core/json/json_handler.h"
#include "core/json/json_text.h"
#include "core/support/files.h"
#include "core/support/parse_number.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/battle/modes/auto_player.h"
#include "rules/battle/modes/battle_result.h"
#include "rules/battle/modes/sample_battles.h"
#include "rules/battle/modes/sample_teams.h"
#include "rules/configuration/client_config.h"
#include "rules/configuration/configuration_files.h"
#include "rules/map/level_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation_rules.h"
#include "tests/rules/battle/battle_log.h"

namespace morvik {
namespace {

constexpr std::pair<std::string_view, BattleType> Modes[] = {
    {"pve", BattleType::PvE},
    {"tutorial", BattleType::OnBoardingTutorial},
    {"quest", BattleType::Quest},
    {"event", BattleType::EventQuest},
    {"music", BattleType::MusicEvent},
    {"raid", BattleType::PvP},
    {"tournament", BattleType::PvpEvent},
    {"titan", BattleType::Titan},
    {"war", BattleType::AllianceWar},
    {"hexmap", BattleType::HexMap},
};

struct Options {
    std::string ConfigurationFolder = CONFIGURATION_FOLDER;
    std::string Mode = "pve";
    std::string Level;
    int32_t Seed = 1;
    int32_t Power = 0;
    int32_t Count = 0;
    bool Quiet = false;
    JsonNode Changes, Team, Actions;

    void Set(const std::string& name, const JsonNode& value) {
        const std::string text = value.IsString() ? std::string(value.Str()) : ToJsonText(value);
        if (name == "mode") {
            Mode = text;
        } else if (name == "level") {
            Level = text;
        } else if (name == "seed" || name == "power" || name == "count") {
            (name == "seed" ? Seed : name == "power" ? Power : Count) = RequireNumber<int32_t>(text);
        } else if (name == "configuration" && value.IsString()) {
            ConfigurationFolder = text;
        } else if (name == "configuration" || name == "team" || name == "actions") {
            (name == "team" ? Team : name == "actions" ? Actions : Changes) = value;
        } else {
            throw ArgumentException("Unknown option " + name);
        }
    }
};

Options ReadOptions(std::span<char*> arguments) {
    Options options;
    for (size_t i = 0; i < arguments.size(); i++) {
        const std::string option = arguments[i];
        if (option == "--quiet") {
            options.Quiet = true;
        } else if (!option.starts_with("--") || ++i == arguments.size()) {
            throw ArgumentException("An option and its value are expected at " + option +
                                    "; see tools/battle_console.cpp");
        } else if (option == "--file") {
            const std::optional<std::string> text = ReadFile(arguments[i]);
            if (!text) throw ArgumentException(std::string("There is no file ") + arguments[i]);
            const JsonNode file = ParseJson(*text);
            for (const auto& [key, value] : file.Fields()) options.Set(std::string(key.Str()), value);
        } else {
            options.Set(option.substr(2), JsonNode(std::string(arguments[i])));
        }
    }
    return options;
}

BattleType TypeOf(const std::string& mode) {
    for (const auto& [name, type] : Modes) {
        if (name == mode) return type;
    }
    throw ArgumentException("Unknown mode " + mode);
}

std::optional<LevelId> LevelOf(const std::string& text) {
    if (text.empty()) return {};
    const size_t slash = text.find('/');
    if (slash == std::string::npos) throw ArgumentException("A level is named like province_1/0");
    return LevelId(text.substr(0, slash), RequireNumber<int32_t>(text.substr(slash + 1)));
}

// What it does not name is 0.
std::shared_ptr<BattleAction> ReadAction(const JsonNode& json) {
    const auto blank = ModelFamilyOf<BattleAction>().Make(json.GetField("actionType").Str());
    JsonNode whole = JsonHandler::Write(*std::static_pointer_cast<BattleAction>(blank));
    for (const auto& [key, value] : json.Fields()) whole.SetField(key.Str(), value);
    return JsonHandler::Read<std::shared_ptr<BattleAction>>(whole);
}

// Prints what a battle tells its screen.
class Narrator {
public:
    explicit Narrator(BattleLogic& battle) : _battle(battle) {
        _log.BeforeCall = [this] { PrintCall(); };
        battle.SetBattleTransitionHandler(&_log);
        battle.SendInitializeBattleEvents();
    }
    ~Narrator() {
        PrintCall();
        _battle.SetBattleTransitionHandler(nullptr);
    }

    // The latest one, whose details the log has by now.
    void PrintCall() {
        if (_log.Calls.empty()) return;
        std::vector<std::string> details = _log.Steps();
        for (const WeaponAttackInfo& shot : _log.Shots) {
            for (const auto& hit : shot.Targets) details.push_back(Describe(hit));
        }
        for (const EnemyAttackInfo& blow : _log.EnemyAttacks) details.push_back(Describe(blow));
        std::cout << _log.Calls.back();
        for (size_t i = 0; i < details.size(); i++) std::cout << (i == 0 ? ": " : ", ") << details[i];
        std::cout << "\n";
        _log.Clear();
    }

private:
    BattleLogic& _battle;
    BattleLog _log;
};

class BattleConsole {
public:
    explicit BattleConsole(Options options) : _options(std::move(options)) {
        RegisterRules();
        ClientConfigAndId parts = ReadDefaultConfigAndId(_options.ConfigurationFolder);
        if (!_options.Changes.IsNull()) parts.BattleConfig = ApplyDifference(parts.BattleConfig, _options.Changes);
        const std::shared_ptr<const ClientConfig> configuration = parts.Apply();
        _config = {configuration, &configuration->Logic};
        const GameProgress newPlayer(_config, 800'000'000, DeterministicRandom::WithSeed(1));
        _newPlayersTeam = newPlayer.Heroes->GetTeamData(newPlayer.Heroes->GetMainTeam(0));
    }

    void Run() const {
        if (_options.Level == "all") {
            for (const auto& level : _config->Map->AllLevels.Values()) PlayMany(level->Id);
        } else if (_options.Count > 0) {
            PlayMany(LevelOf(_options.Level));
        } else {
            PrintResult(*Play(LevelOf(_options.Level), _options.Seed)->Logic);
        }
    }

private:
    TeamData TeamFor(int32_t seed) const {
        if (!_options.Team.IsNull()) return JsonHandler::Read<TeamData>(_options.Team);
        DeterministicRandom random = DeterministicRandom::WithSeed(seed * 1'000'003);
        return _options.Power > 0 ? TeamOfPower(*_config, _options.Power, random) : _newPlayersTeam;
    }

    std::shared_ptr<BattleData> Play(const std::optional<LevelId>& level, int32_t seed) const {
        const std::shared_ptr<BattleData> battle =
            SampleBattle{TypeOf(_options.Mode), seed, TeamFor(seed), level}.Begin(_config);
        std::optional<Narrator> narrator;
        if (!_options.Quiet) narrator.emplace(*battle->Logic);
        const auto afterAction = [&] {
            if (!narrator) return;
            narrator->PrintCall();
            std::cout << battle->Logic->GetDebugStatus(battle->BattleActions.back().get(), true) << "\n";
        };
        if (_options.Actions.IsNull()) AutoPlayer::PlayToTheEnd(*battle, AutoPlayer::DefaultMaxTurns, afterAction);
        for (const JsonNode& action : _options.Actions.Items()) {
            battle->PerformAction(ReadAction(action));
            afterAction();
        }
        return battle;
    }

    void PlayMany(const std::optional<LevelId>& level) const {
        const int32_t count = std::max(1, _options.Count);
        int32_t won = 0, turns = 0, healthPerMil = 0;
        for (int32_t i = 0; i < count; i++) {
            const std::shared_ptr<BattleData> battle = Play(level, _options.Seed + i);
            const std::shared_ptr<BattleResult> result = battle->Logic->GetBattleResult();
            won += result->IsVictory;
            turns += battle->Logic->CurrentTurn;
            healthPerMil += DivOrZero(result->RemainingHeroHealth * 1000, result->TotalHeroHealth);
        }
        std::cout << (level ? level->ToString() : _options.Mode) << ": won " << won * 100 / count << "% of " << count
                  << ", " << std::fixed << std::setprecision(1) << static_cast<double>(turns) / count << " turns, "
                  << healthPerMil / count / 10 << "% health left" << std::endl;
    }

    static void PrintResult(const BattleLogic& battle) {
        const std::shared_ptr<BattleResult> result = battle.GetBattleResult();
        std::cout << (battle.IsBattleFinished() ? result->ToString() : "Undecided") << " after " << battle.CurrentTurn
                  << " turns, " << result->AliveHeroCount << " heroes alive, "
                  << ToJsonText(JsonHandler::Write(*result)) << "\n";
        for (const EntityIdWithAmount& reward : result->Rewards) std::cout << "Reward " << reward.ToString() << "\n";
        std::cout << "Random state " << battle.Random.GetState() << std::endl;
    }

    Options _options;
    std::shared_ptr<const LogicConfiguration> _config;
    TeamData _newPlayersTeam;
};

}  // namespace
}  // namespace morvik

int main(int count, char** arguments) {
    try {
        morvik::BattleConsole(morvik::ReadOptions({arguments + 1, static_cast<size_t>(count - 1)})).Run();
        return 0;
    } catch (const std::exception& error) {
        std::cerr << error.what() << std::endl;
        return 2;
    }
}
