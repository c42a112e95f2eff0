// Covers all that is behind it.
vec4 Shade() { return vec4(Texel().rgb * color.rgb, 1); }
