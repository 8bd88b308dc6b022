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

/// Draws through OpenGL 3.3, by the graphics card or by software. The picture is made in memory of its own, so that it
/// is the same in a window and without a display, and is shown when it is ready.
class GraphicsCard {
public:
    /// Throws InvalidOperationException when there is no such driver.
    explicit GraphicsCard(SDL_Window* window);
    ~GraphicsCard();

    void BeginFrame();
    struct Content {
        const DrawList& Seen;
        std::span<const DrawList> Casters; // of shadows, for each map of the sun
        PictureSheets& Pictures;
        GlyphSheet& Glyphs;
    };
    void Draw(const Camera& camera, const SceneView& view, const Content& content);
    /// The finished picture of the camera, for its effects. Valid until the next call.
    FinishedPicture& PictureOf(const Camera& camera);
    /// For a camera that stands still. False: it has to draw first.
    bool ShowAgain(const Camera& camera);
    /// The finished picture, if the camera stands still.
    void Keep(const Camera& camera);
    void WarmUpShaders(std::string_view variant);
    void Upload(const Mesh& mesh);

    // What the DevGui has made: Prepare before each frame of it, End before it goes.
    void PrepareGui();
    void DrawGui(ImDrawData& content) const;
    void EndGui();
    void Show();
    /// What Show has left for later.
    void ShowLast();

    Picture ReadScreen() const;
    Picture ReadTarget(const Texture& target) const;

private:
    struct State;
    const std::unique_ptr<State> m_state;
};

}
