#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "net/messages/message.h"

// Names, other players and rankings.

namespace morvik {

class CheckNameRequest : public ClientToServerMessage {
public:
    std::string Name;
    std::string LanguageCode;

    POLYMORPHIC_MODEL(CheckNameRequest, ClientToServerMessage)
};

class GenerateFriendCodeRequest : public ClientToServerMessage {
    POLYMORPHIC_MODEL(GenerateFriendCodeRequest, ClientToServerMessage)
};

class GetInviteSenderUserNameRequest : public ClientToServerMessage {
    POLYMORPHIC_MODEL(GetInviteSenderUserNameRequest, ClientToServerMessage)
};

class RecentActivityRequest : public ClientToServerMessage {
public:
    int64_t OldestReceivedEntryEpochTs = 0;

    POLYMORPHIC_MODEL(RecentActivityRequest, ClientToServerMessage)
};

class CheckNameResponse : public ServerToClientMessage {
public:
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

class GetHexMapPlayerInfoRequest : public ClientToServerMessage {
public:
    std::string PlayerId;

    POLYMORPHIC_MODEL(GetHexMapPlayerInfoRequest, ClientToServerMessage)
};

class GetLeaderboardRequest : public ClientToServerMessage {
public:
    bool Local = false;

    POLYMORPHIC_MODEL(GetLeaderboardRequest, ClientToServerMessage)
};

class GetTopAlliancesRequest : public ClientToServerMessage {
    POLYMORPHIC_MODEL(GetTopAlliancesRequest, ClientToServerMessage)
};

class GetEventRankingRequest : public ClientToServerMessage {
public:
    std::string EventId;

    POLYMORPHIC_MODEL(GetEventRankingRequest, ClientToServerMessage)
};

class GetAllianceEventRankingRequest : public ClientToServerMessage {
    POLYMORPHIC_MODEL(GetAllianceEventRankingRequest, ClientToServerMessage)
};

class GetHexMapRankingRequest : public ClientToServerMessage {
public:
    int32_t Difficulty = 0;

    POLYMORPHIC_MODEL(GetHexMapRankingRequest, ClientToServerMessage)
};

class GetAllianceEventLeaderboardRequest : public ClientToServerMessage {
    POLYMORPHIC_MODEL(GetAllianceEventLeaderboardRequest, ClientToServerMessage)
};

class GetHexMapLeaderboardRequest : public ClientToServerMessage {
public:
    int32_t Difficulty = 0;

    POLYMORPHIC_MODEL(GetHexMapLeaderboardRequest, ClientToServerMessage)
};

class GetPvpEventLeaderboardRequest : public ClientToServerMessage {
    POLYMORPHIC_MODEL(GetPvpEventLeaderboardRequest, ClientToServerMessage)
};

class GetPvpEventRankingRequest : public ClientToServerMessage {
    POLYMORPHIC_MODEL(GetPvpEventRankingRequest, ClientToServerMessage)
};

class AllianceEventRankingResponse : public ServerToClientMessage {
public:
    int32_t Rank = 0;
    int32_t PlayerRank = 0;
    int32_t CombinedScore = 0;
    int32_t PersonalScore = 0;

    POLYMORPHIC_MODEL(AllianceEventRankingResponse, ServerToClientMessage)
};

class AllianceRankingResponse : public ServerToClientMessage {
public:
    int32_t Rank = 0;
    int32_t CombinedScore = 0;

    POLYMORPHIC_MODEL(AllianceRankingResponse, ServerToClientMessage)
};

void AddPlayerMessages();

}  // namespace morvik
