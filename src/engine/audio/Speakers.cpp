#include "engine/audio/Speakers.h"

#include "engine/audio/AudioSource.h"
#include "engine/scene/SceneObject.h"

#include <unordered_map>

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <dlfcn.h>

namespace engine {

namespace {
/// OpenAL looks along -z.
struct Place {
    explicit Place(Vector3f point) : Parts{point.X, point.Y, -point.Z} {}
    float Parts[3];
};

struct CloseDevice {
    void operator()(ALCdevice* device) const { alcCloseDevice(device); }
};
struct EndContext {
    void operator()(ALCcontext* context) const {
        alcMakeContextCurrent(nullptr);
        alcDestroyContext(context);
    }
};

void Ignore(const char* /*file*/, int /*line*/, const char* /*function*/, int /*error*/, const char* /*format*/, ...) {}

/// Where there is no sound card, libraries would fill the terminal with their search for one.
void SearchQuietly() {
    setenv("ALSOFT_LOGLEVEL", "0", 0);
    void* const library = dlopen("libasound.so.2", RTLD_LAZY); // stays, as OpenAL uses it too
    const auto set =
        library ? reinterpret_cast<int (*)(decltype(&Ignore))>(dlsym(library, "snd_lib_error_set_handler")) : nullptr;
    if (set) set(&Ignore);
}

ALCdevice* OpenDevice(Speakers::Kind kind) {
    if (kind == Speakers::Kind::Device) {
        SearchQuietly();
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
        uint32_t Start = 0;
    };
    struct Buffer {
        base::Weak<const AudioClip> Clip;
        ALuint Name = 0;
    };

    explicit State(Kind kind) : Device(OpenDevice(kind)) {
        if (!Device) return;
        constexpr ALCint mixed[] = {
            ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_SHORT_SOFT, ALC_FREQUENCY, 44100, 0};
        Context.reset(alcCreateContext(Device.get(), kind == Kind::Mixed ? mixed : nullptr));
        alcMakeContextCurrent(Context.get());
        alDistanceModel(AL_LINEAR_DISTANCE_CLAMPED);
    }
    ~State() {
        for (const auto& [id, voice] : Voices) alDeleteSources(1, &voice.Source);
        for (const auto& [id, buffer] : Buffers) alDeleteBuffers(1, &buffer.Name);
    }

    ALuint BufferOf(const AudioClip& clip) {
        Buffer& buffer = Buffers[clip.Id()];
        if (buffer.Name) return buffer.Name;
        buffer.Clip = base::Weak<const AudioClip>(&clip);
        alGenBuffers(1, &buffer.Name);
        alBufferData(buffer.Name, clip.ChannelCount() == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16,
                     clip.Samples().data(), ALsizei(clip.MemorySize()), clip.Rate());
        ForgetGone();
        return buffer.Name;
    }
    void ForgetGone() {
        std::erase_if(Buffers, [](const auto& entry) {
            const bool hasGone = !entry.second.Clip.IsAlive();
            if (hasGone) alDeleteBuffers(1, &entry.second.Name);
            return hasGone;
        });
    }

    const std::unique_ptr<ALCdevice, CloseDevice> Device;
    std::unique_ptr<ALCcontext, EndContext> Context;
    std::unordered_map<int32_t, Voice> Voices;   // by AudioSource::Id
    std::unordered_map<int32_t, Buffer> Buffers; // by AudioClip::Id
};

Speakers::Speakers(Kind kind) {
    if (kind != Kind::None) m_state = std::make_unique<State>(kind);
    if (m_state && !m_state->Context) m_state.reset();
}
Speakers::~Speakers() = default;

void Speakers::SetListener(Vector3f position, Quaternion rotation) {
    if (!m_state) return;
    const Place forward(rotation * Vector3f::forward), up(rotation * Vector3f::up);
    const float axes[] = {forward.Parts[0], forward.Parts[1], forward.Parts[2], up.Parts[0], up.Parts[1], up.Parts[2]};
    alListenerfv(AL_POSITION, Place(position).Parts);
    alListenerfv(AL_ORIENTATION, axes);
}

void Speakers::End(const AudioSource& source) {
    if (!m_state) return;
    const auto voice = m_state->Voices.find(source.Id());
    if (voice == m_state->Voices.end()) return;
    alDeleteSources(1, &voice->second.Source);
    m_state->Voices.erase(voice);
}

void Speakers::Update(const AudioSource& source) {
    if (!m_state) return;
    if (!source.IsPlaying()) return End(source);
    State::Voice& voice = m_state->Voices[source.Id()];
    const bool isNew = voice.Source == 0;
    if (isNew) alGenSources(1, &voice.Source);
    const ALuint name = voice.Source;
    alSourcef(name, AL_GAIN, std::clamp(source.Volume, 0.0f, 1.0f));
    alSourcef(name, AL_PITCH, std::max(source.Pitch, 0.01f));
    alSourcei(name, AL_LOOPING, source.IsLooping);
    alSourcei(name, AL_SOURCE_RELATIVE, !source.IsInSpace);
    alSourcef(name, AL_REFERENCE_DISTANCE, source.NearDistance);
    alSourcef(name, AL_MAX_DISTANCE, source.FarDistance);
    alSourcefv(name, AL_POSITION, Place(source.IsInSpace ? source.GetObject().Position() : Vector3f()).Parts);
    if (!isNew && voice.Start == source.Start()) return;
    voice.Start = source.Start();
    alSourceStop(name);
    alSourcei(name, AL_BUFFER, ALint(m_state->BufferOf(*source.Clip)));
    alSourcef(name, AL_SEC_OFFSET, source.Time());
    alSourcePlay(name);
}

std::vector<int16_t> Speakers::Mix(int32_t frames) {
    std::vector<int16_t> samples(size_t(frames) * 2);
    if (!m_state) return samples;
    const auto render =
        reinterpret_cast<LPALCRENDERSAMPLESSOFT>(alcGetProcAddress(m_state->Device.get(), "alcRenderSamplesSOFT"));
    render(m_state->Device.get(), samples.data(), frames);
    return samples;
}

}
