#pragma once

#include "app/effects/GraphicEffect.h"
#include "app/sound/SoundItem.h"
#include "client/presentation/battle/IBlinkableRenderer.h"
#include "client/presentation/objects/ArenaObjectRenderer.h"
#include "client/presentation/objects/EmissionPulse.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/animation/Animation.h"
#include "game/battle/world/Breakables.h"

/// Renders a barrel, box or gate: the fewer hits it can still take, the more damaged it looks.
class BreakableRenderer : public ArenaObjectRenderer, public IBlinkableRenderer {
public:
    base::Ptr<ZR_Core::World::BreakableBase> BreakableBase() const {
        return GetRuntime<ZR_Core::World::BreakableBase>();
    }
    const engine::Handle<engine::SceneObject>& TagHealthBar() const noexcept { return m_tagHealthBar; }

    void Init(ISceneObject& sceneObject) override;
    void DeInit() override;

    /// The renderers of the model for the current damage.
    const BXList<engine::Handle<engine::Renderer>>& Renderers() const override { return RendererObject::Renderers(); }
    engine::Color BlinkColor() const override { return m_blinkColor; }
    float InvertBlinkTime() const override { return 1 / m_blinkTime; }
    RECORD(BreakableRenderer)

protected:
    /// Called when the number of hits that it can take has decreased. `punch` is null if that happened before this
    /// client joined.
    virtual void OnDamaged(base::Ptr<const PunchInfo> punch);
    /// Drops the weapons that are stuck in it.
    void DropWeapons();

    engine::Handle<engine::Animation> m_animation;

private:
    void OnTakeHit(ZR_Core::Punch::Punchable& breakable, base::Ptr<const PunchInfo> punch);
    void OnBreak(ZR_Core::World::BreakableBase& breakable, const PunchInfo& punch);
    void UpdateStage();
    void ShowStage(int32_t stage);

    engine::Handle<engine::SceneObject> m_tagHealthBar, m_tagFlag;
    float m_blinkTime = 1;
    engine::Color m_blinkColor{1, 0, 0, 1};
    base::Ref<engine::AnimationClip> m_onTakeHitClip;
    BXList<engine::Handle<engine::SceneObject>> m_breakStages; // the first one is intact
    GraphicEffect m_takeHitEffect, m_breakEffect;
    SoundItem m_takeHitSound, m_breakSound;

    engine::Handle<engine::SceneObject> m_currentStageObject;
    int32_t m_durability = 0; // that the model shows
    ViewSubscriptions m_subscriptions;
};

/// A glow shows the player that they can break the gate, and an occasional bubble that they make progress.
class BreakableGateRenderer final : public BreakableRenderer {
public:
    void Init(ISceneObject& sceneObject) override;
    void DeInit() override;
    void Tick(Vector3f position, base::Ptr<Character> player) override;

    bool ActiveIndication() const noexcept { return m_pulse.IsActive(); }
    void SetActiveIndication(bool isActive);

    // Called by the tutorial.
    void OpenGates() { MoveGate(m_openClip, /*isOpen*/ true); }
    void CloseGates() { MoveGate(m_closeClip, /*isOpen*/ false); }
    RECORD(BreakableGateRenderer)

private:
    bool IsUsableBy(const Character& player) const override { return !BreakableBase()->IsDestroy(); }
    void SetIndicationStates() override;
    void OnDamaged(base::Ptr<const PunchInfo> punch) override;
    void ShowIndication();
    void MoveGate(const base::Ref<engine::AnimationClip>& clip, bool isOpen);

    base::Ref<engine::AnimationClip> m_openClip, m_closeClip;
    BXList<GraphicEffect> m_punchBubbleEffects;
    int32_t m_hitsNumberToShowBubble = 2;
    engine::Color m_distBlinkColor{1, 1, 0, 1}; // of the glow
    float m_distBlinkTime = 1;                  // seconds for each pulse of the glow

    int32_t m_hitsSinceLastBubbleShow = 0;
    EmissionPulse m_pulse;
};
