#pragma once

#include "services/voice/VoiceMixer.h"

#include <AL/alc.h>

/// The sound card, accessed through OpenAL. The game's other sounds use another OpenAL context. A speaker is a person,
/// not a device.
class VoiceSoundCard final : public IVoiceAudio {
public:
    /// The available devices, the default one first. This takes a moment.
    static std::vector<std::string> Microphones();
    static std::vector<std::string> OutputDevices();

    std::string OpenMicrophone(const std::string& name) override;
    std::string OpenOutputDevice(const std::string& name) override;
    bool HasLostMicrophone() override;
    bool HasLostOutputDevice() override;
    void SetRecording(bool isRecording) override;
    bool ReadMicrophone(VoiceFrame& frame) override;
    int32_t QueuedFrames(uint16_t speaker) override;
    void Play(uint16_t speaker, const VoiceFrame& frame) override;
    void RemoveSpeaker(uint16_t speaker) override;
    void Close() override;

private:
    void CloseOutputDevice();

    ALCdevice* m_microphone = nullptr;
    bool m_isRecording = false, m_hadMicrophone = false, m_hadOutputDevice = false;
    ALCdevice* m_outputDevice = nullptr;
    ALCcontext* m_context = nullptr;
    std::map<uint16_t, uint32_t> m_sources; // by ID of the person who speaks
};
