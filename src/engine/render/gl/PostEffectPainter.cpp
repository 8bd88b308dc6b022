#include "engine/render/gl/PostEffectPainter.h"

namespace engine {

namespace {
constexpr int DrawnUnit = 3, SecondUnit = 4; // the texture units of the pictures that programs read

constexpr const char* AdjustColors = R"(
in vec2 at;
uniform sampler2D picture, overlay;
uniform vec4 overlay_colour, vignette_colour;
uniform float vignette, grey;
uniform bool has_overlay;
out vec4 result;
void main() {
    vec3 colour = texture(picture, at).rgb;
    colour = mix(colour, vec3(dot(colour, vec3(0.299, 0.587, 0.114))), grey);
    if (has_overlay) {
        vec4 added = texture(overlay, at) * vec4(overlay_colour.rgb, 1) * overlay_colour.a;
        colour = colour * (1 - added.a) + added.rgb;
    }
    float edge = smoothstep(1.0 - vignette, 1.6 - vignette * 0.6, length(at * 2 - 1));
    result = vec4(mix(colour, vignette_colour.rgb, edge * vignette_colour.a), 1);
})";
constexpr const char* Blurred = R"(
in vec2 at;
uniform sampler2D picture;
uniform vec3 step_size; // the blur's direction and width
out vec4 result;
void main() {
    vec3 sum = texture(picture, at).rgb * 0.294;
    vec2 close = step_size.xy * 1.41, distant = step_size.xy * 3.29;
    sum += (texture(picture, at + close).rgb + texture(picture, at - close).rgb) * 0.353 * 0.8;
    sum += (texture(picture, at + distant).rgb + texture(picture, at - distant).rgb) * 0.353 * 0.2;
    result = vec4(sum, 1);
})";
constexpr const char* Shafts = R"(
in vec2 at;
uniform sampler2D picture, depths;
uniform vec3 from; // xy: where the shafts start; z: their length
uniform vec4 shaft_colour;
uniform vec3 threshold;
out vec4 result;
void main() {
    vec2 step_size = (from.xy - at) * from.z / 24.0;
    float sum = 0.0;
    for (int i = 1; i <= 24; ++i) {
        vec2 sample_at = at + step_size * float(i);
        vec3 brighter = max(texture(picture, sample_at).rgb - threshold, 0.0);
        float is_sky = step(1.0, texture(depths, sample_at).r); // the names above characters are bright too
        sum += is_sky * smoothstep(0.0, 0.25, dot(brighter, vec3(0.299, 0.587, 0.114))) * (1.0 - float(i) / 25.0);
    }
    result = vec4(texture(picture, at).rgb + shaft_colour.rgb * shaft_colour.a * sum / 12.0, 1);
})";

/// Computes the fraction of the sky above each position that nearby objects don't hide.
constexpr const char* Shade = R"(
in vec2 at;
uniform sampler2D depths;
uniform vec3 lens;   // xy: half the size of the view at a depth of 1; z: the number of samples
uniform vec3 depth_scale;
uniform vec3 reach;  // radius, intensity, precision
out vec4 result;
vec3 position_at(vec2 at) {
    float depth = depth_scale.y / (texture(depths, at).r * 2 - 1 - depth_scale.x);
    return vec3((at * 2 - 1) * lens.xy * depth, depth);
}
vec3 side(vec3 here, vec2 step_size) { // the offset to the neighbour that is on the same surface
    vec3 next = position_at(at + step_size) - here, before = here - position_at(at - step_size);
    return abs(next.z) < abs(before.z) ? next : before;
}
void main() {
    vec3 here = position_at(at);
    vec2 pixel = 1.0 / vec2(textureSize(depths, 0));
    vec3 normal = reach.z > 0.0 ? cross(side(here, vec2(pixel.x, 0)), side(here, vec2(0, pixel.y)))
                                : cross(dFdx(here), dFdy(here));
    normal = normalize(normal) * (normal.z > 0.0 ? -1.0 : 1.0);
    ivec2 pixel_at = ivec2(gl_FragCoord.xy) & 3; // each of sixteen neighbours uses other directions
    float turn = float((pixel_at.x * 5 + pixel_at.y * 4) & 15) * 0.3927, sum = 0.0;
    for (float i = 0.5; i < lens.z; ++i) {
        vec2 offset = vec2(cos(turn + i * 2.4), sin(turn + i * 2.4)) * sqrt(i / lens.z) * reach.x;
        vec3 other = position_at(at + offset / (lens.xy * here.z * 2.0)) - here;
        float square_distance = dot(other, other);
        sum += max(dot(other, normal) - 0.01 * here.z, 0.0) / (square_distance + 0.01) *
               step(square_distance, reach.x * reach.x * 2.0);
    }
    float share = clamp(1.5 - here.z / 60.0, 0.0, 1.0); // in the distance, the shading would only flicker
    result = vec4(clamp(1.0 - sum * reach.x * reach.y * share * 2.0 / lens.z, 0.0, 1.0));
})";
/// Darkens the picture by the result of Shade, whose neighbouring pixels use different samples, so this takes their
/// mean. Bright areas, such as lights and sunlit ground, stay bright.
constexpr const char* Darken = R"(
in vec2 at;
uniform sampler2D picture, original; // the result of Shade, and the picture to darken
out vec4 result;
void main() {
    vec2 pixel = 1.0 / vec2(textureSize(picture, 0));
    float sum = 0.0;
    for (int y = 0; y < 4; ++y)
        for (int x = 0; x < 4; ++x) sum += texture(picture, at + (vec2(x, y) - 1.5) * pixel).r;
    float brightness = dot(texture(original, at).rgb, vec3(0.3, 0.59, 0.11));
    result = vec4(vec3(mix(sum / 16.0, 1.0, smoothstep(0.45, 0.85, brightness))), 1);
})";

Vector3f PartsOf(const Color& color) { return {color.Red, color.Green, color.Blue}; }
}

PostEffectPainter::PostEffectPainter(Textures2D& textures)
    : m_adjustColors(AdjustColors), m_blur(Blurred), m_shafts(Shafts), m_shade(Shade), m_darken(Darken),
      m_textures(textures) {
    for (const GlProgram* program : {&m_adjustColors, &m_blur, &m_shafts, &m_darken}) {
        program->Use();
        program->Set("picture", DrawnUnit);
    }
}

/// Fills the whole target.
static void Fill(const GlTarget& target, const FullScreenProgram& program) {
    target.UseFullViewport();
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_BLEND);
    program.Fill();
}

static void EnsureSize(std::optional<GlTarget>& target, Vector2i size) {
    if (!target || target->Size() != size) target.emplace(size, /*hasDepthBuffer*/ false);
}
static void BindInput(const GlTexture& texture, int unit = DrawnUnit) {
    glActiveTexture(GL_TEXTURE0 + unit);
    glBindTexture(GL_TEXTURE_2D, texture);
}

void PostEffectPainter::CopyTarget() {
    EnsureSize(m_copy, m_target->Size());
    m_target->CopyTo(*m_copy);
    BindInput(m_copy->Texture());
}

void PostEffectPainter::Apply(const Material& material) {
    CopyTarget();
    m_adjustColors.Use();
    const base::Ref<Texture> overlay = material.TextureOf("_MainTex");
    if (overlay) m_textures.Bind(*overlay);
    m_adjustColors.Set("has_overlay", int(bool(overlay)));
    m_adjustColors.Set("overlay", Textures2D::PictureUnit);
    const Color overlayColor = material.ColorOf("_Color"), vignetteColor = material.ColorOf("_VignetteColor");
    m_adjustColors.Set("overlay_colour", PartsOf(overlayColor), overlayColor.Opacity);
    m_adjustColors.Set("vignette_colour", PartsOf(vignetteColor), vignetteColor.Opacity);
    m_adjustColors.Set("vignette", material.Number("_Vignette"));
    m_adjustColors.Set("grey", material.Number("_Desaturation"));
    Fill(*m_target, m_adjustColors);
}

void PostEffectPainter::Blur(int32_t steps, float width) {
    if (steps <= 0) return;
    const Vector2i half{std::max(m_target->Size().X / 2, 1), std::max(m_target->Size().Y / 2, 1)};
    EnsureSize(m_half, half);
    EnsureSize(m_otherHalf, half);
    m_blur.Use();
    const auto draw = [&](const GlTarget& from, const GlTarget& to, Vector3f stepSize) {
        BindInput(from.Texture());
        m_blur.Set("step_size", stepSize);
        Fill(to, m_blur);
    };
    draw(*m_target, *m_half, {});
    for (int32_t i = 0; i < steps; ++i) {
        const float reach = width * float(i + 1);
        draw(*m_half, *m_otherHalf, {reach / float(half.X), 0, 0});
        draw(*m_otherHalf, *m_half, {0, reach / float(half.Y), 0});
    }
    draw(*m_half, *m_target, {});
}

void PostEffectPainter::AddShafts(Vector2f from, Color color, Color threshold, float length) {
    m_depths.CopyFrom(*m_target);
    CopyTarget();
    m_shafts.Use();
    m_shafts.Set("depths", SecondUnit);
    BindInput(m_depths.Texture(), SecondUnit);
    m_shafts.Set("from", Vector3f(from.X, from.Y, length));
    m_shafts.Set("threshold", PartsOf(threshold));
    m_shafts.Set("shaft_colour", PartsOf(color), color.Opacity);
    Fill(*m_target, m_shafts);
}

void PostEffectPainter::ApplyAmbientOcclusion(const AmbientOcclusion& occlusion) {
    const Matrix& lens = m_projection;
    if (lens.At(3, 3) != 0) return; // not a perspective camera
    const Vector2i size = m_target->Size();
    m_depths.CopyFrom(*m_target);
    EnsureSize(m_shadeResult,
               occlusion.IsDownsampled ? Vector2i{std::max(size.X / 2, 1), std::max(size.Y / 2, 1)} : size);
    m_shade.Use();
    m_shade.Set("depths", SecondUnit);
    m_shade.Set("depth_scale", Vector3f(lens.At(2, 2), lens.At(2, 3), 0)); // converts depths to metres
    m_shade.Set("lens", Vector3f(1 / lens.At(0, 0), 1 / lens.At(1, 1), float(std::max(occlusion.SampleCount, 1))));
    m_shade.Set("reach", Vector3f(occlusion.Radius, occlusion.Intensity, occlusion.HasHighPrecision ? 1 : 0));
    BindInput(m_depths.Texture(), SecondUnit);
    Fill(*m_shadeResult, m_shade);

    CopyTarget();
    BindInput(m_copy->Texture(), SecondUnit);
    BindInput(m_shadeResult->Texture());
    m_darken.Use();
    m_darken.Set("original", SecondUnit);
    m_target->UseFullViewport();
    glDisable(GL_DEPTH_TEST);
    glEnable(GL_BLEND);
    glBlendFunc(GL_DST_COLOR, GL_ZERO); // multiplies the picture by the program's result
    m_darken.Fill();
}

}
