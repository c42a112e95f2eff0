// The colour, with holes wherever the texture is bright.
vec4 Shade() { return vec4(color.rgb, color.a * (1.0 - smoothstep(0.05, 0.55, Texel().r))); }
