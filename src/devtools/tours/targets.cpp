/*
 * Turns the written targets of a tour into objects of the running scene, and tells where they are,
 * what they show and whether a tap would reach them. Searches start from AllShown, which walks the
 * scene anew at each call, so nothing is remembered from one frame to the next. Find narrows that
 * list part by part through Pick and Fits. WhatCovers asks the input what a tap would hit, and
 * both Tappable and the waiting in Tour build on its answer. Most functions only read;
 * ScrollIntoView is the one that moves something.
 */
#include "devtools/tours/targets.h"

#include <algorithm>

#include "core/support/parse_number.h"
#include "engine/device/device.h"
#include "engine/drawing/graphic.h"
#include "engine/input/scroll_view.h"
#include "engine/scene/world.h"
#include "ui/toolkit/lists/pooled_scroll.h"

namespace morvik::targets {

namespace {

using engine::Component;
using engine::Object;
using Objects = std::vector<Object*>;

// Judges the object by its own canvas and group, and by its activity in the tree. A disabled
// canvas above it is not noticed here: callers descend from the top and stop at the first object
// that is hidden, which hides all below it.
bool ShowsItself(const Object& object) {
    const engine::Canvas* canvas = object.Get<engine::Canvas>();
    const engine::CanvasGroup* group = object.Get<engine::CanvasGroup>();
    // Parked items of a pooled list are known by their name, whatever their active state says.
    if (object.Name() == PooledScrollBase::ParkedName) return false;
    return object.ActiveInTree() && (!canvas || canvas->Enabled()) &&
           (!group || !group->Enabled() || group->Alpha() > 0);
}

// Puts a parent before its children. Indices in targets and the choice of the first match rest on
// this order.
void AddShown(Object& object, Objects& shown) {
    if (!ShowsItself(object)) return;
    shown.push_back(&object);
    for (Object* child : object.Children()) AddShown(*child, shown);
}

Objects AllShown() {
    Objects shown;
    for (Object* root : engine::World::Current().Roots()) AddShown(*root, shown);
    return shown;
}

std::string OwnText(const Object& object) {
    const engine::Graphic* graphic = object.Get<engine::Graphic>();
    return graphic && graphic->Enabled() ? graphic->ShownText() : "";
}

std::string ActionIdOf(const Object& object) {
    for (const Component* part = object.FirstComponent(); part; part = Object::NextComponent(*part)) {
        const engine::ComponentType& type = part->ActualType();
        const engine::FieldInfo* id = type.Name().ends_with("ActionId") ? type.FindField("id") : nullptr;
        // The string is read straight from the component's memory at the field's offset. This
        // holds only while "id" is a std::string in every type whose name ends with "ActionId".
        if (id) return *reinterpret_cast<const std::string*>(reinterpret_cast<const char*>(part) + id->Offset);
    }
    return {};
}

// The first sign chooses the test: "@" an action id, "~" a part of the object's own text, ":" a
// component type. Otherwise the name counts, and "Row*" fits both "Row" and "Row12".
bool Fits(const Object& object, const std::string& name) {
    if (name.starts_with('@')) return ActionIdOf(object) == name.substr(1);
    if (name.starts_with('~')) return OwnText(object).find(name.substr(1)) != std::string::npos;
    for (const Component* part = object.FirstComponent(); part && name.starts_with(':');
         part = Object::NextComponent(*part)) {
        if (part->ActualType().Name() == name.substr(1)) return true;
    }
    return name.ends_with('*') ? object.Name().starts_with(name.substr(0, name.size() - 1)) : object.Name() == name;
}

// "Row" or "Row[2]" among the candidates.
Objects Pick(Objects candidates, std::string name) {
    std::optional<int32_t> index;
    // The index is cut off before the kind of name is looked at, so ids and texts can take one
    // too. In "Row[2]" the bracket is at 3, which leaves "2" as the index and "Row" as the name.
    if (const size_t bracket = name.rfind('['); name.ends_with(']') && bracket != name.npos) {
        index = RequireNumber<int32_t>(name.substr(bracket + 1, name.size() - bracket - 2));
        name.resize(bracket);
    }
    std::erase_if(candidates, [&](const Object* object) { return !Fits(*object, name); });
    // Sorted before the index is applied, so "[0]" after an action id means the highest on the
    // screen. Those at equal height stay in tree order.
    if (name.starts_with('@'))
        std::ranges::stable_sort(candidates, {}, [](const Object* own) { return -Centre(*own).y; });
    if (!index) return candidates;
    // Counts from 0, and from the end when negative: of 3 candidates, "[-1]" is the one at 2. With
    // "[-5]" the sum wraps to a huge number, fails the check below and gives nothing.
    const size_t at = *index < 0 ? candidates.size() + *index : *index;
    return at < candidates.size() ? Objects{candidates[at]} : Objects{};
}

const Object* TakerOfTaps(const Object& object) {
    for (const Object* above = &object; above; above = above->Parent()) {
        if (above->Get<engine::PointerClickHandler>() || above->Get<engine::PointerDownHandler>()) return above;
    }
    return nullptr;
}

Vector2 SizeOnScreen(const Object& object) {
    const auto corners = object.Transform().WorldCorners();
    return (corners[2] - corners[0]).XY();
}

void Describe(const Object& object, int depth, std::string& text) {
    if (!ShowsItself(object)) return;
    const auto pair = [](Vector2 v, const char* between) {
        return std::to_string(std::lround(v.x)) + between + std::to_string(std::lround(v.y));
    };
    // A line may read: Row  540,960 200x80 :Button @buy "Buy". The signs ":" and "@" are those
    // that Fits takes, so they can be copied into a target.
    text += std::string(2 * depth, ' ') + object.Name() + "  " + pair(Centre(object), ",") + " " +
            pair(SizeOnScreen(object), "x");
    for (const Component* part = object.FirstComponent(); part; part = Object::NextComponent(*part)) {
        text += " :" + part->ActualType().Name();
    }
    if (const std::string id = ActionIdOf(object); !id.empty()) text += " @" + id;
    if (const std::string own = OwnText(object); !own.empty()) text += " \"" + own + "\"";
    text += '\n';
    for (const Object* child : object.Children()) Describe(*child, depth + 1, text);
}

// In the same row, or beside the row.
bool StandsBeside(const Object& one, const Object& button) {
    const Object* group = button.Parent();
    // Climbs from the button's parent by at most two levels. The other one may thus share its
    // parent, its grandparent or the parent above that.
    for (int level = 0; level < 2 && group && group != one.Parent(); level++) group = group->Parent();
    return group && group == one.Parent();
}

}  // namespace

std::optional<Vector2> ReadPoint(const std::string& word) {
    const size_t comma = word.find(',');
    if (comma == word.npos) return std::nullopt;
    const auto x = ParseNumber<float>(word.substr(0, comma)), y = ParseNumber<float>(word.substr(comma + 1));
    return x && y ? std::optional(Vector2{*x, *y}) : std::nullopt;
}

std::vector<engine::Object*> Find(const std::string& target) {
    const Objects shown = AllShown();
    Objects found;
    for (size_t start = 0, end = 0; end < target.size(); start = end + 1) {
        // Text after "~" runs to the end of the target, since it may contain a "/" itself.
        end = target[start] == '~' ? target.size() : std::min(target.find('/', start), target.size());
        Objects below = shown;
        std::erase_if(below, [&](const Object* object) {
            // Each further part looks at any depth below what the part before found, but not at
            // those objects themselves. An index counts over all of them together: "Row/Icon[1]"
            // is the second icon in all rows, not the second of each.
            const auto holds = [&](const Object* outer) { return object != outer && object->IsPartOf(*outer); };
            return start > 0 && std::ranges::none_of(found, holds);
        });
        found = Pick(std::move(below), target.substr(start, end - start));
    }
    return found;
}

std::vector<engine::Object*> Tappable() {
    const Vector2 size = engine::Device::Current().ScreenSize;
    const Rect screen{0, 0, size.x, size.y};
    Objects found = AllShown();
    std::erase_if(found, [&](const Object* object) {
        const bool takesTaps = object->Get<engine::PointerClickHandler>() || object->Get<engine::PointerDownHandler>();
        return !takesTaps || !screen.Contains(Centre(*object)) || !WhatCovers(*object).empty();
    });
    return found;
}

// Of a row or column: one that is too many is pushed under its neighbour, or under what stands beside the row.
std::string ButtonsUnderOthers() {
    const engine::Input& input = engine::Input::Current();
    // Neither may be more than twice the other: 100 and 200 pass, 100 and 201 do not. This leaves
    // out large areas behind or around a button.
    const auto isAsWide = [](float size, float other) { return other <= 2 * size && size <= 2 * other; };
    std::string text;
    for (const Object* button : AllShown()) {
        if (ActionIdOf(*button).empty() || TakerOfTaps(*button) != button) continue;
        const Vector2 size = SizeOnScreen(*button);
        // Probes the middle and the points a quarter of the width to either side. A button 200
        // wide with its middle at 500 is tried at 500, 450 and 550, so a neighbour that covers a
        // quarter from one side is met.
        for (const float side : {0.0f, -0.25f, 0.25f}) {
            const Object* hit = input.Hit(Centre(*button) + Vector2{side * size.x, 0});
            const Object* other = hit ? TakerOfTaps(*hit) : nullptr;
            if (!other || other == button || !StandsBeside(*other, *button) || ActionIdOf(*other).empty()) continue;
            const Vector2 otherSize = SizeOnScreen(*other);
            if (!isAsWide(size.x, otherSize.x) || !isAsWide(size.y, otherSize.y)) continue;
            text += PathOf(*button) + " lies under " + PathOf(*other) + "\n";
            break;
        }
    }
    return text;
}

Vector2 Centre(const engine::Object& object) {
    const auto corners = object.Transform().WorldCorners();
    return (corners[0].XY() + corners[2].XY()) / 2;
}

std::string WhatCovers(const engine::Object& object) {
    const engine::Input& input = engine::Input::Current();
    if (!input.On) return "input is switched off";
    const Object* hit = input.Hit(Centre(object));
    if (!hit) return "nothing takes a tap there";
    const Object* taker = TakerOfTaps(object);
    // A hit on a child counts, and so does one on another part of the same button: a label is
    // reached when the tap lands on the background that shares its taker.
    if (hit->IsPartOf(object) || (taker && taker == TakerOfTaps(*hit))) return {};
    return "it lies under " + PathOf(*hit);
}

void ScrollIntoView(const engine::Object& object) {
    // Goes from the innermost list outwards and measures the middle anew each time, as moving one
    // list shifts the object within the next.
    for (const Object* above = object.Parent(); above; above = above->Parent()) {
        engine::ScrollView* list = above->Get<engine::ScrollView>();
        if (!list || !list->IsActive() || !list->Content || !object.IsPartOf(*list->Content)) continue;
        const Object& view = list->Viewport ? *list->Viewport : *above;
        if (view.Transform().ContainsScreenPoint(Centre(object))) continue;
        // The content moves by the way from the object to the middle of the view, along the axes
        // that the list scrolls. With the view's middle at 900 and the object at 200, it moves by
        // 700.
        const Vector2 way = Centre(view) - Centre(object);
        engine::Transform& content = list->Content->Transform();
        content.SetPosition(content.Position() + Vector3{list->Horizontal ? way.x : 0, list->Vertical ? way.y : 0, 0});
        // Momentum left from an earlier drag would carry the object away again.
        list->StopMovement();
        engine::PointerEvent noMovement;
        list->OnScroll(noMovement);
    }
}

std::string PathOf(const engine::Object& object) {
    return object.Parent() ? PathOf(*object.Parent()) + "/" + object.Name() : object.Name();
}

std::string TextsOf(const engine::Object& object) {
    if (!ShowsItself(object)) return {};
    std::string text = OwnText(object);
    for (const Object* child : object.Children()) {
        const std::string more = TextsOf(*child);
        // A blank goes only between two texts that are not empty, so silent children leave no
        // gaps.
        text += (text.empty() || more.empty() ? "" : " ") + more;
    }
    return text;
}

std::string DescribeTree(const engine::Object* top) {
    std::string text;
    if (top) return Describe(*top, 0, text), text;
    for (const Object* root : engine::World::Current().Roots()) {
        // Roots without any graphic below them have nothing to show and would only lengthen the
        // text.
        if (root->GetInDescendants<engine::Graphic>()) Describe(*root, 0, text);
    }
    return text;
}

}  // namespace morvik::targets
