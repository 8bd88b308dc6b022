// Objects that can burn, fade, shine or reflect their surroundings. Must follow plain.glsl and sight.glsl.
// IS_THIN is defined for faded objects, which are blended with the picture behind them.
in vec3 world_position;
facet in vec3 world_normal;
in vec4 shown_colour; // a: the fraction of open sky
facet in float shown_surface; // from 0 (matt) to 1 (metal), or 2 if it glows
facet in float shown_tone;    // the facet's relative brightness
uniform sampler2D surroundings; // six pictures: right, left and up, and in the row above them down, ahead and behind
uniform float surroundings_share;
uniform bool is_last; // drawn after tone mapping, so it has to do its own
out vec4 result;

vec3 reflected_colour(vec3 direction) {
    vec3 magnitude = abs(direction);
    vec2 at;
    float part;
    if (magnitude.x >= max(magnitude.y, magnitude.z)) {
        part = direction.x > 0.0 ? 0.0 : 1.0;
        at = vec2(-direction.z * sign(direction.x), direction.y) / magnitude.x;
    } else if (magnitude.y >= magnitude.z) {
        part = direction.y > 0.0 ? 2.0 : 3.0;
        at = vec2(direction.x, -direction.z * sign(direction.y)) / magnitude.y;
    } else {
        part = direction.z > 0.0 ? 4.0 : 5.0;
        at = vec2(direction.x * sign(direction.z), direction.y) / magnitude.z;
    }
    vec2 pixel = vec2(3, 2) / vec2(textureSize(surroundings, 0));
    at = clamp(at * 0.5 + 0.5, pixel * 0.5, 1.0 - pixel * 0.5);
    vec3 shown = texture(surroundings, (vec2(mod(part, 3.0), floor(part / 3.0)) + at) / vec2(3, 2)).rgb;
    return pow(shown, vec3(2.2)) / exposure; // reverts gamma correction and exposure
}

bool is_hole = false;

// Burns holes into the object, with black edges. Returns how much they glow. `position` is relative to the object.
float burn(vec3 position, inout vec3 albedo) {
    vec2 at = position.xy + position.z * vec2(0.8, 0.3);
    float remaining = (noise(at * 1.3) * 0.7 + noise(at * 7.0) * 0.3 - dissolved) / (1.001 - dissolved);
    is_hole = remaining < 0.0;
    albedo *= smoothstep(0.0, 0.3, remaining) * 0.94 + 0.06;
    return smoothstep(0.07, 0.0, remaining);
}

void main() {
    vec3 position = world_position, normal = normalize(world_normal), albedo = shown_colour.rgb * shown_tone;
    float ember = dissolved > 0.0 && dissolved <= 1.0 ? burn(position - root, albedo) : 0.0;
#ifndef IS_THIN // faded objects change result.a instead, which is faster in software renderers
    if (is_hole || (watched.w > 0.0 && visible_share(position) < 1.0)) discard;
#endif
    vec3 colour =
        lit_thing(vec4(albedo, shown_colour.a), position, normal, shown_surface) + vec3(4.0, 1.1, 0.15) * ember;
    if (surroundings_share > 0.0 && shown_surface > 0.0 && shown_surface <= 1.0)
        colour +=
            reflected_colour(reflect(normalize(position - eye), normal)) * albedo * shown_surface * surroundings_share;
    if (rim.a > 0.0)
        colour += rim.rgb * rim.a * pow(1.0 - clamp(dot(normal, normalize(eye - position)), 0.0, 1.0), rim_power);
    result = vec4(in_fog(colour, position), 1);
#ifdef IS_THIN
    // Lamps would outshine the character behind them.
    result.a = is_hole ? 0.0 : visible_share(position) * (shown_surface > 1.0 ? 0.3 : 1.0);
#endif
    if (is_last) result = vec4(tone_mapped(result.rgb, vec2(0.5)), 1) * tint.a;
}
