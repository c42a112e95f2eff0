// A volley. position.z is a projectile's delay, normal.xy its corner, normal.z its turn, tangent.w its place in the row.
uniform float _SimulationPhase;
uniform vec4 _Displacement;
uniform vec4 _InitialFinalScale;  // = 1 1 1 1
uniform vec4 _PathParameters;  // = 0 1 0 0
uniform float _Opacity;  // = 1
uniform vec4 _Color3;  // = 1 1 1 1

#ifdef VERTEX
vec2 Place() {
    float life = _SimulationPhase - position.z;
    float age = clamp(life, 0.0, 1.0);
    float way = age * mix(1.0, _PathParameters.y, age / 2.0) / mix(1.0, _PathParameters.y, 0.5);
    vec2 ahead = _Displacement.zw == vec2(0) ? vec2(0, 1) : _Displacement.zw, side = vec2(ahead.y, -ahead.x);
    vec2 corner = normal.xy * mix(_InitialFinalScale.xy, _InitialFinalScale.zw, age) * float(life > 0.0 && life < 1.0);
    // A corner is a little ahead or behind on the bend, which turns the sprite along it.
    float along = way + normal.z * 0.1 * length(corner) / max(length(normal.xy), 0.001);
    float aside = tangent.w * (along + _PathParameters.x * sin(along * 3.1416));
    return _Displacement.xy * way + side * (aside + corner.x) + ahead * (position.y + corner.y);
}
#else
vec4 Shade() { return Texel() * vec4(_Color3.rgb, _Opacity); }
#endif
