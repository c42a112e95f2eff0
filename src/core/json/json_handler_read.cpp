/*
 * Fills objects in memory from a JSON tree, guided by their type descriptions. ReadValue switches
 * on the kind: scalars are stored at once, containers are handed to the type's own Read function,
 * and a pointer gets a new object that is then read like any other. ReadObject pairs fields with
 * members through FoundValues and calls ReadValue for each one found. An error on its way out
 * gathers keys and indexes in the catch blocks, and a counter for each thread turns on the strict
 * checks.
 */
#include <algorithm>
#include <array>
#include <utility>

#include "core/json/model_values.h"

namespace morvik {

namespace {

// For every member of a class the value that an object has for it.
class FoundValues {
public:
    FoundValues(const std::vector<ModelInfo::Member>& members, std::span<const JsonNode::Field> fields) {
        if (members.size() <= _few.size()) {
            // _few is not initialised with the object, so the entries that the members will use
            // are cleared here. The vector clears its own.
            std::fill_n(_few.begin(), members.size(), nullptr);
        } else {
            _many.resize(members.size());
            _values = _many.data();
        }
        // Fields mostly come in the order of the members.
        size_t next = 0;
        for (const JsonNode::Field& field : fields) {
            for (size_t i = 0; i < members.size(); i++) {
                // The search begins behind the last match and wraps round: with 5 members and
                // `next` at 3 it tries 3, 4, 0, 1, 2. An unknown key leaves `next` where it is.
                const size_t at = next + i < members.size() ? next + i : next + i - members.size();
                if (!members[at].Key.HasText(field.Key)) continue;
                // Of several fields with the same key the first one counts.
                if (!_values[at]) _values[at] = &field.Value;
                next = at + 1;
                break;
            }
        }
    }
    // _values may point into _few of this same object; in a copy it would still point at the old
    // one.
    FoundValues(const FoundValues&) = delete;

    // Null when no field has the member's key. The pointer leads into the fields given to the
    // constructor, so they must still be there when it is used.
    const JsonNode* operator[](size_t member) const { return _values[member]; }

private:
    std::array<const JsonNode*, 48> _few;
    std::vector<const JsonNode*> _many;
    const JsonNode** _values = _few.data();
};

// A counter and not a flag, so that StrictReading objects may nest and strictness ends with the
// last of them. Each must be destroyed on the thread that made it, since another thread has its
// own counter.
thread_local int32_t strictReadings = 0;

void RefuseStrayKeys(const ModelInfo& model, const JsonNode& node) {
    for (const JsonNode::Field& field : node.Fields()) {
        const bool known = std::any_of(model.Members().begin(), model.Members().end(),
                                       [&](const ModelInfo::Member& member) { return member.Key.HasText(field.Key); });
        // The lookup leads to one field for a key. When a key stands twice, one of the two lies at
        // another address and is refused.
        if (known && node.FindField(field.Key.Str()) == &field.Value) continue;
        JsonException error(known ? "The key stands twice" : model.TypeName() + " has no such member");
        error.AddStep(field.Key.Str());
        throw error;
    }
}

// What the node should have been; none when it is.
const char* ExpectedInstead(const TypeInfo& type, const JsonNode& node, std::string_view keyField) {
    const JsonKind kind = node.Kind();
    switch (type.Kind) {
        case TypeKind::Int64: return kind == JsonKind::Integer ? nullptr : "a whole number";
        case TypeKind::Int32:
            // 3000000000 is a whole number but does not fit into 32 bits, so it is refused too.
            return kind == JsonKind::Integer && std::in_range<int32_t>(node.Long()) ? nullptr
                                                                                    : "a whole number of 32 bits";
        case TypeKind::Bool: return kind == JsonKind::Bool ? nullptr : "true or false";
        case TypeKind::Float: return kind == JsonKind::Integer || kind == JsonKind::Number ? nullptr : "a number";
        case TypeKind::String:
        case TypeKind::Enum: return node.IsString() ? nullptr : "a text";
        case TypeKind::Dictionary:
            // Without a key field the keys are the names of an object's fields. With one, the
            // dictionary is an array whose items hold their own keys.
            if (keyField.empty()) return node.IsObject() ? nullptr : "an object";
            [[fallthrough]];
        case TypeKind::List:
        case TypeKind::Set: return node.IsArray() ? nullptr : "an array";
        case TypeKind::BoundedQueue:
        case TypeKind::Object: return node.IsObject() ? nullptr : "an object";
        // Nothing is refused at this level: what an optional or a pointer holds is judged when
        // ReadValue goes on to its item, and a JSON tree may be of any kind.
        case TypeKind::Json:
        case TypeKind::Optional:
        case TypeKind::Pointer: return nullptr;
    }
    return nullptr;
}

void ReadObject(const ModelInfo& model, void* object, const JsonNode& node) {
    const std::vector<ModelInfo::Member>& members = model.Members();
    const bool strict = strictReadings > 0;
    if (strict) RefuseStrayKeys(model, node);
    const FoundValues values(members, node.Fields());
    for (size_t i = 0; i < members.size(); i++) {
        const ModelInfo::Member& member = members[i];
        // The tag is not stored by reading; MakeObject has already used it to choose the class.
        if (member.Tag) continue;
        // Null counts as missing: an optional member keeps its constructed value, a mandatory one
        // ends the reading.
        if (!values[i] || values[i]->IsNull()) {
            if (member.Optional) continue;
            throw JsonException("No value for mandatory field " + std::string(member.Key.Str()));
        }
        void* const value = static_cast<char*>(object) + member.Offset;
        // These kinds need no key field and skip the try block. Strict reading may refuse them,
        // and then the error needs the member's key in its path.
        if (member.Type->Kind < TypeKind::Enum && !strict) {
            ReadValue(*member.Type, value, *values[i], {});
            continue;
        }
        try {
            ReadValue(*member.Type, value, *values[i], member.ItemKey);
        } catch (...) {
            PassOn(member.Key.Str());
        }
    }
    // Runs last, when all members have their values. An exception from it is wrapped in a
    // JsonException that carries the original along.
    if (!model.AfterRead()) return;
    try {
        model.AfterRead()(object);
    } catch (const std::exception& error) {
        throw JsonException("Failed to invoke after read: " + InnermostMessage(error), std::current_exception());
    }
}

std::shared_ptr<void> MakeObject(const TypeInfo& pointer, const JsonNode& node) {
    const ModelInfo& declared = pointer.Item->Model();
    if (const ModelFamily* family = declared.Family()) {
        // The text under the tag's key picks the class within the family. The declared class is
        // passed along with it.
        return family->Make(node.GetField(declared.TypeTag()->Key.Str()).Str(), &declared);
    }
    if (!pointer.MakeObject) {
        throw JsonException("Missing empty constructor for type " + declared.TypeName() + " / " + declared.TypeName());
    }
    return pointer.MakeObject();
}

// Calls use(child). An error tells which one it was.
template <class Use>
void UseChild(const JsonNode& parent, size_t index, const Use& use) {
    const bool hasKeys = parent.IsObject();
    try {
        use(hasKeys ? parent.Fields()[index].Value : parent.Items()[index]);
    } catch (...) {
        // This counts on PassOn not returning; otherwise a child of an object would get an index
        // behind its key.
        if (hasKeys) PassOn(parent.Fields()[index].Key.Str());
        PassOn(index);
    }
}

}  // namespace

StrictReading::StrictReading() { strictReadings++; }
StrictReading::~StrictReading() { strictReadings--; }

void ReadValue(const TypeInfo& type, void* value, const JsonNode& node, std::string_view keyField) {
    if (strictReadings > 0) {
        const char* const expected = ExpectedInstead(type, node, keyField);
        if (expected) throw JsonException(std::string("Expected ") + expected);
    }
    switch (type.Kind) {
        case TypeKind::Int64: *static_cast<int64_t*>(value) = node.Long(); return;
        case TypeKind::Int32: *static_cast<int32_t*>(value) = static_cast<int32_t>(node.Long()); return;
        case TypeKind::Bool: *static_cast<bool*>(value) = node.Bool(); return;
        case TypeKind::Float: *static_cast<float*>(value) = node.Number(); return;
        case TypeKind::String: static_cast<std::string*>(value)->assign(node.Str()); return;
        case TypeKind::Enum: {
            const std::optional<int32_t> parsed = type.Names().Parse(node.Str());
            // The next line takes the parsed value without asking again, so this call must not
            // return.
            if (!parsed) FailUnknownEnumName(type.Names(), node.Str());
            *static_cast<int32_t*>(value) = *parsed;
            return;
        }
        case TypeKind::Dictionary:
            CheckKeys(type, keyField);
            // Without a key field only an object has keys.
            type.Read(type, value, keyField.empty() && !node.IsObject() ? JsonNode() : node, keyField);
            return;
        case TypeKind::List:
        case TypeKind::Set:
        case TypeKind::BoundedQueue: type.Read(type, value, node, {}); return;
        case TypeKind::Optional:
            // Null leaves the optional as it is, without creating a value in it.
            if (!node.IsNull()) ReadValue(*type.Item, type.Emplace(value), node, keyField);
            return;
        case TypeKind::Pointer: {
            // The new object is handed over only after it was read in full, so an error leaves the
            // old pointer in place.
            std::shared_ptr<void> made = type.Make ? type.Make() : MakeObject(type, node);
            ReadValue(*type.Item, made.get(), node, keyField);
            *static_cast<std::shared_ptr<void>*>(value) = std::move(made);
            return;
        }
        case TypeKind::Json: *static_cast<JsonNode*>(value) = node; return;
        // The class is asked of the object itself, since the one behind a pointer may be of
        // another class than the declared one.
        case TypeKind::Object: ReadObject(ActualModel(type, value), value, node); return;
    }
}

void ReadChild(const TypeInfo& type, void* value, const JsonNode& parent, size_t index) {
    UseChild(parent, index, [&](const JsonNode& child) { ReadValue(type, value, child, {}); });
}

void ReadChildKey(const TypeInfo& type, void* key, const JsonNode& parent, size_t index, std::string_view keyField) {
    // The key must be a std::string here, as the name of the field is assigned to it directly.
    // With a key field it is read by its own type.
    if (keyField.empty()) {
        static_cast<std::string*>(key)->assign(parent.Fields()[index].Key.Str());
        return;
    }
    UseChild(parent, index, [&](const JsonNode& child) {
        const JsonNode& found = child.GetField(keyField);
        if (found.IsNull()) throw JsonException("No value for mandatory field " + std::string(keyField));
        ReadValue(type, key, found, {});
    });
}

}  // namespace morvik
