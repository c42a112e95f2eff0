// A burst. position.z is a particle's delay, normal.xy its corner, normal.z its reach, uv1 its direction.
// Two vertices of no triangle span all that the particles can reach (ParticleExplosion::MarkReach).
#define STAYS_CLOSE
uniform float _SimulationTime;
uniform float _ParticleLifespan;  // = 1
uniform vec4 _ParticleSpeed;  // = 100 0 1 0
uniform vec4 _InitialFinalScale;  // = 1 1 1 1
uniform vec4 _WiggleParameters;
uniform float _Opacity;  // = 1
uniform vec4 _Color2;  // = 1 1 1 1
uniform vec4 _Color3;  // = 1 1 1 1
varying vec4 shade;

#ifdef VERTEX
vec2 Place() {
    float life = (_SimulationTime - position.z) / _ParticleLifespan;
    float age = clamp(life, 0.0, 1.0);
    // From _ParticleSpeed.y on, the speed falls evenly to the share _ParticleSpeed.z.
    float slowed = max(age - _ParticleSpeed.y, 0.0);
    float way = age - (1.0 - _ParticleSpeed.z) * slowed * slowed / (2.0 * max(1.0 - _ParticleSpeed.y, 0.001));
    vec2 ahead = uv1.xy, side = vec2(ahead.y, -ahead.x);
    float wiggle = mix(_WiggleParameters.x, _WiggleParameters.y, age) * sin((age * _WiggleParameters.z + normal.z * 7.0) * 6.283);
    vec2 scale = mix(_InitialFinalScale.xy, _InitialFinalScale.zw, age) * float(life > 0.0 && life < 1.0);
    shade = vec4(mix(_Color3.rgb, _Color2.rgb, age), _Opacity * (1.0 - smoothstep(_ParticleSpeed.w, 1.001, age)));
    return position.xy + ahead * (way * _ParticleSpeed.x * _ParticleLifespan * normal.z + dot(normal.xy, ahead) * scale.y) +
           side * (wiggle + dot(normal.xy, side) * scale.x);
}
#else
vec4 Shade() { return Texel() * shade; }
#endif
