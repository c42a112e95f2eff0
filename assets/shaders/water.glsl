// The sea in the vertex colour, with rows of little waves that come and go. It repeats after 600 seconds.
uniform float _Time;
uniform vec4 _Cells;  // = 55 50 0 0
uniform vec4 _Crest;  // = 0.59 0.88 0.97 1

vec4 Shade() {
    const float Turn = 6.2831853;
    vec2 place = uv * _Cells.xy;
    place.x += 0.37 * floor(place.y);
    vec2 cell = floor(place), within = fract(place) - 0.5;
    float chance = fract(sin(dot(cell, vec2(12.99, 78.23))) * 4375.85);
    float swell = max(sin(Turn * (_Time / 6.0 + chance * 7.0)), 0.0) * step(0.45, chance);
    float line = abs(within.y - 0.1 * abs(sin(within.x * Turn * 1.5)) + 0.05 * sin(Turn * _Time / 3.0));
    float crest = (1.0 - smoothstep(0.028, 0.038, line)) * (1.0 - smoothstep(0.32 * swell - 0.02, 0.32 * swell, abs(within.x)));
    return vec4(mix(color.rgb, _Crest.rgb, crest), color.a);
}
