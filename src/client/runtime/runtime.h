#pragma once

namespace morvik {

// Makes the components of this folder known to scenes and templates. Once at start-up.
void RegisterRuntimeTypes();

}  // namespace morvik
