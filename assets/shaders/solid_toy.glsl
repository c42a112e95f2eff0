// A body as the game's drawings are painted: a light top, its own colour, a dark underside, with hard edges between them.
vec4 Shade() {
    vec3 shaded = mix(color.rgb * 0.72, vec3(0.23, 0.13, 0.4) * color.g, 0.2);
    vec3 lit = mix(color.rgb, vec3(1.0, 0.97, 0.85), 0.3 * color.r + 0.1 * color.g);
    vec3 paint = mix(shaded, color.rgb, smoothstep(0.7, 0.715, light));
    return vec4(mix(paint, lit, smoothstep(0.945, 0.95, light)), 1);
}
