#pragma once

#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"

namespace engine {

class LayoutTree;

/// Shows the widgets below its object. With a camera, it fills what that sees, at a distance from it; otherwise it lies
/// in the scene like other things. A canvas within another is a part of it, unless it sorts itself.
class Canvas : public Renderer {
public:
    /// A unit of the scene has so many of a canvas.
    static constexpr float UnitsPerUnit = 100;

    Handle<engine::Camera> Camera;
    float PlaneDistance = 100;
    bool SortsItself = false;

    /// In pixels of the screen.
    Vector2i PixelSize() const;
    /// Whether it is drawn by itself.
    bool IsOwn() const;
    /// What it hangs on: its own, that of the canvas above, or else the camera that sees it and draws last.
    Handle<engine::Camera> SeenBy() const;
    /// The topmost widget that a finger would hit there. None where there is none.
    Handle<SceneObject> Hit(const Ray& ray) const;

    /// All that are switched on.
    static const std::vector<Canvas*>& All() noexcept { return s_all; }
    /// Brings all canvases up to date at once, and not just before they are drawn.
    static void UpdateAll();

    Bounds Box() const override;
    void Draw(DrawList& list) const override;
    RECORD(Canvas)

    /// Takes the place and size that the camera gives it. The layout calls it.
    void FollowCamera() const;

private:
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;
    struct Search;
    /// Its rectangles, up to date, and the place of its own among them.
    std::pair<const LayoutTree*, int32_t> Rectangles() const;
    void Draw(DrawList& list, const LayoutTree& tree, int32_t index, float opacity) const;
    static void Find(Search& search, int32_t index, bool isBlocking);

    static inline std::vector<Canvas*> s_all;
};

}
