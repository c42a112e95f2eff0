/*
 * Turns the text of an enumeration's declaration into a table that is searched by name and by
 * number. The constructor fills the entries in declared order and then builds the indexes over
 * them: one by name and, when the numbers lie close together, one by value. The other methods only
 * read. A number without a name passes as decimal text in both directions.
 */
#include "core/json/enum_names.h"

#include <algorithm>
#include <limits>

#include "core/json/hasher.h"
#include "core/support/errors.h"
#include "core/support/parse_number.h"

namespace morvik {

// Blank text gives an empty view: the first search finds nothing, min limits the cut to the whole
// text, and npos + 1 is 0.
static std::string_view Trimmed(std::string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(" \t\n"), text.size()));
    return text.substr(0, text.find_last_not_of(" \t\n") + 1);
}

EnumTable::EnumTable(const char* typeName, const char* declaration) : _typeName(typeName) {
    // The declaration is the text between the braces: "None, Red, Blue = 5, Purple".
    std::string_view rest(declaration);
    int32_t next = 0;
    while (!rest.empty()) {
        const size_t comma = std::min(rest.find(','), rest.size());
        const std::string_view item = rest.substr(0, comma);
        // The last item has no comma behind it, so the cut has to stop at the end of the text.
        rest.remove_prefix(std::min(comma + 1, rest.size()));

        const size_t equals = item.find('=');
        const std::string_view name = Trimmed(item.substr(0, equals));
        if (name.empty()) continue;
        if (equals != item.npos) {
            const auto value = ParseNumber<int32_t>(Trimmed(item.substr(equals + 1)));
            if (!value) {
                throw ArgumentException(_typeName + "." + std::string(name) + " must be a plain decimal number");
            }
            // Later names count on from here: "None, Red, Blue = 5, Purple" gives 0, 1, 5, 6.
            next = *value;
        }
        _entries.push_back({std::string(name), next, Hasher::StringHash(name), JsonNode(name)});
        next++;
    }
    if (_entries.empty()) return;
    // Not earlier, since the column of names points into the entries and push_back can move them.
    _byName.Rebuild(Names());

    const auto [least, greatest] = std::minmax_element(
        _entries.begin(), _entries.end(), [](const Entry& a, const Entry& b) { return a.Value < b.Value; });
    const int64_t span = int64_t{greatest->Value} - least->Value + 1;
    // Numbers spread wider get no table, and Find walks the entries instead.
    if (span > 4096) return;
    _first = least->Value;
    // The maximum marks a number without a name: it is no position in the entries, so Find answers
    // none. Values from -1 to 5 take 7 slots, and 5 is in slot 6.
    _byValue.assign(static_cast<size_t>(span), std::numeric_limits<uint32_t>::max());
    for (size_t i = _entries.size(); i-- > 0;) {  // the first name of a value wins
        _byValue[static_cast<size_t>(_entries[i].Value - _first)] = static_cast<uint32_t>(i);
    }
}

KeyColumn<std::string> EnumTable::Names() const {
    return {reinterpret_cast<const char*>(&_entries.data()->Name), _entries.size(), sizeof(Entry)};
}

const EnumTable::Entry* EnumTable::Find(int32_t value) const {
    if (!_byValue.empty()) {
        const int64_t slot = int64_t{value} - _first;
        if (slot < 0 || slot >= static_cast<int64_t>(_byValue.size())) return nullptr;
        const uint32_t position = _byValue[static_cast<size_t>(slot)];
        return position < _entries.size() ? &_entries[position] : nullptr;
    }
    for (const Entry& entry : _entries) {
        if (entry.Value == value) return &entry;
    }
    return nullptr;
}

[[gnu::noinline]] std::string EnumTable::Name(int32_t value) const {
    const Entry* entry = Find(value);
    return entry ? entry->Name : std::to_string(value);
}

// Equals the hash of Name(value), whether there is an entry or not.
uint32_t EnumTable::NameHash(int32_t value) const {
    const Entry* entry = Find(value);
    return entry ? entry->NameHash : Hasher::StringHash(Name(value));
}

std::optional<int32_t> EnumTable::Parse(std::string_view name) const {
    const uint32_t position = _byName.Find(name, Names());
    if (position != KeyIndex<std::string>::None) return _entries[position].Value;
    return ParseNumber<int32_t>(name);
}

void FailUnknownEnumName(const EnumTable& table, std::string_view name) {
    throw FormatException(table.TypeName() + " has no value named \"" + std::string(name) + "\"");
}

}  // namespace morvik
