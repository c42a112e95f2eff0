/*
 * Builds the run-time description of component classes and the table that finds a class by its
 * name. A description copies its base's field list on construction, so field look-ups never walk
 * up the bases; IsA alone follows that chain. Find knows just what Register has put in.
 */
#include "engine/scene/fields.h"

#include <map>

#include "core/json/json_handler.h"
#include "engine/scene/component.h"

namespace morvik::engine {

namespace {

std::map<std::string, const ComponentType*, std::less<>>& KnownTypes() {
    static std::map<std::string, const ComponentType*, std::less<>> types;
    return types;
}

}  // namespace

ComponentType::ComponentType(const char* name, const ComponentType* base, Maker make, uint16_t hooks,
                             std::initializer_list<FieldInfo> fields)
    : _name(name), _base(base), _make(make), _hooks(hooks) {
    static uint32_t count = 0;
    _index = count++;
    // Copied once, so the base must be complete by now. A base with Count and a class with _icon
    // give Count, _icon.
    if (base) _fields = base->_fields;
    _fields.insert(_fields.end(), fields.begin(), fields.end());
}

bool ComponentType::IsA(const ComponentType& type) const {
    for (const ComponentType* own = this; own; own = own->_base) {
        if (own == &type) return true;
    }
    return false;
}

Component* ComponentType::Make() const {
    if (!_make) throw InvalidOperationException(_name + " is abstract");
    return _make();
}

// When two fields have the same written name, the first wins, which is the base's.
const FieldInfo* ComponentType::FindField(std::string_view writtenName) const {
    for (const FieldInfo& field : _fields) {
        if (JsonHandler::GetJsonFieldName(field.Name) == writtenName) return &field;
    }
    return nullptr;
}

void ComponentType::Register(const ComponentType& type) {
    // emplace keeps an existing entry, so registering the same type twice changes nothing, while
    // another type of that name throws.
    const auto [known, added] = KnownTypes().emplace(type._name, &type);
    if (!added && known->second != &type) throw ArgumentException("Two component classes are named " + type._name);
}

const ComponentType* ComponentType::Find(std::string_view name) {
    const auto found = KnownTypes().find(name);
    return found == KnownTypes().end() ? nullptr : found->second;
}

}  // namespace morvik::engine
