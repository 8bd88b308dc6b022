// The lighting of the 3D world. The game and the scripts in art/ use the same code, so their pictures look the same.
// Colours are linear. `open` is the fraction of the sky that is visible from a point. Software renderers evaluate all
// branches, so there are variants of the programs without the parts that a scene doesn't need.
uniform vec3 eye, sun_direction, sun, sky_top, sky_horizon, glow, light_above, light_below, fog_colour;
uniform float fog_density, fog_height, fog_start, fog_end, exposure, saturation, night, snow, time, texel;
uniform mat4 sun_views[4]; // from the world to each shadow map; the first one is the smallest and has the most detail
// For each map, the distance from a surface at which its shadow is looked up, so that surfaces don't shadow themselves.
uniform vec4 sun_margins;
uniform int sun_map_count;
uniform int sun_samples; // 4 for soft edges, one texel apart; otherwise 1
uniform int fire_count; // at least 1, which may be dark
uniform vec4 fire_places[8]; // xyz: position; w: range
uniform vec3 fire_colours[8];
uniform sampler2DShadow sun_depth; // the shadow maps, side by side
// The lightmap, seen from above. Used outside of the shadow maps, or instead of them. See engine::Lightmap.
uniform sampler2D lit_ground;
uniform vec4 lit_area; // xy: its corner; z: its side, or 0 if there is no lightmap; w: 1 if it contains heights

float hash(vec2 p) {
    p = fract(p * 0.3183099 + vec2(0.155, 0.969)) * 50.0;
    return fract(p.x * p.y * (p.x + p.y));
}

float noise(vec2 p) {
    vec2 cell = floor(p), at = fract(p);
    at = at * at * (3.0 - 2.0 * at);
    return mix(mix(hash(cell), hash(cell + vec2(1, 0)), at.x),
               mix(hash(cell + vec2(0, 1)), hash(cell + vec2(1, 1)), at.x), at.y);
}

vec2 in_lightmap(vec3 position) { return (position.xz - lit_area.xy) / max(lit_area.z, 0.001); }

float in_distant_sun(vec3 position) {
    vec2 at = in_lightmap(position);
    if (lit_area.z <= 0.0 || any(greaterThan(abs(at - 0.5), vec2(0.5)))) return 1.0;
#ifdef HAS_NO_SUN_MAP // software renderers take long to choose the mip level
    vec3 seen = textureLod(lit_ground, at, 0.0).rgb;
#else
    vec3 seen = texture(lit_ground, at).rgb;
#endif
    if (lit_area.w < 0.5) return seen.b;
    vec2 heights = seen.rg * 24.0 - 2.0; // of the shadow, and of the topmost surface
    return mix(1.0 - smoothstep(-0.2, 0.4, heights.x - position.y), seen.b,
               smoothstep(-0.9, -0.4, position.y - heights.y));
}

#ifdef HAS_NO_SUN_MAP
float in_sun(vec3 position, vec3 normal) { return in_distant_sun(position); }
#elif defined HAS_ONE_SUN_MAP
// The same texture contains the lightmap, to the right of the shadow map. So each pixel needs only one lookup, which is
// the most expensive part.
vec3 in_sun_map(vec3 position) {
    return (sun_views[0] * vec4(position, 1)).xyz * vec3(0.25, 0.5, 0.5) + vec3(0.25, 0.5, 0.49982);
}
vec2 beside_sun_map(vec3 position) { return in_lightmap(position) * vec2(0.5, 1) + vec2(0.5, 0); }
float sun_at(vec3 in_map, vec2 beside_map) {
    vec2 off = abs(in_map.xy - vec2(0.25, 0.5)) * vec2(2, 1);
    return texture(sun_depth, max(off.x, off.y) < 0.498 ? in_map : vec3(max(beside_map.x, 0.501), beside_map.y, 0.5));
}
float in_sun(vec3 position, vec3 normal) {
    return sun_at(in_sun_map(position + normal * sun_margins[0]), beside_sun_map(position));
}
#else
// The loops below check their condition at the end, otherwise software renderers would execute one iteration too many.

float share_in_sun(int map, vec3 at) {
    float sum = 0.0;
    int i = 0;
    do {
        vec2 near = at.xy + (vec2(i & 1, i >> 1) - 0.5) * texel;
        sum += texture(sun_depth, vec3((near.x + map) / sun_map_count, near.y, at.z - 0.00018));
    } while (++i < sun_samples);
    return sum / sun_samples;
}

float in_sun(vec3 position, vec3 normal) {
    float share = in_distant_sun(position);
    int map = 0;
    bool is_found;
    do {
        vec3 at = (sun_views[map] * vec4(position + normal * sun_margins[map], 1)).xyz;
        is_found = map < sun_map_count && all(lessThan(abs(at), vec3(0.996)));
        if (is_found) share = share_in_sun(map, at * 0.5 + 0.5);
    } while (++map < sun_map_count && !is_found);
    return share;
}
#endif

// xyz: the direction to the fire; w: the fraction of its light that arrives here.
vec4 direction_to_fire(int fire, vec3 position) {
    vec3 way = fire_places[fire].xyz - position;
    float reach = max(fire_places[fire].w, 0.01), square = max(dot(way, way), 0.0001);
    float near = max(1.0 - square / (reach * reach), 0.0);
    return vec4(way * inversesqrt(square), near * near);
}

vec3 firelight(vec3 position, vec3 normal) {
    vec3 sum = vec3(0);
    int i = 0;
    do {
        vec4 way = direction_to_fire(i, position);
        sum += fire_colours[i] * (way.w * (max(dot(normal, way.xyz), 0.0) * 0.8 + 0.2));
    } while (++i < fire_count);
    return sum;
}

// The brightness of the ground, which varies between patches of grass and earth. 1 on steep surfaces.
float patches(vec3 position, vec3 normal) {
    float is_ground = smoothstep(0.75, 0.95, normal.y);
    float value = noise(position.xz * 1.7) * 0.6 + noise(position.xz * 4.3 + 9.0) * 0.4;
    return 1.0 + is_ground * 0.07 * (smoothstep(0.44, 0.48, value) - 0.5 + smoothstep(0.64, 0.67, value));
}

float shade_under(float open) { return open * open * 0.65 + open * 0.35; }

vec3 skylight(vec3 normal) {
    return mix(light_below, light_above, normal.y * 0.5 + 0.5) + light_below * 0.35 * max(-dot(normal, sun_direction), 0.0);
}

vec3 edge_light(vec3 position, vec3 normal) {
    float rim = pow(1.0 - clamp(dot(normal, normalize(eye - position)), 0.0, 1.0), 4.0) * max(normal.y * 0.5 + 0.5, 0.0);
    return sky_horizon * rim * 0.07;
}

vec3 lit_surface(vec3 albedo, vec3 position, vec3 normal, float open) {
    vec3 light = sun * max(dot(normal, sun_direction), 0.0) * in_sun(position, normal) * mix(0.75, 1.0, open);
    light += skylight(normal) * shade_under(open) + firelight(position, normal) * mix(0.5, 1.0, open);
    return albedo * light + edge_light(position, normal) * shade_under(open);
}

// Snow covers level surfaces under the open sky. Brown paths have less of it, because people walk there. Its edge is
// uneven, except on distant mountains, where the noise would be finer than a pixel.
float snow_on(vec3 normal, vec3 position) {
    float uneven = 0.18 * smoothstep(260.0, 130.0, distance(position, eye));
    return snow * smoothstep(0.42, 0.62, normal.y + uneven * (noise(position.xz * 1.3) - 0.5));
}
float snow_at(vec3 position, vec3 albedo, float open) {
    return smoothstep(0.3, 0.62, open) * smoothstep(0.3, 0.9, position.y + 0.4 * noise(position.xz * 0.8)) *
           (1.0 - 0.6 * smoothstep(0.09, 0.2, albedo.r - albedo.b));
}
vec3 under_snow(vec3 albedo, float share) { return mix(albedo, vec3(0.80, 0.87, 0.93), share * 0.96); }

// The lighting of characters: a softer edge between light and shade, metal, and a rim light that separates them from
// the ground. At night, they keep some of their colours.
struct Figure {
    vec3 always, in_sun, at_edge; // colours: in the shade, added by the sun, and added at the edge of its light
    float sun;                    // how much sunlight arrives if nothing blocks it
};
Figure figure_of(vec3 albedo, vec3 position, vec3 normal, float open, float metal) {
    vec3 view = normalize(eye - position), halfway = normalize(view + sun_direction);
    float shade = open * open * 0.5 + open * 0.5, rim = pow(1.0 - clamp(dot(normal, view), 0.0, 1.0), 3.2);
    vec3 light = mix(light_below, light_above, normal.y * 0.5 + 0.5) * shade * 1.1 + firelight(position, normal) +
                 night * vec3(0.42, 0.36, 0.3) * shade;
    vec3 shine = pow(max(dot(normal, halfway), 0.0), mix(16.0, 30.0, metal)) * mix(vec3(0.02), albedo * 0.8 + 0.05, metal);
    return Figure(albedo * light + light_above * rim * smoothstep(-0.5, 0.8, normal.y) * 0.75 * (0.2 + albedo),
                  sun * (albedo * 0.92 * mix(0.75, 1.0, open) + shine),
                  albedo * albedo * vec3(0.6, 0.2, 0.08) * sun.r * 0.5, smoothstep(-0.1, 0.85, dot(normal, sun_direction)));
}
vec3 lit_figure(Figure figure, float in_sun) {
    float lit = figure.sun * in_sun;
    return figure.always + figure.in_sun * lit + figure.at_edge * (smoothstep(0.0, 0.35, lit) * (1.0 - smoothstep(0.35, 0.9, lit)));
}

vec3 glowing(vec3 albedo) { return albedo * albedo * 3.2 + albedo * 0.9; }

// `surface`: x: 0 (matt) to 1 (metallic), or 2 (glowing); y: 1 for characters.
vec3 lit(vec3 albedo, vec3 position, vec3 normal, float open, vec2 surface) {
    if (surface.x > 1.5) return glowing(albedo);
    if (surface.y > 0.5)
        return lit_figure(figure_of(albedo, position, normal, open, surface.x), in_sun(position, normal));
#ifndef HAS_NO_PATCHES
    albedo *= patches(position, normal);
#endif
#ifndef HAS_NO_SNOW
    if (snow > 0.0) albedo = under_snow(albedo, snow_on(normal, position) * snow_at(position, albedo, open));
#endif
    return lit_surface(albedo, position, normal, open);
}

vec3 sky(vec3 direction, bool has_clouds) {
    float height = max(direction.y, 0.0), towards_sun = max(dot(direction, sun_direction), 0.0);
    vec3 colour = mix(sky_horizon, sky_top, pow(smoothstep(0.0, 0.62, height), 0.62));
    float square = towards_sun * towards_sun, eighth = square * square * square * square;
    colour += glow * (square * square * square * 0.35 + eighth * eighth * eighth * eighth * eighth * 0.5) * (1.0 - 0.5 * height);
    if (!has_clouds) return colour;
    colour += glow * smoothstep(0.9993, 0.9997, towards_sun) * 6.0 * (1.0 - night);
    vec2 at = direction.xz / (direction.y + 0.12) * vec2(0.55, 1.3);
    float density = noise(at * 1.1) * 0.55 + noise(at * 2.3 + 3.0) * 0.3 + noise(at * 5.1) * 0.15;
    float cloud = smoothstep(0.52, 0.62, density) * smoothstep(0.02, 0.16, direction.y);
    vec3 shown = mix(sky_horizon * 1.12 + glow * 0.25, sky_horizon * 0.86 + sky_top * 0.12, smoothstep(0.62, 0.72, density));
    colour = mix(colour, shown, cloud * 0.72 * (1.0 - night * 0.55));
#ifndef HAS_NO_NIGHT // software renderers would also execute this by day
    if (night < 0.5) return colour;
    vec2 field = direction.xz / (abs(direction.y) + 0.4) * 70.0;
    float star = step(0.985, hash(floor(field))) * smoothstep(0.16, 0.0, length(fract(field) - 0.5));
    colour += star * vec3(0.7, 0.8, 1.0) * smoothstep(0.05, 0.4, direction.y) * (1.0 - cloud);
    float band = direction.x * 2.2 + 0.5 * sin(direction.x * 3.0 + direction.z * 2.0) + noise(direction.xz * 4.0) * 0.5;
    float off = (direction.y - 0.33 - 0.07 * sin(band * 2.0)) * 8.0;
    float aurora = exp(-off * off) * (0.35 + 0.65 * noise(vec2(band * 7.0, 2.0)));
    colour += (vec3(0.12, 0.75, 0.48) + vec3(0.25, 0.2, 0.6) * smoothstep(0.3, 0.6, direction.y)) * aurora * 0.42 *
              smoothstep(0.05, 0.22, direction.y);
#endif
    return colour;
}

vec3 in_fog(vec3 colour, vec3 position) {
    vec3 way = position - eye;
    float distance = length(way), towards_sun = max(dot(way / distance, sun_direction), 0.0);
    float share = 1.0 - exp(-pow(distance * fog_density, 1.35));
    if (fog_end > 0.0) share = max(share, smoothstep(fog_start, fog_end, distance));
    float low = exp(-max(position.y, 0.0) * 0.16) * fog_height * (1.0 - exp(-distance * 0.012));
    float square = towards_sun * towards_sun;
    return mix(colour, fog_colour + glow * 0.5 * square * square * towards_sun, clamp(share + low * (1.0 - share), 0.0, 1.0));
}

// Gamma correction: approximates the power of 1 / 2.2, which software renderers take long to compute. The error is at
// most half a step of 8-bit colours.
vec3 gamma_corrected(vec3 colour) {
    vec3 root = sqrt(colour);
    return 1.00826 * root + 0.0697 * sqrt(root) - 0.07986 * colour;
}

vec3 tone_mapped(vec3 colour, vec2 at) {
    vec3 x = colour * exposure * 0.72;
    vec3 shown = gamma_corrected(clamp((x * (2.51 * x + 0.03)) / (x * (2.43 * x + 0.59) + 0.14), 0.0, 1.0));
    float grey = dot(shown, vec3(0.3, 0.59, 0.11));
    shown = mix(vec3(grey), shown, saturation);
    shown = mix(shown, shown * shown * (3.0 - 2.0 * shown), 0.18) + vec3(-0.006, 0.0, 0.018) * (1.0 - grey);
    return shown * (1.0 - dot(at - 0.5, at - 0.5) * 0.32);
}
