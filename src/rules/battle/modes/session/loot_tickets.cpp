/*
 * Exchanges tickets and energy for the loot and kills of a level that the player has already
 * completed. CanUseLootTickets holds the conditions and changes nothing, so it can also be asked
 * beforehand; UseLootTicket asserts it and then pays. Each ticket is rolled, donated and reported
 * to the missions separately, as if it were a won battle of its own. The sums over all tickets go
 * into the operation's Results.
 */
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/pve_battle.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/map_state.h"
#include "rules/missions/mission_events.h"
#include "rules/missions/missions_state.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/level/progression_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"

// A loot ticket wins a completed level again, without a battle.

namespace morvik {

namespace {

// Ids are appended with their duplicates, so an enemy killed with two tickets is listed twice. An
// element met for the first time gets an empty list to append to.
void AddKills(PveBattleResult& total, const PveBattleResult& ticket) {
    for (const auto& [element, ids] : ticket.EnemiesKilled) {
        if (!total.EnemiesKilled.ContainsKey(element)) total.EnemiesKilled.Add(element, {});
        std::vector<std::string>& all = total.EnemiesKilled.Item(element);
        all.insert(all.end(), ids.begin(), ids.end());
    }
    total.BossEnemiesKilled += ticket.BossEnemiesKilled;
}

// Each entry in the three lists is one chest, and badges count by their number: 2 weapons, 1 hero,
// 3 items and 1 badge make 7.
int32_t ChestsOf(const BattleLoot& loot) {
    return static_cast<int32_t>(loot.WeaponsReward.size() + loot.HeroRewards.size() + loot.ItemRewards.size()) +
           loot.AssassinBadgeReward + loot.AssassinSeason2BadgeReward;
}

}  // namespace

OperationResult BattlingState::CanUseLootTickets(const LevelId& levelId, int32_t ticketAmount) const {
    // Has to come before the comparisons below, which a negative amount would pass; paying would
    // then add tickets instead of taking them.
    if (ticketAmount < 1) return OperationResult::InvalidLootTicketAmount;
    if (_progress->Inventory->GetItemAmount(InventoryConfiguration::LootTicketItemId) < ticketAmount) {
        return OperationResult::NotEnoughLootTickets;
    }
    const BattleConfiguration& battle = *Config().Battle;
    if (!battle.LootTicketsEnabled || _progress->Progression->XpLevel < battle.LootTicketUnlockXpLevel) {
        return OperationResult::LootTicketsLocked;
    }
    if (!_progress->Map->IsLevelCompleted(levelId)) return OperationResult::LevelNotCompleted;
    // The energy must cover all tickets together: 3 tickets for a level that costs 5 need 15, and
    // 14 are refused.
    const int32_t energy = ticketAmount * Config().Map->GetLevelConfiguration(levelId).EnergyCost;
    return _progress->PveEnergy.GetCurrentAmount() < energy ? OperationResult::NotEnoughEnergy : OperationResult::Ok;
}

void BattlingState::UseLootTicket(UseLootTicketsOperation& operation) {
    // Nothing has been changed up to here, so a refusal costs neither tickets nor energy.
    GLH::AssertEqual(CanUseLootTickets(operation.LevelId, operation.TicketAmount), OperationResult::Ok);
    const LevelConfiguration& level = Config().Map->GetLevelConfiguration(operation.LevelId);
    _progress->AddItem(InventoryConfiguration::LootTicketItemId, -operation.TicketAmount);
    PayPveEnergy(operation.TicketAmount * level.EnergyCost);

    // The caller has to supply the random source with the operation.
    IRandom& random = Present(operation.UnsafeRandom);
    const ProgressionState& progression = *_progress->Progression;
    const auto results = std::make_shared<PveBattleResult>();
    BattleLoot allLoot;
    for (int32_t ticket = 0; ticket < operation.TicketAmount; ticket++) {
        // The free slots are asked for again with each ticket, because heroes and weapons donated
        // for the one before may have filled some. Rolling all loot ahead of the donations would
        // work with outdated numbers.
        BattleLoot loot = PveBattleLogic::RandomizeLoot(level, Config(), random, progression.FreeHeroSlots(),
                                                        progression.FreeWeaponSlots());
        PveBattleResult kills;
        PveBattleLogic(random, _progress->Config).WinWithoutBattle(level, kills, loot);
        allLoot.AddLoot(loot);
        AddKills(*results, kills);

        const std::vector<EntityIdWithAmount> rewards = loot.Entities();
        _progress->Shop->DonateEntities(rewards);
        // One event per ticket: three tickets count as three won battles for the missions.
        _progress->Missions->ProcessEvent(
            PveBattleFinishedMissionEvent(true, rewards, static_cast<int32_t>(loot.ItemRewards.size()),
                                          level.PropertyIds(), kills.EnemiesKilled, kills.BossEnemiesKilled));
    }
    results->IsVictory = true;
    results->LevelId = operation.LevelId;
    // A summary only. These rewards were donated inside the loop, and donating them from the
    // results would give them twice.
    results->Rewards = allLoot.Entities();
    results->ChestsReward = ChestsOf(allLoot);
    operation.Results = results;
}

}  // namespace morvik
