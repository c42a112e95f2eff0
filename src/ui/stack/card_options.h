#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace morvik {

// How a hero's card is opened; as it stands, for looking only.
struct HeroCardOptions {
    std::string OwnedHeroId = {};
    std::optional<std::string> CostumeId = {};
    bool ScrollerActive = false;
    std::vector<std::string> OrderedOwnedHeroesIds = {};
    std::function<void()> OnDismiss = {}, OnClaimAll = {};
    bool HasLevelUpButtons = false;
    bool ShowMaxLevelDisclaimer = false;
    bool IsCostumeSummonPreview = false;
    bool IsMonsterIsland = false;
};

// How a weapon's card is opened; as it stands, for looking only.
struct WeaponCardOptions {
    std::string OwnedWeaponId = {};
    bool ScrollerActive = false;
    std::vector<std::string> OrderedOwnedWeaponsIds = {};
    std::function<void()> OnDismiss = {}, OnClaimAll = {};
    bool HasLevelUpButtons = false;
    bool ShowMaxLevelDisclaimer = false;
    bool ShowDisassembleButton = false;  // only beside the level-up buttons
    std::string StatusEffectId = {};     // a masterwork's bonus
    int32_t StatusEffectBattlesLeft = -1;
};

}  // namespace morvik
