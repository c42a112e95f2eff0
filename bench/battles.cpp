/*
 * Times battle work in two ways: a whole campaign battle played out by AutoPlayer, and one action
 * applied to a player's state while a battle is running. Both draw on one configuration, which is
 * read once and shared. The samples sit in function statics, and the harness runs each function
 * once before it times it, so building them stays out of the figures.
 */
#include "bench/figures.h"
#include "bench/rapid_json.h"
#include "client/progress/progress_tracker.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/battle/modes/auto_player.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/sample_battles.h"
#include "rules/battle/modes/sample_teams.h"
#include "rules/configuration/client_config.h"
#include "rules/configuration/configuration_files.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation_rules.h"
#include "server/population/careers.h"

namespace morvik {

namespace {

const LevelId LevelOfThreeWaves{"province_2", 0};

// The returned pointer shares ownership of the whole configuration but points at its Logic part,
// so whoever holds the rules also keeps the rest alive.
const std::shared_ptr<const LogicConfiguration>& ShippedRules() {
    RegisterRules();
    static const auto configuration = ReadDefaultConfigAndId("assets/rules").Apply();
    static const std::shared_ptr<const LogicConfiguration> rules(configuration, &configuration->Logic);
    return rules;
}

// Another seed each time.
int32_t PlayCampaignBattle() {
    // The team is drawn once and kept. Only the seed differs from call to call, so the calls vary
    // in how the battle runs, not in who fights.
    static SampleBattle sample = [] {
        DeterministicRandom random = DeterministicRandom::WithSeed(1);
        return SampleBattle{.Team = TeamOfPower(*ShippedRules(), 1400, random), .Level = LevelOfThreeWaves};
    }();
    sample.Seed++;
    const std::shared_ptr<BattleData> battle = sample.Begin(ShippedRules());
    AutoPlayer::PlayToTheEnd(*battle);
    return battle->Logic->CurrentTurn;
}

// A battle that nobody wins, in a veteran's state. Each move does what the manager and the server both do for an
// action: apply it to the live state, then write and hash that.
class EndlessBattle {
public:
    explicit EndlessBattle(size_t earlierActions) : _earlierActions(earlierActions) {
        MakeVeteran(_state);
        StartPveBattleOperation start;
        start.LevelId = LevelOfThreeWaves;
        _state.Apply(start);
        _state.Battling->BattleData->InitLogicIfNeeded(_state.Config);
        // The tracker starts from the state with the battle already begun, so the start operation
        // is not among those it is given.
        _tracker.Reset(1, _state);
        while (_state.Battling->BattleData->BattleActions.size() < earlierActions) Move();
    }

    int32_t Move() {
        BattleData& battle = *_state.Battling->BattleData;
        // Both sides get their health back before each action, so the battle can go on for as many
        // moves as the benchmark asks.
        for (const bool heroSide : {true, false}) {
            for (CharacterInstance* character : battle.Logic->GetCurrentCharacters(heroSide)) {
                character->CurrentHealth = character->CurrentMaxHealth = 1'000'000;
            }
        }
        // Keeps the history at a fixed length. For the 200th action the constructor records 199;
        // the first timed move adds one, and each later move drops that one before it adds its
        // own.
        if (battle.BattleActions.size() > _earlierActions) battle.BattleActions.pop_back();
        // The player gets a generator of its own that starts from the battle's current state, so
        // choosing an action draws nothing from the battle's generator.
        AutoPlayer player(*battle.Logic, DeterministicRandom::WithState(battle.Logic->Random.GetState()));
        const auto operation = std::make_shared<PerformBattleActionOperation>(player.NextAction());
        _state.Apply(*operation);
        _tracker.AppendOperation(operation, _state, {});
        _tracker.Ack({AckResponse::Ack()});
        _state.PollPendingEvents();
        return _tracker.BaseHash();
    }

private:
    size_t _earlierActions;
    GameProgress _state{ShippedRules(), 800'000'000, DeterministicRandom::WithSeed(1)};
    ProgressTracker _tracker;
};

template <size_t Number>
int32_t ApplyBattleAction() {
    // Each Number has its own battle. For 1 there are no earlier actions, so the constructor makes
    // no moves.
    static EndlessBattle battle(Number - 1);
    return battle.Move();
}

const bench::Figure BattleFigures[] = {
    {"a campaign battle of three waves : RapidJSON parses a state", 2, PlayCampaignBattle,
     bench::RapidJsonParsesPlayer},
    {"the 200th action of a battle : the first", 1.5, ApplyBattleAction<200>, ApplyBattleAction<1>},
};

}  // namespace

}  // namespace morvik
