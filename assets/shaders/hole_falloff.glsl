// A hole in the tutorial's dimming: full in the middle, and fading with round corners as uv grows to 1.
vec4 Shade() { return vec4(1.0, 1.0, 1.0, max(0.0, 1.0 - length(uv))); }
