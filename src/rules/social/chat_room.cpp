/*
 * Lists for JSON both parts of a chat room's address.
 */
#include "rules/social/chat_room.h"

namespace morvik {

MODEL_MEMBERS(ChatRoomDefinition) = {MEMBER(Language), MEMBER(RoomType)};

}  // namespace morvik
