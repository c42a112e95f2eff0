#pragma once

#include <memory>
#include <string>

#include "client/services/feature_status.h"
#include "rules/common/text_key.h"

namespace morvik {

class AllianceEvent;
class PlayerData;

MORVIK_ENUM(ChatMessageType, System, User, PendingJoinRequest, AcceptedJoinRequest, RejectedJoinRequest, Invalid,
            Guidelines, FeaturedMessageUpdated, FeaturedMessageRemoved)

// A line of the chat, shared by the lists that hold it: a join request changes its type in place. The names are as they
// came, and need DisableMarkup() to be shown; the text has had it.
struct ChatMessage {
    morvik::ChatChannel ChatChannel = morvik::ChatChannel::Global;
    ChatMessageType MessageType = ChatMessageType::System;
    int64_t ServerTime = 0;
    std::string PlayerId;  // empty for notices
    std::string PlayerName;
    std::string AllianceName;  // of global lines
    std::string NameOfPlayerWhoReplied;
    std::string AvatarId, AvatarBackgroundId, AvatarPinId;
    bool SeasonBundleFrameActive = false;
    int32_t Trophies = 0;
    TextKey Text;
    bool Developer = false;
    int32_t XpLevel = 0;

    bool IsUserMessage() const { return MessageType == ChatMessageType::User; }
    bool ShownAsSystemMessage() const {
        return MessageType == ChatMessageType::System || MessageType == ChatMessageType::FeaturedMessageUpdated ||
               MessageType == ChatMessageType::FeaturedMessageRemoved;
    }
    void SetSender(const PlayerData& player);

    // What a player has typed: no longer than the limit, in one paragraph, and without markup.
    static TextKey TypedText(std::string_view text, int32_t lengthLimit);
    static std::shared_ptr<ChatMessage> MakeSystemLine(int64_t serverTime, TextKey text);
    // None for an event that has no line of its own, no text, or not what its text needs.
    static std::shared_ptr<ChatMessage> FromAllianceEvent(const AllianceEvent& event);
};

}  // namespace morvik
