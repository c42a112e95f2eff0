/*
 * Names the model fields of the profile's settings, from rename costs to the parts of an avatar.
 */
#include "rules/social/profile/profile_configuration.h"

namespace morvik {

MODEL_MEMBERS(AvatarConfiguration) = {MEMBER(Id), MEMBER(GoldValue)};
MODEL_MEMBERS(AvatarBackgroundConfiguration) = {MEMBER(Id), MEMBER(GoldValue)};
MODEL_MEMBERS(AvatarPinConfiguration) = {MEMBER(Id), MEMBER(GoldValue)};

// Each of the three avatar tables is keyed by the "id" of its entries, so an id should occur once
// within a table.
MODEL_MEMBERS(ProfileConfiguration) = {
    MEMBER(RenameCosts),
    MEMBER(MaxBlockedPlayers),
    MEMBER(Avatars, MappedBy("id")),
    MEMBER(AvatarBackgrounds, MappedBy("id")),
    MEMBER(AvatarPins, MappedBy("id")),
    MEMBER(SkipTutorial),
    MEMBER(MaxLevelToTriggerExtraTutorials),
    MEMBER(MinLevelToTriggerBuildMoreBaseTutorial),
    MEMBER(ShowAdvertsMinLevel),
    MEMBER(SendFeedbackButton),
    MEMBER(AvatarBackgroundsAndPinsEnabled),
};

}  // namespace morvik
