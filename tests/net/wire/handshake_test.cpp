/*
 * Checks the two steps that lead a client to its server: splitting an address into host and port,
 * and taking the next address from a refusal, for a limited number of redirects in a row.
 */
#include "net/wire/handshake.h"

#include <gtest/gtest.h>

namespace morvik {
namespace {

TEST(ServerAddress, ParsesHostAndPort) {
    // A missing port becomes 8443, and the brackets around an IPv6 host are dropped. Ports 0 and
    // 65536 lie just outside the valid range.
    const struct {
        const char* Uri;
        const char* Expected;
    } cases[] = {
        {"morlink://other:8443/", "other 8443"},
        {"morlink://other", "other 8443"},
        {"morlink://10.0.0.1:99?x", "10.0.0.1 99"},
        {"morlink://[::1]:7/", "::1 7"},
        {"morlink://[::1]", "::1 8443"},
        {"other:8443", "invalid"},
        {"morlink://:8443", "invalid"},
        {"morlink://other:", "invalid"},
        {"morlink://other:0", "invalid"},
        {"morlink://other:65536", "invalid"},
        {"morlink://other:8x", "invalid"},
        {"morlink://[::1", "invalid"},
        {"", "invalid"},
    };
    for (const auto& [uri, expected] : cases) {
        // Stays "invalid" when Parse throws a FormatException; any other exception fails the test.
        std::string actual = "invalid";
        try {
            const ServerAddress address = ServerAddress::Parse(uri);
            actual = address.Host + " " + std::to_string(address.Port);
        } catch (const FormatException&) {
        }
        EXPECT_EQ(actual, expected) << uri;
    }
}

TEST(RedirectLogic, FollowsThreeInARow) {
    const std::exception_ptr redirect =
        std::make_exception_ptr(IncompatibleProtocolException("try morlink://other:8443/"));
    RedirectLogic logic;
    std::exception_ptr error = redirect;
    // The error is passed by reference and may be replaced. Three calls give the target; the
    // fourth gives none and puts api.TooManyRedirects in its place, until Reset starts the count
    // again.
    for (int i = 0; i < 3; i++) EXPECT_EQ(logic.NextTarget(error), "morlink://other:8443/");
    EXPECT_EQ(logic.NextTarget(error), std::nullopt);
    try {
        std::rethrow_exception(error);
    } catch (const ConnectionException& tooMany) {
        EXPECT_EQ(tooMany.Message(), "api.TooManyRedirects");
    }
    logic.Reset();
    error = redirect;
    EXPECT_NE(logic.NextTarget(error), std::nullopt);

    // No error at all, a refusal that names no address, and an exception of another class whose
    // text starts with "try": none is a redirect, and each must come back untouched.
    for (const std::exception_ptr& other :
         {std::exception_ptr(), std::make_exception_ptr(IncompatibleProtocolException("too old")),
          std::make_exception_ptr(ProtocolException("try this"))}) {
        error = other;
        EXPECT_EQ(logic.NextTarget(error), std::nullopt);
        EXPECT_EQ(error, other);
    }
}

}  // namespace
}  // namespace morvik
