#pragma once

#include "core/utils/Singleton.h"
#include "engine/render/DrawList.h"
#include "engine/text/GlyphSheet.h"

namespace engine {

class Camera;
class GraphicsCard;
class Renderer;
class Window;

/// Lets the cameras draw what they see. Without a window nothing is drawn, and all else happens: what is visible, and
/// what cameras and renderers are told. The application takes it through each frame.
class Drawing {
public:
    /// Throws InvalidOperationException when the machine can't draw; its text is for the player.
    explicit Drawing(Window* window);
    Drawing(const Drawing&) = delete;
    ~Drawing();
    static Drawing& Current() { return *BX::Core::SingletonManual<Drawing>::Instance(); }

    void DrawFrame();
    void Draw(Camera& camera);

    void Add(Camera& camera) { m_cameras.push_back(&camera); }
    void Remove(Camera& camera) { std::erase(m_cameras, &camera); }
    void Add(Renderer& renderer) { m_renderers.push_back(&renderer); }
    void Remove(Renderer& renderer) { std::erase(m_renderers, &renderer); }

    /// What the window shows, or a camera has drawn into its target. Empty without a window.
    Picture ReadScreen() const;
    Picture ReadTarget(const Texture& target) const;

private:
    void CollectSeen(Camera& camera);

    GlyphSheet m_glyphs;
    PictureSheets m_pictures;
    DrawList m_list{m_pictures, m_glyphs};
    std::vector<Camera*> m_cameras;
    std::vector<Renderer*> m_renderers;
    std::vector<Renderer*> m_seen; // by the camera that draws
    const std::unique_ptr<GraphicsCard> m_card;
};

}
