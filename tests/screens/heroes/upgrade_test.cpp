/*
 * Tests what a player gives up to raise a hero or take weapons apart. The plain tests call the
 * experience and warning rules with hand-made values, while those on the fixture start a veteran's
 * game and drive its screens with text steps. Such a test reads the outcome back from the current
 * progress, or changes the game's objects directly before the next step looks at them.
 */
#include <gtest/gtest.h>

#include "client/alliance/alliance_manager.h"
#include "client/progress/game_progress_manager.h"
#include "core/time/game_time.h"
#include "devtools/tours/screen_steps.h"
#include "engine/drawing/mesh.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/character_level_up_configuration.h"
#include "rules/model/heroes/configuration/hero_definition.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/social/alliance/war_state.h"
#include "rules/state/game_progress.h"
#include "screens/heroes/openers.h"
#include "screens/heroes/upgrade/ascension_bar_graphic.h"
#include "screens/heroes/upgrade/hero_level_up_view_controller.h"
#include "screens/heroes/upgrade/hero_sacrifice.h"
#include "screens/weapons/upgrade/disassembly_dialog.h"
#include "screens/weapons/upgrade/weapon_level_up_activity.h"
#include "tests/played_game.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

TEST(HeroSacrificeTest, ExperienceCountsUpToTheHighestLevel) {
    CharacterLevelUpParameters parameters;
    parameters.MaxLevel = 4;
    parameters.BaseXpToLevelUp = 100;
    // Each level costs 100 here and 4 is the top. From level 2 with 30 points, an offer of 500
    // gives two levels but uses only 200 - 30 = 170; at level 4 nothing is used.
    const struct {
        int32_t Level, Xp, Added, Levels, Used;
    } cases[] = {{1, 0, 99, 0, 99},   {1, 0, 100, 1, 100},  {1, 60, 140, 2, 140},
                 {1, 0, 300, 3, 300}, {2, 30, 500, 2, 170}, {4, 0, 50, 0, 0}};
    for (const auto& row : cases) {
        HeroDefinition hero;
        hero.Level = row.Level;
        hero.Xp = row.Xp;
        const XpGain gain = GetLevelsAddedFromXp(hero, parameters, row.Added);
        EXPECT_EQ(std::pair(gain.Levels, gain.XpUsed), std::pair(row.Levels, row.Used))
            << row.Level << " +" << row.Added;
    }
}

TEST(HeroSacrificeTest, WarningsGoByRarityAndAscension) {
    // The numbers after each id are rarity and ascension. Rarity 3 or ascension 2 is enough for
    // the first warning, worded by how many things qualify. For the second, ascension 3 counts at
    // rarity 4 but not at 3, and a legendary goes before an ascended one.
    const struct {
        std::vector<Sacrificed> Things;
        std::string First, Second;
    } cases[] = {
        {{{"a", 2, 1}}, "", ""},
        {{{"a", 2, 2}}, "one", ""},
        {{{"a", 1, 1}, {"b", 3, 1}}, "one", ""},
        {{{"a", 4, 2}, {"b", 3, 3}}, "several", ""},
        {{{"a", 4, 3}}, "one", "ascended"},
        {{{"a", 4, 3}, {"b", 5, 1}}, "several", "legendary"},
    };
    for (const auto& row : cases) {
        EXPECT_EQ(ValuablesWarning(row.Things, "one", "several").value_or(TextKey()).Id, row.First);
        EXPECT_EQ(TreasuresWarning(row.Things, "legendary", "ascended").value_or(TextKey()).Id, row.Second);
    }
}

// Gives each test a veteran's game with one hero to raise and two trainers to spend. The steps
// know them as $hero, $red and $green, and Owned gives the same ids to the code.
class UpgradeScreensTest : public PlayedGameTest {
protected:
    UpgradeScreensTest() {
        StartAsVeteran();
        Play("wait 2");
        Play("owned hero tesla_professor; owned red trainer_red_common; owned green trainer_green_common");
    }

    // A name that no step has stored makes at throw, so a misspelt one cannot pass as an empty id.
    std::string Owned(const std::string& name) const { return _tour->Values.at(name); }
    static const GameProgress& Progress() { return ScreensOfTour().ProgressManager().CurrentProgress(); }

    static std::vector<std::string> CopiesOf(const std::string& weaponId) {
        std::vector<std::string> ownedIds;
        for (const auto& [ownedId, weapon] : Progress().Weapons->OwnedIdToWeaponDefinitions) {
            if (weapon->WeaponDefinition.Id == weaponId) ownedIds.push_back(ownedId);
        }
        return ownedIds;
    }
};

TEST_F(UpgradeScreensTest, AChosenHeroThatBecomesAFavouriteIsDropped) {
    Play("open hero-level-up $hero; tap Heroes/Content/$red; tap Heroes/Content/$green; expect text Header/Count == 2");
    // Red becomes a favourite on its own info screen while it is still chosen. The count therefore
    // falls from 2 to 1 on the way back, and the level-up uses up green alone.
    Play(
        "tap Heroes/Content/$red/InfoButton; tap Sidebar/Favorite; back; expect top HeroLevelUp; expect text "
        "Header/Count == 1");
    Play("tap Contents/LevelUp; expect top UpgradeResults");
    EXPECT_TRUE(Progress().Heroes->OwnedIdToHeroDefinitions.ContainsKey(Owned("red")));
    EXPECT_FALSE(Progress().Heroes->OwnedIdToHeroDefinitions.ContainsKey(Owned("green")));
}

TEST_F(UpgradeScreensTest, TheLastCopyOfACostumeCannotBeChosen) {
    const std::string item = "item_futuristic_agent_costume_disco";
    Play("open hero tank_commander; tap Costumes/Right; tap Buttons/common.levelup; tap Tabs/Costumes");
    auto& view = *engine::World::Current().FindFirst<HeroLevelUpViewController>();
    // Only here, and only to be looked at: the server is not told.
    auto& inventory = const_cast<ItemsInventory&>(*Progress().Inventory);
    // AddItem takes a difference, so the wanted amount minus the present one sets the stack: a
    // stack of 5 gets -4 to end at 1.
    for (const auto& stack : inventory.GetItems(ItemType::Costume))
        inventory.AddItem(stack->Id, (stack->Id == item ? 2 : 1) - stack->Amount);
    // The amounts were changed behind the view's back, so it has to be refreshed before its cells
    // are counted.
    view.Refresh();

    // The two costumes with a single copy are barred from the start. Choosing one copy of the
    // third bars its other copy as well, which makes 3; a tap on that one adds nothing, and giving
    // back the first frees it again.
    Play("expect count Costumes/Content/Unavailable == 2; tap " + item +
         ".1; expect count Costumes/Content/Unavailable == 3");
    Play("tap " + item + ".0; expect text Header/Count == 1");
    Play("tap " + item + ".1; expect count Costumes/Content/Unavailable == 2; expect text Header/Count == 0");
}

// The war begins after the defender was chosen: before that, its cell takes no taps.
TEST_F(UpgradeScreensTest, AWarDefenderIsAskedAboutInThePreparationAndKeptInTheWar) {
    TeamDefinition defense = TeamDefinition::EmptyTeam();
    defense.TeamMembers[0].OwnedHeroId = Owned("red");
    ScreensOfTour().ProgressManager().UpdateAllianceWarDefenseTeam(defense);
    Play("open hero-level-up $hero; tap Heroes/Content/$red");

    AllianceManager& alliance = *engine::World::Current().FindFirst<AllianceManager>();
    alliance.CurrentAlliance = std::make_shared<AllianceData>();
    alliance.WarState = std::make_shared<AllianceWarClientState>();
    // Until Started is set the war is in preparation, and the player is only asked. NO leaves red
    // chosen, so the second press meets the same choice and is refused.
    alliance.WarState->StartTime = GameTime::ServerTimeSeconds();
    alliance.WarState->Duration = 3600;
    Play("tap Contents/LevelUp; expect see \"~war defence team\"; tap \"~NO\"");
    alliance.WarState->Started = true;
    Play("tap Contents/LevelUp; expect see \"~defending in the war\"; expect top HeroLevelUp");
    EXPECT_TRUE(Progress().Heroes->OwnedIdToHeroDefinitions.ContainsKey(Owned("red")));
}

TEST_F(UpgradeScreensTest, BackSkipsTheCelebrationEvenBeforeItBegins) {
    StartHeroLevelUpResultsActivity(ScreensOfTour(), Owned("hero"), {}, {Owned("red")}, {}, {}, false);
    // Called directly, with no step after the start, so that the back action arrives before the
    // celebration has had time to play.
    ScreensOfTour().HandleBackAction();
    Play("patience 0.2; expect see Content/Ok; wait 1; expect gone Animation/Skip; back; expect top Base");
}

TEST_F(UpgradeScreensTest, DisassemblyGroupsWhatIsAlikeAndWarnsOfValuablesOnce) {
    Play("server donate allWeapons 1; server donate allMaxedWeapons 1; wait 1");
    OrderedSet<std::string> chosen;
    for (const char* weaponId : {"nail_gun", "rail_rifle", "trainer_weapon_red_legendary"}) {
        for (const std::string& ownedId : CopiesOf(weaponId)) chosen.Add(ownedId);
    }
    // Each valuable weapon comes out once however many copies went in, and not in the order of
    // choosing: rail_rifle leads although nail_gun was added first.
    EXPECT_EQ(WeaponLevelUpActivity::GetValuableWeapons(chosen, *Progress().Config->Battle, *Progress().Weapons),
              (std::vector<std::string>{"rail_rifle", "nail_gun"}));

    const auto groups = DisassemblyLootConfig::GroupsOf(CopiesOf("rail_rifle"), Progress());
    ASSERT_EQ(groups.size(), 2u);
    EXPECT_EQ(groups[0].Count, 1);  // the grown one leads
    EXPECT_EQ(groups[1].Count, 2);
}

// The preview must promise every part that the rule can give.
TEST_F(UpgradeScreensTest, DisassemblyListsAllThatIsFound) {
    Play("server donate allMaxedWeapons 1; wait 1");
    // The fixed seed repeats the same draws on each run, so a failure can be reproduced.
    DeterministicRandom random = DeterministicRandom::WithSeed(7);
    for (const auto& [ownedId, weapon] : Progress().Weapons->OwnedIdToWeaponDefinitions) {
        const auto listed = DisassemblyLootConfig::GetItemConfigs(weapon->WeaponDefinition, *Progress().Config);
        WeaponsState::PartsById found;
        // A single draw may miss a part, so 20 of them collect into one map. What was found must
        // be listed exactly once; a part that is listed but did not turn up is no failure.
        for (int32_t i = 0; i < 20; i++) Progress().Weapons->DisassembleWeapon(weapon->WeaponDefinition, found, random);
        for (const auto& [itemId, part] : found)
            EXPECT_EQ(std::ranges::count(listed, itemId, &ItemConfiguration::Id), 1)
                << weapon->WeaponDefinition.Id << " " << itemId;
    }
}

TEST_F(UpgradeScreensTest, AscensionBarRoundsItsFillToEven) {
    const auto made = engine::Template::FromText(
        "Bar size=100,10\n    : AscensionBarGraphic filledColor=#00FF00 color=#0000FF\n", "test");
    auto& bar = *made->Root().Get<AscensionBarGraphic>();
    // The fill is rounded to tenths: 2.5 becomes 2 and 7.5 becomes 8. These fills are exact as
    // floats, so the ties are real ones. The vertex count stays the same and only the tint moves,
    // 8 vertices for each filled segment.
    for (const auto& [fill, segments] : {std::pair(0.25f, 2), std::pair(0.5f, 5), std::pair(0.75f, 8)}) {
        bar.SetFill(fill);
        engine::Mesh mesh;
        bar.FillMesh(mesh);
        EXPECT_EQ(mesh.VertexCount(), 160);
        EXPECT_EQ(std::ranges::count(mesh.Vertices(), Color32(0, 255, 0), &engine::Vertex::Tint), segments * 8);
    }
}

}  // namespace

}  // namespace morvik
