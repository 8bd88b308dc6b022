#include "TempFolder.h"
#include "base/Errors.h"
#include "base/Thread.h"
#include "engine/Headless.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/Speakers.h"
#include "engine/audio/Wave.h"
#include "engine/routine/Time.h"

#include <fstream>

#include <gtest/gtest.h>

namespace engine {
namespace {

struct AudioTest : Headless {
    AudioTest() { Source.Clip = base::Make<AudioClip>(MakeWave(0.5f)); }
    SceneObject& Object = Scene::Create("horn");
    AudioSource& Source = Object.Add<AudioSource>();
};

/// Clips also take their full time without speakers: queued sounds and narrations wait for the previous one to end.
TEST_F(AudioTest, PlaysAsLongAsItsClip) {
    EXPECT_FLOAT_EQ(Source.Clip->Length(), 0.5f);
    Source.Play();
    EXPECT_TRUE(Source.IsPlaying());
    Time::SetScale(0); // sounds continue while the game is paused
    App->Step(0.3);
    EXPECT_TRUE(Source.IsPlaying());
    EXPECT_FLOAT_EQ(Source.Time(), 0.3f);
    App->Step(0.3);
    EXPECT_FALSE(Source.IsPlaying());

    Source.IsLooping = true;
    Source.Play();
    App->Step(1.2);
    EXPECT_TRUE(Source.IsPlaying());
    EXPECT_NEAR(Source.Time(), 0.2, 0.001);
    Source.Clip = nullptr;
    Source.Play();
    EXPECT_FALSE(Source.IsPlaying()) << "nothing to play";
}

/// Long frames mustn't cut anything off. If a sound started one frame into its clip, its beginning would be missing,
/// or all of it.
TEST_F(AudioTest, IsHeardFromItsBeginningToItsEnd) {
    for (const float frame : {0.01f, 0.1f, 0.7f}) {
        Speakers speakers(Speakers::Kind::Mixed);
        std::vector<int16_t> samples;
        Source.Play();
        for (float time = 0; time < 2; time += frame) {
            speakers.Advance(frame);
            speakers.Update(Source);
            Source.Advance(frame);
            const std::vector<int16_t> mixed = speakers.Mix(int32_t(frame * 44100));
            samples.insert(samples.end(), mixed.begin(), mixed.end());
        }
        const auto isSound = [](int16_t sample) { return std::abs(sample) > 500; };
        const auto first = std::ranges::find_if(samples, isSound),
                   last = std::find_if(samples.rbegin(), samples.rend(), isSound).base();
        EXPECT_LT(first - samples.begin(), 2 * 100) << frame;
        EXPECT_NEAR(double(last - first) / 2 / 44100, 0.505, 0.01) << frame; // some versions hold the last sample
        Source.Stop();
    }
}

TEST_F(AudioTest, IsHeardFromItsPosition) {
    Speakers speakers(Speakers::Kind::Mixed);
    const auto loudness = [&] {
        speakers.Update(Source);
        double left = 0, right = 0;
        const std::vector<int16_t> samples = speakers.Mix(4000);
        for (size_t i = 0; i < samples.size(); i += 2) left += std::abs(samples[i]), right += std::abs(samples[i + 1]);
        return std::pair(left / 4000, right / 4000);
    };
    speakers.SetListener({}, Quaternion::identity);
    Source.IsInSpace = Source.IsLooping = true;
    Object.SetPosition({5, 0, 0});
    Source.Play();
    const auto [left, right] = loudness();
    EXPECT_GT(right, 2 * left);
    EXPECT_GT(right, 1000);
    speakers.SetListener({}, Quaternion::AngleAxis(180, Vector3f::up));
    loudness(); // the volume changes over several samples
    const auto [newLeft, newRight] = loudness();
    EXPECT_GT(newLeft, 2 * newRight);
    Object.SetPosition({500, 0, 0});
    loudness();
    EXPECT_LT(loudness().first, 10);
    Source.Stop();
    EXPECT_LT(loudness().first, 10);
}

/// The library would look for list entries beyond the end of the file.
TEST(AudioClip, RefusesAFileThatIsShorterThanItsList) {
    base::Bytes file = MakeWave(0.01f);
    constexpr std::string_view List = "LIST\xF0\xFF\xFF\x7F"
                                      "adtllabl";
    file.insert(file.end(), List.begin(), List.end());
    EXPECT_THROW(AudioClip{file}, base::FormatException);
    constexpr std::string_view Metadata("ID3\3\0\0\0\0\0\0", 10);
    file.insert(file.begin(), Metadata.begin(), Metadata.end());
    EXPECT_THROW(AudioClip{file}, base::FormatException) << "metadata at the start doesn't prevent the check";
}

TEST(AudioClip, NeedsNoMemoryIfItsFileCanBeReadAgain) {
    const base::Bytes file = MakeWave(0.01f);
    AudioClip clip(file);
    const std::vector<int16_t> samples = clip.Decode();
    clip.SetReader([&] { return file; });
    EXPECT_EQ(clip.MemorySize(), 0u);
    EXPECT_EQ(clip.Decode(), samples);
}

/// Music is decoded in the background.
TEST_F(AudioTest, MusicStartsAMomentLater) {
    Speakers speakers(Speakers::Kind::Mixed);
    Source.Clip = base::Make<AudioClip>(MakeWave(10)); // seconds: long clips are treated as music
    Source.Play();
    int16_t loudest = 0;
    for (int i = 0; i < 5000 && loudest == 0; ++i) {
        base::Thread::Sleep(std::chrono::milliseconds(1));
        speakers.Update(Source);
        loudest = std::ranges::max(speakers.Mix(100));
    }
    EXPECT_GT(loudest, 0);
}

/// Stopping abruptly would cause audible clicks in every fight.
TEST_F(AudioTest, FadesOutWhenItIsStopped) {
    Speakers speakers(Speakers::Kind::Mixed);
    const auto loudness = [&] {
        speakers.Update(Source);
        speakers.Advance(0.03f);
        return std::ranges::max(speakers.Mix(1323));
    };
    Source.IsLooping = true;
    Source.Play();
    const int16_t before = loudness();
    EXPECT_GT(before, 5000);
    Source.Stop();
    std::vector<int16_t> after;
    for (int i = 0; i < 6; ++i) after.push_back(loudness());
    EXPECT_GT(after[1], before / 5);
    EXPECT_LT(after.back(), 10);
}

/// For example a headset. The test changes the devices that ALSA knows.
TEST_F(AudioTest, FindsADeviceThatIsConnectedLater) {
    const TempFolder folder;
    const auto setDevices = [&](const char* name, const char* devices) {
        std::ofstream(folder / name) << devices;
        setenv("ALSA_CONFIG_PATH", (folder / name).c_str(), 1);
    };
    setDevices("none", "");
    Speakers speakers(Speakers::Kind::Device);
    Source.Play();
    speakers.Update(Source);
    if (!speakers.TimeOf(Source)) {
        setDevices("one", "pcm.default { type null }");
        speakers.Advance(1.1f);
        speakers.Update(Source);
        EXPECT_TRUE(speakers.TimeOf(Source));
    } // otherwise this machine has a sound server
    unsetenv("ALSA_CONFIG_PATH");
}

TEST_F(AudioTest, RejectsInvalidFiles) {
    const base::Bytes file = MakeWave(0.5f);
    for (const base::Bytes& content :
         {base::Bytes(), base::Bytes{1, 2, 3}, base::Bytes(file.begin(), file.begin() + 20)})
        EXPECT_THROW(AudioClip{content}, base::FormatException);
}

}
}
