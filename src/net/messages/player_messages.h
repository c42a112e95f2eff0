/*
 * Declares what a client asks about names, invites, recent activity and other players, and what
 * the server answers. Requests that derive from RepeatableRequest may be sent again when the
 * connection ends before the answer; CheckNameRequest and GetPlayerInfoRequest, with the variant
 * derived from the latter, make no such promise. Both answers that describe another player carry
 * SameVersion, to be looked at before his team is shown.
 */
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "net/messages/message.h"
#include "rules/battle/modes/hex_map_team.h"
#include "rules/map/quests/quest_line_difficulty.h"
#include "rules/social/chat_room.h"
#include "rules/social/profile/player_info.h"
#include "rules/social/profile/recent_activity_entry.h"

// Names, invites and other players.

namespace morvik {

class CheckNameRequest : public ClientToServerMessage {
public:
    std::string Name;
    std::string LanguageCode;

    POLYMORPHIC_MODEL(CheckNameRequest, ClientToServerMessage)
};

class GenerateFriendCodeRequest : public RepeatableRequest {
    POLYMORPHIC_MODEL(GenerateFriendCodeRequest, ClientToServerMessage)
};

class GetInviteSenderUserNameRequest : public RepeatableRequest {
    POLYMORPHIC_MODEL(GetInviteSenderUserNameRequest, ClientToServerMessage)
};

class RecentActivityRequest : public RepeatableRequest {
public:
    // Comes back in the response as PreviousOldestReceivedEntryEpochTs, so that an answer can be
    // matched with its request.
    int64_t OldestReceivedEntryEpochTs = 0;

    POLYMORPHIC_MODEL(RecentActivityRequest, ClientToServerMessage)
};

class CheckNameResponse : public ServerToClientMessage {
public:
    // Values for Error. That is a plain string and not an enum, so a reader must be ready for a
    // text that has no constant here.
    static constexpr const char* ErrorTooShort = "too_short";
    static constexpr const char* ErrorTooLong = "too_long";

    std::string Name;
    std::optional<std::string> Error;

    POLYMORPHIC_MODEL(CheckNameResponse, ServerToClientMessage)
};

class ReportPlayerResponse : public ServerToClientMessage {
    POLYMORPHIC_MODEL(ReportPlayerResponse, ServerToClientMessage)
};

class GenerateFriendCodeResponse : public ServerToClientMessage {
public:
    std::string Code;

    POLYMORPHIC_MODEL(GenerateFriendCodeResponse, ServerToClientMessage)
};

class GetInviteSenderUserNameResponse : public ServerToClientMessage {
public:
    std::string UserName;

    POLYMORPHIC_MODEL(GetInviteSenderUserNameResponse, ServerToClientMessage)
};

class GetHexMapPlayerInfoRequest : public RepeatableRequest {
public:
    std::string PlayerId;

    POLYMORPHIC_MODEL(GetHexMapPlayerInfoRequest, ClientToServerMessage)
};

class GetPlayerInfoRequest : public ClientToServerMessage {
public:
    std::string PlayerId;
    QuestLineDifficulty EventDifficulty = QuestLineDifficulty::None;  // None: the team that defends in raids

    POLYMORPHIC_MODEL(GetPlayerInfoRequest, ClientToServerMessage)
};

// Also a GetPlayerInfoRequest by inheritance: a cast to the base succeeds for this one too, so
// code that tells them apart by casts must try this class first.
class GetPlayerInfoPvpEventRequest : public GetPlayerInfoRequest {
public:
    int64_t PvpEventStartTime = 0;

    POLYMORPHIC_MODEL(GetPlayerInfoPvpEventRequest, GetPlayerInfoRequest)
};

class ReportPlayerRequest : public RepeatableRequest {
public:
    std::string PlayerId;
    int64_t MessageTime = 0;
    ReportCategory Category = ReportCategory::Spam;
    std::optional<ChatRoomDefinition> ChatRoom;  // this or the next: where the message stood
    // 0 while not set; unlike ChatRoom, the type has no empty state of its own.
    int32_t AllianceId = 0;

    POLYMORPHIC_MODEL(ReportPlayerRequest, ClientToServerMessage)
};

class GetPlayerInfoResponse : public ServerToClientMessage {
public:
    // Written with its namespace because the field bears the name of its type.
    morvik::PlayerInfo PlayerInfo;
    bool SameVersion = false;  // of the game: this one can show the team

    POLYMORPHIC_MODEL(GetPlayerInfoResponse, ServerToClientMessage)
};

class GetHexMapPlayerInfoResponse : public ServerToClientMessage {
public:
    std::string PlayerId;
    HexMapTeamData TeamData;  // empty for a member who has none
    bool SameVersion = false;

    POLYMORPHIC_MODEL(GetHexMapPlayerInfoResponse, ServerToClientMessage)
};

class RecentActivityResponse : public ServerToClientMessage {
public:
    std::vector<RecentActivityEntry> Entries;
    int64_t PreviousOldestReceivedEntryEpochTs = 0;  // the request's
    // While this is set, empty Entries do not show that there was no activity.
    bool ServerError = false;

    POLYMORPHIC_MODEL(RecentActivityResponse, ServerToClientMessage)
};

void AddPlayerMessages();

}  // namespace morvik
