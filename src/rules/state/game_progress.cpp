/*
 * Builds a player's whole state, moves its clock and applies operations to it. The constructor for
 * a new player sets the clock and the random source, then runs Init(), which creates the parts on
 * the first run and binds them to the configuration. From then on CatchUp() brings the parts that
 * depend on time up to a new Time, and Apply() runs the rule of one operation and then tells the
 * tutorials, the statistics and the map. What the rules record on the way gathers in
 * _pendingEvents until it is polled.
 */
#include "rules/state/game_progress.h"

#include "core/random/invalid_random.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_state.h"
#include "rules/map/map_state.h"
#include "rules/map/quests/quests_state.h"
#include "rules/minigames/mini_game_state.h"
#include "rules/missions/missions_state.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/production/forge_state.h"
#include "rules/model/base/production/training_camp_state.h"
#include "rules/model/base/production/weaponsmith_state.h"
#include "rules/model/base/watchtower_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/raid_season_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/social/inbox/inbox_state.h"
#include "rules/social/invites/virality_state.h"
#include "rules/social/profile/player_statistics_state.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/consent/consent_states.h"
#include "rules/state/customer_care_logic.h"
#include "rules/state/operation_rules.h"
#include "rules/tutorial/tutorials_state.h"

namespace morvik {

// What is written to JSON and read back. Config, CustomerCareLogic and _pendingEvents are not
// listed, so a state that was read has none of them until Init() supplies the first two. Where a
// JsonKey is given, the member can be renamed without touching stored states, but the key cannot.
// Members marked IgnoreInHash may differ between two copies without a difference in the hash.
MODEL_MEMBERS(GameProgress) = {
    MEMBER(RaidSeasonTrophies, JsonKey("seasonTrophiesState"), IgnoreInHash),
    MEMBER(Profile, JsonKey("profileState")),
    MEMBER(Battling, JsonKey("battlingState")),
    MEMBER(Base, JsonKey("baseState")),
    MEMBER(Map, JsonKey("mapState")),
    MEMBER(Shop),
    MEMBER(PveEnergy),
    MEMBER(PvpEnergy),
    MEMBER(TitanEnergy),
    MEMBER(VideoAds),
    MEMBER(Inbox, JsonKey("inboxState")),
    MEMBER(RaidsHistory),
    MEMBER(Events, JsonKey("eventsState")),
    MEMBER(ChallengeSeason, JsonKey("challengeSeasonState")),
    MEMBER(PvpEvents, JsonKey("pvpEventState")),
    MEMBER(Virality, JsonKey("viralityState")),
    MEMBER(RaidSeasonState),
    MEMBER(SeenPrivacyPolicyMigration, JsonKey("seenPrivacyPolicyMigrationState")),
    MEMBER(GdprConsent, JsonKey("gdprConsentState")),
    MEMBER(UserCentricsConsent, JsonKey("userCentricsConsentState")),
    MEMBER(UkAgeGate, JsonKey("ukAgeGateState")),
    MEMBER(MiniGame, JsonKey("miniGameState")),
    MEMBER(_nextUniqueId),
    MEMBER(ConfigId),
    MEMBER(Time),
    MEMBER(StartTime),
    MEMBER(Random),
    MEMBER(Gold),
    MEMBER(Food),
    MEMBER(Iron),
    MEMBER(Recruits),
    MEMBER(Trophies, IgnoreInHash),
    MEMBER(SeenTrophies),
    MEMBER(WarsEnabled, IgnoreInHash),
    MEMBER(Progression, JsonKey("progressionState")),
    MEMBER(PlayerStatistics, JsonKey("playerStatisticsState"), IgnoreInHash),
    MEMBER(Tutorials, JsonKey("tutorialsState")),
    MEMBER(ForgeRecipes, JsonKey("forges")),
    MEMBER(TrainingCampRecipes, JsonKey("trainingCamps")),
    MEMBER(WeaponsmithRecipes, JsonKey("weaponsmiths")),
    MEMBER(Heroes, JsonKey("heroesState")),
    MEMBER(Weapons, JsonKey("weaponsState")),
    MEMBER(Inventory, JsonKey("inventoryState")),
    MEMBER(Missions, JsonKey("missionsState")),
    MEMBER(Quests, JsonKey("questsState")),
    MEMBER(AcceptedTermsLastDate),
    MEMBER(AcceptedTermsLastVersion),
    MEMBER(NoSaleOfPersonalInfo, Optional),
    MEMBER(NoSaleOfPersonalInfoTime, Optional),
    MEMBER(FirstAllianceJoined, Optional),
};

// Time and StartTime begin equal, so PlayTime() starts at 0. Both must be set before Init(), which
// ends with a catch-up to Time.
GameProgress::GameProgress(std::shared_ptr<const LogicConfiguration> configuration, int64_t time,
                           const DeterministicRandom& random)
    : Time(time), StartTime(time), Random(random) {
    Init(std::move(configuration), true);
}

// Defined here because the header only declares the part types, while destroying the parts needs
// their full definitions.
GameProgress::~GameProgress() = default;

// Reads Config, so Init() must have set it. The parts are only created here; binding them follows
// in Init().
void GameProgress::CreateParts() {
    // The starting amounts are assigned directly, not through AddGold() and the like: no event is
    // recorded, no mission counts them as earnings, and Missions and Base do not exist yet at this
    // point.
    Gold = Config->InitialGemAmount;
    Food = Config->Base->InitialFoodAmount;
    Iron = Config->Base->InitialIronAmount;
    Recruits = Config->Base->InitialRecruitsAmount;
    RaidSeasonTrophies.Create();
    SeenTrophies = -1;
    WarsEnabled = true;
    Battling.Create();
    Profile.Create();
    Progression.Create();
    PlayerStatistics.Create();
    Tutorials.Create();
    Shop.Create();
    Base.Create();
    Map.Create();
    ForgeRecipes.Create();
    TrainingCampRecipes.Create();
    WeaponsmithRecipes.Create();
    Heroes.Create();
    Weapons.Create();
    Inventory.Create();
    Missions.Create();
    Quests.Create();
    Inbox.Create();
    RaidsHistory.Create();
    Events.Create();
    PvpEvents.Create();
    Virality.Create();
    RaidSeasonState.Create();
    ChallengeSeason.Create();
    GdprConsent.Create();
    UkAgeGate.Create();
    UserCentricsConsent.Create();
    MiniGame.Create();
    SeenPrivacyPolicyMigration.Create();
}

// With firstTime false the parts must be there already, from JSON or from an earlier run, because
// they are used without a check.
void GameProgress::Init(std::shared_ptr<const LogicConfiguration> configuration, bool firstTime) {
    Config = std::move(configuration);
    // All stored parts are created before the first of them is bound, since each Init() below is
    // handed the whole state and may reach for another part.
    if (firstTime) CreateParts();

    // Made anew on every run, not just the first: it is not stored, so a state read from JSON
    // arrives without it.
    CustomerCareLogic.Create();
    CustomerCareLogic->Init(*this);
    Battling->Init(*this, firstTime);
    Shop->Init(*this, firstTime);
    Profile->Init(*this, firstTime);
    Progression->Init(*this, firstTime);
    PlayerStatistics->Init(*this, firstTime);
    Heroes->Init(*this, firstTime);
    Weapons->Init(*this, firstTime);
    // These three receive Base before its own Init() has run below. Base exists by now but is not
    // yet bound to the new configuration.
    ForgeRecipes->Init(*this, *Base, firstTime);
    TrainingCampRecipes->Init(*this, *Base, firstTime);
    WeaponsmithRecipes->Init(*this, *Base, firstTime);
    Base->Init(*this, firstTime);
    Map->Init(*this, firstTime);
    Inbox->Init(*this, firstTime);
    // The limit is passed again on every run, so a changed configuration takes effect on an
    // existing history too.
    RaidsHistory->Init(firstTime, Config->Watchtower->MaxRaidsHistoryResults);
    Inventory->Init(*this, firstTime);
    Missions->Init(*this, firstTime);
    Tutorials->Init(*this, firstTime);
    Quests->Init(*this, firstTime);
    // The four timed resources are members by value and need no Create(). They share one class,
    // and the type passed here tells them apart; TitanEnergy goes by the type AllianceEnergy.
    PveEnergy.Init(TimedResourceType::PveEnergy, *this, Config->PveEnergy, firstTime);
    PvpEnergy.Init(TimedResourceType::PvpEnergy, *this, Config->PvpEnergy, firstTime);
    TitanEnergy.Init(TimedResourceType::AllianceEnergy, *this, Config->Alliance->TitanEnergy, firstTime);
    VideoAds.Init(TimedResourceType::VideoAds, *this, Config->VideoAds, firstTime);
    Events->Init(*this, firstTime);
    Virality->Init(*this);
    ChallengeSeason->Init(*this, firstTime);
    RaidSeasonState->Init(*this, firstTime);
    PvpEvents->Init(*this, firstTime);
    GdprConsent->Init(*this);
    MiniGame->Init(*this);

    // A second step for the tutorials, once the parts above are bound.
    Tutorials->FinishInit();

    // Only a new state is caught up here. One that was read or bound again keeps its old Time
    // until somebody calls CatchUp().
    if (firstTime) CatchUp(Time);
}

void GameProgress::CatchUp(int64_t serverTime) {
    // Must come first, because the parts measure against Time. With Time going from 100 to 160, a
    // running timer that ends at 150 counts as finished in the calls below.
    Time = serverTime;
    Base->CatchUp();
    Map->CatchUp();
    PveEnergy.CatchUp();
    PvpEnergy.CatchUp();
    TitanEnergy.CatchUp();
    VideoAds.CatchUp();
    Shop->CatchUp();
    Missions->CatchUp();
    Events->CatchUp();
    PvpEvents->CatchUp();
    Battling->CatchUp();
    Inbox->CatchUp();
}

namespace {

// An operation that names what is not there has broken a rule, whichever lookup finds that out.
OperationResult ApplyRule(GameProgress& state, Operation& operation) {
    // Exceptions of other kinds pass through unchanged.
    try {
        return OperationRules::Instance().Apply(state, operation);
    } catch (const KeyNotFoundException& error) {
        // The message is kept, and the caught exception travels along as the cause.
        throw GameLogicException(error.Message(), std::current_exception());
    } catch (const OutOfRangeException& error) {
        throw GameLogicException(error.Message(), std::current_exception());
    } catch (const NullReferenceException& error) {
        throw GameLogicException(error.Message(), std::current_exception());
    }
}

}  // namespace

// Nothing is rolled back. If the rule throws, the steps after it do not run, and what it had
// changed stays changed.
OperationResult GameProgress::Apply(Operation& operation) {
    // Static because the operation keeps the pointer after this call has returned.
    static InvalidRandom invalidRandom;
    operation.UnsafeRandom = &invalidRandom;
    // Draws through this pointer advance the stored Random, so they shift every later draw from
    // it. Only the operation types accepted here get it.
    if (Operation::CanUseUnsafeRandom(operation.OperationType())) operation.UnsafeRandom = &Random;
    // Events of an earlier operation or catch-up may still be waiting. With 3 waiting and 2 added,
    // the statistics get the last 2. A position is kept, not a pointer, because the vector may
    // move as it grows. A rule must not poll the events, or this position could lie past the end.
    const size_t earlierEvents = _pendingEvents.size();
    const OperationResult result = ApplyRule(*this, operation);
    Tutorials->PostApply(operation, result);
    // The span is taken after the tutorials have run, so events they record are included. It
    // points into _pendingEvents, so nothing may be recorded while the statistics read it.
    PlayerStatistics->PostApply(operation, std::span(_pendingEvents).subspan(earlierEvents));
    // Events recorded from here on still reach the screens but not the statistics of this
    // operation.
    Map->OnDeed();
    return result;
}

}  // namespace morvik
