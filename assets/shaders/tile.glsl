// Tiles: red is the saturation, blue the brightness, 0.5 the picture's own. The material's colour dims the whole board.
uniform vec4 _Color;  // = 1 1 1 1

vec4 Shade() {
    vec4 pixel = Texel();
    return vec4(Relight(pixel.rgb, color.r, color.b) * _Color.rgb, pixel.a * color.a);
}
