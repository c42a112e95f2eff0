#pragma once

#include <string>

namespace morvik {

// Keeps other processes that ask for one out of a folder, until it is destroyed or its process ends in any way.
class FolderLock {
public:
    // Makes the folder, and waits a moment for a process that is just ending. Fails with an InputOutputException that
    // says "Another <who> is using <folder>".
    FolderLock(const std::string& folder, const std::string& who);
    explicit FolderLock(const std::string& folder);  // waits as long as it takes
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;

private:
    int _descriptor = -1;
};

}  // namespace morvik
