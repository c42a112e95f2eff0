/*
 * Runs the chat's rooms: who may enter which, who may speak, and who hears it. Enter picks a room
 * and sends the mute and the histories; Hear checks a line and hands it to one of the two Say
 * methods, which build it with LineOf, store it with Keep and send it out. Histories are shared by
 * the world under a room's id, mutes are notes on each player, and player.ChatRoom tells who is in
 * the chat. ChatRooms itself holds nothing but the world.
 */
#include "server/chat/chat_rooms.h"

#include <algorithm>

#include "core/collections/indexed_dictionary.h"
#include "core/support/text.h"
#include "core/support/white_space.h"
#include "net/messages/chat_messages.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/level/progression_state.h"
#include "rules/social/chat_configuration.h"
#include "rules/social/chat_room.h"
#include "rules/state/game_progress.h"
#include "rules/state/language_type.h"
#include "rules/state/player_data.h"
#include "server/alliance/alliances.h"
#include "server/player_store.h"
#include "server/public_data.h"
#include "server/telemetry/client_reports.h"
#include "server/world.h"

namespace morvik {

class ChatHistories {
public:
    // A room without a line has no entry, and IsEmpty relies on that.
    IndexedDictionary<std::string, std::vector<chat::ServerChatRequest>> Rooms;  // the oldest line first

    MODEL(ChatHistories)
};
MODEL_MEMBERS(ChatHistories) = {MEMBER(Rooms)};

// A player's mute, kept as a note on him, so that Hear can check it and Enter can tell him of it
// again.
class ChatMuteNote {
public:
    chat::MuteStatusChangedNotification Mute;

    MODEL(ChatMuteNote)
};
MODEL_MEMBERS(ChatMuteNote) = {MEMBER(Mute)};

// The id is made of language and type alone, so equal definitions share one history and the same
// listeners.
std::string ChatRooms::IdOf(const ChatRoomDefinition& room) {
    return NameOf(room.Language) + "_" + NameOf(room.RoomType);
}
std::string ChatRooms::IdOf(const AllianceRecord& alliance) { return "alliance_" + std::to_string(alliance.Id); }

// Asked again for each line and each listener, so a changed configuration, regime or level also
// counts for those who are already in a room.
bool ChatRooms::MayUseGlobalChat(ServerPlayer& player) const {
    const ChatConfiguration& config = *_world.Rules()->Chat;
    return config.GlobalEnabled && !RegimesOf(_world).GlobalChatDisabled &&
           _world.StateOf(player).Progression->XpLevel >= config.GlobalLevelRequirement;
}

// ---- coming in ----

ChatRoomDefinition ChatRooms::RoomFor(ServerPlayer& player, const ChatRoomDefinition& wish) const {
    const ChatConfiguration& config = *_world.Rules()->Chat;
    const auto rooms = std::ranges::find(config.ChatRooms, wish.Language, &ChatRoomConfiguration::Language);
    // A language without rooms leads to the first one configured, or to English if there are none
    // at all.
    if (rooms == config.ChatRooms.end())
        return {config.ChatRooms.empty() ? LanguageType::English : config.ChatRooms.front().Language,
                ChatRoomType::General};
    // If the requirement were 20, a player of level 15 who wishes for the experienced room would
    // get the general one of the same language.
    const bool tooGreen = wish.RoomType == ChatRoomType::Experienced &&
                          _world.StateOf(player).Progression->XpLevel < config.ExperiencedRoomLevelRequirement;
    const bool offered = std::ranges::count(rooms->RoomTypes, wish.RoomType, &ChatRoomTypeEntry::RoomType) > 0;
    return {wish.Language, offered && !tooGreen ? wish.RoomType : ChatRoomType::General};
}

void ChatRooms::Enter(ServerPlayer& player, const ChatRoomDefinition& wish) {
    // The room is set even for a player who may not use the global chat. He then gets no global
    // history, but still that of his alliance, and Say passes him over until he may.
    player.ChatRoom = RoomFor(player, wish);
    _world.NotifyChat(player, _world.NoteOf<ChatMuteNote>(player).Mute);
    if (MayUseGlobalChat(player)) SendHistory(player, IdOf(*player.ChatRoom));
    if (const AllianceRecord* alliance = Alliances(_world).Of(player)) SendHistory(player, IdOf(*alliance));
}

void ChatRooms::SendHistory(const ServerPlayer& player, const std::string& roomId) const {
    const auto* lines = _world.Shared<ChatHistories>().Rooms.TryGetValue(roomId);
    if (!lines) return;
    for (const chat::ServerChatRequest& line : *lines) _world.NotifyChat(player, line);
}

// ---- talking ----

std::optional<std::string> ChatRooms::Hear(ServerPlayer& player, const chat::ClientChatRequest& request) {
    const AllianceRecord* alliance = Alliances(_world).Of(player);
    // Past this check an alliance line has an alliance, which Say follows below.
    if (request.IsAlliance && !alliance) return "not_in_alliance";
    if (!request.IsAlliance && !MayUseGlobalChat(player)) return "chat_locked";
    // Counts UTF-16 units, not bytes: an accented letter counts as one, most emoji as two. A text
    // of just the permitted length passes.
    if (std::ssize(ToUtf16(request.Text)) > _world.Rules()->Chat->ChatMessageLength) return "too_long";
    const auto note = _world.NoteOf<ChatMuteNote>(player);
    // A mute until 1600 is over at 1600 itself. One that is GlobalOnly still lets the player talk
    // to his alliance.
    if (note.Mute.MutedUntil > _world.Now() && !(request.IsAlliance && note.Mute.GlobalOnly)) return "muted";
    if (WithoutOuterWhiteSpace(request.Text).empty()) return "empty";
    if (request.IsAlliance) {
        Say(player, *alliance, request.Text);
    } else {
        Say(player, *player.ChatRoom, request.Text);
    }
    // Comes after all refusals, so that a refused line brings no answer from a made-up player.
    NoteRealSpeaker(_world, request.IsAlliance);
    return std::nullopt;
}

// Copies the speaker's name, avatar and trophies as they are now; a stored line keeps them when he
// changes later.
chat::ServerChatRequest ChatRooms::LineOf(ServerPlayer& speaker, const std::string& text) const {
    const PlayerData data = PlayerDataOf(_world, speaker);
    chat::ServerChatRequest line;
    line.Time = _world.Now();
    line.Name = data.Name;
    line.PlayerId = data.Id;
    line.AvatarId = data.AvatarId;
    line.AvatarBackgroundId = data.AvatarBackgroundId;
    line.AvatarPinId = data.AvatarPinId;
    line.SeasonBundleFrameActive = data.SeasonBundleFrameActive;
    line.Trophies = data.Trophies;
    line.XpLevel = data.XpLevel;
    line.Text = text;
    if (const auto membership = Alliances(_world).MembershipOf(speaker)) line.Alliance = membership->Alliance;
    return line;
}

void ChatRooms::Say(ServerPlayer& speaker, const ChatRoomDefinition& room, const std::string& text,
                    int64_t secondsAgo) {
    chat::ServerChatRequest line = LineOf(speaker, text);
    // Only the time is moved back; Keep appends in the order of the calls. Whoever says several
    // past lines must begin with the oldest.
    line.Time -= secondsAgo;
    Keep(IdOf(room), line);
    for (const auto& listener : _world.Players()) {
        // Listeners are compared by room id. The speaker hears his own line too if he is in the
        // room.
        if (listener->ChatRoom && IdOf(*listener->ChatRoom) == IdOf(room) && MayUseGlobalChat(*listener))
            _world.NotifyChat(*listener, line);
    }
}

void ChatRooms::Say(ServerPlayer& speaker, const AllianceRecord& alliance, const std::string& text) {
    chat::ServerChatRequest line = LineOf(speaker, text);
    line.AllianceId = alliance.Id;
    Keep(IdOf(alliance), line);
    // Goes to all whom PlayersOf gives, without asking for a ChatRoom as the global rooms do.
    for (const ServerPlayer* member : Alliances(_world).PlayersOf(alliance)) _world.NotifyChat(*member, line);
}

void ChatRooms::Keep(const std::string& roomId, const chat::ServerChatRequest& line) {
    auto& rooms = _world.Shared<ChatHistories>().Rooms;
    if (!rooms.ContainsKey(roomId)) rooms.Add(roomId, {});
    std::vector<chat::ServerChatRequest>& lines = rooms.Item(roomId);
    // At 50 lines the oldest makes way, so a room never holds more than HistoryLength.
    if (lines.size() >= HistoryLength) lines.erase(lines.begin());
    lines.push_back(line);
}

bool ChatRooms::IsEmpty(const std::string& roomId) const {
    return !_world.Shared<ChatHistories>().Rooms.ContainsKey(roomId);
}

// Afterwards IsEmpty is true for the room again.
void ChatRooms::Forget(const std::string& roomId) { _world.Shared<ChatHistories>().Rooms.Remove(roomId); }

void ChatRooms::Mute(ServerPlayer& player, const chat::MuteStatusChangedNotification& mute) {
    // The note makes the mute last; the message below only tells the player of it.
    _world.SetNote(player, ChatMuteNote{mute});
    _world.NotifyChat(player, mute);
}

}  // namespace morvik
