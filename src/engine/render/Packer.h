#pragma once

#include "core/math/SmallVectors.h"

#include <memory>
#include <optional>

namespace engine {

/// Packs rectangles into a large one, one after the other.
class Packer {
public:
    explicit Packer(Vector2i size);
    Packer(Packer&&) noexcept;
    Packer& operator=(Packer&&) noexcept;
    ~Packer();

    /// Returns the lower left corner, or nullopt if there is no space.
    std::optional<Vector2i> Place(Vector2i size);

private:
    struct State;
    std::unique_ptr<State> m_state;
};

}
