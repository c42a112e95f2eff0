// Masks, and what they, the edge of the screen and opacity leave to be seen.

#include "engine/device/device.h"
#include "engine/drawing/renderer_state.h"

namespace morvik::engine {

// Builds a new table with one row for each mask and swaps it in only when it differs from the last
// one. Entry 0 stands for no mask and keeps its default row. FindOrder lists a mask after the one
// around it, so the row of clip.Outer is already finished when an inner mask copies and narrows
// it.
void Renderer::State::UpdateClips() {
    std::vector<ClipRow> rows(Clips.size());
    for (size_t i = 1; i < Clips.size(); i++) {
        Clip& clip = Clips[i];
        // A mask without a picture takes over the texture from further out. One with a picture
        // replaces it, and of the masks around it only the bounds still count.
        auto texture = clip.Picture ? clip.Picture->DrawingTexture() : Clips[clip.Outer].MaskTexture;
        if (clip.Picture && !texture) texture = Texture::White();
        if (clip.MaskTexture != texture) BatchesDirty = true;
        clip.MaskTexture = std::move(texture);
        ClipRow& row = rows[i];
        row = rows[clip.Outer];
        const engine::Transform& transform = clip.Mask->Transform();
        const morvik::Rect rect = clip.Picture ? clip.Picture->DrawingRect() : transform.Rect();
        const Matrix& matrix = transform.LocalToWorld();
        const Vector2 corners[] = {matrix.Point(rect.Min()).XY(), matrix.Point({rect.XMin(), rect.YMax()}).XY(),
                                   matrix.Point(rect.Max()).XY(), matrix.Point({rect.XMax(), rect.YMin()}).XY()};
        // The bounds are upright, and in a turned mask any of the four corners can be the
        // outermost.
        const auto [minX, maxX] = std::ranges::minmax(corners, {}, &Vector2::x);
        const auto [minY, maxY] = std::ranges::minmax(corners, {}, &Vector2::y);
        row.Min = {std::max(row.Min.x, minX.x), std::max(row.Min.y, minY.y)};
        row.Max = {std::min(row.Max.x, maxX.x), std::min(row.Max.y, maxY.y)};
        if (!clip.Picture) continue;
        // From the screen into the picture's rectangle, and to shares of it.
        const Matrix toPicture = matrix.Inverse();
        const Vector2 size = rect.Size();
        // For a rectangle from (-50, -50) with size (100, 100) and a matrix that only moves by
        // (200, 300), MaskX is (0.01, 0), MaskY (0, 0.01) and MaskOrigin (-1.5, -2.5). The screen
        // point (200, 300) then gives (0.5, 0.5), the middle of the picture.
        row.MaskX = toPicture.X.XY() / size;
        row.MaskY = toPicture.Y.XY() / size;
        row.MaskOrigin = (toPicture.Origin.XY() - rect.Min()) / size;
        const auto& sprite = clip.Picture->ShownSprite();
        const morvik::Rect uv = sprite ? sprite->UvRect() : morvik::Rect{0, 0, 1, 1};
        row.MaskUvMin = uv.Min();
        row.MaskUvMax = uv.Max();
    }
    if (rows == ClipRows) return;
    // An element's own row stays the same when only its mask moves, so it is touched here for
    // FindSeen to test it again. A number beyond the old table belongs to an added mask and must
    // not be looked up there.
    for (const uint32_t index : Order) {
        const uint32_t clip = Rows[index].Clip();
        if (clip >= ClipRows.size() || rows[clip] != ClipRows[clip]) Touch(index);
    }
    ClipRows = std::move(rows);
    if (Device) Device->UploadClips(ClipRows);
}

// Turns the middle of the mesh's box and adds up how far its halves reach along each screen axis,
// which spares turning four corners. A mesh from (0, 0) to (100, 20), turned by X = (0, 1) and Y =
// (-1, 0) about the origin, has its centre at (-10, 50) and a reach of (10, 50), so it covers
// (-20, 0) to (0, 100).
ScreenExtent Renderer::State::ExtentOf(uint32_t index) const {
    const Element& element = Elements[index];
    const ElementRow& row = Rows[index];
    const Vector2 middle = (element.Min + element.Max) / 2, half = (element.Max - element.Min) / 2;
    const Vector2 centre = row.Origin + row.X * middle.x + row.Y * middle.y;
    const Vector2 reach{std::abs(row.X.x) * half.x + std::abs(row.Y.x) * half.y,
                        std::abs(row.X.y) * half.x + std::abs(row.Y.y) * half.y};
    return {centre - reach, centre + reach};
}

bool Renderer::State::CanBeSeen(uint32_t index) const {
    const Element& element = Elements[index];
    const ElementRow& row = Rows[index];
    if (!element.Drawn || element.IndexCount == 0 || !element.Material || !(row.Opacity > 0)) return false;
    const ScreenExtent extent = ExtentOf(index);
    const ClipRow& clip = ClipRows[row.Clip()];
    // The masks' bounds hold for roaming shaders too; only the tests for flatness and the screen
    // are waived for them.
    if (!extent.Meets({clip.Min, clip.Max})) return false;
    const bool flat = extent.Min.x == extent.Max.x || extent.Min.y == extent.Max.y;  // the fill of an empty bar
    const Vector2 margin = ScreenSize / 32;  // for shaders that draw a little beyond their mesh
    return (!flat && extent.Meets({Vector2() - margin, ScreenSize + margin})) || element.Roams();
}

// What is not seen makes no batches, and what happens to it no new picture.
void Renderer::State::FindSeen() {
    const Vector2 screen = engine::Device::Current().ScreenSize;
    if (std::exchange(ScreenSize, screen) != screen) {
        for (const uint32_t index : Order) Touch(index);
    }
    // Only touched elements are tested again, so a change to anything that CanBeSeen reads has to
    // touch the element first. UpdateClips must therefore have run before this.
    for (const uint32_t index : Touched) {
        Element& element = Elements[index];
        element.Touched = false;
        const bool seen = CanBeSeen(index), wasSeen = std::exchange(element.Seen, seen);
        BatchesDirty |= seen != wasSeen;
        Changed |= seen || wasSeen;
    }
    Touched.clear();
}

// Notices seen elements that have changed places without being touched themselves. Unseen ones are
// left out, so moving them about in the order does not call for a new picture.
void Renderer::State::CompareSeenOrder() {
    std::vector<uint32_t> order;
    order.reserve(Order.size());
    std::ranges::copy_if(Order, std::back_inserter(order), [this](uint32_t index) { return Elements[index].Seen; });
    Changed |= order != SeenOrder;
    SeenOrder = std::move(order);
}

}  // namespace morvik::engine
