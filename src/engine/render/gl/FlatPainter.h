#pragma once

#include "engine/render/gl/FlatTextures.h"
#include "engine/render/gl/GlProgram.h"

namespace engine {

/// Draws pictures and letters.
class FlatPainter {
public:
    FlatPainter();
    void Upload(const DrawList& list);
    /// What soft things look at, as the projection has made it. Null: there is nothing solid.
    void SetDepths(const DepthPicture* depths, const Matrix& projection) const;
    /// The runs from `first` to `end` of the list that was uploaded.
    void Draw(const DrawList& list, size_t first, size_t end, const Matrix& worldToPicture,
              FlatTextures& textures) const;

private:
    struct Program : GlProgram {
        explicit Program(const std::string& fragmentSource);
    };
    /// With the program for each kind, of which there are many pieces: only where a processor draws.
    void DrawByKinds(const DrawList& list, const DrawList::Run& run) const;

    const Program m_usual, m_soft; // for what fades where it comes close to something solid, which takes more work
    const Program m_pictures, m_letters;
    const GlVertexArray m_layout = GlVertexArray::New();
    /// On the card. What it has already isn't sent again: most interfaces stand still.
    template <class T> struct Sent {
        const GlBuffer Buffer = GlBuffer::New();
        std::vector<T> Content;
        size_t Room = 0; // of the buffer
        void Send(GLenum kind, std::span<const T> items);
    };
    Sent<FlatVertex> m_vertices;
    Sent<uint32_t> m_indices;
    uint64_t m_version = 0; // of the list that was uploaded last
};

}
