// Lights the levels of a picture (grey times opacity) within _Fuzziness of _Spike, or with _Mode 1 all above it too,
// and colours them by a gradient as tintable.glsl does.
uniform vec4 _Color1;      // = 0 0 0 1
uniform vec4 _Color2;      // = 0.33 0.33 0.33 1
uniform vec4 _Color3;      // = 0.67 0.67 0.67 1
uniform vec4 _Color4;      // = 1 1 1 1
uniform vec4 _Points;      // = 0 0.33 0.67 1
uniform float _Spike;      // = 0.5
uniform float _Fuzziness;  // = 0.5
uniform float _Mode;

vec4 Shade() {
    vec4 texel = Texel();
    float away = (Grey(texel.rgb) * texel.a - _Spike) / max(_Fuzziness, 0.001);
    float light = clamp(1.0 - mix(abs(away), -away, _Mode), 0.0, 1.0);
    vec3 past = clamp((light - _Points.xyz) / max(_Points.yzw - _Points.xyz, 0.001), 0.0, 1.0);
    vec4 tinted = mix(mix(mix(_Color1, _Color2, past.x), _Color3, past.y), _Color4, past.z);
    return tinted * vec4(1, 1, 1, min(light * 2.0, 1.0) * min(texel.a * 4.0, 1.0)) * color;
}
