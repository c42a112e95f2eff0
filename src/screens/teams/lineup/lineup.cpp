/*
 * Works out power, stats, health and automatic picks for a team from the player's progress and the
 * battle configuration. A slot leads to its hero and weapon through HeroOf and WeaponOf, whose
 * configurations then give the numbers. The war pick sorts heroes and weapons once, fills the
 * empty slots with heroes and then arms these from what is left of the same budget. The health
 * functions compare the present shares of talents, weapon and blessings with those in the hero's
 * hex map record and shift the recorded health by the difference. Nothing is kept between calls;
 * what changes is the team passed in.
 */
#include "screens/teams/lineup/lineup.h"

#include <algorithm>

#include "rules/battle/characters/blessings/blessings.h"
#include "rules/battle/characters/status_effects/modifiers/stat_modifiers.h"
#include "rules/battle/checked_cast.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/special_types.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/hexmap/hex_map_hero_health.h"
#include "rules/hexmap/hex_map_state.h"
#include "rules/map/quests/weapon_boost.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/items/item_data.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/state/game_progress.h"
#include "ui/presentation/portraits/hero_sorter.h"
#include "ui/presentation/portraits/weapon_sorter.h"

namespace morvik {

namespace Lineup {

namespace {

const HeroConfiguration& ConfigOf(const GameProgress& progress, const HeroDefinition& hero) {
    return progress.Config->Battle->GetHeroConfig(hero.Id);
}

// Asked with and without talents, the difference is the talents' share, which the hex map
// functions below compare with the recorded one.
int32_t HealthOf(const GameProgress& progress, const HeroDefinition& hero, bool withTalents) {
    return ConfigOf(progress, hero).GetStats(*progress.Config, hero, withTalents).Health;
}

// Adds up the critical chance that the weapon's passive status effects grant at the weapon's own
// level. Zero without a passive or with one of another kind; effects of other types are passed
// over.
int32_t PassiveCriticalChance(const BattleConfiguration& battle, const WeaponConfiguration& config,
                              const WeaponDefinition& weapon) {
    const auto& passive = config.PassiveProperty;
    if (!passive || passive->WeaponPassive != WeaponPassiveType::PassiveStatusEffect) return 0;
    int32_t chance = 0;
    for (const std::string& id : passive->StatusEffectIds) {
        const auto& effect = battle.StatusEffects.Item(id);
        if (effect->StatusEffect() != StatusEffectType::CriticalChanceModifier &&
            effect->StatusEffect() != StatusEffectType::StackingCriticalChanceModifier) {
            continue;
        }
        // The type check above must stay in front of this cast: only the two critical chance
        // effects are read as number effects.
        const auto& critical = *CheckedCast<const NumberStatusConfiguration>(effect.get());
        chance += ValueAtLevel(critical.Number, critical.PerLevel, passive->GetStatusEffectLevel(weapon));
    }
    return chance;
}

// The candidates, strongest first, without trainers, members of the team and heroes already used.
// The pointers lead into the player's heroes, so they hold only as long as that collection is left
// alone.
std::vector<const KeyHeroDefinitionPair*> HeroesForWar(const GameProgress& progress, const TeamDefinition& team,
                                                       const OrderedSet<std::string>& usedHeroIds,
                                                       bool versionSafeOnly) {
    std::vector<const KeyHeroDefinitionPair*> heroes;
    for (const auto& [id, hero] : progress.Heroes->OwnedIdToHeroDefinitions) {
        // The configuration is that of the look now worn, so a costume is judged by its own
        // version flag.
        const HeroConfiguration& config = ConfigOf(progress, hero->ActiveHeroDefinition());
        if (config.IsTrainer || team.HasHero(id) || usedHeroIds.Contains(id)) continue;
        if (!versionSafeOnly || config.VersionSafe) heroes.push_back(hero.get());
    }
    const HeroOrder order(progress);
    // PickForWar relies on this descending order. The sort is stable, so equals stay in the order
    // of the collection.
    std::ranges::stable_sort(heroes, [&](auto* a, auto* b) { return order.CompareOwnedHeroesByPowerOnly(*a, *b) < 0; });
    return heroes;
}

// The strongest that the budget admits; among equals one of a colour that the team lacks. None when all cost too much.
const KeyHeroDefinitionPair* PickForWar(const GameProgress& progress, const TeamDefinition& team,
                                        const std::vector<const KeyHeroDefinitionPair*>& strongestFirst,
                                        int32_t budget) {
    const BattleConfiguration& battle = *progress.Config->Battle;
    const auto isNewColour = [&](const KeyHeroDefinitionPair& hero) {
        return std::ranges::none_of(team.FilledSlots(), [&](const TeamMemberDefinition& member) {
            return ConfigOf(progress, *progress.Heroes->GetOwnedHeroDefinition(member.OwnedHeroId)).Element ==
                   ConfigOf(progress, hero.ActiveHeroDefinition()).Element;
        });
    };
    const KeyHeroDefinitionPair* best = nullptr;
    for (const KeyHeroDefinitionPair* hero : strongestFirst) {
        // Skips instead of stopping, since a weaker hero further down may cost less.
        if (progress.Heroes->GetTeamCost(hero->Key) > budget) continue;
        // The list descends, so the first hero weaker than the best ends the search. Say the team
        // has red, and 700 red, 700 blue and 650 green are affordable: red becomes best, blue is
        // equal and new, so blue is taken. Were blue at 690, the loop would stop there and red be
        // taken.
        if (best &&
            battle.GetHeroPower(hero->ActiveHeroDefinition()) < battle.GetHeroPower(best->ActiveHeroDefinition()))
            break;
        if (isNewColour(*hero)) return hero;
        if (!best) best = hero;
    }
    return best;
}

// Sorted by rarity and not by boosted power, unlike the choice in FindBestWeaponForElement.
std::vector<const KeyWeaponDefinitionPair*> WeaponsForWar(const GameProgress& progress, bool versionSafeOnly) {
    std::vector<const KeyWeaponDefinitionPair*> weapons;
    for (const auto& [id, weapon] : progress.Weapons->OwnedIdToWeaponDefinitions) {
        const WeaponConfiguration& config = progress.Weapons->GetOwnedWeaponConfiguration(id);
        if (!config.IsTrainer && (!versionSafeOnly || config.VersionSafe)) weapons.push_back(weapon.get());
    }
    const WeaponOrder order(progress);
    std::ranges::stable_sort(
        weapons, [&](auto* a, auto* b) { return order.CompareOwnedWeapons(*a, *b, WeaponSortingType::ByRarity) < 0; });
    return weapons;
}

}  // namespace

// The looked-up hero is dereferenced unchecked, so the slot must name an owned hero.
const HeroDefinition& HeroOf(const GameProgress& progress, const TeamMemberDefinition& member) {
    return *progress.Heroes->GetOwnedHeroDefinition(member.OwnedHeroId, member.ActiveHeroDefinitionId);
}

// A slot with the default weapon gets the one that belongs to its hero's element, which is why the
// hero must be known even here.
WeaponDefinition WeaponOf(const GameProgress& progress, const TeamMemberDefinition& member) {
    if (!member.HasDefaultWeapon()) return progress.Weapons->GetOwnedWeaponDefinition(member.OwnedWeaponId);
    return progress.Config->Battle->GetDefaultWeaponDefinition(ConfigOf(progress, HeroOf(progress, member)).Element);
}

// The quest line's boost goes into the weapon's share alone; the hero's power is the same on any
// quest line.
int32_t PowerOf(const GameProgress& progress, const TeamMemberDefinition& member, int32_t activeQuestLineId) {
    const BattleConfiguration& battle = *progress.Config->Battle;
    return battle.GetHeroPower(HeroOf(progress, member)) +
           battle.GetWeaponPower(WeaponOf(progress, member),
                                 WeaponBoost::EffectOf(progress, activeQuestLineId, member.OwnedWeaponId));
}

// Builds up the weapon first and adds the hero last, so that the boost multiplies only what the
// weapon brings.
CharacterStats StatsOf(const GameProgress& progress, const TeamMemberDefinition& member, int32_t activeQuestLineId) {
    if (member.IsEmpty()) return {};
    const BattleConfiguration& battle = *progress.Config->Battle;
    const WeaponDefinition weapon = WeaponOf(progress, member);
    const WeaponConfiguration& config = battle.GetWeaponConfig(weapon.Id);
    CharacterStats stats = config.GetStats(weapon, *progress.Config->WeaponLevelUp);
    stats.CriticalChancePerMil += PassiveCriticalChance(battle, config, weapon);

    const auto* effect =
        battle.StatusEffects.TryGetValue(WeaponBoost::EffectOf(progress, activeQuestLineId, member.OwnedWeaponId));
    // An effect that is missing or of another kind leaves the stats as they are.
    if (const auto* boost =
            effect ? dynamic_cast<const WeaponStatsModifierStatusConfiguration*>(effect->get()) : nullptr) {
        // Per mil of the weapon's own value, rounded down by integer division: attack 200 with an
        // increment of 150 gains 200 * 150 / 1000 = 30.
        stats.Attack += stats.Attack * boost->AttackMultiplierIncrementPerMil / 1000;
        stats.Defense += stats.Defense * boost->DefenseMultiplierIncrementPerMil / 1000;
    }
    const HeroDefinition& hero = HeroOf(progress, member);
    return CharacterStats::Add(ConfigOf(progress, hero).GetStats(*progress.Config, hero, true), stats);
}

bool HasAllowedInactiveCostume(const GameProgress& progress, const TeamRestrictions& restrictions,
                               const std::string& ownedHeroId, const std::string& shownId) {
    const auto wouldDo = [&](const std::string& id) {
        return id != shownId && restrictions.IsHeroAllowed(progress.Config->Battle->GetHeroConfig(id));
    };
    for (const std::string& costumeId : progress.Heroes->OwnedCostumesForHero(ownedHeroId)) {
        if (wouldDo(costumeId)) return true;
    }
    // The hero's own definition is tried as well, so that a hero shown in a costume can still go
    // back to it.
    return wouldDo(progress.Heroes->GetOwnedHero(ownedHeroId).HeroDefinition.Id);
}

// Compares power with the quest line's boost included, so a weaker weapon can win on a quest line
// that favours it. Among equals the first one met stays.
std::string FindBestWeaponForElement(const GameProgress& progress, const TeamRestrictions& restrictions,
                                     const TeamDefinition& team, ElementType element, int32_t activeQuestLineId) {
    std::string best = TeamMemberDefinition::DefaultWeaponId;
    // Below any real power, so the first admitted weapon replaces the default.
    int32_t bestPower = INT32_MIN;
    // What the team costs as it stands is taken off first; a weapon may cost exactly the rest.
    const int32_t budget = progress.Progression->MaxTeamCost() - progress.Heroes->GetTeamCost(team);
    for (const auto& [id, weapon] : progress.Weapons->OwnedIdToWeaponDefinitions) {
        const WeaponConfiguration& config = progress.Weapons->GetOwnedWeaponConfiguration(id);
        if (config.Element != element || config.IsTrainer || progress.Weapons->GetTeamCost(id) > budget) continue;
        if (team.HasWeapon(id) || !restrictions.IsWeaponAllowed(config)) continue;
        const int32_t power = progress.Config->Battle->GetWeaponPower(
            weapon->WeaponDefinition, WeaponBoost::EffectOf(progress, activeQuestLineId, id));
        if (power <= bestPower) continue;
        best = id;
        bestPower = power;
    }
    return best;
}

// The id may be a hero's or a weapon's; the caller need not say which.
bool BearsEventMark(const GameProgress& progress, const std::string& ownedId) {
    const Heroes& heroes = *progress.Heroes;  // one counter numbers them and the weapons
    return heroes.IsHeroInEventTeam(ownedId) || progress.Weapons->IsWeaponInEventTeam(ownedId) ||
           heroes.IsOnIsland(ownedId);
}

// Drops what the player no longer owns. Hero and weapon are checked apart, so a hero whose weapon
// is gone stays in the slot with the default one.
void RemoveSacrificedHeroesAndWeapons(const GameProgress& progress, TeamDefinition& team) {
    for (TeamMemberDefinition& member : team.TeamMembers) {
        if (!progress.Heroes->OwnedIdToHeroDefinitions.ContainsKey(member.OwnedHeroId)) member.Remove();
        if (!progress.Weapons->OwnedIdToWeaponDefinitions.ContainsKey(member.OwnedWeaponId))
            member.OwnedWeaponId = TeamMemberDefinition::DefaultWeaponId;
    }
}

// Compares slot by slot: the same heroes in another order make a different team, and so do the
// same items in another order.
bool AreTeamsDifferent(const TeamDefinition& team1, const TeamDefinition& team2) {
    const auto same = [](const TeamMemberDefinition& a, const TeamMemberDefinition& b) {
        return a.OwnedHeroId == b.OwnedHeroId && a.OwnedWeaponId == b.OwnedWeaponId;
    };
    return !std::ranges::equal(team1.TeamMembers, team2.TeamMembers, same) ||
           team1.BattleItemIds != team2.BattleItemIds;
}

std::vector<std::shared_ptr<const ItemData>> OwnedBattleItems(const GameProgress& progress) {
    std::vector<std::shared_ptr<const ItemData>> items;
    // This order matters to FillBattleItems, which gives the free places to ordinary battle items
    // before event ones.
    for (const ItemType type : {ItemType::Battle, ItemType::EventBattle}) {
        for (const auto& item : progress.Inventory->GetItems(type)) {
            if (item->Amount > 0) items.push_back(item);
        }
    }
    return items;
}

// Appends owned items until ItemSlots is reached and leaves those already chosen in place. With
// three items in the team and two new ones owned, only the first of them goes in. A full team gets
// nothing and the answer is false.
bool FillBattleItems(const GameProgress& progress, TeamDefinition& team, const std::vector<std::string>& seen) {
    std::vector<std::string>& ids = team.BattleItemIds;
    const size_t before = ids.size();
    for (const auto& item : OwnedBattleItems(progress)) {
        if (ids.size() < ItemSlots && !std::ranges::count(ids, item->Id) && !std::ranges::count(seen, item->Id))
            ids.push_back(item->Id);
    }
    return ids.size() > before;
}

// Changes the team even when it answers with a reason: whatever could be filled stays filled.
// Slots already taken keep their hero and weapon.
const char* AutoSelectTeamForWar(const GameProgress& progress, TeamDefinition& team,
                                 const OrderedSet<std::string>& usedHeroIds, bool versionSafeOnly) {
    constexpr const char* TooCostly = "alliance.war.attack_team.maxcost_reached";
    constexpr const char* NobodyLeft = "alliance.war.attack_team.all_heroes_used";
    if (team.IsFull()) return "alliance.war.attack_team.already_full";
    int32_t budget = progress.Progression->MaxTeamCost() - progress.Heroes->GetTeamCost(team);
    if (budget <= 0) return TooCostly;

    // All heroes come first: the weapons would leave nothing for the last of them.
    auto heroes = HeroesForWar(progress, team, usedHeroIds, versionSafeOnly);
    // Counted before the loop, which erases each pick from the list; the answer at the end needs
    // the earlier number.
    const size_t available = heroes.size();
    // These point into the team itself, so its members must not be added or moved until the
    // weapons are dealt out.
    std::vector<TeamMemberDefinition*> unarmed;
    for (TeamMemberDefinition& member : team.TeamMembers) {
        if (!member.IsEmpty()) continue;
        // The team already holds the earlier picks, so their colours no longer count as new.
        const KeyHeroDefinitionPair* const hero = PickForWar(progress, team, heroes, budget);
        // None is affordable, and the budget does not change without a pick, so the other slots
        // would fare no better.
        if (!hero) break;
        std::erase(heroes, hero);
        const HeroDefinition& look = hero->ActiveHeroDefinition();
        member.OwnedHeroId = hero->Key;
        // The id is set only for a costume; the hero's plain look is stored as none.
        member.ActiveHeroDefinitionId = look.IsCostume() ? OptionalCostumeId(look.Id) : std::nullopt;
        budget -= progress.Heroes->GetTeamCost(hero->Key);
        unarmed.push_back(&member);
    }

    const auto weapons = WeaponsForWar(progress, versionSafeOnly);
    for (TeamMemberDefinition* member : unarmed) {
        const ElementType element = ConfigOf(progress, HeroOf(progress, *member)).Element;
        // The first match is the best by the sort order. HasWeapon sees the weapons given out in
        // earlier rounds, so none is given twice.
        const auto weapon = std::ranges::find_if(weapons, [&](auto* candidate) {
            return !team.HasWeapon(candidate->Key) && progress.Weapons->GetTeamCost(candidate->Key) <= budget &&
                   progress.Weapons->GetOwnedWeaponConfiguration(candidate->Key).Element == element;
        });
        // Going without is no failure: the hero stays and the next one may still find a weapon of
        // his colour.
        if (weapon == weapons.end()) continue;
        member->OwnedWeaponId = (*weapon)->Key;
        budget -= progress.Weapons->GetTeamCost(member->OwnedWeaponId);
    }
    if (team.IsFull()) return nullptr;
    return available < TeamDefinition::Size ? NobodyLeft : TooCostly;
}

// Each blessing is reckoned from the same heroMaxHealth, so they add up and do not compound. A
// multiplier of 1100 per mil on 1500 health gives 1500 * 100 / 1000 = 150, and two such blessings
// 300.
int32_t GetBlessingsHealthBonus(const GameProgress& progress, const HexMapState* hexMap, int32_t heroMaxHealth) {
    if (!hexMap) return 0;
    const BattleConfiguration& battle = *progress.Config->Battle;
    int32_t bonus = 0;
    for (const auto& [id, amount] : hexMap->BlessingsToAmounts) {
        const BlessingConfiguration& blessing = *GLH::Resolve(id, battle.Blessings);
        if (blessing.Blessing() != BlessingType::HpBonus) continue;
        const auto instance = blessing.CreateInstance(nullptr, amount, nullptr, battle);
        // The cast rests on the blessing type checked above.
        bonus +=
            heroMaxHealth * (static_cast<const MultiplierBlessingInstance&>(*instance).MultiplierPerMil - 1000) / 1000;
    }
    return bonus;
}

PortraitHealth HealthInSlot(const GameProgress& progress, const HexMapState* hexMap, const TeamMemberDefinition& member,
                            const HexMapHeroHealth* record) {
    return CarriedHealth(progress, hexMap, HeroOf(progress, member), WeaponOf(progress, member), record);
}

// Shifts the recorded health by what has changed since. Say the hero has 1000 with talents and 900
// without, the weapon 200, no blessings, and the record holds a talent bonus of 60, a weapon bonus
// of 150 and a battle maximum of 1110. Talents give 40 and the weapon 50, so delta is 90 and the
// maximum becomes 1200.
PortraitHealth CarriedHealth(const GameProgress& progress, const HexMapState* hexMap, const HeroDefinition& hero,
                             const WeaponDefinition& weapon, const HexMapHeroHealth* record) {
    const int32_t weaponHealth =
        progress.Config->Battle->GetWeaponConfig(weapon.Id).GetStats(weapon, *progress.Config->WeaponLevelUp).Health;
    const int32_t heroHealth = HealthOf(progress, hero, true);
    const int32_t bonus = GetBlessingsHealthBonus(progress, hexMap, heroHealth + weaponHealth);
    const int32_t max = heroHealth + weaponHealth + bonus;
    // Without an earlier fight there is nothing to carry over, so the hero is at full health.
    if (!record || record->BattleMaxHealth == HexMapHeroHealth::NeverFought) return {max, max, max};

    // What has changed since the hero last fought.
    int32_t costumeDelta = 0;
    if (const auto& last = record->LastActiveHeroDefinitionId;
        last && *last != hero.Id && record->CostumesMaxHealthToParent) {
        if (const int32_t* health = record->CostumesMaxHealthToParent->TryGetValue(*last))
            costumeDelta = heroHealth - *health;
    }
    // The costume difference is taken from a health that has the talents in it, so they must not
    // be counted again.
    const int32_t talentDelta =
        costumeDelta != 0 ? 0 : heroHealth - HealthOf(progress, hero, false) - record->LastTalentHealthBonus;
    // After cheating death the weapon's health counts neither in the change nor in the maximum:
    // 1000 from the hero and 200 from the weapon show as 1000.
    const bool cheated = record->HasCheatedDeath();
    const int32_t weaponDelta = cheated ? 0 : weaponHealth - record->LastWeaponHealthBonus;
    const int32_t delta = costumeDelta + talentDelta + weaponDelta + bonus - record->LastBlessingHealthBonus;

    // The floor of 1 keeps the adjusted maximum above zero when the losses exceed it.
    return {record->HealthAfterChange(delta, progress.Config->HouseRules), cheated ? max - weaponHealth : max,
            std::max(1, record->BattleMaxHealth + delta)};
}

// Like CarriedHealth, but for a hero without a weapon, and a change of costume is not looked at.
PortraitHealth HealthOnCard(const GameProgress& progress, const HexMapState* hexMap, const HeroDefinition& hero,
                            const HexMapHeroHealth* record) {
    const int32_t health = HealthOf(progress, hero, true);
    const int32_t max = health + GetBlessingsHealthBonus(progress, hexMap, health);
    if (!record || record->BattleMaxHealth == HexMapHeroHealth::NeverFought) return {max, max, max};
    // A fallen hero gains nothing. Otherwise the hero's base cancels out and the changes in
    // talents and blessings remain: with 1000 health, 900 without talents, a blessing bonus of 100
    // and recorded bonuses of 60 and 50, it is 1100 - 900 - 60 - 50 = 90.
    const int32_t growth =
        record->CurrentHealth == 0
            ? 0
            : max - HealthOf(progress, hero, false) - record->LastTalentHealthBonus - record->LastBlessingHealthBonus;
    return {record->HealthAfterChange(growth, progress.Config->HouseRules), max,
            std::max(1, record->BattleMaxHealth + growth)};
}

}  // namespace Lineup

}  // namespace morvik
