#pragma once

#include "base/Thread.h"
#include "services/voice/VoiceCodec.h"
#include "services/voice/VoiceWire.h"

/// A microphone, and what voices are heard from. Only the thread of a VoiceMixer uses it.
class IVoiceSound : public base::Object {
public:
    // By their names. Without one it is the usual, which also stands in for one that has gone. They tell which it is
    // now, or nothing.
    virtual std::string OpenMicrophone(const std::string& name) = 0;
    virtual std::string OpenSpeakers(const std::string& name) = 0;
    /// Whether the device of either has gone. Both have to be opened again then.
    virtual bool HasLostDevice() { return false; }
    /// Whether the microphone records. Nothing does before.
    virtual void SetRecording(bool isRecording) = 0;

    /// What the microphone has heard; false while that isn't a whole frame.
    virtual bool Listen(VoiceFrame& frame) = 0;
    /// How many frames of his voice are still to be heard.
    virtual int32_t Waiting(uint16_t speaker) = 0;
    virtual void Play(uint16_t speaker, const VoiceFrame& frame) = 0;
    virtual void Forget(uint16_t speaker) = 0;
    /// The thread ends.
    virtual void Close() {}
};

/// Takes what the microphone hears, and makes heard what others say. It has a thread of its own, since the game's
/// frames may take long. Any other thread may call it.
class VoiceMixer : public base::Object {
public:
    /// Gets the player's voice, packed, on that thread.
    using Send = std::function<void(VoicePacket)>;
    VoiceMixer(base::Ref<IVoiceSound> sound, Send send);
    ~VoiceMixer() override { End(); }
    /// Nothing is sent any more.
    void End();

    struct Settings {
        std::string Microphone, Speakers; ///< names of devices, or the usual ones
        float MicrophoneVolume = 1, SpeakersVolume = 1;
        bool IsMicrophoneMuted = false, AreSpeakersMuted = false;
        bool IsInChannel = false; ///< somebody may hear the player
        std::set<uint16_t> Muted; ///< speakers
        bool operator==(const Settings&) const = default;
    };
    void Set(Settings settings);

    void Put(VoicePacket packet);
    void Forget(uint16_t speaker);

    /// How loud each one is who speaks just now. 0 is the player himself.
    std::map<uint16_t, float> Speaking() const;
    // Which devices are in use.
    std::string Microphone() const;
    std::string Speakers() const;

private:
    struct Voice {
        VoiceStream Stream;
        float Loudness = 0;
        base::TimeSpan LastHeard;
    };
    void Run();
    void Work();
    void Apply(const Settings& settings);
    void Listen();
    void Speak(uint16_t speaker, Voice& voice);

    const base::Ref<IVoiceSound> m_sound;
    const Send m_send;

    // Only its own thread uses these.
    Settings m_applied;
    bool m_isOpen = false;
    base::TimeSpan m_nextCheck; // of the devices
    VoicePacker m_packer;
    std::map<uint16_t, Voice> m_voices;
    uint16_t m_lastNumber = 0;
    int32_t m_silence = 1000; // frames since the player spoke
    float m_loudness = 0;

    mutable std::mutex m_mutex; // guards what follows
    Settings m_settings;
    std::vector<VoicePacket> m_heard;
    std::vector<uint16_t> m_gone;
    std::map<uint16_t, float> m_speaking;
    std::string m_microphone, m_speakers;

    std::atomic<bool> m_isEnding = false;
    base::Ref<base::Thread> m_thread;
};
