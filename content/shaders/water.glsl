// The sea. Must follow light.glsl. IS_SIMPLE is defined for water without reflection and refraction.
in vec3 world_position;
in float shown_depth; // of the water; negative on land
in vec4 shown_at; // the position on the screen, before the division by w
uniform sampler2D mirror, ground; // gamma-corrected pictures of the reflection, and of the ground below the water
uniform float mirror_share, ground_share; // 1 if there is such a picture, otherwise 0
out vec4 result;

// The gradient of the noise.
vec2 slope(vec2 p) {
    vec2 cell = floor(p), at = fract(p), steep = 6.0 * at * (1.0 - at);
    at = at * at * (3.0 - 2.0 * at);
    float a = hash(cell), b = hash(cell + vec2(1, 0)), c = hash(cell + vec2(0, 1)), d = hash(cell + 1.0);
    return steep * vec2(mix(b - a, d - c, at.y), mix(c - a, d - b, at.x));
}

void main() {
    vec2 at = world_position.xz;
    vec3 view = normalize(eye - world_position);
    float calm = exp(-length(eye - world_position) * 0.012), depth = max(shown_depth, 0.0);
    vec2 ripples = slope(at * 0.45 + time * 0.25 + 0.09) * 0.144 + slope(at * 1.1 - time * 0.35 + 0.22) * 0.154;
    vec3 normal = normalize(vec3(-ripples.x * calm, 1.0, -ripples.y * calm));

    const vec3 Shallow = vec3(0.205, 0.633, 0.559), Middle = vec3(0.024, 0.259, 0.314), Deep = vec3(0.005, 0.076, 0.145);
    vec3 base = mix(mix(Shallow, Middle, smoothstep(0.0, 1.3, depth)), Deep, smoothstep(1.0, 4.5, depth));
    float lit = in_sun(world_position, vec3(0, 1, 0));
    vec3 light = sun * max(sun_direction.y, 0.1) * lit * 0.8 + light_above * 0.85, colour = base * light;
    vec3 mirrored = reflect(-view, normal);
    vec2 seen = shown_at.xy / shown_at.w * 0.5 + 0.5, shift = normal.xz * 0.06;
    vec3 above = sky(vec3(mirrored.x, abs(mirrored.y), mirrored.z), false);
#ifndef IS_SIMPLE
    if (mirror_share > 0.0) above = pow(texture(mirror, vec2(seen.x, 1.0 - seen.y) + shift).rgb, vec3(2.2));
#endif
    colour = mix(colour, above, 0.03 + 0.6 * pow(1.0 - clamp(dot(normal, view), 0.0, 1.0), 4.0));
    float painted = noise(at * 0.9 + time * 0.2) * 0.5 + noise(at * 2.3 - time * 0.3) * 0.5;
    colour += base * light * smoothstep(0.62, 0.66, painted) * 0.16 * calm;

    float foam = noise(at * 2.2 + time * 0.25) * 0.6 + noise(at * 5.0 - time * 0.4) * 0.4;
    float shore = smoothstep(0.10, 0.02, depth * 3.2 + (foam - 0.5) * 1.1) * smoothstep(-0.05, 0.03, shown_depth);
    float waves = smoothstep(0.82, 0.9, fract(depth * 1.15 + time * 0.12 + foam * 0.35)) * smoothstep(1.9, 0.5, depth) * step(0.28, foam);
    float white = clamp(shore * 0.9 + waves * 0.5, 0.0, 1.0);
    colour = mix(colour, vec3(0.86, 0.93, 0.94) * light * 0.85, white);
    colour += base * firelight(world_position, vec3(0, 1, 0)) * 1.2;
    float solid = clamp(mix(0.18, 1.0, smoothstep(0.0, 1.5, depth)) + white * 0.85, 0.0, 1.0);
#ifndef IS_SIMPLE
    if (ground_share > 0.0) {
        colour = mix(pow(texture(ground, seen + shift * depth).rgb, vec3(2.2)), colour, solid);
        solid = 1.0;
    }
#endif
    result = vec4(in_fog(colour, world_position), solid);
}
