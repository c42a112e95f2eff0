#pragma once

#include <cstdint>

#include "engine/scene/component.h"

namespace morvik {

// The red badge with a number. Hidden at 0.
class CountIndicator : public engine::Component {
public:
    int32_t Count() const { return _count; }
    void SetCount(int32_t count);
    engine::Transform& RectTransform() { return Transform(); }
    void Refresh();

protected:
    void OnCreated() override { Refresh(); }

private:
    int32_t _count = 0;

    COMPONENT(CountIndicator, engine::Component)
};

}  // namespace morvik
