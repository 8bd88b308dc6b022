/*
 * Tests voice chat from single packets up to whole teams. The first test feeds a jitter buffer
 * directly, and the next ones give a VoiceMixer devices that are missing, hang or replay a
 * recording. The VoicesTest fixture then runs the game's voice manager as the player Ann against a
 * relay of its own, where TonePlayers act as the others. Mixers work in the background, so tests
 * wait for conditions on atomic counters instead of expecting results at once.
 */
#include "WaitUntil.h"
#include "app/AsyncHeadless.h"
#include "battlehost/TonePlayer.h"
#include "services/voice/VivoxVoiceManager.h"

#include <gmock/gmock.h>

namespace {

// ---- Packets

TEST(VoiceJitterBuffer, ReplacesLostPackets) {
    VoiceEncoder encoder;
    VoiceJitterBuffer stream;
    VoiceFrame frame;
    // The number 65,535 belongs to i = 35, and the cast to uint16_t turns the next one into 0.
    constexpr int32_t Count = 200, First = 65'500; // sequence numbers wrap around in between
    int32_t frameCount = 0;
    float minLoudness = 1;
    for (int32_t i = 0; i < Count; ++i) {
        const base::Bytes packet = encoder.Encode(MakeToneFrame(i));
        EXPECT_LT(packet.size(), 80u) << "speech must take less than 6 KB a second, including the network's overhead";
        // Ten of the 200 packets get lost: those with i = 7, 27 and so on up to 187.
        if (i % 20 != 7) stream.AddPacket(uint16_t(First + i), packet);
        if (i % 20 == 5) stream.AddPacket(uint16_t(First + i), packet); // a duplicate
        // The buffer gets a head start of five packets. From then on, one frame is taken per step,
        // even in steps whose packet was lost, which makes 195 frames in total.
        if (i < 5 || !stream.PopFrame(frame)) continue;
        ++frameCount;
        if (frameCount > 10) minLoudness = std::min(minLoudness, frame.Loudness());
    }
    EXPECT_EQ(frameCount, Count - 5);
    // A single silent frame in place of a lost packet would pull the minimum below a third of the
    // tone's loudness.
    EXPECT_GT(minLoudness, MakeToneFrame(0).Loudness() / 3);
    while (stream.PopFrame(frame)) ++frameCount;
    // Draining may add at most 14 frames to the 195: the five that are still buffered and a few
    // that fill the gap after the last packet.
    EXPECT_LT(frameCount, Count + 10) << "there must be silence after the speaker has stopped";
}

// ---- Devices

/// Opening the speakers again would cut off all voices.
TEST(VoiceMixer, LooksForAnotherMicrophoneWithoutTouchingTheSpeakers) {
    const auto sound = base::Make<ToneSound>(false);
    sound->IsMicrophoneUnplugged = true;
    const auto mixer = base::Make<VoiceMixer>(sound, [](const VoicePacket&) {});
    // The second opening proves that the mixer has searched again. Before that, the count of
    // speaker openings would say nothing.
    WaitUntil([&] { return sound->MicrophoneOpenings >= 2; },
              [] { base::Thread::Sleep(std::chrono::milliseconds(5)); });
    mixer->End();
    EXPECT_EQ(sound->OutputDeviceOpenings, 1);
}

/// A sound server that only answers once Answer is set.
struct HangingSound final : IVoiceAudio {
    std::string OpenMicrophone(const std::string&) override { return "a microphone"; }
    std::string OpenOutputDevice(const std::string&) override { return ""; }
    void SetRecording(bool) override {}
    bool ReadMicrophone(VoiceFrame& frame) override {
        // Set before blocking, so that the test can tell when the mixer is stuck in this call.
        IsAsked = true;
        Answer.Wait();
        frame = MakeToneFrame(0);
        // exchange() returns the old value, so the first call delivers a frame and later ones
        // report that there is none.
        return !IsRead.exchange(true);
    }
    int32_t QueuedFrames(uint16_t) override { return 0; }
    void Play(uint16_t, const VoiceFrame&) override {}
    void RemoveSpeaker(uint16_t) override {}
    void Close() override { IsClosed = true; }
    base::ManualResetEvent Answer;
    std::atomic<bool> IsAsked = false, IsRead = false, IsClosed = false;
};

TEST(VoiceMixer, TheGameDoesNotWaitForAHangingSoundServer) {
    const auto sound = base::Make<HangingSound>();
    std::atomic<int32_t> sentPackets = 0;
    const auto mixer = base::Make<VoiceMixer>(sound, [&](const VoicePacket&) { ++sentPackets; });
    mixer->Set({.IsTransmitting = true});
    // End() must be called while the read hangs, or the test would not cover the case it is about.
    WaitUntil([&] { return bool(sound->IsAsked); });
    // If End() waited for the read, the test would stop here for good, because Answer is only set
    // afterwards.
    mixer->End();
    // The device is still in use by the hanging read, so it may only be closed once that has
    // returned.
    EXPECT_FALSE(sound->IsClosed);
    sound->Answer.Set();
    WaitUntil([&] { return bool(sound->IsClosed); });
    // Proves that a frame did arrive after End(). Otherwise, the lack of packets could simply mean
    // that there was nothing to send.
    EXPECT_TRUE(sound->IsRead);
    EXPECT_EQ(sentPackets, 0) << "the connection may no longer exist";
}

/// A microphone that has recorded two words with a pause between them.
struct TwoWords final : IVoiceAudio {
    static constexpr int32_t Word = 20; // frames
    explicit TwoWords(int32_t pause) : Pause(pause) {}
    std::string OpenMicrophone(const std::string&) override { return "a recording"; }
    std::string OpenOutputDevice(const std::string&) override { return ""; }
    void SetRecording(bool) override {}
    bool ReadMicrophone(VoiceFrame& frame) override {
        // With a pause of 5, frames 0 to 19 are the first word, 20 to 24 are silent, 25 to 44 are
        // the second word, and then the recording is over.
        if (ReadFrames == 2 * Word + Pause) return false;
        const bool isSilent = ReadFrames >= Word && ReadFrames < Word + Pause;
        frame = isSilent ? VoiceFrame() : MakeToneFrame(ReadFrames);
        ++ReadFrames;
        return true;
    }
    int32_t QueuedFrames(uint16_t) override { return 0; }
    void Play(uint16_t, const VoiceFrame&) override {}
    void RemoveSpeaker(uint16_t) override {}
    const int32_t Pause;
    std::atomic<int32_t> ReadFrames = 0;
};

/// Nothing is sent in longer pauses. For a moment, listeners can't distinguish that from lost packets.
TEST(VoiceMixer, WordsAfterAPauseAreHeardFromTheStart) {
    // Sends the recording through a mixer and notes at which frame each packet left, then replays
    // the packets to a listener on the same timeline. Time is counted in frames read rather than
    // on a clock, so the speed of the machine doesn't change the gaps between packets.
    const auto countHeardFrames = [](int32_t pause) {
        const auto words = base::Make<TwoWords>(pause);
        std::map<int32_t, VoicePacket> packets; // by time
        const auto mixer = base::Make<VoiceMixer>(
            words, [&](VoicePacket packet) { packets.emplace(words->ReadFrames, std::move(packet)); });
        mixer->Set({.IsTransmitting = true});
        const int32_t end = 2 * TwoWords::Word + pause;
        WaitUntil([&] { return words->ReadFrames == end; });
        mixer->End();
        VoiceJitterBuffer listener;
        VoiceFrame frame;
        int32_t count = 0;
        // The 20 additional steps let the listener play what is still buffered when the recording
        // ends.
        for (int32_t time = 0; time < end + 20; ++time) {
            if (const auto packet = packets.find(time); packet != packets.end())
                listener.AddPacket(packet->second.Number, packet->second.Sound);
            // A frame is requested even if no packet came at this time, as a sound card would do
            // during a pause.
            if (listener.PopFrame(frame) && frame.Loudness() > 0.05f) ++count;
        }
        return count;
    };
    const int32_t expected = countHeardFrames(/*pause*/ 5); // everything is sent
    EXPECT_GE(expected, 2 * TwoWords::Word);
    // In 16 bits, a step of 40,000 is the same as one of -25,536, since it is more than half of
    // the 65,536 numbers.
    std::vector<int32_t> pauses{40'000}; // packet numbers also count unsent frames, so the next packet seems to be old
    for (int32_t pause = 15; pause < 35; ++pause) pauses.push_back(pause);
    for (const int32_t pause : pauses)
        EXPECT_EQ(countHeardFrames(pause), expected) << "after a pause of " << pause * 20 << " ms";
}

// ---- Players

struct VoicesTest : AsyncHeadless {
    using Manager = VivoxVoiceManager;

    VoicesTest() {
        // HasMicrophone is read when the manager calls this function, so a test can still change
        // it before it logs in. Until that call, OwnSound is null.
        Manager::CreateAudio = [this] { return OwnSound = base::Make<ToneSound>(HasMicrophone); };
    }
    ~VoicesTest() override {
        // The manager goes first, while the fixture that its audio factory refers to still exists.
        // Clearing the factory then keeps later tests from calling into a destroyed fixture.
        Manager::FreeInstance();
        Manager::CreateAudio = nullptr;
    }
    void LogIn(const std::string& token) { Voices.Login("Ann", token, {.Url = VoiceProtocol::RelayAddress(token)}); }
    /// Tries again if the connection fails, as the game does.
    void LogIn() {
        StepUntil([&] {
            // A login that is still in progress is left alone. Each attempt needs a new token,
            // because the relay refuses one that has been used.
            if (Voices.LoginState() == Manager::State::LoggedOut) LogIn(Relay.MakeLoginToken("Ann"));
            return Voices.LoginState() == Manager::State::LoggedIn;
        });
    }
    void Join(const std::string& channel) {
        Voices.JoinChannel(channel, Relay.MakeJoinToken("Ann", channel), VoiceChannelType::NonPositional,
                           /*switchTransmission*/ true);
        EXPECT_FALSE(Voices.CanJoinChannel(channel)) << "the channel is already being joined";
        StepUntil([&] { return Voices.IsConnectedToChannel(channel); });
    }
    void RunFrame() { static_cast<BX::Core::ITickable&>(Voices).Tick(); }

    /// Waits until the listener hears something or, if `isHeard` is false, until they hear nothing any more.
    void WaitUntilHeard(const ToneSound& sound, bool isHeard) {
        StepUntil([&] {
            const int32_t before = sound.FramesHeard;
            // The six sleeps take at least 60 ms, which is three voice frames of 20 ms.
            for (int i = 0; i < 6; ++i) { // longer than a voice frame plus a late packet
                RunFrame();
                App->Step(0.02);
                base::Thread::Sleep(std::chrono::milliseconds(10));
            }
            // Silence means that a whole round passed without a new frame: if the count was 57
            // before and after, the comparison is false, as is `isHeard`, and the wait ends.
            return (sound.FramesHeard != before) == isHeard;
        });
    }

    bool HasMicrophone = true;
    base::Ref<ToneSound> OwnSound;
    VoiceRelay Relay;
    Manager& Voices = Manager::Instance();
};

TEST_F(VoicesTest, ATeamHearsEachOther) {
    std::vector<std::string> notifications;
    Voices.OnSpeechDetectedEvent += [&](VoiceParticipant& who, const std::string&, bool speaks) {
        if (!who.IsSelf) notifications.push_back(who.Account + (speaks ? " speaks" : " is silent"));
    };
    LogIn();
    Join("1-Team1");
    // Optional, so that Bob can leave in the middle of the test: reset() runs his destructor,
    // which closes the connection.
    std::optional<TonePlayer> bob(std::in_place, Relay, "Bob", "1-Team1");
    const TonePlayer eve(Relay, "Eve", "1-Team2");
    StepUntil([&] {
        RunFrame();
        return OwnSound->FramesHeard > 10 && bob->Sound->FramesHeard > 10;
    });
    EXPECT_EQ(eve.Sound->FramesHeard, 0) << "she is in the other team";
    // Requires exactly one entry, so a steady tone must not make Bob's state flicker between
    // speaking and silent.
    EXPECT_THAT(notifications, testing::ElementsAre("Bob speaks"));
    ASSERT_EQ(Voices.TransmittingSession()->Participants.Count(), 2);

    bob.reset();
    StepUntil([&] { return notifications.size() == 2; });
    EXPECT_EQ(notifications[1], "Bob is silent");
    EXPECT_EQ(Voices.TransmittingSession()->Participants.Count(), 1);
}

TEST_F(VoicesTest, VolumeSettingsWorkWhilePlayersTalk) {
    LogIn();
    Join("1");
    const TonePlayer bob(Relay, "Bob", "1");
    StepUntil([&] { return Voices.TransmittingSession()->Participants.Count() == 2; });
    // Two participants are present by now, so the one that isn't Ann herself must be Bob.
    const auto participant =
        *Voices.TransmittingSession()->Participants.Find([](const auto& who) { return !who->IsSelf; });
    auto &microphone = Voices.AudioInputDevices(), &speakers = Voices.AudioOutputDevices();
    struct VolumeSetting {
        const char* Name;
        std::function<void(bool)> Mute;
        const ToneSound& SilentListener; ///< hears nothing after Mute(true)
    };
    const VolumeSetting settings[] = {
        {"Bob is muted", [&](bool isMuted) { participant->LocalMute = isMuted; }, *OwnSound},
        {"speakers off", [&](bool isMuted) { speakers.IsMuted = isMuted; }, *OwnSound},
        {"speakers low", [&](bool isMuted) { speakers.VolumeAdjustment = isMuted ? -50 : 0; }, *OwnSound},
        {"microphone off", [&](bool isMuted) { microphone.IsMuted = isMuted; }, *bob.Sound},
        {"microphone low", [&](bool isMuted) { microphone.VolumeAdjustment = isMuted ? -50 : 0; }, *bob.Sound},
    };
    for (const VolumeSetting& setting : settings) {
        SCOPED_TRACE(setting.Name);
        // Selects the listener in the other direction by comparing addresses. Muting Bob, for
        // example, must not keep him from hearing Ann.
        const ToneSound& otherListener = &setting.SilentListener == OwnSound.Get() ? *bob.Sound : *OwnSound;
        // The listener must hear something first, or the silence after Mute(true) might have had
        // another cause.
        WaitUntilHeard(setting.SilentListener, /*isHeard*/ true);
        setting.Mute(true);
        WaitUntilHeard(setting.SilentListener, /*isHeard*/ false);
        WaitUntilHeard(otherListener, /*isHeard*/ true);
        setting.Mute(false);
        WaitUntilHeard(setting.SilentListener, /*isHeard*/ true);
    }
}

TEST_F(VoicesTest, PlayersWithoutAMicrophoneCanListen) {
    HasMicrophone = false;
    LogIn();
    Join("1");
    const TonePlayer bob(Relay, "Bob", "1");
    WaitUntilHeard(*OwnSound, /*isHeard*/ true);
    // Checked only after Ann has heard Bob, so the connection between the two is known to work.
    EXPECT_EQ(bob.Sound->FramesHeard, 0);
}

/// Between two players with 100 ms of latency, who lose every twentieth packet. Half of that happens on each side of
/// the relay.
TEST_F(VoicesTest, SpeechIsHeardWithoutDelay) {
    using namespace std::chrono_literals;
    // Packets cross two such connections: 1 - 0.975 * 0.975 is a loss of about 5%, and the
    // latencies add up to 100 ms.
    VoiceConnection::Simulation = {.Loss = 0.025f, .MinimumLatency = 50ms};
    TonePlayer ann(Relay, "Ann", "1"), bob(Relay, "Bob", "1");
    // Reset at once, so that connections opened by later tests have no simulated loss or latency.
    VoiceConnection::Simulation = {};
    ToneSound& sound = *bob.Sound;
    // Waits for the first sound, so that the time for login and joining isn't part of the
    // measurement.
    StepUntil([&] { return sound.FramesHeard > 0; });
    base::TimeSpan shortestDelay = 1h; // of five words, since a busy machine may delay some of them
    for (int word = 0; word < 5; ++word) {
        ann.Mixer->Set({.IsMicrophoneMuted = true, .IsTransmitting = true});
        // Leaves time for frames of the previous word to arrive. One that came after the reset
        // below would be taken for the start of the new word.
        base::Thread::Sleep(500ms);
        sound.FramesHeard = 0;
        ann.Mixer->Set({.IsTransmitting = true});
        const base::TimeSpan startTime = base::Clock::Device().Elapsed();
        StepUntil([&] { return sound.FramesHeard > 0; });
        // Uses the time at which the frame starts to play, not the time at which this loop notices
        // it. Both times come from the same clock.
        shortestDelay = std::min(shortestDelay, sound.FirstHeardTime.load() - startTime);
    }
    RecordProperty("Milliseconds", int(shortestDelay.TotalMilliseconds()));
    EXPECT_LT(shortestDelay, 300ms);
}

TEST_F(VoicesTest, OnlyFreshTokensOfThisRelayAreAccepted) {
    int32_t logoutCount = 0;
    Voices.OnUserLoggedOutEvent += [&] { ++logoutCount; };
    const std::string usedToken = Relay.MakeLoginToken("Ann");
    LogIn(usedToken);
    StepUntil([&] { return Voices.LoginState() == Manager::State::LoggedIn; });
    // Tokens for another player or channel are refused. After that, the player can try again to join.
    Voices.JoinChannel("1", Relay.MakeJoinToken("Bob", "1"), VoiceChannelType::NonPositional,
                       /*switchTransmission*/ true);
    // CanJoinChannel() is false while joining, so its return to true shows that the relay's
    // refusal has been handled.
    StepUntil([&] { return Voices.CanJoinChannel("1"); });
    Voices.JoinChannel("1", Relay.MakeJoinToken("Ann", "2"), VoiceChannelType::NonPositional,
                       /*switchTransmission*/ true);
    StepUntil([&] { return Voices.CanJoinChannel("1"); });
    Voices.Logout();
    EXPECT_EQ(logoutCount, 1);
    const std::string address = VoiceProtocol::RelayAddress(usedToken);
    // The second token was not made by this relay.
    for (const std::string& token : {usedToken, address + "#" + std::string("bm9ib2R5J3M=")}) {
        // A refused login is also reported as a logout. Each token must raise the count anew, so
        // the total from earlier logouts doesn't matter.
        const int32_t before = logoutCount;
        LogIn(token);
        StepUntil([&] { return logoutCount > before; });
        EXPECT_EQ(Voices.LoginState(), Manager::State::LoggedOut);
    }
}

/// The relay accepts 32 connections. To leave some for players, it disconnects old ones that haven't logged in.
TEST_F(VoicesTest, SilentConnectionsDoNotBlockPlayers) {
    const std::string address = VoiceProtocol::RelayAddress(Relay.MakeLoginToken("Ann"));
    // Keeps the references, so that the connections aren't released while Ann logs in.
    std::vector<base::Ref<VoiceConnection>> strangers;
    for (int i = 0; i < 40; ++i)
        strangers.push_back(
            VoiceConnection::Open({.Url = address}, {.OnControlMessage = {}, .OnEnd = [] {}, .OnVoice = {}}));
    LogIn();
    Join("1");
    for (const auto& stranger : strangers) stranger->Close();
}

}
