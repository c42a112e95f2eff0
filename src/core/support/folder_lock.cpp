/*
 * Locks a folder through flock() on a descriptor of the folder itself, so no lock file has to be
 * written into it. The lock lasts as long as the descriptor is open, which is why the destructor
 * only closes it.
 */
#include "core/support/folder_lock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <filesystem>

#include "core/support/errors.h"

namespace morvik {

namespace {

int OpenFolder(const std::string& folder) {
    std::error_code failed;  // on a full disk, where nobody can write into it
    std::filesystem::create_directories(folder, failed);
    return open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
}

}  // namespace

FolderLock::FolderLock(const std::string& folder) : _descriptor(OpenFolder(folder)) {
    while (_descriptor >= 0 && flock(_descriptor, LOCK_EX) != 0 && errno == EINTR) {
    }
}

FolderLock::FolderLock(const std::string& folder, const std::string& who) : _descriptor(OpenFolder(folder)) {
    if (_descriptor < 0) return;
    // Twenty attempts with 50 ms after each make about one second.
    for (int attempt = 0; attempt < 20; attempt++) {
        if (flock(_descriptor, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK) return;
        usleep(50'000);
    }
    // The destructor does not run when a constructor throws, so the descriptor is closed here.
    close(_descriptor);
    throw InputOutputException("Another " + who + " is using " + folder);
}

FolderLock::~FolderLock() {
    if (_descriptor >= 0) close(_descriptor);
}

}  // namespace morvik
