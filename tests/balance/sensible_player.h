#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "rules/map/level_id.h"
#include "server/game_server.h"
#include "tests/tools/run_tool.h"

namespace morvik {

// Somebody who looks in a few times a day and pays nothing: collects, builds, summons with what he has earned, feeds
// his team, and fights the next level, or an easier one while that is too hard. His moves on the board are the
// automatic ones, and he leaves quests, raids, alliances and the training camp alone, so a person gets on faster.
class SensiblePlayer {
public:
    struct Province {
        std::string Id;
        int32_t Day = 0;  // on which it was won; the first is 1
        int32_t Battles = 0;
        int32_t Defeats = 0;
        int32_t TeamPower = 0;  // this and the next two at its end
        int32_t Level = 0;
        int32_t Stronghold = 0;
    };

    explicit SensiblePlayer(int32_t seed);

    // The provinces of the first season that he has won within so many days.
    std::vector<Province> PlayFirstSeason(int32_t days);

private:
    const GameProgress& State() { return _server.World().StateOf(*_player); }
    template <class T>
    OperationResult Do(T operation);
    template <class T>
    bool Try(T operation);  // false when the rules refuse it

    void CollectEverything();
    void BuildOn(const std::string& slot);
    void Build();
    void Summon();
    void FormTeam();
    void GrowHero(const std::string& ownedId);
    void GrowTeam();
    bool Fight(const LevelId& level);
    void SpendEnergy();
    void NoteProgress();

    ScratchFolder _folder;
    const int64_t _start = 820'540'800;
    int64_t _now = _start;
    GameServer _server;
    ServerPlayer* _player = nullptr;
    Province _current;
    std::vector<Province> _won;
};

}  // namespace morvik
