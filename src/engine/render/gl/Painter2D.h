#pragma once

#include "engine/render/gl/GlProgram.h"
#include "engine/render/gl/Textures2D.h"

namespace engine {

/// Draws sprites and text.
class Painter2D {
public:
    Painter2D();
    void Upload(const DrawList& list);
    /// Sets the depth texture for soft particles, and the projection that it was drawn with. Null if there are no
    /// opaque objects.
    void SetDepths(const DepthTexture* depths, const Matrix& projection) const;
    /// Draws the runs from `first` to `end` of the list that was uploaded.
    void Draw(const DrawList& list, size_t first, size_t end, const Matrix& worldToPicture, Textures2D& textures) const;

private:
    struct Program : GlProgram {
        explicit Program(const std::string& fragmentSource);
    };
    /// Draws sprites and text with separate programs: more draw calls, but faster with software renderers.
    void DrawByKinds(const DrawList& list, const DrawList::Run& run) const;

    const Program m_default, m_soft;     // the soft one reads the depths, and so is slower
    const Program m_pictures, m_letters; // for DrawByKinds
    const GlVertexArray m_layout = GlVertexArray::New();
    /// A buffer on the graphics card. Unchanged content isn't sent again: most of an interface doesn't change.
    template <class T> struct UploadBuffer {
        const GlBuffer Buffer = GlBuffer::New();
        std::vector<T> Content;
        void Send(GLenum target, std::span<const T> items);
    };
    UploadBuffer<Vertex2D> m_vertices;
    UploadBuffer<uint32_t> m_indices;
    uint64_t m_version = 0; // of the last list uploaded
};

}
