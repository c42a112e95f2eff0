// A saw's blade on the top of a flat box.
vec4 Shade() {
    vec2 place = (uv - 0.5) * 2.0;
    float radius = length(place), turn = atan(place.y, place.x) / 6.2832;
    float edge = 0.76 + 0.24 * fract(turn * 10.0);
    if (radius > edge) discard;
    vec3 ink = vec3(0.23, 0.13, 0.26), steel = mix(vec3(0.87, 0.87, 0.92), vec3(1), step(0.7, fract(turn * 2.0)));
    vec3 hub = radius < 0.12 || radius > 0.36 ? ink : vec3(0.93, 0.3, 0.29);
    return vec4(radius > edge - 0.08 ? ink : radius < 0.42 ? hub : steel, 1);
}
