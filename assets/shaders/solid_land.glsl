// Open ground with lighter patches, for a box of 200 by 800 units.
vec4 Shade() {
    vec2 place = uv * vec2(200, 800);
    float patches = sin(place.x * 0.9 + 2.0 * sin(place.y * 0.31)) + sin(place.y * 0.6 + 1.7 * sin(place.x * 0.43));
    return vec4(mix(color.rgb, vec3(1.0, 0.98, 0.8), 0.16 * smoothstep(0.6, 0.66, patches)), 1);
}
