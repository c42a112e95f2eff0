/*
 * Checks JsonHandler on small models whose tables describe how members are written, read, cloned
 * and hashed. Most tests go through the helpers that pair it with ParseJson and ToJsonText, so
 * expectations are plain JSON; failures are compared by message and path. The Building family is
 * global state that RegisterBuildings must fill before its classes can be read. The sharing tests
 * hand the last written tree to the next WriteSharing call, and the larger ones hold its tree and
 * hash against a plain Write and Hash after each change.
 */
#include "core/json/json_handler.h"

#include <gmock/gmock.h>

#include "core/json/hasher.h"
#include "core/json/json_text.h"
#include "core/random/deterministic_random.h"

namespace morvik {

// The values are 0, 1, 7, 8 and -2: Blue goes on from Green, and the gaps and the negative one
// test lookups that cannot treat the value as an index.
MORVIK_ENUM(TestColour, None, Red, Green = 7, Blue, Old = -2)

namespace {

using testing::ElementsAre;

struct Weapon {
    std::string Id;
    int32_t Level = 1;
    MODEL(Weapon)
};
// Neither member is Optional, so reading a weapon without id or level is an error. The error tests
// rely on this.
MODEL_MEMBERS(Weapon) = {
    MEMBER(Id),
    MEMBER(Level),
};

struct Hero {
    std::string Id;
    // The key is "count", without the underscores. Starting at 3 tells two things apart: Optional
    // leaves out a 0, while a missing key keeps the constructed 3.
    int32_t __count = 3;
    int64_t Time = 0;
    bool Ready = false;
    float Speed = 0;
    TestColour Colour = TestColour::None;
    std::optional<std::string> Nickname;
    std::optional<std::string> Parent;
    std::shared_ptr<Weapon> Held;
    std::shared_ptr<OrderedSet<int32_t>> Nodes;
    // Holds an empty list from the start. That is a value, so "skills":[] is written even though
    // the member is Optional.
    std::optional<std::vector<std::string>> Skills{std::in_place};
    int32_t Trophies = 0;
    MODEL(Hero)
};
MODEL_MEMBERS(Hero) = {
    MEMBER(Id),
    MEMBER(__count, Optional),
    MEMBER(Time, Optional),
    MEMBER(Ready, Optional),
    MEMBER(Speed, Optional),
    MEMBER(Colour, Optional),
    MEMBER(Nickname, Optional),
    MEMBER(Parent, JsonKey("p"), Optional),
    MEMBER(Held, Optional),
    MEMBER(Nodes, Optional),
    MEMBER(Skills, Optional),
    MEMBER(Trophies, IgnoreInHash, Optional),
};

struct Team {
    std::string Name;
    IndexedDictionary<std::string, std::shared_ptr<Hero>> Heroes;
    IndexedDictionary<TestColour, Weapon> Weapons;
    IndexedDictionary<std::string, int32_t> Items;
    BoundedQueue<std::string> Log;
    std::vector<Weapon> Spare;
    MODEL(Team)
};
// MappedBy makes a dictionary an array of its values, with the key taken from the id of each
// element. Items has none and is written as an object, which works for string keys only.
MODEL_MEMBERS(Team) = {
    MEMBER(Name),  MEMBER(Heroes, MappedBy("id")), MEMBER(Weapons, MappedBy("id")), MEMBER(Items), MEMBER(Log),
    MEMBER(Spare),
};

// A family whose classes are chosen by a tag.
class Building {
public:
    virtual ~Building() = default;
    virtual TestColour Kind() const = 0;
    int32_t Level = 0;
    // Not in the table, so it is neither read nor written; only Check sets it, which lets a test
    // see that Check ran after Level was read.
    int32_t LevelWhenRead = 0;
    // Runs after the members are read. What it throws reaches the caller as a JsonException whose
    // message starts with "Failed to invoke after read".
    void Check() {
        if (Level < 0) throw GameLogicException("a level below 0");
        LevelWhenRead = Level;
    }
    POLYMORPHIC_MODEL(Building)
};
MODEL_MEMBERS(Building) = {
    MEMBER(Level),
    TYPE_TAG(Kind),
    AFTER_READ(Check),
};

class Forge : public Building {
public:
    TestColour Kind() const override { return TestColour::Red; }
    std::string Recipe;
    std::string Level;  // hidden by the one of the base class
    POLYMORPHIC_MODEL(Forge, Building)
};
// Both this Level and the one of Building would have the key "level". The expected text holds it
// once, with the number of the base class, and this is no error, unlike two equal keys within one
// class.
MODEL_MEMBERS(Forge) = {
    MEMBER(Recipe),
    MEMBER(Level),
};

class Farm : public Building {
public:
    // One class serves two tags, so the object has to know its own. The tag is not read into
    // _kind: the default gives Green, and the maker registered for Blue must pass it.
    explicit Farm(TestColour kind = TestColour::Green) : _kind(kind) {}
    TestColour Kind() const override { return _kind; }
    POLYMORPHIC_MODEL(Farm, Building)
    TestColour _kind;
};
MODEL_MEMBERS(Farm) = {};

void RegisterBuildings() {
    // The family lives as long as the process, and several tests call this, alone or in any order.
    // The check keeps the classes from being added twice.
    if (!ModelFamilyOf<Building>().Empty()) return;
    ModelFamilyOf<Building>().Add<Forge>().Add<Farm>().Add(TestColour::Blue,
                                                           [] { return std::make_shared<Farm>(TestColour::Blue); });
}

template <class T>
std::string Text(const T& data) {
    return ToJsonText(JsonHandler::Write(data));
}
template <class T>
T FromText(std::string_view text) {
    return JsonHandler::Read<T>(ParseJson(text));
}

TEST(JsonHandler, WritesTheMembersInTheirOrder) {
    Hero hero;
    hero.Id = "anna";
    EXPECT_EQ(Text(hero), R"({"id":"anna","count":3,"skills":[]})");

    // A 0 is left out like the other zero values, although this member starts at 3. An empty
    // Nickname is written, since only an absent one counts as missing.
    hero.__count = 0;
    hero.Time = -5;
    hero.Ready = true;
    hero.Speed = 1.5f;
    hero.Colour = TestColour::Green;
    hero.Nickname = "";
    hero.Parent = "x";
    hero.Held = std::make_shared<Weapon>();
    hero.Nodes = std::make_shared<OrderedSet<int32_t>>(std::initializer_list<int32_t>{4, 1});
    const std::string text =
        R"({"id":"anna","time":-5,"ready":true,"speed":1.5,"colour":"Green","nickname":"","p":"x",)"
        R"("held":{"id":"","level":1},"nodes":[4,1],"skills":[]})";
    EXPECT_EQ(Text(hero), text);
    EXPECT_EQ(FromText<Hero>(text).__count, 3) << "what the JSON lacks keeps its constructed value";
    // Back to 3, because a 0 would not survive the way through JSON: it is left out and read as 3.
    hero.__count = 3;
    EXPECT_EQ(Text(FromText<Hero>(Text(hero))), Text(hero));
}

TEST(JsonHandler, ReadsContainers) {
    // The order y, x must survive, so heroes may not be sorted by key. The weapon ids become enum
    // keys: "Old" by its name, and "44" as a number that has no name.
    const std::string text =
        R"({"name":"A","heroes":[{"id":"y","count":1,"skills":[]},{"id":"x","count":1,"skills":["heal"]}],)"
        R"("weapons":[{"id":"Old","level":2},{"id":"44","level":3}],"items":{"wood":4,"iron":5},)"
        R"("log":{"oldestIndex":1,"items":["b","a"]},"spare":[{"id":"axe","level":9}]})";
    const auto team = FromText<Team>(text);
    EXPECT_THAT(team.Heroes.Keys().ToList(), ElementsAre("y", "x"));
    EXPECT_EQ(team.Heroes.Item("x")->Skills, std::vector<std::string>{"heal"});
    EXPECT_EQ(team.Weapons.Item(static_cast<TestColour>(44)).Level, 3);
    EXPECT_EQ(team.Weapons.Item(TestColour::Old).Level, 2);
    EXPECT_EQ(team.Log.OldestIndex(), 1);
    EXPECT_EQ(Text(team), text);

    // The copy must own its heroes. If it merely shared the pointers, clearing the skills here
    // would empty those of the team as well.
    const auto copy = Clone(team);
    copy.Heroes.Item("x")->Skills->clear();
    EXPECT_EQ(Text(team), text);
}

TEST(JsonHandler, TakesUnexpectedFormsAsDescribed) {
    // 4294967298 is 2^32 + 2, so 2 remains.
    EXPECT_EQ(FromText<int32_t>("4294967298"), 2) << "the low 32 bits";
    EXPECT_EQ(FromText<float>("3"), 3.0f);
    EXPECT_TRUE(FromText<std::vector<int32_t>>("5").empty());
    // An object read as a list gives its values in order and drops the keys.
    EXPECT_THAT(FromText<std::vector<int32_t>>(R"({"a":1,"b":2})"), ElementsAre(1, 2));
    EXPECT_TRUE((FromText<IndexedDictionary<std::string, int32_t>>("[1,2]").Empty()));
    // Unknown keys are skipped, the order of keys does not matter, and the first of two equal keys
    // wins.
    EXPECT_EQ(FromText<Weapon>(R"({"new":{},"level":2,"id":"a","id":"b"})").Id, "a");
}

// Optional on a plain std::string is refused. Hero uses std::optional<std::string> where a text
// may be missing.
struct NeverAbsent {
    std::string Name;
    MODEL(NeverAbsent)
};
MODEL_MEMBERS(NeverAbsent) = {MEMBER(Name, Optional)};

// Both members come out as the key "level", since the leading underscore is dropped and the first
// letter made small.
struct OneKeyTwice {
    int32_t Level = 0;
    int32_t _level = 0;
    MODEL(OneKeyTwice)
};
MODEL_MEMBERS(OneKeyTwice) = {MEMBER(Level), MEMBER(_level)};

TEST(JsonHandler, RefusesDescriptionsThatCannotBeMeant) {
    // The tables themselves are built without complaint; the check comes with the call of Model().
    EXPECT_THROW(NeverAbsent::Model(), JsonException);
    EXPECT_THROW(OneKeyTwice::Model(), JsonException);
}

TEST(JsonHandler, MakesTheClassThatTheTagNames) {
    RegisterBuildings();
    using Buildings = std::vector<std::shared_ptr<Building>>;
    // The tag follows the level of the base class, so it has to be found before the object can be
    // made and any member read.
    const std::string text =
        R"([{"level":2,"kind":"Red","recipe":"r"},{"level":1,"kind":"Green"},{"level":3,"kind":"Blue"}])";
    const auto buildings = FromText<Buildings>(text);
    const auto* forge = dynamic_cast<const Forge*>(buildings[0].get());
    ASSERT_TRUE(forge);
    EXPECT_EQ(forge->Recipe, "r");
    // Shows that Check ran, and only once Level had its value.
    EXPECT_EQ(forge->LevelWhenRead, 2);
    EXPECT_EQ(buildings[2]->Kind(), TestColour::Blue);
    EXPECT_EQ(Text(buildings), text);
}

TEST(JsonHandler, TellsWhatIsWrongAndWhere) {
    RegisterBuildings();
    // The path must match as exactly as the message. If work throws nothing, ADD_FAILURE reports
    // it; another type of exception passes through and fails the test.
    const auto expectError = [](const std::string& message, const std::string& path, const auto& work) {
        try {
            work();
            ADD_FAILURE() << "no error: " << message;
        } catch (const JsonException& error) {
            EXPECT_EQ(error.Message(), message);
            EXPECT_EQ(error.Path(), path);
        }
    };
    // Starts from a team that is valid but empty and replaces one field, so only that field can
    // cause the error. The text is captured by value because the returned function runs later,
    // inside expectError.
    const auto readTeam = [](std::string changed) {
        return [changed] {
            JsonNode node = ParseJson(R"({"name":"","heroes":[],"weapons":[],"items":{},"log":{},"spare":[]})");
            const JsonNode change = ParseJson(changed);
            node.SetField(change.Fields()[0].Key.Str(), change.Fields()[0].Value);
            JsonHandler::Read<Team>(node);
        };
    };
    // A null counts as no value. The path names the object that lacks the field, here the root
    // with its empty path, and the message names the field.
    expectError("No value for mandatory field name", "", readTeam(R"({"name":null})"));
    expectError("No value for mandatory field level", "heroes[1].held",
                readTeam(R"({"heroes":[{"id":"a"},{"id":"b","held":{"id":"c"}}]})"));
    // Names of enum values are matched with their case. Here the value itself is wrong, so the
    // path goes down to the field.
    expectError("TestColour has no value named \"red\"", "heroes[0].colour",
                readTeam(R"({"heroes":[{"id":"a","colour":"red"}]})"));
    // A null element is treated like an object without fields, so the complaint is about its first
    // mandatory member.
    expectError("No value for mandatory field id", "spare[0]", readTeam(R"({"spare":[null]})"));
    expectError("No value for mandatory field id", "heroes[0]", readTeam(R"({"heroes":[null]})"));
    // Heroes may also come as an object; the path then shows the key instead of an index.
    expectError("No value for mandatory field id", "heroes.a", readTeam(R"({"heroes":{"a":{}}})"));
    expectError("Trying to insert duplicate key in ordered dictionary: a", "heroes",
                readTeam(R"({"heroes":[{"id":"a"},{"id":"a"}]})"));
    expectError("Trying to insert duplicate key in ordered dictionary: a", "items",
                readTeam(R"({"items":{"a":1,"a":2}})"));
    // A missing tag is reported like an unknown one, with nothing after the words.
    expectError("Unknown type tag ", "[0]", [] { FromText<std::vector<std::shared_ptr<Building>>>("[{}]"); });
    // Old is a proper TestColour, but no class was registered for it.
    expectError("Unknown type tag Old", "", [] { FromText<std::shared_ptr<Building>>(R"({"kind":"Old"})"); });
    // The tag is known, but a Farm cannot be held by a pointer to Forge.
    expectError("Type tag Green names a Farm, not a Forge", "",
                [] { FromText<std::shared_ptr<Forge>>(R"({"kind":"Green"})"); });
    expectError("Failed to invoke after read: a level below 0", "",
                [] { FromText<std::shared_ptr<Building>>(R"({"kind":"Green","level":-1})"); });

    // The type of the key is refused even when the dictionary is empty, both here and in writing.
    expectError("Only strings can be used as keys without MappedBy attribute", "",
                [] { FromText<IndexedDictionary<int32_t, int32_t>>("{}"); });
    expectError("Only strings can be used as keys without MappedBy attribute", "",
                [] { JsonHandler::Write(IndexedDictionary<int32_t, int32_t>()); });
}

struct Owner {
    std::shared_ptr<Weapon> Held;
    std::vector<std::shared_ptr<Owner>> Children;
    MODEL(Owner)
};
MODEL_MEMBERS(Owner) = {
    MEMBER(Held),
    MEMBER(Children),
};

TEST(JsonHandler, WritesNoMandatoryMemberWithoutValue) {
    Owner owner;
    owner.Held = std::make_shared<Weapon>();
    // The list is complete before it is assigned, so the first child is a copy of owner with a
    // weapon and no children. The second has no weapon, which puts the error at children[1].
    owner.Children = {std::make_shared<Owner>(owner), std::make_shared<Owner>()};
    try {
        JsonHandler::Write(owner);
        FAIL();
    } catch (const JsonException& error) {
        EXPECT_EQ(error.Message(), "Cannot write null for mandatory field held");
        EXPECT_EQ(error.Path(), "children[1]");
    }
}

struct Number {
    int32_t A = 1;
    MODEL(Number)
};
MODEL_MEMBERS(Number) = {MEMBER(A)};

TEST(JsonHandler, HashesAsTheServerDoes) {
    // Fixed results, so any change to the hash shows up here. Numbers are hashed as the bits of a
    // float: 3 gives those of 3.0f, and 16777217, which is 2^24 + 1, is rounded to 2^24 first. An
    // empty list and an empty set differ, and so do [1,2] and [2,1].
    EXPECT_EQ(Hasher::StringHash(""), 0x1686B738);
    EXPECT_EQ(Hasher::StringHash("abc"), 0xF94E7F12);
    EXPECT_EQ(JsonHandler::Hash(3), 0x40400000);
    EXPECT_EQ(JsonHandler::Hash(1.5f), 0x3FC00000);
    EXPECT_EQ(JsonHandler::Hash(std::vector<int32_t>()), 0x03F5D279);
    EXPECT_EQ(JsonHandler::Hash(OrderedSet<int32_t>()), 0xFEA2381E);
    EXPECT_EQ(JsonHandler::Hash(std::vector<int32_t>{1, 2}), 0xCF6F949F);
    EXPECT_EQ(JsonHandler::Hash(std::vector<int32_t>{2, 1}), 0xFD7B72E5);
    EXPECT_EQ(JsonHandler::Hash(Number()), 0x77BB0706);
    EXPECT_EQ(JsonHandler::Hash(int64_t{16777217}), 0x4B800000);
    EXPECT_EQ(JsonHandler::Hash(-0.0f), 0x80000000);
}

// The hash of texts counts UTF-16 units, whatever way they are read.
TEST(Hasher, HashesAnyTextAsItsUtf16Units) {
    // A plain reference version: two units fill one 32-bit word, the first in the upper half, a
    // single last unit goes to MixLast, and the number of units closes the hash.
    const auto hashUnits = [](const std::u16string& units) {
        uint32_t hash = Hasher::StringSeed;
        size_t i = 0;
        for (; i + 1 < units.size(); i += 2) hash = Hasher::Mix(hash, uint32_t{units[i]} << 16 | units[i + 1]);
        if (i < units.size()) hash = Hasher::MixLast(hash, units[i]);
        return Hasher::FinalizeHash(hash, static_cast<uint32_t>(units.size()));
    };
    // Up to 11 leading letters move the special character to odd and even places. One k and the
    // emoji make three units: k shares a word with the first half of the surrogate pair, and the
    // second half is left alone.
    for (size_t before = 0; before < 12; before++) {
        for (const auto& [utf8, utf16] : {std::pair<std::string, std::u16string>{"", u""}, {"é", u"é"}, {"😀", u"😀"}}) {
            for (size_t after = 0; after < 3; after++) {
                const std::string text = std::string(before, 'k') + utf8 + std::string(after, 'z');
                const std::u16string units = std::u16string(before, u'k') + utf16 + std::u16string(after, u'z');
                EXPECT_EQ(Hasher::StringHash(text), hashUnits(units)) << text;
            }
        }
    }
}

TEST(JsonHandler, HashesOnlyWhatCounts) {
    Hero hero;
    const uint32_t plain = JsonHandler::Hash(hero);
    hero.Trophies = 5;
    EXPECT_EQ(JsonHandler::Hash(hero), plain);
    hero.Nickname = "";
    EXPECT_NE(JsonHandler::Hash(hero), plain) << "an empty text is not an absent one";

    // With a key field the keys do not count, without one they do.
    IndexedDictionary<std::string, int32_t> items = {{"a", 1}}, renamed = {{"b", 1}};
    EXPECT_NE(JsonHandler::Hash(items), JsonHandler::Hash(renamed));
    EXPECT_EQ(JsonHandler::Hash(items, "id"), JsonHandler::Hash(renamed, "id"));
    // A list with one null must not hash like an empty list.
    EXPECT_NE(JsonHandler::Hash(std::vector<std::shared_ptr<Weapon>>(1)),
              JsonHandler::Hash(std::vector<std::shared_ptr<Weapon>>()));
}

TEST(JsonHandler, SharesWhatDidNotChange) {
    Team team;
    for (int i = 0; i < 20; i++) {
        auto hero = std::make_shared<Hero>();
        hero->Id = "hero" + std::to_string(i);
        hero->Skills = std::vector<std::string>{"a skill with a long name", "heal"};
        hero->Nodes = std::make_shared<OrderedSet<int32_t>>(std::initializer_list<int32_t>{i, 5});
        team.Heroes.Add(hero->Id, hero);
        team.Items.Add("item" + std::to_string(i), i);
    }
    // Starts as null, so the first call finds nothing to share and counts all 20 heroes.
    JsonNode last;
    // Writes the team after a change, checks the result and answers how many heroes were written anew.
    const auto changedHeroes = [&] {
        uint32_t hash = 0;
        const JsonNode now = JsonHandler::WriteSharing(team, last, &hash);
        EXPECT_EQ(now, JsonHandler::Write(team));
        EXPECT_EQ(hash, JsonHandler::Hash(team));
        size_t changed = 0;
        for (const JsonNode& hero : now.GetField("heroes").Items()) {
            const auto before = last.GetField("heroes").Items();
            // Looks for the hero anywhere in the last tree, not only at its own index, so a hero
            // that merely moved is not counted.
            changed +=
                std::none_of(before.begin(), before.end(), [&](const JsonNode& b) { return b.SharesWith(hero); });
        }
        last = now;
        return changed;
    };
    EXPECT_EQ(changedHeroes(), 20u);

    const JsonNode same = JsonHandler::WriteSharing(team, last);
    EXPECT_TRUE(same.SharesWith(last));

    team.Heroes.Item("hero7")->Skills->at(1) = "run";
    EXPECT_EQ(changedHeroes(), 1u);
    team.Heroes.Item("hero7")->Speed = -0.0f;  // still left out
    EXPECT_EQ(changedHeroes(), 0u);
    team.Heroes.Item("hero7")->Nickname = "Anna";
    // Two heroes must be written anew here. Comparing hashes alone would miss hero8, whose change
    // leaves the hash as it was.
    team.Heroes.Item("hero8")->Trophies = 4;  // travels, but does not count in the hash
    EXPECT_EQ(changedHeroes(), 2u);
    team.Heroes.Item("hero7")->Nickname.reset();
    EXPECT_EQ(changedHeroes(), 1u);
    // Every hero after the removed one moves up by one index and must still be recognized.
    team.Heroes.Remove("hero3");
    team.Items.Remove("item3");
    EXPECT_EQ(changedHeroes(), 0u);
    team.Heroes.InsertAt(2, "new", std::make_shared<Hero>());
    team.Items.InsertAt(0, "new", 2);
    EXPECT_EQ(changedHeroes(), 1u);
    team.Heroes.Clear();
    EXPECT_EQ(changedHeroes(), 0u);

    // A tree that was changed or read has no hashes to trust.
    JsonNode changed = last;
    changed.SetField("name", JsonNode("B"));
    uint32_t hash = 0;
    JsonHandler::WriteSharing(team, changed, &hash);
    EXPECT_EQ(hash, JsonHandler::Hash(team));
    JsonHandler::WriteSharing(team, ParseJson(ToJsonText(last)), &hash);
    EXPECT_EQ(hash, JsonHandler::Hash(team));
}

// Long lists are hashed several objects at a time; what is written is hashed one by one.
TEST(JsonHandler, SharedTreesAndHashesFollowAnyChange) {
    DeterministicRandom random = DeterministicRandom::WithSeed(7);
    const auto text = [&] {
        // Up to 39 times a, then a or b: many texts are equal or differ only in their last letter,
        // the hardest case for telling old from new.
        return std::string(static_cast<size_t>(random.NextInt(40)), 'a')
            .append(1, static_cast<char>('a' + random.NextInt(2)));
    };
    IndexedDictionary<std::string, std::shared_ptr<Team>> teams;
    for (int i = 0; i < 11; i++) teams.Add(std::to_string(i), std::make_shared<Team>()).get()->Log.UpdateLimit(3);
    JsonNode last;
    for (int step = 0; step < 3000; step++) {
        // Picks team 0 or 9. The other nine never change, so they can be shared while their
        // neighbours are written anew.
        Team& team = *teams.GetAt(random.NextInt(2) * 9).Value;
        const std::string id = std::to_string(random.NextInt(25));
        // Makes sure the hero exists, since the cases below use it unchecked. Case 0 may destroy
        // it again, so hero must not be used after the switch.
        if (!team.Heroes.TryGetValue(id)) team.Heroes.Add(id, std::make_shared<Hero>())->Id = id;
        Hero& hero = *team.Heroes.Item(id);
        switch (random.NextInt(12)) {
            case 0: team.Heroes.Remove(id); break;
            case 1: hero.__count = random.NextInt(3); break;
            case 2: hero.Ready = !hero.Ready; break;
            case 3: hero.Nickname = hero.Nickname && random.NextBool(300) ? std::nullopt : std::optional(text()); break;
            case 4: hero.Held = random.NextBool(50) ? nullptr : std::make_shared<Weapon>(); break;
            case 5: hero.Colour = static_cast<TestColour>(random.NextInt(3)); break;
            case 6: hero.Trophies = random.NextInt(2); break;
            case 7: team.Items.SetItem(id, random.NextInt(3)); break;
            case 8: team.Items.Remove(id); break;
            case 9: team.Log.Add(text()); break;
            case 10: team.Spare.resize(static_cast<size_t>(random.NextInt(20))); break;
            default:
                team.Name = text();
                for (Weapon& weapon : team.Spare) weapon.Id = text();
        }
        // Swaps the last tree for an equal one that was read from text, so the writer must also
        // cope with a tree that brings no hashes along.
        if (step % 100 == 0) last = ParseJson(ToJsonText(last));
        uint32_t hash = 0;
        last = JsonHandler::WriteSharing(teams, last, &hash);
        ASSERT_EQ(last, JsonHandler::Write(teams)) << "step " << step;
        ASSERT_EQ(hash, JsonHandler::Hash(teams)) << "step " << step;
    }
}

struct Move {
    int32_t Column = 0;
    // Goes with UNCHANGING in the table: a Move is expected to stay as it is once written. The
    // test below keeps to this and changes only a fresh copy.
    WrittenForm Written;
    MODEL(Move)
};
MODEL_MEMBERS(Move) = {MEMBER(Column), UNCHANGING(Written)};

TEST(JsonHandler, MistakesNoUnchangingObjectForAnother) {
    std::vector<std::shared_ptr<Move>> moves;
    JsonNode last;
    const auto written = [&] {
        // The first write meets objects it may not know yet; the second could reuse what was
        // remembered about them and must give the same text.
        for (int time = 0; time < 2; time++) last = JsonHandler::WriteSharing(moves, last);  // the second knows them
        return ToJsonText(last);
    };
    for (const int32_t column : {1, 2}) moves.push_back(std::make_shared<Move>(Move{column}));
    EXPECT_EQ(written(), R"([{"column":1},{"column":2}])");
    std::swap(moves[0], moves[1]);
    EXPECT_EQ(written(), R"([{"column":2},{"column":1}])");
    // Copies an object that has already been written and then changes the copy. A result of 3
    // shows that nothing remembered for the original, column 2, is taken for the copy.
    moves[0] = std::make_shared<Move>(*moves[0]);
    moves[0]->Column = 3;
    EXPECT_EQ(written(), R"([{"column":3},{"column":1}])");
}

TEST(EnumTable, KnowsSparseAndUnnamedValues) {
    EXPECT_EQ(NameOf(TestColour::Blue), "Blue");
    EXPECT_EQ(static_cast<int32_t>(TestColour::Blue), 8);
    // A value without a name is written as its decimal digits, and ParseEnum takes the digits
    // back.
    EXPECT_EQ(NameOf(static_cast<TestColour>(3)), "3");
    EXPECT_EQ(ParseEnum<TestColour>("3"), static_cast<TestColour>(3));
    EXPECT_EQ(ParseEnum<TestColour>("Old"), TestColour::Old);
    EXPECT_EQ(TryParseEnum<TestColour>("blue"), std::nullopt);
    EXPECT_EQ(TryParseEnum<TestColour>(""), std::nullopt);
    // Enums are hashed by their text, not by their number, so renaming a value changes the hash.
    EXPECT_EQ(JsonHandler::Hash(TestColour::Old), Hasher::StringHash("Old"));
    EXPECT_EQ(JsonHandler::Hash(static_cast<TestColour>(99)), Hasher::StringHash("99"));
}

}  // namespace
}  // namespace morvik
