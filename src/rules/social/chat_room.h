/*
 * Names the kinds of chat room and of report, and addresses a room by language and kind.
 */
#pragma once

#include "core/json/model.h"
#include "rules/state/language_type.h"

namespace morvik {

MORVIK_ENUM(ChatRoomType, None, General, Recruitment, OffTopic, PeerSupport, Experienced, Fire, Ice, Nature, Holy, Dark)
MORVIK_ENUM(ReportCategory, Spam, Inappropriate, Harassment, SeriousViolation)

// The address of a global chat room.
class ChatRoomDefinition {
public:
    // A default address means the English general room.
    LanguageType Language = LanguageType::English;
    ChatRoomType RoomType = ChatRoomType::General;

    MODEL(ChatRoomDefinition)
};

}  // namespace morvik
