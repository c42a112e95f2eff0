/*
 * Splits a server's address into host and port, and turns a refusal that names another address
 * into the next target. The target is answered as text and not parsed here. The redirect count
 * lives in RedirectLogic from one connection to the next until Reset() clears it.
 */
#include "net/wire/handshake.h"

#include "core/support/logging.h"
#include "core/support/parse_number.h"

namespace morvik {

namespace {
constexpr std::string_view RedirectPrefix = "try ";
constexpr int32_t MaxRedirects = 3;
}  // namespace

ServerAddress ServerAddress::Parse(std::string_view uri) {
    const auto fail = [&] { return FormatException("Invalid server address " + std::string(uri)); };
    const size_t scheme = uri.find("://");
    if (scheme == std::string_view::npos) throw fail();
    std::string_view authority = uri.substr(scheme + 3);
    authority = authority.substr(0, authority.find_first_of("/?#"));

    // An IPv6 address stands in brackets because of its colons.
    const bool bracketed = authority.starts_with('[');
    const size_t hostEnd = bracketed ? authority.find(']') : authority.find(':');
    ServerAddress address;
    address.Host = authority.substr(bracketed ? 1 : 0, hostEnd - (bracketed ? 1 : 0));
    std::string_view port = hostEnd == std::string_view::npos ? "" : authority.substr(hostEnd + (bracketed ? 1 : 0));
    if (address.Host.empty() || (bracketed && hostEnd == std::string_view::npos)) throw fail();
    if (!port.empty()) {
        // An unreadable number becomes 0 and fails the range check below; without port text the
        // default stays.
        address.Port = ParseNumber<int32_t>(port.substr(1)).value_or(0);
        if (port[0] != ':' || address.Port < 1 || address.Port > 65535) throw fail();
    }
    return address;
}

std::optional<std::string> RedirectLogic::NextTarget(std::exception_ptr& error) {
    if (!error) return std::nullopt;
    std::string target;
    try {
        std::rethrow_exception(error);
    } catch (const IncompatibleProtocolException& refusal) {
        if (!refusal.Message().starts_with(RedirectPrefix)) return std::nullopt;
        target = refusal.Message().substr(RedirectPrefix.size());
    } catch (...) {
        return std::nullopt;
    }
    // Counted before the comparison: the fourth redirect without a Reset() is the first one not
    // followed.
    if (++_redirectCount <= MaxRedirects) {
        Logging::LogInfo("Redirected to " + target);
        return target;
    }
    Logging::LogWarning("Circular redirection to " + target);
    error = std::make_exception_ptr(ConnectionException("api.TooManyRedirects"));
    return std::nullopt;
}

}  // namespace morvik
