/*
 * Holds the table of offered languages and answers questions about them. Lookups by language go
 * through FindLocaleMapping, on which availability and the two-letter code rest. The device's
 * language code is turned into a LanguageType by comparing it with those codes, and the caller's
 * fallback is used when nothing matches. The typographic questions at the end look at Current()
 * instead of the table.
 */
#include <algorithm>

#include "client/content/localisation/language.h"
#include "engine/device/device.h"

namespace morvik::Language {

namespace {

// The order matters: it is the one handed out, and a plain "zh" from the device gives
// ChineseSimplified because that row comes before ChineseTraditional.
constexpr LocaleMapping Locales[] = {
    {LanguageType::English, "English", "en_US", "English", "en-US", ","},
    {LanguageType::Russian, "Русский", "ru_RU", "Russian", "ru-RU", "\u00A0"},
    {LanguageType::German, "Deutsch", "de_DE", "German", "de-De", "."},
    {LanguageType::French, "Français", "fr_FR", "French", "fr-Fr", "\u00A0"},
    {LanguageType::Italian, "Italiano", "it_IT", "Italian", "it-IT", "."},
    {LanguageType::Spanish, "Español", "es_ES", "Spanish", "es-ES", "."},
    {LanguageType::Portuguese, "Português", "pt_BR", "Portuguese", "pt-BR", "."},
    {LanguageType::Polish, "Polski", "pl_PL", "Polish", "pl-PL", "\u00A0"},
    {LanguageType::Korean, "한국어", "ko_KR", "Korean", "ko-KR", ","},
    {LanguageType::Japanese, "日本語", "ja_JP", "Japanese", "ja-JP", ","},
    {LanguageType::ChineseSimplified, "简体中文", "zh-CN", "ChineseSimplified", "zh-Hans", ","},
    {LanguageType::ChineseTraditional, "繁體中文", "zh-TW", "ChineseTraditional", "zh-Hant", ","},
    {LanguageType::Indonesian, "Bahasa Indonesia", "id", "Indonesian", "id-ID", "."},
    {LanguageType::Dutch, "Nederlands", "nl_NL", "Dutch", "nl-NL", "."},
    {LanguageType::Finnish, "Suomi", "fi-FI", "Finnish", "fi-FI", "\u00A0"},
    {LanguageType::Swedish, "Svenska", "sv-SE", "Swedish", "sv-SE", "\u00A0"},
    {LanguageType::Norwegian, "Norsk", "no-NO", "Norwegian", "nb-NO", "\u00A0"},
    {LanguageType::Danish, "Dansk", "da-DK", "Danish", "da-DK", "."},
};

LanguageType MapSystemLanguage(LanguageType fallback) {
    const std::string code = GetApplicationSystemLanguage();
    // Both Chinese rows shorten to "zh", so the script has to be told apart before the loop.
    if (code == "zh-Hant") return LanguageType::ChineseTraditional;
    if (code == "zh-Hans") return LanguageType::ChineseSimplified;
    if (code == "no" || code == "nn") return LanguageType::Norwegian;
    for (const LocaleMapping& locale : Locales) {
        // The whole device code is compared with two letters: "de" finds German, while "de-AT"
        // ends at the fallback.
        if (GetISOCode(locale.Type) == code) return locale.Type;
    }
    return fallback;
}

bool CurrentIsOneOf(std::initializer_list<LanguageType> languages) {
    return std::ranges::find(languages, Current()) != languages.end();
}

}  // namespace

std::span<const LocaleMapping> OrderedLanguageLocaleMapping() { return Locales; }

const LocaleMapping* FindLocaleMapping(LanguageType language) {
    // The result points into the constant table, so it stays valid for the whole run.
    const auto found = std::ranges::find(Locales, language, &LocaleMapping::Type);
    return found == std::end(Locales) ? nullptr : found;
}

bool IsLanguageAvailable(LanguageType language) { return FindLocaleMapping(language) != nullptr; }

std::string GetApplicationSystemLanguage() { return engine::Device::Current().SystemLanguage; }
LanguageType GetSystemLanguage() { return MapSystemLanguage(LanguageType::English); }
// International has no row, so IsLanguageAvailable tells callers that no offered language matched.
LanguageType GetChatLanguage() { return MapSystemLanguage(LanguageType::International); }

std::string GetISOCode(LanguageType language) {
    const LocaleMapping* locale = FindLocaleMapping(language);
    // Takes the first two characters, "pl" for Polish; a language without a row counts as "en".
    return locale ? std::string(locale->CultureInfo, 2) : "en";
}

LanguageType GetLanguageType(std::string_view name, LanguageType fallback) {
    return TryParseEnum<LanguageType>(name).value_or(fallback);
}

bool RightToLeft() { return Current() == LanguageType::Arabic; }

bool NoSpacing() {
    using enum LanguageType;
    return CurrentIsOneOf({Japanese, ChineseSimplified, ChineseTraditional});
}

bool HasSpacedPercentSigns() {
    using enum LanguageType;
    return CurrentIsOneOf({Danish, German, Spanish, French, Norwegian, Russian, Finnish, Swedish});
}

}  // namespace morvik::Language
