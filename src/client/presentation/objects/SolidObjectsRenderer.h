#pragma once

#include "client/presentation/battle/SceneObjectsRenderer.h"
#include "client/presentation/objects/ArenaObjectRenderer.h"

/// Renders objects of the arena that have a collider. The collider becomes a child of the renderer, and is moved back
/// before the renderer is destroyed.
template <class TRenderer, class TObject> class SolidObjectsRenderer : public SceneObjectsRenderer<TRenderer, TObject> {
protected:
    using Base = SceneObjectsRenderer<TRenderer, TObject>;

    void OnRendererRegister(TRenderer& renderer, TObject& object) override {
        Base::OnRendererRegister(renderer, object);
        if (const auto body = ColliderObjectOf(object)) {
            m_bodiesHolder = body->Parent();
            body->SetParent(renderer.GetObject());
        }
    }
    void OnRendererDeregister(TRenderer& renderer, TObject& object) override {
        if (const auto body = ColliderObjectOf(object)) body->SetParent(m_bodiesHolder);
        Base::OnRendererDeregister(renderer, object);
    }

private:
    engine::Handle<engine::SceneObject> m_bodiesHolder;
};
