#pragma once

#include <cstdint>
#include <string>

#include "net/messages/message.h"
#include "rules/state/language_type.h"

// Finding, joining and leaving alliances.

namespace morvik {

class GetRecommendedAlliancesRequest : public ClientToServerMessage {
public:
    LanguageType Language = LanguageType::English;

    POLYMORPHIC_MODEL(GetRecommendedAlliancesRequest, ClientToServerMessage)
};

class GetRecommendedAlliancesForAdvertRequest : public GetRecommendedAlliancesRequest {
    POLYMORPHIC_MODEL(GetRecommendedAlliancesForAdvertRequest, GetRecommendedAlliancesRequest)
};

class SearchAlliancesRequest : public ClientToServerMessage {
public:
    std::string SearchString;

    POLYMORPHIC_MODEL(SearchAlliancesRequest, ClientToServerMessage)
};

class GetAllianceMembersRequest : public ClientToServerMessage {
public:
    int32_t AllianceId = 0;

    POLYMORPHIC_MODEL(GetAllianceMembersRequest, ClientToServerMessage)
};

class GetTitanTopDamageListRequest : public ClientToServerMessage {
public:
    std::string TitanId;

    POLYMORPHIC_MODEL(GetTitanTopDamageListRequest, ClientToServerMessage)
};

class JoinAllianceRequest : public ClientToServerMessage {
public:
    int32_t AllianceId = 0;

    POLYMORPHIC_MODEL(JoinAllianceRequest, ClientToServerMessage)
};

class LeaveAllianceRequest : public ClientToServerMessage {
    POLYMORPHIC_MODEL(LeaveAllianceRequest, ClientToServerMessage)
};

class RequestJoinAllianceRequest : public ClientToServerMessage {
public:
    int32_t AllianceId = 0;
    std::string Message;

    POLYMORPHIC_MODEL(RequestJoinAllianceRequest, ClientToServerMessage)
};

class AcceptJoinAllianceRequest : public ClientToServerMessage {
public:
    std::string PlayerId;

    POLYMORPHIC_MODEL(AcceptJoinAllianceRequest, ClientToServerMessage)
};

class RejectJoinAllianceRequest : public ClientToServerMessage {
public:
    std::string PlayerId;

    POLYMORPHIC_MODEL(RejectJoinAllianceRequest, ClientToServerMessage)
};

class SendPrivateMessageRequest : public ClientToServerMessage {
public:
    std::string PlayerId;
    std::string TemplateMessageId;

    POLYMORPHIC_MODEL(SendPrivateMessageRequest, ClientToServerMessage)
};

class AllianceAckResponse : public ServerToClientMessage {
    POLYMORPHIC_MODEL(AllianceAckResponse, ServerToClientMessage)
};

class AlliancePlayerOnlineNotification : public ServerToClientMessage {
public:
    std::string PlayerId;
    bool Online = false;

    POLYMORPHIC_MODEL(AlliancePlayerOnlineNotification, ServerToClientMessage)
};

class AllianceDisconnectedNotification : public ServerToClientMessage {
    POLYMORPHIC_MODEL(AllianceDisconnectedNotification, ServerToClientMessage)
};

void AddAllianceMessages();

}  // namespace morvik
