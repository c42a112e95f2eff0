/*
 * Turns keys with slopes into a value for a given time: the constructor brings them into order,
 * the two builders make curves of two keys, and Evaluate finds the neighbours of a time and blends
 * between them.
 */
#include "engine/motion/curve.h"

#include <algorithm>
#include <cmath>

namespace morvik::engine {

Curve::Curve(std::vector<Key> keys) : _keys(std::move(keys)) {
    // Stable, so that two keys at the same time keep their order and make a jump from the first
    // value to the second.
    std::stable_sort(_keys.begin(), _keys.end(), [](const Key& a, const Key& b) { return a.Time < b.Time; });
}

Curve Curve::Linear(float fromTime, float fromValue, float toTime, float toValue) {
    const float slope = toTime == fromTime ? 0 : (toValue - fromValue) / (toTime - fromTime);
    return Curve({{fromTime, fromValue, slope, slope}, {toTime, toValue, slope, slope}});
}

Curve Curve::EaseInOut(float fromTime, float fromValue, float toTime, float toValue) {
    return Curve({{fromTime, fromValue, 0, 0}, {toTime, toValue, 0, 0}});
}

float Curve::Evaluate(float time) const {
    if (_keys.empty()) return 0;
    if (time <= _keys.front().Time) return _keys.front().Value;
    // Negated, so that a NaN time ends here too.
    if (!(time < _keys.back().Time)) return _keys.back().Value;
    const auto after = std::upper_bound(_keys.begin(), _keys.end(), time,
                                        [](float value, const Key& key) { return value < key.Time; });
    const Key& a = after[-1];
    const Key& b = *after;
    // A cubic that leaves and meets the keys with their slopes; an infinite slope is a step.
    const float span = b.Time - a.Time;
    if (!std::isfinite(a.OutSlope) || !std::isfinite(b.InSlope)) return a.Value;
    // From 0:0 to 2:10 with flat slopes, time 0.5 gives p = 0.25 and the value 0.15625 * 10 =
    // 1.5625.
    const float p = (time - a.Time) / span, p2 = p * p, p3 = p2 * p;
    return (2 * p3 - 3 * p2 + 1) * a.Value + (p3 - 2 * p2 + p) * span * a.OutSlope + (3 * p2 - 2 * p3) * b.Value +
           (p3 - p2) * span * b.InSlope;
}

}  // namespace morvik::engine
