#include "server/quests/quest_calendar.h"

#include <algorithm>
#include <functional>

#include "rules/battle/modes/battle_operations.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/map/quests/quest_operations.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/missions/missions_configuration.h"
#include "rules/state/game_progress.h"
#include "server/server_tables.h"

namespace morvik {

namespace {

constexpr int64_t SecondsOfADay = 86'400;
constexpr int32_t IdsOfADay = 1000;

// Neighbouring seeds begin alike, so the days are spread out first.
DeterministicRandom ChanceOf(int64_t period) {
    return DeterministicRandom::WithSeed(static_cast<int32_t>(period) * 1'000'003);
}

class QuestCalendar {
public:
    QuestCalendar(const LogicConfiguration& rules, int64_t time)
        : _rules(rules), _quests(*rules.Quests), _time(time), _day(time / SecondsOfADay) {
        for (const auto* table : {&_quests.QuestLines, &_quests.ClassQuestLines, &_quests.LegendsQuestLines}) {
            for (const auto& line : table->Values()) _all.push_back(line.get());
        }
    }

    // Each kind has its own place on the quest map, so that none moves when another one comes or goes.
    GetActiveQuestsResponse List() {
        const int32_t recurring = _quests.SimultaneousRecurringQuestsCount;
        AddRecurringLines();
        AddWeaponLine(recurring);
        AddRareLine(recurring + 1);
        AddSpecialLine(recurring + 2);
        AddEventLines(recurring + 3);
        AddClassLine();
        return _response;
    }

private:
    using Lines = std::vector<const QuestLineConfiguration*>;

    Lines OfKind(QuestLineDifficulty kind) const {
        return GLH::Where(_all, [&](const auto* line) { return line->Difficulty == kind; });
    }

    // A run is known by its line and the day on which it began.
    void Add(const QuestLineConfiguration& line, int64_t start, int64_t end, int32_t position) {
        if (_time < start || _time >= end) return;
        const int64_t id = start / SecondsOfADay * IdsOfADay + (std::ranges::find(_all, &line) - _all.begin());
        _response.ActiveQuestLines.push_back(
            {static_cast<int32_t>(id), line.Id, end, position % std::max(_quests.MapPositionsCount, 1)});
    }

    // The lines of a kind take turns.
    void AddInTurn(QuestLineDifficulty kind, int64_t turn, int64_t start, int32_t position) {
        const Lines lines = OfKind(kind);
        if (lines.empty()) return;
        const QuestLineConfiguration& line = *At(lines, turn % std::ssize(lines));
        Add(line, start, start + line.Duration, position);
    }

    void AddRecurringLines() {
        DeterministicRandom random = ChanceOf(_day);
        Lines common = OfKind(QuestLineDifficulty::RecurringCommon);
        Lines uncommon = OfKind(QuestLineDifficulty::RecurringUncommon);
        for (int32_t position = 0; position < _quests.SimultaneousRecurringQuestsCount; position++) {
            Lines& pool =
                random.NextBool(_quests.UncommonQuestProbabilityPerMil) && !uncommon.empty() ? uncommon : common;
            if (pool.empty()) continue;
            const auto line = pool.begin() + random.NextInt(static_cast<int32_t>(pool.size()));
            Add(**line, _day * SecondsOfADay, (_day + 1) * SecondsOfADay, position);
            pool.erase(line);
        }
    }

    void AddWeaponLine(int32_t position) {
        const int64_t days = std::max(_quests.WeaponQuestIntervalDays, 1);
        AddInTurn(QuestLineDifficulty::RecurringWeapon, _day / days, _day / days * days * SecondsOfADay, position);
    }

    // One in every period, which begins a little late: the gaps stay between the two bounds.
    void AddRareLine(int32_t position) {
        const int64_t days = std::max((_quests.RareQuestMinimumGapDays + _quests.RareQuestMaximumGapDays) / 2, 1);
        const int32_t latest = std::max(_quests.RareQuestMaximumGapDays - _quests.RareQuestMinimumGapDays, 0) / 2;
        for (const int64_t turn : {_day / days - 1, _day / days}) {
            if (turn < 0) continue;
            const int64_t startDay = turn * days + ChanceOf(turn).NextInt(0, latest);
            AddInTurn(QuestLineDifficulty::RecurringRare, turn, startDay * SecondsOfADay, position);
        }
    }

    // In the gap after one the next is announced.
    void AddSpecialLine(int32_t position) {
        const Lines lines = OfKind(QuestLineDifficulty::Special);
        if (lines.empty()) return;
        const int64_t longest = GLH::Max(lines, [](const auto* line) { return line->Duration; });
        const int64_t period = std::max(longest + _quests.SpecialQuestGapSeconds, SecondsOfADay);
        const int64_t turn = _time / period;
        const size_t listed = _response.ActiveQuestLines.size();
        AddInTurn(QuestLineDifficulty::Special, turn, turn * period, position);
        if (_response.ActiveQuestLines.size() > listed) return;
        _response.SpecialQuestLinePreview = {At(lines, (turn + 1) % std::ssize(lines))->Id, (turn + 1) * period};
    }

    // Events that can run side by side have places of their own.
    static int32_t PlaceOf(const GenericEventDefinition& event) {
        if (event.RequiresAlliance()) return 3;
        if (event.Type == EventType::Seasonal) return 2;
        return event.Type == EventType::RecurringCostume ? 1 : 0;
    }

    // The lines of one event share a place. Hordes are met on the hex map only.
    void AddEventLines(int32_t firstPosition) {
        for (const auto* event : _rules.Events->GetOngoingEvents([](const auto&) { return true; }, _time)) {
            for (const QuestLineConfiguration* line : _all) {
                if (line->IsMonsterIsland() || !IsLineOfEvent(_rules, *line, *event)) continue;
                Add(*line, event->StartTime(), event->EndTime(), firstPosition + PlaceOf(*event));
            }
        }
    }

    void AddClassLine() {
        const int64_t hour = _quests.ClassQuestTimeOfDayHours * int64_t{3600};
        const int64_t day = (_time - hour) / SecondsOfADay;
        const auto weekday = static_cast<DayOfWeek>((day + 6) % 7);  // game time begins on a Saturday
        if (!GLH::ArrayContains(_quests.ClassQuestsActiveDays, weekday)) return;
        AddInTurn(QuestLineDifficulty::ClassQuest, day, day * SecondsOfADay + hour, 0);
    }

    const LogicConfiguration& _rules;
    const QuestsConfiguration& _quests;
    const int64_t _time;
    const int64_t _day;
    Lines _all;
    GetActiveQuestsResponse _response;
};

}  // namespace

// The lines of one difficulty take turns from month to month, like the events.
bool IsLineOfEvent(const LogicConfiguration& rules, const QuestLineConfiguration& line,
                   const GenericEventDefinition& event) {
    if (line.EventOrigin != event.Id) return false;
    std::vector<const QuestLineConfiguration*> sameDifficulty;
    for (const auto* table :
         {&rules.Quests->QuestLines, &rules.Quests->ClassQuestLines, &rules.Quests->LegendsQuestLines}) {
        for (const auto& other : table->Values()) {
            if (other->EventOrigin == event.Id && other->Difficulty == line.Difficulty)
                sameDifficulty.push_back(other.get());
        }
    }
    const int64_t month = event.StartTime() / (28 * SecondsOfADay);
    return At(sameDifficulty, month % std::ssize(sameDifficulty)) == &line;
}

GetActiveQuestsResponse ActiveQuestsAt(const LogicConfiguration& rules, int64_t time) {
    return rules.Quests->Enabled ? QuestCalendar(rules, time).List() : GetActiveQuestsResponse();
}

namespace {

// An event's line lasts as long as the event, which may have been made longer.
int64_t EndOf(const QuestLineProgress& begun, const QuestsState& player, const LogicConfiguration& rules) {
    const GenericEventDefinition* const event = player.GetEventRun(begun.ActiveQuestLineId, *rules.Events);
    return event ? event->EndTime() : begun.ExpirationTime;
}

}  // namespace

// One that he has begun, and that the calendar no longer lists, takes the place of another of its kind: the map has
// room for so many.
GetActiveQuestsResponse ActiveQuestsOf(const QuestsState& player, const LogicConfiguration& rules, int64_t time) {
    constexpr int32_t StepToFreeId = IdsOfADay / 4;  // more than there are lines, so that no two meet
    GetActiveQuestsResponse response = ActiveQuestsAt(rules, time);
    if (!rules.Quests->Enabled) return response;
    std::vector<ActiveQuestLine>& lines = response.ActiveQuestLines;
    for (ActiveQuestLine& line : lines) {
        const auto isIt = [&](const std::shared_ptr<QuestLineProgress>& begun) {
            const bool isOfSameDay = begun->ActiveQuestLineId / IdsOfADay == line.Id / IdsOfADay;
            return begun->ConfigId == line.QuestLineId && (isOfSameDay || time < EndOf(*begun, player, rules));
        };
        if (const auto begun = GLH::RandomFirst(player.QuestProgresses.Values(), isIt)) {
            line.Id = begun->ActiveQuestLineId;
            line.ExpirationTime = std::max(line.ExpirationTime, EndOf(*begun, player, rules));
        } else {
            while (player.HasProgress(line.Id)) line.Id += StepToFreeId;
        }
    }
    for (const auto& begun : player.QuestProgresses.Values()) {
        const int32_t id = begun->ActiveQuestLineId;
        const int64_t end = EndOf(*begun, player, rules);
        const auto* const own = rules.Quests->LineOf(*begun);
        if (!own || time >= end || std::ranges::count(lines, id, &ActiveQuestLine::Id) > 0) continue;
        const auto isFree = [&](const ActiveQuestLine& line) {
            const QuestLineConfiguration& other = *rules.Quests->GetQuestLineConfiguration(line.QuestLineId);
            return !player.HasProgress(line.Id) && other.Difficulty == own->Difficulty &&
                   other.EventOrigin == own->EventOrigin;
        };
        // The one that stands in for his, if it can be: he would have it twice.
        auto another = std::ranges::find_if(
            lines, [&](const ActiveQuestLine& line) { return line.QuestLineId == own->Id && isFree(line); });
        if (another == lines.end()) another = std::ranges::find_if(lines, isFree);
        if (another != lines.end()) {
            *another = {id, own->Id, end, another->MapPositionIndex};
        } else if (!own->EventQuestLine()) {
            lines.push_back({id, own->Id, end, 0});  // the client finds a free place
        }
    }
    return response;
}

namespace {

// Also by earlier rules: a player may have had his list before there were new ones.
bool WasOnOffer(World& world, ServerPlayer& player, int64_t time,
                const std::function<bool(const ActiveQuestLine& line)>& isMeant) {
    const QuestsState& quests = *world.StateOf(player).Quests;
    return GLH::Any(world.RulesInUse(), [&](const auto& rules) {
        return GLH::Any(ActiveQuestsOf(quests, *rules, time).ActiveQuestLines, isMeant);
    });
}

// A client begins only what it was told of, while that was on.
void RefuseUnknownLines(World& world, ServerPlayer& player, const StartQuestLineOperation& start) {
    if (player.IsMadeUp()) return;
    for (const ActiveQuestLineInfo& info : start.ActiveQuestLineInfos) {
        const auto isIt = [&](const ActiveQuestLine& line) {
            return line.Id == info.Id && line.QuestLineId == info.ConfigId &&
                   line.ExpirationTime == info.ExpirationTime;
        };
        if (!WasOnOffer(world, player, std::min(start.Time, info.ExpirationTime - 1), isIt))
            throw GameLogicException("There is no such quest line: " + info.ConfigId);
    }
}

// By the calendar, not by the player's own end of the line: it may have been made longer since he began it.
void RefuseEndedLines(World& world, ServerPlayer& player, const StartQuestBattleOperation& start) {
    constexpr int64_t SecondsToBeginLate = 60;  // the state's clock may be ahead of the one that screens go by
    const auto isOn = [&](int64_t time) {
        return WasOnOffer(world, player, time, [&](const auto& line) { return line.Id == start.ActiveQuestLineId; });
    };
    if (!player.IsMadeUp() && !isOn(start.Time) && !isOn(start.Time - SecondsToBeginLate))
        throw GameLogicException("The quest line " + std::to_string(start.ActiveQuestLineId) + " is over");
}

}  // namespace

// One track of each group.
GetActiveChallengeSeasonDailyMissionsResponse DailyMissionsAt(const LogicConfiguration& rules, int64_t time) {
    const int64_t day = time / SecondsOfADay;
    const auto tracks = GLH::Where(rules.Missions->ChallengeSeasonDailyMissionTracks.Values(),
                                   [](const auto& track) { return !track->Disabled; });
    GetActiveChallengeSeasonDailyMissionsResponse response;
    response.DailiesExpirationTime = (day + 1) * SecondsOfADay;
    DeterministicRandom random = ChanceOf(day);
    for (const int32_t group : GLH::Map(tracks, [](const auto& track) { return track->DailyGroup; })) {
        const auto members = GLH::Where(tracks, [&](const auto& track) { return track->DailyGroup == group; });
        response.ActiveDailyMissionTracks.push_back(
            At(members, random.NextInt(static_cast<int32_t>(members.size())))->Id);
    }
    return response;
}

void AddQuestAnswers(ServerTables& tables) {
    tables.OnBeforeOperation<StartQuestLineOperation>(RefuseUnknownLines);
    tables.OnBeforeOperation<StartQuestBattleOperation>(RefuseEndedLines);
    tables.OnRequest<GetActiveQuestsRequest>([](RequestCall& call, const auto&) {
        const QuestsState& quests = *call.World.StateOf(call.Player).Quests;
        call.Answer(ActiveQuestsOf(quests, *call.World.Rules(), call.World.Now()));
    });
    tables.OnRequest<GetActiveChallengeSeasonDailyMissionsRequest>(
        [](RequestCall& call, const auto&) { call.Answer(DailyMissionsAt(*call.World.Rules(), call.World.Now())); });
}

}  // namespace morvik
