#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/support/event.h"
#include "core/support/vectors.h"
#include "rules/common/text_key.h"
#include "rules/state/language_type.h"

namespace morvik {

template <class TK, class TV>
class IndexedDictionary;
class LanguageOverrideConfiguration;

// Something on screen that shows a text of the table.
class ITextElement {
public:
    virtual ~ITextElement() = default;
    virtual bool Localized() const = 0;
    virtual void RefreshLanguage() = 0;
};

// The texts of the current language, and its ways to write numbers and times. Texts are written in
// assets/languages/; the keys of the game's things are spelled by language_keys.h. Main thread only.
namespace Language {

// ---- languages ----

struct LocaleMapping {
    LanguageType Type;
    const char* Name;  // in the language itself
    const char* GoogleMapping;
    const char* QuorbaMapping;
    const char* CultureInfo;
    const char* GroupSeparator;  // between thousands
};
// The languages that have a table, in the order of the language picker.
std::span<const LocaleMapping> OrderedLanguageLocaleMapping();
const LocaleMapping* FindLocaleMapping(LanguageType language);  // none without a table
bool IsLanguageAvailable(LanguageType language);

std::string GetApplicationSystemLanguage();  // as the device says it: "en"
LanguageType GetSystemLanguage();            // English when the device's has no table
LanguageType GetChatLanguage();              // International then
std::string GetISOCode(LanguageType language);
LanguageType GetLanguageType(std::string_view name, LanguageType fallback);

// ---- the table ----

// English for a language without a table. When the table cannot be read, the texts stay as they are.
void Load(LanguageType language);
LanguageType Current();  // Undefined before the first load
bool RightToLeft();
bool NoSpacing();  // written without spaces between words
bool HasSpacedPercentSigns();

// The server's replacements, by language name; they show from the next Load. Without any it loads at once.
using Overrides = IndexedDictionary<std::string, LanguageOverrideConfiguration>;
void UpdateConfiguration(const Overrides* config);

void RegisterTextElement(ITextElement& element);
void UnregisterTextElement(ITextElement& element);
void RefreshTextElements(bool forceRebuild);
extern Event<> LanguageChanged;
extern Event<std::string> TextMissing;  // with its key

// ---- texts: a missing key gives the key, a text with a bad placeholder an error line and the text as it is ----

bool HasText(std::string_view id);
bool HasSimpleText(std::string_view id);  // one without "{0}"
std::string GetText(const TextKey& key);
inline std::string GetText(std::string id, std::string param) { return GetText({std::move(id), std::move(param)}); }
inline std::string GetText(std::string id, const char* param) { return GetText({std::move(id), param}); }
inline std::string GetText(std::string id, TextKey slotKey) { return GetText({std::move(id), std::move(slotKey)}); }
inline std::string GetText(std::string id, int32_t quantity, bool useShortNumbers) {
    return GetText({std::move(id), quantity, useShortNumbers});
}
// As players read it. What is newer than this game's texts has only a key, and is called by the part of it that can be
// read: "heroes.name.night_owl" is "Night owl".
std::string GetShownText(const TextKey& key);
std::string GetFormattedText(const std::string& id, const std::vector<TextArgument>& arguments);
std::string GetFormattedTextWithNamedArguments(const std::string& id, const TextKey::NamedArguments& getArgument);
std::string FormatWithNamedArguments(std::string_view format, const TextKey::NamedArguments& getArgument);
std::string ConvertToTextIfNeeded(const std::string& argument);

inline const TextKey Empty;
inline TextKey Literal(std::string text) { return TextKey::Literal(std::move(text)); }

// Keys that every table has, for putting texts together: TextKey::Format(Language::Colon, name, value).
constexpr const char* LiteralKey = "$";
constexpr const char* Highlight = "$##";
constexpr const char* TwoLinesKey = "$$";
constexpr const char* TwoParagraphsKey = "$$$";
constexpr const char* Colon = "$:";
constexpr const char* Comma = "$,";
constexpr const char* CombinedTexts = "$$$$";
constexpr const char* CombinedUnbreakableTexts = "$u";
constexpr const char* BulletPoint = "$.";
constexpr const char* CombinedTextBulletPoint = "$..";
constexpr const char* Dash = "$-";
constexpr const char* AppendedTexts = "$$$$$";
constexpr const char* CombinedTextsDash = "$--";
constexpr const char* VerticalBarKey = "$|";

// ---- numbers and times ----

int32_t GetPluralId(int32_t quantity);  // 1, 2 or 3
std::string GetRankText(int32_t rank);  // "21st"
std::string GetRankLetter(int32_t rank);
std::string GetRoman(int32_t n);  // 1 to 40

std::string FriendlyTimeText(int64_t totalSeconds, int32_t maxUnits);  // "1d 4h"; a negative time is 0
TextKey GetFriendlyTime(int64_t totalSeconds, int32_t maxUnits);
// These two go on with the time while they are shown.
TextKey GetFriendlyTimeAgo(int64_t serverTimeStamp);
TextKey GetFriendlyTimeLeft(int64_t expirationTime);  // in seconds from now
std::string GetFormattedTimespan(float fractionalSeconds, bool includeFractions, bool includeHours);
std::string FormattedRaceTime(float time);                       // "01:23.46"
std::string FormattedHoursMinutesSeconds(int32_t totalSeconds);  // "01:02:03"
std::string FormattedMinutesSeconds(int32_t totalSeconds);

std::string ShortenedNumber(int64_t value);        // "12K" from 10,000
std::string ShortenedNumberLonger(int64_t value);  // from 100,000
std::string FormattedBigNumber(int64_t value);     // "1,234,567"
std::string FormattedPercentage(float value);      // 0.25: "25%"
std::string PerMilToPercentage(int32_t perMil, bool showPlusSign = false);
std::string GetMultiplier(int32_t multiplierPerMil);  // "x1.50"
std::string GetAbsoluteIncrement(int32_t number);
std::string GetIncrementDelta(int32_t increment, bool percentage);  // " (+5%)" in green
std::string GetSmallerIncrementDelta(int32_t increment, bool percentage);
std::string GetNormalIncrementDelta(int32_t increment, bool percentage, bool showPlusSign);
// With one of the per-mil formats of StringUtils, given as the function itself, the change is that of what is shown.
using NumberFormat = std::function<std::string(int32_t)>;
std::string GetFormattedValueAndIncrementDelta(int32_t value, int32_t increment, const NumberFormat& mainFormat,
                                               const NumberFormat& deltaFormat);
void AppendInteger(std::string& text, int64_t value, int32_t digits);  // with leading zeros

// ---- small changes of texts ----

std::string ColoredText(std::string_view text, Color color);
std::string ColoredText(std::string_view text, std::string_view hexColor);
std::string ToUpper(std::string_view text);
std::string RemoveQuotes(std::string text);
std::string PreventBidiMangling(std::string_view text);
constexpr int32_t DefaultNameLengthLimit = 12;
std::string GetLengthLimitedName(std::string_view name, int32_t lengthLimit = DefaultNameLengthLimit);

}  // namespace Language
}  // namespace morvik
