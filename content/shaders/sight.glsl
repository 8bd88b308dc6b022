// Fades objects that are close to the camera or hide the watched character. Must follow light.glsl and the uniform
// block Look.
flat in vec3 root;
uniform vec4 watched; // xyz: the character that must stay visible; w: 1 if this object could hide it

// Returns the remaining opacity. Other characters fade as a whole, also if they are very close to the camera. All other
// objects only fade around the watched character, so that its attackers are visible too.
float visible_share(vec3 position) {
    const float room = 2.2; // metres, the same as engine::FocusRadius
    float left = dissolved > 1.0 ? 2.0 - dissolved : 1.0;
#ifdef HAS_BONES
    left = min(left, smoothstep(0.6, 1.6, distance(position, eye)));
    position = root + vec3(0, 1, 0);
#endif
    if (watched.w <= 0.0) return left;
    vec3 way = position - eye, whole = watched.xyz - eye;
    float far = length(whole), along = dot(way, whole) / far;
#ifdef HAS_BONES
    float aside = 0.0;
#else
    float aside = distance(way * (far / along), whole);
#endif
    return min(left, 1.0 - 0.75 * smoothstep(0.2, 0.6, far - along) * (1.0 - smoothstep(room * 0.6, room, aside)));
}
