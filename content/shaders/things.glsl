// All that stands in the world: places, and figures that move.
in vec3 shown_place, shown_normal;
in vec4 shown_colour;  // its share of open sky
in vec2 shown_surface; // 0 plain to 1 metal, 2 glows; whether it is a figure
uniform float snow;
uniform bool is_last; // drawn over the finished picture, so it has to be developed at once
layout(std140) uniform Drawn {
    vec4 tint, team, emission, rim;
    float rim_power, brightness, grey, dissolved;
    vec4 to_world[3 * 64];
};
out vec4 result;

vec3 lit(vec3 albedo, vec3 place, vec3 normal, float open) {
    if (shown_surface.x > 1.5) return albedo * albedo * 3.2 + albedo * 0.9;
    if (shown_surface.y > 0.5) return lit_figure(albedo, place, normal, open, shown_surface.x);
    float is_ground = smoothstep(0.75, 0.95, normal.y), patches = noise(place.xz * 1.7) * 0.6 + noise(place.xz * 4.3 + 9.0) * 0.4;
    albedo *= 1.0 + is_ground * 0.07 * (smoothstep(0.44, 0.48, patches) - 0.5 + smoothstep(0.64, 0.67, patches));
    if (snow > 0.0) {
        float covered = snow * smoothstep(0.42, 0.62, normal.y + 0.18 * (noise(place.xz * 1.3) - 0.5)) *
                        smoothstep(0.3, 0.62, open) * smoothstep(0.3, 0.9, place.y + 0.4 * noise(place.xz * 0.8));
        albedo = mix(albedo, vec3(0.80, 0.87, 0.93), covered * 0.96);
    }
    return lit_place(albedo, place, normal, open);
}

void main() {
    vec3 place = shown_place, normal = normalize(shown_normal), albedo = shown_colour.rgb;
    if (dissolved > 0.0 && noise(place.xy * 9.0 + place.z * 7.0) < dissolved) discard;
    albedo = mix(albedo, vec3(dot(albedo, vec3(0.3, 0.59, 0.11))), grey) * brightness;
    vec3 colour = lit(albedo, place, normal, shown_colour.a) + emission.rgb * emission.a;
    if (rim.a > 0.0) colour += rim.rgb * rim.a * pow(1.0 - max(dot(normal, normalize(eye - place)), 0.0), rim_power);
    colour = in_fog(colour, place);
    result = is_last ? vec4(developed(colour, vec2(0.5)) * tint.a, tint.a) : vec4(colour, 1);
}
