#include "core/support/files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <filesystem>

#include "core/support/errors.h"

namespace morvik {

namespace {

class OpenFile {
public:
    OpenFile(const char* path, int flags) : _file(open(path, flags | O_CLOEXEC, 0600)) {}
    ~OpenFile() { Close(); }
    OpenFile(const OpenFile&) = delete;

    operator int() const { return _file; }
    bool Close() { return _file < 0 || close(std::exchange(_file, -1)) == 0; }

private:
    int _file;
};

[[noreturn]] void Fail(const char* what, const std::string& path, int error) {
    throw InputOutputException(std::string(what) + " " + path + ": " + std::strerror(error));
}

bool WriteAll(int file, std::string_view content) {
    while (!content.empty()) {
        const ssize_t written = write(file, content.data(), content.size());
        if (written < 0 && errno != EINTR) return false;
        if (written > 0) content.remove_prefix(static_cast<size_t>(written));
    }
    return true;
}

bool IsDeviceOrPipe(const std::string& path) {
    struct stat about {};
    return stat(path.c_str(), &about) == 0 && !S_ISREG(about.st_mode) && !S_ISDIR(about.st_mode);
}

}  // namespace

std::optional<std::string> ReadFile(const std::string& path) {
    const OpenFile file(path.c_str(), O_RDONLY);
    if (file < 0 && (errno == ENOENT || errno == ENOTDIR)) return std::nullopt;
    struct stat about {};
    if (file < 0 || fstat(file, &about) != 0) Fail("Cannot read", path, errno);
    std::string content(static_cast<size_t>(about.st_size) + 1, '\0');
    size_t length = 0;
    while (true) {
        if (length == content.size()) content.resize(length * 2);
        const ssize_t got = read(file, content.data() + length, content.size() - length);
        if (got < 0 && errno == EINTR) continue;
        if (got < 0) Fail("Cannot read", path, errno);
        if (got == 0) break;
        length += static_cast<size_t>(got);
    }
    content.resize(length);
    return content;
}

void WriteFile(const std::string& path, std::string_view content, Keep keep) {
    if (IsDeviceOrPipe(path)) {  // is written into: a new file under its name would destroy it
        const OpenFile stream(path.c_str(), O_WRONLY);
        if (stream < 0 || !WriteAll(stream, content)) Fail("Cannot write", path, errno);
        return;
    }
    const std::string unfinished = path + ".new";
    const std::string folder = std::filesystem::path(path).parent_path();
    if (!folder.empty()) {
        std::error_code ignored;
        std::filesystem::create_directories(folder, ignored);
    }
    OpenFile file(unfinished.c_str(), O_WRONLY | O_CREAT | O_TRUNC);
    if (file < 0) Fail("Cannot write", path, errno);
    if (!WriteAll(file, content) || (keep == Keep::AfterPowerCut && fsync(file) != 0) || !file.Close() ||
        rename(unfinished.c_str(), path.c_str()) != 0) {
        const int error = errno;
        unlink(unfinished.c_str());
        Fail("Cannot write", path, error);
    }
    if (keep == Keep::AfterPowerCut) {  // the new name too
        const OpenFile directory(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY);
        if (directory >= 0) fsync(directory);
    }
}

void AppendToFile(const std::string& path, std::string_view text) {
    const OpenFile file(path.c_str(), O_WRONLY | O_CREAT | O_APPEND);
    const off_t end = file < 0 ? 0 : lseek(file, 0, SEEK_END);
    if (file >= 0 && WriteAll(file, text)) return;
    const int error = errno;
    if (file >= 0 && ftruncate(file, end) != 0) unlink(path.c_str());
    Fail("Cannot write", path, error);
}

std::string PutAside(const std::string& path) {
    std::string aside = path + ".damaged";
    for (int i = 2; std::filesystem::exists(aside); i++) aside = path + ".damaged" + std::to_string(i);
    std::error_code missing;
    std::filesystem::rename(path, aside, missing);
    return aside;
}

}  // namespace morvik
