// Battlers: below an alpha of 0.5 they fade, above it they take on the colour.
vec4 Shade() {
    vec4 pixel = Texel();
    return vec4(mix(pixel.rgb, color.rgb, clamp(color.a * 2.0 - 1.0, 0.0, 1.0)), pixel.a * min(color.a * 2.0, 1.0));
}
