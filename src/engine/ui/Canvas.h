#pragma once

#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"

namespace engine {

class LayoutTree;

/// Draws the widgets under its object. If it has a camera, it fills the camera's view at a fixed distance; otherwise it
/// is placed in the scene like other objects. A nested canvas is drawn as part of its parent, unless it sorts itself.
class Canvas : public Renderer {
public:
    /// The number of canvas units per scene unit.
    static constexpr float CanvasUnitsPerSceneUnit = 100;

    Handle<engine::Camera> Camera;
    float PlaneDistance = 100;
    bool SortsItself = false; // uses its own sorting layer and order, even inside another canvas

    /// In screen pixels.
    Vector2i PixelSize() const;
    /// False if it is drawn as part of a parent canvas.
    bool IsDrawnSeparately() const;
    /// The camera that shows it: its own, that of a parent canvas, or else the last-drawn camera that sees its layer.
    Handle<engine::Camera> ViewCamera() const;
    /// Returns the topmost widget that a touch would hit, or null.
    Handle<SceneObject> Hit(const Ray& ray) const;

    /// All enabled canvases.
    static const std::vector<Canvas*>& All() noexcept { return s_canvases; }
    /// Updates the layout of all canvases now, instead of just before they are drawn.
    static void UpdateAll();

    Bounds Box() const override;
    void Draw(DrawList& list) const override;
    RECORD(Canvas)

    /// Moves and resizes the canvas to fit its camera. Called by the layout.
    void FitToCamera() const;

private:
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;
    struct Search;
    /// Its up-to-date layout, and the index of its own rectangle.
    std::pair<const LayoutTree*, int32_t> FindLayout() const;
    void Draw(DrawList& list, const LayoutTree& tree, int32_t index, float opacity) const;
    static void FindHit(Search& search, int32_t index, bool isBlocking);

    static inline std::vector<Canvas*> s_canvases;
};

}
