// Mirrors the picture of an upper left corner into all four; its right and lower edges fill what lies between them.
uniform vec4 _OverlayScale;  // = 1 1 0 0
uniform vec4 _OverlayRect;   // = 0 0 1 1

vec4 Shade() {
    vec2 inward = min(min(uv, 1.0 - uv) * _OverlayScale.xy, 0.97);
    return textureLod(_MainTex, mix(_OverlayRect.xy, _OverlayRect.zw, vec2(inward.x, 1.0 - inward.y)), 0.0) * color;
}
