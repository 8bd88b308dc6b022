/*
 * Declares a page whose switches and sliders change the sound settings at once. Switches also save
 * the profile immediately, sliders after a short rest or when the page is hidden.
 */
#pragma once

#include "ui/bars/OptionsSlider.h"
#include "ui/screens/Subpanel.h"
#include "ui/toggles/UISlideableToggleBehaviour.h"

/// Sound and voice chat settings.
class SoundOptionsSubpanel final : public Subpanel {
public:
    void OnInit() override;
    void Hide() override;
    RECORD(SoundOptionsSubpanel)

private:
    using Toggle = engine::Handle<ZR_Client::UI::Common::UISlideableToggleBehaviour>;
    using Slider = engine::Handle<OptionsSlider>;
    struct VolumeControl;
    // One row for each switch with its slider; OnToggled() receives the row that changed.
    static const VolumeControl VolumeControls[];

    void OnTick() override;
    void OnToggled(const VolumeControl& row, bool isOn);
    void UpdateVoiceToggles();
    void Save();

    Toggle m_musicEnabledToggle, m_soundEnabledToggle, m_narrationEnabledToggle, m_voiceIncomingEnabledToggle,
        m_voiceOutcomingEnabledToggle;
    Slider m_musicVolumeSlider, m_soundVolumeSlider, m_narrationVolumeSlider, m_voiceIncomingVolumeSlider,
        m_voiceOutcomingVolumeSlider;
    engine::Handle<engine::SceneObject> m_voice; // parent of the voice chat settings

    // Set again by each slider movement and cleared by Save().
    float m_saveDelay = 0; // in seconds; 0 if everything is saved
};
