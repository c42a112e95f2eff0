/*
 * Drives a player's inventory through AddItem and the UseRefillItem operation, then compares what
 * is owned, what was recorded as spent and what is refused. Amounts are signed, so the same call
 * both gives and takes. Within a test the steps share one state and build on the stock left by the
 * step before, so their order matters. The InventoryConfiguration tests need no player and
 * question a sample configuration directly.
 */
#include "rules/battle/board/records/element_type.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/state/costs.h"
#include "tests/rules/model/base/small_base.h"

namespace morvik {
namespace {

using Inventory = SmallBase;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::ThrowsMessage;

TEST_F(Inventory, StackGoesWhenItIsUsedUp) {
    state->AddItem("item_cloth", 3);
    Restart();
    EXPECT_TRUE(state->Inventory->HasItem("item_cloth", ItemType::ItemCrafting));
    // Taking 4 from a stack of 3 throws, and so does an unknown id. The count of 3 afterwards
    // shows that a refused removal takes nothing, not even the part that was there.
    EXPECT_THROW(state->AddItem("item_cloth", -4), GameLogicException);
    EXPECT_THROW(state->AddItem("item_moon", 1), GameLogicException);
    EXPECT_EQ(Owned("item_cloth"), 3);

    state->AddGold(-5);
    state->AddItem("item_herbs", 1);
    state->AddItem("item_cloth", -3);
    // The cloth falls from 3 to 0 and its entry disappears instead of staying with amount 0, so
    // the herbs are the one crafting item left.
    EXPECT_EQ(state->Inventory->GetItems(ItemType::ItemCrafting).size(), 1u);
    // Costs gather over several calls and hold positive amounts: -5 gold is listed as 5. The herbs
    // were a gain and leave no entry.
    EXPECT_THAT(state->GetLastEntityCosts(), ElementsAre(EntityIdWithAmount{EntityType::Gold, {}, 5},
                                                         EntityIdWithAmount{EntityType::Item, "item_cloth", 3}));
}

TEST_F(Inventory, CostumeIsOwnedAsLongAsItsItem) {
    const auto& costume =
        *At(state->Config->Inventory->GetItems(ItemType::Costume, 0, false), 0)->As<CostumeItemConfiguration>();
    state->AddItem(costume.Id, 1);
    EXPECT_TRUE(state->Inventory->GetOwnedCostumesForHeroId(costume.ParentHeroId).Contains(costume.CostumeId));
    EXPECT_TRUE(state->Inventory->GetOwnedCostumesForHeroId("retired_soldier").Empty());
    state->AddItem(costume.Id, -1);
    EXPECT_TRUE(state->Inventory->GetOwnedCostumesForHeroId(costume.ParentHeroId).Empty());
}

TEST_F(Inventory, RefillGivesNoMoreThanThereIsRoomFor) {
    state->AddItem("refill_food_tiny", 2);
    Do("UseRefillItem", R"("itemId": "refill_food_tiny")");
    EXPECT_EQ(state->Food, 4000);
    // The obtainable amount is the room left, 5000 - 4000 = 1000, and the second refill brings
    // exactly that. Using it empties the stack, after which GetRefill returns null.
    EXPECT_EQ(state->Inventory->GetRefill(RefillType::Food)->GetObtainableAmount(*state), 1000);
    Do("UseRefillItem", R"("itemId": "refill_food_tiny")");
    EXPECT_EQ(state->Food, 5000);
    EXPECT_EQ(state->Inventory->GetRefill(RefillType::Food), nullptr);

    state->AddPvpEnergy(-4);
    state->AddItem("refill_energy_pvp_full", 1);
    Do("UseRefillItem", R"("itemId": "refill_energy_pvp_full")");
    EXPECT_TRUE(state->PvpEnergy.IsFull());

    state->AddItem("item_cloth", 1);
    for (const std::string id : {"refill_food_tiny", "item_cloth", "refill_moon"}) {
        // The food refills are both used up, the cloth is held but is no refill, and refill_moon
        // was never added.
        EXPECT_THROW(Do("UseRefillItem", R"("itemId": ")" + id + '"'), GameLogicException) << id;
    }
}

TEST_F(Inventory, CompositeCostAsksForItemsFirst) {
    const auto read = [](const char* json) { return JsonHandler::Read<CompositeCost>(ParseJson(json)); };
    // Multiply scales iron and items alike: 700 * 3 = 2100 iron and 1 * 3 = 3 cloth. The later Add
    // brings the cloth to 4, while the herbs with amount 0 are missing from the written JSON.
    CompositeCost cost = read(R"({"iron": 700, "itemToCount": {"item_cloth": 1}})").Multiply(3);
    cost.Add(read(R"({"food": 5, "itemToCount": {"item_herbs": 0}})"));
    cost.Add(read(R"({"itemToCount": {"item_cloth": 1, "item_wire": 2}})"));
    EXPECT_EQ(ToJsonText(JsonHandler::Write(cost)),
              R"({"food":5,"iron":2100,"itemToCount":{"item_cloth":4,"item_wire":2}})");

    // Iron is short here as well, yet the missing items are reported first. Once cloth and wire
    // suffice, the same cost reports the iron.
    EXPECT_EQ(cost.CanApply(*state), NotEnoughItems);
    state->AddItem("item_cloth", 5);
    state->AddItem("item_wire", 2);
    EXPECT_EQ(cost.CanApply(*state), NotEnoughIron);
}

TEST(InventoryConfiguration, PartsOfNoElementFitEveryWeapon) {
    const auto ids = [](int32_t rarity, ElementType element) {
        std::vector<std::string> found;
        for (const auto* part : SampleConfiguration()->Inventory->GetWeaponParts(rarity, element))
            found.push_back(part->Id);
        return found;
    };
    EXPECT_THAT(ids(3, ElementType::Red), ElementsAre("weapon_part_barrel", "weapon_part_core_red"));
    EXPECT_THAT(ids(3, ElementType::All), Contains("weapon_part_core_blue"));
    // Rarity 0 does not loosen the element filter: a blue part stays out of a red request.
    EXPECT_THAT(ids(0, ElementType::Red), Not(Contains("weapon_part_core_blue")));
}

TEST(InventoryConfiguration, RefusesItemsThatBreakTheRulesOfTheirKind) {
    // Message is matched as a substring, so it holds only the telling part of the text. An emblem
    // id without a class suffix fails in the same way as one with the wrong class.
    const struct {
        const char* Item;
        const char* Message;
    } cases[] = {
        {R"({"itemType": "Other", "id": "ticket"})", "Other item id ticket should start with 'misc'"},
        {R"({"itemType": "HeroEmblem", "id": "emblem_spy", "heroClass": "Medic"})", "should match with class Medic"},
        {R"({"itemType": "HeroEmblem", "id": "emblem", "heroClass": "Medic"})", "should match with class Medic"},
        {R"({"itemType": "Refill", "id": "refill_x", "typeOfRefill": "9"})", "Unsupported refill item type: 9"},
        {R"({"itemType": "Costume", "id": "item_x", "costumeId": "x", "parentHeroId": "y"})",
         "start with 'y_costume_'"},
        {R"({"itemType": "EventBattle", "id": "event_battle_x", "sideAffected": "Heroes", "typeOfTarget": "All",
             "healthPoints": 0, "directSpecialEffectType": "None", "amountLimitPerBattle": 1, "statusEffects": ["glee"]})",
         "Unknown statusEffectId glee for item event_battle_x"},
    };
    const auto config = SampleConfiguration();
    for (const auto& c : cases) {
        // Reading stands outside the expectation because it must succeed even for these items; the
        // refusal has to come from Validate.
        const auto item = JsonHandler::Read<std::shared_ptr<ItemConfiguration>>(ParseJson(c.Item));
        EXPECT_THAT([&] { item->Validate(*config); }, ThrowsMessage<GameLogicException>(HasSubstr(c.Message)));
    }
}

}  // namespace
}  // namespace morvik
