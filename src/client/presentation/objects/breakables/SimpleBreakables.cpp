/*
 * Shows decorations that have just an intact and a broken view. SimpleBreakablesRenderer goes
 * through the points of the active scene and initialises the renderer on each point's object; from
 * then on the events of the point drive that renderer. Breaking plays the effect and sound, while
 * a separate event switches the views, so the state can change without them.
 */
#include "client/presentation/objects/breakables/SimpleBreakables.h"

#include "app/utils/InitUtils.h"
#include "arena/scenario/ScenarioManager.h"
#include "base/Describe.h"

using BX::Core::Engine::InitUtils;

DESCRIBE(SimpleBreakableRenderer, Base<engine::Component>, m_notBrokenView, m_brokenView, m_breakingEffect,
         m_breakingSound)

void SimpleBreakableRenderer::Init(SimpleBreakablePoint& point) {
    InitUtils::ValidateInit(*this);
    m_subscriptions.Add(point.EventBreak, Method<&SimpleBreakableRenderer::OnBreak>(this));
    m_subscriptions.Add(point.EventIsBrokenChanged, Method<&SimpleBreakableRenderer::OnIsBrokenChanged>(this));
    m_breakingEffect.Init();
    for (const auto& tag : m_breakingEffect.EffectTags()) { // gives the effect the same size on objects of any scale
        const Vector3f scale = tag->Parent() ? tag->Parent()->Scale() : Vector3f(1, 1, 1);
        // Cancels the scale of the parent: for a parent scale of 2, 1, 4 the tag gets 0.5, 1,
        // 0.25.
        tag->SetLocalScale({1 / scale.X, 1 / scale.Y, 1 / scale.Z});
    }
}
void SimpleBreakableRenderer::DeInit() {
    InitUtils::ValidateDeInit(*this);
    m_breakingEffect.DeInit();
    m_subscriptions.Clear();
}

void SimpleBreakableRenderer::OnBreak() {
    m_breakingEffect.PlayEffect();
    m_breakingSound.TryPlay(*this, GetObject());
}
void SimpleBreakableRenderer::OnIsBrokenChanged(bool isBroken) {
    m_notBrokenView->SetActive(!isBroken);
    m_brokenView->SetActive(isBroken);
}

void SimpleBreakablesRenderer::Init() {
    const auto& scene = Vevozu::Engine::ScenarioSettings::Active;
    // Without an active scene the list stays empty, and DeInit has nothing to do.
    if (!scene) return;
    for (const auto& point : scene->_simpleBreakables) {
        const auto renderer = point->GetObject().Get<SimpleBreakableRenderer>();
        renderer->Init(*point);
        m_renderers.Add(renderer);
    }
}
void SimpleBreakablesRenderer::DeInit() {
    for (const auto& renderer : m_renderers) renderer->DeInit();
    m_renderers.Clear();
}
