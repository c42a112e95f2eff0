/*
 * Holds the rules for a player's name, his avatar and the players he has blocked. Operations
 * arrive through the handlers and are checked against the configuration, the tutorial, the season
 * bundle and what he owns before the state changes. Changes to the avatar and its parts are
 * recorded as events. The blocked ids are kept a second time in a derived list, which has to be
 * gathered anew after each change to the blocked players. Init must run first, since it sets the
 * progress and builds that list.
 */
#include "rules/social/profile/profile_state.h"

#include <algorithm>

#include "core/support/white_space.h"
#include "rules/common/formatting_tags.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/social/profile/profile_configuration.h"
#include "rules/social/profile/profile_operations.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"

namespace morvik {

MODEL_MEMBERS(BlockedPlayer) = {MEMBER(Id), MEMBER(Name)};

MODEL_MEMBERS(ProfileState) = {
    MEMBER(Name),
    MEMBER(AvatarId),
    MEMBER(AvatarBackgroundId),
    MEMBER(AvatarPinId),
    MEMBER(AvatarValorFrameShown, Optional),
    MEMBER(RenameCounter),
    MEMBER(OwnedAvatars),
    MEMBER(OwnedAvatarBackgrounds),
    MEMBER(OwnedAvatarPins),
    MEMBER(BlockedPlayers),
};

void ProfileState::Init(GameProgress& progress, bool firstTime) {
    _progress = &progress;
    // Only a new player gets the defaults; a loaded profile keeps its own values.
    if (firstTime) {
        Name = "Echo";
        AvatarId = DefaultAvatarId;
        AvatarBackgroundId = DefaultAvatarBackgroundId;
        AvatarPinId = DefaultAvatarPinId;
    }
    // Set on every start, because the limit comes from the configuration and may differ from the
    // one the list had before. It needs _progress, which Config reads.
    BlockedPlayers.UpdateLimit(Config().MaxBlockedPlayers);
    // The ids are not among the model members, so they are built again here.
    GatherBlockedIds();
}

const ProfileConfiguration& ProfileState::Config() const { return *Present(_progress).Config->Profile; }

// ---- the name ----

const SimpleCost& ProfileState::RenameCost() const {
    const std::vector<SimpleCost>& costs = Config().RenameCosts;
    // The index stops at the last entry: with three costs, the first rename uses index 0 and the
    // sixth, with a counter of 5, uses index 2. The list needs at least one entry, as an empty one
    // gives index -1. The signed size keeps that subtraction from wrapping round.
    return At(costs, std::min<int64_t>(RenameCounter, std::ssize(costs) - 1));
}

bool ProfileState::CanRename() const { return RenameCost().CanApply(*_progress) == OperationResult::Ok; }

std::string ProfileState::CleanUpName(std::string_view name) {
    // Works from the inside out: outer white space goes first, then formatting tags, and emoji are
    // dealt with last.
    return DisableEmoji(RemoveFormattingTags(WithoutOuterWhiteSpace(name)));
}

// The name and the face that are chosen in the onboarding are free and not counted.
bool ProfileState::IsIntroducingHimself() const {
    return _progress->Tutorials->CurrentTutorialType == TutorialType::Onboarding;
}

void ProfileState::UpdateName(const UpdateProfileNameOperation& operation) {
    // Read once, so the check and the payment go by the same answer.
    const bool isFree = IsIntroducingHimself();
    GLH::Assert(isFree || CanRename());
    Name = CleanUpName(operation.Name);
    if (isFree) return;
    // Must be paid before the counter rises, because RenameCost looks up its price by the counter.
    // The other way round, the player would be charged for the next rename.
    RenameCost().Apply(*_progress);
    RenameCounter++;
}

// ---- the avatar ----

// What has got a price since he chose it, he may keep.
void ProfileState::UpdateAvatar(const UpdateProfileAvatarOperation& operation) {
    // One test for all three kinds of part: it is free, owned, already worn, or chosen in the
    // onboarding. `worn` refers to the current member, so the checks must precede the assignments
    // below.
    const auto canWear = [&](const std::string& id, const std::string& worn, const auto& configured,
                             const OrderedSet<std::string>& owned) {
        return configured.Item(id).GoldValue <= 0 || owned.Contains(id) || id == worn || IsIntroducingHimself();
    };
    GLH::Assert(canWear(operation.AvatarId, AvatarId, Config().Avatars, OwnedAvatars));
    GLH::Assert(
        canWear(operation.AvatarBackgroundId, AvatarBackgroundId, Config().AvatarBackgrounds, OwnedAvatarBackgrounds));
    GLH::Assert(canWear(operation.AvatarPinId, AvatarPinId, Config().AvatarPins, OwnedAvatarPins));
    // Hiding the frame is possible at any time; showing it requires the season bundle.
    GLH::Assert(!operation.AvatarValorFrameShown || _progress->ChallengeSeason->SeasonBundlePurchased);

    AvatarId = operation.AvatarId;
    AvatarBackgroundId = operation.AvatarBackgroundId;
    AvatarPinId = operation.AvatarPinId;
    AvatarValorFrameShown = operation.AvatarValorFrameShown;
    // Recorded once for the whole look, and also when the ids sent equal those already worn.
    _progress->RecordChange(ProfileAvatarChangedEvent());
}

void ProfileState::AddAvatar(const std::string& avatarId) {
    // Add tells whether the id was new, so an avatar that is already owned causes no second event.
    if (OwnedAvatars.Add(avatarId)) _progress->RecordChange(AvatarAddedEvent(avatarId));
}

void ProfileState::AddAvatarBackground(const std::string& backgroundId) {
    OwnedAvatarBackgrounds.Add(backgroundId);
    _progress->RecordChange(AvatarBackgroundAddedEvent(backgroundId));
}

void ProfileState::AddAvatarPin(const std::string& pinId) {
    OwnedAvatarPins.Add(pinId);
    _progress->RecordChange(AvatarPinAddedEvent(pinId));
}

// The id must leave the owned set first, since ForceUpdateAvatar goes by what is still owned.
void ProfileState::RemoveAvatar(std::string_view avatarId) {
    OwnedAvatars.Remove(avatarId);
    ForceUpdateAvatar();
}

void ProfileState::RemoveAvatarBackground(std::string_view backgroundId) {
    OwnedAvatarBackgrounds.Remove(backgroundId);
    ForceUpdateAvatar();
}

void ProfileState::RemoveAvatarPin(std::string_view pinId) {
    OwnedAvatarPins.Remove(pinId);
    ForceUpdateAvatar();
}

void ProfileState::ForceUpdateAvatar() {
    if (!OwnedAvatars.Contains(AvatarId)) AvatarId = DefaultAvatarId;
    if (!OwnedAvatarBackgrounds.Contains(AvatarBackgroundId)) AvatarBackgroundId = DefaultAvatarBackgroundId;
    if (!OwnedAvatarPins.Contains(AvatarPinId)) AvatarPinId = DefaultAvatarPinId;
    _progress->RecordChange(ProfileAvatarChangedEvent());
}

// ---- blocked players ----

void ProfileState::BlockPlayer(const BlockPlayerOperation& operation) {
    // Blocking the same player twice changes nothing; the name stored the first time stays.
    if (IsBlocked(operation.PlayerId)) return;
    BlockedPlayers.Add({operation.PlayerId, operation.PlayerName});
    GatherBlockedIds();
}

void ProfileState::UnblockPlayer(const UnblockPlayerOperation& operation) {
    // The local list keeps the found entry alive while Remove changes the real one.
    const std::vector<BlockedPlayer> blocked = BlockedPlayers.VisibleItems();
    const auto player = std::ranges::find(blocked, operation.PlayerId, &BlockedPlayer::Id);
    // An id that is not on the list is passed over without an error.
    if (player == blocked.end()) return;
    BlockedPlayers.Remove(*player);
    GatherBlockedIds();
}

// Built from the visible items in full each time, so it cannot drift from the list by small steps.
void ProfileState::GatherBlockedIds() {
    _blockedIds = GLH::Map(BlockedPlayers.VisibleItems(), [](const BlockedPlayer& player) { return player.Id; });
}

}  // namespace morvik
