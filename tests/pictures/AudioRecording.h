#pragma once

#include "app/sound/SoundManager.h"
#include "engine/audio/Audio.h"

#include <fstream>

#include <sndfile.h>

/// Records the sound as NAME.wav. NAME.csv lists the sounds that play in each frame, where "position" is the time since
/// the beginning of the clip.
class AudioRecording {
public:
    explicit AudioRecording(const std::filesystem::path& name) {
        create_directories(name.parent_path());
        m_list.open(name.string() + ".csv");
        SF_INFO form{.samplerate = Rate, .channels = 2, .format = SF_FORMAT_WAV | SF_FORMAT_PCM_16};
        m_sound = sf_open((name.string() + ".wav").c_str(), SFM_WRITE, &form);
        m_list << "time,level,source,start,clip,position,volume,distance\n";
    }
    AudioRecording(const AudioRecording&) = delete;
    void End() {
        sf_close(m_sound);
        m_list.close();
    }

    void Add(double seconds) {
        if (SoundManager::Inited()) WriteSoundList();
        m_time += seconds;
        const auto frames = int32_t(m_time * Rate) - m_writtenFrames;
        sf_writef_short(m_sound, engine::Audio::Current().Output().Mix(frames).data(), frames);
        m_writtenFrames += frames;
    }

private:
    static constexpr int Rate = 44100;

    void WriteSoundList() {
        const engine::Speakers& speakers = engine::Audio::Current().Output();
        for (const auto& [kind, level] : SoundManager::Instance().SoundLevels()) {
            for (const auto& controller : level->AudioSourceControllers) {
                const engine::AudioSource& source = *controller->AudioSource();
                const auto position = speakers.TimeOf(source);
                if (!position || !source.IsPlaying()) continue;
                // GetDistance returns the square of the distance.
                const float distance =
                    source.IsInSpace ? std::sqrt(SoundManager::SoundLevelCount::GetDistance(source)) : 0;
                m_list << m_time << ',' << base::EnumText(kind) << ',' << source.Id() << ',' << source.StartCount()
                       << ',' << source.Clip->Name() << ',' << *position << ','
                       << source.Volume * source.VolumeAt(distance) << ',' << distance << '\n';
            }
        }
    }

    SNDFILE* m_sound = nullptr;
    std::ofstream m_list;
    double m_time = 0;
    int32_t m_writtenFrames = 0; // of sound: a left and a right sample each
};
