/*
 * Gives subscribers typed outlets for changes of the state, while the handlers themselves sit in
 * one array of channels that know just the base class. FireChange picks a channel by the type the
 * change reports, and an outlet picks one by the type its Hearing class names, so both meet at the
 * same index. On the way in, the outlet wraps the handler so that it gets the whole event, one
 * field of it, or nothing. Anyone may subscribe, but firing is left to this class and those
 * derived from it.
 */
#pragma once

#include <array>
#include <functional>

#include "core/support/event.h"
#include "rules/state/game_progress_event.h"

namespace morvik {

// Naming these classes is enough for the outlets below. TypeOfClass and the casts need the full
// class, but those functions are instantiated only where somebody subscribes, so that is where the
// event's header must be included. Event classes used below and not listed here come with the
// includes above.
class AvatarAddedEvent;
class AvatarBackgroundAddedEvent;
class AvatarPinAddedEvent;
class BankStateChangedEvent;
class BattleFinishedEvent;
class BuildingConversionFinishedEvent;
class BuildingConversionStartedEvent;
class BuildingUpdatedEvent;
class BuildingUpgradeFinishedEvent;
class BuildingUpgradeStartedEvent;
class ChallengeSeasonPendingPointsClaimedEvent;
class ChallengeSeasonRewardClaimedEvent;
class DailyGoldChestExpiredEvent;
class ForgeCraftingFinishedEvent;
class ForgeRecipeResearchedEvent;
class GoldProductReceivedEvent;
class HeroAddedEvent;
class HeroRemovedEvent;
class InviteReceiverRewardReceivedEvent;
class InviteSenderRewardReceivedEvent;
class ItemCountChangedEvent;
class LevelCompletedEvent;
class LevelUpEvent;
class NewEventHighscoreGameProgressEvent;
class PreviousMajorEventFinished;
class ProductPurchasedEvent;
class QuestLineCompletionRewardsReceived;
class ScheduledLotteryChestCountChangedEvent;
class ScheduledLotteryChestExpiredEvent;
class ShopPackageReceivedEvent;
class ShopProductRotationChanged;
class TeamsUpdatedEvent;
class TrainingCampRecipeResearchedEvent;
class TrainingFinishedEvent;
class TrophiesChangedEvent;
class VideoAdsRewardsReceivedEvent;
class WantedMissionRewardsReceivedEvent;
class WeaponAddedEvent;
class WeaponRemovedEvent;
class WeaponsmithRecipeResearchedEvent;
class WeaponsmithTrainingFinishedEvent;

// The manager's events for changes of the state, fired in the order in which the rules recorded them. Which changes an
// event hears follows from its class, whose header only the subscriber needs.
//
// Nobody hears XpChanged, WeaponTrainingFinished, TutorialFlowCompleted, MonthlyOfferActivated, TalentLearned,
// HeroCostumeAdded and HeroCostumeChanged.
class ChangeEvents {
    using Channel = Event<const GameProgressEvent&>;
    // One channel for each type, indexed by the enum's value. The size assumes that
    // HeroCostumeChanged has the highest value: if that were 59, there would be 60 channels, 0 to
    // 59. A type added behind it must take its place in this line.
    std::array<Channel, static_cast<size_t>(GameProgressEventType::HeroCostumeChanged) + 1> _channels;

    // The index is not checked, so the type has to lie within the range that sizes the array.
    Channel& ChannelOf(GameProgressEventType type) { return _channels[static_cast<size_t>(type)]; }

    // Subscribed to like any Event. `Hearing` knows the type, and what a handler gets of a change.
    template <class Hearing>
    class Outlet {
    public:
        // Does no more than bind the reference, so an outlet can be built from *this while the
        // rest of the object is still under construction.
        explicit Outlet(ChangeEvents& owner) : _owner(owner) {}

        // The caller gets the Subscription and decides how long to hold it. LevelUpDuring, for
        // one, keeps it in a local variable for the length of a single call.
        template <class Handler>
        Subscription Subscribe(Handler handler) {
            return _owner.ChannelOf(Hearing::Type()).Subscribe(Adapt(std::move(handler)));
        }
        // Hands back no Subscription, so whatever the handler captures must live as long as events
        // can be fired.
        template <class Handler>
        void SubscribeForever(Handler handler) {
            _owner.ChannelOf(Hearing::Type()).SubscribeForever(Adapt(std::move(handler)));
        }

    private:
        // Turns a handler of the subscriber's own shape into one that takes the base class, which
        // is what a channel stores. The handler is moved into the lambda, and `mutable` allows it
        // to change its own state between calls.
        template <class Handler>
        static Channel::Handler Adapt(Handler handler) {
            return [handler = std::move(handler)](const GameProgressEvent& change) mutable {
                Hearing::Tell(handler, change);
            };
        }

        // Tied for good to the object that built the outlet; a copied outlet would go on using
        // that object's channels.
        ChangeEvents& _owner;
    };

    // Hearing for handlers that want the event itself. The cast to a reference throws
    // std::bad_cast if a change reports a type that does not belong to its class, so TypeOfClass
    // and Type() must agree. The handler's reference is good only during the call.
    template <class Change>
    struct WholeChange {
        static GameProgressEventType Type() { return Change::TypeOfClass; }
        static void Tell(auto& handler, const GameProgressEvent& change) {
            handler(dynamic_cast<const Change&>(change));
        }
    };
    // Takes Type() from WholeChange and hides its Tell. Nothing is virtual: Outlet calls
    // Hearing::Tell by name, so the choice is made at compile time.
    template <class Change>
    struct RotationSlotOf : WholeChange<Change> {
        static void Tell(auto& handler, const GameProgressEvent& change) {
            handler(dynamic_cast<const Change&>(change).RotationSlot);
        }
    };
    // The type is given directly as a template argument, so no event class has to be known, and
    // the handler is called without arguments.
    template <GameProgressEventType TheType>
    struct Nothing {
        static GameProgressEventType Type() { return TheType; }
        static void Tell(auto& handler, const GameProgressEvent&) { handler(); }
    };

    template <class Change>
    using With = Outlet<WholeChange<Change>>;
    template <GameProgressEventType TheType>
    using Signal = Outlet<Nothing<TheType>>;

public:
    // The handler gets the change.
    With<GoldChangedEvent> OnGoldChanged{*this};
    With<FoodChangedEvent> OnFoodChanged{*this};
    With<IronChangedEvent> OnIronChanged{*this};
    With<RecruitsChangedEvent> OnRecruitsChanged{*this};
    With<PveEnergyChangedEvent> OnPveEnergyChanged{*this};
    With<PvpEnergyChangedEvent> OnPvpEnergyChanged{*this};
    With<BuildingUpgradeStartedEvent> OnBuildingUpgradeStarted{*this};
    With<BuildingUpgradeFinishedEvent> OnBuildingUpgradeFinished{*this};
    With<BuildingConversionStartedEvent> OnBuildingConversionStarted{*this};
    With<BuildingConversionFinishedEvent> OnBuildingConversionFinished{*this};
    With<ItemCountChangedEvent> OnItemCountChanged{*this};
    With<ForgeRecipeResearchedEvent> OnForgeRecipeResearched{*this};
    With<ForgeCraftingFinishedEvent> OnForgeCraftingFinished{*this};
    With<TrainingCampRecipeResearchedEvent> OnTrainingCampRecipeResearched{*this};
    With<TrainingFinishedEvent> OnTrainingFinished{*this};
    With<HeroAddedEvent> OnHeroAdded{*this};
    With<HeroRemovedEvent> OnHeroRemoved{*this};
    With<BuildingUpdatedEvent> OnBuildingUpdated{*this};
    // LevelUpDuring in the manager listens here while an operation is applied, and copies the
    // event to keep it.
    With<LevelUpEvent> OnLevelUp{*this};
    With<ShopPackageReceivedEvent> OnShopPackageReceived{*this};
    With<WeaponAddedEvent> OnWeaponAdded{*this};
    With<WeaponRemovedEvent> OnWeaponRemoved{*this};
    With<WantedMissionRewardsReceivedEvent> OnWantedMissionRewardsReceived{*this};
    With<GoldProductReceivedEvent> OnGoldProductReceived{*this};
    With<LevelCompletedEvent> OnLevelCompleted{*this};
    With<BattleFinishedEvent> OnBattleFinished{*this};
    With<ProductPurchasedEvent> OnProductPurchased{*this};
    With<AllianceEnergyChangedEvent> OnAllianceEnergyChanged{*this};
    With<TrophiesChangedEvent> OnTrophiesChanged{*this};
    With<VideoAdsChangedEvent> OnVideoAdsChanged{*this};
    With<VideoAdsRewardsReceivedEvent> OnVideoAdsRewardsReceived{*this};
    With<AvatarAddedEvent> OnAvatarAdded{*this};
    With<AvatarBackgroundAddedEvent> OnAvatarBackgroundAdded{*this};
    With<AvatarPinAddedEvent> OnAvatarPinAdded{*this};
    With<ScheduledLotteryChestExpiredEvent> OnScheduledLotteryChestExpired{*this};
    With<ScheduledLotteryChestCountChangedEvent> OnScheduledLotteryChestCountChanged{*this};
    With<BankStateChangedEvent> OnBankStateChanged{*this};
    With<WeaponsmithRecipeResearchedEvent> OnWeaponsmithRecipeResearched{*this};
    With<WeaponsmithTrainingFinishedEvent> OnWeaponsmithTrainingFinished{*this};
    With<ChallengeSeasonPointsChangedEvent> OnChallengeSeasonPointsChanged{*this};
    With<ChallengeSeasonPendingPointsClaimedEvent> OnChallengeSeasonPendingPointsClaimed{*this};
    With<ChallengeSeasonRewardClaimedEvent> OnChallengeSeasonRewardClaimed{*this};
    With<DailyGoldChestExpiredEvent> OnDailyGoldChestExpired{*this};
    With<PvpEventAttackEnergyChangedEvent> OnPvpEventAttackEnergyChanged{*this};
    With<PvpEventRerollEnergyChangedEvent> OnPvpEventRerollEnergyChanged{*this};
    With<QuestLineCompletionRewardsReceived> OnQuestlineRewardsReceived{*this};
    With<NewEventHighscoreGameProgressEvent> OnNewEventHighscoreAchieved{*this};
    With<PreviousMajorEventFinished> OnPreviousMajorEventFinished{*this};
    With<TeamsUpdatedEvent> OnTeamsUpdated{*this};
    With<InviteSenderRewardReceivedEvent> OnInviteSenderRewardsReceived{*this};
    With<InviteReceiverRewardReceivedEvent> OnInviteReceiverRewardsReceived{*this};

    // It gets nothing.
    Signal<GameProgressEventType::MissionsUpdated> OnMissionsUpdated{*this};
    Signal<GameProgressEventType::ProfileAvatarChanged> OnProfileAvatarChanged{*this};
    Signal<GameProgressEventType::PvpShieldStateChanged> OnPvpShieldStateChanged{*this};
    Signal<GameProgressEventType::ScheduledProvinceUnlock> OnScheduledProvinceUnlock{*this};
    // Hears InboxMailExpired and no other type, although its name sounds wider.
    Signal<GameProgressEventType::InboxMailExpired> OnInboxChanged{*this};
    // Fired by DailyGoldProductSeen, so its name and its type have to be matched by hand when
    // either changes.
    Signal<GameProgressEventType::DailyGoldProductSeen> OnNewDailyOfferStarted{*this};
    Signal<GameProgressEventType::ChallengeSeasonDailyChallengesUpdated> OnChallengeSeasonDailyChallengesUpdated{*this};
    Signal<GameProgressEventType::NewChallengeSeasonStarted> OnNewChallengeSeasonStartedEvent{*this};

    // It gets the ProductRotationSlot.
    Outlet<RotationSlotOf<ShopProductRotationChanged>> OnShopProductRotationChanged{*this};

protected:
    // The channel follows from the change alone. A type without an outlet, such as XpChanged,
    // lands in a channel that nobody can subscribe to, so firing it reaches no handler and needs
    // no special case.
    void FireChange(const GameProgressEvent& change) { ChannelOf(change.Type()).Fire(change); }
};

}  // namespace morvik
