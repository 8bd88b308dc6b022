/*
 * Replaces the sound hardware and the remote players in voice tests. ToneSound hands out a
 * generated tone at the pace of a real microphone and tracks, for each speaker, when the queued
 * sound would end. TonePlayer joins such a device to a relay: its mixer turns recorded frames into
 * packets for the connection, and packets from the connection go back to the mixer.
 */
#pragma once

#include "base/Clock.h"
#include "battlehost/VoiceRelay.h"
#include "services/voice/VoiceConnection.h"
#include "services/voice/VoiceMixer.h"

#include <numbers>

inline VoiceFrame MakeToneFrame(int32_t frame) {
    VoiceFrame tone;
    const int32_t size = int32_t(tone.Samples.size());
    for (int32_t i = 0; i < size; ++i) {
        // Time continues from frame to frame, so the sine wave has no jump where two frames meet.
        const double seconds = double(frame * size + i) / VoiceFrame::Rate;
        tone.Samples[size_t(i)] = int16_t(8000 * std::sin(2 * std::numbers::pi * 440 * seconds));
    }
    return tone;
}

/// A simulated sound card that counts the audible frames it plays. Its optional microphone records a constant tone. It
/// runs in real time, as sound cards do.
class ToneSound final : public IVoiceAudio {
public:
    explicit ToneSound(bool hasMicrophone = true) : m_hasMicrophone(hasMicrophone) {}
    std::string OpenMicrophone(const std::string&) override {
        ++MicrophoneOpenings;
        return m_hasMicrophone ? "a tone" : "";
    }
    std::string OpenOutputDevice(const std::string&) override {
        ++OutputDeviceOpenings;
        return "an ear";
    }
    bool HasLostMicrophone() override { return IsMicrophoneUnplugged; }
    void SetRecording(bool isRecording) override {
        // Recording starts at the present, so a pause leaves no backlog. Repeated calls with true
        // don't move the schedule.
        if (isRecording && !m_isRecording) m_nextFrameTime = Now();
        m_isRecording = isRecording;
    }
    bool ReadMicrophone(VoiceFrame& frame) override {
        if (!m_hasMicrophone || !m_isRecording || m_nextFrameTime > Now()) return false;
        // Advances by one frame instead of jumping to Now(), so a late reader catches up: if frame
        // 100 is due at time 103, four calls in a row succeed.
        ++m_nextFrameTime;
        frame = MakeToneFrame(m_recordedFrames++);
        return true;
    }
    int32_t QueuedFrames(uint16_t speaker) override {
        return int32_t(std::max<int64_t>(m_playbackEnds[speaker] - Now(), 0));
    }
    void Play(uint16_t speaker, const VoiceFrame& frame) override {
        // Queued sound delays the frame: if the speaker's queue ends at 105 and it is 103, the
        // frame plays from 105 to 106. With an end of 90, it starts at 103.
        const int64_t begin = std::max(m_playbackEnds[speaker], Now());
        m_playbackEnds[speaker] = begin + 1;
        // Silent frames aren't counted. The time is stored when the count leaves 0, so resetting
        // FramesHeard to 0 also arms FirstHeardTime again.
        if (frame.Loudness() > 0.05f && FramesHeard++ == 0)
            FirstHeardTime = base::TimeSpan::FromSeconds(double(begin) / 50);
    }
    void RemoveSpeaker(uint16_t speaker) override { m_playbackEnds.erase(speaker); }
    std::atomic<bool> IsMicrophoneUnplugged = false;
    std::atomic<int32_t> MicrophoneOpenings = 0, OutputDeviceOpenings = 0;
    std::atomic<int32_t> FramesHeard = 0;
    std::atomic<base::TimeSpan> FirstHeardTime; ///< when the first frame was heard

private:
    /// Returns the time in voice frames, of which there are 50 per second.
    static int64_t Now() { return int64_t(base::Clock::Device().Elapsed().TotalSeconds() * 50); }
    const bool m_hasMicrophone;
    bool m_isRecording = false;
    int64_t m_nextFrameTime = 0;
    int32_t m_recordedFrames = 0;
    std::map<uint16_t, int64_t> m_playbackEnds;
};

/// Simulates another player, whose client is on another machine.
struct TonePlayer {
    TonePlayer(VoiceRelay& relay, const std::string& name, const std::string& channel)
        : Mixer(base::Make<VoiceMixer>(Sound, [this](VoicePacket packet) { Connection->Send(std::move(packet)); })) {
        const std::string token = relay.MakeLoginToken(name);
        Connection = VoiceConnection::Open(
            {.Url = VoiceProtocol::RelayAddress(token)},
            {.OnControlMessage = [](const VoiceControlMessage&) {},
             .OnEnd = [] {},
             .OnVoice = [mixer = Mixer](VoicePacket packet) { mixer->AddPacket(std::move(packet)); }});
        Connection->Send({.What = VoiceControlMessage::Kind::Login, .Text = token});
        Connection->Send({.What = VoiceControlMessage::Kind::Join,
                          .Channel = channel,
                          .Text = relay.MakeJoinToken(name, channel),
                          .Transmits = true});
        // Transmission starts last, since the mixer's callback uses Connection, which is null
        // until Open() has returned.
        Mixer->Set({.IsTransmitting = true});
    }
    ~TonePlayer() {
        Mixer->End();
        Connection->Close();
    }
    // Must be declared before Mixer, whose initializer uses it.
    const base::Ref<ToneSound> Sound = base::Make<ToneSound>();
    base::Ref<VoiceConnection> Connection;
    const base::Ref<VoiceMixer> Mixer;
};
