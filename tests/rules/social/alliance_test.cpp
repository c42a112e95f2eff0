/*
 * Checks alliance rules on three levels: which rank may move which, how a titan takes damage, and
 * what finished hunts and wars bring the player. The rank and titan tests work on bare objects,
 * with a ServerClock where time matters. The fixture's tests apply results to a whole player's
 * state, either directly, so that the rewards can be read from the operation afterwards, or
 * through Push.
 */
#include "rules/configuration/alliance_configuration.h"
#include "rules/missions/active_mission_state.h"
#include "rules/missions/missions_state.h"
#include "rules/missions/wanted_mission_state.h"
#include "rules/social/alliance/alliance_operations.h"
#include "rules/social/alliance/alliance_rank.h"
#include "rules/social/alliance/titan_result.h"
#include "tests/rules/player_test.h"
#include "tests/rules/server_clock.h"

namespace morvik {
namespace {

TEST(AllianceRanks, WhoMayMoveWhom) {
    using enum AllianceRank;
    std::string table;  // a word for each actor, a letter for each target: b(oth), d(emote) or nothing
    for (const AllianceRank actor : {Leader, Coleader, Elder, Member}) {
        // Demoting counts 1 and promoting 2, and the sum picks the letter. A coleader may demote
        // an elder but not promote him, which gives 1 and so d; with a member he may do both,
        // which gives 3 and so b.
        for (const AllianceRank target : {Leader, Coleader, Elder, Member}) {
            table += "-dpb"[AllianceRankHelper::CanDemotePlayer(actor, target) +
                            2 * AllianceRankHelper::CanPromotePlayer(actor, target)];
        }
        table += ' ';
    }
    EXPECT_EQ(table, "-bbb --db ---d ---- ");
    // The two ends differ: below a member there is still None, but above the leader there is
    // nothing, so promoting him throws.
    EXPECT_EQ(AllianceRankHelper::Demote(Member), None);
    EXPECT_THROW(AllianceRankHelper::Promote(Leader), GameLogicException);
}

TEST(Titan, ArmourRepairsOnceUnlessItIsBroken) {
    ServerClock time(1050);
    TitanState dented("1", "titan_desert", 1, 1, 0, 1000, 100, 0, 0, 1101, 1000, {}, 0, false);
    // Copied before the first hit, so both titans start with 100 armour and differ only in how
    // much of it is struck off.
    TitanState broken = dented;
    dented.UpdatePlayerDamage(10, 60, "me");
    broken.UpdatePlayerDamage(10, 100, "me");
    EXPECT_EQ(dented.CurrentArmor(), 40);
    // One second brings the dented armour from 40 back to 100, while armour at 0 stays broken.
    time.Pass(1);
    EXPECT_EQ(dented.CurrentArmor(), 100);
    EXPECT_EQ(broken.CurrentArmor(), 0);
    // The repair is used up now: 30 and 5 come off the 100 and stay off. Damage to armour counts
    // for the player too, so his total is 10 + 60 + 30 + 5 = 105.
    dented.UpdatePlayerDamage(0, 30, "me");
    dented.UpdatePlayerDamage(0, 5, "me");
    EXPECT_EQ(dented.CurrentArmor(), 65);
    EXPECT_EQ(dented.PlayerDamage, 105);
}

TEST(Titan, OfTwoWhoBreakTheSameArmourTheSecondHitsWhatIsUnderIt) {
    ServerClock time(1050);
    TitanState titan("1", "titan_desert", 1, 1, 0, 1000, 100, 0, 0, 1101, 1000, {}, 0, false);
    // Ann takes 50 health and all 100 armour. Bob's 100 meant for the armour finds none, so he
    // takes 150 health, and 1000 - 50 - 150 leaves 800.
    for (const char* member : {"ann", "bob"}) titan.UpdatePlayerDamage(50, 100, member);
    EXPECT_EQ(titan.CurrentArmor(), 0);
    EXPECT_EQ(titan.CurrentHealth(), 800);
}

TEST(Titan, TheTopListTakesThePlayerOnce) {
    using List = std::vector<DamageByPlayerId>;
    // The list holds three. On a tie the player goes ahead of the other, which pushes the last one
    // off. An entry he already has is replaced, not added to: 20 becomes 50 and not 70, and a
    // higher 60 stays.
    const std::pair<List, List> beforeAndAfterDealingFifty[] = {
        {{}, {{"me", 50}}},
        {{{"a", 90}, {"b", 80}, {"c", 70}}, {{"a", 90}, {"b", 80}, {"c", 70}}},
        {{{"a", 90}, {"b", 50}, {"c", 10}}, {{"a", 90}, {"me", 50}, {"b", 50}}},
        {{{"a", 40}, {"me", 20}, {"c", 10}}, {{"me", 50}, {"a", 40}, {"c", 10}}},
        {{{"me", 60}, {"a", 40}}, {{"me", 60}, {"a", 40}}},
    };
    for (const auto& [before, after] : beforeAndAfterDealingFifty) {
        TitanState titan;
        titan.TopPlayers = before;
        titan.UpdatePlayerDamage(50, 0, "me");
        EXPECT_EQ(titan.TopPlayers, after);
    }
}

class AllianceResultsTest : public PlayerTest {
protected:
    // Applies the result and then returns it, because the rewards are filled in while applying.
    // The tier serves as the seed, so the loot of a tier is the same in each run.
    TitanResultPendingOperation Hunt(int32_t damage, int32_t tier, int32_t earnedTier) {
        TitanResultPendingOperation result("1");
        result.EnemyConfigId = "titan_volcano";
        result.MaxHealth = 1000;
        result.DamageReceived = damage;
        result.RewardTier = tier;
        result.PlayerVisibleRewardTier = earnedTier;
        result.KilledAt = State().Time;
        result.RandomSeed = tier;
        result.Apply(State());
        return result;
    }
    int32_t TitansCounted() { return State().Missions->WantedMissions.Item("wanted_titans")->Mission()->TotalAmount(); }
};

TEST_F(AllianceResultsTest, OnlyKillsCountAndNotRightAfterLeavingAnAlliance) {
    // One point short of the 1000 health is no kill.
    Hunt(999, 1, 1);
    EXPECT_EQ(TitansCounted(), 0);
    Hunt(1000, 1, 1);
    EXPECT_EQ(TitansCounted(), 1);
    Push(std::make_shared<AllianceLeftPendingOperation>("2"));
    Hunt(1000, 1, 1);
    EXPECT_EQ(TitansCounted(), 1);
}

TEST_F(AllianceResultsTest, EveryTierHasLootAndReducedLootHasNoExtra) {
    const AllianceConfiguration& rules = *State().Config->Alliance;
    for (int32_t tier = 1; tier <= std::ssize(rules.TitanLootTiers); tier++) {
        const auto whole = Hunt(1000, tier, tier);
        // A visible tier above the rewarded one marks the loot as reduced.
        const auto reduced = Hunt(1000, tier, tier + 1);
        EXPECT_TRUE(whole.ExtraLootRewarded && !reduced.ExtraLootRewarded) << tier;
        EXPECT_GT(whole.Rewards.size(), 5u) << tier;
    }
    AllianceWarResultPendingOperation war;
    // The operation's own tier is the counter, so each round applies the next tier to the same
    // object.
    for (war.RewardTier = 1; war.RewardTier <= 4; war.RewardTier++) {
        war.Apply(State());
        EXPECT_GT(war.Rewards.size(), 5u) << war.RewardTier;
    }
}

TEST_F(AllianceResultsTest, TheServerCanTakeAPlayerOutOfWars) {
    Push(std::make_shared<TriggerWarOptOutPendingOperation>("1"));
    EXPECT_FALSE(State().WarsEnabled);
}

}  // namespace
}  // namespace morvik
