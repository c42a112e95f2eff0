/*
 * Reads and writes the configuration on disk: cached files for single parts with a checksum beside
 * each, one binary record that may be gzipped, and the JSON folders of authors. The binary forms
 * share one way in, from the file through an optional gunzip and Eva1 to ClientConfigAndId. The
 * authored form is read and hashed part by part, then tested as a whole by RefuseContradictions.
 * The cache functions log a bad part and go on, while the other readers throw.
 */
#include "rules/configuration/configuration_files.h"

#include <zlib.h>

#include <map>

#include "core/json/authored_json.h"
#include "core/json/eva/eva1.h"
#include "core/json/json_handler.h"
#include "core/support/checksum.h"
#include "core/support/files.h"
#include "core/support/logging.h"
#include "rules/configuration/contradictions.h"

namespace morvik {

namespace {

// 8 MiB, the room for one record before compression, both in writing and in unpacking.
constexpr size_t MaxEncodedSize = 8'388'608;

// Memory that costs nothing before it is written.
class Buffer {
public:
    explicit Buffer(size_t size) : _bytes(std::make_unique_for_overwrite<uint8_t[]>(size)), _size(size) {}

    std::span<uint8_t> Bytes() const { return {_bytes.get(), _size}; }
    // Shortens what Bytes shows and frees nothing; the size must not exceed the one allocated.
    void Cut(size_t size) { _size = size; }

private:
    std::unique_ptr<uint8_t[]> _bytes;
    size_t _size;
};

// zlib takes 16 on top of the window bits as the sign for the gzip format: 15 + 16 = 31.
constexpr int GzipFormat = MAX_WBITS + 16;

Buffer Gzip(std::span<uint8_t> data) {
    z_stream stream{};
    if (deflateInit2(&stream, Z_BEST_COMPRESSION, Z_DEFLATED, GzipFormat, MAX_MEM_LEVEL, Z_DEFAULT_STRATEGY) != Z_OK) {
        throw std::bad_alloc();
    }
    // Asked after the stream is set up, so that the bound covers these settings; with that much
    // room one call with Z_FINISH packs everything.
    Buffer packed(deflateBound(&stream, data.size()));
    stream.next_in = data.data();
    stream.avail_in = static_cast<uInt>(data.size());
    stream.next_out = packed.Bytes().data();
    stream.avail_out = static_cast<uInt>(packed.Bytes().size());
    deflate(&stream, Z_FINISH);
    packed.Cut(stream.total_out);
    deflateEnd(&stream);
    return packed;
}

Buffer Gunzip(std::span<const uint8_t> packed) {
    z_stream stream{};
    if (inflateInit2(&stream, GzipFormat) != Z_OK) throw std::bad_alloc();
    Buffer data(MaxEncodedSize);
    stream.next_in = const_cast<uint8_t*>(packed.data());
    stream.avail_in = static_cast<uInt>(packed.size());
    stream.next_out = data.Bytes().data();
    stream.avail_out = static_cast<uInt>(data.Bytes().size());
    // All input and all room are offered at once, so anything but Z_STREAM_END means data that is
    // cut off, damaged or longer than 8 MiB unpacked. The throw waits until inflateEnd has freed
    // the stream.
    const int result = inflate(&stream, Z_FINISH);
    data.Cut(stream.total_out);
    inflateEnd(&stream);
    if (result != Z_STREAM_END) throw ProtocolException("Damaged or too long gzip data");
    return data;
}

std::span<const uint8_t> BytesOf(std::string_view text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}
std::string_view TextOf(std::span<const uint8_t> bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

std::string ReadExisting(const std::string& path) {
    std::optional<std::string> content = ReadFile(path);
    if (!content) throw InputOutputException("There is no file " + path);
    return std::move(*content);
}

template <class Decode>
ClientConfigAndId ReadRecord(const std::string& path, const Decode& decode) {
    // Outside the try, as its error already names the path.
    const std::string content = ReadExisting(path);
    try {
        return JsonHandler::Read<ClientConfigAndId>(decode(BytesOf(content)));
    } catch (const Exception& error) {
        throw ProtocolException("Cannot read " + path + ": " + error.Message(), std::current_exception());
    }
}

std::string_view BehindFirstStep(std::string_view path) {
    const size_t dot = path.find('.');
    return dot == path.npos ? "" : path.substr(dot + 1);
}

}  // namespace

void WriteBinary(const ClientConfigAndId& data, const std::string& filePath, bool compress) {
    Buffer encoded(MaxEncodedSize);
    encoded.Cut(JsonToEva1().Encode(encoded.Bytes(), JsonHandler::Write(data)));
    WriteFile(filePath, TextOf((compress ? Gzip(encoded.Bytes()) : std::move(encoded)).Bytes()));
}

ClientConfigAndId ReadBinary(const std::string& filePath) {
    return ReadRecord(filePath, [](std::span<const uint8_t> bytes) { return Eva1ToJson().Decode(bytes); });
}

ClientConfigAndId ReadCompressedBinary(const std::string& filePath) {
    return ReadRecord(filePath,
                      [](std::span<const uint8_t> bytes) { return Eva1ToJson().Decode(Gunzip(bytes).Bytes()); });
}

ClientConfigAndId ReadCachedParts(const std::string& folder) {
    ClientConfigAndId parts;
    for (const ConfigPartId part : ClientConfigAndId::AllPartIds) {
        try {
            const std::string path = folder + "/" + NameOf(part);
            // A missing checksum file reads as no value, which differs from any checksum, so the
            // part is refused.
            if (ChecksumOf(ReadExisting(path)) != ReadFile(path + ".checksum")) {
                throw FormatException(path + " does not match its checksum");
            }
            parts.Merge(ReadBinary(path));
        } catch (const Exception& error) {
            Logging::LogException("Failed to read config part " + NameOf(part) + ", exception follows", error);
        }
    }
    return parts;
}

void WriteCachedParts(const ClientConfigAndId& parts, const std::string& folder) {
    for (const auto& [part, single] : parts.Explode()) {
        try {
            const std::string path = folder + "/" + NameOf(part);
            WriteBinary(single, path, false);
            // The checksum comes last. If the work stops between the two files, the old checksum
            // does not fit a changed part, and ReadCachedParts leaves that part out.
            WriteFile(path + ".checksum", ChecksumOf(ReadExisting(path)));
        } catch (const Exception& error) {
            Logging::LogException("Failed to write config part " + NameOf(part) + ", exception follows", error);
        }
    }
}

ClientConfigAndId WithHouseRules(ClientConfigAndId kept) {
    JsonNode logic = kept.OtherConfig.GetField("logic");
    // The field's presence decides, whatever its value, so a second call changes nothing.
    if (logic.FindField("houseRules")) return kept;
    logic.SetField("houseRules", JsonNode(true));
    JsonNode talents = logic.GetField("heroClass");
    talents.SetField("talentsFromPromotion", JsonNode(4));  // it was so without a rule
    logic.SetField("heroClass", std::move(talents));
    kept.OtherConfig.SetField("logic", std::move(logic));
    return kept;
}

ClientConfigAndId ReadDefaultConfigAndId(const std::string& folder, const std::string& additions, int64_t gameTime) {
    // In seconds, with years of 365 days. A gameTime of 900,000,000 is cut to 28 whole years,
    // 883,008,000; the default 0 is raised to 27 years.
    constexpr int64_t year = 365 * 86'400, first = 27 * year;
    const int64_t today = std::max(first, gameTime / year * year);
    ClientConfigAndId configuration;
    // Outlives the loop because a contradiction found at the end is still traced to its file and
    // line.
    std::map<std::string, AuthoredJson> sources;
    const auto refuse = [&](const std::string& part, std::string_view path, const std::string& message) {
        throw FormatException((path.empty() ? folder + "/" + part : sources.at(part).PlaceOf(path)) + ": " + message);
    };
    for (const ConfigPartId part : ClientConfigAndId::AllPartIds) {
        AuthoredJson& source = sources.emplace(NameOf(part), today).first->second;
        source.AddFolder(folder + "/" + NameOf(part));
        if (!additions.empty()) source.AddFolder(additions + "/" + NameOf(part));
        try {
            // In force to the end of the try block, and so while CalculateIds reads the part into
            // its classes.
            const StrictReading strict;
            ClientConfigAndId single;
            single.SetPart(part, source.Tree());
            single.CalculateIds();
            configuration.Merge(single);
        } catch (const JsonException& error) {
            // This path begins with the mapper's key, such as "battleConfig", so the part's name
            // comes from the loop.
            refuse(NameOf(part), BehindFirstStep(error.Path()), error.Message());
        }
    }
    try {
        RefuseContradictions(configuration);
    } catch (const JsonException& error) {
        // Here the first step is the part's own name, which finds its source.
        refuse(error.Path().substr(0, error.Path().find('.')), BehindFirstStep(error.Path()), error.Message());
    }
    return configuration;
}

}  // namespace morvik
