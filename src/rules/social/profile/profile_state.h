#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/json/model.h"

namespace morvik {

class BlockPlayerOperation;
class GameProgress;
class ProfileConfiguration;
class SimpleCost;
class UnblockPlayerOperation;
class UpdateProfileAvatarOperation;
class UpdateProfileNameOperation;

class BlockedPlayer {
public:
    std::string Id;
    std::string Name;

    bool operator==(const BlockedPlayer&) const = default;

    MODEL(BlockedPlayer)
};

// How the player appears to others, and whom he does not want to hear in the chat.
class ProfileState {
public:
    static constexpr std::string_view DefaultAvatarId = "profile_icon_character_1";
    static constexpr std::string_view DefaultAvatarBackgroundId = "default";
    static constexpr std::string_view DefaultAvatarPinId = "default";

    std::string Name;
    std::string AvatarId;
    std::string AvatarBackgroundId;
    std::string AvatarPinId;
    bool AvatarValorFrameShown = false;  // as wished; GameProgress::ValorFrameEnabledAndShown tells whether it is drawn
    int32_t RenameCounter = 0;
    OrderedSet<std::string> OwnedAvatars;
    OrderedSet<std::string> OwnedAvatarBackgrounds;
    OrderedSet<std::string> OwnedAvatarPins;
    BoundedQueue<BlockedPlayer> BlockedPlayers;  // at its limit the oldest is unblocked

    void Init(GameProgress& progress, bool firstTime);

    const SimpleCost& RenameCost() const;
    bool CanRename() const;
    bool IsBlocked(std::string_view playerId) const { return !playerId.empty() && _blockedIds.Contains(playerId); }

    // The name as it would be stored: trimmed, without markup and emoji.
    static std::string CleanUpName(std::string_view name);

    // ---- for the rules ----

    void UpdateName(const UpdateProfileNameOperation& operation);
    void UpdateName(std::string name) { Name = std::move(name); }  // as it stands, and for free
    void UpdateAvatar(const UpdateProfileAvatarOperation& operation);
    void ResetAvatarValorFrame() { AvatarValorFrameShown = false; }
    void BlockPlayer(const BlockPlayerOperation& operation);
    void UnblockPlayer(const UnblockPlayerOperation& operation);

    void AddAvatar(const std::string& avatarId);
    void AddAvatarBackground(const std::string& backgroundId);
    void AddAvatarPin(const std::string& pinId);

    // Afterwards the player wears only what he owns, and the defaults.
    void RemoveAvatar(std::string_view avatarId);
    void RemoveAvatarBackground(std::string_view backgroundId);
    void RemoveAvatarPin(std::string_view pinId);

private:
    const ProfileConfiguration& Config() const;
    bool IsIntroducingHimself() const;
    void ForceUpdateAvatar();
    void GatherBlockedIds();

    GameProgress* _progress = nullptr;
    OrderedSet<std::string> _blockedIds;

    MODEL(ProfileState)
};

}  // namespace morvik
