/*
 * Measures how fast sample documents are decoded from the Eva formats and written as Eva1, against
 * RapidJSON parsing or writing the same documents. The document's source is a template argument,
 * so each combination becomes a plain function for the table, with statics of its own that are
 * prepared in the first call.
 */
#include <vector>

#include "bench/figures.h"
#include "bench/rapid_json.h"
#include "bench/sample_data.h"
#include "core/json/eva/eva3.h"

namespace morvik {

namespace {

// A connection over which the document has come once: keys have their numbers in Eva3.
template <class Encoder, class Decoder>
struct Receiver {
    // The length of the JSON text serves as the buffer's size, so an encoding must not be longer
    // than the text.
    explicit Receiver(const sample::Document& document) : Bytes(document.Text.size()) {
        Encoder encoder;
        Decode.Decode(std::span(Bytes).first(encoder.Encode(Bytes, document.Tree)));
        // The same encoder encodes again, now with what it has kept from the first time, and the
        // decoder has seen that first message. The order matters: these bytes are for a decoder
        // that knows the earlier ones. Encode still has the full buffer, as its result is needed
        // before the resize.
        Bytes.resize(encoder.Encode(Bytes, document.Tree));
    }
    std::vector<uint8_t> Bytes;
    Decoder Decode;
};

template <class Encoder, class Decoder, const sample::Document& (*Source)()>
JsonNode Decode() {
    static Receiver<Encoder, Decoder> receiver(Source());
    return receiver.Decode.Decode(receiver.Bytes);
}

template <const sample::Document& (*Source)()>
size_t WriteEva1() {
    static std::vector<uint8_t> buffer(Source().Text.size());
    // A new encoder per call, so nothing is carried over from the previous write; just the buffer
    // is reused.
    return JsonToEva1().Encode(buffer, Source().Tree);
}

const bench::Figure Figures[] = {
    {"decode a player's state from Eva1 : RapidJSON parses it", 0.5,
     Decode<JsonToEva1, Eva1ToJson, sample::PlayerDocument>, bench::RapidJsonParsesPlayer},
    {"decode a configuration from Eva1 : RapidJSON parses it", 0.5,
     Decode<JsonToEva1, Eva1ToJson, sample::ConfigurationDocument>, bench::RapidJsonParsesConfiguration},
    {"decode a player's state from Eva3 : RapidJSON parses it", 0.5,
     Decode<JsonToEva3, Eva3ToJson, sample::PlayerDocument>, bench::RapidJsonParsesPlayer},
    {"decode a configuration from Eva3 : RapidJSON parses it", 0.5,
     Decode<JsonToEva3, Eva3ToJson, sample::ConfigurationDocument>, bench::RapidJsonParsesConfiguration},
    {"write a player's state as Eva1 : RapidJSON writes it", 1, WriteEva1<sample::PlayerDocument>,
     bench::RapidJsonWritesPlayer},
    {"write a configuration as Eva1 : RapidJSON writes it", 1, WriteEva1<sample::ConfigurationDocument>,
     bench::RapidJsonWritesConfiguration},
};

}  // namespace

}  // namespace morvik
