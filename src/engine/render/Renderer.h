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

/// Shows something at its object's place. Solid things are drawn first; clear ones follow from the back to the front:
/// by sorting layer, then order, then distance from the camera.
class Renderer : public Component, public Roster<Renderer>::Member {
public:
    /// In a sprite or text, the first one counts. None: the renderer's usual look.
    BXList<base::Ref<Material>> Materials;
    const Material* FirstMaterial() const noexcept { return Materials.empty() ? nullptr : Materials[0].Get(); }
    int32_t SortingOrder = 0;

    /// One of SortingLayers::All.
    const std::string& SortingLayer() const;
    /// Empty for the first. Throws ArgumentException for an unknown name.
    void SetSortingLayer(std::string name);
    int32_t SortingLayerNumber() const noexcept { return m_sortingLayer; }

    /// What it differs in from its materials. Several may each set their own values there.
    PropertyBlock& Block() noexcept { return m_block; }
    const PropertyBlock& Block() const noexcept { return m_block; }
    /// A line around it, see Highlighter.
    struct Line {
        static constexpr float Width = 4; // pixels of a picture that is 720 high
        engine::Color Color;
        bool ShowsThrough; // of a mesh
    };
    std::optional<Line> Highlight;
    /// Whether meshes that look alike may be drawn together with it, in one call.
    bool IsInstanced = true;
    /// It is what has to stay in sight, see Camera::Watched, or belongs to it.
    bool IsWatched = false;

    /// The box in the world around all that it shows, also while it is switched off. Clear things are sorted by the
    /// distance of its middle.
    virtual Bounds Box() const = 0;
    /// Whether a camera saw its box in the last frame, also in a run without a window.
    bool IsVisible() const;
    /// A camera sees it and is about to draw it. Others may draw now, as for a mirror.
    ActionNative<Camera&> EventWillBeDrawn;

    // ---- For cameras

    virtual bool IsClear() const { return true; }
    virtual bool CastsShadow(Vector3f /*toSun*/) const { return false; }
    /// How far off its box is drawn.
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
