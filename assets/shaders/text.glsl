// Letters from a glyph atlas, whose red is the coverage and whose green falls with the distance from the glyph.
//   position.z  flash: 1 is white          tangent  the outline's colour
//   normal.z    slope / 5; -1: an emoji    uv1      outline width in shares of the padding, height in the letter, 1 for a shadow
#define STAYS_CLOSE
uniform float _UseGradient;
uniform vec4 _GradientTopColor;  // = 1 1 1 1
uniform vec4 _Ink;  // = 0.231 0.129 0.259 1
uniform float _ShadowDrop;  // = 0.8
uniform sampler2D _EmojiTex;

flat varying vec4 outline;
flat varying vec4 look;  // width, slope, shadow, flash
varying float height;

#ifdef VERTEX
vec2 Place() {
    outline = tangent;
    look = vec4(uv1.x, normal.z, uv1.z, position.z);
    height = uv1.y;
    return position.xy - vec2(0, uv1.z * _ShadowDrop);
}
#else
vec4 Shade() {
    vec2 glyph = Texel().rg;
    vec4 emoji = texture(_EmojiTex, uv);
    float rampOfPixel = max(length(vec2(dFdx(glyph.g), dFdy(glyph.g))), 0.001);
    if (look.y < 0.0) return emoji * color;

    float sharpness = min(look.y * 5.0 / 3.0, 1.0);
    float rim = look.x > 0.0 ? clamp((glyph.g - 1.0 + look.x) / rampOfPixel * sharpness + 0.5, 0.0, 1.0) : 0.0;
    // Shadows are the ink line of our pictures: never blacker than it, and nearly solid, so that they do not show where
    // they overlap.
    if (look.z > 0.0) return vec4(max(color.rgb, _Ink.rgb), max(rim, glyph.r) * min(color.a * 2.0, 1.0));

    vec3 fill = mix(color.rgb, _GradientTopColor.rgb, _UseGradient * clamp(height, 0.0, 1.0));
    fill = mix(fill, vec3(1), look.w);
    float alpha = mix(rim * outline.a, 1.0, glyph.r);
    return vec4(mix(outline.rgb, fill, alpha > 0.0 ? glyph.r / alpha : 1.0), alpha * color.a);
}
#endif
