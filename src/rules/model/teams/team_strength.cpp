/*
 * Computes the cost and power of teams and turns a team of owned ids into the definitions and
 * items that a battle takes. A TeamDefinition names owned heroes and weapons, which are looked up
 * in the player's state; a TeamData already carries the definitions, so its cost and power need
 * only configuration. Both kinds of power go through GetTeamMemberPower and so follow the same
 * rule. UpdateWarScore differs: it ranks all owned heroes regardless of teams and stores two sums.
 */
#include <algorithm>
#include <functional>
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/team_data.h"
#include "rules/common/glh.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/quests/weapon_boost.h"
#include "rules/model/heroes/configuration/character_level_up_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/items/item_data.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/weapons/weapon_level_up_configuration.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/state/game_progress.h"

namespace morvik {

// What teams cost, how strong they are, and what a battle receives of them.

int32_t Heroes::GetTeamCost(const std::string& ownedHeroId) const {
    // The empty marker is tested first because there is no owned hero behind it for Definition to
    // find.
    return ownedHeroId == TeamMemberDefinition::EmptyMember ? 0 : ParametersOf(Definition(ownedHeroId)).TeamCost;
}

// Runs over all slots, not only the filled ones, so an empty hero adds 0 while the slot's weapon
// id is still asked for its cost.
int32_t Heroes::GetTeamCost(const TeamDefinition& team) const {
    return GLH::Sum(team.TeamMembers, [&](const TeamMemberDefinition& member) {
        return GetTeamCost(member.OwnedHeroId) + Present(_progress).Weapons->GetTeamCost(member.OwnedWeaponId);
    });
}

int32_t Heroes::GetTeamCost(const TeamData& teamData) const {
    int32_t cost = 0;
    for (const HeroDefinition& hero : teamData.HeroDefinitions) cost += ParametersOf(hero).TeamCost;
    for (const WeaponDefinition& weapon : teamData.WeaponDefinitions) {
        const int32_t rarity = Config().Battle->GetWeaponConfig(weapon.Id).Rarity;
        cost += Config().WeaponLevelUp->GetConfig(rarity, weapon.AscensionLevel).TeamCost;
    }
    return cost;
}

int32_t Heroes::GetTeamMemberPower(const HeroConfiguration& heroConfiguration, const HeroDefinition& heroDefinition,
                                   const WeaponDefinition& weaponDefinition, const std::string& weaponStatusEffectId,
                                   const LogicConfiguration& configuration) {
    const BattleConfiguration& battle = *configuration.Battle;
    // A weapon that GetWeapon does not find for the hero's element counts as 0: hero power 500 and
    // weapon power 120 give 620, or 500 when the lookup returns null.
    const bool isKnown =
        WeaponsState::GetWeapon(weaponDefinition.Id, heroConfiguration.Element, configuration) != nullptr;
    const int32_t weaponPower = isKnown ? battle.GetWeaponPower(weaponDefinition, weaponStatusEffectId) : 0;
    return weaponPower + battle.GetHeroPower(heroDefinition);
}

WeaponDefinition Heroes::WeaponOf(const TeamMemberDefinition& member, const HeroDefinition& hero) const {
    // The default weapon has no owned id to look up and is chosen by the hero's element, which is
    // why the hero is needed beside the member.
    if (member.HasDefaultWeapon()) return Config().Battle->GetDefaultWeaponDefinition(ConfigurationOf(hero).Element);
    return _progress->Weapons->GetOwnedWeaponDefinition(member.OwnedWeaponId);
}

int32_t Heroes::GetTeamPower(const TeamDefinition& team, int32_t activeQuestLineId) const {
    return GLH::Sum(team.FilledSlots(), [&](const TeamMemberDefinition& member) {
        const HeroDefinition& hero = Definition(member.OwnedHeroId, member.ActiveHeroDefinitionId);
        return GetTeamMemberPower(ConfigurationOf(hero), hero, WeaponOf(member, hero),
                                  WeaponBoost::EffectOf(*_progress, activeQuestLineId, member.OwnedWeaponId), Config());
    });
}

int32_t Heroes::GetTeamPower(const TeamData& teamData) const { return GetTeamPower(teamData, Config()); }

int32_t Heroes::GetTeamPower(const TeamData& teamData, const LogicConfiguration& configuration) {
    int32_t power = 0;
    // Hero and weapon are paired by index, so WeaponDefinitions needs an entry for every hero;
    // GetTeamData fills both lists in step. No WeaponBoost is looked up here, unlike in the
    // TeamDefinition overload.
    for (int32_t slot = 0; slot < std::ssize(teamData.HeroDefinitions); slot++) {
        const HeroDefinition& hero = At(teamData.HeroDefinitions, slot);
        power += GetTeamMemberPower(configuration.Battle->GetHeroConfig(hero.Id), hero,
                                    At(teamData.WeaponDefinitions, slot), {}, configuration);
    }
    return power;
}

void Heroes::UpdateWarScore() {
    constexpr int32_t FirstFive = 5;
    const AllianceConfiguration& alliance = *Config().Alliance;
    // Both sums are cleared before the eligibility test, so a player below the required level or
    // with wars off ends with 0 and not with an older score.
    Best5HeroPowers = 0;
    BestHeroPowers = 0;
    if (_progress->Progression->XpLevel < alliance.PlayerLevelRequirementForWar || !_progress->WarsEnabled) return;

    const IndexedDictionary<ElementType, int32_t> weaponPowers = _progress->Weapons->CalculateElementToWeaponPower();
    std::vector<int32_t> powers;
    for (const auto& owned : OwnedIdToHeroDefinitions.Values()) {
        const HeroDefinition& hero = owned->HeroDefinition;
        // The hero is credited with his element's weapon power, whatever weapon he carries in a
        // team.
        powers.push_back(Config().Battle->GetHeroPower(hero) + weaponPowers.Item(ConfigurationOf(hero).Element));
    }
    std::ranges::sort(powers, std::greater());
    // The smaller number keeps At within powers. With 7 heroes and a limit of 6, ranks 0 to 4 go
    // to Best5HeroPowers, rank 5 to BestHeroPowers, and the weakest hero is left out; the two sums
    // do not overlap.
    const int32_t counted =
        std::min(OwnedIdToHeroDefinitions.Count(), alliance.NumberOfBestHeroesForCalculatingWarScore);
    for (int32_t rank = 0; rank < counted; rank++) {
        (rank < FirstFive ? Best5HeroPowers : BestHeroPowers) += At(powers, rank);
    }
}

TeamData Heroes::GetTeamData(const TeamDefinition& team) const {
    TeamData data;
    for (const TeamMemberDefinition& member : team.FilledSlots()) {
        const HeroDefinition& hero = Definition(member.OwnedHeroId, member.ActiveHeroDefinitionId);
        data.HeroDefinitions.push_back(hero);
        data.WeaponDefinitions.push_back(WeaponOf(member, hero));
    }
    return data;
}

IndexedDictionary<std::string, std::shared_ptr<ItemData>> Heroes::GetBattleItems(const TeamDefinition& team) const {
    return ExtractBattleItemsFromProgress(Config(), *_progress, team.BattleItemIds);
}

IndexedDictionary<std::string, std::shared_ptr<ItemData>> Heroes::ExtractBattleItemsFromProgress(
    const LogicConfiguration& configuration, const GameProgress& progress,
    const std::vector<std::string>& battleItemIds) {
    IndexedDictionary<std::string, std::shared_ptr<ItemData>> items;
    for (const std::string& itemId : battleItemIds) {
        const std::shared_ptr<ItemConfiguration>& item = GLH::Resolve(itemId, configuration.Inventory->Items);
        const auto* battleItem = item->As<BattleItemConfiguration>();
        GLH::AssertNotNull(battleItem);
        // Owning 12 of an item with a limit of 5 brings 5 into battle; owning 3 brings 3.
        const int32_t amount = std::min(progress.Inventory->GetItemAmount(itemId), battleItem->AmountLimitPerBattle);
        items.Add(itemId, std::make_shared<ItemData>(item, amount));
    }
    return items;
}

}  // namespace morvik
