#include "rules/state/game_progress.h"

#include "core/random/invalid_random.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/level/progression_state.h"
#include "rules/state/operation_rules.h"

namespace morvik {

// A feature joins the state by a line in each of three lists; their complete orders are these.
//
// Members, as they travel:
//     season trophies, profile, battles, base, map, shop, PvE energy, PvP energy, titan energy, video ads, inbox, raids
//     history, invites, raid season, notice of the privacy policy, GDPR consent, consent controller, UK age gate,
//     minigame, next id;
//     configuration id, time, start time, random, gold, food, iron, recruits, trophies, seen trophies, wars enabled,
//     progression, statistics, tutorials, forges, training camps, weaponsmiths, heroes, weapons, inventory, missions,
//     quests, events, challenge season, tournament, accepted terms, sale of personal information, first alliance.
//
// Init:
//     battles, shop, profile, progression, statistics, heroes, weapons, forges, training camps, weaponsmiths, base,
//     map, inbox, raids history, inventory, missions, tutorials, quests, PvE energy, PvP energy, titan energy, video
//     ads, events, invites, challenge season, raid season, tournament, GDPR consent, UK age gate, minigame, notice of
//     the privacy policy; then the tutorial is completed where the configuration skips it.
//
// Catch-up:
//     base, map, PvE energy, PvP energy, titan energy, video ads, shop, missions, events, tournament, battles, inbox.
//
// After each operation the tutorials and then the statistics look at it.

MODEL_MEMBERS(GameProgress) = {
    MEMBER(Base, JsonKey("baseState")),
    MEMBER(PveEnergy),
    MEMBER(PvpEnergy),
    MEMBER(TitanEnergy),
    MEMBER(VideoAds),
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
    MEMBER(AcceptedTermsLastDate),
    MEMBER(AcceptedTermsLastVersion),
    MEMBER(NoSaleOfPersonalInfo, Optional),
    MEMBER(NoSaleOfPersonalInfoTime, Optional),
    MEMBER(FirstAllianceJoined, Optional),
};

GameProgress::GameProgress(std::shared_ptr<const LogicConfiguration> configuration, int64_t time,
                           const DeterministicRandom& random)
    : Time(time), StartTime(time), Random(random) {
    Init(std::move(configuration), true);
}

GameProgress::~GameProgress() = default;

void GameProgress::Init(std::shared_ptr<const LogicConfiguration> configuration, bool firstTime) {
    Config = std::move(configuration);
    if (firstTime) {
        Gold = Config->InitialGemAmount;
        Food = Config->Base->InitialFoodAmount;
        Iron = Config->Base->InitialIronAmount;
        Recruits = Config->Base->InitialRecruitsAmount;
        SeenTrophies = -1;
        WarsEnabled = true;
        Progression.Create();
        Base.Create();
    }

    Progression->Init(*this, firstTime);
    Base->Init(*this, firstTime);
    PveEnergy.Init(TimedResourceType::PveEnergy, *this, Config->PveEnergy, firstTime);
    PvpEnergy.Init(TimedResourceType::PvpEnergy, *this, Config->PvpEnergy, firstTime);
    TitanEnergy.Init(TimedResourceType::AllianceEnergy, *this, Config->Alliance->TitanEnergy, firstTime);
    VideoAds.Init(TimedResourceType::VideoAds, *this, Config->VideoAds, firstTime);

    if (firstTime) CatchUp(Time);
}

void GameProgress::CatchUp(int64_t serverTime) {
    Time = serverTime;
    PveEnergy.CatchUp();
    PvpEnergy.CatchUp();
    TitanEnergy.CatchUp();
    VideoAds.CatchUp();
}

OperationResult GameProgress::Apply(Operation& operation) {
    static InvalidRandom invalidRandom;
    operation.UnsafeRandom = &invalidRandom;
    if (Operation::CanUseUnsafeRandom(operation.OperationType())) operation.UnsafeRandom = &Random;
    return OperationRules::Instance().Apply(*this, operation);
}

}  // namespace morvik
