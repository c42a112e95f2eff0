#pragma once

#include <array>
#include <cstdint>

#include "core/json/enum_names.h"
#include "core/support/vectors.h"
#include "engine/scene/matrix.h"

namespace morvik::engine {

class Object;

MORVIK_ENUM(Axis, Horizontal, Vertical)
MORVIK_ENUM(Edge, Left, Right, Top, Bottom)

// Where an object is: a rectangle that hangs on its parent's, and a place, scale and rotation in space.
//
// y points up, rotation is in degrees, anticlockwise about z. Anchors are shares of the parent's rectangle; the size is
// the anchored area plus SizeDelta; AnchoredPosition leads from the point that lies between the anchors at the pivot's
// share to the pivot. The local rectangle starts at -pivot x size, and LocalPosition counts from the parent's pivot.
// On the screen canvas one world unit is one screen pixel. Setting an unchanged value costs nothing.
class Transform {
public:
    Vector2 AnchorMin() const { return _anchorMin; }
    Vector2 AnchorMax() const { return _anchorMax; }
    void SetAnchors(Vector2 min, Vector2 max);
    Vector2 Pivot() const { return _pivot; }
    void SetPivot(Vector2 pivot);
    Vector2 AnchoredPosition() const { return _anchoredPosition; }
    void SetAnchoredPosition(Vector2 position);
    Vector2 SizeDelta() const { return _sizeDelta; }
    void SetSizeDelta(Vector2 delta);

    // From the lower left anchor to the lower left corner, and from the upper right anchor to the upper right corner.
    Vector2 OffsetMin() const;
    Vector2 OffsetMax() const;
    void SetOffsetMin(Vector2 offset);
    void SetOffsetMax(Vector2 offset);

    morvik::Rect Rect() const;  // in its own space
    Vector2 Size() const { return _size; }
    void SetSize(Axis axis, float size);  // keeps the anchors
    void SetSize(Vector2 size);
    // Hangs the rectangle on an edge of its parent, `inset` away from it, `size` long; both anchors move to that edge.
    void SetInset(Edge edge, float inset, float size);
    void StretchToParent();

    Vector3 LocalPosition() const;
    void SetLocalPosition(Vector3 position);
    Vector3 LocalScale() const { return _scale; }
    void SetLocalScale(Vector3 scale);
    void SetLocalScale(float scale) { SetLocalScale({scale, scale, scale}); }
    Vector3 LocalRotation() const { return _rotation; }  // degrees about x, y, z; applied z, x, y
    void SetLocalRotation(Vector3 degrees);
    void SetLocalRotation(float degreesAboutZ) { SetLocalRotation({0, 0, degreesAboutZ}); }

    Vector3 Position() const;  // in the world
    void SetPosition(Vector3 position);
    Vector3 WorldScale() const;
    const Matrix& LocalToWorld() const;

    Vector3 ToWorld(Vector3 localPoint) const;
    Vector3 ToLocal(Vector3 worldPoint) const;
    Vector3 VectorToWorld(Vector3 localVector) const;
    // Lower left, upper left, upper right, lower right.
    std::array<Vector3, 4> WorldCorners() const;
    // A screen point in this rectangle's space; true when it lies in the rectangle.
    bool ScreenToLocal(Vector2 screenPoint, Vector2& localPoint) const;
    bool ContainsScreenPoint(Vector2 screenPoint) const;
    // The rectangle around this subtree's rectangles, hidden ones included, in the space of `relativeTo`.
    morvik::Rect Bounds(const Transform& relativeTo) const;

    Object& Owner() const { return *_owner; }

private:
    friend class Object;
    friend class Template;
    friend class World;

    void Moved();       // the matrices of the subtree are out of date
    void UpdateSize();  // from the parent's size; goes on to the children when it changed
    const Transform* ParentTransform() const;
    Vector2 AnchorPoint() const;  // where AnchoredPosition starts, from the parent's pivot
    Matrix LocalMatrix() const;
    void InvalidateMatrices();

    Object* _owner = nullptr;
    Vector2 _anchorMin{0.5f, 0.5f};
    Vector2 _anchorMax{0.5f, 0.5f};
    Vector2 _pivot{0.5f, 0.5f};
    Vector2 _anchoredPosition;
    Vector2 _sizeDelta{100, 100};
    Vector2 _size{100, 100};
    float _z = 0;
    Vector3 _scale{1, 1, 1};
    Vector3 _rotation;
    mutable Matrix _localToWorld;
    mutable bool _matrixValid = false;
};

}  // namespace morvik::engine
