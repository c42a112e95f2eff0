/*
 * Checks the small helpers that the rest of the core builds on, mostly at their edges: integer
 * limits, broken or split characters, empty values and handlers that change an event while it
 * fires. The cases stand alone and share no state. Several expected values depend on UTF-16 rules,
 * although the strings themselves are held as UTF-8.
 */
#include <gmock/gmock.h>

#include <limits>

#include "core/support/clock.h"
#include "core/support/event.h"
#include "core/support/integers.h"
#include "core/support/string_utils.h"
#include "core/support/text.h"
#include "core/support/text_form.h"
#include "core/support/type_name.h"
#include "core/support/vectors.h"

namespace morvik {

class Oak {};

namespace {

// Its quotient by -1 does not fit into 32 bits; in plain C++ that division is undefined and ends
// the process on some processors.
constexpr int32_t Least = std::numeric_limits<int32_t>::min();

TEST(Integers, DivideWithoutEverEndingTheProcess) {
    EXPECT_EQ(DivOrZero(-7, 2), -3);
    EXPECT_EQ(DivOrZero(7, 0), 0);
    EXPECT_EQ(DivOrZero(Least, -1), Least);
    // As a signed 32-bit number the divisor would be -1. Taken at its true value it gives 2^40 /
    // (2^32 - 1) = 256, with 256 left over.
    EXPECT_EQ(DivOrZero(int64_t{1} << 40, 0xFFFFFFFFu), 256);
    EXPECT_EQ(DivOrZero(5u, 0xFFFFFFFFu), 0u);
    EXPECT_EQ(ModOrSelf(-7, 2), -1);
    EXPECT_EQ(ModOrSelf(7, 0), 7);
    EXPECT_EQ(ModOrSelf(Least, -1), 0);
    EXPECT_THROW(Div(7, 0), GameLogicException);
    EXPECT_THROW(AddChecked(Least, -1), GameLogicException);
    EXPECT_THROW(At(std::vector<int32_t>{1, 2}, -1), OutOfRangeException);
    EXPECT_THROW(Present(std::shared_ptr<int32_t>()), NullReferenceException);
}

TEST(Text, CountsAndCutsUtf16Units) {
    // The letters take one, two, three, four and one bytes, but 1 + 1 + 1 + 2 + 1 = 6 UTF-16
    // units.
    const std::string text = "a\u00E9\u20AC\U0001F600z";
    EXPECT_EQ(Utf16Length(text), 6u);
    EXPECT_EQ(Utf16Cut(text, 3), "a\u00E9\u20AC");
    // The cut falls between the two halves of the emoji, and the half that remains becomes U+FFFD.
    EXPECT_EQ(Utf16Cut(text, 4), "a\u00E9\u20AC\uFFFD");
    EXPECT_EQ(Utf16Cut(text, 5), "a\u00E9\u20AC\U0001F600");
    EXPECT_EQ(Utf16Cut(text, 60), text);
    EXPECT_EQ(FromUtf16(ToUtf16(text)), text);
    EXPECT_EQ(FromUtf16(u"a\xD83D"), "a\uFFFD");
}

TEST(Text, ReadsBrokenBytesAsOneReplacementEach) {
    // The number is the expected count of UTF-16 units. A bad sequence gives one replacement per
    // byte, so the three bytes of an encoded surrogate give three; in the last case the z after
    // the bad byte survives as the second unit.
    const std::vector<std::pair<std::string, size_t>> broken = {
        {"\x80", 1}, {"\xC0\x80", 2}, {"\xE2\x82", 2}, {"\xED\xA0\x80", 3}, {"\xF4\x90\x80\x80", 4}, {"\xFFz", 2}};
    for (const auto& [bytes, length] : broken) {
        const std::u16string units = ToUtf16(bytes);
        EXPECT_EQ(units.size(), length);
        EXPECT_EQ(units[0], 0xFFFD);
    }
}

TEST(Text, OrdersByUtf16UnitsNotByBytes) {
    // The emoji begins with the unit D83D, which is below FF01. By bytes the order would be the
    // reverse, as F0 is above EF.
    EXPECT_LT(Utf16Compare("\U0001F600", "\uFF01"), 0);
    EXPECT_LT(Utf16Compare("\U0001F600", "\U0001F601"), 0);
    EXPECT_LT(Utf16Compare("Z", "a"), 0);
    EXPECT_LT(Utf16Compare("ab", "abc"), 0);
    EXPECT_EQ(Utf16Compare("\u00E9", "\u00E9"), 0);
}

TEST(Text, IsFoundByItsPlainLetters) {
    // Ł, ø and ß do not split into a plain letter and a mark in Unicode as á and Ё do, so dropping
    // marks alone would not pass. The last case is not valid UTF-8 and has to come back unchanged.
    const std::pair<const char*, const char*> cases[] = {
        {"Los Relámpagos", "los relampagos"},
        {"ŁÓDŹ", "lodz"},
        {"Smørrebrød", "smorrebrod"},
        {"Straße", "strasse"},
        {"Ёлки", "елки"},
        {"\xC3(", "\xC3("},
    };
    for (const auto& [text, plain] : cases) EXPECT_EQ(StringUtils::ForSearching(text), plain);
}

TEST(TextForm, GivesTheTextOfAnyValue) {
    EXPECT_EQ(TextForm("text"), "text");
    EXPECT_EQ(TextForm(true), "True");
    EXPECT_EQ(TextForm(-5), "-5");
    EXPECT_EQ(TextForm(std::optional<std::string>("x")), "x");
    EXPECT_EQ(TextForm(std::optional<int32_t>()), "");
    // A pointer is named after the class it points to, without namespace or const.
    EXPECT_EQ(TextForm(std::make_shared<Oak>()), "Oak");
    EXPECT_EQ(TypeName<std::shared_ptr<const Oak>>(), "Oak");
    EXPECT_EQ(TypeName<std::string>(), "String");
    EXPECT_EQ(TypeName<int32_t>(), "Int32");
}

TEST(Clock, CountsScaledAndPlainFrames) {
    ManualClock clock(0.5);
    const int64_t millis = clock.MonotonicMillis(), ticks = clock.WallTicks();
    clock.BeginFrame();
    // A new scale counts from the next frame: the current one keeps its 0.5, the second takes 0.5
    // * 0.5 = 0.25, and the scaled time becomes 0.75.
    clock.TimeScale = 0.5f;
    EXPECT_EQ(clock.DeltaTime(), 0.5f);
    clock.BeginFrame();
    clock.Advance(10);
    clock.Skip();
    EXPECT_EQ(clock.DeltaTime(), 0.25f);
    EXPECT_EQ(clock.UnscaledDeltaTime(), 0.5f);
    EXPECT_EQ(clock.Time(), 0.75);
    EXPECT_EQ(clock.UnscaledTime(), 1);
    EXPECT_EQ(clock.FrameNumber(), 2);
    // Two frames of 0.5 s and the 10 s of Advance make 11 s, while the frame times above know
    // nothing of those 10 s.
    EXPECT_EQ(clock.MonotonicMillis() - millis, 11'000);
    EXPECT_EQ(clock.WallTicks() - ticks, 11 * Clock::TicksPerSecond);
}

TEST(Event, HandlersMayChangeItWhileItFires) {
    auto event = std::make_unique<Event<>>();
    std::string calls;
    const auto note = [&](char name) { return [&calls, name] { calls += name; }; };
    Subscription removed, added;
    // The first handler cancels one that is still to come and adds another. Neither is called in
    // this round, so only k is noted.
    event->SubscribeForever([&] {
        removed.Cancel();
        added = event->Subscribe(note('a'));
    });
    removed = event->Subscribe(note('r'));
    event->SubscribeForever(note('k'));
    event->Fire();
    EXPECT_EQ(calls, "k");

    // What is kept for the life of the event may belong to its owner, and is not called after them.
    event = std::make_unique<Event<>>();
    // The handler destroys the event, and itself with it, in the middle of Fire, which must then
    // end without touching the handlers left.
    event->SubscribeForever([&] { event.reset(); });
    event->SubscribeForever(note('k'));
    event->Fire();
    EXPECT_EQ(calls, "k");
}

TEST(Color32, RoundsAndLimits) {
    // 0.5 * 255 = 127.5 rounds up to 128, and values outside 0 to 1 go to the nearer end.
    EXPECT_EQ(Color32(Color{0.5f, 2, -1, 1}), Color32(128, 255, 0, 255));
    EXPECT_EQ(Color32(Color(Color32(1, 2, 3, 4))), Color32(1, 2, 3, 4));
}

}  // namespace
}  // namespace morvik
