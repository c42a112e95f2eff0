#pragma once

#include <string>

namespace morvik {

// The player whose game the device holds, but not his credentials any more: their key is gone, or the folder has come
// from another computer. Empty for everybody else.
std::string PlayerWithoutCredentials();

void StoreCredentials(const std::string& deviceId, const std::string& authToken);

}  // namespace morvik
