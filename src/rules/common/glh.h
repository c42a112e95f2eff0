/*
 * Checks conditions, looks up things by key and searches or reshapes collections for the game
 * rules. GLH holds no data: its methods are static and work on what they are given, and they hand
 * out copies, except that Resolve returns a reference into the dictionary. Assertions carry the
 * caller's location down to Fail, while the Resolve family throws without a place. Larger
 * operations rest on smaller ones: Max and Min on Extreme, Except and SetEquals on SetOf, and
 * SetOf on Map.
 */
#pragma once

#include <algorithm>
#include <cstdint>
#include <optional>
#include <source_location>
#include <span>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "core/collections/indexed_dictionary.h"
#include "core/collections/list_utils.h"
#include "core/collections/ordered_set.h"
#include "core/support/integers.h"
#include "core/support/text_form.h"
#include "core/support/type_name.h"
#include "rules/common/entity.h"

namespace morvik {

// A type counts as a dictionary when it names a KeyType and a ValueType; nothing else about it is
// checked here.
template <class T>
concept AnyDictionary = requires {
    typename T::KeyType;
    typename T::ValueType;
};

// The exact opposite of AnyDictionary, so that a repo fits just one of the two AssertExists
// overloads.
template <class T>
concept PlainCollection = !AnyDictionary<T>;

// What the iterator yields, without reference and const. For a dictionary that is the pair, not
// the value.
template <class Collection>
using ElementOf = std::remove_cvref_t<decltype(*std::declval<const Collection&>().begin())>;

inline bool IsNullOrEmpty(const std::optional<std::string>& text) { return !text || text->empty(); }

// The toolbox of the game rules. Every failure is a GameLogicException: the operation that met it counts as not
// applied. Nothing here draws chance, and everything walks a collection in the collection's own order.
class GLH {
public:
    // The place that a failure names, "GameTimer:56": of the caller, unless he passes his own caller's.
    using Location = std::source_location;

    // The default argument is evaluated where the call stands, which is how the message comes to
    // name the caller. A helper that wraps an assertion has to pass its own location on, or the
    // message names the helper.
    static void Assert(bool condition, const Location& location = Location::current()) {
        if (!condition) Fail("Assertion failed", location);
    }
    template <class Context>
    static void AssertWithContext(bool condition, const Context& context,
                                  const Location& location = Location::current()) {
        // The context is turned into text only when the condition fails, though the caller has
        // already computed the context itself.
        if (!condition) Fail("Assertion failed: " + TextForm(context), location);
    }
    template <class Value>
    static void AssertNotNull(const Value& value, const Location& location = Location::current()) {
        // The test is the conversion to bool: a number 0 fails like a null pointer, and an
        // optional that holds an empty string passes. The location is passed on, since Assert
        // would otherwise report this line.
        Assert(static_cast<bool>(value), location);
    }
    static void AssertNotEmpty(const std::string& value, const Location& location = Location::current()) {
        Assert(!value.empty(), location);
    }
    static void AssertNotEmpty(const std::optional<std::string>& value,
                               const Location& location = Location::current()) {
        // An absent text fails just as an empty one does.
        Assert(value && !value->empty(), location);
    }
    template <class Value, class Expected>
    static void AssertEqual(const Value& value, const Expected& expected,
                            const Location& location = Location::current()) {
        // Written with == alone, so the two types need no != of their own. The message shows the
        // relation that was expected to hold.
        if (!(value == expected)) {
            Fail("Assertion failed: " + TextForm(value) + "==" + TextForm(expected), location);
        }
    }
    template <class Value, class Expected>
    static void AssertNotEqual(const Value& value, const Expected& expected,
                               const Location& location = Location::current()) {
        if (value == expected) {
            Fail("Assertion failed: " + TextForm(value) + "!=" + TextForm(expected), location);
        }
    }
    template <AnyDictionary Repo>
    static void AssertExists(KeyView<typename Repo::KeyType> key, const Repo& repo,
                             const Location& location = Location::current()) {
        // Looks at the keys only; the value under the key may be anything, a default one included.
        // The message names the type of the value that was sought.
        if (!repo.ContainsKey(key)) Fail(CannotResolve<typename Repo::ValueType>(key), location);
    }
    template <PlainCollection Repo>
    static void AssertExists(const ElementOf<Repo>& item, const Repo& repo,
                             const Location& location = Location::current()) {
        // Here the item itself is looked for, so the type in the message is that of the elements.
        if (!ArrayContains(repo, item)) Fail(CannotResolve<ElementOf<Repo>>(item), location);
    }
    template <class Repo>
    static void AssertNotExists(const ElementOf<Repo>& item, const Repo& repo,
                                const Location& location = Location::current()) {
        if (ArrayContains(repo, item)) {
            Fail("Assertion failed: " + TypeName<ElementOf<Repo>>() + " for " + TextForm(item), location);
        }
    }
    template <class Keys, AnyDictionary Repo>
    static void AssertAllExist(const Keys& keys, const Repo& repo, const Location& location = Location::current()) {
        // Stops at the first key that is missing, and only that one is reported. An empty list of
        // keys passes.
        for (const auto& key : keys) AssertExists(key, repo, location);
    }

    // ---- configured things by id ----

    // The stored value. A missing key fails with "Cannot resolve HeroConfiguration for x".
    template <AnyDictionary Repo>
    static const typename Repo::ValueType& Resolve(KeyView<typename Repo::KeyType> key, const Repo& repo) {
        // The pointer leads into the repo, so the returned reference holds only as long as the
        // repo keeps that entry where it is.
        const typename Repo::ValueType* value = repo.TryGetValue(key);
        // Thrown here and not through Fail, so the message ends with the key and names no place.
        if (!value) throw GameLogicException(CannotResolve<typename Repo::ValueType>(key));
        return *value;
    }
    // A default value for an absent key; a key that is there must be known.
    template <AnyDictionary Repo>
    static typename Repo::ValueType ResolveOptional(const std::optional<typename Repo::KeyType>& key,
                                                    const Repo& repo) {
        // Both branches yield a value, so the result is a copy, unlike that of Resolve. An unknown
        // key still throws from there.
        return key ? Resolve(*key, repo) : typename Repo::ValueType{};
    }
    template <class Keys, AnyDictionary Repo>
    static std::vector<typename Repo::ValueType> ResolveList(const Keys& keys, const Repo& repo) {
        std::vector<typename Repo::ValueType> values;
        // Order and repeats of the keys are kept: a, b, a gives three values. One unknown key
        // throws, and no partial list is returned.
        for (const auto& key : keys) values.push_back(Resolve(key, repo));
        return values;
    }
    template <class Keys, AnyDictionary Repo>
    static IndexedDictionary<typename Repo::KeyType, typename Repo::ValueType> ResolveMap(const Keys& keys,
                                                                                          const Repo& repo) {
        IndexedDictionary<typename Repo::KeyType, typename Repo::ValueType> values;
        // SetItem takes a key that is already there, so a, b, a gives two entries where
        // ResolveList gives three values.
        for (const auto& key : keys) values.SetItem(key, Resolve(key, repo));
        return values;
    }
    // A default value for a missing key.
    template <AnyDictionary Repo>
    static typename Repo::ValueType Lookup(const Repo& repo, KeyView<typename Repo::KeyType> key) {
        // The caller cannot tell a missing key from a stored default value; where that matters,
        // use Resolve or AssertExists.
        const typename Repo::ValueType* value = repo.TryGetValue(key);
        return value ? *value : typename Repo::ValueType{};
    }

    // ---- collections ----

    struct Every {
        // The predicate used when the caller gives none; ToOrderedList also uses it to copy a
        // whole collection.
        bool operator()(const auto&) const { return true; }
    };

    // The first element that meets the predicate, or a default value.
    template <class Collection, class Predicate = Every>
    static ElementOf<Collection> RandomFirst(const Collection& collection, const Predicate& predicate = {}) {
        // No chance is involved: the order of the collection decides, so the same collection gives
        // the same element each time.
        for (const auto& element : collection) {
            if (predicate(element)) return element;
        }
        // Also the answer for an empty collection, so a default value does not prove that an
        // element was found.
        return {};
    }
    // The least element, of equal ones the earliest: comparison(a, b) is negative when a comes before b.
    template <class Collection, class Comparison, class Predicate = Every>
    static ElementOf<Collection> DeterministicFirst(const Collection& collection, const Comparison& comparison,
                                                    const Predicate& predicate = {}) {
        std::optional<ElementOf<Collection>> best;
        for (const auto& element : collection) {
            // The predicate goes first, so the comparison sees only elements that passed it. The
            // strict < 0 lets the earlier of two equal ones stand: of 5, 2, 2 the first 2 is
            // returned.
            if (predicate(element) && (!best || comparison(element, *best) < 0)) best = element;
        }
        return std::move(best).value_or(ElementOf<Collection>{});
    }
    template <class Collection, class Predicate>
    static bool Any(const Collection& collection, const Predicate& predicate) {
        // Ends at the first match, so the predicate may not see the later elements. An empty
        // collection gives false.
        for (const auto& element : collection) {
            if (predicate(element)) return true;
        }
        return false;
    }
    template <class Collection, class Predicate>
    static int32_t Count(const Collection& collection, const Predicate& predicate) {
        int32_t count = 0;
        for (const auto& element : collection) count += predicate(element) ? 1 : 0;
        return count;
    }
    // A sum beyond 32 bits fails.
    template <class Collection, class Function>
    static int32_t Sum(const Collection& collection, const Function& function) {
        int32_t sum = 0;
        // Each partial sum is checked, not just the total: 2147483647, 1, -1 fails at the second
        // element although the total would fit.
        for (const auto& element : collection) sum = AddChecked(sum, function(element));
        return sum;
    }
    template <class Collection, class Function>
    static auto Max(const Collection& collection, const Function& function) {
        // Gives the greatest result of the function, not the element it came from. The operands
        // are swapped so that the results need only a < operator.
        return Extreme(collection, function, "Max", [](const auto& a, const auto& b) { return b < a; });
    }
    template <class Collection, class Function>
    static auto Min(const Collection& collection, const Function& function) {
        return Extreme(collection, function, "Min", [](const auto& a, const auto& b) { return a < b; });
    }

    // The general form returns a vector of copies in the collection's order. For an OrderedSet or
    // an IndexedDictionary the overloads below are the closer match, and the result keeps its
    // kind.
    template <class Collection, class Predicate>
    static std::vector<ElementOf<Collection>> Where(const Collection& collection, const Predicate& predicate) {
        std::vector<ElementOf<Collection>> matching;
        for (const auto& element : collection) {
            if (predicate(element)) matching.push_back(element);
        }
        return matching;
    }
    template <class T, class Predicate>
    static OrderedSet<T> Where(const OrderedSet<T>& set, const Predicate& predicate) {
        OrderedSet<T> matching;
        for (const T& element : set) {
            if (predicate(element)) matching.Add(element);
        }
        return matching;
    }
    template <class TK, class TV, class Predicate>
    static IndexedDictionary<TK, TV> Where(const IndexedDictionary<TK, TV>& dictionary, const Predicate& predicate) {
        IndexedDictionary<TK, TV> matching;
        for (const auto& pair : dictionary) {
            // The predicate gets the value alone, but the whole pair is kept. Any and Count hand
            // their predicate the pair when they walk a dictionary.
            if (predicate(pair.Value)) matching.Add(pair);
        }
        return matching;
    }
    // The set of the function's results.
    template <class Collection, class Function>
    static auto Map(const Collection& collection, const Function& function) {
        // The type of the set follows from the function's result; the call inside decltype is
        // never run. Equal results merge: 1, 2, 3 halved as integers are 0, 1, 1 and leave 0 and
        // 1.
        OrderedSet<std::remove_cvref_t<decltype(function(*collection.begin()))>> results;
        for (const auto& element : collection) results.Add(function(element));
        return results;
    }
    // The values by the text that the function gives for each; a repeated text keeps its last value.
    template <class Collection, class Function>
    static IndexedDictionary<std::string, ElementOf<Collection>> BuildMap(const Collection& values,
                                                                          const Function& mapFunc) {
        IndexedDictionary<std::string, ElementOf<Collection>> map;
        for (const auto& value : values) map.SetItem(mapFunc(value), value);
        return map;
    }
    template <class Collection, class Comparison>
    static std::vector<ElementOf<Collection>> ToOrderedList(const Collection& collection,
                                                            const Comparison& comparison) {
        // The sorting works on this copy, so the caller's collection keeps its order.
        std::vector<ElementOf<Collection>> list = Where(collection, Every());
        return std::move(ListUtils::Sort(list, comparison));
    }
    // The elements of the first that are not in the second, each once.
    template <class First, class Second>
    static std::vector<ElementOf<First>> Except(const First& first, const Second& second) {
        // The set starts with what is to be left out and then collects what has been let through.
        // Add answers whether the element was new, so one test does both jobs: 1, 2, 2, 3 without
        // 3 gives 1, 2. The predicate changes the set, which is why Where must call it once for
        // each element, in order.
        OrderedSet<ElementOf<First>> met = SetOf(second);
        return Where(first, [&](const ElementOf<First>& element) { return met.Add(element); });
    }
    template <class First, class Second>
    static bool SetEquals(const First& first, const Second& second) {
        // Repeats do not count: 1, 1, 2 equals 1, 2.
        return SetOf(first) == SetOf(second);
    }
    template <class Collection>
    static bool ArrayContains(const Collection& array, const ElementOf<Collection>& value) {
        // A collection with a Contains of its own is asked directly; any other is walked from the
        // front and compared with ==.
        if constexpr (requires { array.Contains(value); }) {
            return array.Contains(value);
        } else {
            return std::find(array.begin(), array.end(), value) != array.end();
        }
    }
    template <class T>
    static bool ArrayContains(const std::optional<std::vector<T>>& array, const T& value) {
        // An absent list contains nothing. The inner call gets the bare vector and so reaches the
        // general overload.
        return array && ArrayContains(*array, value);
    }

    // ---- others ----

    // One entry for each type and id with the sum of the amounts, in the order in which they first occur.
    static std::vector<EntityIdWithAmount> GetUniqueEntitiesWithAmounts(std::span<const EntityIdWithAmount> entities);

    // How many names the enumeration declares.
    template <class Enum>
    static int32_t GetEnumSize() {
        return static_cast<int32_t>(EnumTableOf(Enum{}).Entries().size());
    }

    // The time base of every rule, in whole seconds.
    static int64_t ServerTimeSeconds();

    // Characters that a text is cleaned of; half a surrogate pair is one of them.
    static bool IsInvisibleCharacter(int32_t character);

private:
    [[noreturn]] static void Fail(const std::string& message, const Location& location);

    // Value cannot be deduced and is named by the caller; it serves only for the type name in the
    // message.
    template <class Value, class Key>
    static std::string CannotResolve(const Key& key) {
        return "Cannot resolve " + TypeName<Value>() + " for " + TextForm(key);
    }
    [[noreturn]] static void FailEmpty(const char* operation);

    template <class Collection, class Function, class Before>
    static auto Extreme(const Collection& collection, const Function& function, const char* operation,
                        const Before& before) {
        // Starting with no value instead of 0 makes negative results come out right: the Max of -5
        // and -3 is -3.
        std::optional<std::remove_cvref_t<decltype(function(*collection.begin()))>> extreme;
        for (const auto& element : collection) {
            auto value = function(element);
            if (!extreme || before(value, *extreme)) extreme = std::move(value);
        }
        // FailEmpty does not return, so the optional below is known to hold a value.
        if (!extreme) FailEmpty(operation);
        return *std::move(extreme);
    }
    template <class Collection>
    static OrderedSet<ElementOf<Collection>> SetOf(const Collection& collection) {
        // Map with a function that returns its argument, which leaves each distinct element once.
        return Map(collection, [](const auto& element) { return element; });
    }
};

}  // namespace morvik
