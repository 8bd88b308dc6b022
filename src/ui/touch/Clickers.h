#pragma once

#include "engine/physics/Physics.h"
#include "engine/physics/Physics2D.h"
#include "engine/render/Camera.h"
#include "ui/touch/Control.h"

namespace BX::Core::Engine::UILegacy {

/// Knows which controls lie under a point of the screen, as one camera shows them.
class IClicker : public base::Object {
public:
    /// The first on top. The list is good until the next call.
    virtual const BXList<ControlHit>& GetAllControls(Vector3f screenPosition) = 0;
    virtual Vector3f ScreenToWorldPoint(Vector3f screenPosition) const = 0;
    /// Fingers reach the highest first.
    virtual float Depth() const = 0;
};

/// Finds controls by their colliders.
class RaycastClicker : public IClicker {
public:
    /// What designers set, on whoever owns the clicker.
    struct Desc {
        float m_clickDistance = 0;
        BXList<std::string> m_layers;
        RECORD(Desc)
    };
    RaycastClicker(const Desc& desc, engine::Handle<engine::Camera> camera);

    engine::Handle<engine::Camera> Camera;

    void AddLayer(std::string_view name) { m_layerMask.Bits |= GetLayerMask(name); }
    /// Adds it when it isn't there.
    void RemoveLayer(std::string_view name) { m_layerMask.Bits ^= GetLayerMask(name); }
    /// The last bit stands for unknown names.
    static uint32_t GetLayerMask(std::string_view name) { return 1u << (engine::Layers::Number(name) & 31); }

    /// Nothing while the camera is switched off.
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

/// Finds what a finger touches on flat screens.
class Raycast2DClicker final : public RaycastClicker {
public:
    using RaycastClicker::RaycastClicker;

private:
    void FindControls(Vector3f screenPosition) override;
    std::array<engine::RayHit2D, MaxHits> m_allHits;
};

/// Finds what a finger touches in the scene.
class Raycast3DClicker final : public RaycastClicker {
public:
    using RaycastClicker::RaycastClicker;

private:
    void FindControls(Vector3f screenPosition) override;
    std::array<engine::RayHit, MaxHits> m_allHits;
};

}
