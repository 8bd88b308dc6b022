/*
 * Applies a material to the camera's image and drives the strength of a separate blur effect over
 * time. ActivePostEffects chooses the direction and restarts the clock, and Tick then turns the
 * elapsed share into a number of blur iterations. DisableBlur skips the fade, and also runs when
 * the component is turned off or shut down.
 */
#include "client/presentation/camera/village/CameraInteriorPostEffects.h"

#include "app/utils/InitUtils.h"
#include "base/Describe.h"
#include "client/presentation/camera/CameraStage.h"
#include "core/utils/Singleton.h"
#include "engine/routine/Time.h"
#include "logging/Logger.h"

using BX::Core::SingletonManual;
using BX::Core::Engine::InitUtils;

DESCRIBE(CameraInteriorPostEffects::EffectsSettings::Materials, InteriorMaterial)
DESCRIBE(CameraInteriorPostEffects::EffectsSettings::BlurSettings, LerpTime)
DESCRIBE(CameraInteriorPostEffects::EffectsSettings, UsedMaterials, CurrentBlurSettings)
DESCRIBE(CameraInteriorPostEffects, Base<engine::Component>, m_effectsSettings, m_blur)

void CameraInteriorPostEffects::OnEnabled() {
    const auto quality = SingletonManual<ICameraQuality>::Instance();
    const bool isWanted = !quality || quality->UseBlurInVillage();
    const auto& material = m_effectsSettings.UsedMaterials.InteriorMaterial;
    const bool isSupported = material && material->GetShader().Kind == engine::ShaderKind::Screen;
    // Without a quality service the effect counts as wanted. Otherwise the component turns itself
    // off here, and OnPostProcess relies on that: it uses the material without checking it for
    // null.
    if (isWanted && isSupported) return;
    if (isWanted) BX::Core::Logger::LogWarning("PostEffects: Interior shader not supported");
    SetOn(false);
}

void CameraInteriorPostEffects::Init() {
    InitUtils::ValidateInit(*this);
    if (const auto quality = SingletonManual<ICameraQuality>::Instance())
        m_iteration = float(quality->MaxBlurIteration());
}
void CameraInteriorPostEffects::DeInit() {
    DisableBlur();
    InitUtils::ValidateDeInit(*this);
}

void CameraInteriorPostEffects::OnPostProcess(engine::PostEffectTarget& picture) {
    picture.Apply(*m_effectsSettings.UsedMaterials.InteriorMaterial);
}

// ---- The blur

void CameraInteriorPostEffects::ActivePostEffects(bool isActive) {
    m_blurActivated = isActive;
    m_currentBlurTime = 0;
    // A fade-out needs no more than the reset clock, because the blur is still on and Tick lowers
    // it. A fade-in starts from zero iterations, so that the first frame shows no jump.
    if (!m_blur || !IsOn() || !isActive) return;
    m_blur->Iterations = 0;
    m_blur->SetOn(true);
}
void CameraInteriorPostEffects::DisableBlur() {
    m_blurActivated = false;
    if (m_blur) m_blur->SetOn(false);
}

void CameraInteriorPostEffects::Tick() {
    if (!m_blur || !m_blur->IsOn() || m_currentBlurTime >= 1) return;
    m_currentBlurTime =
        std::min(m_currentBlurTime + engine::Time::FrameTime() / m_effectsSettings.CurrentBlurSettings.LerpTime, 1.f);
    // The fraction is cut off: with a strength of 5, half the time gives 2.5 and so 2 iterations
    // in either direction. The full 5 are reached only at the end of a fade-in.
    m_blur->Iterations = int32_t((m_blurActivated ? m_currentBlurTime : 1 - m_currentBlurTime) * m_iteration);
    // After a fade-in the blur stays on, and the finished clock makes Tick return early.
    if (!m_blurActivated && m_currentBlurTime >= 1) m_blur->SetOn(false);
}
