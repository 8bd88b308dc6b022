in vec3 shown_place, shown_normal;
in vec4 shown_colour; // with the share of open sky
in vec2 shown_surface; // 0 plain to 1 metal, 2 glows; whether it is a figure
uniform float snow;
out vec4 result;

void main() {
    vec3 albedo = shown_colour.rgb, normal = normalize(shown_normal), place = shown_place;
    float open = shown_colour.a;
    if (shown_surface.x > 1.5) {
        result = vec4(in_fog(albedo * albedo * 3.2 + albedo * 0.9, place), 1);
        return;
    }
    if (shown_surface.y > 0.5) {
        result = vec4(in_fog(lit_figure(albedo, place, normal, open, shown_surface.x), place), 1);
        return;
    }
    float is_ground = smoothstep(0.75, 0.95, normal.y), patches = noise(place.xz * 1.7) * 0.6 + noise(place.xz * 4.3 + 9.0) * 0.4;
    albedo *= 1.0 + is_ground * 0.07 * (smoothstep(0.44, 0.48, patches) - 0.5 + smoothstep(0.64, 0.67, patches));
    float covered = snow * smoothstep(0.42, 0.62, normal.y + 0.18 * (noise(place.xz * 1.3) - 0.5)) *
                    smoothstep(0.3, 0.62, open) * smoothstep(0.3, 0.9, place.y + 0.4 * noise(place.xz * 0.8));
    albedo = mix(albedo, vec3(0.80, 0.87, 0.93), covered * 0.96);
    result = vec4(in_fog(lit_place(albedo, place, normal, open), place), 1);
}
