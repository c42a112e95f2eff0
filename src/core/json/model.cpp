#include "core/json/model.h"

#include <algorithm>

#include "core/json/hasher.h"
#include "core/json/json_handler.h"

namespace morvik {

ModelInfo::~ModelInfo() = default;

ModelInfo::ModelInfo(const char* typeName, const ModelInfo* base, Maker make,
                     std::initializer_list<MemberInfo> members)
    : _typeName(typeName), _make(make) {
    if (base) {
        _members = base->_members;
        _typeTag = base->_typeTag;
        _afterRead = base->_afterRead;
        _family = base->_family;
    }
    bool ownAfterRead = false;
    for (const MemberInfo& member : members) {
        if (member.AfterRead) {
            if (!std::exchange(ownAfterRead, true)) _afterRead = member.AfterRead;
            continue;
        }
        const std::string key = member.Key ? member.Key : JsonHandler::GetJsonFieldName(member.Name);
        const bool repeated = std::any_of(_members.begin(), _members.end(),
                                          [&](const Member& other) { return other.Key.Str() == key; });
        if (repeated) continue;
        if (member.Tag) {
            if (_typeTag >= 0) throw JsonException("More than one type tag defined in " + _typeName + "!");
            _typeTag = static_cast<int>(_members.size());
            _ownFamily = std::make_unique<ModelFamily>(_typeName);
            _family = _ownFamily.get();
        }
        _members.push_back({JsonNode(key), Hasher::StringHash(key), &member});
    }
}

std::shared_ptr<void> Own(void* object, void (*destroy)(void*)) {
    return std::shared_ptr<void>(object, destroy);
}

ModelFamily& ModelFamily::Add(const ModelInfo& model) {
    if (model.Family() != this) throw ArgumentException(model.TypeName() + " is no " + _baseName);
    const std::shared_ptr<void> sample = model.Make()();
    _typesByTag.Add(model.TypeTag()->Info->Tag(sample.get()), &model);
    return *this;
}

const ModelInfo& ModelFamily::Find(std::string_view tag) const {
    const ModelInfo* const* model = _typesByTag.TryGetValue(tag);
    if (!model) throw JsonException("Unknown type tag " + std::string(tag));
    return **model;
}

}  // namespace morvik
