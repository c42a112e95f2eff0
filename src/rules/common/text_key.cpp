/*
 * Puts together text keys, nests them in one another and holds the source that resolves them. A
 * nested key is kept behind a shared pointer to const, so copies of the outer key share it. Lines,
 * Paragraphs and BulletsLines all end in Intersperse.
 */
#include "rules/common/text_key.h"

#include <algorithm>

#include "core/support/text_form.h"

namespace morvik {

// Wrapped in L so that the digits are shown as they stand and not looked up as a key.
TextArgument::TextArgument(float number) : Value(L(TextForm(number))) {}
TextArgument::TextArgument(TextKey key) : Value(std::make_shared<const TextKey>(std::move(key))) {}

TextKey::TextKey(std::string id, TextKey slotKey)
    : Id(std::move(id)), SlotKey(std::make_shared<const TextKey>(std::move(slotKey))) {}

TextKey TextKey::FormatList(std::string id, std::vector<TextArgument> arguments) {
    TextKey key(std::move(id));
    key.Arguments = std::move(arguments);
    return key;
}

TextKey TextKey::NamedFormat(std::string id, NamedArguments getArgument) {
    TextKey key(std::move(id));
    key.GetArgument = std::move(getArgument);
    return key;
}

TextKey TextKey::Passing(std::function<TextKey()> now) {
    // Called once right away, so that the key has a reading; Now is set afterwards for the later
    // ones.
    TextKey key = now();
    key.Now = std::move(now);
    return key;
}

bool TextKey::Passes() const {
    const auto passes = [](const TextArgument& argument) {
        const auto* key = std::get_if<std::shared_ptr<const TextKey>>(&argument.Value);
        return key && (*key)->Passes();
    };
    // An argument that is itself a key is asked in turn, to whatever depth.
    return Now || (SlotKey && SlotKey->Passes()) || (Arguments && std::ranges::any_of(*Arguments, passes));
}

TextKey TextKey::BulletsLines(std::vector<TextKey> keys) {
    for (TextKey& key : keys) key = Format("$.", key);
    return Lines(keys);
}

TextKey TextKey::Intersperse(const std::string& separatorKey, const std::vector<TextKey>& keys) {
    if (keys.empty()) return {};
    TextKey joined = keys.back();
    // Built from the back: a, b, c becomes a joined with (b joined with c). A single key comes
    // back unwrapped.
    for (auto key = keys.rbegin() + 1; key != keys.rend(); ++key) joined = Format(separatorKey, *key, joined);
    return joined;
}

namespace {
const TextSource* UsedTextSource = nullptr;
}

const TextSource& TextSource::Current() {
    static const TextSource plain;
    return UsedTextSource ? *UsedTextSource : plain;
}

void TextSource::Use(const TextSource* source) { UsedTextSource = source; }

}  // namespace morvik
