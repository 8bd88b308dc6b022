#include "client/hud/score/ControlPointsDisplay.h"

#include "arena/scenario/ScenarioManager.h"
#include "base/Describe.h"
#include "client/battle/LocalHeroTracker.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/routine/Time.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterHuman.h"

using Vevozu::Engine::ControlPoint;
using Vevozu::Engine::ScenarioManager;

DESCRIBE(ControlPointsDisplay, Enabled, Icons, ProgressIcons, SingleFlashIcons, LoopFlashIcons, EffectAnimators,
         AllyColor, EnemyColor, NeutralColor, CaptureDummy, CaptureCanvasGroup, CaptureBackground, CaptureProgress,
         CaptureSlider, AlphaChangeSpeed, DominationSoundAlerts, DominationSoundThresholds)

namespace {
ScenarioManager& Scenario() {
    return dynamic_cast<ScenarioManager&>(*GameProgram().SceneController()->ScenarioManager());
}
const auto& Points() { return Scenario().Settings->_controlPoints; }
}

void ControlPointsDisplay::Init() {
    CaptureCanvasGroup->Opacity = 0;
    CaptureDummy->SetActive(false);
    for (const auto& point : Points())
        m_subscriptions.Add(point->EventControllingTeamChanged,
                            [this](ControlPoint& changed) { OnControllingTeamChanged(changed); });
}

void ControlPointsDisplay::DeInit() {
    CancelDominationAlert();
    m_subscriptions.Clear();
    CurrentPoint = nullptr;
}

engine::Color ControlPointsDisplay::ColorOf(TeamType team) const {
    return team == TeamType::Neutral ? NeutralColor : IsLocalTeam(team) ? AllyColor : EnemyColor;
}

void ControlPointsDisplay::OnControllingTeamChanged(ControlPoint& point) {
    const size_t id = point.Id(); // also its index in the lists
    if (point.ControllingTeam() == TeamType::Neutral || id >= Icons.size()) return;
    if (id < SingleFlashIcons.size()) SingleFlashIcons[id]->StartColor = ColorOf(point.ControllingTeam());
    if (id < EffectAnimators.size()) EffectAnimators[id]->SetTrigger("PlaySingle");
}

void ControlPointsDisplay::Tick() {
    if (CurrentPoint && !ShouldShowCapture(*CurrentPoint)) CurrentPoint = nullptr;
    for (size_t i = 0; i < std::min(Icons.size(), Points().size()); i++) {
        const ControlPoint& point = *Points()[i];
        Icons[i]->Color = ColorOf(point.ControllingTeam());
        ProgressIcons[i]->Color = IsLocalTeam(point.State().CapturingTeam()) ? AllyColor : EnemyColor;
        ProgressIcons[i]->Fill = point.State().CaptureProgress;
        if (!CurrentPoint && ShouldShowCapture(point)) CurrentPoint = Points()[i];
    }
    TickDomination();
    TickCapture();
}

bool ControlPointsDisplay::ShouldShowCapture(const ControlPoint& point) {
    const auto player = GameProgram().Session()->GetLocalPlayer();
    return player && !point.State().IsDisabled() && !point.IsIdle() && point.InCaptureRange(player->Position());
}

void ControlPointsDisplay::TickCapture() {
    if (CurrentPoint) {
        const auto& state = CurrentPoint->State();
        CaptureSlider->SetValue(state.CaptureProgress);
        CaptureBackground->Color = ColorOf(state.ControllingTeam());
        CaptureProgress->Color = ColorOf(state.CapturingTeam());
    }
    const float step = AlphaChangeSpeed * engine::Time::FrameTime();
    float& opacity = CaptureCanvasGroup->Opacity;
    opacity = std::clamp(opacity + (CurrentPoint ? step : -step), 0.0f, 1.0f);
    CaptureDummy->SetActive(opacity > 0);
}

// ---- Domination

void ControlPointsDisplay::TickDomination() {
    const auto domination = Scenario().DominationInProcess();
    const bool isUncontested = domination && !domination->IsContested;
    for (const auto& animator : EffectAnimators) animator->SetFlag("PlayLooped", isUncontested);
    if (isUncontested)
        for (const auto& flash : LoopFlashIcons) flash->StartColor = ColorOf(domination->Team);

    if (GameProgram().Session()->SessionState() != BattleSessionState::Battle) return;
    if (!domination || IsLocalTeam(domination->Team)) return CancelDominationAlert();
    SoundItem* const sound = SoundFor(std::clamp(domination->SecondsLeft / Scenario().DominationTime(), 0.0f, 1.0f));
    if (!sound || sound == CurrentAlert) return;
    CancelDominationAlert();
    CurrentAlert = sound;
    sound->Play();
}

SoundItem* ControlPointsDisplay::SoundFor(float remainingFraction) {
    if (DominationSoundAlerts.empty()) return nullptr;
    size_t found = 0;
    for (size_t i = 0; i < std::min(DominationSoundAlerts.size(), DominationSoundThresholds.size()); i++)
        if (DominationSoundThresholds[i] > remainingFraction) found = i;
    return &DominationSoundAlerts[found];
}

void ControlPointsDisplay::CancelDominationAlert() {
    if (SoundItem* const playing = std::exchange(CurrentAlert, nullptr)) playing->Stop();
}
