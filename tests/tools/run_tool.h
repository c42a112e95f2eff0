/*
 * Lets tests run a command-line program, catch what it prints and keep its files in a temporary
 * folder.
 */
#pragma once

#include <stdio.h>
#include <stdlib.h>
#include <sys/wait.h>

#include <filesystem>
#include <fstream>
#include <string>

namespace morvik {

struct ToolRun {
    int ExitCode;
    std::string Messages;
};

// The parts are joined by spaces for a shell, so one argument may hold several options. Error
// output joins Messages, and the pipe is read to its end before pclose yields the exit status.
inline ToolRun RunTool(const std::string& program, const std::string& first, const std::string& second) {
    FILE* pipe = popen((program + " " + first + " " + second + " 2>&1").c_str(), "r");
    std::string messages;
    for (int c; (c = fgetc(pipe)) != EOF;) messages += static_cast<char>(c);
    return {WEXITSTATUS(pclose(pipe)), messages};
}

// A folder of its own for each test, gone with it.
class ScratchFolder {
public:
    ScratchFolder() {
        // mkdtemp replaces the X letters in place, so it needs a writable string.
        std::string name = std::filesystem::temp_directory_path() / "workshop-XXXXXX";
        Path = mkdtemp(name.data());
    }
    ~ScratchFolder() { std::filesystem::remove_all(Path); }

    void Write(const std::string& file, const std::string& text) const {
        std::filesystem::create_directories((Path / file).parent_path());
        std::ofstream(Path / file) << text;
    }

    std::filesystem::path Path;
};

}  // namespace morvik
