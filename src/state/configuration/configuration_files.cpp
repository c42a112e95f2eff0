/*
 * Reads the default configuration from a folder that holds one JSON file for each part, named
 * after the part, and calculates the ids once all parts are set. The other readers and writers
 * throw an Exception when called.
 */
#include "state/configuration/configuration_files.h"

#include <fstream>
#include <iterator>

#include "core/json/json_text.h"
#include "core/support/errors.h"

namespace morvik {

void WriteBinary(const ClientConfigAndId&, const std::string&, bool) { throw Exception("not built yet"); }
ClientConfigAndId ReadBinary(const std::string&) { throw Exception("not built yet"); }
ClientConfigAndId DecodeCompressedBinary(std::span<const uint8_t>) { throw Exception("not built yet"); }
ClientConfigAndId ReadCachedParts(const std::string&) { throw Exception("not built yet"); }
void WriteCachedParts(const ClientConfigAndId&, const std::string&) { throw Exception("not built yet"); }
ClientConfigAndId ReadDefaultConfigAndId(const std::string& folder) {
    ClientConfigAndId configuration;
    for (const ConfigPartId part : ClientConfigAndId::AllPartIds) {
        const std::string path = folder + "/" + NameOf(part) + ".json";
        std::ifstream file(path, std::ios::binary);
        const std::string text(std::istreambuf_iterator<char>(file), {});
        // Catches a file that could not be opened. An empty one passes and is left to ParseJson to
        // judge.
        if (!file) throw InputOutputException("Cannot read " + path);
        try {
            configuration.SetPart(part, ParseJson(text));
        } catch (const FormatException& error) {
            // The parser sees only the text, so the path is added here to tell which part is
            // malformed.
            throw FormatException(path + ", " + error.Message());
        }
    }
    // Only after the loop, when no part is still to be set.
    configuration.CalculateIds();
    return configuration;
}
void WriteDefaultConfiguration(const ClientConfigAndId&, const std::string&) { throw Exception("not built yet"); }

}  // namespace morvik
