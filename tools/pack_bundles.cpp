// pack_bundles SOURCE PARTS PACKAGED HOSTED
//
// Makes the bundles of SOURCE (assets/bundles/README.md), with the pictures and sounds that were made of it in
// PARTS/art and PARTS/sound. The two lists and the internal bundles go into PACKAGED, all others into HOSTED. A
// bundle's version is a checksum of what it holds, so that a device never takes an old download for a changed bundle.

#include <fnmatch.h>
#include <zlib.h>

#include <algorithm>
#include <filesystem>
#include <iostream>
#include <map>
#include <set>
#include <sstream>

#include "core/json/json_text.h"
#include "core/support/errors.h"
#include "core/support/files.h"
#include "engine/assets/bundle.h"
#include "tools/bundle_names.h"

namespace morvik {
namespace {

namespace fs = std::filesystem;

// What one bundle will hold. The files are kept sorted by name, so the checksum does not depend on
// the order in which the file system lists a folder. Place is that of the file gathered last, and
// later steps read just its Kind and Id.
struct Contents {
    BundlePlace Place;
    std::map<std::string, std::string> Files;  // name, bytes
};
using Bundles = std::map<std::string, Contents>;

// Gives paths relative to the folder, in no fixed order. A folder that does not exist counts as
// empty, so PARTS/art may be absent.
std::vector<std::string> FilesBelow(const fs::path& folder) {
    std::vector<std::string> files;
    if (!fs::exists(folder)) return files;
    for (const auto& entry : fs::recursive_directory_iterator(folder)) {
        if (entry.is_regular_file()) files.push_back(entry.path().lexically_relative(folder));
    }
    return files;
}

std::string ReadPart(const fs::path& file) {
    const std::optional<std::string> bytes = ReadFile(file);
    if (!bytes) throw InputOutputException("There is no " + file.string());
    return *bytes;
}

// The search starts over after each replacement, so an id must not contain "{ID}" itself or the
// loop would not end. "{ID}.json" with the id "7" becomes "7.json".
std::string WithId(std::string text, const std::string& id) {
    for (size_t at; (at = text.find("{ID}")) != text.npos;) text.replace(at, 4, id);
    return text;
}

// Gives a copy of one shared file to each bundle of the same kind, with the bundle's id put into
// name and text. Since emplace keeps what is there, a bundle's own file of that name wins.
void AddFilesOfEach(Bundles& bundles, const BundlePlace& place, const std::string& text) {
    for (auto& [name, contents] : bundles) {
        if (contents.Place.Kind != place.Kind) continue;
        contents.Files.emplace(WithId(place.File, contents.Place.Id), WithId(text, contents.Place.Id));
    }
}

Bundles Gather(const fs::path& source, const fs::path& parts) {
    Bundles bundles;
    std::vector<std::string> ofEach;
    for (const std::string& file : FilesBelow(source)) {
        // A file directly in SOURCE, such as internal.txt, belongs to no bundle.
        if (file.find('/') == file.npos) continue;
        const BundlePlace place = PlaceInBundle(file);
        if (place.Id == "each") {
            // Held back until the loop has ended, since only then are all the bundles that SOURCE
            // makes known.
            ofEach.push_back(file);
            continue;
        }
        if (place.Bundle.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789_-") != std::string::npos) {
            throw FormatException(file + ": a bundle's name has letters, digits, _ and -");
        }
        Contents& contents = bundles[place.Bundle];
        contents.Place = place;
        // A .sound file is replaced by the finished wave at the same path below PARTS/sound, which
        // must exist. An .svg adds no file, though its bundle has been created by now.
        if (file.ends_with(".sound")) {
            const auto wave = [](fs::path path) { return path.replace_extension(".wav"); };
            contents.Files[wave(place.File)] = ReadPart(parts / "sound" / wave(file));
        } else if (!file.ends_with(".svg")) {
            contents.Files[place.File] = ReadPart(source / file);
        }
    }
    for (const std::string& file : ofEach) AddFilesOfEach(bundles, PlaceInBundle(file), ReadPart(source / file));
    for (const std::string& file : FilesBelow(parts / "art")) {
        // The first folder names the bundle: "hero/a/b.png" becomes "art/a/b.png" in "hero". A
        // bundle that first appears here gets no shared files, as those were handed out above.
        const size_t slash = file.find('/');
        bundles[file.substr(0, slash)].Files["art" + file.substr(slash)] = ReadPart(parts / "art" / file);
    }
    return bundles;
}

// Names are summed along with the bytes, so renaming a file counts as a change too. The shift
// drops the lowest bit to keep the result from being negative: 0xFFFFFFFF becomes 2147483647.
int32_t VersionOf(const Contents& contents) {
    uLong sum = 0;
    for (const auto& [name, bytes] : contents.Files) {
        for (const std::string* text : {&name, &bytes})
            sum = crc32_z(sum, reinterpret_cast<const Bytef*>(text->data()), text->size());
    }
    return static_cast<int32_t>(sum >> 1);
}

// Each line is a shell pattern for the whole name: "hero_*" matches "hero_7". Lines starting with
// # are skipped.
bool IsInternal(const std::string& bundle, const std::string& patterns) {
    std::istringstream lines(patterns);
    for (std::string line; std::getline(lines, line);) {
        if (!line.starts_with('#') && fnmatch(line.c_str(), bundle.c_str(), 0) == 0) return true;
    }
    return false;
}

// The lists are written after the bundles they name, and old files are removed last. A run that
// fails while packing thus leaves the earlier lists and their bundles in place.
void Pack(const fs::path& source, const fs::path& parts, const fs::path& packaged, const fs::path& hosted) {
    const std::string patterns = ReadPart(source / "internal.txt");
    const fs::path internalFolder = packaged / "InternalBundles";
    JsonNode versions = JsonNode::Object(), internal = JsonNode::Array();
    std::set<fs::path> made;
    for (const auto& [name, contents] : Gather(source, parts)) {
        const int32_t version = VersionOf(contents);
        const std::string versioned = name + "_" + std::to_string(version);
        const bool isInternal = IsInternal(name, patterns);
        const fs::path file = isInternal ? internalFolder / (versioned + ".bundle") : hosted / versioned;
        // The name carries the checksum, so a file that exists is not packed again. After a change
        // to the bundle format alone, old files have to be deleted by hand.
        if (!fs::exists(file)) WriteFile(file, engine::Bundle::Pack(contents.Files));
        fs::permissions(file, fs::perms::group_read | fs::perms::others_read,
                        fs::perm_options::add);  // an older one too
        made.insert(file);
        versions.AddField(name, JsonNode(version));
        if (isInternal) internal.Add(JsonNode(name));
    }
    JsonNode list;
    list.AddField("bundleNameToVersion", versions);
    WriteFile(packaged / "BundleVersions.json", ToJsonText(list, JsonStyle::Pretty));
    WriteFile(packaged / "InternalBundles.json", ToJsonText(internal, JsonStyle::Pretty));
    // Whatever this run did not make or keep is deleted, subfolders included, so neither folder
    // may hold other files.
    for (const fs::path& folder : {internalFolder, hosted}) {
        for (const std::string& file : FilesBelow(folder)) {
            if (!made.contains(folder / file)) fs::remove(folder / file);
        }
    }
}

}  // namespace
}  // namespace morvik

// Returns 2 for a wrong call, 1 for a failure and 0 otherwise.
int main(int count, char** values) {
    morvik::WriteForEverybody();
    if (count != 5) {
        std::cerr << "usage: pack_bundles SOURCE PARTS PACKAGED HOSTED\n";
        return 2;
    }
    try {
        morvik::Pack(values[1], values[2], values[3], values[4]);
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
