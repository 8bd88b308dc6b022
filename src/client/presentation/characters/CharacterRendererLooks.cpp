// How a character fades, its colours, and how it leaves the battle.

#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/characters/CharacterRenderer.h"
#include "client/presentation/utils/ShaderUtils.h"
#include "engine/render/SpriteRenderer.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/session/TimeManager.h"

/// Returns the local player's team, or Neutral in replays and on hosts.
static TeamType LocalTeam() {
    const IMainManager& main = GameProgram();
    return main.IsHost() || main.IsReplay() ? TeamType::Neutral : main.Session()->GetLocalPlayerSessionInfo().TeamUID;
}

static bool HasAll(TeamType set, TeamType flags) { return (set & flags) == flags; }

// ---- Invisibility

void CharacterRenderer::OnInvisibilityStateChanged(InvisibilityState last, InvisibilityState state,
                                                   InvisibilityChangeReason) {
    const bool isAlly = GameProgram().IsReplay() || m_character->TeamUID() == LocalTeam(); // viewers see everybody
    const InvisibilitySettings& settings = *_invisibilitySettings;
    if (state == InvisibilityState::Visible) TargetInvisibilityAlpha = 1;
    if (state == InvisibilityState::Invisible)
        TargetInvisibilityAlpha = isAlly ? settings.AllyInvisibleAlpha : settings.EnemyInvisibleAlpha;
    if (state != InvisibilityState::Detected) return;
    TargetInvisibilityAlpha = isAlly ? settings.AllyDetectedAlpha : settings.EnemyDetectedAlpha;
    if (last != InvisibilityState::Invisible || isAlly) return;
    CurrentInvisibilityAlpha = 0; // the character appears from nothing
    UpdateInvisibilityMaterial(/*force*/ true);
}

void CharacterRenderer::UpdateInvisibilityMaterial(bool force) {
    const float target = TargetInvisibilityAlpha;
    float& current = CurrentInvisibilityAlpha;
    if (!force && current == target) return;
    const float step = TimeManager::DeltaTime * m_invisibilityAlphaChangeSpeed;
    current = current < target ? std::clamp(current + step, 0.0f, target) : std::clamp(current - step, target, 1.0f);
    for (const auto& renderer : GetRenderers()) Fade(*renderer);
}

void CharacterRenderer::Fade(engine::Renderer& renderer) const {
    if (CurrentInvisibilityAlpha >= 1) return RendererUtils::Fade(renderer, 1);
    const bool isAlly = m_character->TeamUID() == GameProgram().Session()->GetLocalPlayerSessionInfo().TeamUID;
    const InvisibilitySettings& settings = *_invisibilitySettings;
    RendererUtils::Fade(renderer, CurrentInvisibilityAlpha, isAlly ? settings.AllyColor : settings.EnemyColor,
                        settings.RimPower);
}

BXList<engine::Handle<engine::Renderer>> CharacterRenderer::GetRenderers() const {
    return Renderer() ? BXList<engine::Handle<engine::Renderer>>{Renderer()}
                      : BXList<engine::Handle<engine::Renderer>>();
}

// ---- Team colours

bool CharacterRenderer::IsPropertyBlockOverrided() const {
    return m_character && m_character->Alive && m_character->IsPlayerOrCompanion();
}

void CharacterRenderer::UpdateCharacterColor() {
    const TeamType localTeam =
        GameProgram().IsHost() ? TeamType::Team1 : GameProgram().Session()->GetLocalPlayerSessionInfo().TeamUID;
    m_myTeamColor = m_character->TeamUID() == localTeam ? m_friendlyTeamColor : m_enemyTeamColor;
    if (m_teamRing) m_teamRing->Color = m_myTeamColor;
    if (m_character->IsPlayerOrCompanion()) SetMyTeamColor(); // other characters keep their own colours
}

void CharacterRenderer::SetTransparency(float transparency) {
    m_transparency = transparency;
    if (m_teamRing) m_teamRing->Color.Opacity = m_myTeamColor.Opacity * (1 - transparency);
    if (m_shadowSpot) m_shadowSpot->Color.Opacity = m_shadowOpacity * (1 - transparency); // it also darkens the legs
}

void CharacterRenderer::SetMyTeamColor() {
    if (Renderer()) RendererUtils::SetColor(*Renderer(), ShaderUtils::TeamColorID, m_myTeamColor);
    MeshController().SetColor(ShaderUtils::TeamColorID, m_myTeamColor);
}

// ---- Death

void CharacterRenderer::OnCharacterDead(::Character&, const PunchInfo&) {
    SetProjectorState(false);
    ShowMarkers();
    if (m_headLookController) m_headLookState.ClearTarget(*m_headLookController);
    // While a character isn't drawn, this object doesn't always follow it. The body would appear in the wrong place.
    if (!m_renderVisible && HasAll(m_character->Detected(), LocalTeam())) {
        m_transformRotation->SetPosition(GetActualPosition());
        m_transformRotation->SetRotation(m_character->Rotation());
    }
    EnableColliders(false);
    const PunchInfo& lastHit = m_character->ReceivePunch;
    if (BattleRenderer::BloodEnabled()) MeshController().Disassemble(lastHit);
    if (!m_renderVisible) return;
    const bool isBeheaded = HasAnyFlag(lastHit.m_partCutoff, CharacterPart::Head);
    (isBeheaded ? m_deadWithCutoffSound : m_deadSound).TryPlay(*this, GetObject());
}

void CharacterRenderer::DisappearAfterDeath() {
    if (!m_renderVisible) return;
    m_disappearing = true;
    const bool isAlly = m_character->TeamUID() == LocalTeam();
    GraphicEffect& effect = isAlly ? m_valkyrieDeadEffect : m_deadEffect;
    const auto played = effect.IsValidEffectName() ? effect.PlayEffectInPos() : nullptr;
    const auto effectObject = played && played->IsValid() ? played->Source() : nullptr;
    if (effectObject) effectObject->GetObject().SetRotation(m_transformRotation->Rotation());
    (isAlly ? m_valkyrieDeadEffectSound : m_deadEffectSound).TryPlay(*this, GetObject());

    m_currentDiveDistance = m_diveDistance;
    if (isAlly && effectObject) {
        RiseWithValkyrie(*effectObject);
    } else {
        m_estimatedWaitDeadEffectTime = isAlly ? 0.1f : m_waitDeadEffectTime;
        m_currentValkyrieChangeAlphaTime = 0; // there is no valkyrie
    }
}

void CharacterRenderer::RiseWithValkyrie(EffectInfo& valkyrie) {
    m_estimatedWaitDeadEffectTime = m_waitValkyrieDeadEffectTime;
    m_currentValkyrieChangeAlphaTime = m_valkyrieShowingTime;
    m_currentDiveDistance = 0;
    m_valkyrieRenderer = valkyrie.GetObject().FindInChildren("mesh_solid")->Get<engine::Renderer>();
    m_valkyrieColor = m_valkyrieRenderer->FirstMaterial()->ColorOf(ShaderUtils::TintColorID);
    TintValkyrie(0);
}

void CharacterRenderer::TickDisappearing() {
    const float seconds = TimeManager::DeltaTime;
    if (m_estimatedWaitDeadEffectTime >= 0)
        TickWaiting(seconds);
    else if (m_currentDiveDistance > 0)
        Dive(seconds);
    else
        FadeOut(seconds);
}

void CharacterRenderer::TintValkyrie(float opacity) {
    if (!m_valkyrieRenderer) return;
    engine::Color color = m_valkyrieColor;
    color.Opacity = opacity;
    RendererUtils::SetColor(*m_valkyrieRenderer, ShaderUtils::TintColorID, color);
}

void CharacterRenderer::TickWaiting(float seconds) {
    if (m_currentValkyrieChangeAlphaTime > 0) {
        m_currentValkyrieChangeAlphaTime = std::max(m_currentValkyrieChangeAlphaTime - seconds, 0.0f);
        TintValkyrie((m_valkyrieShowingTime - m_currentValkyrieChangeAlphaTime) / m_valkyrieShowingTime);
    }
    m_estimatedWaitDeadEffectTime -= seconds;
    if (m_estimatedWaitDeadEffectTime < 0) StartDisappearing();
}

void CharacterRenderer::StartDisappearing() {
    if (m_currentDiveDistance != 0) {
        MeshController().RagdollController.DisableRagdoll();
        m_diveSound.TryPlay(*this, GetObject());
        return;
    }
    m_currentValkyrieChangeAlphaTime = m_valkyrieHidingTime;
    if (Renderer() && Renderer()->GetObject().IsActive() && m_valkyrieRenderer) {
        Renderer()->Materials = {m_valkyrieRenderer->Materials[0]}; // the body becomes a ghost, like the valkyrie
        m_characterColor = m_valkyrieRenderer->FirstMaterial()->ColorOf(ShaderUtils::TintColorID);
    }
    m_valkyrieHidingSound.TryPlay(*this, GetObject());
}

void CharacterRenderer::Dive(float seconds) {
    const float distance = seconds * m_diveSpeed;
    m_transformPosition->Move({0, -distance, 0});
    m_currentDiveDistance -= distance;
    if (m_currentDiveDistance <= 0) m_disappearing = false;
}

void CharacterRenderer::FadeOut(float seconds) {
    m_currentValkyrieChangeAlphaTime = std::max(m_currentValkyrieChangeAlphaTime - seconds, 0.0f);
    if (m_currentValkyrieChangeAlphaTime == 0) m_disappearing = false;
    const float remainingFraction = m_currentValkyrieChangeAlphaTime / m_valkyrieHidingTime;
    TintValkyrie(remainingFraction);
    if (!Renderer() || !Renderer()->GetObject().IsActive()) return;
    engine::Color color = m_characterColor;
    color.Opacity = remainingFraction;
    RendererUtils::SetColor(*Renderer(), ShaderUtils::TintColorID, color);
}
