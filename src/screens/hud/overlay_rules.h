#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "core/json/enum_names.h"
#include "rules/state/game_progress.h"

namespace morvik {

class ProductDefinition;
class TutorialFlowConfiguration;

// How much of the HUD the onboarding has revealed.
MORVIK_ENUM(OverlayVisibility, MostlyHidden, SummonRevealed, MissionsRevealed, NavigationRevealed, HeroesRevealed,
            EverythingRevealed)

// What the HUD shows, worked out from the player's state and the FeatureStatus. Nothing here changes anything.
namespace OverlayRules {

OverlayVisibility Visibility(int32_t onboardingStepIndex, const TutorialFlowConfiguration& flows);

bool QuestsLocked(const GameProgress& progress);
bool AllianceFeatureAvailable(const GameProgress& progress);
bool GlobalChatUnlocked(const GameProgress& progress);
bool CanChat(const GameProgress& progress);

// ---- summons ----

int32_t DoableSummonsWithTokens(const GameProgress& progress);  // without the costume keys
bool IsCostumeSummonVisible(const GameProgress& progress);
int32_t BadgesForSummon(const GameProgress& progress, const std::string& badgeId);
int32_t TradableBadgeKinds(const GameProgress& progress);  // of the assassins' and the zombies'

// ---- tournaments ----

bool CanJoinTournament(const GameProgress& progress);
// Each player is called to a battle day at another second of its first hour.
bool IsCalledToTournamentBattle(const GameProgress& progress, int64_t serverTime);

// ---- events ----

struct EventNotice {
    bool Shown = false;
    std::optional<int64_t> SecondsLeft;
};
EventNotice CurrentEventNotice(const GameProgress& progress, int64_t serverTime);
int64_t SecondsToNextChallengeSeason(const GameProgress& progress);  // 0 when none is to come

// ---- adverts ----

// What this device remembers; the times are game time.
struct AdvertMemory {
    bool VipPassSeen = false;
    int64_t InviteLastSeen = 0;
    int64_t JoinAllianceLastSeen = 0;
    int64_t RegistrationTime = 0;
};
struct Adverts {
    const ProductDefinition* Product = nullptr;
    bool Bundle = false;
    bool Vip = false;
    bool Invite = false;
    bool JoinAlliance = false;
};
Adverts ChooseAdverts(const GameProgress& progress, const AdvertMemory& memory);

// Whether this build is one of those up to "51.1.0" or "51.1.0.916". What is no version is logged, and answers false.
bool IsOlderVersion(const std::string& maxVersion);

}  // namespace OverlayRules
}  // namespace morvik
