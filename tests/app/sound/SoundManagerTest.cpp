/*
 * Plays short generated sounds through the real sound manager and checks which of them are heard,
 * and how loudly. The fixture writes the clips and sound schemes, launches the program and loads
 * the interface scheme, which holds the clips for the tests. A request returns a controller at
 * once, but its source starts with the next tick, so tests step the program before they look. Each
 * level has a fixed pool of sources, and several tests are about who gets one when sounds compete.
 */
#include "app/sound/SoundManager.h"

#include "app/Program.h"
#include "app/TestContent.h"
#include "app/profile/Profile.h"
#include "app/sound/MuteObservers.h"
#include "app/sound/SoundBehaviours.h"
#include "base/RecordJson.h"
#include "core/diagnostics/Assert.h"
#include "engine/audio/Wave.h"
#include "logging/RecordingSink.h"

#include <gmock/gmock.h>

namespace {

class SoundLauncher final : public PlainLauncher {
    // The launch lasts until the manager has been created, so the fixture can use it right after
    // WaitUntilLaunched.
    Task HandleLaunch() override { return SoundManager::CreateInstanceAsync(); }
    RECORD(SoundLauncher)
};
DESCRIBE(SoundLauncher, Base<engine::Component>)

/// The game's own sound pools, with sounds of half a second.
struct SoundManagerTest : testing::Test {
    SoundManagerTest() {
        // The levels and their numbers of sources come from the game's own template, so changes to
        // it affect the tests below.
        Content.Copy("resources/templates/scripts/SoundManager.json");
        Add("templates/scripts/Profile.json", base::AsBytes(R"({"components": [{"type": "Profile"}]})"));
        std::string clips;
        for (const std::string name :
             {"click", "step_1", "step_2", "block_wood", "block_metal", "village_theme", "breendalen_theme"}) {
            Add("audio/" + name + ".wav", engine::MakeWave(0.5f));
            // Every entry ends with a comma, the last one too, so the list relies on a JSON reader
            // that accepts this.
            clips += "\"res:audio/" + name + "\",";
        }
        // Only the interface scheme lists clips. The others exist so that they can be loaded, and
        // their sounds are found among the interface clips.
        for (const std::string scheme : {"interface", "player_village", "battle_common"})
            Add("audio/schemes/" + scheme + "_high.json",
                base::AsBytes(R"({"type": "SoundScheme", "m_clips": [)" +
                              (scheme == "interface" ? clips : std::string()) + "]}"));
        Program.emplace();
        Program->Start();
        Program->WaitUntilLaunched();
        Await(Sounds().LoadInterfaceSounds());
    }

    static SoundManager& Sounds() { return SoundManager::Instance(); }
    void Await(const Duskel::Async::Task<>& task) {
        Program->StepUntil([&] { return task.IsCompleted(); });
        // Passes on the exception of a failed task.
        task.GetResult();
    }
    /// Reads an item as designers write it.
    static SoundItem MakeItem(const std::string& fields) { return base::FromJson<SoundItem>("{" + fields + "}"); }
    static base::Ref<AudioSourceController> PlayClick() {
        return Sounds().PlayAudioClip(SoundLevel::InterfaceLevel, "click", /*parentTransform*/ nullptr,
                                      /*followTransform*/ false,
                                      /*item*/ nullptr);
    }

    // Declared before the program, so that the files outlive it.
    const TestContent Content;
    std::optional<::Program<SoundLauncher>> Program;

private:
    void Add(const std::string& path, base::ByteView content) const { Content.Add("resources/" + path, content); }
};

TEST_F(SoundManagerTest, ASoundBeginsWithTheNextTickAndEndsByItself) {
    const auto click = PlayClick();
    EXPECT_FALSE(click->AudioSource()->IsPlaying());
    Program->Step();
    EXPECT_TRUE(click->AudioSource()->IsPlaying());
    // Declared before the subscriptions, which refer to it and so must end first.
    int endCount = 0;
    Subscriptions subscriptions;
    subscriptions.Add(click->EventFinishedPlaying, [&] { ++endCount; });
    // 0.6 seconds are longer than the clip of 0.5. The step after it lets the manager notice the
    // end and raise the event, once.
    Program->Application->Step(0.6);
    Program->Step();
    EXPECT_FALSE(click->IsPlaying());
    EXPECT_EQ(endCount, 1);
}

TEST_F(SoundManagerTest, TheFarthestSoundStopsWhenAllSourcesAreBusy) {
    // Taken from the level itself, so the loop fills it exactly, whatever the template says. The
    // test needs at least two sources.
    const int32_t count = int32_t(Sounds().SoundLevels()[SoundLevel::SmilesLevel]->AudioSourceControllers.size());
    std::vector<base::Ref<AudioSourceController>> playing;
    // Sound 1 is 50 away and the others 5, so its source must be the one that is taken over.
    for (int32_t i = 0; i < count; ++i)
        playing.push_back(Sounds().PlayAudioClip(SoundLevel::SmilesLevel, "click", Vector3f(i == 1 ? 50.0f : 5, 0, 0),
                                                 /*parentTransform*/ nullptr, /*followTransform*/ false,
                                                 /*item*/ nullptr));
    // The same controller is returned for the new sound. Whoever keeps a controller may thus find
    // another sound in it later.
    EXPECT_EQ(Sounds().PlayAudioClip(SoundLevel::SmilesLevel, "click", /*parentTransform*/ nullptr,
                                     /*followTransform*/ false, /*item*/ nullptr),
              playing[1]);
}

TEST_F(SoundManagerTest, OfEqualSoundsThatBeginTogetherTheNearestIsHeard) {
    const auto play = [](SoundLevel level, const char* name, float distance) {
        return Sounds().PlayAudioClip(level, name, Vector3f(distance, 0, 0), /*parentTransform*/ nullptr,
                                      /*followTransform*/ false,
                                      /*item*/ nullptr);
    };
    // Three requests for "click" meet in one tick, at distances 9, 4 and 30, and only the one at 4
    // is heard. They are compared across levels, as the nearest belongs to another level than the
    // rest. The sound at 30 with another clip is left alone.
    const auto far = play(SoundLevel::BattleWeaponLevel, "click", 9),
               near = play(SoundLevel::BattleSoundsLevel, "click", 4),
               farther = play(SoundLevel::BattleWeaponLevel, "click", 30),
               other = play(SoundLevel::BattleWeaponLevel, "step_1", 30);
    Program->Step();
    EXPECT_FALSE(far->IsPlaying());
    EXPECT_FALSE(farther->IsPlaying());
    EXPECT_TRUE(near->IsPlaying());
    EXPECT_TRUE(other->IsPlaying());
    // This one begins a tick later, so it doesn't compete with the sound at 4 although it is
    // farther away.
    const auto later = play(SoundLevel::BattleWeaponLevel, "click", 9);
    Program->Step();
    EXPECT_TRUE(later->IsPlaying());
    EXPECT_TRUE(near->IsPlaying());
}

TEST_F(SoundManagerTest, AMissingClipIsReportedWithItsRequester) {
    // Records from here on, so it must exist before the sound is requested.
    Aldermoor::Logging::RecordedLog log;
    // The last argument is the requester, whose component name appears in the message.
    const auto sound = Sounds().PlayAudioClip(SoundLevel::InterfaceLevel, "whistle", /*parentTransform*/ nullptr,
                                              /*followTransform*/ false, Sounds());
    Program->Step();
    // A missing clip isn't an exception: the caller still gets a controller, which just doesn't
    // play.
    EXPECT_FALSE(sound->IsPlaying());
    ASSERT_EQ(log.Events().size(), 1u);
    EXPECT_THAT(log.Events()[0].RenderMessage(),
                testing::HasSubstr("ZR-12664: Audio clip 'whistle' is not loaded! (component name: SoundManager"));
}

TEST_F(SoundManagerTest, SettingsAndTheDeviceDecideHowLoudSoundsAre) {
    const auto click = PlayClick();
    // Reads the source anew each time. The settings take effect without a step in between.
    const auto volume = [&] { return click->AudioSource()->Volume; };
    Sounds().SetSoundEnabled(true);
    Sounds().SetSoundVolume(0.5f);
    EXPECT_FLOAT_EQ(volume(), 0.5f);
    Sounds().SetSoundEnabled(false);
    EXPECT_EQ(volume(), 0);
    Sounds().SetSoundEnabled(true);

    engine::SceneObject& device = engine::Scene::Create("device");
    device.Add<MuteSwitchDetector>();
    device.Add<NativeVolumeObserver>();
    // The device sends its state as text. Capitals don't matter here, unlike in the volume
    // callback below.
    device.Call("OnMuteStateChanged", "True");
    EXPECT_EQ(volume(), 0) << "the mute switch takes effect immediately";
    device.Call("OnMuteStateChanged", "false");
    // After 1 second of the 1.5 the sound is still off. The next step makes it 2 seconds, and the
    // volume is back at the 0.5 set above.
    Program->Application->Step(1);
    EXPECT_EQ(volume(), 0);
    Program->Application->Step(1);
    EXPECT_FLOAT_EQ(volume(), 0.5f) << "the sound returns 1.5 seconds after the switch";
    device.Call("EngineVolumeObserverCallback", "MUTE");
    EXPECT_EQ(volume(), 0);
    device.Call("EngineVolumeObserverCallback", "mute"); // only capitals mean that the device is muted
    EXPECT_FLOAT_EQ(volume(), 0.5f);
}

TEST_F(SoundManagerTest, ItemsDontRepeatSoundsAndCanWaitUntilOthersHaveFadedOut) {
    // Two characters walk. The same step sound is never played twice in a row.
    const std::string stepSounds = R"("m_listSoundNames": ["step_1", "step_2"])";
    // Separate items, although they share the sounds. The last sound played must be remembered
    // across both.
    SoundItem steps = MakeItem(stepSounds), otherSteps = MakeItem(stepSounds);
    std::string previous;
    // Rounds 0 and 3 use the second item, the others the first. So a repetition is looked for
    // within one item, as from 1 to 2, and between the two, as from 2 to 3.
    for (int i = 0; i < 6; ++i) {
        // Both are stopped, so that a single sound plays when the controllers are searched below.
        otherSteps.Stop();
        steps.Stop();
        (i % 3 ? steps : otherSteps).Play();
        Program->Step();
        std::string current;
        for (const auto& controller : Sounds().SoundLevels()[SoundLevel::InterfaceLevel]->AudioSourceControllers)
            if (controller->IsPlaying()) current = controller->AudioSource()->Clip->Name();
        EXPECT_NE(current, previous);
        previous = current;
    }

    // A queued sound starts when the steps have faded out.
    SoundItem next = MakeItem(R"("m_soundName": "click")"),
              never = MakeItem(R"("m_soundName": "click", "m_probabilityPlaySound": -1)");
    // Queued while the steps still play. The fade doesn't end at once, so the sound is still
    // waiting right after StopWithFade.
    next.PlayQueued(steps);
    steps.StopWithFade(0.1f, /*startVolume*/ 1, /*finishVolume*/ 0);
    EXPECT_FALSE(next.IsPlaying());
    // Together the six steps must last longer than the fade of 0.1 seconds.
    for (int i = 0; i < 6; ++i) Program->Step();
    EXPECT_FALSE(steps.IsPlaying());
    EXPECT_TRUE(next.IsPlaying());
    // A probability of -1 means that Play does nothing.
    never.Play();
    EXPECT_FALSE(never.IsPlaying());
}

/// When the last sound takes the only source from the first one, the waiting sound tries to start, too. It mustn't use
/// the same source.
TEST_F(SoundManagerTest, TheOnlySourceOfALevelPlaysOneSound) {
    // All three items ask for the same level, which has one source.
    const std::string spoken = R"("m_soundName": "click", "m_soundLevel": "TutorialLevel")";
    SoundItem first = MakeItem(spoken), waiting = MakeItem(spoken), last = MakeItem(spoken);
    first.Play();
    waiting.PlayQueued(first);
    last.Play();
    EXPECT_FALSE(first.IsPlaying());
    EXPECT_FALSE(waiting.IsPlaying());
    // This item only waits and holds no source. Stopping it must end the waiting without silencing
    // the last sound.
    waiting.Stop();
    EXPECT_TRUE(last.IsPlaying());
}

TEST_F(SoundManagerTest, SoundSchemesAreLoadedAndUnloadedWithTheirMusic) {
    // A scheme that isn't loaded can't be unloaded, so calls to load and unload must come in
    // pairs.
    EXPECT_THROW(Await(Sounds().UnloadScheme("audio/schemes/battle_paris")), BX::Core::AssertionException);
    // Loading these sounds also starts the music, without a separate call.
    Await(Sounds().LoadVillageSounds());
    Program->Step();
    const auto& music = Sounds().SoundLevels()[SoundLevel::MainThemeLevel]->AudioSourceControllers[0];
    EXPECT_TRUE(music->AudioSource()->IsPlaying());
    // The fade follows the time of the application, and the manager's next tick applies it. A
    // volume above 0 shows that it has begun.
    Program->Application->Step(0.1);
    Program->Step();
    EXPECT_GT(music->AudioSource()->Volume, 0) << "the music fades in";
    Await(Sounds().UnloadVillageSounds());
    Program->Step();
    EXPECT_FALSE(music->IsPlaying());
    Await(Sounds().UnloadInterfaceSounds());
    // The clips go with the last scheme that is unloaded, so nothing stays in memory.
    EXPECT_EQ(Sounds().Clips().Count(), 0);
}

}
