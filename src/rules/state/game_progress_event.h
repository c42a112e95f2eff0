/*
 * Describes single changes to a player's state as small objects that can be queued and shown. A
 * concrete class names its kind once, as a template argument of GameProgressEventOf, which answers
 * Type() from it; CounterChangedEvent adds an amount and its change, and the aliases below turn it
 * into one distinct class per counter. GameProgress::RecordChange() moves an event to the heap and
 * keeps it as const, and PollPendingEvents() hands the queue over in the order of recording.
 */
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/json/enum_names.h"

namespace morvik {

// The kinds of change. A class is tied to one of them through GameProgressEventOf, and NameOf()
// turns the value into the text that ToString() starts with.
MORVIK_ENUM(GameProgressEventType, XpChanged, GoldChanged, FoodChanged, IronChanged, RecruitsChanged, PveEnergyChanged,
            PvpEnergyChanged, BuildingUpgradeStarted, BuildingUpgradeFinished, BuildingConversionStarted,
            BuildingConversionFinished, ItemCountChanged, ForgeRecipeResearched, ForgeCraftingFinished,
            TrainingCampRecipeResearched, TrainingFinished, HeroAdded, HeroRemoved, BuildingUpdated, LevelUp,
            ShopPackageReceived, WeaponAdded, WeaponRemoved, WeaponTrainingFinished, MissionsUpdated,
            WantedMissionRewardsReceived, GoldProductReceived, LevelCompleted, BattleFinished, TutorialFlowCompleted,
            ProductPurchased, AllianceEnergyChanged, TrophiesChanged, VideoAdsChanged, VideoAdsRewardsReceived,
            MonthlyOfferActivated, QuestLineCompletionRewardsReceived, NewEventHighscoreAchieved,
            PreviousMajorEventFinished, TeamUpdated, ProfileAvatarChanged, PvpShieldStateChanged,
            ScheduledProvinceUnlock, AvatarAdded, AvatarBackgroundAdded, AvatarPinAdded, ScheduledLotteryChestExpired,
            ScheduledLotteryChestCountChanged, BankStateChanged, InviteSenderRewardReceived,
            InviteReceiverRewardReceived, InboxMailExpired, WeaponsmithRecipeResearched, WeaponsmithTrainingFinished,
            DailyGoldProductSeen, ChallengeSeasonPointsChanged, ChallengeSeasonPendingPointsClaimed,
            ChallengeSeasonRewardClaimed, ChallengeSeasonDailyChallengesUpdated, NewChallengeSeasonStarted,
            ShopProductRotationChanged, TalentLearned, DailyGoldChestExpired, PvpEventAttackEnergyChanged,
            PvpEventRerollEnergyChanged, HeroCostumeAdded, HeroCostumeChanged)

// Something that a rule has changed, for the screens. The state records it, the manager fires it right after the
// operation or the catch-up; it is never stored or sent. It may refer to objects of the state, which are current then.
class GameProgressEvent {
public:
    // Virtual because the queue owns events through pointers to this base and deletes them that
    // way.
    virtual ~GameProgressEvent() = default;
    virtual GameProgressEventType Type() const = 0;
    // Gives the bare name of the kind; a class that carries values overrides it to add them.
    virtual std::string ToString() const { return NameOf(Type()); }  // with its values, for developers
};

// Keeps the kind known at compile time and the kind answered at run time the same, since both come
// from TheType.
template <GameProgressEventType TheType>
class GameProgressEventOf : public GameProgressEvent {
public:
    // For code that has only the class and no object, such as a template over event classes.
    static constexpr GameProgressEventType TypeOfClass = TheType;
    // Final, so that a derived class cannot answer another kind than its TypeOfClass.
    GameProgressEventType Type() const final { return TheType; }
};

// An amount that was `NewValue - Delta` before; a catch-up records a Delta of 0.
template <GameProgressEventType TheType>
class CounterChangedEvent : public GameProgressEventOf<TheType> {
public:
    // Mind the order, as both are plain numbers and a swap would compile. Spending 20 of 50 gems
    // gives a delta of -20 and a new value of 30.
    CounterChangedEvent(int32_t delta, int32_t newValue) : Delta(delta), NewValue(newValue) {}
    // Signed: below 0 the player has lost something, which is how GetLastEntityCosts() finds spent
    // gems.
    int32_t Delta;
    // The amount right after this change. Later events in the same queue may already have moved it
    // on.
    int32_t NewValue;
    std::string ToString() const override {
        // Uses TheType, because Type() comes from a base that depends on the template argument and
        // would not be found by its bare name.
        return NameOf(TheType) + " by " + std::to_string(Delta) + " to " + std::to_string(NewValue);
    }
};

using GoldChangedEvent = CounterChangedEvent<GameProgressEventType::GoldChanged>;
using FoodChangedEvent = CounterChangedEvent<GameProgressEventType::FoodChanged>;
using IronChangedEvent = CounterChangedEvent<GameProgressEventType::IronChanged>;
using RecruitsChangedEvent = CounterChangedEvent<GameProgressEventType::RecruitsChanged>;
using PveEnergyChangedEvent = CounterChangedEvent<GameProgressEventType::PveEnergyChanged>;
using PvpEnergyChangedEvent = CounterChangedEvent<GameProgressEventType::PvpEnergyChanged>;
using AllianceEnergyChangedEvent = CounterChangedEvent<GameProgressEventType::AllianceEnergyChanged>;
using ChallengeSeasonPointsChangedEvent = CounterChangedEvent<GameProgressEventType::ChallengeSeasonPointsChanged>;
using PvpEventAttackEnergyChangedEvent = CounterChangedEvent<GameProgressEventType::PvpEventAttackEnergyChanged>;
using PvpEventRerollEnergyChangedEvent = CounterChangedEvent<GameProgressEventType::PvpEventRerollEnergyChanged>;

// Carries the gain alone; whoever needs the total or the level reads it from Progression.
class XpChangedEvent : public GameProgressEventOf<GameProgressEventType::XpChanged> {
public:
    explicit XpChangedEvent(int32_t delta) : Delta(delta) {}
    // The amount as it was passed to AddXp().
    int32_t Delta;
    std::string ToString() const override { return NameOf(Type()) + " by " + std::to_string(Delta); }
};

// Tells whether a video is ready, not how many there are, so it is no CounterChangedEvent.
class VideoAdsChangedEvent : public GameProgressEventOf<GameProgressEventType::VideoAdsChanged> {
public:
    explicit VideoAdsChangedEvent(bool videoReady) : VideoReady(videoReady) {}
    bool VideoReady;
    std::string ToString() const override { return NameOf(Type()) + (VideoReady ? " to ready" : " to none"); }
};

}  // namespace morvik
