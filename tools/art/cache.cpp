/*
 * Stores content in the user's cache folder and replaces files in one step, so that nobody reads
 * half of one. Key makes a file name from the ingredients. Write puts the digest of the content
 * before it and Read compares the two, so a damaged file comes back empty, like one that is not
 * there.
 */
#include "tools/art/cache.h"

#include <librsvg/rsvg.h>
#include <unistd.h>

#include <fstream>

#include "tools/art/markup.h"

namespace morvik::art {
namespace {

namespace fs = std::filesystem;

// Count up whenever the same ingredients come to other bytes: another outline, another form of pages.
constexpr int WorkshopVersion = 1;

std::string Digest(std::string_view bytes) {
    gchar* digest =
        g_compute_checksum_for_data(G_CHECKSUM_SHA1, reinterpret_cast<const guchar*>(bytes.data()), bytes.size());
    const std::string text = digest;
    g_free(digest);
    return text;
}
constexpr size_t DigestLength = 40;

}  // namespace

Cache::Cache() : _folder(fs::path(g_get_user_cache_dir()) / "morvik/art") {
    std::error_code ignored;
    // Age counts from the last writing; neither Read nor a Write of the same content renews it.
    const auto limit = fs::file_time_type::clock::now() - std::chrono::days(30);
    for (const auto& entry : fs::directory_iterator(_folder, ignored)) {
        if (entry.last_write_time(ignored) < limit) fs::remove(entry.path(), ignored);
    }
}

std::string Cache::Key(const std::string& ingredients) {
    return Digest(std::to_string(WorkshopVersion) + " " LIBRSVG_VERSION " " + ingredients);
}

bool Cache::Holds(const std::string& key) const {
    std::error_code ignored;
    return fs::exists(_folder / key, ignored);
}

std::string Cache::Read(const std::string& key) const {
    const std::string stored = ReadText(_folder / key);
    if (stored.size() < DigestLength) return {};
    std::string content = stored.substr(DigestLength);
    return stored.starts_with(Digest(content)) ? content : "";
}

void Cache::Write(const std::string& key, const std::string& content) const {
    WriteIfChanged(_folder / key, Digest(content) + content);
}

bool WriteIfChanged(const fs::path& file, const std::string& content) {
    std::error_code error;
    // For a missing file file_size gives an error and the largest number, so the sizes differ and
    // it is written.
    if (fs::file_size(file, error) == content.size() && ReadText(file) == content) return true;
    fs::create_directories(file.parent_path(), error);
    // The thread's number keeps two writers apart, and the same folder lets the rename replace the
    // old file at once.
    const fs::path unfinished = file.string() + "." + std::to_string(gettid());
    const bool written = !(std::ofstream(unfinished, std::ios::binary) << content).flush().fail();
    if (written) fs::rename(unfinished, file, error);
    if (written && !error) return true;
    fs::remove(unfinished, error);
    return false;
}

}  // namespace morvik::art
