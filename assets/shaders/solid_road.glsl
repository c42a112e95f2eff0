// The shooter's track: slabs, a dashed line and striped kerbs, once in every tile.
uniform vec4 _Tiling;  // = 1 1 0 0

float Above(float edge, float value) { return clamp((value - edge) / fwidth(value) + 0.5, 0.0, 1.0); }

float Stripes(float along) { return Above(0.25, abs(fract(along) - 0.5)); }

vec4 Shade() {
    float across = abs(uv.x - 0.5), along = uv.y * _Tiling.y;
    vec3 cream = vec3(1.0, 0.97, 0.89);
    vec3 paint = color.rgb * mix(0.96, 1.0, Stripes(along));
    paint = mix(paint, cream, (1.0 - Above(0.012, across)) * Stripes(along * 3.0));
    paint = mix(paint, mix(cream, vec3(0.93, 0.3, 0.29), Stripes(along * 4.0)), Above(0.455, across));
    return vec4(mix(paint, vec3(0.23, 0.13, 0.26), Above(0.493, across)), 1);
}
