// To a counter or a hero: out to the side first, then ever faster. Times are in flights.
uniform float _SimulationTime;
uniform vec4 _FinalPosition;
uniform float _StartScale;  // = 1
uniform float _FinalScale;  // = 1

#ifdef VERTEX
vec2 Place() {
    float life = _SimulationTime - position.z;
    float age = clamp(life, 0.0, 1.0);
    vec2 way = _FinalPosition.xy - position.xy;
    vec2 side = vec2(way.y, -way.x) / max(length(way), 1.0);
    float scale = mix(_StartScale, _FinalScale, sqrt(age)) * float(life >= 0.0 && life < 1.0);
    return position.xy + way * age * age + side * tangent.w * sin(sqrt(age) * 3.1416) + uv1.xy * scale;
}
#else
vec4 Shade() { return Texel() * color; }
#endif
