// Stands before every shader, for both halves of the program.
//
// A shader defines the colour of a pixel, with its alpha beside it and not multiplied in:
//
//     vec4 Shade() { return Texel() * color; }
//
// One that wants the vertices elsewhere, or passes more of their data on, has two halves:
//
//     varying vec4 outline;
//     #ifdef VERTEX
//     vec2 Place() { outline = tangent; return position.xy; }
//     #else
//     vec4 Shade() { ... }
//     #endif
//
// One that names _MainTex, and does not leave it to Texel(), costs a draw call for each picture.
// Its parameters are uniforms, a line each, with their defaults: `uniform vec4 _Color1;  // = 1 1 1 1`.
precision highp float;
precision highp int;
precision highp sampler2D;

uniform sampler2D _MainTex;  // the element's own texture

#ifdef VERTEX
#define varying out
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec4 tangent;
layout(location = 3) in vec4 tint;
layout(location = 4) in vec4 uv0;
layout(location = 5) in vec4 uv1;
layout(location = 6) in vec4 uv2;
layout(location = 7) in vec4 uv3;
layout(location = 8) in uint element;
#else
#define varying in
#endif

varying vec4 color;  // the vertex colour, which is what the shader makes of it
varying vec2 uv;
varying vec2 world;  // pixels of the screen
flat varying float opacity;
flat varying vec4 clip;
#ifdef MASKED
varying vec2 maskPlace;
flat varying vec4 maskUv;
uniform sampler2D frame_mask;
#endif
#ifdef TWO_PICTURES
flat varying int frame_picture;  // which of the batch's two is the element's own; the first is _MainTex
uniform sampler2D frame_secondPicture;
#endif

#ifdef VERTEX
uniform sampler2D frame_elements;
uniform sampler2D frame_clips;
uniform vec4 frame_view;

vec2 Place();

void main() {
    int row = int(element);
    ivec2 place = ivec2((row & 255) * 2, row >> 8);
    vec4 axes = texelFetch(frame_elements, place, 0);
    vec4 rest = texelFetch(frame_elements, place + ivec2(1, 0), 0);  // origin, opacity, clip and picture
    int clipRow = int(rest.w) >> 1;
#ifdef TWO_PICTURES
    frame_picture = int(rest.w) & 1;
#endif

    color = tint;
    uv = uv0.xy;
    opacity = rest.z;
    clip = texelFetch(frame_clips, ivec2(0, clipRow), 0);
#ifdef PLACES
    vec2 local = Place();
#else
    vec2 local = position.xy;
#endif
    world = axes.xy * local.x + axes.zw * local.y + rest.xy;
#ifdef MASKED
    vec4 maskAxes = texelFetch(frame_clips, ivec2(1, clipRow), 0);
    maskPlace = maskAxes.xy * world.x + maskAxes.zw * world.y + texelFetch(frame_clips, ivec2(2, clipRow), 0).xy;
    maskUv = texelFetch(frame_clips, ivec2(3, clipRow), 0);
#endif
    // What cannot be seen is moved away before any pixel of it is looked at.
    gl_Position = opacity > 0.0 ? vec4(world * frame_view.xy + frame_view.zw, 0, 1) : vec4(2, 2, 2, 1);
}
#else
uniform float frame_multipliesAlpha;
out vec4 frame_pixel;

vec4 Texel() {
#ifdef TWO_PICTURES
    // All pixels of a triangle go the same way, so the mipmaps are chosen as ever.
    if (frame_picture == 1) return texture(frame_secondPicture, uv);
#endif
    return texture(_MainTex, uv);
}

// For soft gradients on eight bits: breaks the bands up. Add it to the colour.
float Grain() { return (fract(52.98 * fract(dot(gl_FragCoord.xy, vec2(0.0671, 0.00584)))) - 0.5) / 255.0; }

float Grey(vec3 rgb) { return dot(rgb, vec3(0.299, 0.587, 0.114)); }

// Grey at saturation 0, black at brightness 0, unchanged at 0.5 of both.
vec3 Relight(vec3 rgb, float saturation, float brightness) {
    return mix(vec3(Grey(rgb)), rgb, saturation * 2.0) * brightness * 2.0;
}

vec4 Shade();

void main() {
    if (any(lessThan(world, clip.xy)) || any(greaterThanEqual(world, clip.zw))) discard;
    vec4 pixel = Shade();
    pixel.a *= opacity;
#ifdef MASKED
    if (any(lessThan(maskPlace, vec2(0))) || any(greaterThan(maskPlace, vec2(1)))) discard;
    pixel.a *= texture(frame_mask, mix(maskUv.xy, maskUv.zw, maskPlace)).a;
#endif
    frame_pixel = vec4(pixel.rgb * mix(1.0, pixel.a, frame_multipliesAlpha), pixel.a);
}
#endif
