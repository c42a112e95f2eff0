#pragma once

#include <string>
#include <vector>

namespace morvik {

// Pages that show what the engine can do, one template each in "pages/". A new page is a new file there.
class Gallery {
public:
    static std::vector<std::string> Names();
    static void Open(const std::string& page);  // in the present world; fails with the names when there is no such page

    // Runs every page for some frames and writes them side by side into one picture.
    static void DrawSheet(const std::string& file, int frames);
};

void RegisterGalleryTypes();

}  // namespace morvik
