#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/state/costs.h"

namespace morvik {

// A part of an avatar. One that is worth gems must be owned before it can be worn; the others are everybody's.
class AvatarConfiguration {
public:
    std::string Id;
    int32_t GoldValue = 0;

    bool Unlockable() const { return GoldValue > 0; }

    MODEL(AvatarConfiguration)
};

class AvatarBackgroundConfiguration {
public:
    std::string Id;
    int32_t GoldValue = 0;

    bool CanBePurchased() const { return GoldValue > 0; }

    MODEL(AvatarBackgroundConfiguration)
};

class AvatarPinConfiguration {
public:
    std::string Id;
    int32_t GoldValue = 0;

    bool CanBePurchased() const { return GoldValue > 0; }

    MODEL(AvatarPinConfiguration)
};

class ProfileConfiguration {
public:
    std::vector<SimpleCost> RenameCosts;  // of the first rename, the second, ...; the last holds for all later ones
    int32_t MaxBlockedPlayers = 0;
    IndexedDictionary<std::string, AvatarConfiguration> Avatars;
    IndexedDictionary<std::string, AvatarBackgroundConfiguration> AvatarBackgrounds;
    IndexedDictionary<std::string, AvatarPinConfiguration> AvatarPins;
    bool SkipTutorial = false;  // the onboarding counts as completed for everybody
    int32_t MaxLevelToTriggerExtraTutorials = 0;
    int32_t MinLevelToTriggerBuildMoreBaseTutorial = 0;
    int32_t ShowAdvertsMinLevel = 0;
    bool SendFeedbackButton = false;
    bool AvatarBackgroundsAndPinsEnabled = false;

    MODEL(ProfileConfiguration)
};

}  // namespace morvik
