// Fades characters that are close to the camera, and everything that hides the watched character. Must follow
// light.glsl and the uniform block Look.
flat in vec3 root;
uniform vec4 watched; // xyz: the character that must stay visible; w: 1 if this object could hide it

// Returns the remaining opacity. Objects other than characters also fade in front of the space around the watched
// character, so that its attackers are visible too.
float visible_share(vec3 position) {
    const float radius = 2.2; // metres, the same as engine::FocusRadius
    float opacity = dissolved > 1.0 ? 2.0 - dissolved : 1.0; // above 1, the whole mesh fades out
#ifdef HAS_BONES
    opacity = min(opacity, smoothstep(0.6, 1.6, distance(position, eye)));
    position = root + vec3(0, 1, 0); // the same for the whole character
#endif
    if (watched.w <= 0.0) return opacity;
    vec3 to_position = position - eye, to_watched = watched.xyz - eye;
    float far = length(to_watched), along = dot(to_position, to_watched) / far;
#ifdef HAS_BONES
    float distance_aside = 0.0;
#else
    float distance_aside = distance(to_position * (far / along), to_watched);
#endif
    float near_line = 1.0 - smoothstep(radius * 0.6, radius, distance_aside);
    return min(opacity, 1.0 - 0.75 * smoothstep(0.2, 0.6, far - along) * near_line);
}
