// What was drawn and packed before, by this tree or any other of this user: files named after the digest of all that
// went into them. A cache that cannot be written only costs time.
#pragma once

#include <filesystem>
#include <string>

namespace morvik::art {

class Cache {
public:
    Cache();  // drops what is a month old

    static std::string Key(const std::string& ingredients);
    bool Holds(const std::string& key) const;
    std::string Read(const std::string& key) const;  // empty when it is not there or damaged
    void Write(const std::string& key, const std::string& content) const;

private:
    std::filesystem::path _folder;
};

// Whole or not at all, and not when it has this content already. False when the disk does not take it.
bool WriteIfChanged(const std::filesystem::path& file, const std::string& content);

}  // namespace morvik::art
