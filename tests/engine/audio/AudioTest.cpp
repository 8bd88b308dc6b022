#include "engine/Headless.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/Speakers.h"
#include "engine/routine/Time.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

void Put(base::Bytes& file, uint32_t number, int size) {
    for (int i = 0; i < size; ++i) file.push_back(uint8_t(number >> 8 * i));
}
/// A tone of one channel, half a second long.
base::Bytes MakeWave() {
    constexpr int Rate = 8000, Count = Rate / 2;
    base::Bytes file;
    const auto text = [&](std::string_view name) { file.insert(file.end(), name.begin(), name.end()); };
    text("RIFF");
    Put(file, 36 + Count * 2, 4);
    text("WAVEfmt ");
    for (const auto& [number, size] : {std::pair(16, 4), {1, 2}, {1, 2}, {Rate, 4}, {Rate * 2, 4}, {2, 2}, {16, 2}})
        Put(file, uint32_t(number), size);
    text("data");
    Put(file, Count * 2, 4);
    for (int i = 0; i < Count; ++i) Put(file, uint32_t(int(20000 * std::sin(i * 0.3))), 2);
    return file;
}

struct AudioTest : Headless {
    AudioTest() { Source.Clip = base::Make<AudioClip>(MakeWave()); }
    SceneObject& Object = Scene::Create("horn");
    AudioSource& Source = Object.Add<AudioSource>();
};

/// Without speakers too: sounds and narrators wait for the end.
TEST_F(AudioTest, PlaysAsLongAsItsClip) {
    EXPECT_FLOAT_EQ(Source.Clip->Length(), 0.5f);
    Source.Play();
    EXPECT_TRUE(Source.IsPlaying());
    Time::SetScale(0); // a pause of the game is none for sounds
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

TEST_F(AudioTest, IsHeardFromWhereItIs) {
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
    loudness(); // it changes over some samples
    const auto [turnedLeft, turnedRight] = loudness();
    EXPECT_GT(turnedLeft, 2 * turnedRight);
    Object.SetPosition({500, 0, 0});
    loudness();
    EXPECT_LT(loudness().first, 10);
    Source.Stop();
    EXPECT_LT(loudness().first, 10);
}

TEST_F(AudioTest, RefusesWhatIsNoSound) {
    const base::Bytes file = MakeWave();
    for (const base::Bytes& content :
         {base::Bytes(), base::Bytes{1, 2, 3}, base::Bytes(file.begin(), file.begin() + 20)})
        EXPECT_THROW(AudioClip{content}, base::FormatException);
}

}
}
