// Buttons and icons: red is the saturation, blue the brightness, 0.5 the picture's own.
vec4 Shade() {
    vec4 pixel = Texel();
    return vec4(Relight(pixel.rgb, color.r, color.b), pixel.a * color.a);
}
