#pragma once

#include <optional>
#include <string>

#include "net/messages/chat_messages.h"
#include "rules/social/chat_room.h"

namespace morvik {

class AllianceRecord;
class ServerPlayer;
class World;

// The global rooms and those of the alliances, with their last lines. Cheap to make; make one for the message, tick or
// command at hand, so that changes are stored.
class ChatRooms {
public:
    static constexpr size_t HistoryLength = 50;

    explicit ChatRooms(World& world) : _world(world) {}

    static std::string IdOf(const ChatRoomDefinition& room);
    static std::string IdOf(const AllianceRecord& alliance);

    // The player has logged in to the chat. A room that is not for him is replaced by a general one.
    void Enter(ServerPlayer& player, const ChatRoomDefinition& wish);
    // A line of a player who has entered. Answers why it is refused, or nothing.
    std::optional<std::string> Hear(ServerPlayer& player, const chat::ClientChatRequest& request);

    bool MayUseGlobalChat(ServerPlayer& player) const;
    bool IsEmpty(const std::string& roomId) const;
    // These ask nobody's right.
    void Say(ServerPlayer& speaker, const ChatRoomDefinition& room, const std::string& text, int64_t secondsAgo = 0);
    void Say(ServerPlayer& speaker, const AllianceRecord& alliance, const std::string& text);
    void Mute(ServerPlayer& player, const chat::MuteStatusChangedNotification& mute);
    void SendHistory(const ServerPlayer& player, const std::string& roomId) const;
    void Forget(const std::string& roomId);

private:
    ChatRoomDefinition RoomFor(ServerPlayer& player, const ChatRoomDefinition& wish) const;
    chat::ServerChatRequest LineOf(ServerPlayer& speaker, const std::string& text) const;
    void Keep(const std::string& roomId, const chat::ServerChatRequest& line);

    World& _world;
};

// A real player has spoken: a made-up one may answer in a moment. (small_talk.cpp)
void NoteRealSpeaker(World& world, bool inAlliance);
// "chat lively" and "chat quiet": whether made-up players talk. They do not at first, so that tests hear only
// themselves.
void SetSmallTalk(World& world, bool lively);
void MakeSmallTalk(World& world);

}  // namespace morvik
