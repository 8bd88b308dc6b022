#pragma once

#include <variant>

namespace engine {
template <class T> class Handle;
class Image;
class SpriteRenderer;
}

/// A component that displays a sprite, on a canvas or in the scene.
using SpriteTarget = std::variant<engine::Handle<engine::Image>, engine::Handle<engine::SpriteRenderer>>;
