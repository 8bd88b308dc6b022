#pragma once

#include "base/Clock.h"
#include "battlehost/VoiceRelay.h"
#include "services/voice/VoiceLine.h"
#include "services/voice/VoiceMixer.h"

#include <numbers>

// Simulates voices without microphones.

inline VoiceFrame ToneAt(int32_t frame) {
    VoiceFrame tone;
    const int32_t size = int32_t(tone.Samples.size());
    for (int32_t i = 0; i < size; ++i) {
        const double seconds = double(frame * size + i) / VoiceFrame::Rate;
        tone.Samples[size_t(i)] = int16_t(8000 * std::sin(2 * std::numbers::pi * 440 * seconds));
    }
    return tone;
}

/// A sound card that records whom it hears, and has a microphone with a constant tone, or none. Runs in real time, as
/// sound cards do.
class ToneSound final : public IVoiceSound {
public:
    explicit ToneSound(bool hasMicrophone = true) : m_hasMicrophone(hasMicrophone) {}
    std::string OpenMicrophone(const std::string&) override { return m_hasMicrophone ? "a tone" : ""; }
    std::string OpenSpeakers(const std::string&) override { return "an ear"; }
    void SetRecording(bool isRecording) override {
        if (isRecording && !m_isRecording) m_next = Now();
        m_isRecording = isRecording;
    }
    bool Listen(VoiceFrame& frame) override {
        if (!m_hasMicrophone || !m_isRecording || m_next > Now()) return false;
        ++m_next;
        frame = ToneAt(m_count++);
        return true;
    }
    int32_t Waiting(uint16_t speaker) override { return int32_t(std::max<int64_t>(m_ends[speaker] - Now(), 0)); }
    void Play(uint16_t speaker, const VoiceFrame& frame) override {
        const int64_t begin = std::max(m_ends[speaker], Now());
        m_ends[speaker] = begin + 1;
        if (frame.Loudness() > 0.05f && FramesHeard++ == 0) HeardAt = base::TimeSpan::FromSeconds(double(begin) / 50);
    }
    void Forget(uint16_t speaker) override { m_ends.erase(speaker); }
    std::atomic<int32_t> FramesHeard = 0;
    std::atomic<base::TimeSpan> HeardAt; ///< when the first frame was heard

private:
    static int64_t Now() { return int64_t(base::Clock::Device().Elapsed().TotalSeconds() * 50); }
    const bool m_hasMicrophone;
    bool m_isRecording = false;
    int64_t m_next = 0;
    int32_t m_count = 0;
    std::map<uint16_t, int64_t> m_ends;
};

/// Another player, whose client is on another machine.
struct TonePlayer {
    TonePlayer(VoiceRelay& relay, const std::string& name, const std::string& channel)
        : Mixer(base::Make<VoiceMixer>(Sound, [this](VoicePacket packet) { Line->Say(std::move(packet)); })) {
        const std::string token = relay.MakeLoginToken(name);
        Line = VoiceLine::Open({.Url = VoiceWire::AddressIn(token)},
                               {.OnNote = [this](const VoiceNote& note) { Notes.push_back(note.What); },
                                .OnEnd = [] {},
                                .OnVoice = [mixer = Mixer](VoicePacket packet) { mixer->Put(std::move(packet)); }});
        Line->Say({.What = VoiceNote::Kind::Login, .Text = token});
        Line->Say({.What = VoiceNote::Kind::Join,
                   .Channel = channel,
                   .Text = relay.MakeJoinToken(name, channel),
                   .Transmits = true});
        Mixer->Set({.IsInChannel = true});
    }
    ~TonePlayer() {
        Mixer->End();
        Line->Close();
    }
    const base::Ref<ToneSound> Sound = base::Make<ToneSound>();
    base::Ref<VoiceLine> Line;
    const base::Ref<VoiceMixer> Mixer;
    std::vector<VoiceNote::Kind> Notes;
};
