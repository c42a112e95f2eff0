/*
 * Supplies the device side of CachedPref for its four value types, while the header's Value and
 * SetValue do the caching. Each Write notes the key with PlayerScope before it stores, and needs
 * _value to be filled, as SetValue does.
 */
#include "client/runtime/cached_pref.h"

#include "client/services/player_scope.h"
#include "core/support/errors.h"
#include "core/support/parse_number.h"
#include "engine/device/preferences.h"

namespace morvik {

using engine::Preferences;

template <>
bool CachedPref<bool>::Read() const {
    // A stored number other than 1 reads as false, whatever the default.
    return Preferences::Current().GetInt(_key, _defaultValue ? 1 : 0) == 1;
}
template <>
void CachedPref<bool>::Write() const {
    PlayerScope::NotePreference(_key);
    Preferences::Current().SetInt(_key, *_value ? 1 : 0);
}

template <>
int32_t CachedPref<int32_t>::Read() const {
    return Preferences::Current().GetInt(_key, _defaultValue);
}
template <>
void CachedPref<int32_t>::Write() const {
    PlayerScope::NotePreference(_key);
    Preferences::Current().SetInt(_key, *_value);
}

template <>
int64_t CachedPref<int64_t>::Read() const {
    const std::optional<std::string> text = Preferences::Current().GetString(_key);
    if (!text) return _defaultValue;
    if (const auto value = ParseNumber<int64_t>(*text)) return *value;
    // Thrown before Value has cached anything, so the next call reads the preference again. The
    // default stands in for a missing text only, not for a malformed one.
    throw FormatException("Preference " + _key + " is no number: " + *text);
}
template <>
void CachedPref<int64_t>::Write() const {
    PlayerScope::NotePreference(_key);
    Preferences::Current().SetString(_key, std::to_string(*_value));
}

template <>
std::string CachedPref<std::string>::Read() const {
    return Preferences::Current().GetString(_key, _defaultValue);
}
template <>
void CachedPref<std::string>::Write() const {
    PlayerScope::NotePreference(_key);
    Preferences::Current().SetString(_key, *_value);
}

}  // namespace morvik
