#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace morvik {

// The whole file, or none when there is no such file. Fails with an InputOutputException when it cannot be read: what
// is there must not be replaced by something new then, since it can be read another time.
std::optional<std::string> ReadFile(const std::string& path);

// What is written outlasts a kill at once and a power cut some seconds later. Who needs both at once waits for the
// disk: some milliseconds.
enum class Keep { AfterKill, AfterPowerCut };

// Replaces the file at once or not at all, also when the program is killed meanwhile; makes missing folders. Fails with
// an InputOutputException when the disk is full or the file cannot be written. Only the own account can read the file.
// Two threads must not write the same file at the same time.
void WriteFile(const std::string& path, std::string_view content, Keep keep = Keep::AfterKill);

// Adds to the end of the file, which is made when there is none. Outlasts a kill once it returns; a kill meanwhile
// leaves a part of the text. Fails with an InputOutputException, and leaves the file as it was.
void AppendToFile(const std::string& path, std::string_view text, Keep keep = Keep::AfterKill);

void SyncSoon(const std::string& path);  // for a file that is written by other means
void SyncNow();                          // waits for all that is still to reach the disk, before the program ends

// From now on everybody can read what this program writes: for tools that build the game, not for what players keep.
void WriteForEverybody();

// Renames a file that cannot be used, so that nothing overwrites it, and answers its new path.
std::string PutAside(const std::string& path);

}  // namespace morvik
