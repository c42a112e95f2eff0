// The campaign's map in the middle of a quad that is BgScale times as large, with the edge picture over all of it.
// The mask's red darkens what is locked, its green glows.
uniform float BgScale;   // = 1
uniform vec4 _MainRect;  // = 0 0 1 1
uniform vec4 _EdgeRect;  // = 0 0 1 1
uniform vec4 _GlowColor;
uniform sampler2D _EdgeTex;
uniform sampler2D _MaskTex;

vec4 Shade() {
    vec2 onMap = (uv - 0.5) * BgScale + 0.5;
    if (onMap != clamp(onMap, 0.001, 0.999)) onMap = vec2(0.002);  // beyond the map lies the sea of its corner
    vec3 land = texture(_MainTex, _MainRect.xy + onMap * _MainRect.zw).rgb;
    vec4 edge = texture(_EdgeTex, _EdgeRect.xy + uv * _EdgeRect.zw);
    vec2 mask = texture(_MaskTex, onMap).rg;
    vec3 locked = mix(land, vec3(dot(land, vec3(0.3, 0.55, 0.15))), 0.45) * vec3(0.58, 0.56, 0.7);
    land = mix(land, locked, min(mask.r + mask.g, 1.0));
    land = mix(land, _GlowColor.rgb, mask.g * _GlowColor.a);
    return vec4(mix(land, edge.rgb, edge.a), 1.0);
}
