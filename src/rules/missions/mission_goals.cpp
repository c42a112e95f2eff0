/*
 * Turns each reported event into progress of a running mission. ProcessEvent wraps the event in a
 * Deed for the length of the call and puts four questions to it: how much to add, whether a streak
 * ends, which owned id to count once, and whether to look at the game again. Each answer depends
 * on the mission's goal, and an event that does not concern the goal gives 0, false or null.
 * Refresh needs no event and reads buildings, heroes, weapons or the map. GoalSubject is plain
 * text that each goal reads in its own way, as a colour, an id, a name or a number.
 */
#include <algorithm>
#include <array>
#include <functional>

#include "core/support/logging.h"
#include "core/support/parse_number.h"
#include "core/support/string_utils.h"
#include "rules/battle/board/records/battle_enums.h"
#include "rules/battle/board/records/element_type.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/map_state.h"
#include "rules/missions/active_mission_state.h"
#include "rules/missions/mission_events.h"
#include "rules/missions/missions_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/building_state.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/configuration/hero_definition.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/model/weapons/weapon_definition.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/pvp/raids_configuration.h"
#include "rules/state/game_progress.h"

// What each goal counts. Most add up deeds; some count each hero or weapon once, two count victories in a row, and some
// describe a state of the game, at which they look again when a deed may have changed it.

namespace morvik {

namespace {

// One event as one mission sees it: each method answers what it counts for some of the goals.
class Deed {
public:
    // Keeps references only, the subject being one into the mission, so a Deed must not outlive
    // its arguments.
    Deed(const MissionEvent& event, const MissionDefinition& mission, const GameProgress& progress)
        : _event(event), _mission(mission), _subject(mission.GoalSubject), _progress(progress) {}

    int32_t Amount() const;                     // for the goals that add up
    bool BreaksStreak() const;                  // for those of victories in a row
    const std::string* CountedOwnedId() const;  // for those that count each hero or weapon once
    bool CallsForRefresh() const;               // for those that describe a state

private:
    template <class Kind>
    int32_t One() const {
        return _event.As<Kind>() ? 1 : 0;
    }
    template <class Kind>
    int32_t AmountOf() const {
        // The amount is read only when the kind fits, since it means something different in each
        // event.
        return _event.As<Kind>() ? _event.Amount : 0;
    }
    template <class Kind, class Count>
    int32_t Of(const Count& count) const {
        const Kind* event = _event.As<Kind>();
        // A count may also answer true or false, which becomes 1 or 0.
        return event ? static_cast<int32_t>(count(*event)) : 0;
    }
    template <class Kind>
    int32_t Victory() const {
        return Of<Kind>([](const Kind& battle) { return battle.IsVictory; });
    }
    template <class Kind>
    bool Defeat() const {
        // A lost battle gives 1 > 0 and a won one 1 > 1; an event of another kind gives 0 > 0, so
        // it is no defeat.
        return One<Kind>() > Victory<Kind>();
    }
    template <class Kind>
    int32_t LevelUp() const {
        // An update that only ascends carries -1 as its level and does not count.
        return Of<Kind>([](const Kind& update) { return update.NewLevel >= 0; });
    }
    // The subject is an item id, or empty for any.
    template <class Kind>
    int32_t Items() const {
        return Of<Kind>([&](const Kind& items) { return _subject.empty() || _subject == items.Id ? items.Amount : 0; });
    }

    int32_t ResourceChange(bool onlyCollections) const;
    int32_t Loot(std::initializer_list<BattleType> battles) const;
    int32_t LootedItems(const std::string& kind) const;
    int32_t Kills(std::initializer_list<BattleType> battles, bool emptyMeansAll) const;
    int32_t KillsOfSubject() const;
    int32_t BossKills() const;
    int32_t QuestKills() const;
    int32_t RaidVictory() const;
    int32_t TitanOfStars() const;
    int32_t Summons() const;
    int32_t CompletedChallenge() const;
    // The name must match exactly, letter case included.
    bool IsColour(ElementType element) const { return _subject == "All" || _subject == NameOf(element); }

    const MissionEvent& _event;
    const MissionDefinition& _mission;
    const std::string& _subject;
    const GameProgress& _progress;
};

int32_t Deed::Amount() const {
    using enum MissionGoal;
    using Battle = BattleType;
    // Goals that are missing here are counted by CountedOwnedId or Refresh; listing one in both
    // places would count a deed twice.
    switch (_mission.Goal) {
        case CollectResource: return ResourceChange(true);
        // A change of -30 gives 0 here and 30 for SpendResource; a change of 30 does the reverse.
        case AccumulateResource: return std::max(0, ResourceChange(false));
        case SpendResource: return std::max(0, -ResourceChange(false));
        // PvP event battles have a battle type of their own, which is not in this list, so their
        // loot does not count.
        case CollectResourceFromBattles: return Loot({Battle::PvE, Battle::Quest, Battle::PvP});
        case CollectResourceFromPveBattles: return Loot({Battle::PvE});
        case CollectResourceFromPvpBattles: return Loot({Battle::PvP});
        // Unlike the resource goals above, the two item goals take loot from any battle that has
        // rewards.
        case CollectItemsFromBattles: return LootedItems("");
        case CollectItemsOfTypeFromBattles: return LootedItems(_subject);

        case TrainHeroes: return AmountOf<HeroTrainedMissionEvent>();
        case LevelUpHeroesXTimes: return LevelUp<HeroUpdatedMissionEvent>();
        case LevelUpWeaponsXTimes: return LevelUp<WeaponUpdatedMissionEvent>();
        case DisassembleWeapon: return AmountOf<WeaponDisassembledMissionEvent>();
        case CraftBattleItems: return Items<BattleItemsCraftedMissionEvent>();
        case UseBattleItems: return Items<BattleItemsUsedMissionEvent>();
        case UseSummons: return Summons();
        case SendFriendInvite: return One<SendFriendInviteMissionEvent>();
        case GainXp: return AmountOf<XpGainedMissionEvent>();
        case OpenWantedMissionChest: return One<OpenWantedMissionChestEvent>();
        case CompleteChallengeEvent: return CompletedChallenge();

        // An event is of one kind at most, so this sum is 0 or 1; the same holds for the sum of
        // victories below.
        case PlayPveBattles: return One<PveBattleEnteredMissionEvent>() + One<QuestBattleEnteredMissionEvent>();
        case WinPveBattles:
        // Streaks add up like plain victories; what makes them streaks is the reset after
        // BreaksStreak.
        case WinConsecutivePveBattles:
            return Victory<PveBattleFinishedMissionEvent>() + Victory<QuestBattleFinishedMissionEvent>();
        case WinPveBattlesWithStageProperty:
            return Of<PveBattleFinishedMissionEvent>([&](const auto& battle) {
                return battle.IsVictory ? std::ranges::count(battle.StagePropertyIds, _subject) : 0;
            });
        case WinQuestBattles: return Victory<QuestBattleFinishedMissionEvent>();
        case KillPveEnemies: return Kills({Battle::PvE, Battle::Quest}, false);
        // An empty list stands for every battle type, titans and alliance wars included.
        case KillEnemies: return Kills({}, false);
        case KillEnemiesOfType: return BossKills();
        case KillSpecificPveEnemy: return KillsOfSubject();
        case KillQuestPveEnemy: return QuestKills();

        case PlayPvpBattles: return One<PvpBattleEnteredMissionEvent>();
        case WinPvpBattles:
        case WinConsecutivePvpBattles: return RaidVictory();
        // The flag lets an empty subject mean every colour; the PvE goals pass false and need
        // "All" for that.
        case KillPvpEnemies: return Kills({Battle::PvP, Battle::PvpEvent}, true);
        case PlayAllianceWarBattles: return One<AllianceWarBattleEnteredMissionEvent>();
        case WinAllianceWarBattles: return Victory<AllianceWarBattleFinishedMissionEvent>();
        case KillPvpEnemiesInWar: return Kills({Battle::AllianceWar}, true);
        case PlayTitanBattles: return One<TitanBattleEnteredMissionEvent>();
        case KillTitans: return One<TitanKilledMissionEvent>();
        case KillTitansOfStars: return TitanOfStars();
        default: return 0;
    }
}

bool Deed::BreaksStreak() const {
    switch (_mission.Goal) {
        case MissionGoal::WinConsecutivePveBattles:
            return Defeat<PveBattleFinishedMissionEvent>() || Defeat<QuestBattleFinishedMissionEvent>();
        // A lost PvP event battle ends the streak too, as its class derives from this one.
        case MissionGoal::WinConsecutivePvpBattles: return Defeat<PvpBattleFinishedMissionEvent>();
        default: return false;
    }
}

// The subject is a colour or "All" for levelling, and the ascension that is reached for ascending.
const std::string* Deed::CountedOwnedId() const {
    const auto levelled = [&](const OwnedEntityUpdatedMissionEvent* update) { return update && update->NewLevel >= 0; };
    const auto ascended = [&](const OwnedEntityUpdatedMissionEvent* update) {
        // The subject is compared as text with the exact step: "3" counts an update that reaches
        // 3, but not one that reaches 4.
        const bool counts =
            update && update->NewAscensionLevel >= 0 && _subject == std::to_string(update->NewAscensionLevel);
        // Points into the event, so it is valid only while the event is being processed.
        return counts ? &update->Id : nullptr;
    };
    const auto colourOfHero = [&](const std::string& ownedId) {
        // The event carries only the owned id, so the colour comes from the player's heroes; the
        // hero must still be owned when the event is reported.
        return _progress.Config->Battle->GetHeroElement(_progress.Heroes->GetOwnedHero(ownedId).HeroDefinition);
    };
    switch (_mission.Goal) {
        case MissionGoal::LevelUpXHeroes: {
            const auto* hero = _event.As<HeroUpdatedMissionEvent>();
            // The level check comes first because it also rules out a null event, which the colour
            // lookup would dereference.
            return levelled(hero) && IsColour(colourOfHero(hero->Id)) ? &hero->Id : nullptr;
        }
        case MissionGoal::LevelUpXWeapons: {
            const auto* weapon = _event.As<WeaponUpdatedMissionEvent>();
            // Has to precede the lookup below, which reads the id from the event.
            if (!levelled(weapon)) return nullptr;
            return IsColour(_progress.Weapons->GetOwnedWeaponConfiguration(weapon->Id).Element) ? &weapon->Id : nullptr;
        }
        case MissionGoal::AscendXHeroes: return ascended(_event.As<HeroUpdatedMissionEvent>());
        case MissionGoal::AscendXWeapons: return ascended(_event.As<WeaponUpdatedMissionEvent>());
        default: return nullptr;
    }
}

bool Deed::CallsForRefresh() const {
    using enum MissionGoal;
    // Each state goal names the one kind of event that can change its answer, which spares the
    // others a full look at the game.
    switch (_mission.Goal) {
        case ConstructBuildings:
        case UpgradeBuilding: return One<BuildingChangedMissionEvent>();
        case LevelUpHero:
        case AscendHero: return One<HeroUpdatedMissionEvent>();
        case LevelUpWeapon:
        case AscendWeapon: return One<WeaponUpdatedMissionEvent>();
        case CompleteSeason1Levels:
        case CompleteSeason2Levels:
        case CompleteSeason2HardModeLevels:
        // A lost battle asks for a refresh too; the recount then simply finds the levels completed
        // so far.
        case CompleteSeason1HardModeLevels: return One<PveBattleFinishedMissionEvent>();
        default: return false;
    }
}

// The subject names a ResourceType.
int32_t Deed::ResourceChange(bool onlyCollections) const {
    return Of<ResourceChangedMissionEvent>([&](const auto& change) {
        // With onlyCollections, the plain change is skipped and only the report flagged as a
        // collection counts.
        return (change.IsCollection || !onlyCollections) && NameOf(change.Resource) == _subject ? change.Amount : 0;
    });
}

// The subject names an EntityType.
int32_t Deed::Loot(std::initializer_list<BattleType> battles) const {
    // Asks for the shared base class, so one check covers every battle with rewards.
    const auto* battle = _event.As<IRewardsCollectedEvent>();
    if (!battle || !GLH::ArrayContains(battles, battle->BattleType)) return 0;
    // Parsed only after the battle has matched, so other events never touch the subject.
    const auto type = ParseEnum<EntityType>(_subject);
    return GLH::Sum(battle->Rewards, [&](const auto& reward) { return reward.Type == type ? reward.Amount : 0; });
}

// Empty for every kind.
int32_t Deed::LootedItems(const std::string& kind) const {
    const auto* battle = _event.As<IRewardsCollectedEvent>();
    if (!battle) return 0;
    const auto isOfKind = [&](const EntityIdWithAmount& reward) {
        // Answered before the lookup, so a goal for any item needs no item configuration.
        if (kind.empty()) return true;
        const ItemConfiguration* item = GLH::Resolve(reward.Id.value_or(""), _progress.Config->Inventory->Items).get();
        if (kind == "BattleItemConfiguration") return item->IsBattleItem();
        if (kind == "ItemCraftingItemConfiguration") return item->ItemType() == ItemType::ItemCrafting;
        // A kind other than these three matches no item, and the goal then stays where it is.
        return kind == "HeroCraftingItemConfiguration" && item->ItemType() == ItemType::HeroCrafting;
    };
    return GLH::Sum(battle->Rewards, [&](const EntityIdWithAmount& reward) {
        // The type is checked first because only ids of items can be looked up in the inventory
        // configuration.
        return reward.Type == EntityType::Item && isOfKind(reward) ? reward.Amount : 0;
    });
}

// In battles of those types, or of any when none is named. The subject is a colour or "All".
int32_t Deed::Kills(std::initializer_list<BattleType> battles, bool emptyMeansAll) const {
    const auto* battle = _event.As<IEnemiesKilledEvent>();
    // Without named battles the type is not checked at all.
    if (!battle || (battles.size() > 0 && !GLH::ArrayContains(battles, battle->BattleType))) return 0;
    int32_t kills = 0;
    for (const auto& [element, enemies] : battle->EnemiesKilled) {
        // With 3 enemies of one colour and 2 of another, the name of the first gives 3 and "All"
        // gives 5.
        if (IsColour(element) || (emptyMeansAll && _subject.empty())) kills += static_cast<int32_t>(enemies.size());
    }
    return kills;
}

// The subject is the id of an enemy.
int32_t Deed::KillsOfSubject() const {
    return Of<IEnemiesKilledEvent>([&](const IEnemiesKilledEvent& battle) {
        return GLH::Sum(battle.EnemiesKilled.Values(), [&](const auto& enemies) {
            // Each beaten enemy has its own entry, so the same id listed three times counts as
            // three kills.
            return static_cast<int32_t>(std::ranges::count(enemies, _subject));
        });
    });
}

int32_t Deed::BossKills() const {
    if (_subject != "Boss") return 0;
    const auto bosses = [](const auto& battle) { return battle.BossEnemiesKilled; };
    // At most one of the two kinds matches, so no boss is counted twice. Victory is not asked for.
    return Of<PveBattleFinishedMissionEvent>(bosses) + Of<QuestBattleFinishedMissionEvent>(bosses);
}

// The subject is the id of a quest line.
int32_t Deed::QuestKills() const {
    const auto* battle = _event.As<QuestBattleFinishedMissionEvent>();
    // The event keeps the province's "quest_" prefix while the subject leaves it out. Enemies
    // beaten in a lost battle do not count.
    if (!battle || !battle->IsVictory || battle->QuestLine != "quest_" + _subject) return 0;
    return GLH::Sum(battle->EnemiesKilled.Values(),
                    [](const auto& enemies) { return static_cast<int32_t>(enemies.size()); });
}

// The subject is the raid tier that the player must have reached, or empty.
int32_t Deed::RaidVictory() const {
    // Goes first, so the tier is looked up, and a missing one logged, only after a won raid.
    if (!Victory<PvpBattleFinishedMissionEvent>()) return 0;
    if (_subject.empty()) return 1;
    const auto* tier = _progress.Config->Raids->RaidTiers.TryGetValue(_subject);
    if (!tier) {
        Logging::LogWarning("Target raid tier (" + _subject + ") defined in mission " + _mission.Id +
                            " doesn't exist. ");
        return 0;
    }
    // Reaching the tier's minimum exactly is enough: with a minimum of 1000, 1000 trophies count
    // and 999 do not.
    return _progress.SeenTrophies >= tier->MinTrophies ? 1 : 0;
}

// The subject is the least number of stars.
int32_t Deed::TitanOfStars() const {
    return Of<TitanKilledMissionEvent>(
        [&](const auto& titan) { return titan.Stars >= RequireNumber<int32_t>(_subject); });
}

int32_t Deed::Summons() const {
    return Of<SummonUsedMissionEvent>([&](const SummonUsedMissionEvent& summon) {
        if (_subject == "Hero") return summon.HeroAmount;
        if (_subject == "Weapon") return summon.WeaponAmount;
        // For 10 heroes and 5 weapons, an empty subject gives 15, "Hero" 10 and "Weapon" 5; any
        // other text gives 0.
        return _subject.empty() ? summon.Amount : 0;
    });
}

int32_t Deed::CompletedChallenge() const {
    return Of<QuestLineCompletedMissionEvent>([](const auto& line) {
        using enum QuestLineDifficulty;
        // Ordinary quest lines raise the same event, so the difficulty is what marks a challenge.
        return GLH::ArrayContains(std::array{EventEasy, EventMedium, EventHard, EventMercenary}, line.Difficulty);
    });
}

// ---- the goals that describe a state ----

// In any letter case.
BuildingType BuildingNamed(const std::string& name) {
    for (const EnumTable::Entry& entry : EnumTableOf(BuildingType{}).Entries()) {
        // Both sides are lowered, so the subject may be spelled in another case than the enum.
        if (StringUtils::ToLowerInvariant(entry.Name) == StringUtils::ToLowerInvariant(name))
            return static_cast<BuildingType>(entry.Value);
    }
    // This call must not return, as the function has no value to give after it.
    FailUnknownEnumName(EnumTableOf(BuildingType{}), name);
}

int32_t FinishedBuildings(const BaseState& base, BuildingType type) {
    // A building at level 0 does not count as finished.
    return GLH::Count(base.GetBuildings(type, true), [](const auto& building) { return building->Level > 0; });
}

// Of one type, or of all but the stronghold.
int32_t FinishedBuildings(const BaseState& base, const std::string& subject) {
    // With a subject this calls the overload for one type; an unknown name fails instead of
    // counting as 0.
    if (!subject.empty()) return FinishedBuildings(base, BuildingNamed(subject));
    return GLH::Sum(EnumTableOf(BuildingType{}).Entries(), [&](const EnumTable::Entry& entry) {
        const auto type = static_cast<BuildingType>(entry.Value);
        // The stronghold is left out only of the total; naming it as the subject still counts it.
        return type == BuildingType::Stronghold ? 0 : FinishedBuildings(base, type);
    });
}

int32_t HighestBuildingLevel(const BaseState& base, const std::string& subject) {
    // Stays 0 when the player has no building of that type. The subject must name a type here; an
    // empty one does not stand for all.
    int32_t highest = 0;
    for (const auto& building : base.GetBuildings(BuildingNamed(subject), true)) {
        highest = std::max(highest, building->Level);
    }
    return highest;
}

// Of heroes or of weapons; trainers do not count.
template <class Owned, class Definition, class Configured>
int32_t HighestOwned(const Owned& owned, Definition definitionOf, const Configured& configured, bool ascension) {
    // The result for an empty collection or for one with trainers only.
    int32_t highest = 0;
    for (const auto& pair : owned.Values()) {
        // The caller passes a pointer to the member that holds the definition, which lets one
        // function serve both kinds of pair.
        const auto& entity = std::invoke(definitionOf, pair);
        const int32_t value = ascension ? entity.AscensionLevel : entity.Level;
        // The configuration is looked up only for an entry that would raise the result. With
        // levels 20, 35 and a trainer at 50, the result is 35.
        if (value > highest && !GLH::Resolve(entity.Id, configured)->IsTrainer) highest = value;
    }
    return highest;
}

int32_t CompletedLevels(const GameProgress& progress, MapSeasons season, LevelDifficultyMode difficulty) {
    int32_t levels = 0;
    for (const std::string& provinceId : progress.Config->Map->Provinces(season, difficulty).Keys()) {
        const int32_t completed = progress.Map->GetNumberOfLevelsInProvince(provinceId, true, difficulty);
        // Counting stops at the first province without a completed level, so the result depends on
        // the order of the provinces: 10, 7, 0 and 4 give 17, not 21.
        if (completed == 0) break;
        levels += completed;
    }
    return levels;
}

}  // namespace

void ActiveMissionState::ProcessEvent(const MissionEvent& event) {
    const Deed deed(event, Definition(), *_progress);
    // The amount may pass the goal; the surplus is kept and can be read as ResidualAmount.
    _currentAmount += deed.Amount();
    // Comes after the addition so that a defeat leaves exactly 0, whatever was gathered before.
    if (deed.BreaksStreak()) _currentAmount = 0;
    if (const std::string* ownedId = deed.CountedOwnedId()) CountOnce(*ownedId);
    // Goals that refresh get nothing from the steps above, so the recount does not compete with an
    // added amount.
    if (deed.CallsForRefresh()) Refresh();
}

void ActiveMissionState::CountOnce(const std::string& ownedId) {
    // Another level-up of a counted hero ends here, so raising one hero five times adds 1 in
    // total.
    if (GLH::ArrayContains(_uniqueIdHistory, ownedId)) return;
    // Created with the first counted id, so missions that never count this way have no history to
    // write.
    if (!_uniqueIdHistory) _uniqueIdHistory.emplace();
    _uniqueIdHistory->push_back(ownedId);
    _currentAmount++;
}

// Does nothing for goals that add up deeds, so it can be called on a mission of any kind.
void ActiveMissionState::Refresh() {
    using enum MissionGoal;
    const MissionDefinition& mission = Definition();
    const GameProgress& progress = *_progress;
    // Keeps the amount from falling: if the best hero was level 40 and is gone, a new best of 30
    // leaves it at 40.
    const auto keepBest = [&](int32_t amount) { _currentAmount = std::max(_currentAmount, amount); };
    switch (mission.Goal) {
        // Replaced, not kept at its best, so the amount also drops when fewer buildings are found.
        case ConstructBuildings: _currentAmount = FinishedBuildings(*progress.Base, mission.GoalSubject); break;
        case UpgradeBuilding: keepBest(HighestBuildingLevel(*progress.Base, mission.GoalSubject)); break;
        case LevelUpHero:
        case AscendHero:
            // One call serves both goals; the last argument chooses the ascension in place of the
            // level.
            keepBest(HighestOwned(progress.Heroes->OwnedIdToHeroDefinitions, &KeyHeroDefinitionPair::HeroDefinition,
                                  progress.Config->Battle->Heroes, mission.Goal == AscendHero));
            break;
        case LevelUpWeapon:
        case AscendWeapon: {
            const auto& weapons = progress.Weapons->OwnedIdToWeaponDefinitions;
            // Without any weapon the best is 0, and keepBest alone would hold on to the old
            // amount, so it is cleared first.
            if (weapons.Empty()) _currentAmount = 0;
            keepBest(HighestOwned(weapons, &KeyWeaponDefinitionPair::WeaponDefinition, progress.Config->Battle->Weapons,
                                  mission.Goal == AscendWeapon));
            break;
        }
        case CompleteSeason1Levels:
        case CompleteSeason2Levels:
        case CompleteSeason2HardModeLevels:
        case CompleteSeason1HardModeLevels:
            // The four goals of this case each have a map in MapTrackedBy, so neither call can
            // throw here. The count replaces the old amount.
            _currentAmount = CompletedLevels(progress, TrackedSeason(), TrackedLevelDifficulty());
            break;
        default: break;
    }
}

}  // namespace morvik
