// Clouds wherever the texture, a blurred mask, is dark: a round puff near each crossing of a grid, lit from above. Those at
// the edges are left out, so that all are whole.
const vec2 Puffs = vec2(22.0, 27.0);

vec2 Chance(vec2 cell) { return fract(sin(vec2(dot(cell, vec2(12.99, 78.23)), dot(cell, vec2(39.35, 11.14)))) * 4375.85); }

vec4 Shade() {
    vec2 place = uv * Puffs;
    float cover = 0.0, shade = 0.0;
    for (int i = 0; i < 4; i++) {  // the upper ones lie in front
        vec2 crossing = floor(place) + vec2(i & 1, i >> 1), chance = Chance(crossing);
        vec2 way = place - crossing - (chance - 0.5) * 0.16;
        float radius = 0.8 + 0.1 * chance.y;
        float whole = float(crossing == clamp(crossing, vec2(1.0), Puffs - 1.0));
        float within = whole * step(textureLod(_MainTex, crossing / Puffs, 0.0).r, 0.02) * smoothstep(-0.012, 0.012, radius - length(way));
        float rim = smoothstep(-0.012, 0.012, length(way - vec2(0, 0.16)) - radius);
        shade = mix(shade, rim * max(step(0.72, chance.x), 1.0 - cover), within);
        cover = max(cover, within);
    }
    return vec4(mix(vec3(0.95, 0.97, 1.0), vec3(0.83, 0.87, 0.96), shade), cover * 0.62);
}
