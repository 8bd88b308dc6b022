#pragma once

#include "engine/resources/Picture.h"

#include <memory>

namespace engine {

class Camera;
class DrawList;
class GlyphSheet;
class PictureSheets;
class Texture;
class Window;

/// Draws through OpenGL 3.3, by the graphics card or by software. The picture is made in memory of its own, so that it
/// is the same in a window and without a display, and is shown when it is ready.
class GraphicsCard {
public:
    /// Throws InvalidOperationException when there is no such driver.
    explicit GraphicsCard(Window& window);
    ~GraphicsCard();

    void BeginFrame();
    void Draw(const Camera& camera, const DrawList& list, PictureSheets& pictures, GlyphSheet& glyphs);
    void Show();

    Picture ReadScreen() const;
    Picture ReadTarget(const Texture& target) const;

private:
    struct State;
    const std::unique_ptr<State> m_state;
};

}
