/*
 * Registers the hex map's operations and model kinds, and pays out the rewards when an event is
 * over. The welcome message only passes its start time on to the events state. The pending
 * operation works out the rank rewards, then draws the loot of the treasure chests, and hands both
 * lists to the shop state at the end.
 */
#include "rules/hexmap/hex_map_operations.h"

#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/configuration/owed.h"
#include "rules/events/events_configuration.h"
#include "rules/events/events_state.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "rules/hexmap/hex_map_persisted_state.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation_rules.h"

namespace morvik {

MODEL_MEMBERS(MarkLastHexMapWelcomeMessageOperation) = {MEMBER(HexMapStartTime)};
MODEL_MEMBERS(HexMapRewardsPendingOperation) = {
    MEMBER(Difficulty),           MEMBER(AlliancePoints),          MEMBER(AllianceRank),
    MEMBER(IslandExploredPerMil), MEMBER(TreasureChestsCollected), MEMBER(EventId),
};

void AddHexMapOperations(OperationRules& rules) {
    rules.Add<MarkLastHexMapWelcomeMessageOperation>([](GameProgress& state, auto& operation) {
        state.Events->MarkLastHexMapWelcomeMessage(operation.HexMapStartTime);
    });
    ModelFamilyOf<PendingOperation>().Add<HexMapRewardsPendingOperation>();
    ModelFamilyOf<HexMapState>().Add<HexMapClientState>().Add<HexMapPersistedState>();
}

void HexMapRewardsPendingOperation::Apply(GameProgress& state) const {
    const LogicConfiguration& config = *state.Config;
    const HexMapConfiguration& map = *config.Events->HexMap;
    const HexMapRewards* const rewards = OwedEntry(config, map.RewardsByEventId, EventId);
    // The lists are mutable and outlive the call, so they are emptied first; otherwise applying
    // the operation again would add to the old results. Without an entry for the event, the rank
    // rewards stay empty.
    RankRewards.clear();
    if (rewards) RankRewards = rewards->GetRewardForDifficulty(Difficulty).GetRewards(AllianceRank);

    // One generator serves all the chests in turn. Seeding it anew inside the loop would make each
    // chest draw the same loot.
    DeterministicRandom random = DeterministicRandom::WithSeed(RandomSeed);
    const std::string& chestId = OwedRow(config, map.TreasureChestLootIdByDifficulty, Difficulty);
    const auto& chest = GLH::Resolve(chestId, config.Shop->LootChests);
    ChestRewards.clear();
    for (int32_t i = 0; i < TreasureChestsCollected; i++) {
        ShopLogic::DrawLootItems(random, config, chest->Loot, ChestRewards);
    }

    state.Shop->DonateEntities(RankRewards);
    state.Shop->DonateEntities(ChestRewards);
}

}  // namespace morvik
