// The walk through the tree: which graphics are drawn, in which order, how opaque and through which masks.

#include "engine/drawing/renderer_state.h"

namespace morvik::engine {

// Rebuilds the order, the masks and the inherited state in one walk. Elements carry the number of
// the walk that last met them, so those in the old order with another number have gone and are
// undrawn before that order is replaced. UpdateClips has to follow, since the masks listed here
// have no textures yet.
void Renderer::State::FindOrder() {
    OrderDirty = false;
    IndicesDirty = true;
    Walk++;
    Unsorted.clear();
    // Entry 0, for no mask, stays.
    Clips.resize(1);
    for (Object* root : World::Current().Roots()) Visit(*root, {});
    const auto& byOrder = &std::pair<int32_t, uint32_t>::first;
    // The sort must be stable, as equal sorting orders keep the sequence of the tree: a, b and c
    // with 0, 5 and 0 become a, c, b.
    if (!std::ranges::is_sorted(Unsorted, {}, byOrder)) std::ranges::stable_sort(Unsorted, {}, byOrder);

    for (const uint32_t index : Order) {
        Element& element = Elements[index];
        if (element.Drawn && element.Walk != Walk) Undraw(element);
    }
    Order.clear();
    Graphics.clear();
    for (const auto& [order, index] : Unsorted) {
        Order.push_back(index);
        Graphics.push_back(Elements[index].Owner);
        if (Elements[index].Drawn) continue;
        // This must come before SetMarks, which ignores elements that are not drawn. All three
        // marks are needed because Undraw leaves nothing but the owner.
        Elements[index].Drawn = true;
        SetMarks(index, MeshMark | LookMark | PlaceMark);
    }
}

// The state is passed by value, so what one child changes does not reach its siblings. An object's
// graphics are listed before its children's and so lie below them. Outside a canvas nothing is
// listed, but the walk goes on, since a canvas may come further down.
void Renderer::State::Visit(Object& object, Inherited state) {
    if (!object.ActiveInTree()) return;
    Inherited below = state;
    if (object._drawing == HasMore && !VisitMore(object, state, below)) return;
    if (state.OnCanvas) {
        ForGraphics(object, [&](uint32_t index) {
            Elements[index].Walk = Walk;
            Unsorted.emplace_back(state.SortingOrder, index);
            ElementRow& row = Rows[index];
            const uint32_t clip = Elements[index].Owner->Maskable() ? state.Clip : 0;
            // The same clip number may now mean another mask; UpdateClips finds that out by
            // comparing the rows.
            if (row.Opacity == state.Opacity && row.Clip() == clip) return;
            row.Opacity = state.Opacity;
            row.SetClipAndPicture(clip, row.Picture());
            RowChanged(index);
        });
    }
    for (Object* child : object.Children()) Visit(*child, below);
}

// Canvases and groups count for the object itself, masks only below it. False when nothing of it is drawn.
bool Renderer::State::VisitMore(Object& object, Inherited& state, Inherited& below) {
    if (const Canvas* canvas = object.Get<Canvas>()) {
        if (!canvas->Enabled()) return false;
        state.OnCanvas = true;
        if (canvas->OverridesSorting()) state.SortingOrder = canvas->SortingOrder();
    }
    state.Opacity = OpacityOf(object, state.Opacity);
    // This copy separates the two: group and canvas are already in it, while the masks below
    // change only below.Clip, and hiding the mask's graphic changes only state.
    below = state;
    const auto addClip = [&](Component& mask, Image* picture) {
        // With both kinds of mask on one object, the sprite mask gets the rectangle mask as its
        // outer one. A sprite mask without an Image has no picture and cuts by its rectangle
        // alone.
        Clips.push_back({&mask, below.Clip, picture, nullptr});
        below.Clip = static_cast<uint32_t>(Clips.size() - 1);
    };
    if (RectMask* mask = object.Get<RectMask>(); mask && mask->Enabled()) addClip(*mask, nullptr);
    if (SpriteMask* mask = object.Get<SpriteMask>(); mask && mask->Enabled()) {
        addClip(*mask, object.Get<Image>());
        if (!mask->ShowMaskGraphic) state.Opacity = 0;  // it can still be hit
    }
    return true;
}

// An alpha of 0.5 below an opacity of 0.8 gives 0.4, or 0.5 if the group ignores those above it. A
// group that is switched off passes on what it was given.
float Renderer::State::OpacityOf(const Object& object, float above) {
    const CanvasGroup* group = object._drawing == HasMore ? object.Get<CanvasGroup>() : nullptr;
    if (!group || !group->Enabled()) return above;
    return group->Alpha() * (group->IgnoreParentGroups ? 1 : above);
}

// Brings the opacity of a subtree up to date without a new walk, from the opacity that holds above
// the object. It has to agree with VisitMore: a hidden mask graphic gets 0, but its children get
// the full value.
void Renderer::State::SetOpacity(Object& object, float above) {
    const float opacity = OpacityOf(object, above);
    const SpriteMask* mask = object._drawing == HasMore ? object.Get<SpriteMask>() : nullptr;
    const bool hidden = mask && mask->Enabled() && !mask->ShowMaskGraphic;
    ForGraphics(object, [&](uint32_t index) {
        const float own = hidden ? 0 : opacity;
        if (std::exchange(Rows[index].Opacity, own) != own) RowChanged(index);
    });
    for (Object* child : object.Children()) SetOpacity(*child, opacity);
}

void Renderer::State::Undraw(Element& element) {
    UnusedVertices += element.VertexCapacity;
    Changed |= element.Seen;
    // This releases the material and picture and sets the capacities to 0, so the element gets new
    // stretches when it is next drawn. Entries still waiting in Marked or Touched then do no harm.
    element = {.Owner = element.Owner};
}

}  // namespace morvik::engine
