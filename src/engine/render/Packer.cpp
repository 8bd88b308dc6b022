#include "engine/render/Packer.h"

#define STB_RECT_PACK_IMPLEMENTATION
#define STBRP_STATIC
#include <stb/stb_rect_pack.h>

namespace engine {

struct Packer::State {
    explicit State(Vector2i size) : Nodes(size.X) {
        stbrp_init_target(&Target, size.X, size.Y, Nodes.data(), int(Nodes.size()));
    }
    std::vector<stbrp_node> Nodes;
    stbrp_context Target;
};

Packer::Packer(Vector2i size) : m_state(std::make_unique<State>(size)) {}
Packer::Packer(Packer&&) noexcept = default;
Packer& Packer::operator=(Packer&&) noexcept = default;
Packer::~Packer() = default;

std::optional<Vector2i> Packer::Place(Vector2i size) {
    stbrp_rect rectangle{.w = size.X, .h = size.Y};
    if (!stbrp_pack_rects(&m_state->Target, &rectangle, 1)) return {};
    return Vector2i{rectangle.x, rectangle.y};
}

}
