#pragma once

#include "arena/bridge/IRendererTarget.h"
#include "engine/render/Renderer.h"
#include "engine/scene/SceneObject.h"

/// Renders one object of the battle's logic. Renderers read the logic and never change it.
class RendererObject : public engine::Component {
public:
    /// The object that it renders, between Init and DeInit.
    base::Ptr<ISceneObject> SceneObject() const noexcept { return m_sceneObject; }
    /// Null if it renders an object of another type.
    template <class M> base::Ptr<M> GetRuntime() const {
        return m_sceneObject ? dynamic_cast<M*>(&*m_sceneObject) : nullptr;
    }
    const engine::Handle<engine::Renderer>& Renderer() const noexcept { return m_renderer; }
    virtual const BXList<engine::Handle<engine::Renderer>>& Renderers() const { return m_renderers; }

    /// Overrides must call the base implementation first.
    virtual void Init(ISceneObject& sceneObject);
    virtual void DeInit();
    /// Called each frame, before the other Tick, for ships, breakables and interactive objects, except in replays.
    /// `player` is the local player's character, or null, and `position` is where it stands.
    virtual void Tick(Vector3f position, base::Ptr<Character> player) {}
    virtual void Tick() {}     ///< called each frame; in replays, only for characters and weapons
    virtual void LateTick() {} ///< called each frame, also in replays
    RECORD(RendererObject)

protected:
    void OnCreated() override;
    /// Replaces the renderers. The first one is the main one.
    void SetRenderers(BXList<engine::Handle<engine::Renderer>> renderers);

private:
    base::Ptr<ISceneObject> m_sceneObject;
    engine::Handle<engine::Renderer> m_renderer;          // if null, the one on the same object
    BXList<engine::Handle<engine::Renderer>> m_renderers; // if empty, m_renderer
};

/// Renders something that can be aimed at.
class RendererITarget : public RendererObject, public virtual IRendererTarget {
public:
    /// The position of the flag that marks the target while it is aimed at.
    engine::Handle<engine::SceneObject> TagFlag;
    bool IsSelected = false;

    base::Ptr<ITarget> RuntimeITarget() const { return GetRuntime<ITarget>(); }
    base::Ptr<ITarget> Target() const override { return RuntimeITarget(); }
    bool CannotBeTargetedManually() const override { return m_cannotBeTargetedManually; }
    void SetCannotBeTargetedManually(bool cannot) noexcept { m_cannotBeTargetedManually = cannot; }
    RECORD(RendererITarget)

private:
    bool m_cannotBeTargetedManually = false;
};

/// Sets properties of a renderer; all others stay as they are.
struct RendererUtils {
    using Key = engine::PropertyBlock::Key;
    static void SetBlockPropertyFloat(engine::Renderer& renderer, Key property, float value) {
        renderer.Block().SetNumber(property, value);
    }
    static void SetColor(engine::Renderer& renderer, Key property, engine::Color color) {
        renderer.Block().SetColor(property, color);
    }
    /// Sets the opacity and the rim light.
    static void Fade(engine::Renderer& renderer, float opacity, engine::Color rim = {0, 0, 0, 0}, float rimPower = 0);
    /// Interpolates between two colours; `part` is from 0 to 1.
    static engine::Color Mix(engine::Color from, engine::Color to, float part);
    static void EnabledDesaturation(engine::Renderer& renderer, bool enabled) {
        SetBlockPropertyFloat(renderer, "_Desaturation", enabled ? 1 : 0);
    }
    static void SetOutline(engine::Renderer& renderer, engine::Color color) {
        SetColor(renderer, "_OutlineColor", color);
    }
};
