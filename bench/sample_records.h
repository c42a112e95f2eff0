/*
 * Defines the records from which the sample documents are built: a player's state with PlayerState
 * at its root, and a configuration with BattleConfiguration at its root. They are plain data with
 * start values; the MODEL lines tie them to the member tables in sample_records.cpp, through which
 * they become JSON. Small parts are held by value, larger ones through shared_ptr, and buildings
 * through a pointer to their base class because their fields differ by kind. An std::optional
 * member is marked Optional in its table.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/collections/bounded_queue.h"
#include "core/collections/indexed_dictionary.h"
#include "core/collections/ordered_set.h"
#include "core/json/model.h"
#include "core/random/deterministic_random.h"

// Records in the shapes of the game's own: the same kinds of members in about the same mixture.
namespace morvik::sample {

// None comes first, so a zero value means no element. BuildingKind below has no None: there 0 is
// Stronghold, 1 is left out, and the count goes on from Mine at 2, which makes Farm 3, House 6 and
// Forge 8. Inserting a name in the middle would shift the ones after it.
MORVIK_ENUM(Element, None, Red, Green, Blue, Yellow, Purple)
MORVIK_ENUM(HeroClass, None, Barbarian, Cleric, Druid, Fighter, Monk, Paladin, Ranger, Rogue, Sorcerer, Wizard)
MORVIK_ENUM(BuildingKind, Stronghold = 0, Mine = 2, Farm, IronStorage, FoodStorage, House, Watchtower, Forge,
            TrainingCamp)
MORVIK_ENUM(BuildingAction, None, Upgrading, Converting)
MORVIK_ENUM(MissionKind, None, DefeatEnemies, WinBattles, CollectFood, CollectIron, TrainHeroes, LevelUpHeroes,
            CraftItems, OpenChests, JoinHunts)

// ---- the player's state ----

struct Timer {
    int64_t StartTime = 0;
    int32_t Duration = 0;
    MODEL(Timer)
};

struct Hero {
    std::string Id;
    int32_t Level = 1;
    int32_t AscensionLevel = 0;
    int32_t SpecialLevel = 0;
    // Null in a new Hero, which is not the same as an empty set; test it before use.
    std::shared_ptr<OrderedSet<int32_t>> UnlockedTalentNodeIds;
    int32_t PermanentCostumeBonusLevel = 0;
    int32_t Xp = 0;
    std::optional<std::string> ParentHeroOwnedId;
    MODEL(Hero)
};

struct OwnedHero {
    std::string Key;
    // Also null until somebody sets it, so an OwnedHero made by hand is incomplete without this
    // step.
    std::shared_ptr<Hero> HeroDefinition;
    // Three states are possible: no dictionary, an empty one, and one with costumes. The keys are
    // the costumes' own Ids.
    std::optional<IndexedDictionary<std::string, std::shared_ptr<Hero>>> Costumes;
    std::optional<std::string> ActiveHeroDefinitionId;
    bool Favourite = false;
    int64_t ReceivedTime = 0;
    MODEL(OwnedHero)
};

struct Weapon {
    std::string Id;
    int32_t Level = 1;
    int32_t AscensionLevel = 1;
    MODEL(Weapon)
};

struct OwnedWeapon {
    std::string Key;
    std::shared_ptr<Weapon> WeaponDefinition;
    MODEL(OwnedWeapon)
};

struct Team {
    std::string Name;
    std::vector<std::string> HeroIds;
    std::vector<std::string> WeaponIds;
    int32_t LeaderIndex = 0;
    MODEL(Team)
};

// Abstract base of the buildings. Keep them behind a pointer: the concrete classes may add fields,
// as Forge does, and these are reached through the virtual method and the model, not through a
// copy of the base part.
class Building {
public:
    virtual ~Building() = default;
    // Derived from the class and not stored, so the kind cannot disagree with the object's real
    // type. A further kind needs a class with this override, a POLYMORPHIC_MODEL line and a member
    // table.
    virtual BuildingKind TypeOfBuilding() const = 0;

    int32_t Level = 0;
    std::string Slot;
    bool Active = true;
    int64_t LastCollectionTime = 0;
    BuildingAction Action = BuildingAction::None;
    // Held by value, so there is no null to test: an idle building has a timer with start and
    // duration 0.
    Timer BuildingTimer;
    POLYMORPHIC_MODEL(Building)
};

class House : public Building {
public:
    BuildingKind TypeOfBuilding() const override { return BuildingKind::House; }
    POLYMORPHIC_MODEL(House, Building)
};
class Farm : public Building {
public:
    BuildingKind TypeOfBuilding() const override { return BuildingKind::Farm; }
    POLYMORPHIC_MODEL(Farm, Building)
};
class Mine : public Building {
public:
    BuildingKind TypeOfBuilding() const override { return BuildingKind::Mine; }
    POLYMORPHIC_MODEL(Mine, Building)
};
class Forge : public Building {
public:
    BuildingKind TypeOfBuilding() const override { return BuildingKind::Forge; }
    std::optional<std::string> ActiveRecipeId;
    std::vector<std::string> UnlockedRecipeIds;
    Timer RecipeTimer;
    POLYMORPHIC_MODEL(Forge, Building)
};

struct Mission {
    std::string Id;
    MissionKind Kind = MissionKind::None;
    int32_t Progress = 0;
    int32_t Target = 0;
    bool RewardCollected = false;
    int64_t EndTime = 0;
    // An absent value and Element::None are different things here; code that compares elements has
    // to test for presence first.
    std::optional<Element> RequiredElement;
    MODEL(Mission)
};

struct LevelRecord {
    std::string LevelId;
    int32_t Stars = 0;
    int32_t TimesWon = 0;
    int32_t BestTime = 0;
    MODEL(LevelRecord)
};

struct EventState {
    std::string EventId;
    int32_t Score = 0;
    int32_t BestRank = 0;
    float Difficulty = 0;
    std::vector<LevelRecord> Levels;
    OrderedSet<std::string> ClaimedRewardIds;
    MODEL(EventState)
};

struct BattleReport {
    std::string OpponentName;
    int64_t Time = 0;
    int32_t TrophyChange = 0;
    bool Won = false;
    std::vector<std::string> OpponentHeroIds;
    MODEL(BattleReport)
};

struct PlayerState {
    int32_t ConfigId = 0;
    int64_t Time = 0;
    int64_t StartTime = 0;
    DeterministicRandom Random;
    int32_t Gold = 0;
    int32_t Food = 0;
    int32_t Iron = 0;
    int32_t Recruits = 0;
    int32_t Trophies = 0;
    std::string Name;
    std::optional<std::string> AllianceId;
    IndexedDictionary<std::string, std::shared_ptr<OwnedHero>> Heroes;
    IndexedDictionary<std::string, std::shared_ptr<OwnedWeapon>> Weapons;
    IndexedDictionary<std::string, int32_t> Items;
    // The values are pointers to the base, so one dictionary can hold a House next to a Forge with
    // its recipes. The key repeats the building's Slot.
    IndexedDictionary<std::string, std::shared_ptr<Building>> Buildings;
    std::vector<Team> Teams;
    // Copying this vector shares the missions between both copies, while Teams and Levels, held by
    // value, are copied whole.
    std::vector<std::shared_ptr<Mission>> Missions;
    std::vector<LevelRecord> Levels;
    IndexedDictionary<std::string, std::shared_ptr<EventState>> Events;
    IndexedDictionary<std::string, int64_t> Statistics;
    OrderedSet<std::string> SeenTutorialIds;
    BoundedQueue<BattleReport> Reports;
    MODEL(PlayerState)
};

// ---- a part of the configuration ----

struct HeroConfiguration {
    std::string Id;
    Element ElementType = Element::None;
    HeroClass ClassType = HeroClass::None;
    std::string FamilyId;
    // Nothing here keeps this list and the next two equally long or filled, so check the size
    // before taking an entry by ascension.
    std::vector<int32_t> AttackPerAscension;
    std::vector<int32_t> DefensePerAscension;
    std::vector<int32_t> HealthPerAscension;
    int32_t ManaSpeedPerMil = 0;
    float AttackAnimationDelay = 0;
    int32_t Rarity = 1;
    std::string SpecialId;
    std::optional<std::string> Origin;
    bool IsTrainer = false;
    int64_t CanBeReceivedDate = 0;
    bool FeaturedInUi = false;
    std::optional<std::string> ParentHeroId;
    std::optional<std::string> CostumeBonusesId;
    std::optional<std::vector<std::string>> PassiveSkillIds;
    MODEL(HeroConfiguration)
};

struct Enemy {
    std::string EnemyId;
    int32_t Level = 1;
    int32_t Wave = 0;
    int32_t Slot = 0;
    int32_t HealthFactorPerMil = 0;
    MODEL(Enemy)
};

struct Reward {
    std::string EntityId;
    int32_t Amount = 0;
    int32_t Weight = 0;
    MODEL(Reward)
};

struct LevelConfiguration {
    std::string Id;
    int32_t EnergyCost = 0;
    int32_t Xp = 0;
    std::string BackgroundId;
    std::optional<std::string> DialogueId;
    std::vector<Enemy> Enemies;
    std::vector<Reward> Rewards;
    MODEL(LevelConfiguration)
};

struct BattleConfiguration {
    // The board starts at 7 by 5, that is 35 cells, unless the configuration sets other numbers.
    int32_t BoardColumns = 7;
    int32_t BoardRows = 5;
    float ComboDamageFactor = 0;
    IndexedDictionary<std::string, std::shared_ptr<HeroConfiguration>> Heroes;
    IndexedDictionary<std::string, std::shared_ptr<LevelConfiguration>> Levels;
    IndexedDictionary<std::string, std::string> SpecialDescriptions;
    MODEL(BattleConfiguration)
};

}  // namespace morvik::sample
