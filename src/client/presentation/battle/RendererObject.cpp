/*
 * Links a component that draws to the battle object that it draws, from Init to DeInit, and
 * gathers its renderers on creation, with helpers that write opacity, rim light and mixed colours.
 */
#include "client/presentation/battle/RendererObject.h"

#include "app/utils/InitUtils.h"
#include "base/Describe.h"
#include "client/presentation/utils/ShaderUtils.h"

DESCRIBE(RendererObject, Base<engine::Component>, m_renderer, m_renderers)
DESCRIBE(RendererITarget, Base<RendererObject>, PROPERTY(CannotBeTargetedManually))

void RendererObject::OnCreated() {
    if (!m_renderer) m_renderer = GetObject().Get<engine::Renderer>();
    // Needs the fallback above to have run, so that a component with neither field set still lists
    // the renderer of its own object.
    if (m_renderers.Count() == 0 && m_renderer) m_renderers.Add(m_renderer);
}

void RendererObject::SetRenderers(BXList<engine::Handle<engine::Renderer>> renderers) {
    // Read before the list is moved from; an empty list clears the main renderer too.
    m_renderer = renderers.empty() ? nullptr : renderers[0];
    m_renderers = std::move(renderers);
}

void RendererObject::Init(ISceneObject& sceneObject) {
    BX::Core::Engine::InitUtils::ValidateInit(*this);
    m_sceneObject = &sceneObject;
}
void RendererObject::DeInit() {
    BX::Core::Engine::InitUtils::ValidateDeInit(*this);
    m_sceneObject = nullptr;
}

void RendererUtils::Fade(engine::Renderer& renderer, float opacity, engine::Color rim, float rimPower) {
    engine::PropertyBlock& block = renderer.Block();
    block.SetNumber(ShaderUtils::AlphaID, opacity);
    block.SetColor(ShaderUtils::RimColorID, rim);
    block.SetNumber(ShaderUtils::RimPowerID, rimPower);
}
engine::Color RendererUtils::Mix(engine::Color from, engine::Color to, float part) {
    // From 0.2 to 1 with a part of 0.25 gives 0.2 + 0.8 * 0.25 = 0.4. The part isn't clamped.
    const auto mix = [part](float a, float b) { return a + (b - a) * part; };
    return {mix(from.Red, to.Red), mix(from.Green, to.Green), mix(from.Blue, to.Blue), mix(from.Opacity, to.Opacity)};
}
