#include "engine/audio/Speakers.h"

#include "base/ThreadPool.h"
#include "engine/audio/AudioSource.h"
#include "engine/device/Folders.h"
#include "engine/scene/SceneObject.h"

#include <future>
#include <unordered_map>

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <dlfcn.h>

namespace engine {

namespace {
/// Converts coordinates: in OpenAL, -z points forward.
struct OpenAlVector {
    explicit OpenAlVector(Vector3f point) : Parts{point.X, point.Y, -point.Z} {}
    float Parts[3];
};

struct CloseDevice {
    void operator()(ALCdevice* device) const { alcCloseDevice(device); }
};
struct EndContext {
    void operator()(ALCcontext* context) const {
        alcSetThreadContext(nullptr);
        alcDestroyContext(context);
    }
};

void Ignore(const char* /*file*/, int /*line*/, const char* /*function*/, int /*error*/, const char* /*format*/, ...) {}

/// If there is no sound card, the audio libraries would fill the terminal with messages about it.
void SilenceLibraries() {
    setenv("ALSOFT_LOGLEVEL", "0", 0);
    void* const library = dlopen("libasound.so.2", RTLD_LAZY); // never closed, since OpenAL uses it too
    const auto set =
        library ? reinterpret_cast<int (*)(decltype(&Ignore))>(dlsym(library, "snd_lib_error_set_handler")) : nullptr;
    if (set) set(&Ignore);
}

ALCdevice* OpenDevice(Speakers::Kind kind) {
    if (kind == Speakers::Kind::Device) {
        setenv("ALSOFT_CONF", (Folders::Content / "openal.conf").c_str(), 0);
        SilenceLibraries();
        return alcOpenDevice(nullptr);
    }
    const auto open =
        reinterpret_cast<LPALCLOOPBACKOPENDEVICESOFT>(alcGetProcAddress(nullptr, "alcLoopbackOpenDeviceSOFT"));
    return open ? open(nullptr) : nullptr;
}
}

struct Speakers::State {
    struct Voice {
        ALuint Source = 0;
        /// AudioSource::StartCount when this voice began. If the source has another number now, it was restarted.
        uint32_t StartCount = 0;
    };
    /// A sound that fades out, or plays to its end, after its source has stopped.
    struct Ending {
        ALuint Source = 0;
        std::optional<float> SecondsLeft; // of the fade; not set: until the end of the clip
        bool IsOver() const {
            ALint state = AL_STOPPED;
            alGetSourcei(Source, AL_SOURCE_STATE, &state);
            return SecondsLeft ? *SecondsLeft <= 0 : state != AL_PLAYING;
        }
        void Fade(float seconds) {
            if (!SecondsLeft) return;
            const float left = std::max(*SecondsLeft - seconds, 0.0f);
            ALfloat volume = 0;
            alGetSourcef(Source, AL_GAIN, &volume);
            alSourcef(Source, AL_GAIN, volume * left / *SecondsLeft);
            SecondsLeft = left;
        }
    };
    struct Buffer {
        base::Weak<const AudioClip> Clip;
        ALuint Name = 0;
        std::future<std::vector<int16_t>> Samples; // valid until the buffer is created
    };

    explicit State(Kind kind) : Device(OpenDevice(kind)) {
        if (!Device) return;
        constexpr ALCint mixed[] = {
            ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_SHORT_SOFT, ALC_FREQUENCY, 44100, 0};
        Context.reset(alcCreateContext(Device.get(), kind == Kind::Mixed ? mixed : nullptr));
        // Only for this thread: the global context is guarded by a lock, which the voice chat holds while it looks for
        // devices. This takes many seconds if the sound server hangs.
        alcSetThreadContext(Context.get());
        alDistanceModel(AL_NONE); // each source computes its own volume
    }
    ~State() {
        for (const auto& [id, voice] : Voices) alDeleteSources(1, &voice.Source);
        for (const Ending& ending : Endings) alDeleteSources(1, &ending.Source);
        for (const auto& [id, buffer] : Buffers) alDeleteBuffers(1, &buffer.Name);
    }

    /// Returns the answer to the previous call. Asks on another thread, since the answer can take long, too.
    bool HasLostDevice() {
        if (IsConnected.valid() && IsConnected.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
            return false;
        const bool isLost = IsConnected.valid() && !IsConnected.get();
        std::packaged_task<bool()> ask([device = Device.get()] {
            ALCint isConnected = ALC_TRUE; // stays if the device has been closed in the meantime
            alcGetIntegerv(device, ALC_CONNECTED, 1, &isConnected);
            return bool(isConnected);
        });
        IsConnected = ask.get_future();
        base::ThreadPool::Post(std::move(ask));
        return isLost;
    }

    /// Returns 0 while the clip is being decoded. Long clips are decoded in the background, so as not to delay the
    /// frame, and start a moment later.
    ALuint BufferOf(const AudioClip& clip) {
        Buffer& buffer = Buffers[clip.Id()];
        if (buffer.Name) return buffer.Name;
        if (!buffer.Samples.valid()) {
            buffer.Clip = base::Weak<const AudioClip>(&clip);
            buffer.Samples = Unpack(clip);
        }
        if (buffer.Samples.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return 0;
        const std::vector<int16_t> samples = buffer.Samples.get();
        alGenBuffers(1, &buffer.Name);
        alBufferData(buffer.Name, clip.ChannelCount() == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, samples.data(),
                     ALsizei(samples.size() * sizeof samples[0]), clip.Rate());
        const ALuint name = buffer.Name;
        ReleaseUnusedBuffers();
        return name;
    }
    static std::future<std::vector<int16_t>> Unpack(const AudioClip& clip) {
        constexpr float MaxShortLength = 5; // seconds
        std::packaged_task<std::vector<int16_t>()> unpack([clip = base::Ref(&clip)] { return clip->Decode(); });
        auto samples = unpack.get_future();
        if (clip.Length() < MaxShortLength)
            unpack();
        else
            base::ThreadPool::Post(std::move(unpack));
        return samples;
    }
    void ReleaseUnusedBuffers() {
        std::erase_if(Buffers, [](const auto& entry) {
            if (entry.second.Clip.IsAlive()) return false;
            alGetError();
            alDeleteBuffers(1, &entry.second.Name);
            return alGetError() == AL_NO_ERROR; // fails while a fading sound still uses it
        });
    }

    const std::unique_ptr<ALCdevice, CloseDevice> Device;
    std::unique_ptr<ALCcontext, EndContext> Context;
    std::unordered_map<int32_t, Voice> Voices;   // by AudioSource::Id
    std::unordered_map<int32_t, Buffer> Buffers; // by AudioClip::Id
    std::vector<Ending> Endings;
    std::future<bool> IsConnected;
    Vector3f ListenerPosition;
};

Speakers::Speakers(Kind kind) : m_kind(kind) {
    if (kind != Kind::None) Open();
}
Speakers::~Speakers() = default;

void Speakers::Open() {
    m_state.reset(); // must come first: closing the old context would deactivate the new one
    m_state = std::make_unique<State>(m_kind);
    if (!m_state->Context) m_state.reset();
    SetSilent(m_isSilent);
}

bool Speakers::NeedsDevice() { return m_state ? m_state->HasLostDevice() : m_kind != Kind::None; }

void Speakers::SetListener(Vector3f position, Quaternion rotation) {
    if (!m_state) return;
    m_state->ListenerPosition = position;
    const OpenAlVector forward(rotation * Vector3f::forward), up(rotation * Vector3f::up);
    const float axes[] = {forward.Parts[0], forward.Parts[1], forward.Parts[2], up.Parts[0], up.Parts[1], up.Parts[2]};
    alListenerfv(AL_POSITION, OpenAlVector(position).Parts);
    alListenerfv(AL_ORIENTATION, axes);
}

void Speakers::SetSilent(bool isSilent) {
    m_isSilent = isSilent;
    if (m_state) alListenerf(AL_GAIN, isSilent ? 0.0f : 1.0f);
}

void Speakers::End(const AudioSource& source) {
    if (!m_state) return;
    const auto voice = m_state->Voices.find(source.Id());
    if (voice == m_state->Voices.end()) return;
    const ALuint name = voice->second.Source;
    m_state->Voices.erase(voice);
    if (source.HasEnded()) { // let it play to the end, since the output is slightly delayed
        alSourcei(name, AL_LOOPING, AL_FALSE);
        m_state->Endings.push_back({name, {}});
    } else { // stopping abruptly would click
        m_state->Endings.push_back({name, 0.1f});
    }
}

void Speakers::Advance(float seconds) {
    if ((m_secondsSinceCheck += seconds) > 1) {
        m_secondsSinceCheck = 0;
        if (NeedsDevice()) Open();
    }
    if (!m_state) return;
    std::erase_if(m_state->Endings, [&](State::Ending& ending) {
        const bool isOver = ending.IsOver();
        if (isOver)
            alDeleteSources(1, &ending.Source);
        else
            ending.Fade(seconds);
        return isOver;
    });
}

void Speakers::Update(const AudioSource& source) {
    if (!m_state) return;
    const auto existingVoice = m_state->Voices.find(source.Id());
    const bool isStarted =
        existingVoice != m_state->Voices.end() && existingVoice->second.StartCount == source.StartCount();
    if (!isStarted || !source.IsPlaying()) End(source);
    if (!source.IsPlaying() || !source.Clip) return;
    const ALuint buffer = isStarted ? 0 : m_state->BufferOf(*source.Clip);
    if (!isStarted && !buffer) return;
    State::Voice& voice = m_state->Voices[source.Id()];
    if (!isStarted) {
        alGenSources(1, &voice.Source);
        voice.StartCount = source.StartCount();
        alSourcei(voice.Source, AL_BUFFER, ALint(buffer));
        alSourcef(voice.Source, AL_SEC_OFFSET, source.Time());
    }
    const ALuint name = voice.Source;
    const Vector3f position = source.IsInSpace ? source.GetObject().Position() : Vector3f();
    const float fraction = source.VolumeAt(Vector3f::Distance(position, m_state->ListenerPosition));
    alSourcef(name, AL_GAIN, std::clamp(source.Volume * fraction, 0.0f, 1.0f));
    alSourcef(name, AL_PITCH, std::max(source.Pitch, 0.01f));
    alSourcei(name, AL_LOOPING, source.IsLooping);
    alSourcei(name, AL_SOURCE_RELATIVE, !source.IsInSpace);
    alSourcefv(name, AL_POSITION, OpenAlVector(position).Parts);
    if (!isStarted) alSourcePlay(name);
}

std::vector<int16_t> Speakers::Mix(int32_t frames) {
    std::vector<int16_t> samples(size_t(frames) * 2);
    if (!m_state) return samples;
    const auto render =
        reinterpret_cast<LPALCRENDERSAMPLESSOFT>(alcGetProcAddress(m_state->Device.get(), "alcRenderSamplesSOFT"));
    render(m_state->Device.get(), samples.data(), frames);
    return samples;
}

std::optional<float> Speakers::TimeOf(const AudioSource& source) const {
    if (!m_state) return {};
    const auto voice = m_state->Voices.find(source.Id());
    if (voice == m_state->Voices.end()) return {};
    ALfloat time = 0;
    alGetSourcef(voice->second.Source, AL_SEC_OFFSET, &time);
    return time;
}

}
