#include "screens/options/SoundOptionsSubpanel.h"

#include "app/profile/Profile.h"
#include "app/sound/SoundManager.h"
#include "base/Describe.h"
#include "engine/routine/Time.h"

using Options = SoundOptionsSubpanel;
using Sounds = SoundManager;

DESCRIBE(SoundOptionsSubpanel, Base<Subpanel>, m_musicEnabledToggle, m_soundEnabledToggle, m_narrationEnabledToggle,
         m_voiceIncomingEnabledToggle, m_voiceOutcomingEnabledToggle, m_musicVolumeSlider, m_soundVolumeSlider,
         m_narrationVolumeSlider, m_voiceIncomingVolumeSlider, m_voiceOutcomingVolumeSlider, m_voice)

/// A switch with its volume slider.
struct Options::VolumeControl {
    Toggle Options::*Toggle;
    Slider Options::*Slider;
    bool (Sounds::*IsEnabled)() const;
    void (Sounds::*SetEnabled)(bool);
    float (Sounds::*Volume)() const;
    void (Sounds::*SetVolume)(float);
    bool IsVoice = false;
};

const Options::VolumeControl Options::VolumeControls[] = {
    {&Options::m_musicEnabledToggle, &Options::m_musicVolumeSlider, &Sounds::MusicEnabled, &Sounds::SetMusicEnabled,
     &Sounds::MusicVolume, &Sounds::SetMusicVolume},
    {&Options::m_soundEnabledToggle, &Options::m_soundVolumeSlider, &Sounds::SoundEnabled, &Sounds::SetSoundEnabled,
     &Sounds::SoundVolume, &Sounds::SetSoundVolume},
    {&Options::m_narrationEnabledToggle, &Options::m_narrationVolumeSlider, &Sounds::NarrationEnabled,
     &Sounds::SetNarrationEnabled, &Sounds::NarrationVolume, &Sounds::SetNarrationVolume},
    {&Options::m_voiceIncomingEnabledToggle, &Options::m_voiceIncomingVolumeSlider, &Sounds::VoiceIncomingEnabled,
     &Sounds::SetVoiceIncomingEnabled, &Sounds::VoiceIncomingVolume, &Sounds::SetVoiceIncomingVolume, true},
    {&Options::m_voiceOutcomingEnabledToggle, &Options::m_voiceOutcomingVolumeSlider, &Sounds::VoiceOutcomingEnabled,
     &Sounds::SetVoiceOutcomingEnabled, &Sounds::VoiceOutcomingVolume, &Sounds::SetVoiceOutcomingVolume, true},
};

void Options::OnInit() {
    Sounds& sounds = Sounds::Instance();
    for (const VolumeControl& row : VolumeControls) {
        const bool isOn = (sounds.*row.IsEnabled)();
        (this->*row.Toggle)->SetInitialToggleValue(isOn);
        if (!row.IsVoice) (this->*row.Slider)->SetIsEnabled(isOn);
        (this->*row.Slider)->SetValue((sounds.*row.Volume)());
    }
    for (const VolumeControl& row : VolumeControls) {
        m_subscriptions.Add((this->*row.Toggle)->EventToggleStateChanged,
                            [this, &row](bool isOn, auto&) { OnToggled(row, isOn); });
        m_subscriptions.Add((this->*row.Slider)->EventValueChanged, [this, &row](float volume) {
            (Sounds::Instance().*row.SetVolume)(volume);
            constexpr float Pause = 0.3f; // wait until the player stops moving the slider
            m_saveDelay = Pause;
        });
    }
    UpdateVoiceToggles();
    m_voice->SetActive(bool(BX::Core::SingletonManual<IBattleVoiceController>::Instance()));
}

void Options::OnToggled(const VolumeControl& row, bool isOn) {
    (Sounds::Instance().*row.SetEnabled)(isOn);
    if (row.IsVoice) {
        UpdateVoiceToggles();
    } else {
        (this->*row.Slider)->SetIsEnabled(isOn);
        (this->*row.Toggle)->SetInitialToggleValue(isOn);
    }
    Save();
}

/// Players who have muted their team can't speak to it either.
void Options::UpdateVoiceToggles() {
    const bool isListening = m_voiceIncomingEnabledToggle->Toggled();
    m_voiceIncomingEnabledToggle->SetIsEnabled(true);
    m_voiceOutcomingEnabledToggle->SetIsEnabled(isListening);
    m_voiceIncomingVolumeSlider->SetIsEnabled(isListening);
    m_voiceOutcomingVolumeSlider->SetIsEnabled(m_voiceOutcomingEnabledToggle->Toggled());
    if (!isListening) m_voiceOutcomingEnabledToggle->SetInitialToggleValue(false);
}

// ---- Saving changes soon, in case the game is killed

void Options::OnTick() {
    if (m_saveDelay > 0 && (m_saveDelay -= engine::Time::RealFrameTime()) <= 0) Save();
}

void Options::Hide() {
    if (m_saveDelay > 0) Save();
    Subpanel::Hide();
}

void Options::Save() {
    m_saveDelay = 0;
    Profile::Instance().Save();
}
