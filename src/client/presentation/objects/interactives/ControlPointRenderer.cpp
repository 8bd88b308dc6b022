/*
 * Turns the state of a control point into one colour and applies it to the capture indicator, the
 * meshes and the spin marker. Init collects the meshes and, except on a host, shows the first
 * colour and listens for changes of the local session info; Tick refreshes while the point has
 * changes or isn't idle. Both paths end in UpdateIndicator, which gets the colour from ColorOf.
 */
#include "client/presentation/objects/interactives/ControlPointRenderer.h"

#include "base/Describe.h"
#include "client/presentation/battle/RendererObject.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"

namespace ZR_Client {

DESCRIBE(ControlPointRenderer, Base<engine::Component>, _controlPoint, _captureIndicator, _indicatorSettings,
         _spinMarker, _rendererRoot)

/// True for the viewer's team. When the arena of a replay starts, there is no viewer yet.
static bool IsAlly(TeamType team) {
    const BattleSessionBase& session = *GameProgram().Session();
    // Without a viewer the result is false, so every team gets the enemy colour.
    const auto viewer = session.GetSessionInfoPlayerByAccount(session.AccountID());
    return viewer && viewer->TeamUID == team;
}
bool ControlPointRenderer::IsAllyTeamCapturing() const { return IsAlly(Point().State().CapturingTeam()); }
bool ControlPointRenderer::IsAllyTeamControlling() const { return IsAlly(Point().ControllingTeam()); }

void ControlPointRenderer::Init() {
    MeshRenderers = _rendererRoot->GetAllInChildren<engine::MeshRenderer>(engine::Inactive::Included);
    // A host has the mesh list, but neither Init nor Tick updates its colours.
    if (GameProgram().IsHost()) return;
    m_subscriptions.Add(GameProgram().Session()->EventLocalSessionInfoChanged,
                        Method<&ControlPointRenderer::UpdateIndicator>(this));
    UpdateIndicator();
}
void ControlPointRenderer::DeInit() {
    m_subscriptions.Clear();
    MeshRenderers.Clear();
}
void ControlPointRenderer::Tick() {
    if (!GameProgram().IsHost() && (Point().State().HasStateChanges || !Point().IsIdle())) UpdateIndicator();
}

void ControlPointRenderer::UpdateIndicator() {
    engine::Color color = ColorOf(Point().State());
    _captureIndicator->StartColor = color;
    for (const auto& renderer : MeshRenderers) RendererUtils::SetColor(*renderer, "_EmissionColor", color);
    // The meshes already have the colour with its own opacity; only the spin marker gets this one.
    color.Opacity = _indicatorSettings->SpinEffectAlpha();
    if (_spinMarker) RendererUtils::SetColor(*_spinMarker, "_TintColor", color);
    // Comes last, when the colour of this state has been applied, since Tick looks at
    // HasStateChanges.
    _controlPoint->ConsumeStateChanges();
}

engine::Color ControlPointRenderer::ColorOf(const ZR_Core::ControlPointSyncData& state) const {
    const auto& settings = *_indicatorSettings;
    const engine::Color capturing = IsAllyTeamCapturing() ? settings.AllyColor() : settings.EnemyColor();
    const engine::Color controlling = IsAllyTeamControlling() ? settings.AllyColor() : settings.EnemyColor();
    switch (state.CurrentState()) {
    case ControlPointState::Neutral: return settings.NeutralColor();
    case ControlPointState::Capturing:
    case ControlPointState::Neutralizing:
        // In these two states the capturer's colour is mixed with neutral; in the last two, the
        // controlling team's colour takes the place of neutral.
        return RendererUtils::Mix(settings.NeutralColor(), capturing, state.CaptureProgress);
    case ControlPointState::UnderControl: return controlling;
    case ControlPointState::RestoringControl:
    case ControlPointState::ChangingControl: return RendererUtils::Mix(controlling, capturing, state.CaptureProgress);
    }
    return settings.NeutralColor();
}

}
