#include "client/services/links/deep_link.h"

#include <algorithm>
#include <cctype>
#include <cstdint>
#include <cstdlib>

using namespace morvik;

// Whatever a link holds, nothing comes out of it but the seven letters and digits of an invite.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const DeepLink link({reinterpret_cast<const char*>(data), size});
    const std::string code = link.Data.value_or("");
    if (link.IsValid() != link.Data.has_value()) std::abort();
    if (code.size() != (link.Type == DeepLinkType::Invite ? 7u : 0u)) std::abort();
    if (!std::all_of(code.begin(), code.end(), [](unsigned char c) { return std::isalnum(c); })) std::abort();
    return 0;
}
