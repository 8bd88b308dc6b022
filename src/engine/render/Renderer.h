#pragma once

#include "core/collections/BXList.h"
#include "core/events/Event.h"
#include "engine/render/Material.h"
#include "engine/scene/Bounds.h"
#include "engine/scene/Component.h"
#include "engine/scene/Roster.h"

namespace engine {

class Camera;
class DrawList;

/// Draws something at its object's position. Opaque objects are drawn first. Transparent ones follow from back to
/// front: by sorting layer, then by order, then by distance from the camera.
class Renderer : public Component, public Roster<Renderer>::Member {
public:
    /// Sprites and texts use only the first. If empty, the renderer uses its default look.
    BXList<base::Ref<Material>> Materials;
    const Material* FirstMaterial() const noexcept { return Materials.empty() ? nullptr : Materials[0].Get(); }
    int32_t SortingOrder = 0;

    /// One of SortingLayers::All.
    const std::string& SortingLayer() const;
    /// Empty for the first layer. Throws ArgumentException for an unknown name.
    void SetSortingLayer(std::string name);
    int32_t SortingLayerNumber() const noexcept { return m_sortingLayer; }

    /// Overrides single values of the materials. Several components can each set their own values.
    PropertyBlock& Block() noexcept { return m_block; }
    const PropertyBlock& Block() const noexcept { return m_block; }
    /// Its outline, see Highlighter.
    struct Line {
        static constexpr float Width = 4; // in pixels of a picture that is 720 pixels high
        engine::Color Color;
        bool ShowsThrough; // visible through objects in front; meshes only
    };
    std::optional<Line> Highlight;
    /// True if similar meshes may be drawn in the same draw call.
    bool IsInstanced = true;
    /// True if it belongs to the character that must stay visible, see Camera.
    bool IsFocus = false;

    /// The bounding box of everything it draws, in world space, even while it is disabled. Transparent objects are
    /// sorted by the distance of its centre.
    virtual Bounds Box() const = 0;
    /// True if a camera saw its bounding box in the last frame. Works without a window too.
    bool IsVisible() const;
    /// Raised if a camera sees it and is about to draw it. Subscribers may draw other cameras now, for example for a
    /// mirror.
    ActionNative<Camera&> EventWillBeDrawn;

    // ---- Used by cameras

    virtual bool IsTransparent() const { return true; }
    virtual bool CastsShadow(Vector3f /*toSun*/) const { return false; }
    /// The distance up to which it is drawn.
    virtual float Reach() const { return std::numeric_limits<float>::infinity(); }
    virtual void Draw(DrawList& list) const = 0;
    void MarkSeen(int32_t frame) noexcept { m_seenInFrame = frame; }
    RECORD(Renderer)

protected:
    void OnEngineEnabled() override;
    void OnEngineDisabled() override;

private:
    PropertyBlock m_block;
    int32_t m_sortingLayer = 0;
    int32_t m_seenInFrame = -1;
};

}
