/*
 * Keeps players' reports, follows alliances in the chat and answers the "chat" command.
 * AddChatAnswers hooks each function into the server's tables, which call it for a request, an
 * alliance change, a tick or a command. Reports are stored as lines in the world's shared
 * ChatReports, which TakeReport fills and "chat reports" reads back.
 */
#include "core/support/errors.h"
#include "core/support/parse_number.h"
#include "net/messages/chat_messages.h"
#include "net/messages/player_messages.h"
#include "server/alliance/alliances.h"
#include "server/chat/chat_rooms.h"
#include "server/player_store.h"
#include "server/server_tables.h"
#include "server/world.h"

// Reports, and the chat's commands.

namespace morvik {

class ChatReports {
public:
    std::vector<std::string> Lines;  // the newest last

    MODEL(ChatReports)
};
MODEL_MEMBERS(ChatReports) = {MEMBER(Lines)};

namespace {

void TakeReport(RequestCall& call, const ReportPlayerRequest& request) {
    constexpr size_t KeptReports = 100;
    const ServerPlayer* const reported = call.World.FindPlayer(request.PlayerId);
    // An unknown id and the player's own id get the same refusal.
    if (!reported || reported == &call.Player) return call.Refuse("player_not_found");
    const AllianceRecord* const alliance = Alliances(call.World).Of(call.Player);
    // A report from an alliance's chat counts only for the alliance that the reporter is in now.
    // The check also ensures that alliance is not null where the line below takes its id.
    if (!request.ChatRoom && !(alliance && alliance->Id == request.AllianceId)) return call.Refuse("not_in_alliance");
    std::vector<std::string>& reports = call.World.Shared<ChatReports>().Lines;
    // With 100 lines the oldest goes first, so 99 remain and the new one makes 100 again.
    if (reports.size() >= KeptReports) reports.erase(reports.begin());
    reports.push_back(call.Player.PlayerId + " reports " + reported->PlayerId + " for " + NameOf(request.Category) +
                      " in " + (request.ChatRoom ? ChatRooms::IdOf(*request.ChatRoom) : ChatRooms::IdOf(*alliance)) +
                      " at " + std::to_string(request.MessageTime));
    call.Answer(ReportPlayerResponse());
}

void FollowAlliance(World& world, const AllianceChange& change) {
    const std::string roomId = ChatRooms::IdOf(change.Alliance);
    // One who is not in the chat gets nothing here; ChatRooms::Enter sends him the history when he
    // logs in to it.
    if (change.What == AllianceChange::Kind::Joined && change.Player->ChatRoom)
        ChatRooms(world).SendHistory(*change.Player, roomId);
    if (change.What == AllianceChange::Kind::Disbanded) ChatRooms(world).Forget(roomId);
}

// "mute 600 Spam global"
void MuteEverybody(World& world, const std::vector<std::string>& words) {
    chat::MuteStatusChangedNotification mute;
    // Seconds count from now: "mute 600" at 1000 mutes until 1600. RunChatCommand has already made
    // sure that words[1] exists.
    mute.MutedUntil = world.Now() + RequireNumber<int64_t>(words[1]);
    if (words.size() > 2) mute.Reason = ParseEnum<MuteReason>(words[2]);
    mute.GlobalOnly = words.size() > 3 && words[3] == "global";
    for (const auto& player : world.Players()) {
        // A player who logs in later is not reached by this mute.
        if (player->Online) ChatRooms(world).Mute(*player, mute);
    }
}

std::string RunChatCommand(World& world, const std::vector<std::string>& words) {
    const std::string what = words.empty() ? "" : words[0];
    std::string answer;
    if (what == "lively" || what == "quiet") {
        SetSmallTalk(world, what == "lively");
    } else if (what == "mute" && words.size() > 1) {
        MuteEverybody(world, words);
    } else if (what == "reports") {
        for (const std::string& report : world.Shared<ChatReports>().Lines) answer += report + "\n";
    } else {
        // "mute" without its seconds ends here too.
        throw ArgumentException("Lively, quiet, mute or reports?");
    }
    return answer;
}

}  // namespace

void AddChatAnswers(ServerTables& tables) {
    tables.OnRequest<ReportPlayerRequest>(TakeReport);
    tables.OnAllianceChange.push_back(FollowAlliance);
    tables.OnTick.push_back(MakeSmallTalk);
    tables.Commands.push_back({"chat", "lively | quiet | reports | mute SECONDS [REASON [global]]",
                               "whether made-up players talk; lists reports; mutes all who are logged in",
                               RunChatCommand});
}

}  // namespace morvik
