/*
 * Declares what a player can ask to have changed in his profile, and the events that tell of
 * changes to his avatar and its parts. The operations carry plain input; ProfileState checks and
 * cleans it when the handlers registered by AddProfileOperations run. The events for added parts
 * share one template, while each keeps an event type of its own.
 */
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "rules/social/chat_room.h"
#include "rules/state/game_progress_event.h"
#include "rules/state/operation.h"
#include "rules/state/operation_type.h"

namespace morvik {

class OperationRules;

class UpdateProfileNameOperation : public OperationOf<OperationType::UpdateProfileName> {
public:
    // Not stored as it stands: ProfileState cleans it up first.
    std::string Name;
    std::string LanguageCode;  // of the device, for the server

    POLYMORPHIC_MODEL(UpdateProfileNameOperation, Operation)
};

// Describes the whole look and not a difference. All four values are overwritten, so a part that
// stays the same must be sent with the id that is worn now.
class UpdateProfileAvatarOperation : public OperationOf<OperationType::UpdateProfileAvatar> {
public:
    std::string AvatarId;
    std::string AvatarBackgroundId;
    std::string AvatarPinId;
    bool AvatarValorFrameShown = false;

    POLYMORPHIC_MODEL(UpdateProfileAvatarOperation, Operation)
};

class BlockPlayerOperation : public OperationOf<OperationType::BlockPlayer> {
public:
    std::string PlayerId;
    // Kept in the blocked list beside the id.
    std::string PlayerName;

    // For the server: the message that gave offence, and the global room or the alliance in which it stood.
    int64_t MessageTime = 0;
    std::optional<ChatRoomDefinition> ChatRoom;
    int32_t AllianceId = 0;

    POLYMORPHIC_MODEL(BlockPlayerOperation, Operation)
};

class UnblockPlayerOperation : public OperationOf<OperationType::UnblockPlayer> {
public:
    std::string PlayerId;

    POLYMORPHIC_MODEL(UnblockPlayerOperation, Operation)
};

// Carries no ids; the new look is read from the profile state.
class ProfileAvatarChangedEvent : public GameProgressEventOf<GameProgressEventType::ProfileAvatarChanged> {};

template <GameProgressEventType TheType>
class AvatarPartAddedEvent : public GameProgressEventOf<TheType> {
public:
    explicit AvatarPartAddedEvent(std::string id) : Id(std::move(id)) {}
    std::string Id;
    // For a part with the id "x7" this gives the name of the event type, a space and "x7".
    std::string ToString() const override { return NameOf(TheType) + " " + Id; }
};

class AvatarAddedEvent : public AvatarPartAddedEvent<GameProgressEventType::AvatarAdded> {
    using AvatarPartAddedEvent::AvatarPartAddedEvent;
};
class AvatarBackgroundAddedEvent : public AvatarPartAddedEvent<GameProgressEventType::AvatarBackgroundAdded> {
    using AvatarPartAddedEvent::AvatarPartAddedEvent;
};
class AvatarPinAddedEvent : public AvatarPartAddedEvent<GameProgressEventType::AvatarPinAdded> {
    using AvatarPartAddedEvent::AvatarPartAddedEvent;
};

void AddProfileOperations(OperationRules& rules);

}  // namespace morvik
