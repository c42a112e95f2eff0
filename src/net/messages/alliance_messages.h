/*
 * Declares the messages by which players find, found, join, run and leave alliances, and those by
 * which the server answers or reports changes unasked. Most are plain data with defaults. Three
 * classes extend another message instead of a base: the recommendations for an advert and the two
 * for founding an alliance. A test for their parent's type therefore matches them as well.
 * Requests that derive from RepeatableRequest still name ClientToServerMessage as their parent for
 * the model code.
 */
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "net/messages/leaderboard_response.h"
#include "net/messages/message.h"
#include "rules/social/alliance/alliance_data.h"
#include "rules/social/alliance/alliance_event.h"
#include "rules/social/alliance/alliance_member.h"
#include "rules/state/language_type.h"

// Finding, founding, joining, running and leaving alliances.

namespace morvik {

class GetRecommendedAlliancesRequest : public RepeatableRequest {
public:
    LanguageType Language = LanguageType::English;

    POLYMORPHIC_MODEL(GetRecommendedAlliancesRequest, ClientToServerMessage)
};

// Differs from its parent only in its type, by which the receiver tells them apart. Test for this
// type before the parent's, which it matches too.
class GetRecommendedAlliancesForAdvertRequest : public GetRecommendedAlliancesRequest {
    POLYMORPHIC_MODEL(GetRecommendedAlliancesForAdvertRequest, GetRecommendedAlliancesRequest)
};

class SearchAlliancesRequest : public RepeatableRequest {
public:
    std::string SearchString;

    POLYMORPHIC_MODEL(SearchAlliancesRequest, ClientToServerMessage)
};

class GetAllianceMembersRequest : public RepeatableRequest {
public:
    // Alliances have numbers as ids while players and titans have texts, so the two kinds cannot
    // be mixed up unnoticed.
    int32_t AllianceId = 0;

    POLYMORPHIC_MODEL(GetAllianceMembersRequest, ClientToServerMessage)
};

class GetTitanTopDamageListRequest : public RepeatableRequest {
public:
    std::string TitanId;

    POLYMORPHIC_MODEL(GetTitanTopDamageListRequest, ClientToServerMessage)
};

class JoinAllianceRequest : public RepeatableRequest {
public:
    int32_t AllianceId = 0;

    POLYMORPHIC_MODEL(JoinAllianceRequest, ClientToServerMessage)
};

// Names no alliance, so the receiver has to know the sender's own.
class LeaveAllianceRequest : public RepeatableRequest {
    POLYMORPHIC_MODEL(LeaveAllianceRequest, ClientToServerMessage)
};

// Asks to be let in, with a text for those who decide, and is answered through the accepting or
// rejecting request below. Unlike JoinAllianceRequest it is not a RepeatableRequest.
class RequestJoinAllianceRequest : public ClientToServerMessage {
public:
    int32_t AllianceId = 0;
    std::string Message;

    POLYMORPHIC_MODEL(RequestJoinAllianceRequest, ClientToServerMessage)
};

class AcceptJoinAllianceRequest : public ClientToServerMessage {
public:
    // A plain pointer to characters: compare it with a std::string or std::string_view, because ==
    // between two such pointers compares addresses and not texts.
    static constexpr const char* AlreadyInAllianceError = "already_in_alliance_other";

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
    // The message is chosen by the id of a template; the request has no field for free text.
    std::string TemplateMessageId;

    POLYMORPHIC_MODEL(SendPrivateMessageRequest, ClientToServerMessage)
};

// Says no more than that something was acknowledged, and has no field that tells which request it
// was.
class AllianceAckResponse : public ServerToClientMessage {
    POLYMORPHIC_MODEL(AllianceAckResponse, ServerToClientMessage)
};

class AlliancePlayerOnlineNotification : public ServerToClientMessage {
public:
    std::string PlayerId;
    // One type reports both coming and going: false means that the player has left.
    bool Online = false;

    POLYMORPHIC_MODEL(AlliancePlayerOnlineNotification, ServerToClientMessage)
};

class AllianceDisconnectedNotification : public ServerToClientMessage {
    POLYMORPHIC_MODEL(AllianceDisconnectedNotification, ServerToClientMessage)
};

class UpdateAllianceRequest : public RepeatableRequest {
public:
    // Gives an open, English-speaking alliance without wars and with empty texts, so the fields
    // must be filled before sending.
    UpdateAllianceRequest() = default;
    // Takes the settings from the alliance as it is at the time of the call; later changes to it
    // do not reach the request.
    UpdateAllianceRequest(const AllianceData& alliance, std::string languageCode);

    std::string Name;
    std::string Description;
    std::string SymbolId;
    std::string FlagId;
    int32_t ColorPrimaryIndex = 0;
    int32_t ColorSecondaryIndex = 0;
    int32_t RequiredTrophiesToJoin = 0;
    AllianceType Type = AllianceType::Open;
    LanguageType Language = LanguageType::English;
    bool WarsEnabled = false;
    std::string LanguageCode;  // of the sender's device
    std::optional<std::string> FeaturedMessage;

    POLYMORPHIC_MODEL(UpdateAllianceRequest, ClientToServerMessage)
};

// Inherits the fields and the constructor, so an alliance is founded from an AllianceData just as
// it is changed. Code that handles UpdateAllianceRequest by a cast would take this one as well.
class CreateAllianceRequest : public UpdateAllianceRequest {
public:
    using UpdateAllianceRequest::UpdateAllianceRequest;

    POLYMORPHIC_MODEL(CreateAllianceRequest, UpdateAllianceRequest)
};

class DemoteAllianceMemberRequest : public ClientToServerMessage {
public:
    std::string MemberId;
    AllianceRank CurrentRank = AllianceRank::Member;  // as the sender has seen it

    POLYMORPHIC_MODEL(DemoteAllianceMemberRequest, ClientToServerMessage)
};

class PromoteAllianceMemberRequest : public ClientToServerMessage {
public:
    std::string MemberId;
    // What the sender has seen, as for the demotion. Two promotions sent from the same view both
    // carry the same rank, for example Member, even if the first has been carried out by then.
    AllianceRank CurrentRank = AllianceRank::Member;

    POLYMORPHIC_MODEL(PromoteAllianceMemberRequest, ClientToServerMessage)
};

// ILeaderboardResponse is a second base in C++ only; the macro names just ServerToClientMessage as
// the parent.
class GetAlliancesResponse : public ServerToClientMessage, public ILeaderboardResponse {
public:
    std::vector<AllianceData> Alliances;
    // A plain number, so a ranking that was not sent cannot be told from 0.
    int32_t MyAllianceRanking = 0;

    POLYMORPHIC_MODEL(GetAlliancesResponse, ServerToClientMessage)
};

class GetAllianceMembersResponse : public ServerToClientMessage {
public:
    // The type is written with its namespace because the field has the same name. Inside this
    // class the bare name means the field, so a further use of the type needs the namespace too.
    morvik::AllianceData AllianceData;
    std::vector<AllianceMember> Members;
    int32_t WarChestPoints = 0;

    POLYMORPHIC_MODEL(GetAllianceMembersResponse, ServerToClientMessage)
};

class GetTitanTopDamageListResponse : public ServerToClientMessage {
public:
    std::string TitanId;
    std::vector<DamageByPlayerData> TopPlayers;

    POLYMORPHIC_MODEL(GetTitanTopDamageListResponse, ServerToClientMessage)
};

class UpdateAllianceResponse : public ServerToClientMessage {
public:
    AllianceData Alliance;

    POLYMORPHIC_MODEL(UpdateAllianceResponse, ServerToClientMessage)
};

// Matches a cast to UpdateAllianceResponse, so a reader that only wants the alliance can treat
// both alike.
class CreateAllianceResponse : public UpdateAllianceResponse {
    POLYMORPHIC_MODEL(CreateAllianceResponse, UpdateAllianceResponse)
};

class UpdateAllianceDataNotification : public ServerToClientMessage {
public:
    std::optional<AllianceData> Alliance;  // none: the player is in no alliance

    POLYMORPHIC_MODEL(UpdateAllianceDataNotification, ServerToClientMessage)
};

class UpdateAllianceEventsNotification : public ServerToClientMessage {
public:
    std::vector<AllianceEvent> Events;

    POLYMORPHIC_MODEL(UpdateAllianceEventsNotification, ServerToClientMessage)
};

void AddAllianceMessages();

}  // namespace morvik
