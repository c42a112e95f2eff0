/*
 * Checks what an exception tells about the calls and causes behind it. One test throws through a
 * frame of GLH and compares the shortened stack trace with the base class's full one. The other
 * wraps one exception in another and reads the text from the outermost to the innermost.
 */
#include "core/support/errors.h"

#include <gmock/gmock.h>

#include <new>

namespace morvik {

// Stands for the assertion routines, whose own frames nobody wants to see.
class GLH {
public:
    [[gnu::noinline]] static void Assert(bool condition) {
        if (!condition) throw GameLogicException("broken rule");
    }
};

// The rule that fails.
[[gnu::noinline]] void StartForge() {
    GLH::Assert(false);
    asm volatile("");  // keeps the call from becoming a jump
}

namespace {

using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

TEST(Exception, TellsTheCallsThatLedToIt) {
    try {
        StartForge();
        FAIL();
    } catch (const GameLogicException& error) {
        EXPECT_THAT(error.StackTrace(), StartsWith("at morvik::StartForge (errors_test.cpp:"));
        EXPECT_THAT(error.StackTrace(), Not(HasSubstr("GLH")));
        // The qualified call takes the base class's version, which still begins with the GLH
        // frame. This proves that the frame was there to be left out.
        EXPECT_THAT(error.Exception::StackTrace(), StartsWith("at morvik::GLH::Assert (errors_test.cpp:"));
    }
}

TEST(Exception, TellsItsCauses) {
    const FormatException cause("line 3", std::make_exception_ptr(std::bad_alloc()));
    // The chain is three deep: ProtocolException, FormatException, bad_alloc. InnermostMessage has
    // to follow it to its end.
    const ProtocolException error("unreadable", std::make_exception_ptr(cause));
    const std::string text = ToFullString(error);
    EXPECT_THAT(text, StartsWith("ProtocolException: unreadable\nat "));
    EXPECT_THAT(text, HasSubstr("\nCaused by:\nFormatException: line 3\nat "));
    EXPECT_THAT(text, HasSubstr("\nCaused by:\nbad_alloc: std::bad_alloc\n"));
    EXPECT_EQ(InnermostMessage(error), "std::bad_alloc");
}

}  // namespace
}  // namespace morvik
