// The lit colour of any object in the world. Must follow light.glsl.
layout(std140) uniform Look {
    vec4 tint, team, emission, rim;
    float rim_power, brightness, grey, dissolved;
};

#ifdef HAS_BONES
const bool is_figure = true;
#else
const bool is_figure = false;
#endif

vec3 albedo_of(vec3 colour) { return mix(colour, vec3(dot(colour, vec3(0.3, 0.59, 0.11))), grey) * brightness; }

// `colour.a` is the fraction of open sky. `surface`: 0 (matt) to 1 (metallic), or 2 (glowing).
vec3 lit_thing(vec4 colour, vec3 position, vec3 normal, float surface) {
    return lit(albedo_of(colour.rgb), position, normal, colour.a, vec2(surface, is_figure)) + emission.rgb * emission.a;
}
