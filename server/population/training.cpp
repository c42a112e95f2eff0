#include <algorithm>

#include "rules/state/game_progress.h"
#include "server/alliance/alliances.h"
#include "server/each_apart.h"
#include "server/population/careers.h"
#include "server/pvp/raids.h"
#include "server/server_tables.h"

// The made-up players train, so that whoever plays for months still meets his match.

namespace morvik {

class MadeUpTraining {
public:
    int32_t StrongestPower = StrongestRivalPower;
    int64_t NextTime = 0;

    MODEL(MadeUpTraining)
};

MODEL_MEMBERS(MadeUpTraining) = {MEMBER(StrongestPower), MEMBER(NextTime)};

// What a made-up player trains for. Heroes grow by whole levels, so his team is always a little stronger: if he went on
// from there, many trainings would add up to far more than they should.
class TrainingGoal {
public:
    int32_t Power = 0;  // 0 before the first training

    MODEL(TrainingGoal)
};

MODEL_MEMBERS(TrainingGoal) = {MEMBER(Power)};

namespace {

constexpr int64_t SecondsBetweenTrainings = 6 * 3600;
constexpr int32_t StrongestRivalPercent = 115;  // of the strongest real player
constexpr int32_t WorthwhilePercent = 103;

// The strongest grow by all of it, the weakest stay: there are always some for beginners.
int32_t PowerAfterTraining(int32_t power, int32_t strongestBefore, int32_t strongest) {
    constexpr int32_t StaysWeak = 1300;
    return power + std::max(0, power - StaysWeak) * (strongest - strongestBefore) / (strongestBefore - StaysWeak);
}

void Train(World& world) {
    auto& training = world.Shared<MadeUpTraining>();
    if (world.Now() < training.NextTime) return;
    training.NextTime = world.Now() + SecondsBetweenTrainings;
    int32_t wanted = 0;
    for (const auto& player : world.Players()) {
        if (!player->IsMadeUp())
            wanted = std::max(wanted, DefensePowerOf(world, *player) * StrongestRivalPercent / 100);
    }
    const int32_t before = training.StrongestPower;
    if (wanted * 100 < before * WorthwhilePercent) return;
    training.StrongestPower = wanted;
    EachApart(world.Players(), [&](const auto& player) {
        if (!player->IsMadeUp()) return;
        auto goal = world.NoteOf<TrainingGoal>(*player);
        if (goal.Power == 0) goal.Power = std::min(before, DefensePowerOf(world, *player));
        goal.Power = PowerAfterTraining(goal.Power, before, wanted);
        world.SetNote(*player, goal);
        DeterministicRandom random = DeterministicRandom::WithSeed(world.NewSeed());
        world.Remake(*player, [&](GameProgress& state) { GrowRival(state, goal.Power, random); });
    });
    const Alliances alliances(world);
    for (const auto& alliance : alliances.Existing()) {
        if (!std::ranges::all_of(alliances.PlayersOf(*alliance), &ServerPlayer::IsMadeUp)) continue;
        alliance->TitanScore = alliance->TitanScore * wanted / before;
        alliance->WarScore = alliance->WarScore * wanted / before;
    }
}

}  // namespace

void AddMadeUpTraining(ServerTables& tables) { tables.OnTick.push_back(Train); }

}  // namespace morvik
