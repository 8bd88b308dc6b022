/*
 * Ties five switches and their sliders to the sound manager through one table of member pointers.
 * OnInit() copies the current settings into the controls and then subscribes to them; from then on
 * their events write to the manager. A switch saves the profile at once, while a slider starts a
 * delay that OnTick() counts down and Hide() cuts short. The voice rows depend on each other, so
 * UpdateVoiceToggles() sets which of their controls are enabled.
 */
#include "screens/options/SoundOptionsSubpanel.h"

#include "app/profile/Profile.h"
#include "app/sound/SoundManager.h"
#include "base/Describe.h"
#include "engine/routine/Time.h"

using Sounds = SoundManager;

DESCRIBE(SoundOptionsSubpanel, Base<Subpanel>, m_musicEnabledToggle, m_soundEnabledToggle, m_narrationEnabledToggle,
         m_voiceIncomingEnabledToggle, m_voiceOutcomingEnabledToggle, m_musicVolumeSlider, m_soundVolumeSlider,
         m_narrationVolumeSlider, m_voiceIncomingVolumeSlider, m_voiceOutcomingVolumeSlider, m_voice)

/// A switch with its volume slider.
struct SoundOptionsSubpanel::VolumeControl {
    Toggle SoundOptionsSubpanel::*Toggle;
    Slider SoundOptionsSubpanel::*Slider;
    bool (Sounds::*IsEnabled)() const;
    void (Sounds::*SetEnabled)(bool);
    float (Sounds::*Volume)() const;
    void (Sounds::*SetVolume)(float);
    // The sliders of voice rows are enabled in UpdateVoiceToggles(), not by their own switch
    // alone.
    bool IsVoice = false;
};

// The event handlers keep references to these rows, which works because the table is static and
// outlives the page.
const SoundOptionsSubpanel::VolumeControl SoundOptionsSubpanel::VolumeControls[] = {
    {&SoundOptionsSubpanel::m_musicEnabledToggle, &SoundOptionsSubpanel::m_musicVolumeSlider, &Sounds::MusicEnabled,
     &Sounds::SetMusicEnabled, &Sounds::MusicVolume, &Sounds::SetMusicVolume},
    {&SoundOptionsSubpanel::m_soundEnabledToggle, &SoundOptionsSubpanel::m_soundVolumeSlider, &Sounds::SoundEnabled,
     &Sounds::SetSoundEnabled, &Sounds::SoundVolume, &Sounds::SetSoundVolume},
    {&SoundOptionsSubpanel::m_narrationEnabledToggle, &SoundOptionsSubpanel::m_narrationVolumeSlider,
     &Sounds::NarrationEnabled, &Sounds::SetNarrationEnabled, &Sounds::NarrationVolume, &Sounds::SetNarrationVolume},
    {&SoundOptionsSubpanel::m_voiceIncomingEnabledToggle, &SoundOptionsSubpanel::m_voiceIncomingVolumeSlider,
     &Sounds::VoiceIncomingEnabled, &Sounds::SetVoiceIncomingEnabled, &Sounds::VoiceIncomingVolume,
     &Sounds::SetVoiceIncomingVolume, true},
    {&SoundOptionsSubpanel::m_voiceOutcomingEnabledToggle, &SoundOptionsSubpanel::m_voiceOutcomingVolumeSlider,
     &Sounds::VoiceOutcomingEnabled, &Sounds::SetVoiceOutcomingEnabled, &Sounds::VoiceOutcomingVolume,
     &Sounds::SetVoiceOutcomingVolume, true},
};

void SoundOptionsSubpanel::OnInit() {
    Sounds& sounds = Sounds::Instance();
    for (const VolumeControl& row : VolumeControls) {
        const bool isOn = (sounds.*row.IsEnabled)();
        (this->*row.Toggle)->SetInitialToggleValue(isOn);
        if (!row.IsVoice) (this->*row.Slider)->SetIsEnabled(isOn);
        (this->*row.Slider)->SetValue((sounds.*row.Volume)());
    }
    // A separate loop, so that filling in the values above can't call the handlers, which would
    // write them back and save.
    for (const VolumeControl& row : VolumeControls) {
        m_subscriptions.Add((this->*row.Toggle)->EventToggleStateChanged,
                            [this, &row](bool isOn, auto&) { OnToggled(row, isOn); });
        m_subscriptions.Add((this->*row.Slider)->EventValueChanged, [this, &row](float volume) {
            (Sounds::Instance().*row.SetVolume)(volume);
            constexpr float Pause = 0.3f; // wait until the player stops moving the slider
            // Each movement starts the delay again: with movements at 0 and 0.2 seconds, the
            // profile is saved once, at about 0.5 seconds.
            m_saveDelay = Pause;
        });
    }
    // Comes after the subscriptions: if this switches off speaking, the handler must run to pass
    // that on to the manager.
    UpdateVoiceToggles();
    m_voice->SetActive(bool(BX::Core::SingletonManual<IBattleVoiceController>::Instance()));
}

void SoundOptionsSubpanel::OnToggled(const VolumeControl& row, bool isOn) {
    (Sounds::Instance().*row.SetEnabled)(isOn);
    if (row.IsVoice) {
        UpdateVoiceToggles();
    } else {
        (this->*row.Slider)->SetIsEnabled(isOn);
        (this->*row.Toggle)->SetInitialToggleValue(isOn); // skips the animation
    }
    Save();
}

/// Players who have muted their team can't speak to it either.
void SoundOptionsSubpanel::UpdateVoiceToggles() {
    // Example: both switches are on and the player turns off listening. The speaking slider is
    // first left enabled, then the last line turns off speaking, and the nested call disables the
    // slider. It ends there, as the switch is already off.
    const bool isListening = m_voiceIncomingEnabledToggle->Toggled();
    m_voiceOutcomingEnabledToggle->SetIsEnabled(isListening);
    m_voiceIncomingVolumeSlider->SetIsEnabled(isListening);
    m_voiceOutcomingVolumeSlider->SetIsEnabled(m_voiceOutcomingEnabledToggle->Toggled());
    // If this switches the toggle off, its event calls this function again, which updates the slider.
    if (!isListening) m_voiceOutcomingEnabledToggle->SetInitialToggleValue(false);
}

// ---- Saving changes soon, in case the game is killed

void SoundOptionsSubpanel::OnTick() {
    // The first test keeps an idle page, with a delay of 0, from saving on every tick.
    if (m_saveDelay > 0 && (m_saveDelay -= engine::Time::RealFrameTime()) <= 0) Save();
}

void SoundOptionsSubpanel::Hide() {
    // Saves a slider change made less than 0.3 seconds before the page closes.
    if (m_saveDelay > 0) Save();
    Subpanel::Hide();
}

void SoundOptionsSubpanel::Save() {
    // A save caused by a switch also covers a waiting slider change, so the delay ends here.
    m_saveDelay = 0;
    Profile::Instance().Save();
}
