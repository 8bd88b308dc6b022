#pragma once

#include "app/sound/SoundItem.h"
#include "arena/scenario/ControlPoint.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/animation/StateMachine.h"
#include "engine/render/ParticleSystem.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Slider.h"
#include "ui/texts/ZRText.h"

/// Shows who owns the control points of the arena, the progress of the one where the player stands, and how close a
/// team is to winning by owning all of them. Part of the score.
class ControlPointsDisplay {
public:
    using ControlPoint = Vevozu::Engine::ControlPoint;

    bool Enabled = false; ///< if false, ScoreBehaviour calls none of these functions

    void Init();
    void DeInit();
    void Tick();
    void CancelDominationAlert();
    RECORD(ControlPointsDisplay)

private:
    engine::Color ColorOf(TeamType team) const;
    void OnControllingTeamChanged(ControlPoint& point);
    static bool ShouldShowCapture(const ControlPoint& point);
    void TickCapture();
    void TickDomination();
    SoundItem* SoundFor(float remainingFraction);

    // One per control point, in their order.
    BXList<engine::Handle<engine::Image>> Icons, ProgressIcons;
    BXList<engine::Handle<engine::ParticleSystem>> SingleFlashIcons, LoopFlashIcons;
    BXList<engine::Handle<engine::StateMachine>> EffectAnimators;
    engine::Color AllyColor{0, 1, 0, 1}, EnemyColor{1, 235 / 255.0f, 4 / 255.0f, 1}, NeutralColor;
    // The control point where the player stands:
    engine::Handle<engine::SceneObject> CaptureDummy;
    engine::Handle<engine::CanvasGroup> CaptureCanvasGroup;
    engine::Handle<engine::Image> CaptureBackground, CaptureProgress;
    engine::Handle<engine::Slider> CaptureSlider;
    float AlphaChangeSpeed = 2; // per second
    BXList<SoundItem> DominationSoundAlerts;
    BXList<float> DominationSoundThresholds; // remaining time, as a fraction of the whole

    engine::Handle<ControlPoint> CurrentPoint;
    SoundItem* CurrentAlert = nullptr;
    ViewSubscriptions m_subscriptions;
};
