// A stream. position.z is how far a particle is ahead of the last, normal.xy its corner, uv1 its slant.
uniform float _SimulationPhase;  // = -9
uniform vec4 _Displacement;
uniform vec4 _InitialFinalScale;  // = 1 1 1 1
uniform float _Opacity;  // = 1
uniform float _Tinted;  // = 1
uniform vec4 _Color2;  // = 1 1 1 1
uniform vec4 _Color3;  // = 1 1 1 1
varying vec4 shade;

#ifdef VERTEX
vec2 Place() {
    float life = _SimulationPhase + position.z;
    float age = clamp(life, 0.0, 1.0);
    vec2 ahead = _Displacement.zw == vec2(0) ? vec2(0, 1) : _Displacement.zw, side = vec2(ahead.y, -ahead.x);
    vec2 corner = normal.xy * mix(_InitialFinalScale.xy, _InitialFinalScale.zw, age) * float(life > 0.0 && life < 1.0);
    vec2 way = uv1.xy * length(_Displacement.xy) * age + corner;
    shade = vec4(mix(vec3(1), mix(_Color3.rgb, _Color2.rgb, age), _Tinted), _Opacity * min(8.0 * (1.0 - age), 1.0));
    return position.xy + side * way.x + ahead * way.y;
}
#else
vec4 Shade() { return Texel() * shade; }
#endif
