/*
 * Builds JSON trees from objects in memory and shares with an earlier tree what has not changed.
 * TreeWriter::Write handles scalars and wrappers itself and sends the rest to WriteComposite,
 * which asks the comparison first and then writes items or fields, each through Write again. An
 * answer of false travels upward: the parent keeps the earlier child, and a parent that kept all
 * its children in place answers false as well. Objects under construction share one stack, so a
 * nested one must end before its parent adds to it.
 */
#include <cstddef>
#include <utility>
#include <vector>

#include "core/json/model_values.h"
#include "core/json/tree_comparison.h"

namespace morvik {

namespace {

JsonNode EnumNode(const EnumTable& names, int32_t value) {
    // A known value takes the ready node of the table; only an unlisted one has its name made into
    // a new node.
    const EnumTable::Entry* const entry = names.Find(value);
    return entry ? entry->Node : JsonNode(names.Name(value));
}

// Writes data beside an earlier tree of the same data, if there is one, and shares with it what is still the same.
class TreeWriter {
public:
    explicit TreeWriter(bool notesHashes) : _notesHashes(notesHashes) { _nodes.reserve(60); }

    // Answers false, and leaves `node` alone, when the value is what `before` says already.
    bool Write(const TypeInfo& type, const void* value, std::string_view keyField, const JsonNode* before,
               JsonNode& node);

private:
    using Earlier = TreeComparison::Agreement;

    // Whether an earlier array or object serves as it is, if its content does.
    bool MayStay(const JsonNode* before, JsonKind kind) const {
        // When hashes are noted, an earlier node without one cannot stay, because the new tree
        // would then lack a hash at that place. It is built anew, though its children may still be
        // shared.
        return before && before->Kind() == kind && (!_notesHashes || before->ModelHash() != 0);
    }

    // The keys and values, in turn, of an object that is being written. Nothing is copied while they are those of the
    // earlier one.
    struct Children {
        std::span<const JsonNode> Before;
        size_t Kept = 0;  // so many of the earlier ones, from the first on, while nothing has changed
        size_t Start;     // of the new ones, when something has changed
        bool Changed;
    };
    Children Begin(Earlier before) const;
    void Keep(Children& children, size_t position);
    void Add(Children& children, JsonNode node);
    void Part(Children& children);
    bool End(Children& children, JsonNode& node);

    bool WriteComposite(const TypeInfo& type, const void* value, std::string_view keyField, const JsonNode* before,
                        JsonNode& node);
    bool WriteItems(const TypeInfo& type, const TypeInfo::Span& items, size_t offset, Earlier before, JsonNode& node);
    bool WriteDictionary(const TypeInfo& type, const void* dictionary, Earlier before, JsonNode& node);
    bool WriteQueue(const TypeInfo& type, const void* queue, Earlier before, JsonNode& node);
    bool WriteObject(const ModelInfo& model, const void* object, Earlier before, JsonNode& node);

    // Writes one field. `next` is the place behind the last field that was found in the earlier object.
    template <class Key>
    void WriteField(Children& children, size_t& next, const Key& key, const TypeInfo& type, const void* value,
                    std::string_view keyField);
    // A tree that was read has copies of the members' keys; the comparison knows only the keys themselves.
    void KeepKey(Children& children, size_t position, const JsonNode& key) {
        children.Changed ? Add(children, key) : Keep(children, position);
    }
    void KeepKey(Children& children, size_t position, std::string_view) { Keep(children, position); }
    static bool IsKey(const JsonNode& node, const JsonNode& key) { return node.HasText(key); }
    static bool IsKey(const JsonNode& node, std::string_view key) { return node.Str() == key; }

    static bool Put(JsonNode made, const JsonNode* before, JsonNode& node) {
        if (before && before->IsSame(made)) return false;
        node = std::move(made);
        return true;
    }

    bool _notesHashes;
    // One stack for all nested objects: each owns the nodes from its Start on, and End cuts them
    // off again. An exception leaves nodes behind, so a writer must not be used after one;
    // WriteTree and WriteTreeSharing make a new one for each call.
    std::vector<JsonNode> _nodes;
    TreeComparison _comparison;
};

TreeWriter::Children TreeWriter::Begin(Earlier before) const {
    const std::span<const JsonNode::Field> fields =
        before.Node ? before.Node->Fields() : std::span<const JsonNode::Field>();
    // The fields are seen as a flat row of nodes, keys at even places and values at odd ones. This
    // counts on a Field being its Key and then its Value with nothing else, and it is why field
    // counts are doubled.
    return {.Before = {reinterpret_cast<const JsonNode*>(fields.data()), fields.size() * 2},
            .Kept = before.Agreeing * 2,
            .Start = _nodes.size(),
            .Changed = !MayStay(before.Node, JsonKind::Object)};
}

void TreeWriter::Part(Children& children) {
    // Only the first change copies the nodes kept so far. Where Begin has set Changed already,
    // nothing is copied, so the number of agreeing fields must be 0 in that case.
    if (std::exchange(children.Changed, true)) return;
    _nodes.insert(_nodes.end(), children.Before.begin(),
                  children.Before.begin() + static_cast<ptrdiff_t>(children.Kept));
}

void TreeWriter::Keep(Children& children, size_t position) {
    // A gap ends the keeping just as a new value does. If A, B, C becomes A, C, then A is kept and
    // Kept is 2, but C is found at place 4; A's two nodes are copied and C's are pushed behind
    // them, still shared.
    if (!children.Changed && position == children.Kept) {
        children.Kept++;
        return;
    }
    Part(children);
    _nodes.push_back(children.Before[position]);
}

void TreeWriter::Add(Children& children, JsonNode node) {
    Part(children);
    _nodes.push_back(std::move(node));
}

bool TreeWriter::End(Children& children, JsonNode& node) {
    // Unchanged fields alone are not enough: with 6 nodes before and 4 kept, the last field is
    // gone, and a new object is made of those 4.
    if (!children.Changed && children.Kept == children.Before.size()) return false;
    Part(children);
    const std::span<JsonNode> made(_nodes.begin() + static_cast<ptrdiff_t>(children.Start), _nodes.end());
    node = JsonNode::ObjectOf({reinterpret_cast<JsonNode::Field*>(made.data()), made.size() / 2});
    // Gives the stack back as Begin found it, so that the parent's nodes are on top again.
    _nodes.resize(children.Start);
    return true;
}

[[gnu::flatten]] JsonNode ArrayStartingWith(std::span<const JsonNode> first, size_t capacity) {
    JsonNode array = JsonNode::Array(capacity);
    for (const JsonNode& item : first) array.Add(item);
    return array;
}

bool TreeWriter::WriteItems(const TypeInfo& type, const TypeInfo::Span& items, size_t offset, Earlier before,
                            JsonNode& node) {
    const std::span<const JsonNode> old = before.Node ? before.Node->Items() : std::span<const JsonNode>();
    // Null for a place outside the earlier array. This also covers i - moved below zero, which
    // wraps round to a huge number.
    const auto earlier = [&](size_t i) { return i < old.size() ? &old[i] : nullptr; };
    JsonNode array = ArrayStartingWith(old.first(before.Agreeing), items.Count);
    bool anyChanged = !MayStay(before.Node, JsonKind::Array) || old.size() != items.Count;
    // Where the first difference comes of items that were added or removed, the others stand that many places farther.
    const size_t added = items.Count - old.size();
    size_t moved = 0;
    for (size_t i = before.Agreeing; i < items.Count; i++) {
        const void* const item = items.First + i * items.Stride + offset;
        JsonNode made;
        bool changed = false;
        try {
            changed = Write(type, item, {}, earlier(i - moved), made);
            // The first difference is tried once more at the shifted place. When a, b, c, d
            // becomes a, x, b, c, d, x matches neither b nor a and is new; after that b, c and d
            // are compared one place back and shared. It happens once at most, since `moved` then
            // equals `added`.
            if (changed && moved != added && i < old.size()) {
                moved = added;
                changed = !earlier(i - moved) || Write(type, item, {}, earlier(i - moved), made);
            }
        } catch (...) {
            PassOn(i);
        }
        // An unchanged item surely has an earlier node at this place, because Write does not
        // answer false without one.
        array.Add(changed ? std::move(made) : JsonNode(old[i - moved]));
        anyChanged |= changed;
    }
    if (anyChanged) node = std::move(array);
    return anyChanged;
}

template <class Key>
void TreeWriter::WriteField(Children& children, size_t& next, const Key& key, const TypeInfo& type, const void* value,
                            std::string_view keyField) {
    // The search goes forward only. A field that is not found is written as new and leaves `next`
    // in place, so those after it are still found. A key whose earlier place lies before `next` is
    // written anew and not shared.
    size_t at = next;
    while (at < children.Before.size() && !IsKey(children.Before[at], key)) at += 2;
    const bool isNew = at >= children.Before.size();
    JsonNode made;
    if (Write(type, value, keyField, isNew ? nullptr : &children.Before[at + 1], made)) {
        // The key waits until the value has been written, since only then is it known whether the
        // field can be kept.
        Add(children, JsonNode(key));
        Add(children, std::move(made));
    } else {
        KeepKey(children, at, key);
        Keep(children, at + 1);
    }
    if (!isNew) next = at + 2;
}

bool TreeWriter::WriteDictionary(const TypeInfo& type, const void* dictionary, Earlier before, JsonNode& node) {
    const TypeInfo::Span pairs = type.Elements(dictionary);
    Children children = Begin(before);
    size_t next = children.Kept;
    // The pairs that agree at the front are passed over; Begin has counted them in Kept already.
    for (size_t i = before.Agreeing; i < pairs.Count; i++) {
        const char* const pair = pairs.First + i * pairs.Stride;
        const std::string_view key = As<std::string>(pair);
        try {
            WriteField(children, next, key, *type.Item, pair + type.ValueOffset, {});
        } catch (...) {
            PassOn(key);
        }
    }
    return End(children, node);
}

bool TreeWriter::WriteQueue(const TypeInfo& type, const void* queue, Earlier before, JsonNode& node) {
    static const JsonNode oldestIndexKey("oldestIndex"), itemsKey("items");
    // With its kind changed to List, the same description lets the queue's items pass through
    // Write as an ordinary array, which has its own comparison and hash.
    TypeInfo items = type;
    items.Kind = TypeKind::List;
    const int32_t oldestIndex = type.OldestIndex(queue);
    // Only the earlier node is handed on, without the counts of what agrees, so both fields are
    // compared from the first.
    Children children = Begin({before.Node});
    size_t next = 0;
    WriteField(children, next, oldestIndexKey, TypeInfoOf<int32_t>::Value, &oldestIndex, {});
    WriteField(children, next, itemsKey, items, queue, {});
    return End(children, node);
}

bool TreeWriter::WriteObject(const ModelInfo& model, const void* object, Earlier before, JsonNode& node) {
    Children children = Begin(before);
    size_t next = children.Kept;
    // Members and fields are counted apart, because a left-out member has no field: 5 agreeing
    // members of which one is left out make 4 fields, or 8 nodes in Kept.
    for (const ModelInfo::Member& member : std::span(model.Members()).subspan(before.AgreeingMembers)) {
        const void* const value = static_cast<const char*>(object) + member.Offset;
        if (member.Tag) {
            // The field is written inside the callback, where the pointer to the tag is given.
            UseTag(member, object,
                   [&](const void* tag) { WriteField(children, next, member.Key, *member.Type, tag, {}); });
            continue;
        }
        // An optional member without a value gets no field at all, and HashWrittenObject counts on
        // that when it walks the fields. A mandatory one ends the writing.
        if (member.CanBeLeftOut && IsLeftOut(*member.Type, value)) {
            if (member.Optional) continue;
            throw JsonException("Cannot write null for mandatory field " + std::string(member.Key.Str()));
        }
        try {
            WriteField(children, next, member.Key, *member.Type, value, member.ItemKey);
        } catch (...) {
            PassOn(member.Key.Str());
        }
    }
    return End(children, node);
}

// Without `before` the answer is true for every kind, and the callers rely on it when they take
// the earlier node after a false. The node is filled only when the answer is true.
bool TreeWriter::Write(const TypeInfo& type, const void* value, std::string_view keyField, const JsonNode* before,
                       JsonNode& node) {
    switch (type.Kind) {
        case TypeKind::Int64: return Put(JsonNode(As<int64_t>(value)), before, node);
        case TypeKind::Int32: return Put(JsonNode(As<int32_t>(value)), before, node);
        case TypeKind::Bool: return Put(JsonNode(As<bool>(value)), before, node);
        case TypeKind::Float: return Put(JsonNode(As<float>(value)), before, node);
        case TypeKind::Enum: return Put(EnumNode(type.Names(), As<int32_t>(value)), before, node);
        case TypeKind::Json: return Put(As<JsonNode>(value), before, node);
        case TypeKind::String: {
            const auto& text = As<std::string>(value);
            // Compared before a node is made, so that unchanged text is not copied.
            if (before && before->IsString() && before->Str() == text) return false;
            node = JsonNode(text);
            return true;
        }
        case TypeKind::Optional:
        case TypeKind::Pointer: {
            const void* const target = TargetOf(type, value);
            // The wrapper leaves no trace in the tree: its target is written in its place, with
            // the same key field and the same earlier node.
            if (target) return Write(*type.Item, target, keyField, before, node);
            if (before && before->IsNull()) return false;
            node = JsonNode();
            return true;
        }
        default: return WriteComposite(type, value, keyField, before, node);
    }
}

bool TreeWriter::WriteComposite(const TypeInfo& type, const void* value, std::string_view keyField,
                                const JsonNode* before, JsonNode& node) {
    Earlier earlier{before};
    // When the value no longer holds as a whole, `earlier` tells how much of its beginning still
    // agrees, and the writing below starts behind that. Without a noted hash the comparison is not
    // asked, and everything is gone through.
    if (before && before->ModelHash() != 0 && _comparison.Holds(type, value, keyField, earlier)) return false;
    bool changed = false;
    if (type.Kind == TypeKind::Object) {
        changed = WriteObject(ActualModel(type, value), value, earlier, node);
    } else if (type.Kind == TypeKind::BoundedQueue) {
        changed = WriteQueue(type, value, earlier, node);
    } else if (type.Kind == TypeKind::Dictionary && keyField.empty()) {
        CheckKeys(type, keyField);
        changed = WriteDictionary(type, value, earlier, node);
    } else {
        // A dictionary with a key field comes here too and becomes an array of its values; the
        // offset leads past the key of each pair.
        changed = WriteItems(*type.Item, type.Elements(value), type.ValueOffset, earlier, node);
    }
    // This has to wait until the node is complete. Its arrays and objects have their hashes by
    // now, so HashValue takes those and does not go down into them.
    if (changed && _notesHashes) node.SetModelHash(HashValue(type, value, keyField, &node));
    return changed;
}

}  // namespace

JsonNode JsonHandler::WriteTree(const TypeInfo& type, const void* value, std::string_view keyField) {
    JsonNode node;
    // With no earlier tree the node is always filled, so the answer can be dropped.
    TreeWriter(false).Write(type, value, keyField, nullptr, node);
    return node;
}

JsonNode JsonHandler::WriteTreeSharing(const TypeInfo& type, const void* value, const JsonNode& previous,
                                       uint32_t* hash) {
    JsonNode node;
    // On false the node is still empty, and the earlier tree is the answer as it stands.
    if (!TreeWriter(true).Write(type, value, {}, &previous, node)) node = previous;
    // For an array or object the hash noted in the node is simply read back; a scalar is hashed
    // from its value.
    if (hash) *hash = HashValue(type, value, {}, &node);
    return node;
}

}  // namespace morvik
