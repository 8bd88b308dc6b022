#pragma once

#include "base/Thread.h"
#include "services/voice/VoiceCodec.h"
#include "services/voice/VoiceWire.h"

/// A microphone and an output device. Used only by the thread of a VoiceMixer.
class IVoiceAudio : public base::Object {
public:
    // These open a device by name, or the default one if the name is empty or the device isn't available. They return
    // the name of the open device, or an empty text.
    virtual std::string OpenMicrophone(const std::string& name) = 0;
    virtual std::string OpenOutputDevice(const std::string& name) = 0;
    // True if the device was disconnected, until another one is open.
    virtual bool HasLostMicrophone() { return false; }
    virtual bool HasLostOutputDevice() { return false; }
    /// Starts or stops recording. The microphone is off by default.
    virtual void SetRecording(bool isRecording) = 0;

    /// Reads a frame from the microphone. False if there isn't a whole frame yet.
    virtual bool ReadMicrophone(VoiceFrame& frame) = 0;
    /// The number of frames of this speaker that are still to be played.
    virtual int32_t QueuedFrames(uint16_t speaker) = 0;
    virtual void Play(uint16_t speaker, const VoiceFrame& frame) = 0;
    virtual void RemoveSpeaker(uint16_t speaker) = 0;
    /// Called when the thread ends.
    virtual void Close() {}
};

/// Sends the recorded voice and plays the voices of others. It has its own thread, because frames of the game can take
/// long. Any thread can call it. It runs until End is called.
class VoiceMixer : public base::Object {
public:
    /// Receives the player's encoded voice, on the mixer's thread.
    using Send = std::function<void(VoicePacket)>;
    VoiceMixer(base::Ref<IVoiceAudio> sound, Send send);
    /// Nothing is sent after this. If the sound server doesn't answer, the devices are closed later.
    void End();

    struct Settings {
        std::string Microphone, OutputDevice; ///< device names, or empty for the default devices
        float MicrophoneVolume = 1, OutputVolume = 1;
        bool IsMicrophoneMuted = false, IsOutputMuted = false;
        bool IsTransmitting = false; ///< the player's voice is sent to a channel
        std::set<uint16_t> Muted;    ///< IDs of speakers
        bool operator==(const Settings&) const = default;
    };
    void Set(Settings settings);

    void AddPacket(VoicePacket packet);
    void RemoveSpeaker(uint16_t speaker);

    /// The loudness of everyone who is speaking now, by ID. 0 is the local player.
    std::map<uint16_t, float> SpeakerLoudness() const;
    // The names of the devices in use.
    std::string Microphone() const;
    std::string OutputDevice() const;

private:
    struct Voice {
        VoiceJitterBuffer Stream;
        float Loudness = 0;
        base::TimeSpan LastPacketTime;
    };
    void Run();
    void ProcessAudio();
    void Apply(const Settings& settings);
    void SendMicrophone();
    void PlayVoice(uint16_t speaker, Voice& voice);

    const base::Ref<IVoiceAudio> m_sound;
    const Send m_send;

    // Used only by the mixer's own thread.
    Settings m_applied;
    bool m_areDevicesOpen = false;
    base::TimeSpan m_nextCheck; // when the devices are checked next
    VoiceEncoder m_encoder;
    std::map<uint16_t, Voice> m_voices;
    uint16_t m_frameNumber = 0;    // of the last recorded frame
    int32_t m_silentFrames = 1000; // frames since the player last spoke
    float m_loudness = 0;          // of the player

    mutable std::mutex m_mutex; // guards the members below
    Settings m_settings;
    std::vector<VoicePacket> m_receivedPackets;
    std::vector<uint16_t> m_removedSpeakers;
    std::map<uint16_t, float> m_speakerLoudness;
    std::string m_microphone, m_outputDevice;

    std::mutex m_sendMutex; // guards m_canSend, and is held while something is sent
    bool m_canSend = true;
    std::atomic<bool> m_isEnding = false;
    base::Ref<base::Thread> m_thread;
};
