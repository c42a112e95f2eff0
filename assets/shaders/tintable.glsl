// Colours a grey picture by a gradient of four colours, which lie at the grey levels of _Points.
uniform vec4 _Color1;  // = 0 0 0 1
uniform vec4 _Color2;  // = 0.33 0.33 0.33 1
uniform vec4 _Color3;  // = 0.67 0.67 0.67 1
uniform vec4 _Color4;  // = 1 1 1 1
uniform vec4 _Points;  // = 0 0.33 0.67 1

vec4 Shade() {
    vec4 texel = Texel();
    vec3 past = clamp((Grey(texel.rgb) - _Points.xyz) / max(_Points.yzw - _Points.xyz, 0.001), 0.0, 1.0);
    return mix(mix(mix(_Color1, _Color2, past.x), _Color3, past.y), _Color4, past.z) * vec4(1, 1, 1, texel.a) * color;
}
