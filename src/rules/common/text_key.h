#pragma once

#include <concepts>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace morvik {

class TextKey;

// A text that is shown as it stands, where a bare string would mean a key: L("Kim"), L(250).
struct L {
    explicit L(std::string literal) : Literal(std::move(literal)) {}
    explicit L(std::integral auto number) : Literal(std::to_string(number)) {}
    std::string Literal;
};

// What fills "{0}", "{1}" ... A string that is a key of the table stands for its text; wrap what players wrote in L.
class TextArgument {
public:
    TextArgument(std::string text) : Value(std::move(text)) {}
    TextArgument(std::string_view text) : Value(std::string(text)) {}
    TextArgument(const char* text) : Value(std::string(text)) {}
    TextArgument(L literal) : Value(std::move(literal)) {}
    TextArgument(std::integral auto number) : Value(L(number)) {}
    TextArgument(float number);
    TextArgument(TextKey key);

    std::variant<std::string, L, std::shared_ptr<const TextKey>> Value;
};

// A text of the language table with what it needs to be filled. It holds no text itself: whoever shows it resolves it
// anew after a change of language. Of several forms the first counts: Quantity, SlotKey, Arguments, GetArgument, Param.
class TextKey {
public:
    using NamedArguments = std::function<std::string(const std::string& lowerCaseName)>;

    TextKey() = default;  // the empty text
    TextKey(std::string id) : Id(std::move(id)) {}
    TextKey(const char* id) : Id(id) {}
    TextKey(std::string id, std::string param) : Id(std::move(id)), Param(std::move(param)) {}
    TextKey(std::string id, const char* param) : Id(std::move(id)), Param(param) {}
    // Reads "id#1", "id#2" or "id#3" as the language's plural rule says, and "id" when there is no such text.
    TextKey(std::string id, int32_t quantity, bool useShortNumbers = false)
        : Id(std::move(id)), Quantity(quantity), UseShortNumbers(useShortNumbers) {}
    TextKey(std::string id, TextKey slotKey);

    // Format("$:", TextKey("stats.attack"), 120)
    template <class... Values>
    static TextKey Format(std::string id, Values&&... values) {
        return FormatList(std::move(id), {TextArgument(std::forward<Values>(values))...});
    }
    static TextKey FormatList(std::string id, std::vector<TextArgument> arguments);
    // For texts with "{damage}". The function lives as long as the key: it holds what it reads.
    static TextKey NamedFormat(std::string id, NamedArguments getArgument);
    // For "5 minutes ago": it reads as the function says whenever it is shown, and follows while it stays there.
    static TextKey Passing(std::function<TextKey()> now);

    static TextKey Literal(std::string text) { return {"$", std::move(text)}; }
    static TextKey Highlight(TextKey key) { return {"$##", std::move(key)}; }
    static TextKey Lines(const std::vector<TextKey>& keys) { return Intersperse("$$", keys); }
    static TextKey Paragraphs(const std::vector<TextKey>& keys) { return Intersperse("$$$", keys); }
    static TextKey BulletsLines(std::vector<TextKey> keys);
    // The separator is the key of a text with two arguments.
    static TextKey Intersperse(const std::string& separatorKey, const std::vector<TextKey>& keys);

    std::string Id;
    std::shared_ptr<const TextKey> SlotKey;
    std::optional<std::string> Param;
    std::optional<int32_t> Quantity;
    std::optional<std::vector<TextArgument>> Arguments;
    NamedArguments GetArgument;
    bool UseShortNumbers = false;
    std::function<TextKey()> Now;  // the other members are what it read when it was made

    bool Passes() const;  // or one within it does
};

// How descriptions that the rules put together get at the language table. The client fills it in; without it, as on
// the server, every key stands for itself.
class TextSource {
public:
    virtual ~TextSource() = default;
    virtual std::string GetText(const TextKey& key) const { return key.Id; }
    virtual bool HasText(std::string_view) const { return false; }

    static const TextSource& Current();
    static void Use(const TextSource* source);  // it stays the caller's; none brings the plain one back
};

}  // namespace morvik
