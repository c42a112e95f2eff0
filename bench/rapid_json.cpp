#include "bench/rapid_json.h"

#include <rapidjson/document.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include "bench/sample_data.h"

namespace morvik::bench {

namespace {

size_t Parse(const sample::Document& document) {
    rapidjson::Document dom;
    dom.Parse(document.Text.data(), document.Text.size());
    return dom.MemberCount();
}

void ParseInto(rapidjson::Document& dom, const sample::Document& document) {
    dom.Parse(document.Text.data(), document.Text.size());
}

size_t Write(const rapidjson::Document& dom) {
    rapidjson::StringBuffer buffer;
    rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
    dom.Accept(writer);
    return buffer.GetSize();
}

}  // namespace

size_t RapidJsonParsesPlayer() { return Parse(sample::PlayerDocument()); }
size_t RapidJsonParsesConfiguration() { return Parse(sample::ConfigurationDocument()); }

size_t RapidJsonWritesPlayer() {
    static rapidjson::Document dom;
    if (dom.IsNull()) ParseInto(dom, sample::PlayerDocument());
    return Write(dom);
}
size_t RapidJsonWritesConfiguration() {
    static rapidjson::Document dom;
    if (dom.IsNull()) ParseInto(dom, sample::ConfigurationDocument());
    return Write(dom);
}

}  // namespace morvik::bench
