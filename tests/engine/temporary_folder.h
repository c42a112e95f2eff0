#pragma once

#include <stdlib.h>

#include <filesystem>
#include <string>
#include <vector>

#include "engine/device/device.h"
#include "engine/device/engine_log.h"

namespace morvik::engine {

// Packaged and private folders of a test's own: "assets" and "private" in a folder that goes with it.
class TemporaryFolder {
public:
    TemporaryFolder() {
        std::string name = std::filesystem::temp_directory_path() / "morvik-XXXXXX";
        _path = mkdtemp(name.data());
        std::filesystem::create_directories(_path + "/assets");
        Folders::Use(_path + "/assets", _path + "/private");
    }
    ~TemporaryFolder() {
        Folders::Use("", "");
        std::filesystem::remove_all(_path);
    }
    std::string operator/(const std::string& file) const { return _path + "/" + file; }

private:
    std::string _path;
};

// The lines of the engine's log while it lives.
class LogLines {
public:
    std::vector<std::string> Lines;

    bool Contain(std::string_view text) const {
        return std::any_of(Lines.begin(), Lines.end(),
                           [text](const auto& line) { return line.find(text) != line.npos; });
    }

private:
    Subscription _line = EngineLog::Line.Subscribe([this](const LogLine& line) { Lines.push_back(line.Message); });
};

}  // namespace morvik::engine
