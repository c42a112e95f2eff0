/*
 * Lets made-up players talk in rooms where a real player is in the chat. MakeSmallTalk runs on
 * each tick, decides whether a remark or an answer is due, and visits each listener's global room
 * and alliance once; SmallTalk picks speaker and text and says it through ChatRooms. The times,
 * the switch and the turn are in the world's shared SmallTalkRecord. NoteRealSpeaker, called for
 * each accepted line of a player, sets the time of the answer.
 */
#include "core/collections/ordered_set.h"
#include "rules/social/chat_room.h"
#include "rules/state/language_type.h"
#include "server/alliance/alliances.h"
#include "server/chat/chat_rooms.h"
#include "server/player_store.h"
#include "server/world.h"

// What made-up players say. They take turns and draw no chance, so that talk changes nobody's luck.

namespace morvik {

class SmallTalkRecord {
public:
    bool Lively = false;
    // One counter for all rooms and all lists; each text taken moves it on by one and so also
    // changes the next speaker.
    int32_t Turn = 0;
    // Starts at 0, so the first remark is due as soon as talk is switched on and somebody listens.
    int64_t NextRemarkTime = 0;
    int64_t AnswerTime = 0;  // 0: nobody waits for one
    bool AnswerInAlliance = false;

    MODEL(SmallTalkRecord)
};
MODEL_MEMBERS(SmallTalkRecord) = {MEMBER(Lively), MEMBER(Turn), MEMBER(NextRemarkTime), MEMBER(AnswerTime),
                                  MEMBER(AnswerInAlliance)};

namespace {

constexpr int64_t SecondsBetweenRemarks = 150, SecondsToAnswer = 5;
constexpr int32_t RemarksInNewRoom = 6;

using Sayings = std::span<const char* const>;

constexpr const char* GlobalRemarks[] = {
    "Good morning, island! :smile:",
    "Tip of the day: save your specials for the boss.",
    "Finally beat that province. Only took eleven tries :trophy:",
    "Does anybody else wave at their builders?",
    "Five in a row makes a tile that clears a whole colour. You're welcome :cool:",
    "Whoever raided me just now: well played!",
    "Remember to collect your food before you go to bed.",
    "New here? Join an alliance. Titans are more fun together :heart:",
    "My medic has saved the day again. Somebody give her a raise.",
    "Got a new hero from the free summon :star:",
    "A team with all five colours never runs out of good moves.",
};
constexpr const char* AllianceRemarks[] = {
    "Hello, team! Good to have you all :heart:",   "Don't forget your titan energy today.",
    "Nice work yesterday, everybody :trophy:",     "Is your defense team set? Mine was asleep.",
    "I brought biscuits. Virtual ones, sadly.",    "Every hit counts, even the small ones :smile:",
    "Best alliance on the island, if you ask me.",
};
constexpr const char* KindAnswers[] = {"Hello there! :smile:", "Well said.",
                                       "Good luck out there! :star:", "Ha! :laugh:", "Nice to hear from you :heart:"};
// For rooms of other languages, since the sayings above are English.
constexpr const char* WordlessRemarks[] = {":smile:", ":star: :star: :star:", ":heart:", ":trophy: :cool:", ":laugh:"};

class SmallTalk {
public:
    SmallTalk(World& world, SmallTalkRecord& record) : _world(world), _record(record), _rooms(world) {}

    void InGlobalRoom(const ChatRoomDefinition& room, Sayings sayings, int64_t secondsAgo = 0) {
        const std::vector<ServerPlayer*> speakers = ThoseOnline(_world.MadeUpPlayers());
        if (speakers.empty()) return;
        // Next comes before the speaker is chosen and raises Turn. At Turn 0 the first saying is
        // taken and Turn becomes 1; with 10 speakers, 1 * 7 % 10 gives the one at index 7, and the
        // next remark the one at index 4.
        const char* text = Next(room.Language == LanguageType::English ? sayings : Sayings(WordlessRemarks));
        _rooms.Say(*speakers[static_cast<size_t>(_record.Turn) * 7 % speakers.size()], room, text, secondsAgo);
    }

    void InAlliance(const AllianceRecord& alliance, Sayings sayings) {
        const std::vector<ServerPlayer*> speakers = ThoseOnline(Alliances(_world).PlayersOf(alliance));
        if (speakers.empty()) return;
        const char* text = Next(sayings);
        _rooms.Say(*speakers[static_cast<size_t>(_record.Turn) % speakers.size()], alliance, text);
    }

private:
    // Who talks was not last seen hours ago.
    std::vector<ServerPlayer*> ThoseOnline(std::vector<ServerPlayer*> players) const {
        // Real members of an alliance are dropped here, so that nobody is made to say what he did
        // not. The list is a copy, and the caller's stays whole.
        std::erase_if(players, [&](const ServerPlayer* player) {
            return !player->IsMadeUp() || !SeemsOnline(*player, _world.Now());
        });
        return players;
    }
    // Wraps around: with 11 sayings, Turn 11 gives the first again. The list must not be empty.
    const char* Next(Sayings sayings) { return sayings[static_cast<size_t>(_record.Turn++) % sayings.size()]; }

    World& _world;
    SmallTalkRecord& _record;
    ChatRooms _rooms;
};

}  // namespace

void SetSmallTalk(World& world, bool lively) { world.Shared<SmallTalkRecord>().Lively = lively; }

void NoteRealSpeaker(World& world, bool inAlliance) {
    SmallTalkRecord& record = world.Shared<SmallTalkRecord>();
    // Each new line overwrites the last: lines at 1000 and 1003 bring one answer, at 1008, in the
    // chat of the later line.
    record.AnswerTime = world.Now() + SecondsToAnswer;
    record.AnswerInAlliance = inAlliance;
}

// Only where a real player listens.
void MakeSmallTalk(World& world) {
    std::vector<ServerPlayer*> listeners;
    for (const auto& player : world.Players()) {
        if (player->ChatRoom) listeners.push_back(player.get());
    }
    if (listeners.empty()) return;
    SmallTalkRecord& record = world.Shared<SmallTalkRecord>();
    if (!record.Lively) return;
    const bool remarkDue = world.Now() >= record.NextRemarkTime;
    // For a line heard at 1000 AnswerTime is 1005, so ticks from 1005 to 1154 answer it; at 1155
    // late is 150 and the answer lapses. An AnswerTime of 0 makes late the whole clock time, far
    // beyond that limit.
    const int64_t late = world.Now() - record.AnswerTime;
    const bool answerDue = late >= 0 && late < SecondsBetweenRemarks;  // or he has gone, and comes back days later
    // Counted from now and not from the time that was due, so remarks missed while nobody listened
    // are not made up for.
    if (remarkDue) record.NextRemarkTime = world.Now() + SecondsBetweenRemarks;
    // Cleared before anybody talks, so a line is answered on one tick only.
    if (answerDue) record.AnswerTime = 0;

    SmallTalk talk(world, record);
    const ChatRooms rooms(world);
    // Holds the ids of global rooms and alliances alike, so several listeners in one room do not
    // bring several remarks.
    OrderedSet<std::string> visited;
    for (ServerPlayer* listener : listeners) {
        const ChatRoomDefinition room = *listener->ChatRoom;
        // The right is asked first: a listener who may not use the global chat must not mark the
        // room as visited, or another who may would find it silent.
        if (rooms.MayUseGlobalChat(*listener) && visited.Add(ChatRooms::IdOf(room))) {
            // Fills an empty room with a past: left runs from 6 to 1, so the remarks are 900, 750
            // and so on down to 150 seconds old, the oldest first as Keep needs it. IsEmpty is
            // asked once, before the first remark ends the emptiness.
            for (int32_t left = rooms.IsEmpty(ChatRooms::IdOf(room)) ? RemarksInNewRoom : 0; left > 0; left--)
                talk.InGlobalRoom(room, GlobalRemarks, left * SecondsBetweenRemarks);
            if (remarkDue) talk.InGlobalRoom(room, GlobalRemarks);
            if (answerDue && !record.AnswerInAlliance) talk.InGlobalRoom(room, KindAnswers);
        }
        const AllianceRecord* alliance = Alliances(world).Of(*listener);
        if (!alliance || !visited.Add(ChatRooms::IdOf(*alliance))) continue;
        // A silent alliance is greeted at once, later ones get a remark when one is due and Turn
        // is a multiple of 3. Turn may have moved in the global rooms just before. If no made-up
        // member seems online, nothing is said and the next tick tries again.
        if (rooms.IsEmpty(ChatRooms::IdOf(*alliance)) || (remarkDue && record.Turn % 3 == 0))
            talk.InAlliance(*alliance, AllianceRemarks);
        if (answerDue && record.AnswerInAlliance) talk.InAlliance(*alliance, KindAnswers);
    }
}

}  // namespace morvik
