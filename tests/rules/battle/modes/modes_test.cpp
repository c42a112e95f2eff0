/*
 * Plays each mode of battle with the sample configuration and checks its special rules. Most tests
 * go the same way: BeginSample makes a battle, the test changes the stored record, SetUpAgain
 * builds the logic anew from it, AutoPlayer plays, and ResultAs reads the outcome. The record
 * outlasts the logic, so references into the logic end with the next SetUpAgain, while those into
 * the record remain. Seeds are fixed, so each test meets the same battles in every run until the
 * rules or the sample teams change.
 */
#include <gtest/gtest.h>

#include "core/json/json_handler.h"
#include "rules/battle/board/records/battle_transition_handler.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/auto_player.h"
#include "rules/battle/modes/hex_map_battle.h"
#include "rules/battle/modes/pve_battle.h"
#include "rules/battle/modes/pvp_battle.h"
#include "rules/battle/modes/quest_battle.h"
#include "rules/battle/modes/sample_battles.h"
#include "rules/battle/modes/sample_teams.h"
#include "rules/battle/modes/titan_battle.h"
#include "rules/battle/modes/tutorial_battle.h"
#include "rules/battle/modes/war_battle.h"
#include "rules/common/glh.h"
#include "rules/map/level_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/province_configuration.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/weapons/weapon_instance.h"
#include "tests/rules/battle/battle_log.h"
#include "tests/rules/sample_state.h"

namespace morvik {
namespace {

TeamData SampleTeam(int32_t power, int32_t seed = 1) {
    // Spreads neighbouring seeds far apart. The product fits into 32 bits up to a seed of 2147.
    DeterministicRandom random = DeterministicRandom::WithSeed(seed * 1'000'003);
    return TeamOfPower(*SampleConfiguration(), power, random);
}

template <class Data = BattleData>
std::shared_ptr<Data> BeginSample(BattleType type, int32_t seed = 1, std::optional<LevelId> level = {}) {
    // The cast is not checked, so Data has to be the class that belongs to the type, such as
    // TitanBattleData for Titan.
    return std::static_pointer_cast<Data>(
        SampleBattle{type, seed, SampleTeam(1800), level}.Begin(SampleConfiguration()));
}

// After its record was changed.
BattleLogic& SetUpAgain(BattleData& battle,
                        const std::shared_ptr<const LogicConfiguration>& rules = SampleConfiguration()) {
    // The old logic goes first so that a new one is built, and the old actions go with it, as they
    // belong to a battle that began differently. Whoever still needs the former logic must hold
    // its shared pointer; a reference is not enough.
    battle.Logic.reset();
    battle.BattleActions.clear();
    battle.InitLogicIfNeeded(rules);
    return *battle.Logic;
}

// Returns a copy of the result as it stands now, which later moves do not change. A result of
// another class throws std::bad_cast.
template <class Result>
Result ResultAs(const BattleData& battle) {
    return dynamic_cast<const Result&>(*battle.Logic->GetBattleResult());
}

// Adds up all lines of the type with this id. Lines without an id are compared as if they had the
// default one, so food and experience are asked for without it.
int32_t AmountWon(const BattleResult& result, EntityType type, const std::string& id = "") {
    return GLH::Sum(result.Rewards, [&](const auto& line) {
        return line.Type == type && line.Id.value_or("") == id ? line.Amount : 0;
    });
}

// Its hunt goes on after new rules, and the energy for it is spent.
TEST(BattleModes, ATitanThatHasLeftTheRulesIsFoughtAsAnother) {
    const auto battle = BeginSample<TitanBattleData>(BattleType::Titan);
    // No enemy of the rules has this id. Another titan steps in, but with the health of the record
    // and not with its own.
    battle->TitanEnemyConfigId = "titan_of_old";
    const EnemyInstance& titan = *SetUpAgain(*battle).EnemyWaves.at(0).at(0);
    EXPECT_EQ(titan.Configuration().Type, EnemyType::Titan);
    EXPECT_EQ(titan.MaxHealth, battle->TitanMaxHealth);
}

TEST(BattleModes, AHeroWhomHisWeaponNoLongerSuitsFightsOnWithTheDefaultOne) {
    const auto battle = BeginSample(BattleType::PvE);
    // Which hero comes first depends on the sample team, so the weapon is chosen to be unsuitable
    // for him either way.
    const bool isRed = battle->Logic->HeroInstances.at(0)->Element() == ElementType::Red;
    battle->OwnTeam.WeaponDefinitions.at(0) = {isRed ? "pistol_pp" : "paintball_marker", 5, 1};
    const HeroInstance& hero = *SetUpAgain(*battle).HeroInstances.at(0);
    EXPECT_EQ(Present(hero.Weapon()).Id(),
              SampleConfiguration()->Battle->GetDefaultWeaponDefinition(hero.Element()).Id);
}

TEST(BattleModes, EveryKindIsPlayedAndReplaysFromItsStoredRecord) {
    for (const auto& entry : EnumTableOf(BattleType()).Entries()) {
        const auto type = static_cast<BattleType>(entry.Value);
        // Four seeds for each type, as one battle may not touch everything that a record has to
        // carry.
        for (int32_t seed = 1; seed <= 4; seed++) {
            SCOPED_TRACE(NameOf(type) + " " + std::to_string(seed));
            const auto battle = BeginSample(type, seed);
            AutoPlayer::PlayToTheEnd(*battle);
            EXPECT_TRUE(battle->Logic->IsBattleFinished());
            // Written after the end, so the record has all actions; the logic is not read back but
            // played again from them.
            const JsonNode stored = JsonHandler::Write(battle);
            // The tutorial's record can be written but not read, so there is nothing to replay.
            if (type == BattleType::OnBoardingTutorial) {
                EXPECT_ANY_THROW(JsonHandler::Read<std::shared_ptr<BattleData>>(stored));
                continue;
            }
            const auto again = JsonHandler::Read<std::shared_ptr<BattleData>>(stored);
            // Builds the logic from the record that was read and repeats its actions. Equal status
            // and equal rewards show that the record has all that the outcome depends on.
            again->ReplayIfNeeded(SampleConfiguration());
            EXPECT_EQ(again->BattleType(), type);
            EXPECT_EQ(again->Logic->GetDebugStatus(nullptr, true), battle->Logic->GetDebugStatus(nullptr, true));
            EXPECT_EQ(again->Logic->GetBattleResult()->Rewards, battle->Logic->GetBattleResult()->Rewards);
        }
    }
}

// ---- what ships ----

TEST(ShippedLevels, EachCanBePlayedToItsEnd) {
    const TeamData team = SampleTeam(3500);
    const auto play = [&](BattleType type, const LevelId& level) {
        SCOPED_TRACE(level.ToString());
        std::shared_ptr<BattleData> battle;
        // Begin runs inside the check too, and the assignment keeps the battle for the next line.
        // ASSERT is needed because the pointer may be null after an exception; it leaves only the
        // lambda, so the other levels are still played.
        ASSERT_NO_THROW(
            AutoPlayer::PlayToTheEnd(*(battle = SampleBattle{type, 1, team, level}.Begin(SampleConfiguration()))));
        EXPECT_TRUE(battle->Logic->IsBattleFinished());
    };
    for (const LevelId& level : SampleConfiguration()->Map->AllLevels.Keys()) play(BattleType::PvE, level);
    const QuestsConfiguration& quests = *SampleConfiguration()->Quests;
    for (const auto* lines : {&quests.QuestLines, &quests.ClassQuestLines, &quests.LegendsQuestLines}) {
        for (const auto& line : lines->Values()) {
            // Only the last quest of each line is played, so a line needs at least one. Those of
            // the monster islands are hex maps.
            play(line->IsMonsterIsland() ? BattleType::HexMap : BattleType::Quest, line->Quests.back().Level.Id);
        }
    }
}

TEST(ShippedLevels, ANewTeamWinsTheFirstProvinceAndNeedsUpgradesInTheThird) {
    const auto player = NewPlayer();
    const TeamData newTeam = player->Heroes->GetTeamData(player->Heroes->GetMainTeam(0));
    // The same twenty seeds are used for every team and level, so the counts differ only by team
    // and level.
    const auto winsOfTwenty = [](const TeamData& team, const LevelId& level) {
        int32_t wins = 0;
        for (int32_t seed = 1; seed <= 20; seed++) {
            const auto battle = SampleBattle{BattleType::PvE, seed, team, level}.Begin(SampleConfiguration());
            AutoPlayer::PlayToTheEnd(*battle);
            wins += battle->Logic->GetBattleResult()->IsVictory;
        }
        return wins;
    };
    EXPECT_EQ(winsOfTwenty(newTeam, {"province_1", 4}), 20);
    // The bounds leave room for changes of balance: the new team may win at most 16 of 20 where
    // the stronger one must win at least 18.
    EXPECT_LE(winsOfTwenty(newTeam, {"province_3", 5}), 16);
    EXPECT_GE(winsOfTwenty(SampleTeam(1800), {"province_3", 5}), 18);
}

// ---- the campaign and quests ----

TEST(CampaignBattle, EnemiesCarryTheLootAndOnlyAFirstVictoryGivesTokens) {
    const LevelId levelId{"s2_province_1", 0};
    const LevelConfiguration& level = SampleConfiguration()->Map->GetLevelConfiguration(levelId);
    const auto battle = BeginSample<PveBattleData>(BattleType::PvE, 1, levelId);
    // Read before the first move: the badges are already part of the result, while food has still
    // to be won.
    const auto before = ResultAs<PveBattleResult>(*battle);
    EXPECT_EQ(AmountWon(before, EntityType::Food), 0);
    EXPECT_EQ(AmountWon(before, EntityType::Item, "lottery_season_2_badge"), 5);

    // Strong enough to win, on a level that now counts as completed and with no room for new
    // heroes or weapons. So neither badges nor a hero may be among the rewards.
    battle->OwnTeam = SampleTeam(3800);
    battle->IsLevelCompleted = true;
    battle->FreeHeroSlots = battle->FreeWeaponSlots = 0;
    SetUpAgain(*battle);
    AutoPlayer::PlayToTheEnd(*battle);
    const auto won = ResultAs<PveBattleResult>(*battle);
    ASSERT_TRUE(won.IsVictory);
    EXPECT_GE(AmountWon(won, EntityType::Food), level.FoodReward);
    // Food may exceed the level's reward by the extra maximum, whereas experience has to match
    // exactly.
    EXPECT_LE(AmountWon(won, EntityType::Food),
              level.FoodReward + SampleConfiguration()->Battle->RewardExtraFoodMaximum);
    EXPECT_EQ(AmountWon(won, EntityType::Xp), level.XpReward);
    EXPECT_EQ(AmountWon(won, EntityType::Item, "lottery_season_2_badge"), 0);
    EXPECT_FALSE(GLH::Any(won.Rewards, [](const auto& line) { return line.Type == EntityType::Hero; }));
    EXPECT_EQ(won.ChestsReward, won.ItemsCollected());
    EXPECT_EQ(won.RemainingEnemyHealth, 0);
}

TEST(CampaignBattle, ALimitOfFourGivesTwoToFourItems) {
    // A configuration of its own, as the province is changed below and the other tests use the
    // common sample.
    const auto ownConfiguration = ConfigurationWith("{}");
    ProvinceConfiguration& province = *ownConfiguration->Map->AllProvinces.Item("province_1");
    province.CraftingRewardLimit = 4;
    // With the other two limits at zero, the crafting limit alone decides the number of items.
    province.AscensionRewardLimit = province.WeaponPartRewardLimit = 0;
    province.SpecialLevelUpWeights = {1};
    DeterministicRandom random = DeterministicRandom::WithSeed(3);
    OrderedSet<int32_t> counts;
    // Sixty draws are enough for this seed to show each of the counts 2, 3 and 4, and the set must
    // hold no other.
    for (int i = 0; i < 60; i++)
        counts.Add(static_cast<int32_t>(PveBattleLogic::GetVictoryRewardItems(random, province).size()));
    EXPECT_TRUE(GLH::SetEquals(counts, std::vector{2, 3, 4}));
}

TEST(QuestBattle, ItsEnemiesAreEquallyStrongInEveryAttemptOfOneRun) {
    const auto bossAttack = [](int32_t seed, int32_t activeQuestLineId) {
        const auto battle = BeginSample<QuestBattleData>(BattleType::Quest, seed);
        // Set in the record before the logic is rebuilt, because the strength of the enemies is
        // settled there.
        battle->ActiveQuestLineId = activeQuestLineId;
        return SetUpAgain(*battle).EnemyWaves.back().front()->Attack;
    };
    // Different seeds with the same run give the same attack, so it comes from the run and not
    // from the battle's seed.
    EXPECT_EQ(bossAttack(1, 7000), bossAttack(2, 7000));
    // Two runs can happen to give the same strength, so three are tried and one that differs is
    // enough.
    const std::vector otherRuns = {8001, 9002, 10'003};
    EXPECT_TRUE(GLH::Any(otherRuns, [&](int32_t run) { return bossAttack(1, run) != bossAttack(1, 7000); }));
}

// ---- the tutorial ----

struct SilentListener : ITutorialBattleListener {
    void DarkLordKilledParty() override {}
};

TEST(TutorialBattle, TilesFollowTheScriptAndTheThirdLevelsBlowsTakeAThird) {
    TutorialLevelParameters script;
    script.TeamMembers = {{"retired_soldier", 1, 1, "red_default", 1, 1},
                          {"assault_pistol", 1, 1, "green_default", 1, 1}};
    // Division and remainder go from left to right before the sum, so i = 0 to 7 gives 1, 1, 2, 2,
    // 3, 3, 1, 1. With the two changes below the script begins 1, 1, 5, 1, 3, 3; it never names
    // yellow, so a yellow tile would not be from the script.
    for (int32_t i = 0; i < BattleLogic::TotalElements; i++) script.ElementsToGenerate.push_back(1 + i / 2 % 3);
    script.ElementsToGenerate[3] = 1;
    script.ElementsToGenerate[2] = 5;  // the one purple tile
    SilentListener listener;
    const auto battle = TutorialBattleData::Create({"province_1", 3}, script, SampleConfiguration(), listener, 0, 0);
    BattleLogic& logic = *battle->Logic;
    EXPECT_EQ(logic.GetTileCount(ElementType::Purple), 1);
    EXPECT_EQ(logic.GetTileCount(ElementType::Yellow), 0);

    struct FirstBlow : DummyBattleTransitionHandler {
        void PerformEnemiesTurn(const EnemyList&, const std::vector<EnemyAttackInfo>& blows, const HeroList&) override {
            // Keeps the first blow that does harm and ignores all later ones.
            if (Damage == 0 && !blows.empty()) Damage = blows.front().HealthPoints;
        }
        int32_t Damage = 0;
    } blow;
    logic.SetBattleTransitionHandler(&blow);
    // A third of 90 is 30, and the bounds below allow a tenth of that to either side.
    for (HeroInstance* hero : logic.HeroInstances) hero->SetCurrentHealth(90);
    // Not every turn brings a blow, so up to six are skipped until one lands.
    for (int turn = 0; turn < 6 && blow.Damage == 0; turn++) logic.SkipTurn();
    EXPECT_GE(blow.Damage, 27);
    EXPECT_LE(blow.Damage, 33);
}

TEST(TutorialBattle, TheFifthLevelsFirstBlowsFallOnTheFirstThreeHeroesOfAnyTeam) {
    struct Victims : DummyBattleTransitionHandler {
        void PerformEnemiesTurn(const EnemyList&, const std::vector<EnemyAttackInfo>& blows, const HeroList&) override {
            // Remembers the highest index that was hit, over all battles in which this handler is
            // used; -1 means nobody yet.
            for (const EnemyAttackInfo& blow : blows) Last = std::max(Last, blow.Target->Index);
        }
        int32_t Last = -1;
    };
    SilentListener listener;
    for (const size_t heroes : {2, 4, 5}) {
        TutorialLevelParameters script;
        script.TeamMembers.assign(heroes, {"retired_soldier", 1, 1, "red_default", 1, 1});
        // Slot 1 is overwritten, so a team needs at least two heroes.
        script.TeamMembers[1] = {"assault_pistol", 1, 1, "green_default", 1, 1};
        for (int32_t i = 0; i < 4 * BattleLogic::TotalElements; i++) script.ElementsToGenerate.push_back(1 + i / 2 % 3);
        Victims victims;
        // The script's own seed is the counter, and Create reads it for each new battle. The
        // victims are kept over all twenty, so a single blow at a fourth hero would show.
        for (script.Seed = 1; script.Seed <= 20; script.Seed++) {
            const auto battle =
                TutorialBattleData::Create({"province_2", 5}, script, SampleConfiguration(), listener, 0, 0);
            battle->Logic->AttackHeroesWithHigherHealth = false;
            battle->Logic->SetBattleTransitionHandler(&victims);
            battle->Logic->SkipTurn();
        }
        // Two heroes have the indices 0 and 1, so 1 is the highest possible. Larger teams must
        // reach 2, the third hero, and never 3 or 4.
        EXPECT_EQ(victims.Last, heroes == 2 ? 1 : 2) << heroes << " heroes";
    }
}

// ---- other players ----

TEST(RaidBattle, ASmallTeamStandsInTheMiddleAndOnlyAVictoryLoots) {
    const auto battle = BeginSample<PvpBattleData>(BattleType::PvP);
    // A team of the least power, so that the attacker is sure to win, cut down to three.
    battle->Opponent.Team = SampleTeam(1);
    battle->Opponent.Team.HeroDefinitions.resize(3);
    battle->Opponent.FoodLoot = 70;
    battle->Opponent.IronLoot = 40;
    battle->Opponent.TrophiesOnWin = 30;
    battle->Opponent.TrophiesOnDefeat = -20;
    BattleLogic& logic = SetUpAgain(*battle);
    const BattleConfiguration& config = logic.BattleConfig();
    // The first of three stands at position 1 and leaves position 0 empty: in a row of five, (5 -
    // 3) / 2 = 1.
    EXPECT_EQ(logic.CurrentEnemies().front()->LeftPositionPerMil(),
              config.PvpFormation().EnemyPositions[1].LeftPositionPerMil);
    // An unfinished raid counts as a defeat, with trophies lost and no loot.
    EXPECT_EQ(ResultAs<PvpBattleResult>(*battle).SeasonTrophies, -20);
    EXPECT_TRUE(ResultAs<PvpBattleResult>(*battle).Rewards.empty());

    AutoPlayer::PlayToTheEnd(*battle);
    const auto won = ResultAs<PvpBattleResult>(*battle);
    EXPECT_EQ(won.SeasonTrophies, 30);
    EXPECT_EQ(won.Rewards, (std::vector<EntityIdWithAmount>{{EntityType::Food, {}, 70}, {EntityType::Iron, {}, 40}}));
    EXPECT_EQ(won.EnemiesKilledCount(), 3);

    // The turn is set by hand, as no battle need last that long. On the starting turn the damage
    // is still at 1000 per mil, and each later turn adds one increment.
    logic.CurrentTurn = config.PvpTieBreakerStartTurns;
    EXPECT_EQ(logic.CurrentDamageMultiplierPerMil(), 1000);
    logic.CurrentTurn += 2;
    EXPECT_EQ(logic.CurrentDamageMultiplierPerMil(), 1000 + 2 * config.PvpTieBreakerDamageIncrementPerTurnPerMil);
}

TEST(WarBattle, ASecondAttackMeetsTheWoundsOfTheFirst) {
    const auto battle = BeginSample<AllianceWarBattleData>(BattleType::AllianceWar, 5);
    // A reference into the record, so the wounds applied below are there when the logic is built
    // again.
    AllianceWarTeamData& defenders = battle->OpponentTeamData;
    // Slot 1 has a dead defender, who still takes his place, and slot 2 has nobody, which leaves
    // four enemies for five slots.
    defenders.TeamMembers[1].CurrentHealth = 0;
    defenders.TeamMembers[2] = {};
    const BattleLogic& first = SetUpAgain(*battle);
    ASSERT_EQ(first.CurrentEnemies().size(), 4u);
    EXPECT_TRUE(first.CurrentEnemies()[1]->IsRemovedFromBattle);
    AutoPlayer::PlayToTheEnd(*battle, 2);
    // Copied out now, because SetUpAgain destroys the logic to which "first" refers.
    std::vector<int32_t> left;
    for (const EnemyInstance* enemy : first.CurrentEnemies()) left.push_back(enemy->CurrentHealth);

    const auto result = ResultAs<AllianceWarBattleResult>(*battle);
    // The damage is listed by slot, with the empty one included, and so is one longer than the
    // list of enemies.
    ASSERT_EQ(result.DamageToEnemies.size(), 5u);
    EXPECT_EQ(result.DamageToEnemies[1] + result.DamageToEnemies[2], 0);
    EXPECT_GT(result.TotalDamageDone(), 0);
    // One of those without health was dead before the battle and is no kill of this attack.
    EXPECT_EQ(result.EnemiesKilledCount(), std::ranges::count(left, 0) - 1);
    defenders.ApplyDamages(result.DamageToEnemies, 100);
    EXPECT_EQ(defenders.TimesKilled, 0);
    const BattleLogic& second = SetUpAgain(*battle);
    for (size_t i = 0; i < left.size(); i++) EXPECT_EQ(second.CurrentEnemies()[i]->CurrentHealth, left[i]);

    // Kills the three who were alive. There are six amounts for five slots, and the one too many
    // must not matter.
    defenders.ApplyDamages({9999, 0, 0, 9999, 9999, 9999}, 200);
    EXPECT_TRUE(defenders.IsDead());
    EXPECT_EQ(defenders.TimesKilled, 1);
    EXPECT_EQ(defenders.LastDeathTime, 200);
}

TEST(WarBattle, TheRevengeAttackChargesFasterWithEachDeadDefenderAndThenStrikes) {
    struct Revenge : DummyBattleTransitionHandler {
        void UpdateAllianceWarRevengeAttack(int32_t mana, const SpecialActions& records,
                                            const WarRuleConfiguration&) override {
            // Every report is kept, and the records are added up over all turns, so the total
            // shows what the whole test has struck.
            Charges.push_back(mana);
            Records += records.size();
        }
        std::vector<int32_t> Charges;
        size_t Records = 0;
    };
    for (const auto& [rule, records] : {std::pair{"arrows", 5u}, {"heal", 1u}, {"buff", 1u}}) {
        SCOPED_TRACE(rule);
        const auto battle = BeginSample<AllianceWarBattleData>(BattleType::AllianceWar);
        battle->WarConfigId = rule;
        // Leaves one defender alive, for the fastest charge.
        for (size_t slot = 1; slot < 5; slot++) battle->OpponentTeamData.TeamMembers[slot].CurrentHealth = 0;
        BattleLogic& logic = SetUpAgain(*battle);
        ASSERT_EQ(logic.BattleConfig().AllianceWarRevengeAttackBaseTurns, 8);  // less four dead, less one
        Revenge revenge;
        logic.SetBattleTransitionHandler(&revenge);
        for (int turn = 0; turn < 5; turn++) logic.SkipTurn();
        // 8 - 4 - 1 leaves 3 turns, and 1000 / 3 rounded up is 334. The steps are 334 and 668, the
        // third would be 1002 and is held at 1000; after the strike the charge begins again at
        // 334.
        EXPECT_EQ(revenge.Charges, (std::vector{334, 668, 1000, 1000, 334}));
        EXPECT_EQ(revenge.Records, records);
    }
}

// ---- titans and the hex map ----

TEST(TitanBattle, OnlyThisBattlesDamageCountsAndASurvivingTitanEscapes) {
    const auto battle = BeginSample<TitanBattleData>(BattleType::Titan);
    battle->TitanMaxHealth = 900'000;  // more than the catalogue gives it
    battle->TitanHealthDamageReceived = 1000;
    // More armour was lost before than the titan has, so he starts without any, and this battle
    // can do no damage to it.
    battle->TitanArmorDamageReceived = battle->TitanMaxArmor + 1;
    const EnemyInstance& titan = *SetUpAgain(*battle).CurrentEnemies().front();
    // 900,000 less the 1000 from earlier battles, which do not count in this battle's own damage.
    EXPECT_EQ(titan.CurrentHealth, 899'000);
    EXPECT_EQ(ResultAs<TitanBattleResult>(*battle).TotalDamage(), 0);
    AutoPlayer::PlayToTheEnd(*battle, 3);
    const auto result = ResultAs<TitanBattleResult>(*battle);
    EXPECT_GT(result.HealthDamageDone, 0);
    EXPECT_EQ(result.ArmorDamageDone, 0);
    EXPECT_TRUE(result.TitanEscaped);
    // The result is worked out from the present state at each call, so setting the health by hand
    // is enough to change the answer.
    for (HeroInstance* hero : battle->Logic->HeroInstances) hero->CurrentHealth = 0;
    EXPECT_FALSE(ResultAs<TitanBattleResult>(*battle).TitanEscaped);  // nobody is left to see it go
}

TEST(HexMapBattle, HeroesBeginAsTheLastBattleLeftThem) {
    const auto battle = BeginSample<HexMapBattleData>(BattleType::HexMap);
    AutoPlayer::PlayToTheEnd(*battle, 10);
    const auto result = ResultAs<HexMapBattleResult>(*battle);
    EXPECT_LT(result.RemainingHeroHealth, result.TotalHeroHealth);
    // Keeps the first logic alive beyond SetUpAgain, so that the two can be compared at the end.
    const std::shared_ptr<BattleLogic> first = battle->Logic;
    for (HexMapTeamMember& member : battle->TeamMemberDefinitions) {
        // Carried over by the id of the owned hero and not by his place in the team.
        member.HeroHealth = result.OwnedHeroIdToHeroHealth.Item(member.OwnedIds.OwnedHeroId);
    }
    battle->TitanDamageReceived = result.TitanHealthDamageDone;
    const BattleLogic& second = SetUpAgain(*battle);
    EXPECT_EQ(second.CurrentEnemies()[0]->CurrentHealth, first->CurrentEnemies()[0]->CurrentHealth);
    for (size_t i = 0; i < 5; i++) {
        EXPECT_EQ(second.HeroInstances[i]->CurrentHealth, first->HeroInstances[i]->CurrentHealth);
        EXPECT_EQ(second.HeroInstances[i]->BattleMaxHealth, first->HeroInstances[i]->BattleMaxHealth);
    }
}

// Their family's armour is the first thing that the screen is told of them.
TEST(HexMapBattle, WoundedHeroesAreShownAsSuchFromTheStart) {
    const auto battle = BeginSample<HexMapBattleData>(BattleType::HexMap);
    battle->OwnTeam.HeroDefinitions.at(0).Id = "tesla_professor";
    battle->OwnTeam.HeroDefinitions.at(1).Id = "master_hacker";
    for (HexMapTeamMember& member : battle->TeamMemberDefinitions) {
        // Half of the maximum, so that a record with full health would be noticed.
        member.HeroHealth.CurrentHealth = 100;
        member.HeroHealth.BattleMaxHealth = 200;
    }
    BattleLogic& logic = SetUpAgain(*battle);
    BattleLog log;
    // The log has to be connected before the opening events are sent, or it would miss them.
    logic.SetBattleTransitionHandler(&log);
    logic.SendInitializeBattleEvents();
    // Without records the loops below would check nothing and pass.
    ASSERT_FALSE(log.Records.empty());
    for (const SpecialAction& record : log.Records) {
        // The armour is reported in the side effects. Each must name the wounded health, since
        // that is what the screen then shows.
        for (const SpecialAction& armor : record->SideEffects) {
            EXPECT_GT(armor->TargetArmorAfterAttack, 0);
            EXPECT_EQ(armor->TargetHealthAfterAttack, armor->Target->CurrentHealth);
        }
    }
}

// The hero has a default weapon now, without a bonus.
TEST(HexMapBattle, ALostWeaponBonusIsTakenFromTheCarriedHealth) {
    // The lost bonus is taken from health and maximum alike: 200 of 300 less 100 is 100 of 200.
    // Where 42 - 80 gives -38, the house rules hold a living hero at 1 and the common rules keep
    // the -38. A negative bonus raises the maximum, 300 + 50, but under house rules does not wake
    // the dead, whereas -30 + 50 gives 20 under the common ones. A maximum of 70 - 80 is held at 1
    // or stays at -10.
    const struct {
        int32_t Health, Maximum, WeaponBonus;
        bool CanCheatDeath;
        int32_t NewHealth, NewMaximum;
        int32_t CommonHealth, CommonMaximum;  // where the rules are those of others
    } cases[] = {
        {200, 300, 100, false, 100, 200, 100, 200},
        {300, 300, 100, false, 200, 200, 200, 200},  // only the maximum falls, and holds him
        {50, 300, 80, true, 1, 220, 1, 220},
        {1, 300, 80, true, 1, 300, 1, 300},  // not twice
        {42, 300, 80, false, 1, 220, -38, 220},
        {80, 300, 80, false, 1, 220, 0, 220},  // nobody falls by it
        {0, 300, -50, false, 0, 350, 0, 350},
        {-30, 300, -50, false, 0, 350, 20, 350},
        {42, 70, 80, false, 1, 1, -38, -10},
    };
    const auto commonRules = ConfigurationWith(R"({"houseRules": [false]})");
    for (const auto& row : cases) {
        SCOPED_TRACE(row.Health);
        const auto battle = BeginSample<HexMapBattleData>(BattleType::HexMap);
        HexMapHeroHealth& carried = battle->TeamMemberDefinitions[0].HeroHealth;
        carried.CurrentHealth = row.Health;
        carried.BattleMaxHealth = row.Maximum;
        // What is lost is the carried bonus less that of the present weapon. The latter is added
        // here so that exactly the row's number remains; it is read from the logic before that is
        // rebuilt.
        carried.LastWeaponHealthBonus = row.WeaponBonus + battle->Logic->HeroInstances[0]->WeaponHealthBonus;
        carried.CanCheatDeath = row.CanCheatDeath;
        const HeroInstance& hero = *SetUpAgain(*battle).HeroInstances[0];
        EXPECT_EQ(hero.CurrentHealth, row.NewHealth);
        EXPECT_EQ(hero.BattleMaxHealth, row.NewMaximum);
        // Built from the same carried values as before. It ends the logic that "hero" refers to,
        // so the checks on him have to stand above.
        const HeroInstance& elsewhere = *SetUpAgain(*battle, commonRules).HeroInstances[0];
        EXPECT_EQ(elsewhere.CurrentHealth, row.CommonHealth);
        EXPECT_EQ(elsewhere.BattleMaxHealth, row.CommonMaximum);
    }
}

TEST(TitanBattle, HealthBeyondHisLevelIsCutWhereTheRulesAreThoseOfOthers) {
    const auto hunt = BeginSample<TitanBattleData>(BattleType::Titan);
    hunt->TitanMaxHealth = 1'000'000;
    // Under the house rules the recorded maximum holds, however high it is.
    EXPECT_EQ(SetUpAgain(*hunt).EnemyWaves.at(0).at(0)->CurrentHealth, hunt->TitanMaxHealth);
    const auto commonRules = ConfigurationWith(R"({"houseRules": [false]})");
    EXPECT_LT(SetUpAgain(*hunt, commonRules).EnemyWaves.at(0).at(0)->CurrentHealth, hunt->TitanMaxHealth);
}

TEST(HexMapBattle, AHordeIsAsLargeAsWhatIsLeftOfIt) {
    for (const int32_t left : {2, 7}) {
        const auto battle =
            BeginSample<HexMapBattleData>(BattleType::HexMap, 1, LevelId("quest_monster_island_horde", 0));
        // The sample's team is replaced by a stronger one, because the count is complete only if
        // the whole horde falls.
        battle->OwnTeam = SampleTeam(3500);
        battle->HordeEnemiesLeft = left;
        SetUpAgain(*battle);
        AutoPlayer::PlayToTheEnd(*battle);
        EXPECT_TRUE(ResultAs<HexMapBattleResult>(*battle).IsVictory);
        // The number of enemies comes from the record and not from the level, so 2 and 7 give as
        // many kills.
        EXPECT_EQ(ResultAs<HexMapBattleResult>(*battle).HordeEnemiesKilled, left);
    }
}

TEST(PveBattle, AllOfAHordeCountUnlessTheRulesAreThoseOfOthers) {
    const auto battle = BeginSample<PveBattleData>(BattleType::PvE, 1, LevelId("province_6", 3));
    battle->OwnTeam = SampleTeam(3500);
    SetUpAgain(*battle);
    AutoPlayer::PlayToTheEnd(*battle);
    EXPECT_TRUE(ResultAs<PveBattleResult>(*battle).IsVictory);
    EXPECT_EQ(ResultAs<PveBattleResult>(*battle).EnemiesKilledCount(), 10);

    // Only the logic goes, while the actions stay, so the very same battle is replayed under other
    // rules. SetUpAgain would not do, as it clears the actions.
    battle->Logic.reset();
    battle->ReplayIfNeeded(ConfigurationWith(R"({"houseRules": [false]})"));
    // Under the common rules only as many kills count as the first wave has places, although the
    // horde was larger.
    EXPECT_EQ(ResultAs<PveBattleResult>(*battle).EnemiesKilledCount(), std::ssize(battle->Logic->EnemyWaves.front()));
}

}  // namespace
}  // namespace morvik
