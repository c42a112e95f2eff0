#include "core/json/eva/eva3.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "core/support/errors.h"

using namespace morvik;

// The messages of one connection, each behind a byte with its length. What can be read travels on to another client
// without a change.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    Eva3ToJson decoder, nextDecoder;
    JsonToEva3 encoder;
    static std::vector<uint8_t> buffer(1 << 17);
    const auto encode = [](IEncoder& with, const JsonNode& json) {
        const size_t written = with.Encode(buffer, json);
        return std::vector(buffer.begin(), buffer.begin() + static_cast<ptrdiff_t>(written));
    };
    JsonToEva1 plain;
    for (size_t at = 0; at < size;) {
        const size_t length = std::min<size_t>(data[at], size - at - 1);
        at++;
        JsonNode json;
        try {
            json = decoder.Decode({data + at, length});
        } catch (const ProtocolException&) {
            return 0;
        } catch (const InputOutputException&) {
            return 0;
        }
        at += length;
        const JsonNode received = nextDecoder.Decode(encode(encoder, json));
        if (encode(plain, received) != encode(plain, json)) std::abort();
    }
    return 0;
}
