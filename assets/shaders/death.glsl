// A beaten enemy: his shape in one colour, which falls apart into dots as its alpha sinks.
vec4 Shade() {
    float fromDot = length(fract(world / 18.0) - 0.5);  // the same for all his limbs
    return vec4(color.rgb, Texel().a * (1.0 - smoothstep(-0.04, 0.04, fromDot - 0.8 * sqrt(color.a) + 0.04)));
}
