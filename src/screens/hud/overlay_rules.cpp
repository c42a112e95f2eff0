/*
 * Decides what the HUD reveals, marks and advertises. The functions keep no state of their own:
 * they combine the progress they are given with FeatureStatus and, where the caller passes one, a
 * server time in seconds. Configuration and state objects are dereferenced directly, so the
 * progress must be fully loaded first. ChooseAdverts() and IsOlderVersion() build on the private
 * helpers at the top; the other functions mostly stand alone.
 */
#include "screens/hud/overlay_rules.h"

#include <algorithm>
#include <charconv>
#include <stdexcept>
#include <vector>

#include "client/content/story/tutorial_flow_configuration.h"
#include "client/services/feature_status.h"
#include "core/support/build_info.h"
#include "engine/device/engine_log.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/missions/season/challenge_seasons_configuration.h"
#include "rules/model/heroes/configuration/costume_configuration.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/level/progression_state.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/loot/scheduled_lottery_state.h"
#include "rules/shop/offers/product_rotation_state.h"
#include "rules/shop/paid/vip_package_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/social/chat_configuration.h"
#include "rules/social/invites/virality_state.h"

namespace morvik::OverlayRules {

namespace {

constexpr int64_t Day = 86400;
constexpr int32_t FirstLevelWithShopAdverts = 4;

const ProductDefinition* ProductToAdvertise(const GameProgress& progress) {
    using enum ProductRotationSlot;
    // The order is the priority: the first slot with an unseen product wins. Bundles also need a
    // running timer, so an unseen event bundle whose timer has stopped is passed over, and an
    // unseen weekly offer further down can be returned instead.
    for (const ProductRotationSlot slot :
         {EmblemBundle, EventBundle, SecondEventBundle, MonthlyOffer, WeeklyOffer, Slot1}) {
        if (slot == EmblemBundle &&
            (!progress.Config->Shop->EmblemBundlesEnabled || !progress.Config->HeroClass->Enabled))
            continue;
        const IProductRotationState& rotation = progress.Shop->GetRotationState(slot);
        const bool isBundle = slot == EmblemBundle || slot == EventBundle || slot == SecondEventBundle;
        if (!rotation.NewProductSeen && (!isBundle || rotation.Timer().Ticking())) return rotation.CurrentProduct();
    }
    return nullptr;
}

bool JoinAllianceAdAllowed(const GameProgress& progress) {
    const AllianceConfiguration& rules = *progress.Config->Alliance;
    const AllianceStatus alliance = FeatureStatus::Alliance();
    const int32_t level = progress.Progression->XpLevel;
    return rules.Enabled && rules.JoinAllianceAdvertEnabled && !progress.FirstAllianceJoined &&
           AllianceFeatureAvailable(progress) && !alliance.Joined() && !alliance.TemporarilyDisabled &&
           level >= rules.JoinAllianceAdvertMinPlayerLevel && level <= rules.JoinAllianceAdvertMaxPlayerLevel;
}

// Two to four numbers with points between them.
std::vector<int32_t> ParseVersion(const std::string& text) {
    // Reads "12.3.1" as {12, 3, 1}. "12" fails for having one number, "12." because nothing
    // follows the point, and "1.2.3.4.5" at its fifth number. Each failure leaves the loop and
    // throws.
    std::vector<int32_t> numbers;
    const char *at = text.data(), *const end = at + text.size();
    while (true) {
        const auto [next, error] = std::from_chars(at, end, numbers.emplace_back());
        if (error != std::errc() || numbers.back() < 0 || numbers.size() > 4) break;
        if (next == end && numbers.size() >= 2) return numbers;
        if (next == end || *next != '.') break;
        at = next + 1;
    }
    throw std::invalid_argument("\"" + text + "\" is no version");
}

}  // namespace

OverlayVisibility Visibility(int32_t onboardingStepIndex, const TutorialFlowConfiguration& flows) {
    using enum OverlayVisibility;
    // A negative index stands for no onboarding step at all, so nothing is held back.
    if (onboardingStepIndex < 0) return EverythingRevealed;
    constexpr std::pair<std::string_view, OverlayVisibility> Reveals[] = {
        {TutorialSteps::OpenHeroRoster, HeroesRevealed},
        {TutorialSteps::Battle12Menu, NavigationRevealed},
        {TutorialSteps::MissionsOpenMenu, MissionsRevealed},
        {TutorialSteps::SummonDailyOpenMenu, SummonRevealed},
    };
    const auto& steps = flows.OnboardingSteps;
    // The first match wins, so the list must run from the latest step to the earliest. With the
    // steps at positions 40, 30, 20 and 10, index 25 fails the first two and gives
    // MissionsRevealed. A step absent from the flow counts as standing just past its end, which no
    // index within the flow reaches.
    for (const auto& reveal : Reveals) {
        const auto step =
            std::find_if(steps.begin(), steps.end(), [&](const auto& one) { return one.Id == reveal.first; });
        if (onboardingStepIndex >= step - steps.begin()) return reveal.second;
    }
    return MostlyHidden;
}

bool QuestsLocked(const GameProgress& progress) { return !progress.Quests->IsUnlocked(); }

// Membership outweighs level, so a member below the required level keeps the feature.
bool AllianceFeatureAvailable(const GameProgress& progress) {
    return FeatureStatus::Alliance().Joined() ||
           progress.Progression->XpLevel >= progress.Config->Alliance->PlayerLevelRequirement;
}

bool GlobalChatUnlocked(const GameProgress& progress) {
    return progress.Progression->XpLevel >= progress.Config->Chat->GlobalLevelRequirement;
}

bool CanChat(const GameProgress& progress) {
    return (FeatureStatus::Chat().GlobalChatEnabled && GlobalChatUnlocked(progress)) ||
           FeatureStatus::Alliance().Joined();
}

int32_t DoableSummonsWithTokens(const GameProgress& progress) {
    using Items = InventoryConfiguration;
    constexpr std::pair<ScheduledLotteryType, const char*> Badges[] = {
        {ScheduledLotteryType::Mercenary, Items::LotteryMercenaryBadgeItemId},
        {ScheduledLotteryType::Masterwork, Items::LotteryMasterworkBadgeItemId},
        {ScheduledLotteryType::AllianceOps, Items::LotteryAllianceOpsBadgeItemId},
        {ScheduledLotteryType::Zombie, Items::LotteryZombiesBadgeItemId},
        {ScheduledLotteryType::Season2, Items::LotterySeason2BadgeItemId},
        {ScheduledLotteryType::Legends, Items::LotteryLegendsBadgeItemId},
        {ScheduledLotteryType::MonsterIsland, Items::LotteryMonsterIslandBadgeItemId},
        {ScheduledLotteryType::Music, Items::LotteryMusicBadgeItemId},
    };
    const ShopLogic& shop = *progress.Shop;
    int32_t summons = 0;
    // Event badges count only while a recurring challenge runs, and the badges in the table only
    // while their lottery is active. Otherwise the total would include summons that cannot be made
    // now.
    if (progress.Config->Events->GetActiveEvent(EventType::RecurringChallenge, progress.Time)) {
        summons += shop.AmountOfFreeSummonsWithToken(Items::LotteryEventBadgeItemId);
    }
    for (const auto& [lottery, badge] : Badges) {
        if (shop.LotteryStateOfType(lottery).IsActive()) summons += shop.AmountOfFreeSummonsWithToken(badge);
    }
    for (const std::string_view token : Items::LotteryTokenIds) {
        if (!progress.Inventory->HasItem(token, ItemType::LotteryToken)) continue;
        summons += shop.AmountOfFreeSummonsWithToken(std::string(token));
    }
    return summons;
}

// A negative level requirement switches the costume summon off. The player's own level is not
// compared here.
bool IsCostumeSummonVisible(const GameProgress& progress) {
    return progress.Config->Events->RecurringCostumeEventsEnabled && progress.Shop->CostumeLotteryState().IsActive() &&
           progress.Config->Costumes->CostumeSummonXpLevelRequirement >= 0;
}

// The cast is to a reference, so an id whose item is not a lottery token throws std::bad_cast.
int32_t BadgesForSummon(const GameProgress& progress, const std::string& badgeId) {
    return dynamic_cast<const LotteryTokenItemConfiguration&>(progress.Config->Inventory->GetItem(badgeId))
        .AmountForSummon;
}

int32_t TradableBadgeKinds(const GameProgress& progress) {
    int32_t kinds = 0;
    for (const char* badge :
         {InventoryConfiguration::LotteryAssassinBadgeItemId, InventoryConfiguration::LotteryZombiesItemId}) {
        // Adds one or nothing per badge, however large the surplus. If ten are needed, holding 35
        // of one and 4 of the other gives 1.
        kinds += progress.Inventory->GetItemAmount(badge) >= BadgesForSummon(progress, badge);
    }
    return kinds;
}

bool CanJoinTournament(const GameProgress& progress) {
    return progress.PvpEvents->IsRegistrationPhase() && !progress.PvpEvents->IsRegisteredForCurrentEvent();
}

bool IsCalledToTournamentBattle(const GameProgress& progress, int64_t serverTime) {
    if (!progress.PvpEvents->CanBattle()) return false;
    const PvpEventDefinition* const event = progress.PvpEvents->ActiveEvent();
    const int64_t dayStart =
        event ? event->GetBattleDayStartTime(serverTime, progress.Config->PvpEvents->PvpEventSchedule) : 0;
    // The remainder delays the call by up to 3599 seconds, by an amount that depends on the
    // player's StartTime. A StartTime of 7500 leaves 300, so the call comes from second 301 of the
    // battle day. Without an active event the day start counts as 0.
    return serverTime > dayStart + progress.StartTime % 3600;
}

// The first source that applies wins: legends, then a major event, then a seasonal one. The result
// pairs whether there is a notice with the seconds left, which stay empty where no time is known.
EventNotice CurrentEventNotice(const GameProgress& progress, int64_t serverTime) {
    const EventsConfiguration& events = *progress.Config->Events;
    const GenericEventDefinition* const seasonal = events.GetMostRecentActiveEvent(
        [](const auto& event) { return event.Type == EventType::Seasonal; }, serverTime);
    const GenericEventDefinition* const major = events.GetMostRecentActiveEvent(
        [](const auto& event) { return event.Type != EventType::Seasonal && event.Type != EventType::None; },
        serverTime);
    const AllianceStatus alliance = FeatureStatus::Alliance();

    if (const auto legendsEnd = FeatureStatus::Quests().LegendsEventExpirationTime)
        return {true, *legendsEnd - serverTime};
    if (major && major->Type != EventType::MonsterIsland) return {true, major->EndTime() - serverTime};
    // Monster Island takes its time from the alliance's hex map and counts here only while that
    // runs. Otherwise a seasonal event goes first, and without one the notice has no timer.
    if (major && alliance.HexMapRunning) return {true, alliance.HexMapTimeLeft};
    if (!seasonal) return {major != nullptr, std::nullopt};
    const bool holiday =
        seasonal->Id.find("Christmas") != std::string::npos || seasonal->Id.find("Easter") != std::string::npos;
    return holiday ? EventNotice{} : EventNotice{true, seasonal->EndTime() - serverTime};
}

int64_t SecondsToNextChallengeSeason(const GameProgress& progress) {
    for (const ChallengeSeasonsEntry& entry :
         progress.Config->ChallengeSeasons->RecurringChallengeSeasons.ChallengeSeasonsEntries) {
        // Takes the first later start, not the smallest, so the entries must be in ascending
        // order. Starts at 100, 200 and 300 with the time at 150 give 50. A start equal to the
        // time is passed over.
        if (entry.StartTime() > progress.Time) return entry.StartTime() - progress.Time;
    }
    return 0;
}

// At most one of bundle, VIP and invitation is chosen, in that order; the alliance advert is
// decided apart from them. Product may be set while Bundle is false, for example at level 3, so
// test Bundle before showing it.
Adverts ChooseAdverts(const GameProgress& progress, const AdvertMemory& memory) {
    const bool shopAdverts = progress.Progression->XpLevel >= FirstLevelWithShopAdverts;
    Adverts adverts;
    adverts.Product = ProductToAdvertise(progress);
    adverts.Bundle = shopAdverts && adverts.Product;
    adverts.Vip = shopAdverts && !adverts.Product && !progress.Shop->VipPackage().IsActive() && !memory.VipPassSeen &&
                  FeatureStatus::CanMakePurchases();
    adverts.Invite = !adverts.Bundle && !adverts.Vip && progress.Virality->CanInvite() &&
                     !progress.Virality->AllRewardsEarnedAndClaimed() &&
                     progress.Time - memory.InviteLastSeen >= 7 * Day;
    // The pause is a day during the first 14 days after registration and a week afterwards. If the
    // advert was seen two days ago, a player registered for 10 days can get it again and one
    // registered for 20 cannot.
    const int64_t interval = progress.Time - memory.RegistrationTime < 14 * Day ? Day : 7 * Day;
    adverts.JoinAlliance = JoinAllianceAdAllowed(progress) && progress.Time - memory.JoinAllianceLastSeen >= interval;
    return adverts;
}

// The limit itself counts as older. Vectors compare number by number, and a shorter equal
// beginning is less, so a limit of 12.3 covers 12.3 and 12.2.9 but not 12.3.1. Text that cannot be
// parsed is logged and gives false, as an empty limit does.
bool IsOlderVersion(const std::string& maxVersion) {
    if (maxVersion.empty()) return false;
    try {
        const std::vector<int32_t> limit = ParseVersion(maxVersion);
        return limit >= ParseVersion(limit.size() == 4 ? BuildInfo::StandardizedFullVersion() : BuildInfo::Version);
    } catch (const std::invalid_argument& error) {
        engine::EngineLog::Write(LogKind::Error,
                                 std::string("Max Version to show Update Out -dialog exception: ") + error.what());
        return false;
    }
}

}  // namespace morvik::OverlayRules
