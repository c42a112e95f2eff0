// Clear where the mask's red is.
uniform sampler2D _MaskTex;

vec4 Shade() {
    vec4 pixel = Texel() * color;
    return vec4(pixel.rgb, pixel.a * (1.0 - texture(_MaskTex, uv).r));
}
