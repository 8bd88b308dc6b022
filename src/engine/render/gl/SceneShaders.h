#pragma once

/// The shader sources of ScenePainter. The lighting code is in content/shaders/, since the tools in art/ use it too:
/// their pictures look like the game.
namespace engine::SceneShaders {

/// The data that MeshBatches provides for each draw call: the look, and the transformation of each instance to world
/// space.
inline constexpr const char* Look = R"(
layout(std140) uniform Look {
    vec4 tint, team, emission, rim;
    float rim_power, brightness, grey, dissolved;
};)";
inline constexpr const char* Transforms = R"(
#ifdef HAS_BONES
layout(std140) uniform Transforms {
    uint bone_count; // per instance
    vec4 to_world[3 * 341]; // fills the 16 KB that all graphics cards support
};
#else // vertex attributes, because software renderers would read a uniform block again for each vertex
layout(location = 8) in vec4 to_world_x;
layout(location = 9) in vec4 to_world_y;
layout(location = 10) in vec4 to_world_z;
#endif
)";
/// Mesh::Vertex explains the inputs. `shown_colour.a` is the fraction of open sky. `facet` is the interpolation of
/// values that belong to a whole triangle, see ScenePainter.cpp.
inline constexpr const char* PlaceObject = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec4 colour;
layout(location = 3) in vec2 surface;
layout(location = 4) in uvec4 bones;
layout(location = 5) in vec4 weights;
layout(location = 7) in float tone;
uniform mat4 view;
uniform vec4 wind; // xyz: how far it bends leaves; w: Terrain::WavingGrassAmount
#ifdef IS_LIT_PER_VERTEX
void light_vertex();
#else
uniform float time; // in the other case, light.glsl declares it
#endif
#ifdef IS_OUTLINE
layout(location = 6) in vec3 outwards;
uniform vec3 outline_width; // xy: as a fraction of the picture; 0: the vertices aren't moved outwards
#endif
invariant gl_Position; // several programs draw the same object and compare its depth
out vec3 world_position;
facet out vec3 world_normal;
out vec4 shown_colour;
facet out float shown_surface, shown_tone;
flat out vec3 root; // the object's origin; for characters, the position of the first bone

#ifdef HAS_BONES
vec4 row(uint number) {
    uvec4 rows = (bones + uint(gl_InstanceID) * bone_count) * 3u + number;
    return to_world[rows.x] * weights.x + to_world[rows.y] * weights.y + to_world[rows.z] * weights.z +
           to_world[rows.w] * weights.w;
}
#endif

/// Returns how far the wind moves the vertex. A negative `surface.y` is the vertex's fraction of the wind, or -9 for
/// grass.
vec3 wind_offset(vec3 at) {
    float sway = surface.y < -8.0 ? 0.4 * wind.w : -surface.y, gust = time * 1.5 - at.x * 0.2 - at.z * 0.14;
    return wind.xyz * sway * (0.4 + 0.45 * sin(gust) + 0.25 * sin(gust * 2.7 + at.x));
}

void main() {
#ifdef HAS_BONES
    vec4 x = row(0u), y = row(1u), z = row(2u);
#else
    vec4 x = to_world_x, y = to_world_y, z = to_world_z;
#endif
    vec4 at = vec4(position, 1);
    world_position = vec3(dot(x, at), dot(y, at), dot(z, at));
    if (surface.y < 0.0) world_position += wind_offset(world_position);
    world_normal = normalize(vec3(dot(x.xyz, normal), dot(y.xyz, normal), dot(z.xyz, normal)));
    vec3 team_tinted = team.rgb * (0.15 + 1.75 * dot(colour.rgb, vec3(0.3, 0.6, 0.1)));
    shown_colour = vec4(mix(colour.rgb, team_tinted, colour.a) * tint.rgb, surface.x);
    shown_surface = surface.y;
    shown_tone = tone;
#ifdef HAS_BONES
    uint first = uint(gl_InstanceID) * bone_count * 3u;
    root = vec3(to_world[first].w, to_world[first + 1u].w, to_world[first + 2u].w);
#else
    root = vec3(x.w, y.w, z.w);
#endif
    gl_Position = view * vec4(world_position, 1);
#ifdef IS_LIT_PER_VERTEX
    light_vertex();
#endif
#ifdef IS_OUTLINE
    if (outline_width.x > 0.0) {
        vec3 outline_direction = vec3(dot(x.xyz, outwards), dot(y.xyz, outwards), dot(z.xyz, outwards));
        vec2 in_picture = (view * vec4(outline_direction, 0)).xy / outline_width.xy;
        gl_Position.xy += in_picture / max(length(in_picture), 0.0001) * outline_width.xy * gl_Position.w;
    }
#endif
})";
inline constexpr const char* Plain = R"(
in vec3 world_position;
facet in vec3 world_normal;
in vec4 shown_colour;
facet in float shown_surface, shown_tone;
out vec4 result;
void main() {
    vec4 colour = vec4(shown_colour.rgb * shown_tone, shown_colour.a);
    result = vec4(in_fog(lit_thing(colour, world_position, normalize(world_normal), shown_surface), world_position), 1);
})";
/// Finds the position of the vertices on the shadow map.
inline constexpr const char* FindOnShadowMap = R"(
#ifdef HAS_ONE_SUN_MAP
out vec3 at_map;
out vec2 beside_map; // in the map from LightmapShadow, to the right of the real shadow map in the same texture
facet out vec3 margin;
void find_on_sun_map() {
    at_map = in_sun_map(world_position);
    beside_map = beside_sun_map(world_position);
    margin = in_sun_map(world_position + world_normal * sun_margins[0]) - at_map;
}
#else
void find_on_sun_map() {}
#endif
)";
inline constexpr const char* InSun = R"(
in vec3 world_position;
facet in vec3 world_normal;
#ifdef HAS_ONE_SUN_MAP
in vec3 at_map;
in vec2 beside_map;
facet in vec3 margin;
float in_sun() { return sun_at(at_map + margin, beside_map); }
#else
float in_sun() { return in_sun(world_position, world_normal); }
#endif
)";
/// Computes slowly changing values per vertex, and once per triangle everything that depends on its normal. This leaves
/// little work per pixel for software renderers. Must follow PlaceObject and FindOnShadowMap.
inline constexpr const char* LightVertex = R"(
out vec3 lit_colour;
out vec2 light_shares; // the fractions of sunlight and skylight that arrive here
flat out vec3 from_sun, from_sky; // the light on the facet, reduced by the fog in front of it
flat out vec3 added_light;        // light that doesn't depend on the object's colour

#ifndef HAS_NO_FIRE
out vec4 fire_direction; // the sum of all fires. xyz: their directions, scaled by their brightness; w: their brightness
flat out vec3 from_fire;
void add_up_fires(float share) {
    fire_direction = vec4(0);
    from_fire = vec3(0.0001);
    for (int i = 0; i < fire_count; ++i) {
        vec4 to_fire = direction_to_fire(i, world_position);
        fire_direction += dot(fire_colours[i], vec3(to_fire.w)) * vec4(to_fire.xyz * 0.8, 0.2);
        from_fire += fire_colours[i] * (to_fire.w + 0.0001);
    }
    from_fire *= share / dot(from_fire, vec3(1));
}
#endif

void light_vertex() {
    vec3 fog_light = in_fog(vec3(0), world_position);
    float transmittance = in_fog(vec3(1), world_position).r - fog_light.r;
    float open = shown_colour.a, under_sky = shade_under(open);
    bool glows = shown_surface > 1.5;
    lit_colour = albedo_of(shown_colour.rgb);
    // light_pixel puts no snow where the share of sunlight is 0.75. Glowing surfaces never have any.
    light_shares = glows ? vec2(0.75, 1) : vec2(mix(0.75, 1.0, open), under_sky);
    added_light = fog_light + (edge_light(world_position, world_normal) * under_sky + emission.rgb * emission.a) *
                                  transmittance;
#ifndef HAS_NO_FIRE
    // Divided by the share of sunlight, since light_pixel multiplies the firelight by it.
    add_up_fires(glows ? 0.0 : transmittance * mix(0.5, 1.0, open) / light_shares.x);
#endif
    from_sun = sun * (glows ? 0.0 : transmittance * max(dot(world_normal, sun_direction), 0.0));
    // The glow is divided by the colour, since light_pixel multiplies by it.
    from_sky = (glows ? glowing(lit_colour * tone) / max(lit_colour * tone, 0.001) : skylight(world_normal)) *
               transmittance;
    find_on_sun_map();
})";
inline constexpr const char* LitPerVertex = R"(
facet in float shown_tone;
in vec3 lit_colour;
in vec2 light_shares;
flat in vec3 from_sun, from_sky, added_light;
#ifndef HAS_NO_FIRE
in vec4 fire_direction;
flat in vec3 from_fire;
#endif
out vec4 result;

void light_pixel() {
    vec3 albedo = lit_colour * shown_tone;
#ifndef HAS_NO_SNOW
    float open = light_shares.x * 4.0 - 3.0;
    albedo = under_snow(albedo, snow_on(world_normal, world_position) * snow_at(world_position, albedo, open));
#endif
    vec3 light = from_sun * in_sun();
#ifndef HAS_NO_FIRE
    light += from_fire * (fire_direction.w + max(dot(world_normal, fire_direction.xyz), 0.0));
#endif
    vec3 colour = albedo * (light * light_shares.x + from_sky * light_shares.y) + added_light;
#ifndef HAS_NO_PATCHES
    colour *= patches(world_position, world_normal);
#endif
    result = vec4(colour, 1);
})";
/// Computes the light of characters per vertex.
inline constexpr const char* LightCharacterVertex = R"(
out vec3 always, sunny, at_edge; // see Figure in light.glsl
out float from_sun;

void light_vertex() {
    vec3 albedo = albedo_of(shown_colour.rgb * tone), fog_light = in_fog(vec3(0), world_position);
    float transmittance = in_fog(vec3(1), world_position).r - fog_light.r;
    Figure figure = figure_of(albedo, world_position, world_normal, shown_colour.a, shown_surface);
    if (shown_surface > 1.5) figure = Figure(glowing(albedo), vec3(0), vec3(0), 0.0);
    always = (figure.always + emission.rgb * emission.a) * transmittance + fog_light;
    sunny = figure.in_sun * transmittance;
    at_edge = figure.at_edge * transmittance;
    from_sun = figure.sun;
    find_on_sun_map();
})";
inline constexpr const char* LitCharacterPerVertex = R"(
in vec3 always, sunny, at_edge;
in float from_sun;
out vec4 result;
void light_pixel() { result = vec4(lit_figure(Figure(always, sunny, at_edge, from_sun), in_sun()), 1); })";
/// Lights the whole object.
inline constexpr const char* FullyLit = "void main() { light_pixel(); }";
/// The parts of fading objects, see sight.glsl: first where they stay opaque, then where they are see-through.
inline constexpr const char* Solid = R"(
void main() {
    if (visible_share(world_position) < 1.0) discard;
    light_pixel();
})";
inline constexpr const char* Faded = R"(
facet in float shown_surface;
void main() {
    light_pixel();
    // Lamps would outshine the character.
    result.a = visible_share(world_position) * (shown_surface > 1.0 ? 0.3 : 1.0);
})";
inline constexpr const char* SingleColor = R"(
uniform vec4 outline_colour;
out vec4 result;
void main() { result = vec4(outline_colour.rgb, 1) * outline_colour.a; })";
inline constexpr const char* PlaceWater = R"(
layout(location = 0) in vec3 position;
layout(location = 3) in vec2 depth;
uniform mat4 view;
uniform float time;
out vec3 world_position;
out float shown_depth;
out vec4 shown_at;

void main() {
    vec4 at = vec4(position, 1);
    world_position = vec3(dot(to_world_x, at), dot(to_world_y, at), dot(to_world_z, at));
    world_position.y += 0.05 * sin(world_position.x * 0.35 + time) +
                     0.05 * sin(world_position.z * 0.45 + time * 1.3 + world_position.x * 0.2);
    shown_depth = depth.x;
    gl_Position = shown_at = view * vec4(world_position, 1);
})";
/// Converts the lightmap to a shadow map, for the area outside the real one: see light.glsl.
inline constexpr const char* LightmapShadow = R"(
in vec2 at;
uniform sampler2D lit_ground;
void main() {
    bool is_edge = any(greaterThan(abs(at - 0.5), vec2(0.497))); // the edge also covers everything outside
    gl_FragDepth = is_edge || texture(lit_ground, at).b > 0.5 ? 1.0 : 0.0;
})";
inline constexpr const char* Sky = R"(
in vec3 view_direction;
uniform vec3 tint;
out vec4 result;
void main() { result = vec4(sky(normalize(view_direction), /*has_clouds*/ true) * tint, 1); })";
inline constexpr const char* Bright = R"(
in vec2 at;
uniform sampler2D picture;
out vec4 result;
void main() {
    vec3 colour = min(texture(picture, at).rgb, vec3(6));
    result = vec4(colour * smoothstep(1.5, 3.0, max(colour.r, max(colour.g, colour.b))), 1);
})";
inline constexpr const char* Blurred = R"(
in vec2 at;
uniform sampler2D picture;
uniform vec3 step_size; // xy: from one sample to the next
out vec4 result;
void main() {
    vec3 sum = vec3(0);
    float weights = 0.0;
    for (int i = -8; i <= 8; ++i) {
        float weight = exp(-float(i * i) / 24.0);
        weights += weight;
        sum += weight * texture(picture, at + step_size.xy * float(i)).rgb;
    }
    result = vec4(sum / weights, 1);
})";
inline constexpr const char* ToneMapped = R"(
in vec2 at;
uniform sampler2D picture, near_glow, far_glow;
out vec4 result;
void main() {
    vec4 colour = texture(picture, at);
#ifdef HAS_GLOW
    colour.rgb += texture(near_glow, at).rgb * 0.35 + texture(far_glow, at).rgb * 0.25;
#endif
    result = vec4(tone_mapped(colour.rgb, at), 1) * colour.a;
})";
inline constexpr const char* Copied = R"(
in vec2 at;
uniform sampler2D picture;
out vec4 result;
void main() { result = texture(picture, at); })";
/// Smooths edges by blending each pixel with its neighbours along the edge.
inline constexpr const char* Smoothed = R"(
in vec2 at;
uniform sampler2D picture, depths;
out vec4 result;
void main() {
#ifdef HAS_DEPTHS
    gl_FragDepth = texture(depths, at).r;
#endif
    vec2 size = vec2(textureSize(picture, 0));
    ivec2 pixel = clamp(ivec2(at * size - 0.5), ivec2(0), ivec2(size) - 2);
    vec4 a = texelFetch(picture, pixel, 0), b = texelFetch(picture, pixel + ivec2(1, 0), 0);
    vec4 c = texelFetch(picture, pixel + ivec2(0, 1), 0), d = texelFetch(picture, pixel + 1, 0);
    // Green contributes most to the brightness of a pixel.
    vec2 along = vec2(c.g + d.g - a.g - b.g, a.g + c.g - b.g - d.g);
    along = clamp(along / (min(abs(along.x), abs(along.y)) * 6.0 + 0.2), -1.3, 1.3);
#ifdef IS_STRETCHED // the picture is drawn larger than it is, as on slow devices
    // Reads only four pixels, which is twice as fast without a GPU.
    vec2 here = at * size - 0.5 - vec2(pixel);
    vec2 before = clamp(here - along, 0.0, 1.0), after = clamp(here + along, 0.0, 1.0);
    vec2 right = vec2(before.x, after.x), up = vec2(before.y, after.y), left = 1.0 - right, down = 1.0 - up;
    result = (a * dot(left, down) + b * dot(right, down) + c * dot(left, up) + d * dot(right, up)) * 0.5;
#else
    result = (texture(picture, at - along / size) + texture(picture, at + along / size)) * 0.5;
#endif
})";

}
