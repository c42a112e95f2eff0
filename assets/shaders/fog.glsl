// Clouds wherever the texture, a blurred mask, is dark. Their edge is pushed about by rows of round puffs.
vec4 Shade() {
    vec2 place = mat2(0.87, 0.5, -0.5, 0.87) * (uv * vec2(26.0, 32.0));
    place += 0.2 * sin(place.yx * 0.9);
    float puff = 1.0 - 1.6 * length(fract(place) - 0.5);
    float cover = 1.0 - Texel().r;
    float edge = smoothstep(0.49, 0.52, cover + (puff - 0.5) * 0.7);
    return vec4(0.93, 0.95, 0.99, edge * mix(0.95, 0.7, smoothstep(0.6, 1.0, cover)));
}
