#pragma once

#include "engine/assets/Picture.h"

#include <memory>
#include <span>

struct ImDrawData;

namespace engine {

class Camera;
class DrawList;
class FinishedPicture;
class GlyphSheet;
class Mesh;
class PictureSheets;
class Texture;
struct SceneView;

/// Draws with OpenGL 3.3, on the graphics card or in software. Draws to a texture first, so that the result is the same
/// with and without a display, and shows the picture once it is complete.
class GraphicsCard {
public:
    /// Throws InvalidOperationException if there is no suitable driver.
    explicit GraphicsCard(SDL_Window* window);
    ~GraphicsCard();

    void BeginFrame();
    struct Content {
        const DrawList& Seen;
        std::span<const DrawList> Casters; // shadow casters for each shadow map
        PictureSheets& Pictures;
        GlyphSheet& Glyphs;
    };
    void Draw(const Camera& camera, const SceneView& view, const Content& content);
    /// Returns the finished picture of the camera, for its effects. Valid until the next call.
    FinishedPicture& PictureOf(const Camera& camera);
    /// Shows the cached picture of a static camera. Returns false if the camera has to draw first.
    bool ShowAgain(const Camera& camera);
    /// Caches the finished picture if the camera is static.
    void Keep(const Camera& camera);
    void WarmUpShaders(std::string_view variant);
    void Upload(const Mesh& mesh);

    // For DevGui: call PrepareGui before each of its frames, and EndGui before it is destroyed.
    void PrepareGui();
    void DrawGui(ImDrawData& content) const;
    void EndGui();
    void Show();
    /// Shows the last picture if that was postponed.
    void ShowLast();

    Picture ReadScreen() const;
    Picture ReadTarget(const Texture& target) const;

private:
    struct State;
    const std::unique_ptr<State> m_state;
};

}
