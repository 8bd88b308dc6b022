#pragma once

#include "engine/render/gl/FlatTextures.h"
#include "engine/render/gl/GlProgram.h"

namespace engine {

/// Draws pictures and letters.
class FlatPainter {
public:
    FlatPainter();
    void Draw(const DrawList& list, const Matrix& worldToPicture, FlatTextures& textures);

private:
    const GlProgram m_program;
    const GlVertexArray m_layout = GlVertexArray::New();
    const GlBuffer m_vertices = GlBuffer::New(), m_indices = GlBuffer::New();
};

}
