/*
 * Finds the packaged and the private folder on first use and remembers them until Use() replaces
 * them. The file functions below wrap those of core, turning an InputOutputException into an error
 * line and false. RequireReadable() instead lets the exception through, so that a start can stop
 * on it.
 */
#include <filesystem>

#include <SDL.h>

#include "core/support/errors.h"
#include "core/support/files.h"
#include "engine/device/device.h"
#include "engine/device/engine_log.h"
#include "engine/device/preferences.h"

namespace morvik::engine {

namespace {

std::string PackagedFolder;
std::string PrivateFolder;

// Beside the program as it ships, above it in a build without packed art.
std::string FindPackaged() {
    std::error_code error;
    const auto program = std::filesystem::read_symlink("/proc/self/exe", error);
    // Climbs from the program's folder: for /a/build/game it tries /a/build/assets, then
    // /a/assets, then /assets. The root is its own parent, so without the break the loop would not
    // end.
    for (auto folder = program.parent_path(); !folder.empty(); folder = folder.parent_path()) {
        if (std::filesystem::is_directory(folder / "assets", error)) return folder / "assets";
        if (folder == folder.root_path()) break;
    }
    return "assets";
}

std::string FindPrivate() {
    char* found = SDL_GetPrefPath(nullptr, "morvik");
    std::string folder = found ? found : "private";
    SDL_free(found);
    return folder;
}

// However the player has named it: a file's relative path is one in the packaged folder.
std::string WholePath(const std::string& folder) {
    // Appending an empty name adds a slash where none is, and taking the parent removes it: "data"
    // and "data/" give the same absolute path.
    return std::filesystem::absolute(std::filesystem::path(folder) / "").parent_path();
}

}  // namespace

const std::string& Folders::Packaged() {
    if (PackagedFolder.empty()) PackagedFolder = FindPackaged();
    return PackagedFolder;
}

const std::string& Folders::Private() {
    if (PrivateFolder.empty()) PrivateFolder = WholePath(FindPrivate());
    return PrivateFolder;
}

void Folders::Use(std::string packaged, std::string privateData) {
    PackagedFolder = std::move(packaged);
    // An empty name stays empty, since that is what makes Private() look again.
    PrivateFolder = privateData.empty() ? "" : WholePath(privateData);
}

void Folders::RequireReadable() {
    ProtectedStorage::Get("");  // of its two files one is enough
    std::error_code error;
    for (const auto& file : std::filesystem::directory_iterator(Private(), error)) {
        const std::string name = file.path().filename();
        const bool isLeftOver = name.find(".damaged") != name.npos || name.ends_with(".new");
        // The protected files were already judged by the call above, where one unreadable copy is
        // allowed.
        if (isLeftOver || name.starts_with("protected") || file.is_directory(error) || file.is_other(error)) continue;
        // Read for its exception alone; this namespace's own ReadFile would swallow it.
        morvik::ReadFile(file.path());
    }
}

bool ReadFile(const std::string& path, std::string& content) {
    try {
        std::optional<std::string> found = morvik::ReadFile(path);
        // Without a file, the caller's content stays as it was.
        if (found) content = std::move(*found);
        return found.has_value();
    } catch (const InputOutputException& error) {
        EngineLog::Write(LogKind::Error, error.Message());
        return false;
    }
}

bool WriteFile(const std::string& path, std::string_view content, Keep keep) {
    try {
        // The cast passes the bare number on, so both enums must keep the same order.
        morvik::WriteFile(path, content, static_cast<morvik::Keep>(keep));
        return true;
    } catch (const InputOutputException& error) {
        EngineLog::Write(LogKind::Error, error.Message());
        return false;
    }
}

}  // namespace morvik::engine
