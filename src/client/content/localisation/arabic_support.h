#pragma once

#include <cstdint>
#include <vector>

namespace morvik {

// The text renderer draws one glyph for each code and knows nothing of joining: here Arabic letters become the
// presentation forms of their place in the word. The order stays the logical one.
class ArabicSupport {
public:
    // In place. Vowel marks are dropped; letters join across the renderer's markers (codes above 0xFFFFFF).
    static void Fix(std::vector<int32_t>& characterCodes);

    static bool IsArabic(int32_t code) {
        return (code >= 0x620 && code <= 0x64A) || (code >= 0xFB50 && code <= 0xFBFF) ||
               (code >= 0xFE70 && code <= 0xFEFC);
    }
    static bool IsTashkeel(int32_t code) { return code >= 0x64B && code <= 0x653; }

    // Other codes come back as they are.
    static int32_t GetIsolatedCode(int32_t code);
    static int32_t GetGeneralCode(int32_t code);
    static int32_t GetAlefAfterLam(int32_t code);
};

}  // namespace morvik
