// Flakes that fall, sway and start anew. Times are in falls.
uniform float _SimulationTime;
uniform float _HorizontalOffset;
uniform float _TravelDistance;

#ifdef VERTEX
vec2 Place() {
    float age = fract(_SimulationTime + position.z);
    float sway = tangent.w * sin((age * 2.0 + position.z * 7.0) * 6.2832);
    float scale = min(1.0, 10.0 * min(age, 1.0 - age));
    return position.xy + vec2(_HorizontalOffset * age + sway, -_TravelDistance * age) + uv1.xy * scale;
}
#else
vec4 Shade() { return Texel() * color; }
#endif
