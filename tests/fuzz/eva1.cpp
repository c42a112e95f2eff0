/*
 * Feeds arbitrary bytes to the decoder; a refusal with one of the two known exceptions is fine,
 * and anything else that goes wrong ends the run.
 */
#include "core/json/eva/eva1.h"

#include <cstdlib>
#include <vector>

#include "core/support/errors.h"

using namespace morvik;

// Whatever can be read is written and read again without a change.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const auto encode = [&](const JsonNode& json) {
        std::vector<uint8_t> bytes(2 * size);
        bytes.resize(JsonToEva1().Encode(bytes, json));
        return bytes;
    };
    JsonNode json;
    try {
        json = Eva1ToJson().Decode({data, size});
    } catch (const ProtocolException&) {
        return 0;
    } catch (const InputOutputException&) {
        return 0;
    }
    const std::vector<uint8_t> written = encode(json);
    // Compares the two writings, not the input. An exception here is not caught and counts as a
    // failure.
    if (encode(Eva1ToJson().Decode(written)) != written) std::abort();
    return 0;
}
