#pragma once

#include "engine/physics/Physics.h"
#include "engine/physics/Physics2D.h"
#include "engine/render/Camera.h"
#include "ui/touch/Control.h"

namespace BX::Core::Engine::UILegacy {

/// Finds the controls at a point of the screen, as seen by one camera.
class IClicker : public base::Object {
public:
    /// The topmost control comes first. The list is valid until the next call.
    virtual const BXList<ControlHit>& GetAllControls(Vector3f screenPosition) = 0;
    virtual Vector3f ScreenToWorldPoint(Vector3f screenPosition) const = 0;
    /// Clickers with a higher depth come first.
    virtual float Depth() const = 0;
};

/// Finds controls by their colliders.
class RaycastClicker : public IClicker {
public:
    /// Set by designers in the component that owns the clicker.
    struct Desc {
        float m_clickDistance = 0;
        BXList<std::string> m_layers;
        RECORD(Desc)
    };
    RaycastClicker(const Desc& desc, engine::Handle<engine::Camera> camera);

    engine::Handle<engine::Camera> Camera;

    void AddLayer(std::string_view name) { m_layerMask.Bits |= GetLayerMask(name); }
    /// Toggles the layer: if it isn't in the mask, it is added.
    void RemoveLayer(std::string_view name) { m_layerMask.Bits ^= GetLayerMask(name); }
    /// The last bit is used for unknown names.
    static uint32_t GetLayerMask(std::string_view name) { return 1u << (engine::Layers::Number(name) & 31); }

    /// Empty while the camera is disabled.
    const BXList<ControlHit>& GetAllControls(Vector3f screenPosition) final;
    Vector3f ScreenToWorldPoint(Vector3f screenPosition) const override;
    float Depth() const override;

protected:
    static constexpr size_t MaxHits = 15;
    virtual void FindControls(Vector3f screenPosition) = 0;
    template <class Hit> void AddControls(std::span<const Hit> hits) {
        for (const Hit& hit : hits)
            if (const auto control = hit.Collider->GetObject().template Get<Control>()) m_controls.Add({control, this});
    }

    const float m_distance;
    engine::LayerMask m_layerMask;

private:
    BXList<ControlHit> m_controls;
};

/// Finds controls on 2D screens.
class Raycast2DClicker final : public RaycastClicker {
public:
    using RaycastClicker::RaycastClicker;

private:
    void FindControls(Vector3f screenPosition) override;
    std::array<engine::RayHit2D, MaxHits> m_allHits;
};

/// Finds controls in the 3D scene.
class Raycast3DClicker final : public RaycastClicker {
public:
    using RaycastClicker::RaycastClicker;

private:
    void FindControls(Vector3f screenPosition) override;
    std::array<engine::RayHit, MaxHits> m_allHits;
};

}
