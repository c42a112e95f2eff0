/*
 * Formats a float with to_chars, whose shortest form always fits the buffer, so the error code
 * goes unread.
 */
#include "core/support/text_form.h"

#include <charconv>

namespace morvik {

std::string TextForm(float value) {
    char text[32];
    return {text, std::to_chars(text, text + sizeof text, value).ptr};
}

}  // namespace morvik
