#pragma once

namespace morvik {

// The components that fill the gallery's pages of buttons, tabs and icons.
void RegisterToolkitPageTypes();

}  // namespace morvik
