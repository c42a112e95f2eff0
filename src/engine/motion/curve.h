#pragma once

#include <vector>

namespace morvik::engine {

// A value over time, drawn through keys with slopes. Before the first key it is the first value, after the last one the
// last; a curve without keys is 0.
class Curve {
public:
    struct Key {
        float Time = 0;
        float Value = 0;
        float InSlope = 0;
        float OutSlope = 0;
        bool operator==(const Key&) const = default;
    };

    Curve() = default;
    explicit Curve(std::vector<Key> keys);

    static Curve Linear(float fromTime, float fromValue, float toTime, float toValue);
    static Curve EaseInOut(float fromTime, float fromValue, float toTime, float toValue);

    float Evaluate(float time) const;
    const std::vector<Key>& Keys() const { return _keys; }
    float Duration() const { return _keys.empty() ? 0 : _keys.back().Time; }

private:
    std::vector<Key> _keys;  // by time
};

}  // namespace morvik::engine
