// From the first colour at the top to the second at the bottom.
uniform vec4 _Color1;  // = 1 1 1 1
uniform vec4 _Color2;  // = 0 0 0 1
uniform vec4 _Scale;   // = 1 1 0 0
uniform vec4 _Offset;

vec4 Shade() {
    float phase = clamp((1.0 - uv.y) * _Scale.y + _Offset.y, 0.0, 1.0);
    return vec4(mix(_Color1.rgb, _Color2.rgb, phase) + Grain(), 1) * color;
}
