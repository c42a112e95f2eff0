// Puts the elements into as few draw calls as give the same picture.

#include "engine/drawing/renderer_state.h"

namespace morvik::engine {

namespace {

// Elements of one look that can be drawn together.
struct LookGroup {
    uint32_t First;  // element
    ScreenExtent Covered;
    std::vector<ScreenExtent> Parts;

    void Add(const ScreenExtent& extent) {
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

int32_t Renderer::State::CountChangesOfLook() const {
    int32_t changes = 0;
    uint32_t last = 0;
    for (const uint32_t index : Order) {
        if (Elements[index].Seen) changes += !LookAlike(index, std::exchange(last, index));
    }
    return changes;
}

// An element joins the lowest group of its look that it can reach without passing under anything that it touches.
std::vector<uint32_t> Renderer::State::GroupByLook() const {
    constexpr ScreenExtent Everywhere{{-1e9f, -1e9f}, {1e9f, 1e9f}};
    std::vector<LookGroup> groups;
    std::vector<std::pair<size_t, uint32_t>> grouped;
    grouped.reserve(Order.size());
    for (const uint32_t index : Order) {
        size_t joined = groups.size();
        if (!Elements[index].Seen) {
            grouped.emplace_back(SIZE_MAX, index);
            continue;
        }
        const ScreenExtent extent = Elements[index].Roams() ? Everywhere : ExtentOf(index);
        for (size_t i = groups.size(); i-- > 0;) {
            if (LookAlike(groups[i].First, index)) joined = i;
            if (groups[i].Meets(extent)) break;
        }
        if (joined == groups.size()) groups.push_back({index, extent});
        groups[joined].Add(extent);
        grouped.emplace_back(joined, index);
    }
    std::ranges::stable_sort(grouped, {}, &std::pair<size_t, uint32_t>::first);
    std::vector<uint32_t> sequence;
    sequence.reserve(grouped.size());
    for (const auto& [group, index] : grouped) sequence.push_back(index);
    return sequence;
}

// A screen of few batches is drawn in its order, which costs nothing while things move.
void Renderer::State::FindSequence() {
    constexpr int32_t FewBatches = 40;
    Regrouped = CountChangesOfLook() > FewBatches;
    std::vector<uint32_t> sequence = Regrouped ? GroupByLook() : Order;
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

void Renderer::State::MakeBatches() {
    BatchesDirty = false;
    const std::vector<Batch> before = std::exchange(Batches, {});
    Batches.reserve(before.size());
    uint32_t last = 0;
    for (const uint32_t index : Sequence) {
        const Element& element = Elements[index];
        if (!element.Seen) continue;
        // What is not seen between two of a look is drawn with them, unless their shader might bring it into view.
        const bool joins =
            LookAlike(index, std::exchange(last, index)) && !Batches.empty() &&
            (Batches.back().FirstIndex + Batches.back().IndexCount == element.FirstIndex || !element.Roams());
        if (!joins) Batches.push_back({element.Material, element.Picture, MaskOf(index), element.FirstIndex, 0});
        Batches.back().IndexCount = element.FirstIndex + element.IndexCapacity - Batches.back().FirstIndex;
    }
    Changed |= !std::ranges::equal(before, Batches, {}, &Batch::Mask, &Batch::Mask);
}

}  // namespace morvik::engine
