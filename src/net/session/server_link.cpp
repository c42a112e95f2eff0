/*
 * Throws an Exception for TCP links, whatever authentication is passed.
 */
#include "net/session/server_link.h"

#include "core/support/errors.h"

namespace morvik {

LinkMakers LinkMakers::Tcp(std::shared_ptr<const VerifyingTlsAuthentication>) { throw Exception("not built yet"); }

}  // namespace morvik
