#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <utility>

#include "core/json/enum_names.h"
#include "core/support/vectors.h"

namespace morvik::engine {

MORVIK_ENUM(KeyboardKind, Default, Number, Email, Name)

// The on-screen keyboard: the only way text enters the game. On a desktop the window's own text input stands behind it:
// return submits (or begins a new line where several are wanted), escape cancels and is not also the back key.
class Keyboard {
public:
    struct Options {
        KeyboardKind Kind = KeyboardKind::Default;
        int32_t CharacterLimit = 0;  // 0: none; counted in UTF-16 units
        bool MultiLine = false;
        bool Secure = false;
        bool Autocorrect = true;
    };
    // Closes the one that was open.
    static std::shared_ptr<Keyboard> Open(const std::string& text, const Options& options);
    static float Height();  // pixels of the screen that it covers; tests set it
    static void SetHeight(float pixels);

    // What the player types, with these keys among it. False when no keyboard is open.
    static constexpr char32_t Return = '\n', Delete = '\b', Escape = 0x1B;
    static bool Type(char32_t character);
    static bool IsOpen();
    static Rect OpenCaret();  // the caret of the open one; empty without

    Keyboard(std::string text, const Options& options) : _text(std::move(text)), _options(options) {}
    const std::string& Text() const { return _text; }
    void SetText(std::string text) { _text = std::move(text); }
    // In pixels of the screen. An input method offers its characters there.
    void SetCaret(const Rect& caret) { _caret = caret; }
    bool Active() const { return _active; }
    bool Cancelled() const { return _cancelled; }
    void Close() { _active = false; }

private:
    std::string _text;
    Options _options;
    Rect _caret;
    bool _active = true;
    bool _cancelled = false;
};

}  // namespace morvik::engine
