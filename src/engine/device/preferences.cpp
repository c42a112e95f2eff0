#include "engine/device/preferences.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <map>
#include <variant>

#include "core/support/files.h"
#include "core/support/parse_number.h"
#include "engine/device/device.h"
#include "engine/device/engine_log.h"

namespace morvik::engine {

namespace {

using Value = std::variant<int32_t, std::string>;

class MemoryPreferences : public Preferences {
public:
    std::optional<int32_t> GetInt(std::string_view key) const override { return Get<int32_t>(key); }
    std::optional<std::string> GetString(std::string_view key) const override { return Get<std::string>(key); }
    bool Has(std::string_view key) const override { return _values.find(key) != _values.end(); }
    void SetInt(std::string_view key, int32_t value) override { Set(key, value); }
    void SetString(std::string_view key, std::string_view value) override { Set(key, std::string(value)); }
    void Delete(std::string_view key) override {
        const auto found = _values.find(key);
        if (found == _values.end()) return;
        _values.erase(found);
        Changed(key, nullptr);
    }
    void DeleteAll() override {
        _values.clear();
        AllChanged();
    }
    void Save() override {}

protected:
    virtual void Changed(std::string_view, const Value*) {}  // none: deleted
    virtual void AllChanged() {}

    std::map<std::string, Value, std::less<>> _values;

private:
    template <class T>
    std::optional<T> Get(std::string_view key) const {
        const auto found = _values.find(key);
        const T* value = found == _values.end() ? nullptr : std::get_if<T>(&found->second);
        return value ? std::optional<T>(*value) : std::nullopt;
    }
    void Set(std::string_view key, Value value) {
        auto found = _values.find(key);
        if (found == _values.end()) {
            found = _values.emplace(key, std::move(value)).first;
        } else if (found->second == value) {
            return;
        } else {
            found->second = std::move(value);
        }
        Changed(key, &found->second);
    }
};

// Characters that would end a field or a line, and 0, which a power cut leaves in place of data.
constexpr std::string_view Special("\t\n\\\0", 4);
constexpr std::string_view Escaped = "tn\\0";

void AppendEscaped(std::string& line, std::string_view text) {
    for (const char c : text) {
        const size_t special = Special.find(c);
        if (special == Special.npos) {
            line += c;
        } else {
            line += '\\';
            line += Escaped[special];
        }
    }
}

std::optional<std::string> Unescape(std::string_view text) {
    std::string plain;
    for (size_t i = 0; i < text.size(); i++) {
        const bool escaped = text[i] == '\\';
        if (!escaped && Special.find(text[i]) != Special.npos) return std::nullopt;
        const size_t special = escaped && i + 1 < text.size() ? Escaped.find(text[++i]) : Escaped.npos;
        if (escaped && special == Escaped.npos) return std::nullopt;
        plain += escaped ? Special[special] : text[i];
    }
    return plain;
}

// A log of changes, one a line: key, tab, "i" or "s" and the value, or "-" for a deleted key. The last line of a key
// holds. Appending costs one short write however much is stored, and a kill can only tear the line that is being
// written. Now and then the file is written anew with what holds.
class FilePreferences final : public MemoryPreferences {
public:
    explicit FilePreferences(std::string path) : _path(std::move(path)) { Load(); }
    ~FilePreferences() override {
        if (_file >= 0) close(_file);
    }

    void Save() override {
        if (_file < 0) {
            Rewrite();
        } else if (fsync(_file) != 0) {
            EngineLog::Write(LogKind::Error, "Cannot write " + _path + ": " + std::strerror(errno));
        }
    }

private:
    static std::string Line(std::string_view key, const Value* value) {
        std::string line;
        AppendEscaped(line, key);
        line += '\t';
        if (!value) {
            line += '-';
        } else if (const int32_t* number = std::get_if<int32_t>(value)) {
            line += 'i' + std::to_string(*number);
        } else {
            line += 's';
            AppendEscaped(line, std::get<std::string>(*value));
        }
        line += '\n';
        return line;
    }

    bool ReadLine(std::string_view line) {
        const size_t tab = line.find('\t');
        if (tab == line.npos || tab + 1 == line.size()) return false;
        const auto key = Unescape(line.substr(0, tab));
        const char kind = line[tab + 1];
        const std::string_view text = line.substr(tab + 2);
        if (!key) return false;
        if (kind == '-' && text.empty()) {
            _values.erase(*key);
            return true;
        }
        if (kind == 'i') {
            const auto number = ParseNumber<int32_t>(text);
            if (!number) return false;
            _values[*key] = *number;
            return true;
        }
        auto value = Unescape(text);
        if (kind != 's' || !value) return false;
        _values[*key] = std::move(*value);
        return true;
    }

    void Load() {
        const std::string content = morvik::ReadFile(_path).value_or("");
        std::string damaged;
        for (size_t start = 0; start < content.size();) {
            const size_t end = content.find('\n', start);
            const std::string_view line = std::string_view(content).substr(start, end - start);
            if (end == content.npos || !ReadLine(line)) (damaged += line) += '\n';
            start = end == content.npos ? content.size() : end + 1;
        }
        if (!damaged.empty()) {
            EngineLog::Write(LogKind::Warning, "Damaged preferences were set aside: " + _path + ".damaged");
            WriteFile(_path + ".damaged", damaged);
            Rewrite();
        } else if (!content.empty()) {
            Append();
            _size = content.size();
        }
    }

    void Changed(std::string_view key, const Value* value) override {
        if (_file < 0 || _size > _compactAt) {
            Rewrite();
            return;
        }
        const std::string line = Line(key, value);
        const ssize_t written = write(_file, line.data(), line.size());
        if (written == static_cast<ssize_t>(line.size())) {
            _size += line.size();
            SyncSoon(_path);
        } else {
            Rewrite();  // a full disk, most likely; the half line must not stay
        }
    }

    void AllChanged() override { Rewrite(); }

    // The old file stays when this fails, and the next change tries again. It may hold what was saved: the new one has
    // to be on the disk before it takes the old one's place.
    void Rewrite() {
        std::string content;
        for (const auto& [key, value] : _values) content += Line(key, &value);
        if (_file >= 0) close(_file);
        _file = -1;
        if (!WriteFile(_path, content, Keep::AfterPowerCut)) return;
        _size = content.size();
        _compactAt = _size * 8 + 65536;  // each time waits for the disk
        Append();
    }

    void Append() { _file = open(_path.c_str(), O_WRONLY | O_APPEND | O_CLOEXEC); }

    std::string _path;
    int _file = -1;  // open for appending, unless the last write failed
    size_t _size = 0;
    size_t _compactAt = 65536;
};

std::unique_ptr<Preferences>& Slot() {
    static std::unique_ptr<Preferences> preferences;
    return preferences;
}

}  // namespace

Preferences& Preferences::Current() {
    if (!Slot()) Slot() = InFile(Folders::Private() + "/preferences");
    return *Slot();
}

void Preferences::Use(std::unique_ptr<Preferences> preferences) { Slot() = std::move(preferences); }

std::unique_ptr<Preferences> Preferences::InFile(std::string path) {
    return std::make_unique<FilePreferences>(std::move(path));
}

std::unique_ptr<Preferences> Preferences::InMemory() { return std::make_unique<MemoryPreferences>(); }

}  // namespace morvik::engine
