/*
 * Describes the messages that carry a player's progress, either whole or as operations on it, and
 * adds them to the family of their direction. It also gives some of them a longer text for the
 * log, built on Frame(). Those texts tell versions, times, operations and results, but leave out
 * the progress itself and the base hash.
 */
#include "net/messages/progress_messages.h"

namespace morvik {

namespace {

// Joins what ToString gives for each item: for A and B the text grows from "[" to "[A", "[A, B"
// and at last "[A, B]". An empty list gives "[]". No pointer in the list may be null.
template <class T>
std::string ListText(const std::vector<std::shared_ptr<T>>& list) {
    std::string text = "[";
    // A length of 1 means that only the bracket is there, so the first item gets no comma before
    // it.
    for (const auto& item : list) text += (text.size() > 1 ? ", " : "") + item->ToString();
    return text + "]";
}

}  // namespace

MODEL_MEMBERS(GetProgressRequest) = {};
MODEL_MEMBERS(UpdateProgressRequest) = {MEMBER(BaseVersion), MEMBER(BaseHash), MEMBER(Operations)};
MODEL_MEMBERS(ConflictDetailsRequest) = {MEMBER(Id), MEMBER(Progress)};
MODEL_MEMBERS(GetProgressResponse) = {MEMBER(Version), MEMBER(Progress), MEMBER(ServerTime)};
MODEL_MEMBERS(UpdateProgressOkResponse) = {MEMBER(Results)};
MODEL_MEMBERS(UpdateProgressConflictResponse) = {
    MEMBER(Reason),
    MEMBER(Version),
    MEMBER(Progress),
    MEMBER(ServerTime),
    MEMBER(ConflictId, Optional),
    MEMBER(ConflictVersion, Optional),
};
MODEL_MEMBERS(PendingOperationsNotification) = {MEMBER(Operations)};
MODEL_MEMBERS(ShowLightweightNotification) = {MEMBER(Key), MEMBER(Params, Optional)};

void AddProgressMessages() {
    ModelFamilyOf<ClientToServerMessage>()
        .Add<GetProgressRequest>()
        .Add<UpdateProgressRequest>()
        .Add<ConflictDetailsRequest>();
    ModelFamilyOf<ServerToClientMessage>()
        .Add<GetProgressResponse>()
        .Add<UpdateProgressOkResponse>()
        .Add<UpdateProgressConflictResponse>()
        .Add<PendingOperationsNotification>()
        .Add<ShowLightweightNotification>();
}

std::string UpdateProgressRequest::ToString() const {
    return Frame() + ", BaseVersion: " + std::to_string(BaseVersion) + ", Operations: " + ListText(Operations);
}
std::string GetProgressResponse::ToString() const {
    return Frame() + ", Version: " + std::to_string(Version) + ", ServerTime: " + std::to_string(ServerTime);
}
std::string UpdateProgressOkResponse::ToString() const { return Frame() + ", Results: " + ListText(Results); }
// ConflictId may be absent and then leaves its place blank; ConflictVersion is a plain number and
// is printed in either case.
std::string UpdateProgressConflictResponse::ToString() const {
    return Frame() + ", Reason: " + NameOf(Reason) + ", Version: " + std::to_string(Version) +
           ", ServerTime: " + std::to_string(ServerTime) + ", ConflictId: " + ConflictId.value_or("") +
           ", ConflictVersion: " + std::to_string(ConflictVersion);
}
std::string PendingOperationsNotification::ToString() const {
    return Frame() + ", Operations: " + ListText(Operations);
}

}  // namespace morvik
