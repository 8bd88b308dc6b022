#pragma once

#include "app/effects/EffectManager.h"
#include "app/sound/SoundItem.h"
#include "ui/navigation/SelectableItem.h"
#include "ui/panels/UISpin.h"

namespace ZR_Client::UI::Village {

/// How an effect of the scene plays among the widgets of a canvas.
struct EffectOnCanvas {
    std::string SortingLayerName = "VillageOverlay";
    int32_t OrderInLayer = 100;
    engine::Color Color{0, 0, 0, 1}; ///< of its particles. They stay as clear as they are.
    float SizeMultiplier = 1;        ///< of its particles; 0 or less leaves them
    RECORD(EffectOnCanvas)

    /// At that place, in its layer. Plays nothing, and leaves `playing` as it was, for an unknown name or an empty one,
    /// and when the place is switched off.
    EffectManager::Reference Play(const std::string& name, const engine::Handle<engine::SceneObject>& place,
                                  EffectManager::Reference playing) const;
    void ApplyTo(engine::ParticleSystem& particles, const engine::ParticleSystem& original) const;
};

/// An effect that designers have chosen for a widget, and its sound.
class WidgetEffect {
public:
    /// Begins the effect anew when it is still there.
    void Play(const engine::Handle<engine::SceneObject>& place);
    void Play(const engine::Handle<engine::SceneObject>& place, engine::Color color);
    bool IsPlaying() const { return m_playing && m_playing->IsValid(); }
    RECORD(WidgetEffect)

private:
    std::string m_effectName;
    EffectOnCanvas m_look;
    SoundItem m_sound;

    EffectManager::Reference m_playing;
};

/// Plays effects that events of a template or its animations name.
class EffectBehaviour : public engine::Component {
public:
    void PlayEffect(const std::string& effectName);
    RECORD(EffectBehaviour)

private:
    engine::Handle<engine::SceneObject> _effectTag; // where
    EffectOnCanvas _look;
    EffectManager::Reference m_effect;
};

/// Plays an effect when its control is pressed, clicked or released, and when a gamepad chooses it.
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
    engine::Handle<SelectableItem> m_selectable; // that of its own object, unless designers chose another
    EffectOnCanvas m_look{.SizeMultiplier = -1};
    std::string m_onDownEffectName, m_onClickEffectName, m_onReleaseEffectName;
    std::string m_onGamepadSelectedEffectName = "effect_button_selected_gamepad";

    EffectManager::Reference m_effect; // the last one
};

/// The player sees and hears something go. What follows is done once: when the effect has ended, or its owner can't
/// wait any longer. Until then nothing else can be pressed. It stands on an object of its own, which goes to the thing.
///
///     m_destroyEffect->Play(row, [item] { Deeds::DestroyItem(item); });
///     m_destroyEffect->Finish(); // when the screen hides
class DestroyEffect final : public UIBehaviourBase {
public:
    void Play(const engine::SceneObject& thing, std::function<void()> then);
    void Finish();
    void Tick() override;
    RECORD(DestroyEffect)

private:
    WidgetEffect m_effect;

    std::function<void()> m_then; // none: nothing goes
    std::optional<UIBlock> m_block;
};

}
