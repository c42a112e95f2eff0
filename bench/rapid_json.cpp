/*
 * Does RapidJSON's side of the comparisons on the sample documents, parsing text into a DOM or
 * writing a DOM as text. The parsing functions build a new DOM at each call and drop it.
 */
#include "bench/rapid_json.h"

#include <rapidjson/document.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include "bench/sample_data.h"

namespace morvik::bench {

namespace {

rapidjson::Document Parse(const sample::Document& document) {
    rapidjson::Document dom;
    dom.Parse(document.Text.data(), document.Text.size());
    return dom;
}

size_t Write(const rapidjson::Document& dom) {
    rapidjson::StringBuffer buffer;
    rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
    dom.Accept(writer);
    return buffer.GetSize();
}

}  // namespace

size_t RapidJsonParsesPlayer() { return Parse(sample::PlayerDocument()).MemberCount(); }
size_t RapidJsonParsesConfiguration() { return Parse(sample::ConfigurationDocument()).MemberCount(); }

size_t RapidJsonWritesPlayer() {
    // Parsed once and kept, so that after the first call only the writing is timed.
    static const rapidjson::Document dom = Parse(sample::PlayerDocument());
    return Write(dom);
}
size_t RapidJsonWritesConfiguration() {
    static const rapidjson::Document dom = Parse(sample::ConfigurationDocument());
    return Write(dom);
}

}  // namespace morvik::bench
