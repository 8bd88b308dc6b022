#include "services/voice/VoiceSoundCard.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alext.h>

// ---- Available devices

/// Parses a list of null-terminated names that ends with an empty one, and puts the default device first.
static std::vector<std::string> ParseDeviceNames(const ALCchar* names, const ALCchar* defaultName) {
    std::vector<std::string> devices;
    for (; names && *names; names += devices.back().size() + 1) devices.emplace_back(names);
    if (const auto first = defaultName ? std::ranges::find(devices, defaultName) : devices.end();
        first != devices.end())
        std::rotate(devices.begin(), first, first + 1);
    return devices;
}
std::vector<std::string> VoiceSoundCard::Microphones() {
    return ParseDeviceNames(alcGetString(nullptr, ALC_CAPTURE_DEVICE_SPECIFIER),
                            alcGetString(nullptr, ALC_CAPTURE_DEFAULT_DEVICE_SPECIFIER));
}
std::vector<std::string> VoiceSoundCard::OutputDevices() {
    return ParseDeviceNames(alcGetString(nullptr, ALC_ALL_DEVICES_SPECIFIER),
                            alcGetString(nullptr, ALC_DEFAULT_ALL_DEVICES_SPECIFIER));
}

void VoiceSoundCard::Close() {
    if (m_microphone) alcCaptureCloseDevice(std::exchange(m_microphone, nullptr));
    CloseOutputDevice();
}

static bool IsConnected(ALCdevice* device) {
    ALCint isConnected = ALC_FALSE;
    if (device) alcGetIntegerv(device, ALC_CONNECTED, 1, &isConnected);
    return isConnected == ALC_TRUE;
}
bool VoiceSoundCard::HasLostMicrophone() { return m_hadMicrophone && !IsConnected(m_microphone); }
bool VoiceSoundCard::HasLostOutputDevice() { return m_hadOutputDevice && !IsConnected(m_outputDevice); }

// ---- The microphone

std::string VoiceSoundCard::OpenMicrophone(const std::string& name) {
    if (m_microphone) alcCaptureCloseDevice(m_microphone);
    const auto open = [](const char* device) {
        return alcCaptureOpenDevice(device, VoiceFrame::Rate, AL_FORMAT_MONO16, VoiceFrame::Rate / 4);
    };
    m_microphone = name.empty() ? nullptr : open(name.c_str());
    if (!m_microphone) m_microphone = open(nullptr);
    m_hadMicrophone |= bool(m_microphone);
    if (m_microphone && m_isRecording) alcCaptureStart(m_microphone);
    return m_microphone ? alcGetString(m_microphone, ALC_CAPTURE_DEVICE_SPECIFIER) : "";
}

void VoiceSoundCard::SetRecording(bool isRecording) {
    if (std::exchange(m_isRecording, isRecording) == isRecording || !m_microphone) return;
    isRecording ? alcCaptureStart(m_microphone) : alcCaptureStop(m_microphone);
}

bool VoiceSoundCard::ReadMicrophone(VoiceFrame& frame) {
    ALCint waiting = 0;
    if (m_microphone) alcGetIntegerv(m_microphone, ALC_CAPTURE_SAMPLES, 1, &waiting);
    if (waiting < ALCint(frame.Samples.size())) return false;
    alcCaptureSamples(m_microphone, frame.Samples.data(), ALCsizei(frame.Samples.size()));
    return true;
}

// ---- The voices of others. A speaker is a person.

void VoiceSoundCard::CloseOutputDevice() {
    if (!m_context) return;
    while (!m_sources.empty()) RemoveSpeaker(m_sources.begin()->first);
    alcSetThreadContext(nullptr);
    alcDestroyContext(std::exchange(m_context, nullptr));
    alcCloseDevice(std::exchange(m_outputDevice, nullptr));
}

std::string VoiceSoundCard::OpenOutputDevice(const std::string& name) {
    CloseOutputDevice();
    m_outputDevice = name.empty() ? nullptr : alcOpenDevice(name.c_str());
    if (!m_outputDevice) m_outputDevice = alcOpenDevice(nullptr);
    if (!m_outputDevice) return "";
    m_hadOutputDevice = true;
    m_context = alcCreateContext(m_outputDevice, nullptr);
    alcSetThreadContext(m_context); // only for this thread: the game's other sounds use another context
    return alcGetString(m_outputDevice, ALC_ALL_DEVICES_SPECIFIER);
}

int32_t VoiceSoundCard::QueuedFrames(uint16_t speaker) {
    const auto source = m_sources.find(speaker);
    if (source == m_sources.end()) return 0;
    ALint queued = 0, processed = 0;
    alGetSourcei(source->second, AL_BUFFERS_QUEUED, &queued);
    alGetSourcei(source->second, AL_BUFFERS_PROCESSED, &processed);
    return queued - processed;
}

void VoiceSoundCard::Play(uint16_t speaker, const VoiceFrame& frame) {
    if (!m_context) return;
    const auto [entry, isNew] = m_sources.try_emplace(speaker);
    if (isNew) alGenSources(1, &entry->second);
    const ALuint source = entry->second;
    ALint processedCount = 0;
    alGetSourcei(source, AL_BUFFERS_PROCESSED, &processedCount);
    for (ALuint old; processedCount > 0; --processedCount) { // old buffers would be played again after a pause
        alSourceUnqueueBuffers(source, 1, &old);
        alDeleteBuffers(1, &old);
    }
    ALuint buffer = 0;
    alGenBuffers(1, &buffer);
    alBufferData(buffer, AL_FORMAT_MONO16, frame.Samples.data(), sizeof frame.Samples, VoiceFrame::Rate);
    alSourceQueueBuffers(source, 1, &buffer);
    ALint state = 0;
    alGetSourcei(source, AL_SOURCE_STATE, &state);
    if (state != AL_PLAYING) alSourcePlay(source);
}

void VoiceSoundCard::RemoveSpeaker(uint16_t speaker) {
    const auto source = m_sources.find(speaker);
    if (source == m_sources.end()) return;
    alSourceStop(source->second);
    ALint queued = 0;
    alGetSourcei(source->second, AL_BUFFERS_QUEUED, &queued);
    std::vector<ALuint> buffers(queued);
    alSourceUnqueueBuffers(source->second, queued, buffers.data());
    alDeleteSources(1, &source->second);
    alDeleteBuffers(queued, buffers.data());
    m_sources.erase(source);
}
