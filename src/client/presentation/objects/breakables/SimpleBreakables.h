#pragma once

#include "app/effects/GraphicEffect.h"
#include "app/sound/SoundItem.h"
#include "arena/scenario/ScenePoints.h"
#include "core/events/ViewSubscriptions.h"

/// A decoration that breaks when a character walks into it. On the same object as its SimpleBreakablePoint; switches
/// between the intact and the broken model.
class SimpleBreakableRenderer final : public engine::Component {
public:
    const engine::Handle<engine::SceneObject>& NotBrokenView() const noexcept { return m_notBrokenView; }
    const engine::Handle<engine::SceneObject>& BrokenView() const noexcept { return m_brokenView; }

    void Init(SimpleBreakablePoint& point);
    void DeInit();
    RECORD(SimpleBreakableRenderer)

private:
    void OnBreak();
    void OnIsBrokenChanged(bool isBroken);

    engine::Handle<engine::SceneObject> m_notBrokenView, m_brokenView;
    GraphicEffect m_breakingEffect;
    SoundItem m_breakingSound;
    ViewSubscriptions m_subscriptions;
};

/// All simple breakables of an arena.
class SimpleBreakablesRenderer final : public base::Object {
public:
    const BXList<engine::Handle<SimpleBreakableRenderer>>& Renderers() const noexcept { return m_renderers; }
    void Init();
    void DeInit();

private:
    BXList<engine::Handle<SimpleBreakableRenderer>> m_renderers;
};
