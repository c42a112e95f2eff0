/*
 * Plays the team editor of a running game with scripted steps and checks what it shows, accepts
 * and stores. The fixture starts a veteran's game. A test then opens the editor, either with a
 * step such as "open team" or with a StartTeamEditing function that takes the battle's own data,
 * and taps its way through. Afterwards it reads the current progress to see whether a team, an
 * item or nothing at all was changed. Where no screen is needed, the tests ask TeamRestrictions
 * and Lineup directly.
 */
#include <gtest/gtest.h>

#include "client/progress/game_progress_manager.h"
#include "client/quests/quest_manager.h"
#include "client/services/alliance_battle_status.h"
#include "core/time/game_time.h"
#include "devtools/tours/screen_steps.h"
#include "engine/scene/world.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/configuration/team_requirements.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/hexmap/hex_map_player_state.h"
#include "rules/map/map_configuration.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/social/alliance/war_state.h"
#include "rules/state/game_progress.h"
#include "screens/teams/lineup/lineup.h"
#include "screens/teams/openers.h"
#include "screens/teams/team_edit_type.h"
#include "tests/played_game.h"
#include "ui/presentation/resources/openers.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

class TeamEditingTest : public PlayedGameTest {
protected:
    TeamEditingTest() {
        StartAsVeteran();
        Play("wait 2");
    }
    // The answer is static and outlives the test that sets it. It is cleared here and not at the
    // end of that test, because a failed ASSERT leaves the body early and would pass the answer on
    // to the next test.
    ~TeamEditingTest() override { FeatureStatus::Alliance.Answer = {}; }

    static const GameProgress& Progress() { return ScreensOfTour().ProgressManager().CurrentProgress(); }

    // Opens the first level of a line that the server has just offered.
    void OpenQuest(const QuestLineConfiguration& line, TeamEditType mode) {
        // Replaces the running quests with one, numbered 900 and dated 20 seconds ahead. The
        // editor gets the same number below, which ties it to this quest. A test that skips 30s is
        // therefore past the end.
        engine::World::Current().FindFirst<QuestManager>()->ReplaceActiveQuests(
            {{900, line.Id, GameTime::ServerTimeSeconds() + 20, 0}}, {});
        StartTeamEditingForQuestActivity(ScreensOfTour(), line.Quests.front().Level.Id, 900, mode);
    }
};

// A cap of 3 lets rarity 3 through and stops 4. The red case has rarity 1, well under the cap, so
// the colour alone must refuse it. An element of None passes although a colour is prohibited. Hero
// and weapon get the same values in each case, so both checks have to agree.
TEST(TeamRestrictionsTest, CapsAreInclusiveAndWeaponsWithoutAColourAreNeverBanned) {
    const auto caps = std::make_shared<TeamRarityRequirements>();
    caps->MaxHeroRarity = caps->MaxWeaponRarity = 3;
    const TeamRestrictions limits{.RarityRequirements = caps, .ProhibitedElement = ElementType::Red};
    const struct {
        ElementType Element;
        int32_t Rarity;
        bool Allowed;
    } cases[] = {{ElementType::Blue, 3, true},
                 {ElementType::Blue, 4, false},
                 {ElementType::Red, 1, false},
                 {ElementType::None, 3, true}};
    for (const auto& [element, rarity, allowed] : cases) {
        HeroConfiguration hero;
        WeaponConfiguration weapon;
        hero.Element = weapon.Element = element;
        hero.Rarity = weapon.Rarity = rarity;
        EXPECT_EQ(limits.IsHeroAllowed(hero), allowed);
        EXPECT_EQ(limits.IsWeaponAllowed(weapon), allowed);
    }
}

TEST_F(TeamEditingTest, TheAutomaticWarTeamIsFreshAffordableAndAccepted) {
    TeamDefinition first = TeamDefinition::EmptyTeam(), second = first;
    Lineup::AutoSelectTeamForWar(Progress(), first, {}, false);
    OrderedSet<std::string> used;
    // Collects the owned heroes of the first team; the second call gets them as the ones it may
    // not take again.
    for (const TeamMemberDefinition& member : first.FilledSlots()) used.Add(member.OwnedHeroId);
    Lineup::AutoSelectTeamForWar(Progress(), second, used, false);

    // An empty second team would contain none of the used heroes and pass the last check for
    // nothing, so the test stops here in that case.
    ASSERT_FALSE(first.IsEmpty() || second.IsEmpty());
    for (const TeamDefinition& team : {first, second})
        EXPECT_EQ(Progress().Heroes->CanUseAllianceWarAttackTeam(team), OperationResult::Ok);
    for (const std::string& id : used) EXPECT_FALSE(second.HasHero(id));
}

TEST_F(TeamEditingTest, AWarAttackHandsItsTeamOverAndStoresNothing) {
    // Gives the alliance one war energy without a server. The fixture's destructor takes the
    // answer back.
    FeatureStatus::Alliance.Answer = [] { return AllianceStatus{.WarEnergy = 1}; };
    const auto stored = Progress().Heroes->GetMainTeams();
    AllianceWarPlayer enemy;
    // The enemy is made from the player's own first team, so the test needs no other player.
    enemy.TeamData = AllianceWarTeamData::ExtractFromProgress(Progress(), stored[0].TeamMembers);
    std::vector<TeamMemberDefinition> sent;
    StartTeamEditingForAllianceWarAttackActivity(ScreensOfTour(), enemy, [&](const auto& members) { sent = members; });

    // The editor opens without a team: the first tap on Battle brings the dialog about it instead
    // of a fight. Only after AutoSelect does the same button close the editor.
    Play("tap Buttons/Battle; expect top DialogSimpleEmptyTeam; back; tap Top/Enemy; expect see Place5/Health; back");
    Play("tap AutoSelect; tap Buttons/Battle; expect gone TeamEditingView");
    ASSERT_EQ(sent.size(), 5u);
    EXPECT_FALSE(sent[0].IsEmpty());
    // The copy was taken before the editor opened, so a team written into any main slot would show
    // up as a difference.
    EXPECT_TRUE(Progress().Heroes->GetMainTeams() == stored);
}

TEST_F(TeamEditingTest, TheListOfASlotClosesWithItsTeamEvenWhileItStillComes) {
    // No wait stands between the tap on the weapon and the tap on the team's name, so the weapon
    // list is still on its way in when it has to go. The wait comes afterwards, to catch a list
    // that would arrive late.
    Play("open team province_1 0; tap Members/Slot2/Weapon; tap Editing/Top/Name; expect see Teams/List; wait 1");
    Play("expect gone Selector/View");
}

TEST_F(TeamEditingTest, AQuestThatRanOutDoesNotSpoilTheNextBattle) {
    OpenQuest(*Progress().Config->Quests->ClassQuestLines.begin()->Value, TeamEditType::QuestBattlePreparation);
    Play(
        "expect see Requirements/Classes; skip 30s; expect text Buttons/Battle has EXPIRED; back; expect gone "
        "TeamEditingView");
    // Starts an ordinary battle right after the expired quest: nothing of the expiry may remain in
    // the editor.
    Play("open team province_1 0; tap Buttons/Battle; expect top Battle");
}

TEST_F(TeamEditingTest, EveryKindOfQuestShowsItsRules) {
    OrderedSet<int32_t> seen;
    const QuestsConfiguration& quests = *Progress().Config->Quests;
    for (const auto* table : {&quests.QuestLines, &quests.LegendsQuestLines}) {
        for (const auto& [id, line] : *table) {
            // Takes one line for each difficulty, over both tables together, since the set is
            // shared. The order of the conditions matters: a line without requirements is passed
            // over before its difficulty is noted, so it can't use up the turn of a later line
            // that has rules to show.
            if (!(line->HasTeamRequirements() || line->IsLegendsQuest()) ||
                !seen.Add(static_cast<int32_t>(line->Difficulty)))
                continue;
            SCOPED_TRACE(id);
            OpenQuest(*line, line->IsLegendsQuest() ? TeamEditType::LegendsQuestBattlePreparation
                                                    : TeamEditType::EventBattlePreparation);
            Play(
                "expect see Notes/:SimpleButton; tap Slot1/Hero; expect see :HeroGridItem; wait 1; back; wait 1; back; "
                "expect gone TeamEditingView");
        }
    }
    // Without this the test would pass even if the filter above let no line through.
    EXPECT_GT(seen.Count(), 1);
}

TEST_F(TeamEditingTest, ARefillIsUsedUpOnce) {
    const RefillItemConfiguration* refill = Progress().Inventory->GetRefill(RefillType::PveEnergy);
    ASSERT_TRUE(refill);
    const std::string id = refill->Id;
    const int32_t before = Progress().Inventory->GetItemAmount(id);
    // Takes one energy away first, so that the refill has something to fill.
    Play("server donate pveEnergy -1");
    ShowRefillItemDialog(ScreensOfTour(), *refill);
    Play("tap \"~USE\"; expect gone :RefillItemDialog");
    EXPECT_EQ(Progress().Inventory->GetItemAmount(id), before - 1);
}

TEST_F(TeamEditingTest, WoundedHeroesOfTheHexMapKeepWhatTheyHave) {
    const TeamMemberDefinition member = Progress().Heroes->GetMainTeam(0).TeamMembers[0];
    HexMapPlayerState player;
    HexMapHeroHealth down;
    down.CurrentHealth = 0;
    down.BattleMaxHealth = 100;
    player.SetHeroCurrentHealth(member.OwnedHeroId, down);
    // A health of 0 is a real value and not a missing one: both the slot and the card have to
    // report 0 for a hero who is down.
    EXPECT_EQ(Lineup::HealthInSlot(Progress(), nullptr, member, &down).Current, 0);
    EXPECT_EQ(Lineup::HealthOnCard(Progress(), nullptr, Lineup::HeroOf(Progress(), member), &down).Current, 0);

    StartTeamEditingForHexMapAttackActivity(ScreensOfTour(), player, false, true, {});
    Play(
        "tap Slot1/Hero; tap :HeroGridItem[6]; expect see Slot1/HealthSlider; back; tap Apply; expect gone "
        "TeamEditingView");
    EXPECT_FALSE(Progress().Heroes->GetHexMapAttackTeam().IsEmpty());
}

TEST_F(TeamEditingTest, WeaponsThatTheGameChoosesLeaveRoomForTheNextHero) {
    StartTeamEditingForHexMapAttackActivity(ScreensOfTour(), HexMapPlayerState(), false, true, {});
    for (int hero = 0; hero < 5; hero++) {
        // Fills the slots in order with the cards in order: for hero 2 the steps are "tap
        // Slot3/Hero" and a tap on HeroGridItem[2]. No weapon is picked by hand.
        Play("tap Slot" + std::to_string(hero + 1) + "/Hero; tap Grid/Heroes/:HeroGridItem[" + std::to_string(hero) +
             "]");
    }
    Play("tap Selector/Hide; tap Apply; expect gone TeamEditingView");
    const TeamDefinition& team = Progress().Heroes->GetHexMapAttackTeam();
    ASSERT_TRUE(team.IsFull());
    EXPECT_LE(Progress().Heroes->GetTeamCost(team), Progress().Progression->MaxTeamCost());
    // A team with nothing but default weapons could keep within the cost too, so at least one slot
    // must have been given a better one.
    EXPECT_TRUE(std::ranges::any_of(team.TeamMembers, [](auto& member) { return !member.HasDefaultWeapon(); }));
}

}  // namespace

}  // namespace morvik
