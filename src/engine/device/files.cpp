#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>

#include <SDL.h>

#include "engine/device/device.h"
#include "engine/device/engine_log.h"

namespace morvik::engine {

namespace {

std::string PackagedFolder;
std::string PrivateFolder;

// Beside the program as it ships, above it in a build without packed art.
std::string FindPackaged() {
    std::error_code error;
    const auto program = std::filesystem::read_symlink("/proc/self/exe", error);
    for (auto folder = program.parent_path(); !folder.empty(); folder = folder.parent_path()) {
        if (std::filesystem::is_directory(folder / "assets", error)) return folder / "assets";
        if (folder == folder.root_path()) break;
    }
    return "assets";
}

std::string FindPrivate() {
    char* found = SDL_GetPrefPath(nullptr, "morvik");
    std::string folder = found ? found : "private/";
    SDL_free(found);
    folder.pop_back();
    return folder;
}

bool Fail(const char* what, const std::string& path, int error) {
    EngineLog::Write(LogKind::Error, std::string(what) + " " + path + ": " + std::strerror(error));
    return false;
}

bool WriteAll(int file, std::string_view content) {
    while (!content.empty()) {
        const ssize_t written = write(file, content.data(), content.size());
        if (written < 0 && errno != EINTR) return false;
        if (written > 0) content.remove_prefix(static_cast<size_t>(written));
    }
    return true;
}

}  // namespace

const std::string& Folders::Packaged() {
    if (PackagedFolder.empty()) PackagedFolder = FindPackaged();
    return PackagedFolder;
}

const std::string& Folders::Private() {
    if (PrivateFolder.empty()) PrivateFolder = FindPrivate();
    return PrivateFolder;
}

void Folders::Use(std::string packaged, std::string privateData) {
    PackagedFolder = std::move(packaged);
    PrivateFolder = std::move(privateData);
}

bool ReadFile(const std::string& path, std::string& content) {
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return errno == ENOENT || errno == ENOTDIR ? false : Fail("Cannot read", path, errno);
    struct stat about {};
    fstat(file, &about);
    std::string bytes(static_cast<size_t>(about.st_size) + 1, '\0');
    size_t length = 0;
    while (true) {
        if (length == bytes.size()) bytes.resize(length * 2);
        const ssize_t got = read(file, bytes.data() + length, bytes.size() - length);
        if (got < 0 && errno == EINTR) continue;
        if (got <= 0) {
            const int error = errno;
            close(file);
            if (got < 0) return Fail("Cannot read", path, error);
            break;
        }
        length += static_cast<size_t>(got);
    }
    bytes.resize(length);
    content = std::move(bytes);
    return true;
}

bool WriteFile(const std::string& path, std::string_view content, Keep keep) {
    const std::string unfinished = path + ".new";
    const std::string folder = std::filesystem::path(path).parent_path();
    constexpr int flags = O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC;
    int file = open(unfinished.c_str(), flags, 0600);
    if (file < 0 && errno == ENOENT) {
        std::error_code ignored;
        std::filesystem::create_directories(folder, ignored);
        file = open(unfinished.c_str(), flags, 0600);
    }
    if (file < 0) return Fail("Cannot write", path, errno);

    int error = 0;
    if (!WriteAll(file, content) || (keep == Keep::AfterPowerCut && fsync(file) != 0)) error = errno;
    if (close(file) != 0 && error == 0) error = errno;
    if (error == 0 && rename(unfinished.c_str(), path.c_str()) != 0) error = errno;
    if (error != 0) {
        unlink(unfinished.c_str());
        return Fail("Cannot write", path, error);
    }
    if (keep == Keep::AfterPowerCut) {  // the new name too
        const int directory = open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
        if (directory >= 0) {
            fsync(directory);
            close(directory);
        }
    }
    return true;
}

}  // namespace morvik::engine
