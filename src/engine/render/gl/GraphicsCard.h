#pragma once

#include "engine/assets/Picture.h"

#include <memory>
#include <span>

struct ImDrawData;

namespace engine {

class Camera;
class DrawList;
class PostEffectTarget;
class GlyphAtlas;
class Mesh;
class SpriteAtlas;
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
        const DrawList& Visible;
        std::span<const DrawList> Casters; // shadow casters for each shadow map
        SpriteAtlas& Pictures;
        GlyphAtlas& Glyphs;
    };
    void Draw(const Camera& camera, const SceneView& view, const Content& content);
    /// Returns the finished picture of the camera, for its effects. Valid until the next call.
    PostEffectTarget& GetPostEffectTarget(const Camera& camera);
    /// Shows the cached picture of a static camera. Returns false if the camera has to draw first.
    bool ShowCached(const Camera& camera);
    /// Caches the finished picture if the camera is static.
    void CachePicture(const Camera& camera);
    // See WarmUpShaders and Upload in Drawing.
    void WarmUpShaders(std::string_view variant);
    void Upload(const Mesh& mesh);

    // For DevGui: call PrepareGui before each of its frames, and EndGui before it is destroyed.
    void PrepareGui();
    void DrawGui(ImDrawData& content) const;
    void EndGui();

    /// Shows the finished picture. With a software renderer, this is postponed until the next picture begins.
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
