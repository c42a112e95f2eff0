// A sheet of coloured light that grows fainter towards its top.
uniform vec4 _EmisColor;
uniform float _Translucent;  // = 1

vec4 Shade() {
    float stripe = step(0.5, fract(uv.x * 5.0 + uv.y * 3.0));
    return vec4(mix(_EmisColor.rgb, vec3(1), 0.08 * stripe), mix(0.9, 0.6, uv.y));
}
