/*
 * Declares the entry points for the summon screens and for the cards of newly gained heroes and
 * weapons. The rules' types are only forward declared, so a caller that builds or passes them must
 * include their definitions itself.
 */
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace morvik {

// The underlying type must match the one in the enum's definition.
enum class PromoType : int32_t;
class ActivityManager;
class HeroDefinition;
class LotteryProductDefinition;
struct ViewAdInfo;
class WeaponDefinition;

// An empty list calls onSequenceFinished without a card. The claim-all button also needs its
// unlock in the player's progress.
void ShowHeroesCollectedSequence(ActivityManager& screens, std::vector<HeroDefinition> heroesAdded,
                                 std::function<void()> onSequenceFinished, bool showClaimAllButtonIfNeeded);
void ShowWeaponsCollectedSequence(ActivityManager& screens, std::vector<WeaponDefinition> weaponsAdded,
                                  std::function<void()> onSequenceFinished, bool showClaimAllButtonIfNeeded);
// onClaimAll may be empty, as it is in a sequence without the claim-all offer.
void ShowTrainingFinishedDialog(ActivityManager& screens, const HeroDefinition& heroDefinition,
                                std::function<void()> onClaimSingle, std::function<void()> onClaimAll);
void ShowTrainingFinishedDialog(ActivityManager& screens, const WeaponDefinition& weaponDefinition,
                                std::function<void()> onClaimSingle, std::function<void()> onClaimAll);
void StartPromoActivity(ActivityManager& screens, PromoType promoType);
void StartSummonSelectionActivity(ActivityManager& screens);
void StartSummonShowcaseView(ActivityManager& screens, const LotteryProductDefinition& lotteryProduct);
void StartSummonActivity(ActivityManager& screens, const std::string& lotteryProductId, bool useTokensIfAvailable,
                         bool playIntro, bool isFreeWeaponSummon, std::shared_ptr<const ViewAdInfo> viewedAd = {});

}  // namespace morvik
