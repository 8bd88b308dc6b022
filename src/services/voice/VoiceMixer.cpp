/*
 * Records, sends, receives and plays voices on a thread of its own, which repeats ProcessAudio
 * about every 5 ms. Other threads only leave settings, packets and removed speakers under m_mutex,
 * and read back loudness and device names. Each pass takes these over in one go, applies changed
 * settings, feeds the packets to the speakers' streams, sends the microphone's frames and tops up
 * the output. The sound devices are used only by this thread, which also closes them after End.
 */
#include "services/voice/VoiceMixer.h"

#include "base/Clock.h"
#include "logging/AotLog.h"

VoiceMixer::VoiceMixer(base::Ref<IVoiceAudio> sound, Send send) : m_sound(std::move(sound)), m_send(std::move(send)) {
    m_thread = base::Thread::Start("voices", [self = base::Ref(this)] { self->Run(); });
}
// Once this returns, m_send isn't called again, even if the wait timed out and the thread is still
// running: taking m_sendMutex waits for a call in progress, and later frames find m_canSend false.
// The thread holds its own reference to the mixer, so a late end is no problem for its lifetime.
void VoiceMixer::End() {
    constexpr std::chrono::milliseconds MaxWait(200); // usually, the thread ends within a few milliseconds
    m_isEnding = true;
    m_thread->Join(MaxWait);
    const std::lock_guard guard(m_sendMutex);
    m_canSend = false;
}

// ---- Called by other threads

void VoiceMixer::Set(Settings settings) {
    const std::lock_guard guard(m_mutex);
    m_settings = std::move(settings);
}
void VoiceMixer::AddPacket(VoicePacket packet) {
    const std::lock_guard guard(m_mutex);
    m_receivedPackets.push_back(std::move(packet));
}
void VoiceMixer::RemoveSpeaker(uint16_t speaker) {
    const std::lock_guard guard(m_mutex);
    m_removedSpeakers.push_back(speaker);
}
std::map<uint16_t, float> VoiceMixer::SpeakerLoudness() const {
    const std::lock_guard guard(m_mutex);
    return m_speakerLoudness;
}
std::string VoiceMixer::Microphone() const {
    const std::lock_guard guard(m_mutex);
    return m_microphone;
}
std::string VoiceMixer::OutputDevice() const {
    const std::lock_guard guard(m_mutex);
    return m_outputDevice;
}

// ---- The mixer's thread

void VoiceMixer::Run() {
    while (!m_isEnding) {
        try {
            ProcessAudio();
        } catch (const base::Exception&) {
            Aldermoor::Logging::AotLog::Error(std::current_exception(), "Failed to process voice audio.");
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    m_sound->Close();
}

/// Opens only the devices that have changed, because opening the output device interrupts all voices.
void VoiceMixer::Apply(const Settings& settings) {
    const bool isFirst = !std::exchange(m_areDevicesOpen, true);
    std::optional<std::string> microphone, outputDevice;
    // Compares with the previous settings, so m_applied must not be replaced until both devices
    // have been handled.
    if (isFirst || m_sound->HasLostMicrophone() || settings.Microphone != m_applied.Microphone)
        microphone = m_sound->OpenMicrophone(settings.Microphone);
    if (isFirst || m_sound->HasLostOutputDevice() || settings.OutputDevice != m_applied.OutputDevice)
        outputDevice = m_sound->OpenOutputDevice(settings.OutputDevice);
    m_applied = settings;
    m_sound->SetRecording(m_applied.IsTransmitting && !m_applied.IsMicrophoneMuted);
    // Locked only now, because opening devices can take a while and would block the threads that
    // call Set or AddPacket.
    const std::lock_guard guard(m_mutex);
    if (microphone) m_microphone = *microphone;
    if (outputDevice) m_outputDevice = *outputDevice;
}

void VoiceMixer::ProcessAudio() {
    std::unique_lock guard(m_mutex);
    const Settings settings = m_settings;
    const auto packets = std::exchange(m_receivedPackets, {});
    const auto removedSpeakers = std::exchange(m_removedSpeakers, {});
    guard.unlock();

    const base::TimeSpan now = base::Clock::Device().Elapsed();
    const bool isCheckDue = now > m_nextCheck;
    if (isCheckDue) m_nextCheck = now + std::chrono::seconds(1);
    // The check once a second calls Apply even with unchanged settings, which is how a lost device
    // is noticed and reopened.
    if (!m_areDevicesOpen || isCheckDue || settings != m_applied) Apply(settings);
    for (const VoicePacket& packet : packets) {
        Voice& voice = m_voices[packet.Speaker];
        voice.LastPacketTime = now;
        voice.Stream.AddPacket(packet.Number, packet.Sound);
    }
    // Comes after the packets, or one from the same batch would create the speaker's voice again.
    for (const uint16_t speaker : removedSpeakers) {
        m_voices.erase(speaker);
        m_sound->RemoveSpeaker(speaker);
    }
    SendMicrophone();
    std::map<uint16_t, float> speaking;
    if (m_loudness > 0) speaking[0] = m_loudness; // the local player
    for (auto& [speaker, voice] : m_voices) {
        PlayVoice(speaker, voice);
        constexpr base::TimeSpan Pause = std::chrono::milliseconds(300); // after the last packet
        // A speaker whose packets haven't been decoded yet still has a loudness of 0, and the
        // minimum makes them count as speaking.
        if (voice.LastPacketTime + Pause > now) speaking[speaker] = std::max(voice.Loudness, 0.001f); // 0: not speaking
    }
    guard.lock();
    m_speakerLoudness = std::move(speaking);
}

/// Sends only speech, and a moment of silence after it.
void VoiceMixer::SendMicrophone() {
    constexpr float MinSpeechLoudness = 0.01f;
    constexpr int32_t MaxSilentFrames = 20;
    if (!m_applied.IsTransmitting || m_applied.IsMicrophoneMuted) {
        // Starts as if after a long silence, so that nothing is sent after unmuting until a frame
        // is loud enough.
        m_silentFrames = MaxSilentFrames;
        m_loudness = 0;
        return;
    }
    for (VoiceFrame frame; m_sound->ReadMicrophone(frame);) {
        frame.Amplify(m_applied.MicrophoneVolume);
        m_loudness = frame.Loudness();
        m_silentFrames = m_loudness > MinSpeechLoudness ? 0 : m_silentFrames + 1;
        ++m_frameNumber; // also in pauses, or listeners would drop the next packets as too late
        // The first 19 silent frames, 380 ms at 20 ms each, are still sent, and the 20th is the
        // first to be held back. A louder frame sets the count to 0 and sending resumes at once.
        if (m_silentFrames >= MaxSilentFrames) {
            m_loudness = 0;
            continue;
        }
        VoicePacket packet{.Number = m_frameNumber, .Sound = m_encoder.Encode(frame)};
        const std::lock_guard guard(m_sendMutex);
        if (m_canSend) m_send(std::move(packet));
    }
}

void VoiceMixer::PlayVoice(uint16_t speaker, Voice& voice) {
    constexpr int32_t MaxQueuedFrames = 2;
    // Clearing the stream discards what was said while muted, so it isn't played late after
    // unmuting.
    if (m_applied.IsOutputMuted || m_applied.Muted.contains(speaker)) return voice.Stream.Clear();
    VoiceFrame frame;
    // The queue is checked first, because PopFrame uses up a frame even if it can't be played yet.
    // Two frames are 40 ms of sound, enough to bridge several passes without adding much delay.
    while (m_sound->QueuedFrames(speaker) < MaxQueuedFrames && voice.Stream.PopFrame(frame)) {
        voice.Loudness = frame.Loudness();
        frame.Amplify(m_applied.OutputVolume);
        m_sound->Play(speaker, frame);
    }
}
