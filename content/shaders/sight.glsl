// What gives way to the eye. Comes after light.glsl and what tells how things look.
flat in vec3 root;
uniform vec4 watched; // who has to stay in sight; whether something may hide him here

// How much is left of it: as a whole, near the eye, and where it hides who is watched. Figures do so only where he is
// himself, all else leaves room around him for those who are at him.
float left_in_sight(vec3 place) {
    const float room = 2.2; // metres, see Sight.h
    float left = dissolved > 1.0 ? 2.0 - dissolved : 1.0;
#ifdef HAS_BONES
    left = min(left, smoothstep(0.6, 1.6, distance(place, eye)));
    place = root + vec3(0, 1, 0);
#endif
    if (watched.w <= 0.0) return left;
    vec3 way = place - eye, whole = watched.xyz - eye;
    float far = length(whole), along = dot(way, whole) / far;
#ifdef HAS_BONES
    float aside = 0.0;
#else
    float aside = distance(way * (far / along), whole);
#endif
    return min(left, 1.0 - 0.75 * smoothstep(0.2, 0.6, far - along) * (1.0 - smoothstep(room * 0.6, room, aside)));
}
