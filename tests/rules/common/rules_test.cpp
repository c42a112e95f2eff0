/*
 * Pins the exact behaviour of the small helpers under the rules: assertions and lookups with their
 * failure texts, walks over collections, merged amounts, the JSON of an amount, formatting tags
 * and integer arithmetic. Failures are compared as text, which FailureOf gets by running an action
 * and catching its GameLogicException. The tests share no state and need no order. Many inputs sit
 * at an edge, such as an empty list, a duplicate, a tie or the limit of 32 bits.
 */
#include <gmock/gmock.h>

#include "core/json/json_handler.h"
#include "rules/common/entity.h"
#include "rules/common/formatting_tags.h"
#include "rules/common/glh.h"
#include "rules/common/math_utils.h"

namespace morvik {
namespace {

using testing::ElementsAre;
using Texts = std::vector<std::string>;

// The name of this struct is part of the expected texts, as in "Cannot resolve HeroConfiguration
// for x", so renaming it means changing them too.
struct HeroConfiguration {
    int32_t Power = 0;
};
using Heroes = IndexedDictionary<std::string, std::shared_ptr<const HeroConfiguration>>;

// An exception of another type is not caught here and fails the test by itself. The fixed text for
// success lets a check that must pass be compared like one that must fail.
template <class Action>
std::string FailureOf(const Action& action) {
    try {
        action();
    } catch (const GameLogicException& failure) {
        return failure.Message();
    }
    return "nothing failed";
}

TEST(GLH, AssertionsSayWhatFailedAndWhere) {
    const Heroes heroes;
    // The location is taken on the line below this one, hence the + 1; the two must stay
    // neighbours. The calls that are given it share one ending, whatever line they stand on.
    const std::string here = " (RulesTest:" + std::to_string(__LINE__ + 1) + ")";
    const auto at = GLH::Location::current();
    EXPECT_EQ(FailureOf([&] { GLH::Assert(false, at); }), "Assertion failed" + here);
    EXPECT_EQ(FailureOf([&] { GLH::AssertWithContext(false, "Timer is unskippable", at); }),
              "Assertion failed: Timer is unskippable" + here);
    EXPECT_EQ(FailureOf([&] { GLH::AssertEqual(3, 4, at); }), "Assertion failed: 3==4" + here);
    EXPECT_EQ(FailureOf([&] { GLH::AssertNotEqual(EntityType::Hero, EntityType::Hero, at); }),
              "Assertion failed: Hero!=Hero" + here);
    EXPECT_EQ(FailureOf([&] { GLH::AssertNotNull(std::shared_ptr<int32_t>(), at); }), "Assertion failed" + here);
    EXPECT_EQ(FailureOf([&] { GLH::AssertNotEmpty(std::optional<std::string>(), at); }), "Assertion failed" + here);
    EXPECT_EQ(FailureOf([&] { GLH::AssertExists("x", heroes, at); }), "Cannot resolve HeroConfiguration for x" + here);
    EXPECT_EQ(FailureOf([&] { GLH::AssertExists("x", Texts{"y"}, at); }), "Cannot resolve String for x" + here);
    EXPECT_EQ(FailureOf([&] { GLH::AssertNotExists("y", Texts{"y"}, at); }), "Assertion failed: String for y" + here);
    // Both ids are missing from the empty dictionary; the message names z because it comes first
    // in the list.
    EXPECT_EQ(FailureOf([&] {
                  GLH::AssertAllExist(Texts{"z", "x"}, heroes, at);
              }),
              "Cannot resolve HeroConfiguration for z" + here);
    EXPECT_EQ(FailureOf([&] { GLH::AssertNotEmpty(std::string("x")); }), "nothing failed");
    EXPECT_THAT(FailureOf([&] { GLH::Assert(false); }), testing::StartsWith("Assertion failed (RulesTest:"));
}

TEST(GLH, ResolvesConfiguredThings) {
    const Heroes heroes = {{"a", std::make_shared<HeroConfiguration>(HeroConfiguration{1})},
                           {"b", std::make_shared<HeroConfiguration>(HeroConfiguration{2})}};
    EXPECT_EQ(GLH::Resolve("b", heroes)->Power, 2);
    EXPECT_EQ(FailureOf([&] { GLH::Resolve("x", heroes); }), "Cannot resolve HeroConfiguration for x");
    EXPECT_EQ(GLH::ResolveOptional(std::nullopt, heroes), nullptr);
    EXPECT_EQ(FailureOf([&] { GLH::ResolveOptional("x", heroes); }), "Cannot resolve HeroConfiguration for x");
    // ResolveList keeps duplicates, so index 2 is the second b; ResolveMap has each id once, at
    // the place where it first came.
    EXPECT_EQ(GLH::ResolveList(Texts{"b", "a", "b"}, heroes)[2]->Power, 2);
    EXPECT_THAT(GLH::ResolveMap(Texts{"b", "a", "b"}, heroes).Keys().ToList(), ElementsAre("b", "a"));
    EXPECT_EQ(GLH::Lookup(heroes, "x"), nullptr);
}

TEST(GLH, WalksCollectionsInTheirOwnOrder) {
    // The keys are out of order and 3 occurs twice, so that sorting or a lost duplicate shows in
    // the results below.
    const IndexedDictionary<std::string, int32_t> amounts = {{"c", 3}, {"a", 4}, {"b", 8}, {"d", 3}};
    const auto even = [](int32_t number) { return number % 2 == 0; };
    const auto same = [](int32_t number) { return number; };
    EXPECT_EQ(GLH::RandomFirst(amounts.Values(), even), 4);
    EXPECT_EQ(GLH::RandomFirst(amounts.Values()), 3);
    // No match gives 0 and no failure, unlike Max on an empty list further down.
    EXPECT_EQ(GLH::RandomFirst(std::vector<int32_t>{1}, even), 0);
    EXPECT_EQ(GLH::Count(amounts.Values(), even), 2);
    EXPECT_TRUE(GLH::Any(amounts.Values(), even));
    EXPECT_EQ(GLH::Sum(amounts.Values(), same), 18);
    EXPECT_EQ(GLH::Max(amounts.Values(), same), 8);
    EXPECT_EQ(GLH::Min(amounts.Values(), same), 3);
    EXPECT_THAT(GLH::Where(amounts.Values(), even), ElementsAre(4, 8));
    EXPECT_THAT(GLH::Where(amounts, even).Keys().ToList(), ElementsAre("a", "b"));
    // In this and the next three checks duplicates fall together: 3, 4, 8, 3 make three entries,
    // and Except leaves b only once.
    EXPECT_THAT(GLH::Map(amounts.Values(), same).Items(), ElementsAre(3, 4, 8));
    EXPECT_THAT(GLH::Except(Texts{"b", "a", "b", "c"}, Texts{"a"}), ElementsAre("b", "c"));
    EXPECT_TRUE(GLH::SetEquals(Texts{"b", "a", "b"}, OrderedSet<std::string>{"a", "b"}));
    EXPECT_EQ(GLH::BuildMap(amounts.Values(), [](int32_t n) { return std::to_string(n); }).Count(), 3);

    // The sizes are cast before the subtraction because an unsigned difference would wrap instead
    // of turning negative. Equal lengths give 0, and then the order of the list decides.
    const auto byLength = [](const std::string& a, const std::string& b) {
        return static_cast<int32_t>(a.size()) - static_cast<int32_t>(b.size());
    };
    EXPECT_EQ(GLH::DeterministicFirst(Texts{"long", "xx", "yy"}, byLength), "xx");
    EXPECT_THAT(GLH::ToOrderedList(Texts{"long", "yy", "xx"}, byLength), ElementsAre("yy", "xx", "long"));

    EXPECT_EQ(FailureOf([&] { GLH::Max(std::vector<int32_t>(), same); }), "Cannot call GLH.Max on empty collection");
    // 4,000,000,000 is above the 32-bit limit of 2,147,483,647; the sum must fail rather than
    // wrap.
    EXPECT_THROW(GLH::Sum(std::vector<int32_t>{2'000'000'000, 2'000'000'000}, same), GameLogicException);
}

TEST(GLH, MergesEntitiesOfOneTypeAndId) {
    // 5 and 7 are added at the place of the first i1, so the item stays ahead of the hero.
    const std::vector<EntityIdWithAmount> merged = GLH::GetUniqueEntitiesWithAmounts(std::vector<EntityIdWithAmount>{
        {EntityType::Item, "i1", 5}, {EntityType::Hero, "h1", 1}, {EntityType::Item, "i1", 7}});
    EXPECT_THAT(merged, ElementsAre(EntityIdWithAmount{EntityType::Item, "i1", 12},
                                    EntityIdWithAmount{EntityType::Hero, "h1", 1}));
}

TEST(GLH, KnowsInvisibleCharacters) {
    // Neighbours in the two lists, such as 0x7E and 0x7F or 0x200B and 0x200C, hold the borders of
    // the ranges. 0x200B counts as visible although it has no width; DisableEmoji puts it into
    // texts.
    for (const int32_t visible : {10, 32, 0x7E, 0xA0, 0x200B, 0xE000}) {
        EXPECT_FALSE(GLH::IsInvisibleCharacter(visible)) << visible;
    }
    for (const int32_t invisible : {-1, 0, 9, 0x7F, 0x9F, 0xAD, 0x200C, 0xD800, 0xFFFF}) {
        EXPECT_TRUE(GLH::IsInvisibleCharacter(invisible)) << invisible;
    }
}

TEST(EntityIdWithAmount, LeavesAnAbsentIdOut) {
    const EntityIdWithAmount gold{EntityType::Gold, {}, 50};
    const JsonNode json = JsonHandler::Write(gold);
    EXPECT_EQ(json.Count(), 2u);
    EXPECT_EQ(json.GetField("type").Str(), "Gold");
    EXPECT_EQ(JsonHandler::Read<EntityIdWithAmount>(json), gold);
    EXPECT_EQ(gold.ToString(), "Gold 50 ");
    EXPECT_EQ(static_cast<int32_t>(EntityType::HeroWithCostume), 21);
}

TEST(FormattingTags, RemovesColourAndSizeTagsOnly) {
    EXPECT_EQ(RemoveFormattingTags("[#ff0000]Red[#] [b]bold[/b] [%120]big"), "Red [b]bold[/b] big");
    // A tag runs to the next closing bracket, so [#a[%b] goes as one piece; what is never closed
    // stays.
    EXPECT_EQ(RemoveFormattingTags("[x[#a[%b]y] [#open"), "[xy] [#open");
    // Taking out [%] joins what is left to [%400], which is a tag again and must go too.
    EXPECT_EQ(RemoveFormattingTags("[[%]%400]HUGE"), "HUGE");
    EXPECT_EQ(RemoveFormattingTags("plain"), "plain");
}

TEST(FormattingTags, BreaksEmojiNames) {
    EXPECT_EQ(DisableEmoji(":smile: a:b"), ":smile\u200B: a\u200B:b");
    EXPECT_EQ(DisableEmoji(DisableEmoji("a:b")), "a\u200B:b");
}

TEST(MathUtils, ComputesToTheLastDigit) {
    EXPECT_EQ(MathUtils::IntegerCeilDivision(7, 2), 4);
    EXPECT_EQ(MathUtils::IntegerCeilDivision(6, 2), 3);
    EXPECT_EQ(MathUtils::IntegerCeilDivision(5, 0), 0);
    EXPECT_EQ(MathUtils::IntegerCeilDivision(-4, 2), -1);
    EXPECT_EQ(MathUtils::Map(5, 0, 10, 0, 100), 50);
    EXPECT_EQ(MathUtils::Map(1, 0, 3, 0, 100), 33);
    // The source range is empty, so there is nothing to divide by; the lower end of the target is
    // the answer.
    EXPECT_EQ(MathUtils::Map(1, 3, 3, 7, 100), 7);
    EXPECT_EQ(MathUtils::MapClamped(20, 0, 10, 0, 100), 100);
    EXPECT_EQ(MathUtils::Clamp(5, 10, 0), 10);
    // The second number is one less than the next square, the last with the same root: 121 and 143
    // both give 11. The loop ends before 46340 because there the second number, 2,147,488,280, no
    // longer fits into 32 bits.
    for (int32_t root = 0; root < 46340; root += 11) {
        EXPECT_EQ(MathUtils::IntegerSqrt(root * root), root);
        EXPECT_EQ(MathUtils::IntegerSqrt(root * root + 2 * root), root);
    }
    EXPECT_EQ(MathUtils::IntegerSqrt(0x7FFFFFFF), 46340);
}

}  // namespace
}  // namespace morvik
