/*
 * Runs one table of situations under two sets of rules, the sample configuration and one with
 * houseRules switched off, and compares a number from each with what is expected there. A case is
 * a function that brings a new player into the situation through operations, or by setting his
 * state directly, and returns what came of it. An exception from the game rules counts as a result
 * of its own. So a difference between the two sets is stated on purpose, and a change to either
 * one shows up by the name of its case.
 */
#include <gtest/gtest.h>

#include <functional>

#include "core/json/json_handler.h"
#include "rules/events/event_operations.h"
#include "rules/map/map_state.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/missions/mission_track_state.h"
#include "rules/missions/missions_state.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/missions/wanted_mission_state.h"
#include "rules/model/base/base_operations.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/production/training_camp_state.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/shop/offers/product_rotation_state.h"
#include "rules/shop/paid/vip_package_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/tutorial/tutorial_records.h"
#include "rules/tutorial/tutorials_state.h"
#include "tests/rules/sample_state.h"

namespace morvik {
namespace {

// Other servers reckon a player's state by the common rules. A client that came to another would lose what it has done.

constexpr int32_t Refused = -1;

// Builds the operation from JSON, as a message would hold it, and applies it. A comma is written
// ahead of the members, so at least one must be given. The seed is set on the finished operation
// and is 0 unless a case needs another.
void Do(GameProgress& player, const std::string& type, const std::string& members, int32_t seed = 0) {
    const auto operation = JsonHandler::Read<std::shared_ptr<Operation>>(
        ParseJson(R"({"hash": 0, "time": 0, "operationType": ")" + type + "\", " + members + "}"));
    operation->RandomSeed = seed;
    player.Apply(*operation);
}

// The reference leads into the player's own state, so a case can take it first and read from it
// what later steps have changed.
OnboardingTutorialState& BeginOnboarding(GameProgress& player) {
    Do(player, "StartTutorialFlow", R"("tutorial": "Onboarding", "firstStepId": "first")");
    return *player.Tutorials->OnboardingTutorialState;
}

// The expiration lies well after the 800'000'000 at which each player begins, so the line is still
// running in each case that uses it.
QuestLineProgress& BeginLine(GameProgress& player) {  // of six quests and three chests
    Do(player, "StartQuestLine",
       R"("activeQuestLineInfos": [{"id": 1, "configId": "ghost_town", "expirationTime": 900000000}])");
    return *player.Quests->GetProgress(1);
}

// Initialises a player who already has a state, with the configuration he has. Cases first put
// something outdated into the state and then call this to see how it is fitted to the rules.
void StartAnew(GameProgress& player) { player.Init(player.Config, false); }

TEST(CommonRules, HoldForAPlayerOnAnotherServer) {
    // True and false are stored as 1 and 0 beside real amounts, which keeps both apart from the -1
    // of a refusal.
    const struct {
        const char* Deed;
        int32_t Ours, Common;
        std::function<int32_t(GameProgress&)> Result;
    } cases[] = {
        {"A timer that is free can be skipped without gems", true, false,
         [](GameProgress& player) {
             BeginOnboarding(player);
             Do(player, "UpgradeBuilding", R"("slot": "stronghold")");
             // The gems are taken away only after the upgrade has begun, so nothing but the skip
             // is judged without them.
             player.Gold = 0;
             return player.Base->Stronghold().BuildingTimer().CanSkip();
         }},
        {"The first farm asks for no more iron than there is", true, false,
         [](GameProgress& player) {
             BeginOnboarding(player);
             player.Iron = 0;
             return player.Base->CanCreateBuilding(BuildingType::Farm, "area1_a1") == OperationResult::Ok;
         }},
        {"Whatever is collected first counts as the mine's iron", false, true,
         [](GameProgress& player) {
             const OnboardingTutorialState& onboarding = BeginOnboarding(player);
             // The iron's flag is asked for after collecting from the stronghold, which is not the
             // mine. Only the common rules set it.
             Do(player, "CollectResources", R"("slot": "stronghold")");
             return onboarding.CollectIronCompleted;
         }},
        {"A skip that was refused counts as one", false, true,
         [](GameProgress& player) {
             const OnboardingTutorialState& onboarding = BeginOnboarding(player);
             // The refusal is handed over directly, so the case sees only how the tutorial counts
             // it.
             player.Tutorials->PostApply(SkipBuildingTimerOperation(), OperationResult::NotEnoughGems);
             return onboarding.SkippedTimers;
         }},
        {"Two camps that research one recipe note it so many times", 1, 2,
         [](GameProgress& player) {
             for (int32_t camp = 0; camp < 2; camp++) player.TrainingCampRecipes->Learn("training_common");
             // The saved form is counted, since a recipe noted twice shows up there as two
             // entries.
             return JsonHandler::Write(*player.TrainingCampRecipes).GetField("knownRecipeIds").Count();
         }},
        {"Whoever was away for days finds the boost offer that others see", true, false,
         [](GameProgress& player) {
             // The second player has the same rules, time and seed and makes the same purchase.
             // The only difference left is that one is brought forward in 20 steps of a day and
             // the other in a single leap to the same moment.
             GameProgress absent(player.Config, player.Time, DeterministicRandom::WithSeed(1));
             for (GameProgress* one : {&player, &absent})
                 Do(*one, "PurchaseProduct", R"("productId": "com.zorvane.morvik.vippass1a", "transactionId": "1")");
             for (int32_t day = 0; day < 20; day++) player.CatchUp(player.Time + 86'400);
             absent.CatchUp(player.Time);
             const auto end = [](const GameProgress& one) {
                 return one.Shop->VipPackage().BoostOfferTimer().EndTime();
             };
             return end(player) == end(absent);
         }},
        {"The first featured summon counts as seen", false, true,
         [](GameProgress& player) {
             // One second is enough, and the player himself has looked at nothing.
             player.CatchUp(player.Time + 1);
             return player.Shop->LotteryFeaturedRotationState->NewProductSeen;
         }},
        {"A defence can change while others attack it", false, true,
         [](GameProgress& player) {
             const PvpEventDefinition& next = *player.Config->PvpEvents->GetNextEvent(player.Time);
             // The registration is written straight into the state, and the clock then goes to the
             // moment at which registration ends.
             player.PvpEvents->RegisteredEventStartTime = next.StartTime();
             player.CatchUp(next.RegistrationEndTime);
             return player.PvpEvents->CanChangeDefense();
         }},
        {"Whoever stands in a province that has gone is moved", true, false,
         [](GameProgress& player) {
             // The place is changed in the saved form and read back, which gives a state that
             // names a province the rules do not have.
             JsonNode map = JsonHandler::Write(*player.Map);
             map.SetField("currentLevelIdSeason1", ParseJson(R"({"provinceId": "gone", "index": 0})"));
             JsonHandler::ReadInto(*player.Map, map);
             StartAnew(player);
             const LevelId& now = player.Map->GetCurrentLevelId(MapSeasons::Season1, LevelDifficultyMode::Normal);
             return now.ProvinceId != "gone";
         }},
        {"A chest that was earned stays open when its line becomes longer", true, false,
         [](GameProgress& player) {
             const QuestLineProgress& progress = BeginLine(player);
             for (int32_t quest = 0; quest < 2; quest++) player.Quests->AdvanceQuestLine(1);
             // The line is copied before it is lengthened, because the configuration is shared by
             // all the cases of a pass.
             QuestLineConfiguration line = *player.Config->Quests->GetQuestLineConfiguration("ghost_town");
             // Two quests done out of six open the first of three chests, but with nine quests an
             // even spread would ask for three. Our rules keep the chest open all the same.
             line.Quests.resize(9);
             return progress.CanCollectQuestLineProgressChest(line, 0);
         }},
        {"A chest whose seed is on its way is paid though new rules have closed it", true, Refused,
         [](GameProgress& player) {
             const QuestLineProgress& progress = BeginLine(player);
             // No quest has been done, so the chest is closed. The seed of 7 is what makes our
             // rules pay it, and the common ones refuse.
             Do(player, "CollectQuestLineProgressChest", R"("activeQuestLineId": 1, "chestIndex": 0)", 7);
             return progress.IsProgressChestCollected(0);
         }},
        {"A score for a quest that has gone is passed over", 0, Refused,
         [](GameProgress& player) {
             BeginLine(player);
             // The line has six quests, so 99 names none of them. Our rules leave the score at 0
             // and the common ones throw.
             player.Quests->ApplyEventQuestBattleResult({1, 99, 5, 100});
             return player.Quests->GetProgress(1)->TotalScore();
         }},
        {"An event of which the player knows nothing brings so many gems", 40, 0,
         [](GameProgress& player) {
             ApplyEventFinalResultsPendingOperation results;
             results.EventId = "gone";
             // The reward of 40 comes with the results themselves, so our rules can pay it without
             // knowing the event.
             results.DifficultyToResult.Add(QuestLineDifficulty::EventEasy, {.Rewards = {{EntityType::Gold, {}, 40}}});
             const int32_t before = player.Gold;
             results.Apply(player);
             return player.Gold - before;
         }},
        {"A quest line that is new has its mission", true, false,
         [](GameProgress& player) {
             // Clearing the missions makes the line look as if it had come after they were last
             // set up.
             player.Missions->QuestMissions.Clear();
             StartAnew(player);
             return !player.Missions->QuestMissions.Empty();
         }},
        {"A wanted chest that waits is open however much is asked now", true, false,
         [](GameProgress& player) {
             WantedMissionState& slot = *player.Missions->WantedMissions.GetAt(0).Value;
             // The chest is marked as ready without any progress, so only this mark can keep it
             // open once the rules have been gone through again.
             slot.CanCollectRewards = true;
             StartAnew(player);
             return slot.Completed();
         }},
        {"A finished mission is paid though it has gone", true, false,
         [](GameProgress& player) {
             MissionTrackState& track = *player.Missions->MissionTracks.GetAt(0).Value;
             // The amount is meant to be more than any mission asks, and the index then points
             // past the end of the track. What was finished has to survive both.
             track.ActiveMission->SetCurrentAmount(1'000'000);
             track.Index = 99;
             StartAnew(player);
             return track.HasCompletedMission();
         }},
        {"A finished mission of the season is paid though it has gone", true, false,
         [](GameProgress& player) {
             player.Missions->StartNewChallengeSeasonMissionTracks(ChallengeSeasonMissionType::Fixed, {"season_raids"});
             auto& track = *player.Missions->ChallengeSeasonFixedMissions.Item("season_raids");
             // Both indices lie past the end, with the one to collect a step behind. The track
             // must not count as completed while that reward waits.
             track.ToBeCollectedIndex = 98;
             track.Index = 99;
             return !track.Completed();
         }},
        {"A season pass that is sold no more brings what it held", true, Refused,
         [](GameProgress& player) {
             // Nothing is bought here. The case only asks for the contents, and the common rules
             // answer with an exception.
             const auto contents = player.ChallengeSeason->GetAllContentsForCurrentSeasonPass(
                 *player.Config->Shop, ShopLogic::SeasonPassProductId);
             return !contents.empty();
         }},
    };
    for (const bool isOurs : {true, false}) {
        const auto rules = isOurs ? SampleConfiguration() : ConfigurationWith(R"({"houseRules": [false]})");
        for (const auto& [deed, ours, common, resultFor] : cases) {
            // A new player for each case keeps one from affecting the next. Time and seed are
            // fixed, so both passes start alike.
            GameProgress player(rules, 800'000'000, DeterministicRandom::WithSeed(1));
            int32_t result = Refused;
            try {
                result = resultFor(player);
            } catch (const GameLogicException&) {
            }
            EXPECT_EQ(result, isOurs ? ours : common) << deed << (isOurs ? " (ours)" : " (common)");
        }
    }
}

}  // namespace
}  // namespace morvik
