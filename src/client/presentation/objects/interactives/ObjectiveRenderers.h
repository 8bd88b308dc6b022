/*
 * Declares the renderers of the objects that a battle is fought over, all built on
 * InteractivObjectRenderer. Each adds its effects, sounds and animations to the shared zone and
 * subscriptions, and reacts to its object through small private handlers. Effects are initialized
 * in Init and shut down in DeInit, so classes with a GraphicEffect override both. The gate is the
 * only one that can also flash, through IBlinkableRenderer, and it has to share its renderers
 * between flash and glow.
 */
#pragma once

#include "app/effects/GraphicEffect.h"
#include "app/sound/SoundItem.h"
#include "client/presentation/battle/IBlinkableRenderer.h"
#include "client/presentation/objects/EmissionPulse.h"
#include "client/presentation/objects/interactives/IBillboard.h"
#include "client/presentation/objects/interactives/InteractivObjectRenderer.h"
#include "engine/animation/Animation.h"
#include "engine/animation/StateMachine.h"
#include "engine/ui/Image.h"
#include "game/battle/loot/LootObject.h"
#include "game/battle/world/Fires.h"
#include "game/battle/world/Grail.h"
#include "game/battle/world/Keys.h"
#include "game/battle/world/ThorHammer.h"

// One renderer for each InteractiveType.

/// Glows while the player is near and has the key.
class KeyGateRenderer final : public InteractivObjectRenderer, public IBlinkableRenderer {
public:
    // Can be null, unlike ObjectAs, which throws instead.
    base::Ptr<ZR_Core::Interactive::KeyGate> KeyGate() const { return GetRuntime<ZR_Core::Interactive::KeyGate>(); }

    void Init(ISceneObject& sceneObject) override;
    using ArenaObjectRenderer::Tick;
    // The using-declaration above keeps other overloads of Tick visible, which this override would
    // otherwise hide.
    void Tick() override;
    bool ActiveIndication() const noexcept { return m_pulse.IsActive(); }
    // Switches the glow and, if the pulse reports true, applies it at once without waiting for
    // Tick.
    void SetActiveIndication(bool isActive);

    const BXList<engine::Handle<engine::Renderer>>& Renderers() const override { return RendererObject::Renderers(); }
    engine::Color BlinkColor() const override { return m_selectedBlinkColor; }
    // A blink time of 0.5 gives 2. The time must not be 0, as it is the divisor.
    float InvertBlinkTime() const override { return 1 / m_selectedBlinkTime; }
    bool IsPropertyBlockOverrided() const override { return true; }
    // Puts the glow back on the renderers instead of just clearing the flash; ShowIndication uses
    // it for the normal glow as well.
    void RestoreOverrided() override { m_pulse.Apply(Renderers()); }
    RECORD(KeyGateRenderer)

private:
    void OnCreated() override;
    // Decides anew, from the player's distance, whether the gate glows.
    void SetIndicationStates() override;
    void OnOpened(ZR_Core::Interactive::KeyGate&) { SetOpen(true); }
    void OnClosed(ZR_Core::Interactive::KeyGate&) { SetOpen(false); }
    void SetOpen(bool isOpen);
    void ShowIndication();

    engine::Handle<engine::Animation> m_animation;
    // SetOpen looks the clips up in m_animation by name, so m_animation has to contain both.
    base::Ref<engine::AnimationClip> m_openClip, m_closeClip;
    SoundItem m_openSound; // also for closing
    // The glow.
    engine::Color m_blinkColor{1, 1, 0, 1};
    float m_blinkTime = 1;
    // The flash when the player selects the gate.
    engine::Color m_selectedBlinkColor{1, 0, 0, 1};
    float m_selectedBlinkTime = 1;

    // Holds whether the glow is on; ActiveIndication has no flag of its own.
    EmissionPulse m_pulse;
};

// Shows a key only while its status is visible; the object, its zone and its effect are switched
// together.
class KeyRenderer final : public InteractivObjectRenderer {
public:
    void Init(ISceneObject& sceneObject) override;
    void DeInit() override;
    RECORD(KeyRenderer)

private:
    void OnChangeStatus(ZR_Core::Interactive::Key& key, bool isVisible);
    // Moves the key without changing whether it is visible.
    void OnChangePosition(ZR_Core::Interactive::Key& key) { GetObject().SetPosition(key.Position()); }

    GraphicEffect m_keySparklingEffect;
};

/// The grail is in the hand of its priest until it is dropped.
class GrailRenderer final : public InteractivObjectRenderer {
public:
    void Init(ISceneObject& sceneObject) override;
    void DeInit() override;
    // Keeps the opened animation going after the drop animation.
    void LateTick() override;
    RECORD(GrailRenderer)

private:
    void OnChangeStatus(ZR_Core::Interactive::Grail& grail);
    void OnChangePosition(ZR_Core::Interactive::Grail& grail) { GetObject().SetPosition(grail.Position()); }
    // Does nothing if the character isn't shown or has no hand object.
    void AttachTo(uint32_t characterUID);

    engine::Handle<engine::Animation> m_animation;
    // The first plays once at the drop, the second whenever the first or itself has ended.
    base::Ref<engine::AnimationClip> m_dropAnimation, m_openedAnimation;
    // Starts when the grail is dropped, and stops when it is attached or received.
    GraphicEffect m_graphicEffect;
    SoundItem m_dropSound, m_receiveSound;
};

// Lets a new hammer fall from the sky, or lie where a player dropped it, and plays a last effect
// when it goes away.
class ThorHammerRenderer final : public InteractivObjectRenderer {
public:
    void Init(ISceneObject& sceneObject) override;
    void DeInit() override;
    RECORD(ThorHammerRenderer)

private:
    void OnPickedUp(Character&) { _pickupSound.TryPlay(*this, GetObject()); }

    GraphicEffect _effectOnRegister, _effectOnDeregister;
    // Init picks the spawn or the drop sound by whether an account dropped the hammer.
    SoundItem _pickupSound, _spawnSound, _dropSound;
    engine::Handle<engine::StateMachine> _animator;
};

/// A torch on the ground, with an indicator of the time until it burns out.
class TorchRenderer final : public InteractivObjectRenderer {
public:
    void Init(ISceneObject& sceneObject) override;
    void DeInit() override;
    // Updates the indicator from the share of time left, and leaves it alone if the total time
    // isn't positive.
    void LateTick() override;
    RECORD(TorchRenderer)

private:
    void OnPickedUp(Character&) { _pickupSound.TryPlay(*this, GetObject()); }

    // The first and the last play from Init on; the second starts in DeInit and runs to its end.
    GraphicEffect _effectOnRegister, _effectOnDeregister, _fireEffect;
    SoundItem _pickupSound, _dropSound;
    engine::Handle<engine::Image> _progressImage;
    engine::Handle<engine::StateMachine> _animator;
    // Found among the children in Init rather than set by the template, and null if there is none.
    engine::Handle<IBillboard> m_lookBehavior;
};

// Shows one of three looks: fire, embers, or nothing when it isn't burning.
class FireplaceRenderer final : public InteractivObjectRenderer {
public:
    void Init(ISceneObject& sceneObject) override;
    void DeInit() override;
    RECORD(FireplaceRenderer)

private:
    void OnChangeBurningState(ZR_Core::Interactive::Fireplace&, bool isBurning);
    // The flag is inverted: a respawning fireplace has embers, not fire.
    void OnChangeRespawnState(bool isRespawning) { ShowFire(!isRespawning); }
    void UpdateFireState();
    /// Shows the fire, or only embers until the fireplace can be used again.
    void ShowFire(bool hasFire);

    GraphicEffect m_fireEffect, m_firelessEffect;
    // The first plays once when the fire is lit; the second follows IsBurning and is stopped in
    // DeInit.
    SoundItem m_setFireSound, m_burnSound;
};

// Plays one sound when new loot appears and another when it is collected.
class LootRenderer final : public InteractivObjectRenderer {
public:
    void Init(ISceneObject& sceneObject) override;
    RECORD(LootRenderer)

private:
    void OnCollected(ZR_Core::Interactive::LootObject&, Character&) {
        m_collectedLootSound.TryPlay(*this, GetObject());
    }

    SoundItem m_addedLootSound, m_collectedLootSound;
};
