/*
 * Reads authored JSON files, writes out their short forms and joins the results into one tree. Add
 * parses a text, refuses repeated keys, expands tables, uses, names and formulas through Expand,
 * and gives the outcome to Merged. Expand and its helpers call each other and pass down a scope
 * and a path; a fault travels up as an AuthorsFault, which Add turns into a FormatException with a
 * line. Each added file keeps its text, its parsed form and its expanded form, because PlaceOf
 * walks the two forms side by side to lead a path back to a line.
 */
#include "core/json/authored_json.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <filesystem>
#include <set>

#include "core/json/formula.h"
#include "core/json/json_place.h"
#include "core/json/json_text.h"
#include "core/support/errors.h"
#include "core/support/files.h"
#include "core/support/parse_number.h"

namespace morvik {

namespace {

// A fault at a path of the file that is being added.
struct AuthorsFault {
    // Held as a text of its own, since the AuthorsPath it is made from lives in the calls that the
    // fault leaves.
    std::string Path;
    std::string Message;
};

// Where something is being written out.
struct AuthorsScope {
    int64_t N = 0;  // the rows of the tables around it; 0 outside of one
    // The row of the next table outwards. AppendElement moves N here when it enters a table, so of
    // three nested tables the outermost row is out of reach.
    int64_t M = 0;
    JsonNode Names;
    int32_t Depth = 0;  // of names within names
    int64_t Today = 0;
};

// The outermost key has no dot before it: "shop", then "shop.items", then "shop.items[2]". PlaceOf
// takes paths apart in the same form.
std::string PathWith(const std::string& path, std::string_view key) {
    return (path.empty() ? path : path + ".") + std::string(key);
}
std::string PathWith(const std::string& path, size_t index) { return path + "[" + std::to_string(index) + "]"; }

// The way to what is being written out. Only a fault needs it as a text.
class AuthorsPath {
public:
    AuthorsPath() = default;

    // The result points to this path and to the characters of the key, so it must not outlive
    // either. Handing it on as a temporary within a call keeps to that.
    AuthorsPath At(std::string_view key) const { return {this, key, 0}; }
    AuthorsPath At(size_t index) const { return {this, {}, index + 1}; }

    bool IsTop() const { return !_outer; }
    operator std::string() const {
        if (IsTop()) return "";
        return _place > 0 ? PathWith(*_outer, _place - 1) : PathWith(*_outer, _key);
    }

private:
    AuthorsPath(const AuthorsPath* outer, std::string_view key, size_t place)
        : _outer(outer), _key(key), _place(place) {}

    const AuthorsPath* _outer = nullptr;
    std::string_view _key;
    size_t _place = 0;  // counted from 1; 0 at a key
};

JsonNode Expand(const JsonNode& node, const AuthorsScope& row, const AuthorsPath& path);

bool IsTable(const JsonNode& node) { return node.FindField("$rows") || node.FindField("$every"); }

bool IsUse(const JsonNode& node) { return node.FindField("$use") != nullptr; }

AuthorsScope Deeper(AuthorsScope scope, const AuthorsPath& path) {
    // The scope is a copy, so this counts the names along one chain and not all names in the file.
    // Two names that stand for each other would recurse without end; the 65th step down fails
    // instead.
    if (++scope.Depth > 64) throw AuthorsFault{path, "A name is defined by itself"};
    return scope;
}

const JsonNode& ValueNamed(std::string_view name, const AuthorsScope& scope, const AuthorsPath& path) {
    const JsonNode* const value = scope.Names.FindField(name);
    if (!value) throw AuthorsFault{path, "Nothing has the name " + std::string(name)};
    return *value;
}

// The formula with each $name replaced by its number, or by its own formula, which is not rounded.
std::string WithoutNames(std::string_view formula, const AuthorsScope& scope, const AuthorsPath& path) {
    std::string plain;
    for (size_t start; (start = formula.find('$')) != std::string::npos;) {
        plain += formula.substr(0, start);
        formula.remove_prefix(start + 1);
        // A name consists of letters and digits, so any other character ends it: "$cost*2" asks
        // for "cost" and leaves "*2" for the next pass.
        const std::string_view name(formula.begin(), std::find_if_not(formula.begin(), formula.end(), isalnum));
        formula.remove_prefix(name.size());
        const JsonNode& value = ValueNamed(name, scope, path);
        const bool isFormula = value.IsString() && value.Str().starts_with('=');
        // The parentheses keep a named formula together: with "=1+2" for a, "$a*2" becomes
        // "(1+2)*2" and not "1+2*2". As the text goes in unrounded, "=2.5" for a gives 5 there,
        // where rounding first would give 6.
        plain += "(" + (isFormula ? WithoutNames(value.Str().substr(1), Deeper(scope, path), path) : ToJsonText(value));
        plain += ")";
    }
    return plain.append(formula);
}

JsonNode FillIn(std::string_view text, const AuthorsScope& row, const AuthorsPath& path) {
    const auto workOut = [&](std::string_view formula) -> int64_t {
        try {
            return std::llround(EvaluateFormula(WithoutNames(formula, row, path), static_cast<double>(row.N),
                                                static_cast<double>(row.M)));
        } catch (const FormatException& error) {
            // The formula knows nothing of the file. Turned into an AuthorsFault, its error
            // carries the path from which Add finds the line.
            throw AuthorsFault{path, error.Message()};
        }
    };
    if (text.starts_with('=')) return JsonNode(workOut(text.substr(1)));
    std::string filled(text);
    // Names go first, so that a formula brought in by a name is still worked out by the loop
    // below. A named text goes in without quotes, other values as JSON.
    for (size_t start; (start = filled.find("{$")) != std::string::npos;) {
        const size_t end = filled.find('}', start);
        if (end == std::string::npos) throw AuthorsFault{path, "A name lacks its }"};
        const JsonNode value =
            Expand(ValueNamed(filled.substr(start + 2, end - start - 2), row, path), Deeper(row, path), path);
        filled.replace(start, end + 1 - start, value.IsString() ? std::string(value.Str()) : ToJsonText(value));
    }
    for (size_t start; (start = filled.find("{=")) != std::string::npos;) {
        const size_t end = filled.find('}', start);
        if (end == std::string::npos) throw AuthorsFault{path, "A formula lacks its }"};
        filled.replace(start, end + 1 - start, std::to_string(workOut(filled.substr(start + 2, end - start - 2))));
    }
    return JsonNode(filled);
}

// Objects are merged at every depth; anything else, arrays included, is replaced whole. A null
// takes a field of the model away. The model {"id": 1, "a": {"x": 1, "y": 2}, "b": 3} with
// {"$like": 1, "id": 2, "a": {"y": 5}, "b": null} gives {"id": 2, "a": {"x": 1, "y": 5}}. Fields
// keep the model's order, and new ones follow.
JsonNode WithChanges(const JsonNode& model, const JsonNode& changes) {
    if (!model.IsObject() || !changes.IsObject()) return changes;
    JsonNode changed = JsonNode::Object();
    for (const auto& [key, value] : model.Fields()) {
        const JsonNode* const change = changes.FindField(key.Str());
        if (!change || !change->IsNull()) changed.AddField(key, change ? WithChanges(value, *change) : value);
    }
    for (const auto& [key, value] : changes.Fields()) {
        if (key.Str() != "$like" && !model.FindField(key.Str())) changed.AddField(key, value);
    }
    return changed;
}

// Whether what is used uses another thing in turn, and names this value for that.
bool NamesItself(const JsonNode& used, std::string_view name, const AuthorsScope& scope, const AuthorsPath& path) {
    if (!IsUse(used)) return false;
    const JsonNode* const next = scope.Names.FindField(used.GetField("$use").Str());
    return used.FindField(name) || (next && NamesItself(*next, name, Deeper(scope, path), path));
}

// It may be made of the value that is given here. If nobody misses that, it is hidden.
void RefuseHiddenNames(const JsonNode& use, const JsonNode& used, const AuthorsScope& scope, const AuthorsPath& path) {
    for (const auto& [key, value] : use.Fields()) {
        if (key.Str() == "$use" || !NamesItself(used, key.Str(), scope, path)) continue;
        // A trial without the given name shows whether it is missed. If the used thing says
        // "size": "=$size*2", the trial fails and a given size is accepted; if it says "size": 5,
        // the trial succeeds, so a given size would have no effect and is refused.
        AuthorsScope without = scope;
        without.Names = JsonNode::Object();
        for (const auto& [name, named] : scope.Names.Fields()) {
            if (name.Str() != key.Str()) without.Names.AddField(name, named);
        }
        try {
            Expand(used, without, path);
        } catch (const AuthorsFault&) {
            continue;
        }
        throw AuthorsFault{path.At(key.Str()), ToJsonText(use.GetField("$use")) + " names " + std::string(key.Str()) +
                                                   " itself, and nobody would see " + ToJsonText(value)};
    }
}

// Each of the other keys names a value for the thing that is used, and for the keys after it.
JsonNode ExpandUse(const JsonNode& use, const AuthorsScope& outer, const AuthorsPath& path) {
    AuthorsScope scope = Deeper(outer, path);
    for (const auto& [key, value] : use.Fields()) {
        if (key.Str() != "$use") scope.Names.SetField(key.Str(), Expand(value, scope, path.At(key.Str())));
    }
    // Worked out after the other keys, because the name may be built from them: "{$kind}Box" with
    // "red" for kind looks up redBox.
    const JsonNode name = Expand(use.GetField("$use"), scope, path);
    const JsonNode& used = ValueNamed(name.Str(), scope, path);
    JsonNode expanded = Expand(used, scope, path);
    // Must follow the Expand above: once the thing has been written out with all names, a fault in
    // the trial can only come from the name left out.
    RefuseHiddenNames(use, used, scope, path);
    return expanded;
}

// The first and the last n.
std::pair<int64_t, int64_t> RowsOf(const JsonNode& table, const AuthorsScope& scope, const AuthorsPath& path) {
    const bool isCalendar = table.FindField("$every") != nullptr;
    const JsonNode number = Expand(table.GetField(isCalendar ? "$every" : "$rows"), scope, path);
    // With exactly two fields, one of them $each, a table cannot have both $rows and $every.
    if (number.Kind() != JsonKind::Integer || !table.FindField("$each") || table.Count() != 2) {
        throw AuthorsFault{path, "A table has a number for $rows or $every, $each and nothing else"};
    }
    if (!isCalendar) return {1, number.Long()};
    if (number.Long() < 1) throw AuthorsFault{path, "A calendar needs a period"};
    // With a period of 7, today at 100 and a reach of, say, 30, n runs from 10 to 18. It starts at
    // 1 at the lowest, since a row of 0 means outside of a table.
    return {std::max<int64_t>(1, (scope.Today - AuthoredJson::CalendarReach) / number.Long()),
            (scope.Today + AuthoredJson::CalendarReach) / number.Long()};
}

// One written element can add none, one or many. A table inside $each adds to the same array, so 2
// rows of 3 rows give 6 elements in a flat list. An array that comes from a use is spliced in
// likewise, while an array written directly as an element stays nested.
void AppendElement(JsonNode& array, const JsonNode& element, const AuthorsScope& row, const AuthorsPath& path) {
    if (IsTable(element)) {
        const auto [first, last] = RowsOf(element, row, path);
        for (int64_t n = first; n <= last; n++) {
            const JsonNode& each = element.GetField("$each");
            AppendElement(array, each, {n, row.N, row.Names, row.Depth, row.Today}, path.At("$each"));
        }
        return;
    }
    JsonNode expanded = Expand(element, row, path);
    if (IsUse(element) && expanded.IsArray()) {
        for (const JsonNode& item : expanded.Items()) array.Add(item);
        return;
    }
    if (const JsonNode* const like = expanded.FindField("$like")) {
        // The model is sought among elements already written out, so it may come from a table or
        // from another $like, but it must stand earlier in this array of the same file.
        const auto earlier = array.Items();
        const auto model = std::find_if(earlier.begin(), earlier.end(),
                                        [&](const JsonNode& other) { return other.GetField("id") == *like; });
        if (model == earlier.end()) throw AuthorsFault{path, "Nothing before this has the id " + ToJsonText(*like)};
        expanded = WithChanges(*model, expanded);
    }
    array.Add(std::move(expanded));
}

JsonNode Expand(const JsonNode& node, const AuthorsScope& row, const AuthorsPath& path) {
    // Outside of tables, in a file without names, texts stay untouched even if they begin with "="
    // or "$". Where names exist, a text that is just "$name" takes on the value with its kind,
    // such as a number or an object; "{$name}" yields text.
    if (node.IsString() && (row.N > 0 || !row.Names.IsNull())) {
        const std::string_view text = node.Str();
        const bool isName = !row.Names.IsNull() && text.starts_with('$');
        return isName ? Expand(ValueNamed(text.substr(1), row, path), Deeper(row, path), path)
                      : FillIn(text, row, path);
    }
    if (IsUse(node)) return ExpandUse(node, row, path);
    if (node.IsArray() || IsTable(node)) {
        JsonNode array = JsonNode::Array();
        // A table that stands as the value of a key becomes an array of its own.
        if (!node.IsArray()) AppendElement(array, node, row, path);
        for (size_t i = 0; i < node.Items().size(); i++) AppendElement(array, node.Items()[i], row, path.At(i));
        return array;
    }
    if (!node.IsObject()) return node;
    JsonNode object = JsonNode::Object(node.Count());
    for (const auto& [key, value] : node.Fields()) {
        // The definitions are no data of their own. Further down, $names is a key like others.
        if (key.Str() == "$names" && path.IsTop()) continue;
        object.AddField(key, Expand(value, row, path.At(key.Str())));
    }
    return object;
}

// Of two names for the same, one would be lost.
void RefuseRepeatedKeys(const JsonNode& node, const AuthorsPath& path) {
    // Each object gets its own set, so the same key may stand in different objects.
    std::set<std::string_view> keys;
    for (const auto& [key, value] : node.Fields()) {
        const AuthorsPath own = path.At(key.Str());
        if (!keys.insert(key.Str()).second) throw AuthorsFault{own, "The key " + std::string(own) + " stands twice"};
        RefuseRepeatedKeys(value, own);
    }
    for (size_t i = 0; i < node.Items().size(); i++) RefuseRepeatedKeys(node.Items()[i], path.At(i));
}

// A file sees its own $names and not those of other files.
AuthorsScope ScopeOfFile(const JsonNode& written, int64_t today) {
    return {.Names = written.GetField("$names"), .Today = today};
}

// Arrays are appended and objects joined key by key: {"a": [1], "b": {"x": 1}} and {"a": [2], "b":
// {"y": 2}} give {"a": [1, 2], "b": {"x": 1, "y": 2}}. A single value that is set twice is a
// fault, even if both are equal.
JsonNode Merged(JsonNode earlier, const JsonNode& later, const std::string& path) {
    if (earlier.IsNull()) return later;
    if (earlier.Kind() != later.Kind() || !(later.IsArray() || later.IsObject())) {
        throw AuthorsFault{path, path + " is set in another file"};
    }
    for (const JsonNode& item : later.Items()) earlier.Add(item);
    for (const auto& [key, value] : later.Fields()) {
        earlier.SetField(key.Str(), Merged(earlier.GetField(key.Str()), value, PathWith(path, key.Str())));
    }
    return earlier;
}

// Which element of an array as it was written has become the one at an index, and whether that is a table.
std::pair<size_t, bool> WrittenIndex(const JsonNode& written, size_t index, const AuthorsScope& scope) {
    size_t rows = 0;
    for (size_t i = 0; i < written.Items().size(); i++) {
        const JsonNode& element = written.Items()[i];
        const bool isShortForm = IsTable(element) || IsUse(element);
        // Expands the short forms again to count their elements, so the scope must be the one Add
        // used. For a plain element, a table of 3 rows and another plain one, index 3 gives {1,
        // true} and index 4 gives {2, false}. The flag is true for uses as well.
        const JsonNode expanded = isShortForm ? Expand(element, scope, {}) : JsonNode();
        rows += expanded.IsArray() ? expanded.Count() : 1;
        if (rows > index) return {i, isShortForm};
    }
    return {0, true};
}

// What a named value holds is not written where the value is used: then the line of what stands around it.
size_t LineNear(std::string_view text, std::string_view path) {
    size_t line = LineOfPath(text, path);
    while (line == 1 && !path.empty()) {
        const size_t end = path.find_last_of(".[");
        path = path.substr(0, end == path.npos ? 0 : end);
        line = LineOfPath(text, path);
    }
    return line;
}

}  // namespace

void AuthoredJson::Add(std::string fileName, std::string text) {
    File file{std::move(fileName), std::move(text), {}, {}};
    try {
        file.Written = ParseJson(file.Text);
        RefuseRepeatedKeys(file.Written, {});
        file.Expanded = Expand(file.Written, ScopeOfFile(file.Written, _today), {});
        _tree = Merged(_tree, file.Expanded, "");
    } catch (const FormatException& error) {
        throw FormatException(file.Name + ", " + error.Message());
    } catch (const AuthorsFault& fault) {
        const size_t line = LineNear(file.Text, fault.Path);
        throw FormatException(file.Name + ", line " + std::to_string(line) + ": " + fault.Message);
    }
    // A file that failed does not get here, so PlaceOf does not search it.
    _files.push_back(std::move(file));
}

void AuthoredJson::AddFolder(const std::string& folder) {
    std::vector<std::string> names;
    std::error_code missing;
    // With the error code, a missing folder gives an empty walk instead of an exception.
    // Subfolders are not entered.
    for (const auto& entry : std::filesystem::directory_iterator(folder, missing)) {
        if (entry.path().extension() == ".json") names.push_back(entry.path());
    }
    // A directory is listed in no fixed order, but the order of files decides the order of joined
    // arrays. Names compare as text: "10.json" comes before "2.json".
    std::sort(names.begin(), names.end());
    for (const std::string& name : names) Add(name, ReadFile(name).value_or(""));
}

// Where a path has led to in one file.
struct AuthoredJson::Follower {
    const File* Source;
    const JsonNode* Expanded;
    const JsonNode* Written;  // none inside a table
    // Stops growing where the written form ends, and so names the table or use that produced the
    // rest.
    std::string WrittenPath;
};

// An object may go on in several files.
std::vector<AuthoredJson::Follower> AuthoredJson::AtKey(const std::vector<Follower>& objects, std::string_view key) {
    std::vector<Follower> found;
    for (const Follower& object : objects) {
        const JsonNode* const child = object.Expanded->FindField(key);
        if (!child) continue;
        const JsonNode* const written = object.Written ? object.Written->FindField(key) : nullptr;
        // A key that exists only in the expanded form keeps the path of what stands around it.
        found.push_back(
            {object.Source, child, written, written ? PathWith(object.WrittenPath, key) : object.WrittenPath});
    }
    return found;
}

// An element lies in one file: their arrays stand one after the other.
std::vector<AuthoredJson::Follower> AuthoredJson::AtIndex(const std::vector<Follower>& arrays, size_t index) const {
    for (const Follower& array : arrays) {
        const auto elements = array.Expanded->Items();
        if (index >= elements.size()) {
            // Undoes the appending in Merged, and needs the followers in the order in which the
            // files were added: with 3 elements in the first file and 4 in the second, index 5 is
            // index 2 of the second.
            index -= elements.size();
            continue;
        }
        Follower found{array.Source, &elements[index], nullptr, array.WrittenPath};
        // If a table or use stands for the whole array, there is no written element to find, and
        // the path stays at that short form.
        if (array.Written && array.Written->IsArray()) {
            const auto [i, isTable] = WrittenIndex(*array.Written, index, ScopeOfFile(array.Source->Written, _today));
            found.WrittenPath = PathWith(array.WrittenPath, i);
            if (!isTable) found.Written = &array.Written->Items()[i];
        }
        return {found};
    }
    return {};
}

std::string AuthoredJson::PlaceOf(std::string_view path) const {
    std::vector<Follower> followers;
    for (const File& file : _files) followers.push_back({&file, &file.Expanded, &file.Written, ""});
    if (followers.empty()) return std::string(path);

    while (!path.empty()) {
        // The search starts at 1 to pass over the step's own "." or "[": "items[3].name" falls
        // into "items", "[3]" and ".name".
        const std::string_view step = path.substr(0, path.find_first_of(".[", 1));
        path.remove_prefix(step.size());
        auto next = step.starts_with('[') ? AtIndex(followers, RequireNumber<size_t>(step.substr(1, step.size() - 2)))
                                          : AtKey(followers, step.substr(step.starts_with('.')));
        // A step that leads nowhere ends the walk, and the answer is the last place that was
        // found. If an object lies in several files, the first of them is named.
        if (next.empty()) break;
        followers = std::move(next);
    }
    const Follower& found = followers.front();
    return found.Source->Name + ", line " + std::to_string(LineOfPath(found.Source->Text, found.WrittenPath));
}

}  // namespace morvik
