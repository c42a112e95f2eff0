// The campaign's map in the middle of a quad that is BgScale times as large, with the edge picture over all of it. To its
// sides the sea goes on.
// Clouds in _GlowColor lie over what is red in the mask: a round puff near each crossing of a grid, lit from above. Its
// green is their shadow.
//
// The mesh has a quad for each cell. What its pixels share is found at the corners.
#define STAYS_CLOSE
uniform float BgScale;   // = 1
uniform vec4 _MainRect;  // = 0 0 1 1
uniform vec4 _EdgeRect;  // = 0 0 1 1
uniform vec4 _GlowColor;
uniform sampler2D _EdgeTex;
uniform sampler2D _MaskTex;

varying vec2 onMap;
varying vec2 place;            // in the cell
flat varying vec2 chances[4];  // of the crossings around it
flat varying vec4 clouds;      // 1 where a crossing has one

#ifdef VERTEX
vec2 Place() {
    vec2 cell = uv1.xy, count = uv1.zw;
    onMap = (uv - 0.5) * BgScale + 0.5;
    place = onMap * count - cell;
    for (int i = 0; i < 4; i++) {
        vec2 crossing = cell + vec2(i & 1, i >> 1);
        chances[i] = fract(sin(vec2(dot(crossing, vec2(12.99, 78.23)), dot(crossing, vec2(39.35, 11.14)))) * 4375.85);
        clouds[i] = step(0.4, dot(textureLod(_MaskTex, crossing / count, 0.0).rg, vec2(1.0)));
    }
    return position.xy;
}
#else
vec4 Shade() {
    vec2 seen = onMap == clamp(onMap, 0.001, 0.999) ? onMap : vec2(0.002);  // beyond the map lies the sea of its corner
    vec3 land = texture(_MainTex, _MainRect.xy + seen * _MainRect.zw).rgb;
    vec4 edge = texture(_EdgeTex, _EdgeRect.xy + clamp(uv, 0.002, 0.998) * _EdgeRect.zw);

    float cover = 0.0, shade = 0.0;
    for (int i = clouds == vec4(0) ? 4 : 0; i < 4; i++) {  // the upper ones lie in front
        vec2 way = place - vec2(i & 1, i >> 1) - (chances[i] - 0.5) * 0.16;
        float radius = 0.8 + 0.1 * chances[i].y;
        float within = clouds[i] * smoothstep(-0.012, 0.012, radius - length(way));
        float rim = smoothstep(-0.012, 0.012, length(way - vec2(0, 0.16)) - radius);
        shade = mix(shade, rim * max(step(0.72, chances[i].x), 1.0 - cover), within);
        cover = max(cover, within);
    }
    land *= 1.0 - 0.3 * texture(_MaskTex, seen).g * _GlowColor.a;
    land = mix(land, _GlowColor.rgb * mix(vec3(1.0), vec3(0.8, 0.86, 0.96), shade), cover * _GlowColor.a);
    return vec4(mix(land, edge.rgb, edge.a), 1.0);
}
#endif
