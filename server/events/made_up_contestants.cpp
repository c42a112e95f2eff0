/*
 * Simulates the event battles of made-up players and enters their scores in the ledger. A seed
 * made from occurrence, line and player decides whether and how fast he fights; the wins and
 * defeats in his entry tell how far he has come. From these follow the next level, the chance in
 * the battle and the wear of the weapons, so no other progress has to be kept between calls.
 */
#include "server/events/made_up_contestants.h"

#include <algorithm>

#include "rules/battle/checked_cast.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/auto_player.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/quest_battle.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_properties.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/level/progression_state.h"
#include "rules/state/game_progress.h"
#include "server/events/event_standings.h"
#include "server/population/line_ups.h"
#include "server/world.h"

namespace morvik {

namespace {

constexpr int32_t TakingPartPerMil = 700;
constexpr int32_t DefeatsBeforeGivingUp = 2;
constexpr int32_t MostTurnsOfContestant = 80;
constexpr int64_t MillisPerContestantsAction = 3500;

// The same for one player on one line of one occurrence.
int32_t SeedOfContestant(const GenericEventDefinition& event, const QuestLineConfiguration& line,
                         const ServerPlayer& player) {
    // The seed is not stored, so a change to this sum also changes the pace and the coming battles
    // of those who are already in an event.
    auto seed = static_cast<int32_t>(event.StartTime() / 3600);
    for (const char letter : line.Id + player.PlayerId) seed = seed * 31 + letter;
    return seed;
}

// Who takes part begins at once, and would be through after 15 to 90 % of the event if he never lost.
int64_t BattlesDue(const GenericEventDefinition& event, const QuestLineConfiguration& line, int32_t seed, int64_t now) {
    DeterministicRandom habits = DeterministicRandom::WithSeed(seed);
    if (!habits.NextBool(TakingPartPerMil)) return 0;
    const int64_t duration = event.EndTime() - event.StartTime();
    // With a duration of 100000, a draw of 500 and 10 levels, all are due within 50000: after
    // 10000 that makes 1 + 10000 * 10 / 50000 = 3 battles. By the end it is 21, which leaves room
    // for repeating lost levels. The minimum of 1 keeps the division from failing.
    const int64_t secondsForAll = std::max<int64_t>(duration * habits.NextInt(150, 900) / 1000, 1);
    return 1 + std::clamp<int64_t>(now - event.StartTime(), 0, duration) * std::ssize(line.Quests) / secondsForAll;
}

// He keeps his team, so each weapon has been in all his battles of the line.
std::vector<std::string> MasterworkEffectsOf(const GameProgress& player, const TeamDefinition& team,
                                             const LevelConfiguration& level, int32_t battlesFought) {
    const auto& property = GLH::Resolve(At(level.PropertyIds(), 0), player.Config->Battle->LevelProperties);
    QuestLineProgress wear;
    for (int32_t i = 0; i < battlesFought; i++) wear.MarkWeaponsAsUsed(team.TeamMembers);
    return wear.GetMasterworkStatusEffects(team.TeamMembers,
                                           *CheckedCast<MasterworkBoostPropertyConfiguration>(property.get()), player);
}

void FightNextLevel(const GameProgress& player, const TeamDefinition& team, EventType type,
                    const QuestLineConfiguration& line, int32_t seed, EventEntry& entry) {
    // Only wins lead on, so a lost level is fought again: after 2 wins and 1 defeat it is
    // Quests[2], with a seed of its own for the fourth battle, so a second try does not start from
    // the seed of the first. The caller has to make sure that a level is left.
    const LevelConfiguration& level = At(line.Quests, entry.Wins).Level;
    const int32_t battlesFought = entry.Wins + entry.Defeats;
    const std::shared_ptr<EventQuestBattleData> battle = type == EventType::RecurringMusic
                                                             ? std::make_shared<MusicEventBattleData>()
                                                             : std::make_shared<EventQuestBattleData>();
    battle->Random = DeterministicRandom::WithSeed(seed + 1'000'003 * (battlesFought + 1));
    battle->OwnTeam = player.Heroes->GetTeamData(team);
    // Has to follow GetTeamData, whose result replaces the whole OwnTeam.
    if (type == EventType::RecurringMasterwork)
        battle->OwnTeam.MasterworkStatusEffects = MasterworkEffectsOf(player, team, level, battlesFought);
    battle->LevelId = level.Id;
    battle->LevelProperties = level.LevelPropertyIds;
    battle->LevelPropertyEffectLevel = level.LevelPropertyEffectLevel;
    battle->InitLogicIfNeeded(player.Config);
    AutoPlayer::PlayToTheEnd(*battle, MostTurnsOfContestant);

    const auto result = std::static_pointer_cast<QuestBattleResult>(battle->Logic->GetBattleResult());
    entry.Record(
        player.Battling->GetEventBattleScore(*result, std::ssize(battle->BattleActions) * MillisPerContestantsAction));
    (result->IsVictory ? entry.Wins : entry.Defeats)++;
}

}  // namespace

TeamDefinition EventLineUp(const GameProgress& player, QuestLineDifficulty difficulty) {
    for (const auto& line : player.Config->Quests->QuestLines.Values()) {
        if (line->Difficulty == difficulty)
            return BestLineUp(player, {.RarityRequirementsId = line->RarityRequirementsId});
    }
    return BestLineUp(player);
}

void FightDueEventBattles(World& world, const GenericEventDefinition& event, const QuestLineConfiguration& line,
                          ServerPlayer& player, int32_t allianceId) {
    const int32_t seed = SeedOfContestant(event, line, player);
    const int64_t due = BattlesDue(event, line, seed, world.Now());
    // The order matters: the number of wins is checked before it is used as an index. Whoever is
    // below the level's XpLevelRequirement stops here, and goes on in a later call once he has
    // reached it.
    const auto goesOn = [&](const EventEntry& entry) {
        return entry.Wins + entry.Defeats < due && entry.Defeats < DefeatsBeforeGivingUp &&
               entry.Wins < std::ssize(line.Quests) &&
               world.StateOf(player).Progression->XpLevel >= line.Quests[entry.Wins].XpLevelRequirement;
    };
    EventLedger& ledger = world.Shared<EventLedger>();
    const EventEntry* before = ledger.Find(event, player.PlayerId, line.Id);
    // Asked before EntryOf, which would make an entry also for those who do not take part.
    if (!goesOn(before ? *before : EventEntry())) return;
    const GameProgress& state = world.StateOf(player);
    const TeamDefinition team = EventLineUp(state, line.Difficulty);
    if (team.IsEmpty()) return;
    EventEntry& entry = ledger.EntryOf(event, player.PlayerId, line.Id, allianceId);
    // EntryOf does not fill this in for a new entry, and ScoredLine needs it to find another line
    // for the scores once this one is gone.
    entry.Difficulty = line.Difficulty;
    while (goesOn(entry)) FightNextLevel(state, team, event.Type, line, seed, entry);
}

}  // namespace morvik
