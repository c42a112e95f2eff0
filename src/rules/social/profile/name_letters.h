#pragma once

namespace morvik {

// Letters and digits that the game's fonts draw. A name without any would show nothing.
inline constexpr char16_t DrawnLetters[][2] = {
    {u'0', u'9'},     {u'A', u'Z'},     {u'a', u'z'},     {0x00C0, 0x00D6}, {0x00D8, 0x00F6},
    {0x00F8, 0x024F},                                                                          // Latin
    {0x1EA0, 0x1EF9}, {0xFF21, 0xFF3A}, {0xFF41, 0xFF5A}, {0x0391, 0x03A1}, {0x03A3, 0x03CE},  // Greek
    {0x0400, 0x0481}, {0x048A, 0x0525}, {0x0531, 0x0556}, {0x0561, 0x0586},                    // Cyrillic, Armenian
    {0x05D0, 0x05EA}, {0x0621, 0x063A}, {0x0641, 0x064A}, {0x10D0, 0x10FA},  // Hebrew, Arabic, Georgian
    {0x3041, 0x3094}, {0x30A1, 0x30F6}, {0x3105, 0x3129}, {0x4E00, 0x9FA5},  // Japanese, Chinese
    {0xAC00, 0xD7A3},                                                        // Korean
};

// Signs that show too, but make no name of a person.
inline constexpr char16_t DrawnSigns[][2] = {{u'!', u'~'}, {0x00A1, 0x00AC}, {0x2190, 0x2193}, {0x2600, 0x266F}};

}  // namespace morvik
