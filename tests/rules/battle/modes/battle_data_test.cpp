/*
 * Checks what a battle's record keeps and how loot is added up. The first test compares the hashes
 * of two records before and after one of them is played, and has a refused action leave no trace.
 * The second merges two loots and reads them through a result.
 */
#include "rules/battle/modes/battle_data.h"

#include <gmock/gmock.h>

#include "core/json/json_handler.h"
#include "rules/battle/modes/battle_result.h"
#include "tests/rules/battle/test_battle.h"

namespace morvik {
namespace {

class PractiseBattleData : public BattleData {
public:
    using BattleData::BattleData;
    // The method hides the enum of the same name, so the return type is qualified. Before "::" the
    // lookup passes over functions, so the body needs no such help.
    morvik::BattleType BattleType() const override { return BattleType::OnBoardingTutorial; }
    std::optional<LevelId> BattleLevelId() const override { return {}; }
    std::shared_ptr<BattleResult> BattleFleeResult() const override { return std::make_shared<PveBattleResult>(); }

private:
    void InitLogic(const std::shared_ptr<const LogicConfiguration>&) override {
        // Takes no notice of the configuration, which is why the test can pass nullptr.
        Logic = std::make_shared<TestBattle>();
    }
};

TEST(BattleData, RecordsOnlyWhatWasAppliedAndHashesNeitherSeedNorTime) {
    PractiseBattleData data(DeterministicRandom::WithSeed(1), {}, {}, 100, "916", 0);
    const PractiseBattleData later(DeterministicRandom::WithSeed(2), {}, {}, 200, "916", 0);
    const auto hashOf = [](const BattleData& record) { return JsonHandler::Hash(record); };
    // The two differ in their seeds, 1 and 2, and in 100 and 200, and still hash alike.
    EXPECT_EQ(hashOf(data), hashOf(later));

    data.InitLogicIfNeeded(nullptr);
    Position p1, p2;
    // The search for a move draws from a copy, so the battle's own generator stays where it is.
    DeterministicRandom hints = data.GetRandomCopy();
    ASSERT_TRUE(data.Logic->FindValidMove(p1, p2, hints));
    data.PerformAction(std::make_shared<SwitchElementsAction>(0, 0, p1.X, p1.Y, p2.X, p2.Y, true));
    data.PerformAction(std::make_shared<DebugWinAction>());
    // Refused after the win, and so not recorded: two actions remain, one of them an automatic
    // move.
    EXPECT_THROW(data.PerformAction(std::make_shared<ReviveHeroesAction>()), GameLogicException);

    EXPECT_EQ(data.BattleActions.size(), 2u);
    EXPECT_EQ(data.AutoMovesCount(), 1);
    EXPECT_NE(hashOf(data), hashOf(later));
    EXPECT_EQ(JsonHandler::Write<BattleData>(data).FindField("levelProperties"), nullptr);
}

TEST(BattleLoot, BecomesOneLineForEachId) {
    BattleLoot loot{.ItemRewards = {"rope"}, .HeroRewards = {"ace"}};
    loot.SetAssassinBadges(3, MapSeasons::Season2);
    // The -1 must not be subtracted: three badges stay three, while the rope of both loots becomes
    // one line of 2. The items are then 2 + 3 = 5, without the hero.
    loot.AddLoot({.ItemRewards = {"rope"}, .WeaponsReward = {}, .AssassinSeason2BadgeReward = -1});

    PveBattleResult result;
    result.Rewards = loot.Entities();
    EXPECT_THAT(result.Rewards,
                testing::ElementsAreArray<EntityIdWithAmount>({{EntityType::Item, "rope", 2},
                                                               {EntityType::Item, "lottery_season_2_badge", 3},
                                                               {EntityType::Hero, "ace", 1}}));
    EXPECT_EQ(result.ItemsCollected(), 5);
}

}  // namespace
}  // namespace morvik
