#pragma once

namespace morvik {

// Makes the services of the scene "Main" and the components of this folder known to scenes and templates. Once at
// start-up.
void RegisterAppTypes();

}  // namespace morvik
