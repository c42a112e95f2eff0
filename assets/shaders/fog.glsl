// Clouds wherever the texture, a blurred mask, is dark: a round puff near each crossing of a grid, lit from above. Those at
// the edges are left out, so that all are whole.
//
// The mesh has a quad for each cell. What its pixels share is found at the corners, and one without clouds has no pixels.
#define STAYS_CLOSE
varying vec2 place;            // in the cell
flat varying vec2 chances[4];  // of the crossings around it
flat varying vec4 clouds;      // 1 where a crossing has one

#ifdef VERTEX
vec2 Place() {
    vec2 cell = uv1.xy, count = uv1.zw;
    place = uv * count - cell;
    for (int i = 0; i < 4; i++) {
        vec2 crossing = cell + vec2(i & 1, i >> 1);
        chances[i] = fract(sin(vec2(dot(crossing, vec2(12.99, 78.23)), dot(crossing, vec2(39.35, 11.14)))) * 4375.85);
        float whole = float(crossing == clamp(crossing, vec2(1.0), count - 1.0));
        clouds[i] = whole * step(textureLod(_MainTex, crossing / count, 0.0).r, 0.02);
    }
    return clouds == vec4(0) ? vec2(0) : position.xy;
}
#else
vec4 Shade() {
    float cover = 0.0, shade = 0.0;
    for (int i = 0; i < 4; i++) {  // the upper ones lie in front
        vec2 way = place - vec2(i & 1, i >> 1) - (chances[i] - 0.5) * 0.16;
        float radius = 0.8 + 0.1 * chances[i].y;
        float within = clouds[i] * smoothstep(-0.012, 0.012, radius - length(way));
        float rim = smoothstep(-0.012, 0.012, length(way - vec2(0, 0.16)) - radius);
        shade = mix(shade, rim * max(step(0.72, chances[i].x), 1.0 - cover), within);
        cover = max(cover, within);
    }
    return vec4(mix(vec3(0.95, 0.97, 1.0), vec3(0.83, 0.87, 0.96), shade), cover * 0.62);
}
#endif
