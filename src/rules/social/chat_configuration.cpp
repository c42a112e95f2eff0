/*
 * Lists the members that the chat settings carry in JSON, from the whole configuration down to a
 * single room type.
 */
#include "rules/social/chat_configuration.h"

namespace morvik {

MODEL_MEMBERS(ChatRoomTypeEntry) = {MEMBER(RoomType)};
MODEL_MEMBERS(ChatRoomConfiguration) = {MEMBER(Language), MEMBER(Name), MEMBER(RoomTypes)};
MODEL_MEMBERS(ChatConfiguration) = {
    MEMBER(ChatMessageLength), MEMBER(ExperiencedRoomLevelRequirement),
    MEMBER(GlobalEnabled),     MEMBER(GlobalLevelRequirement),
    MEMBER(ChatRooms),
};

}  // namespace morvik
