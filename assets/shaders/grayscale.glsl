// What cannot be used, or is dead.
vec4 Shade() {
    vec4 pixel = Texel() * color;
    return vec4(vec3(Grey(pixel.rgb)), pixel.a);
}
