#pragma once

#include "core/math/SmallVectors.h"

#include <memory>
#include <optional>

namespace engine {

/// Finds room for rectangles in a large one, one after the other.
class Packer {
public:
    explicit Packer(Vector2i size);
    Packer(Packer&&) noexcept;
    Packer& operator=(Packer&&) noexcept;
    ~Packer();

    /// The lower left corner; none when there is no room.
    std::optional<Vector2i> Place(Vector2i size);

private:
    struct State;
    std::unique_ptr<State> m_state;
};

}
