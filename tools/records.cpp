// Looks at the rules' records and their chance:
//     records FILE.json     reads a team, writes it back, compares the two and prints the team's hash
//     records --seed N      prints the draws that the rules make from a seed

#include <cstdio>
#include <memory>
#include <optional>
#include <string>

#include "core/collections/indexed_dictionary.h"
#include "core/collections/ordered_set.h"
#include "core/json/json_handler.h"
#include "core/json/json_text.h"
#include "core/random/deterministic_random.h"
#include "core/support/errors.h"
#include "core/support/files.h"
#include "core/support/parse_number.h"

namespace morvik {

MORVIK_ENUM(SampleElement, None, Red, Green, Blue, Yellow, Purple)

namespace {

struct Weapon {
    std::string Id;
    int32_t Level = 1;
    int32_t AscensionLevel = 1;
    MODEL(Weapon)
};
MODEL_MEMBERS(Weapon) = {
    MEMBER(Id),
    MEMBER(Level),
    MEMBER(AscensionLevel),
};

struct Hero {
    std::string Id;
    SampleElement Element = SampleElement::None;
    int32_t Level = 1;
    int32_t SpecialLevel = 0;
    float AttackSpeed = 1;
    std::shared_ptr<Weapon> Held;
    // An absent member and an empty set are two different values here.
    std::optional<OrderedSet<int32_t>> UnlockedTalentNodeIds;
    std::optional<std::string> ParentHeroOwnedId;
    MODEL(Hero)
};
MODEL_MEMBERS(Hero) = {
    MEMBER(Id),
    MEMBER(Element),
    MEMBER(Level),
    MEMBER(SpecialLevel, Optional),
    MEMBER(AttackSpeed),
    MEMBER(Held, JsonKey("weapon"), Optional),
    MEMBER(UnlockedTalentNodeIds, Optional),
    MEMBER(ParentHeroOwnedId, JsonKey("p"), Optional),
};

struct Team {
    std::string Name;
    int64_t LastUsed = 0;
    IndexedDictionary<std::string, std::shared_ptr<Hero>> Heroes;
    IndexedDictionary<std::string, int32_t> BattleItems;
    MODEL(Team)
};
MODEL_MEMBERS(Team) = {
    MEMBER(Name),
    MEMBER(LastUsed, IgnoreInHash),
    MEMBER(Heroes, MappedBy("id")),
    MEMBER(BattleItems),
};

// Parses the file into a Team and writes that Team again, so whatever the model does not carry
// over shows up as a difference. The hash is printed in both cases. The result is the exit code: 0
// for the same text, 1 for another.
int CheckFile(const std::string& path) {
    const std::optional<std::string> text = ReadFile(path);
    if (!text) throw InputOutputException("no such file");

    const auto team = JsonHandler::Read<Team>(ParseJson(*text));
    const std::string written = ToJsonText(JsonHandler::Write(team), JsonStyle::Pretty);
    // Compares bytes, not values: a file with the same team but other indentation than
    // JsonStyle::Pretty gives also counts as changed.
    const bool isSame = written == *text;
    std::printf("%s: \"%s\", %d heroes, %s\n", path.c_str(), team.Name.c_str(), team.Heroes.Count(),
                isSame ? "written back unchanged" : "written back like this:");
    // The text goes out by fputs because printf would read a percent sign in it as a format.
    if (!isSame) std::fputs(written.c_str(), stdout);
    std::printf("hash 0x%08X\n", JsonHandler::Hash(team));
    return isSame ? 0 : 1;
}

// Each call makes its own generator, so each row starts from the seed's first draw, whatever the
// rows before it have taken. Within a row, draw gets the same generator by reference and moves it
// on. What draw returns must have c_str(), which is why the callers turn numbers and truth values
// into strings.
template <class Draw>
void PrintDraws(const char* name, int32_t seed, int count, const Draw& draw) {
    auto random = DeterministicRandom::WithSeed(seed);
    std::printf("%-14s", name);
    for (int i = 0; i < count; i++) std::printf(" %s", draw(random).c_str());
    std::printf("\n");
}

int PrintSeed(int32_t seed) {
    std::printf("%-14s %s\n", "state", DeterministicRandom::WithSeed(seed).ToString().c_str());
    PrintDraws("NextInt()", seed, 3, [](IRandom& random) { return std::to_string(random.NextInt()); });
    PrintDraws("NextInt(100)", seed, 5, [](IRandom& random) { return std::to_string(random.NextInt(100)); });
    PrintDraws("NextInt(1, 6)", seed, 5, [](IRandom& random) { return std::to_string(random.NextInt(1, 6)); });
    PrintDraws("NextBool(500)", seed, 5,
               [](IRandom& random) { return std::string(random.NextBool(500) ? "true" : "false"); });
    return 0;
}

}  // namespace

}  // namespace morvik

int main(int argc, char** argv) {
    const std::string first = argc > 1 ? argv[1] : "";
    try {
        if (argc == 3 && first == "--seed") return morvik::PrintSeed(morvik::RequireNumber<int32_t>(argv[2]));
        // A single argument that starts with "--" is not taken for a file, so "records --seed"
        // without a number ends at the usage line.
        if (argc == 2 && !first.starts_with("--")) return morvik::CheckFile(first);
    } catch (const morvik::JsonException& error) {
        std::fprintf(stderr, "%s: at \"%s\": %s\n", argv[1], error.Path().c_str(), error.what());
        return 1;
    } catch (const morvik::Exception& error) {
        std::fprintf(stderr, "%s: %s\n", argv[1], error.what());
        return 1;
    }
    std::fprintf(stderr, "usage: records FILE.json | records --seed N\n");
    return 2;
}
