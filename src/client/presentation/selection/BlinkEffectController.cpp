/*
 * Lets an object flash by exchanging the first material of its renderers for a shared one and
 * animating that material's glow. StartBlink saves what it replaces in m_parts, Tick advances the
 * time and sets the colour, and StopBlink puts everything back. Init must have loaded the
 * material, or StartBlink does nothing.
 */
#include "client/presentation/selection/BlinkEffectController.h"

#include "app/assets/AssetProvider.h"
#include "app/utils/Utils.h"
#include "engine/routine/Time.h"

using engine::PropertyBlock;

static const PropertyBlock::Key Glow = "_EmissionColor", Picture = "_MainTex";

void BlinkEffectController::Init(const std::string& selectMaterialPath) {
    m_selectMaterial = BX::Core::Engine::AssetProvider::Instance().LoadAsset<engine::Material>(
        selectMaterialPath, LoadingParams::DefaultCached);
}

void BlinkEffectController::DeInit() {
    StopBlink();
    m_selectMaterial = nullptr;
}

// Also true for an object without renderers.
bool BlinkEffectController::IsBlinkableRendererValid(const IBlinkableRenderer& blinkableRenderer) {
    return std::ranges::all_of(blinkableRenderer.Renderers(),
                               [](const auto& renderer) { return renderer && renderer->FirstMaterial(); });
}

void BlinkEffectController::StartBlink(engine::Handle<IBlinkableRenderer> blinkableRenderer) {
    if (!m_selectMaterial) return;
    // Restores the materials first. Otherwise, a second flash of the same object would save the
    // flash material as its own.
    StopBlink();
    if (!IsBlinkableRendererValid(*blinkableRenderer)) return;
    m_blinkableRenderer = std::move(blinkableRenderer);
    m_blinkableRenderer->BlinkActive = true;
    m_currentBlinkTime = 0;
    for (const auto& renderer : m_blinkableRenderer->Renderers()) ApplyMaterial(renderer);
}

void BlinkEffectController::ApplyMaterial(const engine::Handle<engine::Renderer>& renderer) {
    PropertyBlock& block = renderer->Block();
    const auto& material = renderer->Materials[0];
    m_parts.Add({renderer, material, block.Find<base::Ref<engine::Texture>>(Picture) != nullptr});
    // The block's picture stands in for that of the flash material, so the object keeps its look.
    // A picture already in the block is left alone.
    if (!m_parts.Last().HasPicture) block.SetTexture(Picture, material->TextureOf(Picture));
    renderer->Materials[0] = m_selectMaterial;
}

void BlinkEffectController::RestoreMaterial(const Part& part) {
    // The renderer may have been destroyed during the flash.
    if (!part.Renderer) return;
    PropertyBlock& block = part.Renderer->Block();
    block.Remove(Glow);
    if (!part.HasPicture) block.Remove(Picture);
    part.Renderer->Materials[0] = part.OwnMaterial;
}

void BlinkEffectController::StopBlink() {
    for (const Part& part : m_parts) RestoreMaterial(part);
    m_parts.Clear();
    // After this, the handle is null, so a further call finds nothing to do.
    const auto renderer = std::exchange(m_blinkableRenderer, nullptr);
    if (!renderer) return;
    renderer->BlinkActive = false;
    if (renderer->IsPropertyBlockOverrided()) renderer->RestoreOverrided(); // the object's own colours
}

void BlinkEffectController::Tick() {
    if (!m_blinkableRenderer) return StopBlink(); // the object may have been destroyed while it flashed
    // The factor is the inverse of the duration: with 5, a flash lasts 0.2 seconds.
    m_currentBlinkTime += engine::Time::FrameTime() * m_blinkableRenderer->InvertBlinkTime();
    if (m_currentBlinkTime >= 1) return StopBlink();
    const engine::Color glow =
        Utils::PingPong(m_selectMaterial->ColorOf(Glow), m_blinkableRenderer->BlinkColor(), m_currentBlinkTime);
    for (const Part& part : m_parts)
        if (part.Renderer) part.Renderer->Block().SetColor(Glow, glow);
}
