#pragma once

#include <string>
#include <vector>

#include "engine/drawing/texture.h"

namespace morvik {

// Pictures at a third of their size, side by side in rows.
class PictureSheet {
public:
    void Add(const engine::Picture& picture);
    bool Empty() const { return _thumbnails.empty(); }
    engine::Picture Draw() const;

private:
    std::vector<engine::Picture> _thumbnails;
};

// Both fail when they cannot.
engine::Picture TakeScreenPicture();
void WritePng(const std::string& file, const engine::Picture& picture);

}  // namespace morvik
