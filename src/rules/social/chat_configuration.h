#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/social/chat_room.h"

namespace morvik {

class ChatRoomTypeEntry {
public:
    ChatRoomType RoomType = ChatRoomType::General;

    MODEL(ChatRoomTypeEntry)
};

// The rooms of one language.
class ChatRoomConfiguration {
public:
    LanguageType Language = LanguageType::English;
    std::string Name;  // in that language
    std::vector<ChatRoomTypeEntry> RoomTypes;

    MODEL(ChatRoomConfiguration)
};

class ChatConfiguration {
public:
    int32_t ChatMessageLength = 0;
    int32_t ExperiencedRoomLevelRequirement = 0;
    bool GlobalEnabled = false;
    int32_t GlobalLevelRequirement = 0;
    std::vector<ChatRoomConfiguration> ChatRooms;  // in the order in which they are offered

    MODEL(ChatConfiguration)
};

}  // namespace morvik
