/*
 * Packs many files into one and reads them back by name. Pack() lays out header, index and data;
 * BundleFile checks header and index once on opening, and the bytes of a file only when that file
 * is read. Bundle::Open() wraps a BundleFile in a reading function for an AssetSource, which then
 * answers the requests for assets. Damage is thrown as an exception inside and becomes a log line,
 * a null or a text at the public functions, except in Write(), which throws.
 */
#include "engine/assets/bundle.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#include <zlib.h>

#include <filesystem>

#include "core/support/errors.h"
#include "engine/device/device.h"
#include "engine/device/engine_log.h"

namespace morvik::engine {

namespace {

// A bundle file: this header, the index, the files one behind the other. Numbers are little-endian.
struct Header {
    char Magic[8];    // with the format's version
    uint64_t Length;  // of the whole file
    uint32_t IndexLength;
    uint32_t IndexChecksum;
};
// Eight bytes without a terminator, so they are compared by memcmp. A change to Header or Entry
// needs another last byte here, or files of the old layout would be misread instead of refused.
constexpr char Magic[8] = {'M', 'O', 'R', 'V', 'B', 'N', 'D', 1};

// In the index, each followed by its name.
struct Entry {
    // Counted from the start of the file, with header and index included.
    uint64_t Offset;
    uint32_t StoredLength;  // deflated, unless that is no shorter
    uint32_t Length;
    uint32_t Checksum;  // of the stored bytes
    uint32_t NameLength;
};

// The CRC-32 of zlib: it finds accidental damage.
uint32_t Checksum(std::string_view bytes) {
    return static_cast<uint32_t>(crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size()));
}

// Copies the value as it lies in memory, so T must be trivially copyable and without padding.
// Header and Entry are 24 bytes each, with no gaps.
template <class T>
void AppendRaw(std::string& bytes, const T& value) {
    bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
}

// Reads are independent of each other: any thread may read at any time.
class BundleFile {
public:
    explicit BundleFile(const std::string& path) : _file(open(path.c_str(), O_RDONLY | O_CLOEXEC)) {
        if (_file < 0) throw InputOutputException(std::strerror(errno));
        // The destructor does not run when a constructor throws, so the file is closed here.
        try {
            ReadIndex();
        } catch (...) {
            close(_file);
            throw;
        }
    }
    ~BundleFile() { close(_file); }
    BundleFile(const BundleFile&) = delete;

    // Throws for an unknown name, too. The checksum is that of the stored bytes, so damage is
    // found before anything is inflated.
    std::string Read(const std::string& name) const {
        const Entry& entry = _entries.at(name);
        std::string stored = ReadRaw(entry.Offset, entry.StoredLength);
        if (Checksum(stored) != entry.Checksum) throw InputOutputException("Wrong checksum");
        // Pack() keeps a deflated form only when it is shorter, so equal lengths mean plain bytes.
        // An empty file has 0 for both and ends here.
        if (entry.StoredLength == entry.Length) return stored;
        std::string plain(entry.Length, '\0');
        uLongf length = entry.Length;
        const int result = uncompress(reinterpret_cast<Bytef*>(plain.data()), &length,
                                      reinterpret_cast<const Bytef*>(stored.data()), entry.StoredLength);
        if (result != Z_OK || length != entry.Length) throw InputOutputException("Wrong deflated data");
        return plain;
    }

    std::vector<std::string> Names() const {
        std::vector<std::string> names;
        for (const auto& [name, entry] : _entries) names.push_back(name);
        return names;
    }

private:
    void ReadIndex() {
        struct stat about {};
        fstat(_file, &about);
        const auto length = static_cast<uint64_t>(about.st_size);
        Header header{};
        if (length < sizeof header) throw InputOutputException("It is cut short");
        std::memcpy(&header, ReadRaw(0, sizeof header).data(), sizeof header);
        if (std::memcmp(header.Magic, Magic, sizeof Magic) != 0)
            throw InputOutputException("It is no bundle of this format");
        if (header.Length != length) throw InputOutputException("It is cut short");
        // Cannot wrap below zero: the length was found to be at least that of a header.
        if (header.IndexLength > length - sizeof header) throw InputOutputException("Wrong index");
        const std::string index = ReadRaw(sizeof header, header.IndexLength);
        if (Checksum(index) != header.IndexChecksum) throw InputOutputException("Wrong index");
        for (size_t at = 0; at < index.size();) {
            Entry entry{};
            if (index.size() - at < sizeof entry) throw InputOutputException("Wrong index");
            std::memcpy(&entry, index.data() + at, sizeof entry);
            at += sizeof entry;
            // Deflated data grows by a factor of 1032 at most: no more memory is taken for a wrong length.
            const bool valid = entry.NameLength <= index.size() - at && entry.Offset <= length &&
                               entry.StoredLength <= length - entry.Offset && entry.StoredLength <= entry.Length &&
                               entry.Length / 1032 <= entry.StoredLength;
            // The bounds are written as subtractions because a sum with a wrong 64-bit offset
            // could overflow and pass. For the factor, 4 stored bytes may claim a length of 5000
            // (5000 / 1032 is 4) but not 6000 (which gives 5).
            if (!valid) throw InputOutputException("Wrong index");
            _entries.emplace(index.substr(at, entry.NameLength), entry);
            at += entry.NameLength;
        }
    }

    // pread takes the offset as an argument and leaves the shared file position alone, which is
    // what lets threads read side by side. It may deliver less than asked for, hence the loop; 0
    // means that the file ended early.
    std::string ReadRaw(uint64_t offset, size_t length) const {
        std::string bytes(length, '\0');
        for (size_t done = 0; done < length;) {
            const ssize_t got = pread(_file, bytes.data() + done, length - done, static_cast<off_t>(offset + done));
            if (got < 0 && errno == EINTR) continue;
            if (got < 0) throw InputOutputException(std::strerror(errno));
            if (got == 0) throw InputOutputException("It is cut short");
            done += static_cast<size_t>(got);
        }
        return bytes;
    }

    int _file;
    std::map<std::string, Entry> _entries;
};

void ReportDamage(const std::string& path, const std::exception& error) {
    EngineLog::Write(LogKind::Error, "Cannot read bundle " + path + ": " + error.what());
}

}  // namespace

std::shared_ptr<Bundle> Bundle::Open(const std::string& file) {
    // The "/" operator drops its left side when the right one is a full path.
    const std::string path = std::filesystem::path(Folders::Packaged()) / file;
    try {
        const auto bundle = std::make_shared<BundleFile>(path);
        // Holds the BundleFile by shared pointer, so the file stays open as long as a copy of this
        // function exists. A damaged file inside is logged and answered with false; the others
        // remain readable.
        const auto read = [bundle, path](const std::string& name, std::string& bytes) {
            try {
                bytes = bundle->Read(name);
                return true;
            } catch (const std::exception& error) {
                ReportDamage(path + "/" + name, error);
                return false;
            }
        };
        return std::make_shared<Bundle>(std::make_shared<AssetSource>(bundle->Names(), read, false));
    } catch (const std::exception& error) {
        ReportDamage(path, error);
        return nullptr;
    }
}

std::shared_ptr<Bundle> Bundle::OpenIfThere(const std::string& path) {
    std::error_code ignored;
    return std::filesystem::exists(path, ignored) ? Open(path) : nullptr;
}

// The prefix alone is too wide: for "jungle" it also finds "jungles", which goes here because an
// "s" follows the name. "jungle" itself, "jungle/ground" and "jungle_Sky" stay. The size is
// compared first, so the character after the name exists when it is looked at.
std::vector<std::string> Bundle::WithSubAssets(const AssetKind& kind, std::string_view name) const {
    std::vector<std::string> names = _assets->Beginning(kind, std::string(name));
    std::erase_if(names, [name](const std::string& found) {
        if (name.empty()) return found.starts_with("art/");  // the pages behind the sprites
        return found.size() > name.size() && found[name.size()] != '/' && found[name.size()] != '_';
    });
    return names;
}

std::shared_ptr<AssetsLoad<Asset>> Bundle::LoadAsync(const std::vector<const AssetKind*>& kinds,
                                                     std::string_view name) const {
    std::vector<std::pair<const AssetKind*, std::string>> wanted;
    for (const AssetKind* kind : kinds) {
        for (std::string& found : WithSubAssets(*kind, name)) wanted.emplace_back(kind, std::move(found));
    }
    auto load = std::make_shared<AssetsLoad<Asset>>();
    // The full count is set before the first load starts. A load may finish at once, and a count
    // that grew along the way could reach 0 too early. With nothing wanted it is 0, and the
    // operation is done from the start.
    load->Waiting = wanted.size();
    load->Results.resize(wanted.size());
    for (size_t i = 0; i < wanted.size(); i++) {
        _assets->LoadAsync(*wanted[i].first, wanted[i].second, [load, i](std::shared_ptr<Asset> asset) {
            load->Results[i] = std::move(asset);
            // Missing assets are taken out only after the last answer: earlier, the indexes held
            // by the other callbacks would shift.
            if (--load->Waiting == 0) std::erase(load->Results, nullptr);
        });
    }
    return load;
}

void Bundle::Write(const std::string& file, const std::map<std::string, std::string>& assets) {
    std::map<std::string, std::string> files;
    for (const auto& [name, path] : assets) {
        if (!ReadFile(path, files[name])) throw InputOutputException("Cannot read " + path);
    }
    if (!WriteFile(file, Pack(files))) throw InputOutputException("Cannot write " + file);
}

// Offsets count from the start of the file, so the index's length has to be known before the first
// entry is written. For "a" and "bc" the index takes 25 + 26 = 51 bytes; the data of "a" starts at
// 24 + 51 = 75, and if it is 5 bytes long, that of "bc" at 80.
std::string Bundle::Pack(const std::map<std::string, std::string>& files) {
    std::string index, data;
    size_t indexLength = 0;
    for (const auto& [name, plain] : files) indexLength += sizeof(Entry) + name.size();
    for (const auto& [name, plain] : files) {
        // The worst case for this size, so one call has room enough; afterwards the variable holds
        // the true length.
        uLongf deflated = compressBound(plain.size());
        std::string stored(deflated, '\0');
        compress2(reinterpret_cast<Bytef*>(stored.data()), &deflated, reinterpret_cast<const Bytef*>(plain.data()),
                  plain.size(), Z_BEST_SPEED);
        stored.resize(deflated);
        if (stored.size() >= plain.size()) stored = plain;
        AppendRaw(index,
                  Entry{sizeof(Header) + indexLength + data.size(), static_cast<uint32_t>(stored.size()),
                        static_cast<uint32_t>(plain.size()), Checksum(stored), static_cast<uint32_t>(name.size())});
        index += name;
        data += stored;
    }
    Header header{};
    std::memcpy(header.Magic, Magic, sizeof Magic);
    header.Length = sizeof header + index.size() + data.size();
    header.IndexLength = static_cast<uint32_t>(index.size());
    header.IndexChecksum = Checksum(index);
    std::string bytes;
    AppendRaw(bytes, header);
    return bytes + index + data;
}

// Opens the file for itself and shares nothing with bundles in use. Each file is read and inflated
// just for the checks on the way; the text of the first error is the answer.
std::string Bundle::Check(const std::string& file) {
    try {
        const BundleFile bundle(file);
        for (const std::string& name : bundle.Names()) bundle.Read(name);
        return {};
    } catch (const std::exception& error) {
        return error.what();
    }
}

}  // namespace morvik::engine
