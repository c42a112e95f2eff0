#include <gtest/gtest.h>

#include "tests/source_names.h"

namespace morvik {
namespace {

// What the compiler calls for a coroutine.
const std::set<std::string> CalledFromOutside = {"get_return_object", "initial_suspend",     "final_suspend",
                                                 "return_void",       "unhandled_exception", "yield_value"};

// A function without a caller looks alive and is not: something should call it, or it should go.
TEST(Callers, EachFunctionHasOne) {
    const SourceNames program({"src", "server"}), others({"tools", "bench", "tests"});
    for (const auto& [name, place] : program.Functions) {
        const bool isCalled = program.Used.contains(name) || others.Used.contains(name);
        EXPECT_TRUE(isCalled || CalledFromOutside.contains(name)) << place << ": nobody calls " << name;
    }
}

// Nor does a constant count for anything that only a test reads.
TEST(Callers, EachConstantIsUsed) {
    const SourceNames program({"src", "server"});
    for (const auto& [name, place] : program.Constants)
        EXPECT_TRUE(program.Used.contains(name)) << place << ": nobody uses " << name;
}

}  // namespace
}  // namespace morvik
