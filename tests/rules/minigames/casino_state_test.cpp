/*
 * Plays rounds of card picks in a casino on a small base. A pick first stops for want of a random
 * seed and is finished when the seed arrives; after three picks a round is used up until enough
 * time has passed.
 */
#include "rules/minigames/casino_state.h"

#include "tests/rules/model/base/small_base.h"

namespace morvik {
namespace {

using Casino = SmallBase;

TEST_F(Casino, EachPickCostsMoreAndTurnsAnotherCard) {
    BuildAdvanced("Casino", "area1_a1");
    const auto casino = [&]() -> const CasinoState& { return On<CasinoState>("area1_a1"); };
    EXPECT_EQ(casino().CanPickCard(false), OutOfTime);

    for (const bool first : {true, false, false}) {
        EXPECT_EQ(Do("PickCasinoClassCard", first ? R"("firstDraw": true)" : R"("firstDraw": false)"), NeedRandom);
        EXPECT_EQ(ContinueWithSeed(5), Ok);
        EXPECT_EQ(casino().CanPickCard(true), InvalidBuildingState);
        Restart();
    }
    // The first pick is free and the next two cost 20 and 40.
    EXPECT_EQ(state->Gold, 300 - 0 - 20 - 40);
    EXPECT_EQ(casino().CanPickCard(false), AllDrawsUsed);
    int32_t emblems = 0;
    for (const auto& stack : state->Inventory->GetItems(ItemType::HeroEmblem)) emblems += stack->Amount;
    EXPECT_EQ(emblems, 0 + 1 + 2);

    Wait(1000);
    EXPECT_TRUE(casino().IsReadyToCollect());
    state->Gold = 0;
    Do("PickCasinoClassCard", R"("firstDraw": true)");
    ContinueWithSeed(6);
    EXPECT_EQ(casino().CardsClaimedCount(), 1);
    EXPECT_EQ(casino().CanPickCard(false), NotEnoughGems);
}

TEST_F(Casino, APickCountsThoughTheCasinoIsGoneWhenItsSeedComes) {
    BuildAdvanced("Casino", "area1_a1");
    Do("PickCasinoClassCard", R"("firstDraw": true)");
    const auto pick = last;
    Do("ConvertFromAdvancedBuilding", R"("slot": "area1_a1")");
    Restart();
    // Makes the earlier pick the operation that the seed continues, rather than the conversion
    // done since.
    last = pick;
    EXPECT_EQ(ContinueWithSeed(5), Ok);
}

}  // namespace
}  // namespace morvik
