#include "engine/render/gl/Painter2D.h"

#include "engine/device/Device.h"
#include "engine/render/GlyphAtlas.h"

namespace engine {

static constexpr const char* VertexSource = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 at;
layout(location = 2) in vec4 color;
layout(location = 3) in uvec4 vertexLook;
uniform mat4 worldToPicture;
out vec2 textureAt;
out vec4 tint;
flat out uvec4 look;

void main() {
    gl_Position = worldToPicture * vec4(position, 1);
    textureAt = at;
    tint = color;
    look = vertexLook;
})";

// Software renderers evaluate all branches of a shader for each pixel, so they get variants with a fixed KIND, except
// for lists with soft pictures.
static constexpr const char* FragmentSource = R"(
#ifndef KIND
#define KIND look.x
#endif
in vec2 textureAt;
in vec4 tint;
flat in uvec4 look; // kind, bits, grey and edge, see Vertex2D
uniform sampler2D pictures;
uniform sampler2D glyphs;
uniform float spread; // the range of the glyphs' distance fields, in pixels of the atlas
uniform sampler2D depths; // of opaque objects
uniform vec3 depth_scale; // converts these depths to metres; z is 1 for orthographic cameras
out vec4 color;

float glyph_coverage() {
    float value = texture(glyphs, textureAt / vec2(textureSize(glyphs, 0))).r;
    float fromEdge = ((value * 255 - 128) / 127 + float(look.w) / 255) * spread;
    float perPixel = (length(dFdx(textureAt)) + length(dFdy(textureAt))) / 2;
    return clamp(fromEdge / perPixel + 0.5, 0, 1);
}

float distance_at(float depth) {
    float ndc = depth * 2 - 1;
    return depth_scale.z > 0 ? (ndc - depth_scale.y) / depth_scale.x : depth_scale.y / (ndc - depth_scale.x);
}

void main() {
    if (KIND == 1u) {
        color = tint * glyph_coverage();
    } else {
        color = texture(pictures, textureAt);
        if (look.w > 0u) { // alpha cutoff: the rest is drawn opaque
            if (color.a * 254 < float(look.w - 1u) || color.a == 0) discard;
            color /= color.a;
        }
        if ((look.y & 2u) != 0u) color = vec4(color.a); // FlatBit
        color *= tint;
    }
#ifdef IS_SOFT
    if ((look.y & 1u) != 0u && depth_scale.x != 0) { // SoftBit
        float behind = distance_at(texelFetch(depths, ivec2(gl_FragCoord.xy), 0).r);
        color *= clamp((behind - distance_at(gl_FragCoord.z)) * 2, 0, 1); // fades within half a metre
    }
#endif
    color.rgb = mix(color.rgb, vec3(dot(color.rgb, vec3(0.299, 0.587, 0.114))), float(look.z) / 255);
})";

Painter2D::Program::Program(const std::string& fragmentSource) : GlProgram(VertexSource, fragmentSource) {
    Use();
    Set("pictures", Textures2D::PictureUnit);
    Set("glyphs", Textures2D::GlyphUnit);
    Set("spread", float(GlyphAtlas::Spread));
    Set("depths", Textures2D::DepthUnit);
}

Painter2D::Painter2D()
    : m_default(FragmentSource), m_soft(std::string("#define IS_SOFT\n") + FragmentSource),
      m_pictures(std::string("#define KIND 0u\n") + FragmentSource),
      m_letters(std::string("#define KIND 1u\n") + FragmentSource) {
    using Vertex = Vertex2D;
    glBindVertexArray(m_layout);
    glBindBuffer(GL_ARRAY_BUFFER, m_vertices.Buffer);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, m_indices.Buffer);
    const auto at = [](size_t offset) { return reinterpret_cast<const void*>(offset); };
    glVertexAttribPointer(0, 3, GL_FLOAT, GL_FALSE, sizeof(Vertex), at(offsetof(Vertex, Position)));
    glVertexAttribPointer(1, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), at(offsetof(Vertex, TexCoord)));
    glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Vertex), at(offsetof(Vertex, Color)));
    glVertexAttribIPointer(3, 4, GL_UNSIGNED_BYTE, sizeof(Vertex), at(offsetof(Vertex, Kind)));
    for (GLuint i = 0; i < 4; ++i) glEnableVertexAttribArray(i);
}

/// Always sends the largest size needed so far: for another size the driver would allocate new memory.
template <class T> void Painter2D::UploadBuffer<T>::Send(GLenum target, std::span<const T> items) {
    if (items.empty()) return;
    if (items.size() > Content.size())
        Content.resize(std::bit_ceil(items.size()));
    else if (std::memcmp(items.data(), Content.data(), items.size_bytes()) == 0)
        return;
    std::ranges::copy(items, Content.begin());
    glBindBuffer(target, Buffer);
    glBufferData(target, GLsizeiptr(Content.size() * sizeof(T)), Content.data(), GL_STREAM_DRAW);
}

void Painter2D::Upload(const DrawList& list) {
    if (std::exchange(m_version, list.Version()) == list.Version()) return;
    glBindVertexArray(m_layout);
    m_vertices.Send(GL_ARRAY_BUFFER, list.Vertices());
    m_indices.Send(GL_ELEMENT_ARRAY_BUFFER, list.Indices());
}

void Painter2D::SetDepths(const DepthTexture* depths, const Matrix& projection) const {
    const bool isOrthographic = projection.At(3, 3) != 0;
    m_soft.Use();
    m_soft.Set("depth_scale",
               depths ? Vector3f(projection.At(2, 2), projection.At(2, 3), isOrthographic ? 1 : 0) : Vector3f());
    glActiveTexture(GL_TEXTURE0 + Textures2D::DepthUnit);
    if (depths) glBindTexture(GL_TEXTURE_2D, depths->Texture());
}

static void DrawTriangles(uint32_t first, uint32_t end) {
    glDrawElements(GL_TRIANGLES, GLsizei(end - first), GL_UNSIGNED_INT,
                   reinterpret_cast<const void*>(first * sizeof(uint32_t)));
}

void Painter2D::DrawByKinds(const DrawList& list, const DrawList::Run& run) const {
    const auto kindAt = [&](uint32_t index) { return VertexKind(list.Vertices()[list.Indices()[index]].Kind); };
    for (uint32_t first = run.FirstIndex, end = first; first < run.EndIndex; first = end) {
        const VertexKind kind = kindAt(first);
        while (end < run.EndIndex && kindAt(end) == kind) end += 3;
        (kind == VertexKind::Glyph ? m_letters : m_pictures).Use();
        DrawTriangles(first, end);
    }
}

void Painter2D::Draw(const DrawList& list, size_t first, size_t end, const Matrix& worldToPicture,
                     Textures2D& textures) const {
    if (first >= end) return;
    const bool drawsByKinds = !list.HasSoft() && !Device::Current().Facts.HasGraphicsChip;
    const auto prepare = [&](const Program& program) {
        program.Use();
        program.Set("worldToPicture", worldToPicture);
    };
    if (drawsByKinds) {
        prepare(m_pictures);
        prepare(m_letters);
    } else
        prepare(list.HasSoft() ? m_soft : m_default);
    glBindVertexArray(m_layout);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glDepthMask(GL_FALSE);
    for (const DrawList::Run& run : std::span(list.Runs()).subspan(first, end - first)) {
        textures.Bind(run);
        drawsByKinds ? DrawByKinds(list, run) : DrawTriangles(run.FirstIndex, run.EndIndex);
    }
    glDepthMask(GL_TRUE);
}

}
