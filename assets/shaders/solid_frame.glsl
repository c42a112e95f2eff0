// Stands before the shaders of solid bodies, which define the colour of a pixel:
//
//     vec4 Shade() { return Texel() * color * light; }
precision highp float;

uniform sampler2D _MainTex;

#ifdef VERTEX
#define varying out
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in float half_;  // of a capsule: 1 above, -1 below
layout(location = 3) in vec3 axisX;   // from here on the body's own
layout(location = 4) in vec3 axisY;
layout(location = 5) in vec3 axisZ;
layout(location = 6) in vec3 origin;
layout(location = 7) in vec3 size;
layout(location = 8) in vec4 tint;
#else
#define varying in
#endif

varying vec4 color;
varying vec2 uv;     // shares of the side that is seen
varying float light;

#ifdef VERTEX
uniform mat4 frame_view;

void main() {
    vec3 place = position * size;
    if (half_ != 0.0) {
        float width = max(size.x, size.z);
        place = position * width + vec3(0, half_ * max(size.y - width, 0.0) * 0.5, 0);
    }
    mat3 axes = mat3(axisX, axisY, axisZ);
    vec3 side = normalize(axes * (normal / max(size, vec3(0.001))));
    gl_Position = frame_view * vec4(axes * place + origin, 1);
    color = tint;
    uv = (abs(normal.y) > 0.5 ? position.xz : abs(normal.x) > 0.5 ? position.zy : position.xy) + 0.5;
    light = 0.7 + 0.3 * dot(side, vec3(0.32, 0.87, -0.37));  // from above, a little from the right and the front
}
#else
out vec4 frame_pixel;

vec4 Texel() { return texture(_MainTex, uv); }

vec4 Shade();

void main() { frame_pixel = Shade(); }
#endif
