#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace morvik {

// The whole file, or none when there is no such file. Fails with an InputOutputException when it cannot be read.
std::optional<std::string> ReadFile(const std::string& path);

enum class Keep { AfterKill, AfterPowerCut };  // the second waits for the disk: some milliseconds

// Replaces the file at once or not at all, also when the program is killed meanwhile; makes missing folders. Fails with
// an InputOutputException when the disk is full or the file cannot be written. Only the own account can read the file.
// Two threads must not write the same file at the same time.
void WriteFile(const std::string& path, std::string_view content, Keep keep = Keep::AfterKill);

// Adds to the end of the file, which is made when there is none. Outlasts a kill once it returns; a kill meanwhile
// leaves a part of the text. Fails with an InputOutputException, and leaves the file as it was.
void AppendToFile(const std::string& path, std::string_view text);

// Renames a file that cannot be used, so that nothing overwrites it, and answers its new path.
std::string PutAside(const std::string& path);

}  // namespace morvik
