#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "rules/map/level_id.h"
#include "rules/model/teams/team_definition.h"
#include "server/game_server.h"
#include "tests/balance/hands.h"
#include "tests/tools/run_tool.h"

namespace morvik {

class HeroClassGroup;
class HeroConfiguration;
class LevelConfiguration;
class QuestLineConfiguration;
enum class ElementType : int32_t;

// Somebody who looks in four times a day and pays nothing: collects, builds, trains, summons with what he has earned,
// feeds his heroes, and fights quests, the easiest open map, raids, titans and wars. He uses no battle items, adverts,
// minigames or island, so a person gets on a little faster.
class SensiblePlayer {
public:
    struct Tally {
        int32_t Fought = 0;
        int32_t Won = 0;
        void Add(bool won) { Fought++, Won += won; }
        int32_t Percent() const { return Won * 100 / std::max(1, Fought); }
    };
    struct Province {
        std::string Id;
        std::string Hardest;  // of its levels
        int32_t HardestPercent = 101;
        Tally FirstTries;  // at each level, with the team that first stood before it
        Tally Tries;       // all of them
        int32_t LevelsSeen = 0;
        int32_t Battles = 0;                               // that it took, with those at easier levels
        double Day = 0;                                    // on which it was won; the first begins with 1
        int32_t TeamPower = 0, Level = 0, Stronghold = 0;  // then
    };
    struct Life {
        int32_t FirstEveningMinutes = 0;
        Tally FullPantry;  // after the first hour's battles
        std::vector<Province> Provinces;
        Tally Raids, Defenses, Wars, WarAttacks;
        int32_t FirstRaidPercent = 0;                              // how often his team would win the first one
        std::set<int32_t> Enemies;                                 // alliances
        std::map<int32_t, Tally> Titans;                           // by stars; "won" are hits after which a hero stood
        std::map<int32_t, std::map<std::string, int32_t>> Events;  // by level: how often the last stage is won
        std::map<int32_t, std::pair<int32_t, int32_t>> Days;       // power and level
    };

    SensiblePlayer(int32_t seed, Hand hand);

    const Life& Live(int32_t days);

private:
    const GameProgress& State() { return _server.World().StateOf(*_player); }
    int32_t DaysGone() const { return static_cast<int32_t>((_now - _start) / 86'400); }
    template <class T>
    OperationResult Do(T operation);
    template <class T>
    bool Try(T operation);  // false when the rules refuse it

    void CollectEverything();
    void BuildOn(const std::string& slot);
    void Build();
    void Train();
    void Summon();

    struct TeamLimits {
        ElementType Banned = {};
        int32_t MostStars = 5;
        const HeroClassGroup* Classes = nullptr;
        std::set<std::string> Tired = {};  // owned ids
        bool Costs = true;
    };
    TeamDefinition BestTeam(const TeamLimits& limits);
    TeamDefinition TeamOf(const std::vector<std::string>& candidates, bool costs);
    const HeroConfiguration& KindOf(const std::string& ownedHeroId);
    TeamDefinition BestTeamFor(const QuestLineConfiguration& line, std::set<std::string> tired);
    void FormTeam(ElementType banned = {});
    void GrowHero(const std::string& ownedId);
    void GrowTeam();

    bool FinishBattle();
    const LevelConfiguration* EasiestNextLevel();
    const LevelConfiguration& EasierThan(const LevelConfiguration& level, ptrdiff_t levelsBack);
    Province& ProvinceOf(const LevelId& level);
    Tally TryOut(const LevelConfiguration& level);
    void StandBefore(const LevelConfiguration& level);
    void NoteProgress();
    void SpendEnergy();
    void UseLootTickets();
    void FightQuests();
    void FightQuestLine(const QuestLineConfiguration& line, int32_t activeId);
    void Raid();
    void BeRaided();
    void Tick();
    void HitTitan();
    void FightWar();
    void TryOutEvents(int32_t level);

    ScratchFolder _folder;
    const int64_t _start = 820'540'800;
    int64_t _now = _start;
    const Hand _hand;
    GameServer _server;
    ServerPlayer* _player = nullptr;
    Life _life;
    std::set<std::string> _spare;  // owned ids of heroes whom he has better
    int64_t _lastWar = 0;
};

}  // namespace morvik
