/*
 * Makes the two large samples of the JSON benchmarks, a player's state and a battle configuration,
 * out of seeded random numbers. Each sample has its own Dice, handed by reference through the
 * helpers, so a value depends on the draws made before it. Adding, removing or moving a draw
 * therefore changes what follows, and with it the data that is timed. Each finished sample is
 * written to a tree and then to text, and both are kept for the rest of the run.
 */
#include "bench/sample_data.h"

#include "core/json/json_handler.h"
#include "core/json/json_text.h"

namespace morvik::sample {

namespace {

// A fixed moment instead of the clock, so the times in the sample do not depend on the day of the
// run. They are this value plus or minus a drawn offset.
constexpr int64_t Now = 820'000'000;

// The numbers of the sample, always the same.
class Dice {
public:
    explicit Dice(int32_t seed) : _random(DeterministicRandom::WithSeed(seed)) {}

    int32_t Between(int32_t least, int32_t greatest) { return _random.NextInt(least, greatest); }
    // The draw is one of 0 to 99, so Chance(30) holds for 0 to 29.
    bool Chance(int32_t percent) { return _random.NextInt(100) < percent; }
    // Takes arrays and standard containers alike. The list must not be empty, since there would be
    // no index to draw.
    template <class List>
    const auto& Pick(const List& list) {
        return list[static_cast<size_t>(_random.NextInt(static_cast<int32_t>(std::size(list))))];
    }

private:
    DeterministicRandom _random;
};

constexpr const char* Colours[] = {"red", "green", "blue", "yellow", "purple"};
constexpr const char* Trades[] = {"archer", "knight",  "smith", "healer", "monk",    "ranger",
                                  "druid",  "captain", "witch", "hunter", "paladin", "bard"};
constexpr const char* Places[] = {"forest", "harbour", "desert", "mountain", "swamp", "castle"};

std::string Numbered(const std::string& name, int32_t number) { return name + "_" + std::to_string(number); }

// Colour and trade are drawn in statements of their own, which fixes their order; within one chain
// of + the language leaves it open. The result looks like hero_red_archer_3. There are fewer such
// ids than the 850 heroes of a player, so some repeat.
std::string HeroId(Dice& dice) {
    const std::string colour = dice.Pick(Colours);
    const std::string trade = dice.Pick(Trades);
    return Numbered("hero_" + colour + "_" + trade, dice.Between(1, 9));
}

std::shared_ptr<Hero> MakeHero(Dice& dice) {
    auto hero = std::make_shared<Hero>();
    hero->Id = HeroId(dice);
    hero->Level = dice.Between(1, 80);
    hero->AscensionLevel = dice.Between(0, 4);
    hero->SpecialLevel = dice.Between(0, 8);
    hero->Xp = dice.Between(0, 120'000);
    // About three heroes in ten get a set of talents. For the others the pointer stays null, so
    // the sample holds the field both filled and empty.
    if (dice.Chance(30)) {
        hero->UnlockedTalentNodeIds = std::make_shared<OrderedSet<int32_t>>();
        // The end is drawn once, at the start of the loop. A draw of 5 gives the nodes 0 to 4.
        for (int32_t node = 0, last = dice.Between(3, 20); node < last; node++) hero->UnlockedTalentNodeIds->Add(node);
    }
    return hero;
}

// Answers one of four derived types behind a pointer to the base, so the writer has to deal with
// the real type of each building. A type added here must also be added to the family in
// MakePlayer.
std::shared_ptr<Building> MakeBuilding(Dice& dice, int32_t number) {
    std::shared_ptr<Building> building;
    const int32_t kind = dice.Between(0, 3);
    if (kind == 0) {
        building = std::make_shared<House>();
    } else if (kind == 1) {
        building = std::make_shared<Farm>();
    } else if (kind == 2) {
        building = std::make_shared<Mine>();
    } else {
        // The forge alone has a list of recipes, so it is filled through its own type before it
        // becomes a plain Building.
        auto forge = std::make_shared<Forge>();
        for (int32_t i = 0; i < 12; i++) forge->UnlockedRecipeIds.push_back(Numbered("recipe_battle_item", i));
        building = forge;
    }
    building->Slot = Numbered("slot", number);
    building->Level = dice.Between(1, 20);
    building->LastCollectionTime = Now - dice.Between(0, 90'000);
    return building;
}

// Serves both the levels of the campaign and the stages of events; the caller gives the id.
LevelRecord MakeRecord(Dice& dice, const std::string& id) {
    LevelRecord record;
    record.LevelId = id;
    record.Stars = dice.Between(1, 3);
    record.TimesWon = dice.Between(1, 60);
    record.BestTime = dice.Between(0, 300);
    return record;
}

std::shared_ptr<HeroConfiguration> MakeHeroConfiguration(Dice& dice, int32_t number) {
    auto hero = std::make_shared<HeroConfiguration>();
    // The number makes the id unique, as in hero_red_archer_3_17. It is needed because HeroId can
    // repeat and the id is the key in the configuration.
    hero->Id = Numbered(HeroId(dice), number);
    hero->ElementType = static_cast<Element>(dice.Between(1, 5));
    hero->ClassType = static_cast<HeroClass>(dice.Between(1, 10));
    hero->FamilyId = Numbered("family", dice.Between(1, 30));
    // Five values for each statistic, one for each ascension level from 0 to 4.
    for (int32_t i = 0; i < 5; i++) {
        hero->AttackPerAscension.push_back(dice.Between(90, 900));
        hero->DefensePerAscension.push_back(dice.Between(90, 900));
        hero->HealthPerAscension.push_back(dice.Between(200, 1600));
    }
    hero->ManaSpeedPerMil = dice.Between(800, 1400);
    // Turns whole thousandths into a fraction: 250 becomes 0.25. This puts floats that are no
    // whole numbers into the sample.
    hero->AttackAnimationDelay = static_cast<float>(dice.Between(100, 900)) / 1000;
    hero->Rarity = dice.Between(1, 5);
    hero->SpecialId = "special_" + hero->Id;
    // The optional fields are set for only a part of the heroes, so that present and absent values
    // both occur.
    if (dice.Chance(20)) hero->Origin = Numbered("event_summer_festival", dice.Between(1, 8));
    if (dice.Chance(25)) hero->CanBeReceivedDate = Now - dice.Between(0, 30'000'000);
    if (dice.Chance(15)) hero->ParentHeroId = HeroId(dice);
    if (dice.Chance(30)) hero->PassiveSkillIds = std::vector<std::string>{"resist_fire", "resist_mana_reduction"};
    return hero;
}

std::shared_ptr<LevelConfiguration> MakeLevel(Dice& dice, int32_t number) {
    auto level = std::make_shared<LevelConfiguration>();
    level->Id = Numbered("level_season_1", number);
    level->EnergyCost = dice.Between(3, 12);
    level->Xp = dice.Between(100, 2000);
    level->BackgroundId = std::string("battle_background_") + dice.Pick(Places);
    if (dice.Chance(10)) level->DialogueId = Numbered("dialogue_season_1", number);
    for (int32_t wave = 0; wave < 3; wave++) {
        // The count is drawn once per wave, and slots start again from 0 in each of the three
        // waves.
        for (int32_t slot = 0, count = dice.Between(1, 3); slot < count; slot++) {
            Enemy enemy;
            const std::string place = dice.Pick(Places);
            enemy.EnemyId = "enemy_" + place + "_" + dice.Pick(Trades);
            // Integer division raises the enemies by one level for every two stages: numbers 0 and
            // 1 give 1, number 174 gives 88.
            enemy.Level = number / 2 + 1;
            enemy.Wave = wave;
            enemy.Slot = slot;
            enemy.HealthFactorPerMil = dice.Between(900, 1500);
            level->Enemies.push_back(enemy);
        }
    }
    for (int32_t i = 0, count = dice.Between(2, 5); i < count; i++) {
        Reward reward;
        reward.EntityId = Numbered("item_crafting", dice.Between(1, 80));
        reward.Amount = dice.Between(1, 20);
        reward.Weight = dice.Between(0, 1000);
        level->Rewards.push_back(reward);
    }
    return level;
}

// Fills what the player owns. Heroes come before teams in meaning as well as in order, as the
// teams refer to hero and weapon keys given out here.
void AddPossessions(Dice& dice, PlayerState& player) {
    for (int32_t i = 0; i < 850; i++) {
        auto owned = std::make_shared<OwnedHero>();
        // Hero keys run from 1000 to 1849 and weapon keys from 5000 to 5249, so the two ranges do
        // not meet.
        owned->Key = std::to_string(1000 + i);
        owned->HeroDefinition = MakeHero(dice);
        owned->ReceivedTime = Now - dice.Between(0, 31'000'000);
        owned->Favourite = dice.Chance(10);
        // One hero in ten or so wears a costume, which is a hero of its own. It points back to its
        // owner by key, and the owner names it as active, so both ids have to match what is
        // stored. The costume dictionary is created only for these heroes.
        if (dice.Chance(10)) {
            const std::shared_ptr<Hero> costume = MakeHero(dice);
            costume->ParentHeroOwnedId = owned->Key;
            owned->Costumes.emplace().Add(costume->Id, costume);
            owned->ActiveHeroDefinitionId = costume->Id;
        }
        player.Heroes.Add(owned->Key, owned);
    }
    for (int32_t i = 0; i < 250; i++) {
        auto owned = std::make_shared<OwnedWeapon>();
        owned->Key = std::to_string(5000 + i);
        owned->WeaponDefinition = std::make_shared<Weapon>();
        owned->WeaponDefinition->Id = std::string("weapon_") + dice.Pick(Trades) + "_" + dice.Pick(Colours);
        owned->WeaponDefinition->Level = dice.Between(1, 40);
        player.Weapons.Add(owned->Key, owned);
    }
    for (int32_t i = 0; i < 400; i++) player.Items.Add(Numbered("item_crafting", i), dice.Between(0, 2000));
    for (int32_t i = 0; i < 40; i++) {
        const std::shared_ptr<Building> building = MakeBuilding(dice, i);
        // The slot carries the loop's number, so the forty keys differ.
        player.Buildings.Add(building->Slot, building);
    }
    for (int32_t i = 0; i < 15; i++) {
        Team team;
        team.Name = Numbered("Team", i + 1);
        for (int32_t hero = 0; hero < 5; hero++) {
            // The bounds are the first and last keys handed out above. If the number of heroes or
            // weapons changes, these must change too, or teams will name things the player does
            // not own. A team may name the same hero twice.
            team.HeroIds.push_back(std::to_string(dice.Between(1000, 1849)));
            team.WeaponIds.push_back(std::to_string(dice.Between(5000, 5249)));
        }
        player.Teams.push_back(team);
    }
}

// Fills what the player has done: missions, won levels, events, statistics, tutorials and battle
// reports. It goes on with the same dice as AddPossessions, so it has to run after it to give the
// same numbers.
void AddHistory(Dice& dice, PlayerState& player) {
    for (int32_t i = 0; i < 60; i++) {
        auto mission = std::make_shared<Mission>();
        mission->Id = Numbered("mission_daily", i);
        mission->Kind = static_cast<MissionKind>(dice.Between(1, 9));
        mission->Target = dice.Between(1, 500);
        // Drawn after the target and bounded by it, so progress does not exceed what the mission
        // asks.
        mission->Progress = dice.Between(0, mission->Target);
        if (dice.Chance(50)) mission->EndTime = Now + dice.Between(0, 86'400);
        if (dice.Chance(30)) mission->RequiredElement = static_cast<Element>(dice.Between(1, 5));
        player.Missions.push_back(mission);
    }
    for (int32_t i = 0; i < 700; i++) player.Levels.push_back(MakeRecord(dice, Numbered("level_season_1", i)));
    for (int32_t i = 0; i < 12; i++) {
        auto event = std::make_shared<EventState>();
        event->EventId = Numbered("event_summer_festival", i);
        event->Score = dice.Between(0, 900'000);
        event->BestRank = dice.Between(0, 5000);
        event->Difficulty = static_cast<float>(dice.Between(10, 300)) / 100;
        // Twelve events with 15 stages add 180 records to the 700 of the campaign. Stage ids
        // repeat between events, but each event has a list of its own.
        for (int32_t j = 0; j < 15; j++) event->Levels.push_back(MakeRecord(dice, Numbered("stage", j)));
        for (int32_t j = 0; j < 10; j++) event->ClaimedRewardIds.Add(Numbered("reward", j));
        player.Events.Add(event->EventId, event);
    }
    for (int32_t i = 0; i < 250; i++) {
        // The number keeps the keys apart although there are only six places: defeated_forest_0
        // and defeated_forest_6 are two entries.
        player.Statistics.Add(Numbered(std::string("defeated_") + dice.Pick(Places), i), dice.Between(0, 1'000'000));
    }
    for (int32_t i = 0; i < 120; i++) player.SeenTutorialIds.Add(Numbered("tutorial_step", i));
    // The limit is set first, and then 70 reports are added, 20 more than it, so the collection is
    // filled past its limit.
    player.Reports.UpdateLimit(50);
    for (int32_t i = 0; i < 70; i++) {
        BattleReport report;
        report.OpponentName = Numbered(dice.Pick(Trades), dice.Between(1, 99'999));
        report.Time = Now - dice.Between(0, 900'000);
        report.TrophyChange = dice.Between(-40, 40);
        // Follows from the trophies, so the two cannot disagree. A change of 0 counts as not won.
        report.Won = report.TrophyChange > 0;
        for (int32_t hero = 0; hero < 5; hero++) report.OpponentHeroIds.push_back(HeroId(dice));
        player.Reports.Add(report);
    }
}

// The text is made from the tree and not from the data again, so both forms hold the same content
// and their timings can be compared.
template <class T>
Document MakeDocument(const T& data) {
    Document document;
    document.Tree = JsonHandler::Write(data);
    document.Text = ToJsonText(document.Tree);
    return document;
}

}  // namespace

PlayerState MakePlayer() {
    ModelFamily& buildings = ModelFamilyOf<Building>();
    // The family must know the four kinds of building before a state is written or read.
    // MakePlayer runs more than once, for the document and for the live player, so the kinds are
    // added only while the family is empty.
    if (buildings.Empty()) buildings.Add<House>().Add<Farm>().Add<Mine>().Add<Forge>();

    Dice dice(1);
    PlayerState player;
    player.ConfigId = 916;
    player.Time = Now;
    player.StartTime = Now - 31'000'000;
    // This generator is part of the sample's data. The sample's own numbers come from the dice
    // above, not from it.
    player.Random = DeterministicRandom::WithSeed(7);
    player.Gold = 1234;
    player.Food = 482'000;
    player.Iron = 390'000;
    player.Recruits = 311;
    player.Trophies = 2411;
    // The first letter lies outside ASCII, so writers and parsers meet a character of more than
    // one byte.
    player.Name = "Åsa of the Fjord";
    player.AllianceId = "alliance-5f0c1f44-77aa";

    AddPossessions(dice, player);
    AddHistory(dice, player);
    return player;
}

// Has dice with another seed than the player's, so a change to one sample leaves the other alone.
BattleConfiguration MakeConfiguration() {
    Dice dice(2);
    BattleConfiguration configuration;
    configuration.ComboDamageFactor = 0.35f;
    for (int32_t i = 0; i < 300; i++) {
        const std::shared_ptr<HeroConfiguration> hero = MakeHeroConfiguration(dice, i);
        configuration.Heroes.Add(hero->Id, hero);
        // The key comes from the hero's unique id, so each hero gets its own text. The line break
        // has to be escaped in JSON, and the curved apostrophe takes three bytes in UTF-8.
        configuration.SpecialDescriptions.Add(
            hero->SpecialId, "Deals " + std::to_string(dice.Between(100, 500)) +
                                 "% damage to the target and nearby enemies.\nThey can’t be healed for 3 turns.");
    }
    for (int32_t i = 0; i < 175; i++) {
        const std::shared_ptr<LevelConfiguration> level = MakeLevel(dice, i);
        configuration.Levels.Add(level->Id, level);
    }
    return configuration;
}

// Built at the first call and then handed out by reference, so callers share one document and must
// not expect it to follow changes to a player made elsewhere.
const Document& PlayerDocument() {
    static const Document document = MakeDocument(MakePlayer());
    return document;
}

const Document& ConfigurationDocument() {
    static const Document document = MakeDocument(MakeConfiguration());
    return document;
}

}  // namespace morvik::sample
