/*
 * Keeps the current language and its text table and answers the text lookups. Load chooses the
 * language, reads its file together with the kept overrides, refreshes the registered elements and
 * then fires LanguageChanged. GetText looks at which parts of a key are set and hands it to the
 * plain, plural, slot or argument form, most of which end in FillText. An id without a text goes
 * through StandInFor, which reports it and returns something to show in its place.
 */
#include "client/content/localisation/language.h"

#include <algorithm>
#include <cctype>
#include <unordered_set>
#include <utility>

#include "client/content/localisation/descriptions/special_description_helper.h"
#include "client/content/localisation/text_table.h"
#include "client/runtime/logging_service.h"
#include "core/support/string_utils.h"
#include "engine/assets/assets.h"
#include "engine/device/engine_log.h"
#include "rules/battle/skills/special_texts.h"
#include "rules/configuration/client_config.h"

namespace morvik::Language {

Event<> LanguageChanged;
Event<std::string> TextMissing;

namespace {

LanguageType CurrentLanguage = LanguageType::Undefined;
TextTable Texts;
std::optional<Overrides> KeptOverrides;
std::unordered_set<ITextElement*> ActiveTextElements;

// Lets code that knows only the TextSource interface reach the lookups below. The overrides are
// private, so they are called through the base class.
class TableTextSource : public TextSource {
    std::string GetText(const TextKey& key) const override { return Language::GetText(key); }
    bool HasText(std::string_view id) const override { return Language::HasText(id); }
};

// In the table's own form. Nothing is escaped: the server doubles its quotes itself.
std::string OverrideRows(LanguageType language) {
    std::string rows;
    if (!KeptOverrides) return rows;
    for (const auto& [name, overrides] : *KeptOverrides) {
        // An unknown language name turns into Undefined and so does not match a real language.
        if (GetLanguageType(name, LanguageType::Undefined) != language) continue;
        for (const LanguageOverrideEntry& entry : overrides.OverrideEntries) {
            // The line break comes first so that the rows can be put straight after the last row
            // of the file.
            rows += "\n\"" + entry.Key + "\",\"" + entry.Text + "\"";
        }
    }
    return rows;
}

std::shared_ptr<engine::TextAsset> LoadTableFile(LanguageType language) {
    try {
        return engine::Assets::Load<engine::TextAsset>("Languages/" + NameOf(language));
    } catch (const Exception&) {
        return nullptr;
    }
}

bool IsShown = false;  // what is looked up

std::string ReadablePartOf(const std::string& id) {
    // Has to be copied, since the underscores are replaced in place. If no unknown part is found,
    // the id itself is shown.
    std::string name(Texts.FirstUnknownPart(id));
    if (name.empty()) return id;
    std::ranges::replace(name, '_', ' ');
    // The cast is needed because toupper is undefined for negative char values, which bytes of
    // UTF-8 text may be.
    name.front() = static_cast<char>(std::toupper(static_cast<unsigned char>(name.front())));
    return name;
}

// An empty id means no text and is not reported. Other ids are reported on each lookup, but only
// players get the readable form; code that asks for the text gets the id back.
std::string StandInFor(const std::string& id) {
    if (id.empty()) return id;
    if (LoggingService::Debug()) engine::EngineLog::Write(LogKind::Warning, "Missing text key: " + id);
    TextMissing.Fire(id);
    return IsShown ? ReadablePartOf(id) : id;
}

std::string FillText(const std::string& id, std::span<const std::string> values) {
    const std::string* text = Texts.Find(id);
    if (!text) return StandInFor(id);
    // Fails when the values do not suit the placeholders. The text is then logged and returned
    // with its placeholders unfilled.
    if (auto filled = FillPlaceholders(*text, values)) return *std::move(filled);
    const std::string unformatted = *text;
    engine::EngineLog::Write(LogKind::Error, "Failed to localize message " + id + ", invalid number of paremeters");
    return unformatted;
}

// Passes the one value as a span of length one, without building a vector.
std::string FillText(const std::string& id, const std::string& value) { return FillText(id, {&value, 1}); }

std::string PluralText(const std::string& id, int32_t quantity, bool useShortNumbers) {
    // A quantity of 5 in Russian looks for the id with "#3". Such a form gets the number in full;
    // the short number is used only when the form is missing and the plain id steps in.
    const std::string form = id + "#" + std::to_string(GetPluralId(quantity));
    if (HasText(form)) return FillText(form, std::to_string(quantity));
    return FillText(id, useShortNumbers ? ShortenedNumber(quantity) : std::to_string(quantity));
}

std::string ArgumentText(const TextArgument& argument) {
    if (const auto* literal = std::get_if<L>(&argument.Value)) return literal->Literal;
    if (const auto* text = std::get_if<std::string>(&argument.Value)) {
        // Text that begins with a dollar sign is passed on as it is; other text is translated if
        // it happens to be an id with a text.
        return text->starts_with('$') ? *text : ConvertToTextIfNeeded(*text);
    }
    return GetText(*std::get<std::shared_ptr<const TextKey>>(argument.Value));
}

}  // namespace

LanguageType Current() { return CurrentLanguage; }

void Load(LanguageType language) {
    // Static, so the address given to TextSource stays valid after this function returns.
    static const TableTextSource source;
    TextSource::Use(&source);
    SpecialTexts::Use(&SpecialDescriptionHelper::TextsForRules());
    CurrentLanguage = IsLanguageAvailable(language) ? language : LanguageType::English;
    const auto file = LoadTableFile(CurrentLanguage);
    if (!file) return;
    // The overrides are read as further rows of the same table, placed after those of the file.
    if (!Texts.Read(file->Text + OverrideRows(CurrentLanguage))) {
        engine::EngineLog::Write(LogKind::Error, "Invalid language description " + file->Name());
    }
    // Depends on the current language, which therefore has to be set before this point.
    Texts.Normalise(CurrentLanguage == LanguageType::French, HasSpacedPercentSigns());
    RefreshTextElements(false);
}

void UpdateConfiguration(const Overrides* config) {
    if (config && !config->Empty()) {
        // Copied, so the caller's object need not live on. The rows are built from this copy by
        // the next Load.
        KeptOverrides = Overrides(*config);
        return;
    }
    // Has to come before Load, which would otherwise add the old overrides again.
    KeptOverrides.reset();
    Load(CurrentLanguage);
}

// Only the address is kept, so an element has to unregister before it is destroyed.
void RegisterTextElement(ITextElement& element) { ActiveTextElements.insert(&element); }
void UnregisterTextElement(ITextElement& element) { ActiveTextElements.erase(&element); }

void RefreshTextElements(bool forceRebuild) {
    // Elements come and go while others are refreshed.
    for (ITextElement* element : std::vector(ActiveTextElements.begin(), ActiveTextElements.end())) {
        // The loop runs over a copy, so a pointer in it may have been unregistered by an earlier
        // refresh. The lookup therefore has to stand before the first use of the element. Without
        // a forced rebuild, only localized elements are refreshed.
        if (ActiveTextElements.contains(element) && (forceRebuild || element->Localized())) element->RefreshLanguage();
    }
    LanguageChanged.Fire();
}

bool HasText(std::string_view id) { return Texts.Find(id) != nullptr; }

bool HasSimpleText(std::string_view id) {
    const std::string* text = Texts.Find(id);
    return text && text->find("{0}") == std::string::npos;
}

// The first part that is set decides, so the order matters when a key has several. A passing key
// makes a new key at each lookup, and that one is then resolved in the same way.
std::string GetText(const TextKey& key) {
    if (key.Now) return GetText(key.Now());
    if (key.Quantity) return PluralText(key.Id, *key.Quantity, key.UseShortNumbers);
    if (key.SlotKey) return FillText(key.Id, GetText(*key.SlotKey));
    if (key.Arguments) return GetFormattedText(key.Id, *key.Arguments);
    if (key.GetArgument) return GetFormattedTextWithNamedArguments(key.Id, key.GetArgument);
    return FillText(key.Id, key.Param.value_or(""));
}

std::string GetShownText(const TextKey& key) {
    struct Scope {
        // Puts the outer value back on every way out, exceptions included. While it is set, nested
        // lookups for slots and arguments count as shown too.
        bool Outer = std::exchange(IsShown, true);
        ~Scope() { IsShown = Outer; }
    } scope;
    return GetText(key);
}

std::string GetFormattedText(const std::string& id, const std::vector<TextArgument>& arguments) {
    // Asked before the arguments are resolved, so a missing text does not also report its
    // arguments.
    if (!HasText(id)) return StandInFor(id);
    std::vector<std::string> values;
    for (const TextArgument& argument : arguments) values.push_back(ArgumentText(argument));
    return FillText(id, values);
}

std::string GetFormattedTextWithNamedArguments(const std::string& id, const TextKey::NamedArguments& getArgument) {
    const std::string* text = Texts.Find(id);
    // Works on a copy, so the format stays valid even if fetching an argument changes the table.
    return text ? FormatWithNamedArguments(std::string(*text), getArgument) : StandInFor(id);
}

std::string FormatWithNamedArguments(std::string_view format, const TextKey::NamedArguments& getArgument) {
    std::string text;
    for (size_t i = 0; i < format.size(); i++) {
        size_t end = i + 1;
        while (format[i] == '{' && end < format.size() && std::isalnum(static_cast<unsigned char>(format[end]))) end++;
        // Only letters and digits closed by a brace make a name; other braces are copied as they
        // stand. Names are lower-cased before the callback sees them, so "{Name}" asks for "name".
        if (format[i] == '{' && end < format.size() && format[end] == '}') {
            text +=
                ConvertToTextIfNeeded(getArgument(StringUtils::ToLowerInvariant(format.substr(i + 1, end - i - 1))));
            // Moves to the closing brace, which the loop's own step then passes.
            i = end;
        } else {
            text += format[i];
        }
    }
    return text;
}

std::string ConvertToTextIfNeeded(const std::string& argument) {
    // An argument that has no text is taken as finished words and is not reported as missing.
    return HasText(argument) ? GetText(argument) : argument;
}

}  // namespace morvik::Language
