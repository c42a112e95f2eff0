// Texture x colour.
vec4 Shade() { return Texel() * color; }
