/*
 * Reads, replaces and extends files through POSIX calls, and lets the caller choose when the
 * content must have reached the disk. A replacement is written under a neighbouring name and
 * renamed over the old file, while an append works in place and is cut back when it fails. Writers
 * that need only Keep::AfterKill hand the path to LateSync, whose background thread syncs it
 * later; SyncNow() does the same work on the caller's thread. All of them open files with one
 * shared mode, which WriteForEverybody() widens for files made after it.
 */
#include "core/support/files.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <cstring>
#include <filesystem>
#include <mutex>
#include <set>
#include <system_error>
#include <thread>

#include "core/support/errors.h"

namespace morvik {

namespace {

// Counts only when open() makes a file, and the umask of the process can still take bits away.
// Appending to an existing file leaves its mode alone.
mode_t ModeOfNewFiles = 0600;

// Owns one descriptor and converts to it, so it can be passed straight to system calls. A negative
// value means that open() failed, and errno then tells why.
class OpenFile {
public:
    OpenFile(const char* path, int flags) : _file(open(path, flags | O_CLOEXEC, ModeOfNewFiles)) {}
    ~OpenFile() { Close(); }
    OpenFile(const OpenFile&) = delete;

    operator int() const { return _file; }
    // The member becomes -1 before the call, so the destructor cannot close the same number again
    // after another thread has been given it. Answers true when there is nothing to close.
    bool Close() { return _file < 0 || close(std::exchange(_file, -1)) == 0; }

private:
    int _file;
};

// Takes the error as a value, so that a caller can save errno before its cleanup overwrites it.
[[noreturn]] void Fail(const char* what, const std::string& path, int error) {
    throw InputOutputException(std::string(what) + " " + path + ": " + std::strerror(error));
}

bool WriteAll(int file, std::string_view content) {
    while (!content.empty()) {
        // write() may take less than it is given: when it takes 4 of 10 bytes, the next round
        // offers the other 6. An interrupted call takes nothing and is repeated.
        const ssize_t written = write(file, content.data(), content.size());
        if (written < 0 && errno != EINTR) return false;
        if (written > 0) content.remove_prefix(static_cast<size_t>(written));
    }
    return true;
}

std::string FolderOf(const std::string& path) {
    // A bare name such as "a.txt" has no parent path and lies in the current folder.
    const std::string folder = std::filesystem::path(path).parent_path();
    return folder.empty() ? "." : folder;
}

// A name belongs to the folder's data, so syncing the file alone may not keep it through a power
// cut. A folder that cannot be opened is passed over.
void SyncFolder(const std::string& folder) {  // new names in it
    const OpenFile directory(folder.c_str(), O_RDONLY | O_DIRECTORY);
    if (directory >= 0) fsync(directory);
}

// Left to itself, the system keeps what was written in memory for half a minute. This takes it to the disk sooner, on a
// thread of its own, which lives only while there is something to do.
class LateSync {
public:
    static LateSync& Instance() {
        static LateSync* const instance = new LateSync;  // the thread may outlast all that is destroyed at the end
        return *instance;
    }

    // A path added repeatedly before a round is synced once in it. When no thread can be started,
    // _runs stays false and the path stays in the set, for the next Add() or SyncNow().
    void Add(const std::string& path) {
        const std::lock_guard guard(_lock);
        _paths.insert(path);
        if (!_runs) _runs = Start();
    }

    void Finish() {
        // Taken before _lock, so that a second caller waits for a batch that is still on its way
        // to the disk instead of finding an empty set and returning early.
        const std::lock_guard syncing(_syncing);
        std::unique_lock guard(_lock);
        const std::set<std::string> paths = std::exchange(_paths, {});
        // Add() must not wait for the disk, so the lock is released before the slow part.
        guard.unlock();
        std::set<std::string> folders;
        for (const std::string& path : paths) {
            // O_NONBLOCK keeps open() from waiting for a writer if the path has become a pipe. A
            // file that is gone by now is skipped.
            const OpenFile file(path.c_str(), O_RDONLY | O_NONBLOCK);
            if (file >= 0) fsync(file);
            folders.insert(FolderOf(path));
        }
        for (const std::string& folder : folders) SyncFolder(folder);
    }

private:
    static constexpr std::chrono::seconds Delay{2};

    // Signals are for the program's other threads.
    bool Start() {
        sigset_t all, before;
        sigfillset(&all);
        // A new thread inherits the mask of the one that starts it, so everything is blocked
        // before the start and the caller's mask is put back afterwards, also when the start
        // fails.
        pthread_sigmask(SIG_SETMASK, &all, &before);
        bool started = true;
        try {
            std::thread([this] { Run(); }).detach();
        } catch (const std::system_error&) {
            started = false;
        }
        pthread_sigmask(SIG_SETMASK, &before, nullptr);
        return started;
    }

    void Run() {
        while (true) {
            std::this_thread::sleep_for(Delay);
            Finish();
            // Looking at the set and clearing _runs happen under one lock. A path added just
            // before is seen here, and one added just after finds _runs false and starts a new
            // thread.
            const std::lock_guard guard(_lock);
            if (!_paths.empty()) continue;
            _runs = false;
            return;
        }
    }

    std::mutex _syncing;  // held until all that was taken from the set has reached the disk
    std::mutex _lock;     // of what follows
    std::set<std::string> _paths;
    bool _runs = false;
};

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
    // One byte more than the reported size leaves room for the read that finds the end: a file of
    // 100 bytes gets a buffer of 101 and never grows it. A file that is longer than reported
    // doubles the buffer as needed.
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
    // In the same folder, hence normally on the same file system, where rename() swaps the name in
    // one step.
    const std::string unfinished = path + ".new";
    const std::string folder = FolderOf(path);
    std::error_code ignored;
    // A failure shows itself in the open() that follows, which reports it.
    std::filesystem::create_directories(folder, ignored);
    OpenFile file(unfinished.c_str(), O_WRONLY | O_CREAT | O_TRUNC);
    if (file < 0) Fail("Cannot write", path, errno);
    // The order matters: the content is synced, if asked for, and the file closed before the
    // rename, so that the final name never stands for content whose writing has failed.
    if (!WriteAll(file, content) || (keep == Keep::AfterPowerCut && fsync(file) != 0) || !file.Close() ||
        rename(unfinished.c_str(), path.c_str()) != 0) {
        const int error = errno;
        unlink(unfinished.c_str());
        Fail("Cannot write", path, error);
    }
    keep == Keep::AfterPowerCut ? SyncFolder(folder) : SyncSoon(path);
}

void AppendToFile(const std::string& path, std::string_view text, Keep keep) {
    const OpenFile file(path.c_str(), O_WRONLY | O_CREAT | O_APPEND);
    // The length to return to on failure: if a file of 120 bytes has taken 30 of 50 new ones, it
    // is cut back to 120.
    const off_t end = file < 0 ? 0 : lseek(file, 0, SEEK_END);
    if (file >= 0 && WriteAll(file, text) && (keep == Keep::AfterKill || fsync(file) == 0)) {
        if (keep == Keep::AfterKill) return SyncSoon(path);
        return SyncFolder(FolderOf(path));  // an earlier append may have made the file just now
    }
    const int error = errno;
    if (file >= 0 && ftruncate(file, end) != 0) unlink(path.c_str());
    Fail("Cannot write", path, error);
}

void SyncSoon(const std::string& path) { LateSync::Instance().Add(path); }

void SyncNow() { LateSync::Instance().Finish(); }

void WriteForEverybody() { ModeOfNewFiles = 0644; }

std::string PutAside(const std::string& path) {
    std::string aside = path + ".damaged";
    // Earlier damaged files are kept: when ".damaged" and ".damaged2" exist, the next is
    // ".damaged3".
    for (int i = 2; std::filesystem::exists(aside); i++) aside = path + ".damaged" + std::to_string(i);
    std::error_code missing;
    std::filesystem::rename(path, aside, missing);
    return aside;
}

}  // namespace morvik
