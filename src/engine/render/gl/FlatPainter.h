#pragma once

#include "engine/render/gl/FlatTextures.h"
#include "engine/render/gl/GlProgram.h"

namespace engine {

/// Draws pictures and letters.
class FlatPainter {
public:
    FlatPainter();
    void Upload(const DrawList& list) const;
    /// The runs from `first` to `end` of the list that was uploaded.
    void Draw(const DrawList& list, size_t first, size_t end, const Matrix& worldToPicture,
              FlatTextures& textures) const;

private:
    const GlProgram m_program;
    const GlVertexArray m_layout = GlVertexArray::New();
    const GlBuffer m_vertices = GlBuffer::New(), m_indices = GlBuffer::New();
};

}
