// A round shadow on the top of a flat box.
uniform float _Translucent;  // = 1

vec4 Shade() {
    float rim = length(uv - 0.5);
    if (rim > 0.5) discard;
    gl_FragDepth = floor(gl_FragCoord.z * 4096.0) / 4096.0;  // shadows that overlap lie equally deep, and darken once
    return vec4(0.23, 0.13, 0.26, 0.25);
}
