// The radial one, whose colours may let through what is behind.
uniform vec4 _Color1;  // = 1 1 1 1
uniform vec4 _Color2;  // = 0 0 0 0
uniform vec4 _Scale;   // = 1 1 0 0
uniform vec4 _Offset;

vec4 Shade() {
    float phase = min(length((uv * 2.0 - 1.0 - _Offset.xy) * _Scale.xy), 1.0);
    return mix(_Color1, _Color2, phase) * color + vec4(vec3(Grain()), 0);
}
