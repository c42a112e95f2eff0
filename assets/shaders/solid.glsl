// A body in plain light. It glows with a colour of its own, and repeats its texture.
uniform vec4 _EmisColor;
uniform vec4 _Tiling;  // = 1 1 0 0

vec4 Shade() {
    vec2 place = uv * _Tiling.xy;  // textures from files end at their edges
    vec4 pixel = textureGrad(_MainTex, fract(place), dFdx(place), dFdy(place)) * color;
    return vec4(pixel.rgb * light + _EmisColor.rgb, pixel.a);
}
