// One direction of a soft blur over nine pixels. The offset is a ninth of a pixel's size, in that direction.
uniform vec4 _Offset;

vec4 Shade() {
    vec2 near = _Offset.xy * 9.0 * 1.3846, far = _Offset.xy * 9.0 * 3.2308;  // between two pixels: one look for both
    return texture(_MainTex, uv) * 0.2270 + (texture(_MainTex, uv + near) + texture(_MainTex, uv - near)) * 0.3162 +
           (texture(_MainTex, uv + far) + texture(_MainTex, uv - far)) * 0.0703;
}
