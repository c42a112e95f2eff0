// To a counter or a hero: out to the side first, then ever faster. All bursts share this material, and so one draw call:
// position.z is when a particle leaves, tangent its goal, flight time and bend, uv1 its corner, uv2 its two scales.
uniform float _Time;

#ifdef VERTEX
vec2 Place() {
    float life = (_Time - position.z) / tangent.z;
    float age = clamp(life, 0.0, 1.0);
    vec2 way = tangent.xy - position.xy;
    vec2 side = vec2(way.y, -way.x) / max(length(way), 1.0);
    float scale = mix(uv2.x, uv2.y, sqrt(age)) * float(life >= 0.0 && life < 1.0);
    return position.xy + way * age * age + side * tangent.w * sin(sqrt(age) * 3.1416) + uv1.xy * scale;
}
#else
vec4 Shade() { return Texel() * color; }
#endif
