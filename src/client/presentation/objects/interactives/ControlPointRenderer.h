#pragma once

#include "arena/scenario/ControlPoint.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/ParticleSystem.h"

namespace ZR_Client {

/// Colours a control point by who controls or captures it: allies or enemies of the viewer.
class ControlPointRenderer final : public engine::Component {
public:
    const Vevozu::Engine::ControlPoint& Point() const { return *_controlPoint; }
    bool IsAllyTeamCapturing() const;
    bool IsAllyTeamControlling() const;
    /// The colour of the circle around the point.
    engine::Color CurrentColor() const { return _captureIndicator->StartColor; }

    void Init();
    void DeInit();
    void Tick();
    void UpdateIndicator();

    BXList<engine::Handle<engine::MeshRenderer>> MeshRenderers; ///< set between Init and DeInit
    RECORD(ControlPointRenderer)

private:
    engine::Color ColorOf(const ZR_Core::ControlPointSyncData& state) const;

    engine::Handle<Vevozu::Engine::ControlPoint> _controlPoint;
    engine::Handle<engine::ParticleSystem> _captureIndicator;
    base::Ref<Vevozu::Engine::ControlPointIndicatorSettings> _indicatorSettings;
    engine::Handle<engine::MeshRenderer> _spinMarker;
    engine::Handle<engine::SceneObject> _rendererRoot;
    ViewSubscriptions m_subscriptions;
};

}
