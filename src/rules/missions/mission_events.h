/*
 * Defines one small class for each kind of deed, all derived from MissionEvent, so that a single
 * ProcessEvent can take any of them. The counting side asks for a kind with As and reads the
 * fields of that kind. Battle results form a small hierarchy: kills at its root, rewards and
 * victory above it, then the single battles. A goal can therefore ask for one battle or for a
 * whole family.
 */
#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "core/collections/indexed_dictionary.h"
#include "rules/common/entity.h"
#include "rules/map/quests/quest_line_difficulty.h"
#include "rules/state/resource_type.h"

// The deeds that missions count. A rule reports each right after it is done:
//
//     progress.Missions->ProcessEvent(HeroTrainedMissionEvent(2));
//
// An event lives for that one call; it is never stored, sent or shown.

namespace morvik {

// Declared with their underlying type, these enums can be stored by value here without their
// headers; the type must match the one in the definition.
enum class BattleType : int32_t;
enum class ElementType : int32_t;

class MissionEvent {
public:
    // Events that happen once and have no quantity leave the amount at 0 and are counted by their
    // kind alone.
    explicit MissionEvent(int32_t amount = 0) : Amount(amount) {}
    virtual ~MissionEvent() = default;

    int32_t Amount;

    // None when it is of another kind.
    template <class Kind>
    const Kind* As() const {
        // Matches derived kinds too: asking for PvpBattleFinishedMissionEvent also finds the PvP
        // event battle, and asking for IEnemiesKilledEvent finds every battle that tells its
        // kills. The cast needs the virtual destructor above, which makes the class polymorphic.
        return dynamic_cast<const Kind*>(this);
    }
};

// ---- at the base ----

// Amount is the signed change. Collecting from a building is reported twice: as a change and as a collection.
class ResourceChangedMissionEvent final : public MissionEvent {
public:
    ResourceChangedMissionEvent(ResourceType resource, int32_t amount, bool isCollection)
        : MissionEvent(amount), Resource(resource), IsCollection(isCollection) {}
    ResourceType Resource;
    // CollectResource counts only reports with this flag, so the plain change of the same
    // collection does not add to it.
    bool IsCollection;
};

class XpGainedMissionEvent final : public MissionEvent {
public:
    explicit XpGainedMissionEvent(int32_t amount) : MissionEvent(amount) {}
};

// Carries no details: goals about buildings take it as a sign to look at the base again.
class BuildingChangedMissionEvent final : public MissionEvent {};

class HeroTrainedMissionEvent final : public MissionEvent {
public:
    explicit HeroTrainedMissionEvent(int32_t amount) : MissionEvent(amount) {}
};

// A hero or a weapon was added, levelled or ascended.
class OwnedEntityUpdatedMissionEvent : public MissionEvent {
public:
    // An ascension that leaves the level alone passes -1 as the new level. Goals test for 0 or
    // more before they count, so such an update is no level-up.
    OwnedEntityUpdatedMissionEvent(std::string ownedId, int32_t newAscensionLevel, int32_t newLevel)
        : Id(std::move(ownedId)), NewAscensionLevel(newAscensionLevel), NewLevel(newLevel) {}
    std::string Id;
    int32_t NewAscensionLevel;  // -1: as before
    int32_t NewLevel;           // likewise
};

// Heroes and weapons have separate classes with the same fields, because goals tell them apart by
// class alone.
class HeroUpdatedMissionEvent final : public OwnedEntityUpdatedMissionEvent {
public:
    using OwnedEntityUpdatedMissionEvent::OwnedEntityUpdatedMissionEvent;
};

class WeaponUpdatedMissionEvent final : public OwnedEntityUpdatedMissionEvent {
public:
    using OwnedEntityUpdatedMissionEvent::OwnedEntityUpdatedMissionEvent;
};

class WeaponDisassembledMissionEvent final : public MissionEvent {
public:
    explicit WeaponDisassembledMissionEvent(int32_t amount) : MissionEvent(amount) {}
};

class BattleItemsCraftedMissionEvent final : public MissionEvent {
public:
    BattleItemsCraftedMissionEvent(std::string itemId, int32_t amount) : MissionEvent(amount), Id(std::move(itemId)) {}
    std::string Id;
};

class SummonUsedMissionEvent final : public MissionEvent {
public:
    // Summoning 10 heroes and 5 weapons gives an amount of 15, which is what a goal for summons of
    // either sort counts.
    SummonUsedMissionEvent(int32_t heroAmount, int32_t weaponAmount)
        : MissionEvent(heroAmount + weaponAmount), HeroAmount(heroAmount), WeaponAmount(weaponAmount) {}
    int32_t HeroAmount;
    int32_t WeaponAmount;
};

class SendFriendInviteMissionEvent final : public MissionEvent {};
class OpenWantedMissionChestEvent final : public MissionEvent {};

class QuestLineCompletedMissionEvent final : public MissionEvent {
public:
    explicit QuestLineCompletedMissionEvent(QuestLineDifficulty difficulty) : Difficulty(difficulty) {}
    // The goal for challenge events counts only the four event difficulties; a line of another
    // difficulty adds nothing.
    QuestLineDifficulty Difficulty;
};

// ---- in battle ----

class PveBattleEnteredMissionEvent final : public MissionEvent {};
// Entering and finishing a battle are separate events, so goals for playing count at the start and
// goals for winning at the end.
class PvpBattleEnteredMissionEvent final : public MissionEvent {};
class PvpEventBattleEnteredMissionEvent final : public MissionEvent {};
class TitanBattleEnteredMissionEvent final : public MissionEvent {};
class QuestBattleEnteredMissionEvent final : public MissionEvent {};
class AllianceWarBattleEnteredMissionEvent final : public MissionEvent {};

class BattleItemsUsedMissionEvent final : public MissionEvent {
public:
    BattleItemsUsedMissionEvent(std::string itemId, int32_t amount) : MissionEvent(amount), Id(std::move(itemId)) {}
    std::string Id;
};

class TitanBattleFinishedMissionEvent final : public MissionEvent {
public:
    explicit TitanBattleFinishedMissionEvent(int32_t damageDone) : DamageDone(damageDone) {}
    // Kept apart from Amount, which stays 0 for this event.
    int32_t DamageDone;
};

// The configuration ids of the beaten enemies by their colour, one for each.
using EnemiesByElement = IndexedDictionary<ElementType, std::vector<std::string>>;

// The constructor is protected, so only a concrete battle can be reported, while goals about kills
// can still ask for this class.
class IEnemiesKilledEvent : public MissionEvent {
public:
    // The type is written with its namespace because the member takes over the plain name within
    // the class.
    morvik::BattleType BattleType;
    EnemiesByElement EnemiesKilled;

protected:
    IEnemiesKilledEvent(morvik::BattleType battleType, EnemiesByElement enemiesKilled)
        : BattleType(battleType), EnemiesKilled(std::move(enemiesKilled)) {}
};

// Every battle that gives rewards also tells its kills.
class IRewardsCollectedEvent : public IEnemiesKilledEvent {
public:
    bool IsVictory;
    // Goals about loot add up the amounts of the matching entries, so one kind of reward may be
    // split over several.
    std::vector<EntityIdWithAmount> Rewards;

protected:
    IRewardsCollectedEvent(morvik::BattleType battleType, bool isVictory, std::vector<EntityIdWithAmount> rewards,
                           EnemiesByElement enemiesKilled)
        : IEnemiesKilledEvent(battleType, std::move(enemiesKilled)),
          IsVictory(isVictory),
          Rewards(std::move(rewards)) {}
};

class PveBattleFinishedMissionEvent final : public IRewardsCollectedEvent {
public:
    PveBattleFinishedMissionEvent(bool isVictory, std::vector<EntityIdWithAmount> rewards, int32_t itemsCollected,
                                  std::vector<std::string> stagePropertyIds, EnemiesByElement enemiesKilled,
                                  int32_t bossEnemiesKilled);
    int32_t ItemsCollected;
    // Wins are counted once for each matching entry, so an id that is listed twice adds 2.
    std::vector<std::string> StagePropertyIds;
    // Read for goals about bosses, whether or not the battle was won.
    int32_t BossEnemiesKilled;
};

class QuestBattleFinishedMissionEvent final : public IRewardsCollectedEvent {
public:
    QuestBattleFinishedMissionEvent(std::string questLine, bool isVictory, std::vector<EntityIdWithAmount> rewards,
                                    int32_t itemsCollected, EnemiesByElement enemiesKilled, int32_t commonEnemiesKilled,
                                    int32_t bossEnemiesKilled);
    std::string QuestLine;  // the level's province id, with its "quest_"
    int32_t ItemsCollected;
    int32_t CommonEnemiesKilled;
    int32_t BossEnemiesKilled;
};

// Not final, since the PvP event battle derives from it and is meant to be found under this kind
// as well.
class PvpBattleFinishedMissionEvent : public IRewardsCollectedEvent {
public:
    PvpBattleFinishedMissionEvent(bool isVictory, std::vector<EntityIdWithAmount> rewards,
                                  EnemiesByElement enemiesKilled);
};

class PvpEventBattleFinishedMissionEvent final : public PvpBattleFinishedMissionEvent {
public:
    PvpEventBattleFinishedMissionEvent(bool isVictory, std::vector<EntityIdWithAmount> rewards,
                                       EnemiesByElement enemiesKilled);
};

// It derives from the kills class directly and has no rewards, so goals about loot never see it.
class AllianceWarBattleFinishedMissionEvent final : public IEnemiesKilledEvent {
public:
    AllianceWarBattleFinishedMissionEvent(bool isVictory, EnemiesByElement enemiesKilled);
    bool IsVictory;
};

class TitanKilledMissionEvent final : public IEnemiesKilledEvent {
public:
    TitanKilledMissionEvent(ElementType element, std::string titanId, int32_t stars, int64_t killedAt);
    // Compared with the least number that the goal asks for, so a titan with more stars counts as
    // well.
    int32_t Stars;
    int64_t KilledAt;
};

}  // namespace morvik
