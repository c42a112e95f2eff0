/*
 * Turns anchors, pivot, offsets, scale and rotation into rectangle sizes and world matrices. A
 * setter returns early on an equal value, otherwise writes its fields and calls Moved when the
 * place changes, UpdateSize when the size may. Moved marks the cached matrices of the subtree as
 * stale, and LocalToWorld rebuilds them on the next read, parents first. UpdateSize carries a new
 * size down the children and calls the resize hooks once all sizes are set. Questions about
 * points, corners and bounds start from LocalToWorld.
 */
#include "engine/scene/transform.h"

#include <limits>

#include "engine/scene/object.h"
#include "engine/scene/world_state.h"

namespace morvik::engine {

const Transform* Transform::ParentTransform() const { return _owner->_parent ? &_owner->_parent->_transform : nullptr; }

// With a parent 200 wide and pivots of 0.25 here and 0.5 there, anchors 0 to 1 give (0.25 - 0.5) *
// 200 = -50: the point lies 50 left of the parent's pivot.
Vector2 Transform::AnchorPoint() const {
    const Transform* parent = ParentTransform();
    if (!parent) return {};
    const Vector2 between = _anchorMin + (_anchorMax - _anchorMin) * _pivot;
    return (between - parent->_pivot) * parent->_size;
}

Matrix Transform::LocalMatrix() const { return Matrix::Of(LocalPosition(), _rotation, _scale); }

const Matrix& Transform::LocalToWorld() const {
    if (_matrixValid) return _localToWorld;
    const Transform* parent = ParentTransform();
    if (!parent) {
        _localToWorld = LocalMatrix();
    } else if (_rotation == Vector3()) {  // nearly all
        // Without rotation the local axes are only scaled, so scaling the parent's axes and moving
        // the origin gives the full product for less work.
        const Matrix& above = parent->LocalToWorld();
        _localToWorld = {above.X * _scale.x, above.Y * _scale.y, above.Z * _scale.z, above.Point(LocalPosition())};
    } else {
        _localToWorld = parent->LocalToWorld() * LocalMatrix();
    }
    _matrixValid = true;
    return _localToWorld;
}

// Whoever reads a matrix makes all above it valid. So below an invalid one all are invalid, and the walk may stop.
void Transform::InvalidateMatrices() {
    if (!_matrixValid) return;
    _matrixValid = false;
    for (Object* child : _owner->_children) child->_transform.InvalidateMatrices();
}

void Transform::Moved() {
    // An invalid matrix has not been read since the last move, so subtree and listener have
    // nothing new to learn. A listener that wants word of the next move must read LocalToWorld
    // first.
    if (!_matrixValid) return;
    InvalidateMatrices();
    if (TreeListener* listener = World::State::Listener) listener->Moved(*_owner);
}

void Transform::UpdateSize() {
    // All sizes are right before the first hook runs, which may change the tree.
    std::vector<Handle<Object>> below;
    // Returns whether the size changed. The lambda is handed to itself so that it can recurse.
    const auto update = [&below](const auto& self, Transform& transform) -> bool {
        const Transform* parent = transform.ParentTransform();
        // A parent 200 wide, anchors 0.25 to 0.75 and a delta of 10 give 100 + 10 = 110. Without a
        // parent the size is the delta alone.
        const Vector2 anchored = parent ? (transform._anchorMax - transform._anchorMin) * parent->_size : Vector2();
        const Vector2 size = anchored + transform._sizeDelta;
        // The children's sizes depend on this one, so an unchanged size ends the walk here.
        if (size == transform._size) return false;
        transform._size = size;
        transform.Moved();  // children hang on this rectangle
        for (Object* child : transform._owner->_children) {
            // The recursion comes first, so deeper objects stand in the list before their parents,
            // and the object that started it all is told last.
            if (self(self, child->_transform) && child->_components) below.emplace_back(child);
        }
        return true;
    };
    if (!update(update, *this)) return;
    const auto tell = [](Object& object) {
        CallHooks(object, Hook::RectResized, [](Component& component) { component.OnRectResized(); });
    };
    for (const Handle<Object>& object : below) {
        // An earlier hook may have destroyed this object; its handle is then empty.
        if (object) tell(*object);
    }
    tell(*_owner);
}

// Moved is needed besides UpdateSize: taking both anchors from 0 to 1 moves the rectangle but
// leaves its size alone, and UpdateSize would then stop at once.
void Transform::SetAnchors(Vector2 min, Vector2 max) {
    if (_anchorMin == min && _anchorMax == max) return;
    _anchorMin = min;
    _anchorMax = max;
    Moved();
    UpdateSize();
}

// AnchoredPosition stays, so the rectangle shifts around its pivot. The children's places count
// from this pivot and go stale too, but no size changes, so only this object's hooks run.
void Transform::SetPivot(Vector2 pivot) {
    if (_pivot == pivot) return;
    _pivot = pivot;
    Moved();
    // The rectangle itself lies elsewhere now, as if its size had changed.
    CallHooks(*_owner, Hook::RectResized, [](Component& component) { component.OnRectResized(); });
}

void Transform::SetAnchoredPosition(Vector2 position) {
    if (_anchoredPosition == position) return;
    _anchoredPosition = position;
    Moved();
}

// Moved is left to UpdateSize: the size is no part of this object's own matrix, but the children's
// places depend on it.
void Transform::SetSizeDelta(Vector2 delta) {
    if (_sizeDelta == delta) return;
    _sizeDelta = delta;
    UpdateSize();
}

// The anchored area cancels out of the corner's distance. Pivot 0.5, position 10 and delta 40 give
// 10 - 20 = -10 here and 10 + 20 = 30 in OffsetMax.
Vector2 Transform::OffsetMin() const { return _anchoredPosition - _sizeDelta * _pivot; }

Vector2 Transform::OffsetMax() const { return _anchoredPosition + _sizeDelta * (Vector2{1, 1} - _pivot); }

void Transform::SetOffsetMin(Vector2 offset) {
    const Vector2 change = offset - OffsetMin();
    // Keeps the opposite corner. From offsets -10 and 30, setting 0 is a change of 10: position 10
    // becomes 15, delta 40 becomes 30, and OffsetMax is still 15 + 15 = 30. The position goes
    // first, so resize hooks see both final values.
    SetAnchoredPosition(_anchoredPosition + change * (Vector2{1, 1} - _pivot));
    SetSizeDelta(_sizeDelta - change);
}

void Transform::SetOffsetMax(Vector2 offset) {
    const Vector2 change = offset - OffsetMax();
    SetAnchoredPosition(_anchoredPosition + change * _pivot);
    SetSizeDelta(_sizeDelta + change);
}

morvik::Rect Transform::Rect() const { return {-_pivot.x * _size.x, -_pivot.y * _size.y, _size.x, _size.y}; }

void Transform::SetSize(Axis axis, float size) {
    SetSize(axis == Axis::Horizontal ? Vector2{size, _size.y} : Vector2{_size.x, size});
}

// The delta is what the anchors do not supply: 150 wide in a parent of 200 with anchors 0 to 1
// makes it -50.
void Transform::SetSize(Vector2 size) {
    const Transform* parent = ParentTransform();
    SetSizeDelta(size - (parent ? (_anchorMax - _anchorMin) * parent->_size : Vector2()));
}

void Transform::SetInset(Edge edge, float inset, float size) {
    const bool vertical = edge == Edge::Top || edge == Edge::Bottom;
    const bool far = edge == Edge::Top || edge == Edge::Right;
    // Takes the vector by value, so the other axis passes through unchanged.
    const auto set = [vertical](Vector2 vector, float value) {
        (vertical ? vector.y : vector.x) = value;
        return vector;
    };
    const float anchor = far ? 1 : 0;
    const float pivot = vertical ? _pivot.y : _pivot.x;
    const Vector2 min = set(_anchorMin, anchor), max = set(_anchorMax, anchor), delta = set(_sizeDelta, size);
    // With both anchors on one edge the size is the delta itself. For the right edge, inset 10,
    // size 50 and pivot 0.5 give -10 - 25 = -35, which leaves the right side 10 inside the parent.
    const Vector2 position = set(_anchoredPosition, far ? -inset - size * (1 - pivot) : inset + size * pivot);
    if (min == _anchorMin && max == _anchorMax && delta == _sizeDelta && position == _anchoredPosition) return;
    // At once: nobody hears of a size between the old and the new one.
    _anchorMin = min;
    _anchorMax = max;
    _sizeDelta = delta;
    _anchoredPosition = position;
    Moved();
    UpdateSize();
}

// Anchors at the parent's corners and a zero delta make the size the parent's. Without a parent it
// becomes zero.
void Transform::StretchToParent() {
    SetAnchors({0, 0}, {1, 1});
    SetAnchoredPosition({});
    SetSizeDelta({});
}

Vector3 Transform::LocalPosition() const { return {AnchorPoint() + _anchoredPosition, _z}; }

// Only z is stored as given. x and y are turned back into an AnchoredPosition, so the object goes
// on following its anchors when the parent's size changes.
void Transform::SetLocalPosition(Vector3 position) {
    if (_z != position.z) {
        _z = position.z;
        Moved();
    }
    SetAnchoredPosition(position.XY() - AnchorPoint());
}

void Transform::SetLocalScale(Vector3 scale) {
    if (_scale == scale) return;
    _scale = scale;
    Moved();
}

void Transform::SetLocalRotation(Vector3 degrees) {
    if (_rotation == degrees) return;
    _rotation = degrees;
    Moved();
}

Vector3 Transform::Position() const { return LocalToWorld().Origin; }

void Transform::SetPosition(Vector3 position) {
    const Transform* parent = ParentTransform();
    SetLocalPosition(parent ? parent->ToLocal(position) : position);
}

Vector3 Transform::WorldScale() const {
    Vector3 position, rotation, scale;
    LocalToWorld().Split(position, rotation, scale);
    return scale;
}

Vector3 Transform::ToWorld(Vector3 localPoint) const { return LocalToWorld().Point(localPoint); }

Vector3 Transform::ToLocal(Vector3 worldPoint) const { return LocalToWorld().Inverse().Point(worldPoint); }

Vector3 Transform::VectorToWorld(Vector3 localVector) const { return LocalToWorld().Vector(localVector); }

std::array<Vector3, 4> Transform::WorldCorners() const {
    const morvik::Rect rect = Rect();
    const Matrix& matrix = LocalToWorld();
    return {matrix.Point(rect.Min()), matrix.Point({rect.XMin(), rect.YMax()}), matrix.Point(rect.Max()),
            matrix.Point({rect.XMax(), rect.YMin()})};
}

bool Transform::ScreenToLocal(Vector2 screenPoint, Vector2& localPoint) const {
    // Where the line of sight meets the rectangle's plane.
    const Matrix& matrix = LocalToWorld();
    // Sight runs along z, so x and y suffice. The point is split into shares of both axes: for x =
    // (2, 0), y = (0, 4) and point (6, 8) the area is 8, and the shares are 24 / 8 = 3 and 16 / 8
    // = 2.
    const Vector2 x = matrix.X.XY(), y = matrix.Y.XY(), point = screenPoint - matrix.Origin.XY();
    const float area = Cross(x, y);
    // A zero scale on x or y ends here as well, before the division.
    if (area == 0) {  // seen from the side
        localPoint = {};
        return false;
    }
    localPoint = {Cross(point, y) / area, Cross(x, point) / area};
    const morvik::Rect rect = Rect();
    // The edges count as inside. A point outside still leaves its coordinates in localPoint.
    return localPoint.x >= rect.XMin() && localPoint.x <= rect.XMax() && localPoint.y >= rect.YMin() &&
           localPoint.y <= rect.YMax();
}

bool Transform::ContainsScreenPoint(Vector2 screenPoint) const {
    Vector2 localPoint;
    return ScreenToLocal(screenPoint, localPoint);
}

morvik::Rect Transform::Bounds(const Transform& relativeTo) const {
    const Matrix toTarget = relativeTo.LocalToWorld().Inverse();
    constexpr float Far = std::numeric_limits<float>::max();
    // Starts inside out, so the first corner sets both ends.
    Vector2 min{Far, Far}, max{-Far, -Far};
    const auto add = [&](const auto& self, const Transform& transform) -> void {
        for (const Vector3& corner : transform.WorldCorners()) {
            const Vector2 point = toTarget.Point(corner).XY();
            min = {std::min(min.x, point.x), std::min(min.y, point.y)};
            max = {std::max(max.x, point.x), std::max(max.y, point.y)};
        }
        for (const Object* child : transform._owner->_children) self(self, child->_transform);
    };
    add(add, *this);
    return morvik::Rect::FromMinMax(min, max);
}

}  // namespace morvik::engine
