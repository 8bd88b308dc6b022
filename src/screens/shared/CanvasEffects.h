#pragma once

#include "app/effects/EffectManager.h"
#include "app/sound/SoundItem.h"
#include "ui/navigation/SelectableItem.h"
#include "ui/panels/UISpin.h"

namespace ZR_Client::UI::Village {

/// Settings for showing a scene effect between the widgets of a canvas.
struct CanvasEffectSettings {
    std::string SortingLayerName = "VillageOverlay";
    int32_t OrderInLayer = 100;
    engine::Color Color{0, 0, 0, 1}; ///< colour of the particles, which keep their own opacity
    float SizeMultiplier = 1;        ///< for the size of the particles; ignored if it isn't positive
    RECORD(CanvasEffectSettings)

    /// Plays the effect at the origin and in the layer of `parent`, and returns a reference to it. Stops the effect
    /// that `reference` belongs to, if any. Does nothing if the name is empty or unknown, or if `parent` is inactive.
    EffectManager::Reference Play(const std::string& name, const engine::Handle<engine::SceneObject>& parent,
                                  EffectManager::Reference reference) const;
    void ApplyTo(engine::ParticleSystem& particles, const engine::ParticleSystem& original) const;
};

/// An effect with a sound that designers have set for a widget.
class WidgetEffect {
public:
    /// Restarts the effect if it is still playing.
    void Play(const engine::Handle<engine::SceneObject>& parent);
    void Play(const engine::Handle<engine::SceneObject>& parent, engine::Color color);
    bool IsPlaying() const { return m_playing && m_playing->IsValid(); }
    RECORD(WidgetEffect)

private:
    std::string m_effectName;
    CanvasEffectSettings m_look;
    SoundItem m_sound;

    EffectManager::Reference m_playing;
};

/// Plays effects by name. Called by events in templates and animations.
class EffectBehaviour : public engine::Component {
public:
    void PlayEffect(const std::string& effectName);
    RECORD(EffectBehaviour)

private:
    engine::Handle<engine::SceneObject> _effectTag; // the position
    CanvasEffectSettings _look;
    EffectManager::Reference m_effect;
};

/// Plays an effect when its control is pressed, clicked or released, or selected with a gamepad.
class PlayParticleEffectBehaviour : public UIBehaviourBase {
public:
    void OnInit() override;
    void PlayOnDownEffect() { PlayEffect(m_onDownEffectName); }
    void PlayOnClickEffect() { PlayEffect(m_onClickEffectName); }
    void PlayOnReleaseEffect() { PlayEffect(m_onReleaseEffectName); }
    void PlayEffect(const std::string& name);
    RECORD(PlayParticleEffectBehaviour)

private:
    void OnAppearStart() override;
    void OnHideStart() override;
    void OnPlayTransitEffect(SelectableItem&) { PlayEffect(m_onGamepadSelectedEffectName); }

    engine::Handle<engine::SceneObject> m_playEffectPoint;
    engine::Handle<SelectableItem> m_selectable; // defaults to the SelectableItem of the same object
    CanvasEffectSettings m_look{.SizeMultiplier = -1};
    std::string m_onDownEffectName, m_onClickEffectName, m_onReleaseEffectName;
    std::string m_onGamepadSelectedEffectName = "effect_button_selected_gamepad";

    EffectManager::Reference m_effect; // the latest effect
};

/// Plays an effect when an item is destroyed. `then` is called once: when the effect has ended, or earlier if the owner
/// calls Finish. Input is blocked until then. Must be on its own object, because it moves to the item.
///
///     m_destroyEffect->Play(row, [item] { PlayerActions::DestroyItem(item); });
///     m_destroyEffect->Finish(); // when the screen hides
class DestroyEffect final : public UIBehaviourBase {
public:
    void Play(const engine::SceneObject& object, std::function<void()> then);
    void Finish();
    void Tick() override;
    RECORD(DestroyEffect)

private:
    WidgetEffect m_effect;

    std::function<void()> m_callback; // null while nothing is being destroyed
    std::optional<UIBlock> m_block;
};

}
