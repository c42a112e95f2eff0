/*
 * Remembers the keyboard opened last and feeds typed characters into its text. The pointer to it
 * is weak, so whoever opened it must keep it; once it is let go or closed, Type answers false and
 * the character is left to the caller.
 */
#include "engine/input/keyboard.h"

#include "core/support/text.h"

namespace morvik::engine {

namespace {

std::weak_ptr<Keyboard> Last;
float CoveredHeight = 0;

}  // namespace

std::shared_ptr<Keyboard> Keyboard::Open(const std::string& text, const Options& options) {
    if (const auto open = Last.lock()) open->Close();
    auto keyboard = std::make_shared<Keyboard>(text, options);
    Last = keyboard;
    return keyboard;
}

float Keyboard::Height() { return CoveredHeight; }

void Keyboard::SetHeight(float pixels) { CoveredHeight = pixels; }

bool Keyboard::IsOpen() {
    const auto keyboard = Last.lock();
    return keyboard && keyboard->_active;
}

Rect Keyboard::OpenCaret() { return IsOpen() ? Last.lock()->_caret : Rect(); }

bool Keyboard::Type(char32_t character) {
    if (!IsOpen()) return false;
    Keyboard& keyboard = *Last.lock();
    if (character == Escape) {
        keyboard._cancelled = true;
        keyboard.Close();
    } else if (character == Return && !keyboard._options.MultiLine) {
        keyboard.Close();
    } else if (character == Delete) {
        // Continuation bytes of UTF-8 go first, then the lead byte: an é, C3 A9, loses both.
        std::string& text = keyboard._text;
        while (!text.empty() && (text.back() & 0xC0) == 0x80) text.pop_back();
        if (!text.empty()) text.pop_back();
    } else if (character >= ' ' || character == Return) {
        // Tried on a copy, so that a character beyond the limit leaves the text as it was.
        std::string text = keyboard._text;
        AppendCharacter(text, character);
        const int32_t limit = keyboard._options.CharacterLimit;
        if (limit <= 0 || Utf16Length(text) <= static_cast<size_t>(limit)) keyboard._text = std::move(text);
    }
    // True for ignored characters as well.
    return true;
}

}  // namespace morvik::engine
