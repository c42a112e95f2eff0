/*
 * Shapes Arabic text in place, using one table that pairs each letter's general code with its
 * isolated form. Fix walks the codes once, packing the result into the front of the same vector,
 * and goes back to the previous letter when the next one joins it. A second walk returns the
 * letters that joined nothing to their general codes. The three lookups hand back an unknown code
 * unchanged, and Fix relies on that.
 */
#include "client/content/localisation/arabic_support.h"

#include <algorithm>

namespace morvik {

namespace {

// The final form follows the isolated one, then the initial and the medial form.
struct ArabicLetter {
    int32_t General;
    int32_t Isolated;
    // False for a letter that has no initial and medial form; the letter after it starts afresh.
    bool JoinsNext = true;
};

constexpr int32_t IsolatedHamza = 0xFE80;
constexpr int32_t IsolatedLam = 0xFEDD;

constexpr ArabicLetter ArabicLetters[] = {
    {0x621, 0xFE80, false}, {0x622, 0xFE81, false}, {0x623, 0xFE83, false}, {0x624, 0xFE85, false},
    {0x625, 0xFE87, false}, {0x626, 0xFE89},        {0x627, 0xFE8D, false}, {0x628, 0xFE8F},
    {0x629, 0xFE93, false}, {0x62A, 0xFE95},        {0x62B, 0xFE99},        {0x62C, 0xFE9D},
    {0x62D, 0xFEA1},        {0x62E, 0xFEA5},        {0x62F, 0xFEA9, false}, {0x630, 0xFEAB, false},
    {0x631, 0xFEAD, false}, {0x632, 0xFEAF, false}, {0x633, 0xFEB1},        {0x634, 0xFEB5},
    {0x635, 0xFEB9},        {0x636, 0xFEBD},        {0x637, 0xFEC1},        {0x638, 0xFEC5},
    {0x639, 0xFEC9},        {0x63A, 0xFECD},        {0x641, 0xFED1},        {0x642, 0xFED5},
    {0x643, 0xFED9},        {0x644, 0xFEDD},        {0x645, 0xFEE1},        {0x646, 0xFEE5},
    {0x647, 0xFEE9},        {0x648, 0xFEED, false}, {0x649, 0xFBFC},        {0x64A, 0xFEF1},
    {0x67E, 0xFB56},        {0x686, 0xFB7A},        {0x698, 0xFB8A, false}, {0x6A9, 0xFB8E},
    {0x6AF, 0xFB92},
};

const ArabicLetter* FindArabicLetter(int32_t code, int32_t ArabicLetter::*form) {
    // Both columns of the table lie within this range, so other text skips the search.
    if (code < 0x621 || code > 0xFEFC) return nullptr;
    const auto found = std::ranges::find(ArabicLetters, code, form);
    return found == std::end(ArabicLetters) ? nullptr : found;
}

}  // namespace

int32_t ArabicSupport::GetIsolatedCode(int32_t code) {
    const ArabicLetter* letter = FindArabicLetter(code, &ArabicLetter::General);
    return letter ? letter->Isolated : code;
}

int32_t ArabicSupport::GetGeneralCode(int32_t code) {
    const ArabicLetter* letter = FindArabicLetter(code, &ArabicLetter::Isolated);
    return letter ? letter->General : code;
}

int32_t ArabicSupport::GetAlefAfterLam(int32_t code) {
    switch (code) {
        case 0xFE81: return 0xFEF5;
        case 0xFE83: return 0xFEF7;
        case 0xFE87: return 0xFEF9;
        case 0xFE8D: return 0xFEFB;
        default: return code;
    }
}

void ArabicSupport::Fix(std::vector<int32_t>& codes) {
    // Vowel marks lie in this range too, so a text without such codes has nothing to drop or
    // change.
    if (std::ranges::none_of(codes, [](int32_t code) { return code >= 0x621 && code <= 0xFEFC; })) return;
    size_t count = 0;
    // Points into codes; this holds because the vector is not resized until the loop is over.
    int32_t* joining = nullptr;  // the last letter, while the next may join it
    bool afterLam = false;
    for (const int32_t original : codes) {
        if (IsTashkeel(original)) continue;
        int32_t code = GetIsolatedCode(original);
        const ArabicLetter* letter = FindArabicLetter(code, &ArabicLetter::Isolated);
        if (!letter) {
            if (code <= 0xFFFFFF) joining = nullptr;
            codes[count++] = code;
            continue;
        }
        // The ligature takes the lam's slot and the alef gets none: 0x644, 0x627 at the start of a
        // word become the single code 0xFEFB. An old afterLam does no harm, as it counts only
        // while joining is set.
        if (joining && afterLam && GetAlefAfterLam(code) != code) {
            *joining = GetAlefAfterLam(code);
            joining = nullptr;
            continue;
        }
        // Must be read before the form is shifted below, or a lam would no longer equal its
        // isolated code.
        afterLam = code == IsolatedLam;
        // Adding 2 turns isolated into initial and final into medial; adding 1 turns isolated into
        // final. Three 0x628 in a row become 0xFE91, 0xFE92, 0xFE90. Hamza has one form, and
        // 0xFE80 + 1 would already be another letter.
        if (joining && code != IsolatedHamza) {
            *joining += 2;
            code += 1;
        }
        joining = letter->JoinsNext ? &codes[count] : nullptr;
        codes[count++] = code;
    }
    codes.resize(count);
    // Joined forms and ligatures are not in the isolated column, so they pass through unchanged.
    for (int32_t& code : codes) code = GetGeneralCode(code);
}

}  // namespace morvik
