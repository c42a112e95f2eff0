#pragma once

#include <cstdint>

#include "engine/scene/component.h"

namespace morvik::engine {

// The surface on which everything below is drawn, depth first: later siblings on top.
//
// The root canvas covers the screen: its world units are screen pixels, and it is scaled so that the reference size of
// 1080 x 1920 fits the width of a screen that is taller than the reference, and else the height. A canvas below another
// one may override its sorting order: it is then drawn, and hit by pointers, above all canvases of a lower order. What
// is below a disabled canvas is neither seen nor hit.
class Canvas : public Component {
public:
    static constexpr Vector2 ReferenceSize{1080, 1920};

    bool OverridesSorting() const { return _overrideSorting; }
    int32_t SortingOrder() const { return _sortingOrder; }
    void SetSortingOrder(int32_t order);  // overrides from now on

    bool IsRoot() const;
    float ScaleFactor() const;                // screen pixels per unit
    static Canvas* Of(const Object& object);  // the nearest on or above it, or none

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnParentChanged() override { FitToScreen(); }
    void OnScreenSizeChanged() override { FitToScreen(); }

private:
    void FitToScreen();

    bool _overrideSorting = false;
    int32_t _sortingOrder = 0;

    COMPONENT(Canvas, Component)
};

// Works on the whole subtree: opacity is multiplied into it; a group that is not interactable silences buttons below;
// one that does not block pointers lets them through to what lies behind.
class CanvasGroup : public Component {
public:
    float Alpha() const { return _alpha; }
    void SetAlpha(float alpha);
    bool Interactable = true;
    bool BlocksPointers = true;
    bool IgnoreParentGroups = false;

    static float AlphaOf(const Object& object);
    static bool IsInteractable(const Object& object);
    static bool LetsPointersHit(const Object& object);

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFieldsChanged() override;

private:
    float _alpha = 1;

    COMPONENT(CanvasGroup, Component)
};

}  // namespace morvik::engine
