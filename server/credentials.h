#pragma once

#include <string>
#include <string_view>

namespace morvik {

// 32 hexadecimal digits that nobody can guess.
std::string NewSecret();
bool IsSecret(std::string_view text);  // by its form

// What is stored of a secret: enough to know it again.
std::string DigestOf(std::string_view secret);
// Takes as long for every text, so that trying tells nothing.
bool IsDigestOf(std::string_view digest, std::string_view secret);

}  // namespace morvik
