// A band of light that crosses a weapon's picture as it comes to the middle of the carousel.
uniform float _Shininess;  // = 0

vec4 Shade() {
    vec4 pixel = Texel() * color;
    float across = (uv.x + uv.y) * 0.5;
    float band = 1.0 - smoothstep(0.04, 0.1, abs(across - _Shininess * 0.9));
    return vec4(pixel.rgb + band * 0.45 * min(_Shininess, 1.0) * Grey(pixel.rgb), pixel.a);
}
