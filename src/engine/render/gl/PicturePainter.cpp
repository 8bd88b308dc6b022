#include "engine/render/gl/PicturePainter.h"

namespace engine {

namespace {
constexpr int PictureUnit = 3;

constexpr const char* Cover = R"(
out vec2 at;
void main() {
    vec2 corner = vec2((gl_VertexID & 1) * 4 - 1, (gl_VertexID & 2) * 2 - 1);
    at = corner * 0.5 + 0.5;
    gl_Position = vec4(corner, 0, 1);
})";
constexpr const char* Change = R"(
in vec2 at;
uniform sampler2D picture, above;
uniform vec4 above_colour, vignette_colour;
uniform float vignette, grey;
uniform bool has_above;
out vec4 result;
void main() {
    vec3 colour = texture(picture, at).rgb;
    colour = mix(colour, vec3(dot(colour, vec3(0.299, 0.587, 0.114))), grey);
    if (has_above) {
        vec4 over = texture(above, at) * vec4(above_colour.rgb, 1) * above_colour.a;
        colour = colour * (1 - over.a) + over.rgb;
    }
    float edge = smoothstep(1.0 - vignette, 1.6 - vignette * 0.6, length(at * 2 - 1));
    result = vec4(mix(colour, vignette_colour.rgb, edge * vignette_colour.a), 1);
})";
constexpr const char* Blurred = R"(
in vec2 at;
uniform sampler2D picture;
uniform vec3 way;
out vec4 result;
void main() {
    vec3 sum = texture(picture, at).rgb * 0.294;
    sum += (texture(picture, at + way.xy * 1.41).rgb + texture(picture, at - way.xy * 1.41).rgb) * 0.353 * 0.8;
    sum += (texture(picture, at + way.xy * 3.29).rgb + texture(picture, at - way.xy * 3.29).rgb) * 0.353 * 0.2;
    result = vec4(sum, 1);
})";
constexpr const char* Shafts = R"(
in vec2 at;
uniform sampler2D picture;
uniform vec3 from; // and their length
uniform vec4 shaft_colour;
uniform vec3 threshold;
out vec4 result;
void main() {
    vec2 step_size = (from.xy - at) * from.z / 24.0;
    float sum = 0.0;
    for (int i = 1; i <= 24; ++i) {
        vec3 brighter = max(texture(picture, at + step_size * float(i)).rgb - threshold, 0.0);
        sum += smoothstep(0.0, 0.25, dot(brighter, vec3(0.299, 0.587, 0.114))) * (1.0 - float(i) / 25.0);
    }
    result = vec4(texture(picture, at).rgb + shaft_colour.rgb * shaft_colour.a * sum / 12.0, 1);
})";

Vector3f PartsOf(const Color& color) { return {color.Red, color.Green, color.Blue}; }
}

PicturePainter::PicturePainter(FlatTextures& textures)
    : m_change(Cover, Change), m_blur(Cover, Blurred), m_shafts(Cover, Shafts), m_textures(textures) {
    for (const GlProgram* program : {&m_change, &m_blur, &m_shafts}) {
        program->Use();
        program->Set("picture", PictureUnit);
    }
}

void PicturePainter::Fill(const GlTarget& target) const {
    target.Use();
    glViewport(0, 0, target.Size().X, target.Size().Y);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_BLEND);
    glBindVertexArray(m_nothing);
    glDrawArrays(GL_TRIANGLES, 0, 3);
}

static void MakeSize(std::optional<GlTarget>& target, Vector2i size) {
    if (!target || target->Size() != size) target.emplace(size);
}
static void Read(const GlTarget& target) {
    glActiveTexture(GL_TEXTURE0 + PictureUnit);
    glBindTexture(GL_TEXTURE_2D, target.Texture());
}

void PicturePainter::TakeCopy() {
    MakeSize(m_copy, m_target->Size());
    m_target->CopyTo(*m_copy);
    Read(*m_copy);
}

void PicturePainter::Through(const Material& material) {
    TakeCopy();
    m_change.Use();
    const base::Ref<Texture> above = material.TextureOf("_MainTex");
    if (above) m_textures.BindOwn(*above);
    m_change.Set("has_above", int(bool(above)));
    m_change.Set("above", FlatTextures::OwnUnit);
    const Color aboveColor = material.ColorOf("_Color"), vignetteColor = material.ColorOf("_VignetteColor");
    m_change.Set("above_colour", PartsOf(aboveColor), aboveColor.Opacity);
    m_change.Set("vignette_colour", PartsOf(vignetteColor), vignetteColor.Opacity);
    m_change.Set("vignette", material.Number("_Vignette"));
    m_change.Set("grey", material.Number("_Desaturation"));
    Fill(*m_target);
}

void PicturePainter::Blur(int32_t steps, float width) {
    if (steps <= 0) return;
    const Vector2i half{std::max(m_target->Size().X / 2, 1), std::max(m_target->Size().Y / 2, 1)};
    MakeSize(m_half, half);
    MakeSize(m_otherHalf, half);
    m_blur.Use();
    const auto draw = [&](const GlTarget& from, const GlTarget& to, Vector3f way) {
        Read(from);
        m_blur.Set("way", way);
        Fill(to);
    };
    draw(*m_target, *m_half, {});
    for (int32_t i = 0; i < steps; ++i) {
        const float reach = width * float(i + 1);
        draw(*m_half, *m_otherHalf, {reach / float(half.X), 0, 0});
        draw(*m_otherHalf, *m_half, {0, reach / float(half.Y), 0});
    }
    draw(*m_half, *m_target, {});
}

void PicturePainter::AddShafts(Vector2f from, Color color, Color threshold, float length) {
    TakeCopy();
    m_shafts.Use();
    m_shafts.Set("from", Vector3f(from.X, from.Y, length));
    m_shafts.Set("threshold", PartsOf(threshold));
    m_shafts.Set("shaft_colour", PartsOf(color), color.Opacity);
    Fill(*m_target);
}

}
