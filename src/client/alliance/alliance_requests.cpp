/*
 * Sends the player's alliance requests to the server and brings the local alliance state into line
 * with the answers. Requests go out through Ask with a handler for the answer, except leaving,
 * which is sent without one. Answers that carry a whole alliance pass through
 * HandleUpdateAllianceResponse, which hands a copy to ChangeCurrentAlliance. Promotions and
 * demotions are only acknowledged, so PromoteLocally and DemoteLocally repeat the change on the
 * cached members and on CurrentAlliance, then fire the events. Rank and membership are asserted
 * before the requests that depend on them.
 */
#include <tuple>

#include "client/alliance/alliance_handlers.h"
#include "client/content/localisation/language.h"
#include "client/services/analytics/analytics_manager.h"
#include "client/services/user_settings.h"
#include "net/messages/alliance_messages.h"
#include "rules/common/glh.h"
#include "rules/social/profile/player_info.h"

namespace morvik {

namespace {

std::string DeviceLanguageCode() { return Language::GetISOCode(Language::GetSystemLanguage()); }

// The fields that decide whether an edit is worth sending; UpdateAllianceSettings compares two of
// these tuples. A field left out here would not be sent if it were the only one changed. A missing
// FeaturedMessage counts as an empty one, so going from none to "" is no change.
auto SettingsOf(const AllianceData& a) {
    return std::tuple(a.Name, a.Description, a.SymbolId, a.FlagId, a.ColorPrimaryIndex, a.ColorSecondaryIndex,
                      a.TrophyRequirement, a.Type, a.Language, a.WarsEnabled, a.FeaturedMessage.value_or(""));
}

// Calls onSuccess without testing it first, so the fetch and search methods need a callable one,
// whereas Acknowledging accepts an empty one.
auto HandingOnTheList(AllianceManager::OnAlliances onSuccess) {
    return [onSuccess = std::move(onSuccess)](const GetAlliancesResponse& response) { onSuccess(response.Alliances); };
}

auto Acknowledging(AllianceManager::Action onSuccess) {
    return [onSuccess = std::move(onSuccess)](const AllianceAckResponse&) {
        if (onSuccess) onSuccess();
    };
}

// The player must have a membership, as the rank is read straight out of it.
AllianceRank RankOf(const PlayerInfo& player) {
    GLH::Assert(player.AllianceMembership.has_value());
    return player.AllianceMembership->Rank;
}

}  // namespace

// ---- looking around ----

void AllianceManager::FetchRecommendedAlliances(OnAlliances onSuccess) {
    GetRecommendedAlliancesRequest request;
    request.Language = UserSettings::Settings().ChatLanguage;
    Ask<GetAlliancesResponse>(request, HandingOnTheList(std::move(onSuccess)));
}

void AllianceManager::FetchRecommendedAlliancesForAdvert(OnAlliances onSuccess, OnError onError) {
    GetRecommendedAlliancesForAdvertRequest request;
    request.Language = UserSettings::Settings().ChatLanguage;
    Ask<GetAlliancesResponse>(request, HandingOnTheList(std::move(onSuccess)), std::move(onError));
}

void AllianceManager::SearchAlliances(Id searchString, OnAlliances onSuccess) {
    SearchAlliancesRequest request;
    request.SearchString = searchString;
    Ask<GetAlliancesResponse>(request, HandingOnTheList(std::move(onSuccess)));
}

void AllianceManager::GetAllianceDataAndMembers(int32_t allianceId,
                                                std::function<void(const AllianceData&, const Members&)> onSuccess,
                                                OnError onError) {
    GetAllianceMembersRequest request;
    request.AllianceId = allianceId;
    // An answer about another alliance than the one asked for is dropped, and neither callback
    // hears of it.
    const auto answer = [allianceId, onSuccess = std::move(onSuccess)](const GetAllianceMembersResponse& response) {
        if (onSuccess && response.AllianceData.Id == allianceId) onSuccess(response.AllianceData, response.Members);
    };
    Ask<GetAllianceMembersResponse>(request, answer, std::move(onError));
}

// ---- coming and going ----

void AllianceManager::HandleUpdateAllianceResponse(const UpdateAllianceResponse& response,
                                                   const OnAlliance& onSuccess) {
    // Must be tested before ChangeCurrentAlliance: only an answer that arrives while there is no
    // alliance counts as joining. Settings updates and accepted applicants come through here too,
    // with an alliance already present.
    if (!CurrentAlliance) AnalyticsManager::TrackJoinAlliance();
    // The local pointer keeps the copy alive through onSuccess, even if a listener replaces
    // CurrentAlliance in the meantime.
    const std::shared_ptr<AllianceData> alliance = response.Alliance.Copy();
    ChangeCurrentAlliance(alliance);
    if (onSuccess) onSuccess(*alliance);
}

// The answer may have been lost with its line. Asked again, each server refuses in words of its own who is in already.
AllianceManager::OnError AllianceManager::UnlessIn(std::function<bool(const AllianceData& own)> isIt,
                                                   OnAlliance onSuccess, OnError onFailure) {
    // Builds an error handler that looks at the state instead of the error text: if the own
    // alliance already satisfies isIt, the refusal is reported as success. The handle covers an
    // error that arrives after the manager is gone; own is then null and onFailure gets the error.
    return [self = engine::Handle(*this), isIt = std::move(isIt), onSuccess = std::move(onSuccess),
            onFailure = std::move(onFailure)](Id error) {
        const auto own = self ? self->CurrentAlliance : nullptr;
        const bool isIn = own && isIt(*own);
        // When the player is in but onSuccess is empty, nothing is called: the error is not passed
        // on, since the wish has been fulfilled.
        if (isIn && onSuccess) return onSuccess(*own);
        if (!isIn && onFailure) onFailure(error);
    };
}

// Founds an alliance from the draft, but with wars off and no featured message whatever the draft
// says. The draft itself stays unchanged, because only the request is altered.
void AllianceManager::CreateAlliance(const AllianceData& draft, OnAlliance onSuccess, OnError onFailure) {
    CreateAllianceRequest request(draft, DeviceLanguageCode());
    request.WarsEnabled = false;
    request.FeaturedMessage.reset();
    // The client has no id for the new alliance to compare with, so being Leader of the current
    // one is taken as proof that the founding went through.
    const auto isFounded = [](const AllianceData& own) { return own.Rank == AllianceRank::Leader; };
    // onSuccess is copied rather than moved, because both the answer handler and the UnlessIn
    // handler may need it.
    Ask<CreateAllianceResponse>(
        request, [this, onSuccess](const auto& response) { HandleUpdateAllianceResponse(response, onSuccess); },
        UnlessIn(isFounded, onSuccess, std::move(onFailure)));
}

void AllianceManager::JoinAlliance(const AllianceData& alliance, OnAlliance onSuccess, OnError onFailure) {
    JoinAllianceRequest request;
    request.AllianceId = alliance.Id;
    // Here the id is known beforehand, so a refusal counts as success only if the player is in
    // this very alliance and not in some other.
    const auto isJoined = [id = alliance.Id](const AllianceData& own) { return own.Id == id; };
    Ask<UpdateAllianceResponse>(
        request, [this, onSuccess](const auto& response) { HandleUpdateAllianceResponse(response, onSuccess); },
        UnlessIn(isJoined, onSuccess, std::move(onFailure)));
}

void AllianceManager::RequestJoinAlliance(int32_t allianceId, Id message, Action onSuccess, OnError onFailure) {
    RequestJoinAllianceRequest request;
    request.AllianceId = allianceId;
    request.Message = message;
    Ask<AllianceAckResponse>(request, Acknowledging(std::move(onSuccess)), std::move(onFailure));
}

void AllianceManager::AcceptJoinAlliance(Id playerId, Action onSuccess, OnError onFailure) {
    AcceptJoinAllianceRequest request;
    request.PlayerId = playerId;
    // The answer carries the whole alliance, so it replaces the current one before onSuccess runs.
    // The alliance callback is left empty because the caller's Action takes no argument.
    const auto accepted = [this, onSuccess](const UpdateAllianceResponse& response) {
        HandleUpdateAllianceResponse(response, {});
        if (onSuccess) onSuccess();
    };
    Ask<UpdateAllianceResponse>(request, accepted, std::move(onFailure));
}

void AllianceManager::RejectJoinAllianceRequest(Id playerId, Action onSuccess, OnError onFailure) {
    // The namespace is needed: inside this method the bare name finds the method itself, not the
    // message type.
    morvik::RejectJoinAllianceRequest request;
    request.PlayerId = playerId;
    Ask<AllianceAckResponse>(request, Acknowledging(std::move(onSuccess)), std::move(onFailure));
}

void AllianceManager::LeaveAlliance() {
    GLH::Assert(AllianceJoined());
    // Nothing is changed locally at this point; CurrentAlliance stays as it is when this method
    // returns.
    _serverConnector->SendMainServiceMessage(LeaveAllianceRequest(), false);
}

// ---- running the alliance ----

void AllianceManager::UpdateAllianceSettings(const AllianceData& updatedAlliance, OnAlliance onSuccess,
                                             OnError onFailure) {
    GLH::Assert(AllianceJoined());
    GLH::Assert(AllianceRankHelper::CanEditSettings(CurrentAlliance->Rank));
    // An edit that changes nothing is answered at once with the current alliance, without asking
    // the server.
    if (SettingsOf(updatedAlliance) == SettingsOf(*CurrentAlliance)) return onSuccess(*CurrentAlliance);
    const UpdateAllianceRequest request(updatedAlliance, DeviceLanguageCode());
    Ask<UpdateAllianceResponse>(
        request, [this, onSuccess](const auto& response) { HandleUpdateAllianceResponse(response, onSuccess); },
        std::move(onFailure));
}

void AllianceManager::SendPrivateMessage(Id playerId, Id message, Action onSuccess, OnError onFailure) {
    SendPrivateMessageRequest request;
    request.PlayerId = playerId;
    request.TemplateMessageId = message;
    Ask<AllianceAckResponse>(request, Acknowledging(std::move(onSuccess)), std::move(onFailure));
}

void AllianceManager::PromoteMember(const PlayerInfo& player, Action onSuccess, OnError onFailure) {
    GLH::Assert(AllianceJoined());
    PromoteAllianceMemberRequest request;
    request.MemberId = player.Id;
    // The rank the caller saw is sent along and is also the one PromoteLocally gets later, so the
    // two agree even if the cached rank changes before the answer.
    request.CurrentRank = RankOf(player);
    GLH::Assert(AllianceRankHelper::CanPromotePlayer(CurrentAlliance->Rank, request.CurrentRank));
    const auto promoted = [this, request, onSuccess](const AllianceAckResponse&) {
        PromoteLocally(request.MemberId, request.CurrentRank);
        if (onSuccess) onSuccess();
    };
    Ask<AllianceAckResponse>(request, promoted, std::move(onFailure));
}

// Repeats an acknowledged promotion on the cached members. Promoting a co-leader hands over the
// leadership, so the own player steps down in the same go.
void AllianceManager::PromoteLocally(Id playerId, AllianceRank oldRank) {
    if (oldRank == AllianceRank::Coleader) {
        AllianceMember* own = _playerIdToAllianceMember.TryGetValue(OwnId());
        if (!own) return;
        // The own rank is kept in two places, the member entry and CurrentAlliance, and both must
        // change together because the rank checks read the latter.
        CurrentAlliance->Rank = own->Rank = AllianceRankHelper::Demote(own->Rank);
    }
    AllianceMember* member = _playerIdToAllianceMember.TryGetValue(playerId);
    // A player who is not cached, or who is Leader already, is left alone and no member update is
    // fired.
    if (!member || member->Rank == AllianceRank::Leader) return;
    member->Rank = AllianceRankHelper::Promote(member->Rank);
    OnAllianceMembersUpdated.Fire(CachedMembers());
}

void AllianceManager::DemoteMember(const PlayerInfo& player, Action onSuccess, OnError onFailure) {
    GLH::Assert(AllianceJoined());
    DemoteAllianceMemberRequest request;
    request.MemberId = player.Id;
    request.CurrentRank = RankOf(player);
    // Demoting somebody who is already a plain Member means removing them; the request is the same
    // and DemoteLocally tells the cases apart by the old rank.
    GLH::Assert(AllianceRankHelper::CanDemotePlayer(CurrentAlliance->Rank, request.CurrentRank));
    const auto demoted = [this, request, onSuccess](const AllianceAckResponse&) {
        DemoteLocally(request.MemberId, request.CurrentRank);
        if (onSuccess) onSuccess();
    };
    Ask<AllianceAckResponse>(request, demoted, std::move(onFailure));
}

// Repeats an acknowledged demotion on the cached members. With an old rank above Member the entry
// goes down one step and stays; with Member it is removed and the alliance shrinks, say from 30
// members to 29.
void AllianceManager::DemoteLocally(Id playerId, AllianceRank oldRank) {
    AllianceMember* member = _playerIdToAllianceMember.TryGetValue(playerId);
    // Also keeps MembersCount from being lowered for a player who has already left the cache.
    if (!member) return;
    if (oldRank != AllianceRank::Member) {
        member->Rank = AllianceRankHelper::Demote(member->Rank);
        return OnAllianceMembersUpdated.Fire(CachedMembers());
    }
    _playerIdToAllianceMember.Remove(playerId);
    OnAllianceMembersUpdated.Fire(CachedMembers());
    // Lowered before OnCurrentAllianceChange, so that its listeners read the new count.
    CurrentAlliance->MembersCount--;
    OnCurrentAllianceChange.Fire(false);
}

}  // namespace morvik
