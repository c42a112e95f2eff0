// Repeats the sprite that lies at _TileRect of its page; a negative count mirrors it.
uniform float _RepeatX;  // = 1
uniform float _RepeatY;  // = 1
uniform vec4 _TileRect;  // = 0 0 1 1

vec4 Shade() {
    vec2 place = (uv - _TileRect.xy) / (_TileRect.zw - _TileRect.xy);
    return textureLod(_MainTex, mix(_TileRect.xy, _TileRect.zw, fract(place * vec2(_RepeatX, _RepeatY))), 0.0) * color;
}
