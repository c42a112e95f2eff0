// Puts the elements into as few draw calls as give the same picture.

#include "engine/drawing/renderer_state.h"

namespace morvik::engine {

namespace {

// The pictures of one draw call: a single one over any area, or two over a small one.
class PictureChoice {
public:
    explicit PictureChoice(float roomForTwo) : _roomForTwo(roomForTwo) {}

    bool Takes(const Texture* picture, float area) const {
        if (_count == 1 && _pictures[0] == picture) return true;
        return _area + area < _roomForTwo && PlaceOf(picture) < MostPicturesInBatch;
    }
    uint32_t Add(const Texture* picture, float area) {  // its place
        const uint32_t place = PlaceOf(picture);
        if (place == _count) _pictures[_count++] = picture;
        _area += area;
        return place;
    }

private:
    uint32_t PlaceOf(const Texture* picture) const {
        uint32_t place = 0;
        while (place < _count && _pictures[place] != picture) place++;
        return place;
    }

    std::array<const Texture*, MostPicturesInBatch> _pictures{};
    uint32_t _count = 0;
    float _area = 0;
    float _roomForTwo;
};

// Elements that can be drawn together.
struct LookGroup {
    const engine::Material* Material;
    const Texture* Mask;
    PictureChoice Pictures;
    ScreenExtent Covered;
    std::vector<ScreenExtent> Parts;

    bool Takes(const engine::Material* material, const Texture* mask, const Texture* picture, float area) const {
        return Material == material && Mask == mask && Pictures.Takes(picture, area);
    }
    void Add(const Texture* picture, const ScreenExtent& extent) {
        Pictures.Add(picture, extent.Area());
        Covered.Cover(extent);
        Parts.push_back(extent);
    }
    // The latest parts first: neighbours in the tree tend to be neighbours on the screen.
    bool Meets(const ScreenExtent& extent) const {
        return Covered.Meets(extent) &&
               std::any_of(Parts.rbegin(), Parts.rend(), [&](const ScreenExtent& part) { return part.Meets(extent); });
    }
};

}  // namespace

bool Renderer::State::LookAlike(uint32_t one, uint32_t other) const {
    return Elements[one].Material == Elements[other].Material && Elements[one].Picture == Elements[other].Picture &&
           MaskOf(one) == MaskOf(other);
}

// The area that a batch with this element may cover and still have a second picture. Choosing between two is work for
// every pixel: it is for the icons and bars of a crowded screen, never for a backdrop.
float Renderer::State::RoomForTwoPictures(uint32_t index) const {
    constexpr float ShareOfScreen = 0.2f;
    const Element& element = Elements[index];
    if (!Crowded || MaskOf(index) || !element.TakesTwoPictures() || element.Roams()) return 0;
    return ScreenSize.x * ScreenSize.y * ShareOfScreen;
}

int32_t Renderer::State::CountChangesOfLook() const {
    int32_t changes = 0;
    uint32_t last = 0;
    for (const uint32_t index : Order) {
        if (!Elements[index].Seen) continue;
        if (!LookAlike(index, last)) changes++;
        last = index;
    }
    return changes;
}

// An element joins the lowest group that takes it and that it can reach without passing under anything that it touches.
Renderer::State::Grouping Renderer::State::GroupByLook() const {
    constexpr ScreenExtent Everywhere{{-1e9f, -1e9f}, {1e9f, 1e9f}};
    std::vector<LookGroup> groups;
    std::vector<std::pair<size_t, uint32_t>> grouped;
    grouped.reserve(Order.size());
    for (const uint32_t index : Order) {
        size_t joined = groups.size();
        const Element& element = Elements[index];
        if (!element.Seen) {
            grouped.emplace_back(SIZE_MAX, index);
            continue;
        }
        const ScreenExtent extent = element.Roams() ? Everywhere : ExtentOf(index);
        const Texture* const mask = MaskOf(index).get();
        for (size_t i = groups.size(); i-- > 0;) {
            if (groups[i].Takes(element.Material.get(), mask, element.Picture.get(), extent.Area())) joined = i;
            if (groups[i].Meets(extent)) break;
        }
        if (joined == groups.size())
            groups.push_back({element.Material.get(), mask, PictureChoice(RoomForTwoPictures(index)), extent});
        groups[joined].Add(element.Picture.get(), extent);
        grouped.emplace_back(joined, index);
    }
    std::ranges::stable_sort(grouped, {}, &std::pair<size_t, uint32_t>::first);
    std::vector<uint32_t> sequence;
    sequence.reserve(grouped.size());
    for (const auto& [group, index] : grouped) sequence.push_back(index);
    return {std::move(sequence), groups.size()};
}

// Batches get second pictures only when there would be too many without. Once that is so, it is not tried again
// without them until the screen has grown simpler.
std::vector<uint32_t> Renderer::State::GroupWithinBudget(int32_t changesOfLook) {
    constexpr size_t MostBatches = 60;
    if (!Crowded || changesOfLook < CrowdedFrom) {
        Crowded = false;
        Grouping plain = GroupByLook();
        if (plain.Groups <= MostBatches) return std::move(plain.Sequence);
        Crowded = true;
        CrowdedFrom = changesOfLook;
    }
    return GroupByLook().Sequence;
}

// A screen of few batches is drawn in its order, which costs nothing while things move.
void Renderer::State::FindSequence() {
    constexpr int32_t FewBatches = 40;
    const int32_t changesOfLook = CountChangesOfLook();
    const bool wasCrowded = Crowded;
    Regrouped = changesOfLook > FewBatches;
    Crowded &= Regrouped;
    std::vector<uint32_t> sequence = Regrouped ? GroupWithinBudget(changesOfLook) : Order;
    BatchesDirty |= Crowded != wasCrowded;
    IndicesDirty |= sequence != Sequence;
    Sequence = std::move(sequence);
}

// Puts the triangles into their sequence, and closes the gaps between the vertices when there are many.
void Renderer::State::ArrangeArrays() {
    IndicesDirty = false;
    BatchesDirty = true;
    const bool pack = UnusedVertices > 4096 && UnusedVertices > Vertices.size() / 2;
    std::vector<DeviceVertex> vertices;
    std::vector<uint32_t> indices;
    indices.reserve(Indices.size());
    for (const uint32_t index : Sequence) {
        Element& element = Elements[index];
        const uint32_t* from = Indices.data() + element.FirstIndex;
        element.FirstIndex = static_cast<uint32_t>(indices.size());
        indices.insert(indices.end(), from, from + element.IndexCapacity);
        if (!pack) continue;
        const auto first = static_cast<uint32_t>(vertices.size());
        vertices.insert(vertices.end(), Vertices.begin() + element.FirstVertex,
                        Vertices.begin() + element.FirstVertex + element.VertexCapacity);
        for (size_t i = element.FirstIndex; i < indices.size(); i++) indices[i] += first - element.FirstVertex;
        element.FirstVertex = first;
    }
    Indices = std::move(indices);
    ChangedIndices.Clear();
    ChangedIndices.Add(0, Indices.size());
    if (!pack) return;
    Vertices = std::move(vertices);
    UnusedVertices = 0;
    ChangedVertices.Clear();
    ChangedVertices.Add(0, Vertices.size());
}

// What is not seen between two of a batch is drawn with them, unless their shader might bring it into view.
bool Renderer::State::CanFollow(const Batch& batch, uint32_t index) const {
    const Element& element = Elements[index];
    return batch.Material == element.Material && batch.Mask == MaskOf(index) &&
           (batch.FirstIndex + batch.IndexCount == element.FirstIndex || !element.Roams());
}

// Its place among the pictures of its batch. That changes nothing that is seen.
void Renderer::State::SetPicture(uint32_t index, uint32_t picture) {
    ElementRow& row = Rows[index];
    if (row.Picture() == picture) return;
    row.SetClipAndPicture(row.Clip(), picture);
    UploadRowLater(index);
}

void Renderer::State::MakeBatches() {
    BatchesDirty = false;
    const std::vector<Batch> before = std::exchange(Batches, {});
    Batches.reserve(before.size());
    PictureChoice pictures(0);
    for (const uint32_t index : Sequence) {
        const Element& element = Elements[index];
        if (!element.Seen) continue;
        const float area = Crowded ? ExtentOf(index).Area() : 0;
        if (Batches.empty() || !CanFollow(Batches.back(), index) || !pictures.Takes(element.Picture.get(), area)) {
            Batches.push_back({.Material = element.Material, .Mask = MaskOf(index), .FirstIndex = element.FirstIndex});
            pictures = PictureChoice(RoomForTwoPictures(index));
        }
        Batch& batch = Batches.back();
        const uint32_t picture = pictures.Add(element.Picture.get(), area);
        if (picture == batch.PictureCount) batch.Pictures[batch.PictureCount++] = element.Picture;
        SetPicture(index, picture);
        batch.IndexCount = element.FirstIndex + element.IndexCapacity - batch.FirstIndex;
    }
    Changed |= !std::ranges::equal(before, Batches, {}, &Batch::Mask, &Batch::Mask);
}

}  // namespace morvik::engine
