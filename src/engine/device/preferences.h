#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "core/support/errors.h"

namespace morvik::engine {

// Small settings that survive the app: texts and integers by key. A change has reached the file when the call returns,
// whole or not at all: a kill at any moment loses nothing. It survives a power cut some seconds later, or when Save()
// returns. Setting an unchanged value costs nothing. On a full disk the values live on in memory, and the next change
// tries again.
class Preferences {
public:
    virtual ~Preferences() = default;

    static Preferences& Current();
    static void Use(std::unique_ptr<Preferences> preferences);  // none brings the device's own back

    // None when the key is absent or holds the other kind.
    virtual std::optional<int32_t> GetInt(std::string_view key) const = 0;
    virtual std::optional<std::string> GetString(std::string_view key) const = 0;
    int32_t GetInt(std::string_view key, int32_t absent) const { return GetInt(key).value_or(absent); }
    std::string GetString(std::string_view key, std::string_view absent) const {
        return GetString(key).value_or(std::string(absent));
    }
    virtual void SetInt(std::string_view key, int32_t value) = 0;
    virtual void SetString(std::string_view key, std::string_view value) = 0;
    virtual bool Has(std::string_view key) const = 0;
    virtual void Delete(std::string_view key) = 0;
    virtual void DeleteAll() = 0;
    virtual void Save() = 0;

    // Damaged lines are reported and set aside in "<path>.damaged", the rest stays. Fails with an InputOutputException
    // when the file is there but cannot be read. Only the player's own account can read it.
    static std::unique_ptr<Preferences> InFile(std::string path);
    static std::unique_ptr<Preferences> InMemory();
};

// For the login credentials: encrypted in the app's private folder, with the key elsewhere, so that a copy of the
// folder does not hold them. Changes survive a power cut. Everything fails with an InputOutputException while they
// are there but cannot be read, or their key cannot.
class ProtectedStorage {
public:
    static std::optional<std::string> Get(std::string_view key);
    static void Set(std::string_view key, std::string_view value);
    static void Delete(std::string_view key);
    static void SetAside();  // what is there is kept in other files, and it begins empty
};

// The key is not here: the desktop's keyring stays closed, or the credentials come from another computer.
class KeyOutOfReachException : public InputOutputException {
public:
    using InputOutputException::InputOutputException;
};

}  // namespace morvik::engine
