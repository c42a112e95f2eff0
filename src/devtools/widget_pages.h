#pragma once

namespace morvik {

// What the gallery's pages of lists and bars are filled by.
void RegisterWidgetPageTypes();

}  // namespace morvik
