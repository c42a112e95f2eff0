// Buildings: as buttons, and an alpha of 0.5 shows all of the picture.
vec4 Shade() {
    vec4 pixel = Texel();
    return vec4(Relight(pixel.rgb, color.r, color.b), pixel.a * min(color.a * 2.0, 1.0));
}
