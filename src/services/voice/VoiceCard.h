#pragma once

#include "services/voice/VoiceMixer.h"

struct ALCcontext_struct;
struct ALCdevice_struct;

/// The sound card, accessed through OpenAL. The game's other sounds use a separate device.
class VoiceCard final : public IVoiceSound {
public:
    /// The available devices, the default one first. This takes a moment.
    static std::vector<std::string> Microphones();
    static std::vector<std::string> AllSpeakers();

    std::string OpenMicrophone(const std::string& name) override;
    std::string OpenSpeakers(const std::string& name) override;
    bool HasLostDevice() override;
    void SetRecording(bool isRecording) override;
    bool Listen(VoiceFrame& frame) override;
    int32_t Waiting(uint16_t speaker) override;
    void Play(uint16_t speaker, const VoiceFrame& frame) override;
    void Forget(uint16_t speaker) override;
    void Close() override;

private:
    void CloseSpeakers();

    ALCdevice_struct* m_microphone = nullptr;
    bool m_isRecording = false, m_hadMicrophone = false, m_hadSpeakers = false;
    ALCdevice_struct* m_speakers = nullptr;
    ALCcontext_struct* m_context = nullptr;
    std::map<uint16_t, uint32_t> m_sources; // by ID of the speaker
};
