#include "app/AsyncHeadless.h"
#include "base/Clock.h"
#include "battlehost/VoiceRelay.h"
#include "services/voice/VivoxVoiceManager.h"

#include <numbers>

#include <gmock/gmock.h>

namespace {

VoiceFrame ToneAt(int32_t frame) {
    VoiceFrame tone;
    const int32_t size = int32_t(tone.Samples.size());
    for (int32_t i = 0; i < size; ++i) {
        const double seconds = double(frame * size + i) / VoiceFrame::Rate;
        tone.Samples[size_t(i)] = int16_t(8000 * std::sin(2 * std::numbers::pi * 440 * seconds));
    }
    return tone;
}

// ---- Packets

TEST(VoiceStream, MakesUpWhatIsLost) {
    VoicePacker packer;
    VoiceStream stream;
    VoiceFrame frame;
    constexpr int32_t Count = 200, First = 65'500; // numbers begin anew meanwhile
    int32_t taken = 0;
    float least = 1;
    for (int32_t i = 0; i < Count; ++i) {
        const base::Bytes packet = packer.Pack(ToneAt(i));
        EXPECT_LT(packet.size(), 80u) << "6 KB a second with all that the network adds";
        if (i % 20 != 7) stream.Put(uint16_t(First + i), packet);
        if (i % 20 == 5) stream.Put(uint16_t(First + i), packet); // twice
        if (i < 5 || !stream.Take(frame)) continue;
        ++taken;
        if (taken > 10) least = std::min(least, frame.Loudness());
    }
    EXPECT_EQ(taken, Count - 5);
    EXPECT_GT(least, ToneAt(0).Loudness() / 3);
    while (stream.Take(frame)) ++taken;
    EXPECT_LT(taken, Count + 10) << "he has stopped";
}

// ---- Players

/// An ear that notes whom it hears, and a microphone with a tone. Both go by real time, as sound cards do.
class ToneSound final : public IVoiceSound {
public:
    std::string OpenMicrophone(const std::string&) override { return "a tone"; }
    std::string OpenSpeakers(const std::string&) override { return "an ear"; }
    void SetRecording(bool isRecording) override {
        if (isRecording && !m_isRecording) m_next = Now();
        m_isRecording = isRecording;
    }
    bool Listen(VoiceFrame& frame) override {
        if (!m_isRecording || m_next > Now()) return false;
        ++m_next;
        frame = ToneAt(m_count++);
        return true;
    }
    int32_t Waiting(uint16_t speaker) override { return int32_t(std::max<int64_t>(m_ends[speaker] - Now(), 0)); }
    void Play(uint16_t speaker, const VoiceFrame& frame) override {
        m_ends[speaker] = std::max(m_ends[speaker], Now()) + 1;
        if (frame.Loudness() > 0.05f) ++FramesHeard;
    }
    void Forget(uint16_t speaker) override { m_ends.erase(speaker); }
    std::atomic<int32_t> FramesHeard = 0;

private:
    static int64_t Now() { return int64_t(base::Clock::Device().Elapsed().TotalSeconds() * 50); }
    bool m_isRecording = false;
    int64_t m_next = 0;
    int32_t m_count = 0;
    std::map<uint16_t, int64_t> m_ends;
};

struct VoicesTest : AsyncHeadless {
    using Manager = VivoxVoiceManager;

    /// Another player, whose client is somewhere else.
    struct Friend {
        Friend(VoiceRelay& relay, const std::string& name, const std::string& channel)
            : Mixer(base::Make<VoiceMixer>(Sound, [this](VoicePacket packet) { Line->Say(std::move(packet)); })) {
            const std::string token = relay.MakeLoginToken(name);
            Line = VoiceLine::Open(VoiceWire::AddressIn(token),
                                   {.OnNote = [this](const VoiceNote& note) { Notes.push_back(note.What); },
                                    .OnEnd = [] {},
                                    .OnVoice = [mixer = Mixer](VoicePacket packet) { mixer->Put(std::move(packet)); }});
            Line->Say({.What = VoiceNote::Kind::Login, .Text = token});
            Line->Say({.What = VoiceNote::Kind::Join,
                       .Channel = channel,
                       .Text = relay.MakeJoinToken(name, channel),
                       .Transmits = true});
            Mixer->Set({.IsInChannel = true});
        }
        ~Friend() {
            Mixer->End();
            Line->Close();
        }
        const base::Ref<ToneSound> Sound = base::Make<ToneSound>();
        base::Ref<VoiceLine> Line;
        const base::Ref<VoiceMixer> Mixer;
        std::vector<VoiceNote::Kind> Notes;
    };

    VoicesTest() {
        Manager::MakeSound = [this] { return MySound = base::Make<ToneSound>(); };
    }
    ~VoicesTest() override {
        Manager::FreeInstance();
        Manager::MakeSound = nullptr;
    }
    void LogIn() {
        Voices.Login("Ann", Relay.MakeLoginToken("Ann"));
        StepUntil([&] { return Voices.LoginState() == Manager::State::LoggedIn; });
    }
    void Join(const std::string& channel) {
        Voices.JoinChannel(channel, Relay.MakeJoinToken("Ann", channel), VoiceChannelType::NonPositional, true);
        EXPECT_FALSE(Voices.CanJoinChannel(channel)) << "it is on its way";
        StepUntil([&] { return Voices.IsConnectedToChannel(channel); });
    }
    void Frame() { static_cast<BX::Core::ITickable&>(Voices).Tick(); }

    base::Ref<ToneSound> MySound;
    VoiceRelay Relay;
    Manager& Voices = Manager::Instance();
};

TEST_F(VoicesTest, ATeamHearsEachOther) {
    std::vector<std::string> told;
    Voices.OnSpeechDetectedEvent += [&](VoiceParticipant& who, const std::string&, bool speaks) {
        if (!who.IsSelf) told.push_back(who.Account + (speaks ? " speaks" : " is silent"));
    };
    LogIn();
    Join("1-Team1");
    std::optional<Friend> bob(std::in_place, Relay, "Bob", "1-Team1");
    const Friend eve(Relay, "Eve", "1-Team2");
    StepUntil([&] {
        Frame();
        return MySound->FramesHeard > 10 && bob->Sound->FramesHeard > 10;
    });
    EXPECT_EQ(eve.Sound->FramesHeard, 0) << "she is in the other team";
    EXPECT_THAT(told, testing::ElementsAre("Bob speaks"));
    ASSERT_EQ(Voices.TransmittingSession()->Participants.Count(), 2);

    const auto his = *Voices.TransmittingSession()->Participants.Find([](const auto& who) { return !who->IsSelf; });
    his->LocalMute = true;
    int32_t heard = -1;
    StepUntil([&] { // two looks with a moment between them
        Frame();
        for (int i = 0; i < 50; ++i) App->Step(0.02);
        base::Thread::Sleep(std::chrono::milliseconds(60));
        return std::exchange(heard, MySound->FramesHeard) == heard;
    });
    his->LocalMute = false;
    StepUntil([&] {
        Frame();
        return MySound->FramesHeard > heard + 5;
    });
    bob.reset();
    StepUntil([&] { return told.size() == 2; });
    EXPECT_EQ(told[1], "Bob is silent");
    EXPECT_EQ(Voices.TransmittingSession()->Participants.Count(), 1);
}

TEST_F(VoicesTest, OnlyFreshTokensOfThisRelayLetSomebodyIn) {
    int32_t refusals = 0;
    Voices.OnUserLoggedOutEvent += [&] { ++refusals; };
    const std::string used = Relay.MakeLoginToken("Ann");
    Voices.Login("Ann", used);
    StepUntil([&] { return Voices.LoginState() == Manager::State::LoggedIn; });
    Voices.JoinChannel("1", Relay.MakeJoinToken("Bob", "1"), VoiceChannelType::NonPositional, true);
    StepUntil([&] { return Voices.CanJoinChannel("1"); });
    Voices.JoinChannel("1", Relay.MakeJoinToken("Ann", "2"), VoiceChannelType::NonPositional, true);
    StepUntil([&] { return Voices.CanJoinChannel("1"); });
    Voices.Logout();
    EXPECT_EQ(refusals, 1);
    const std::string address = VoiceWire::AddressIn(used);
    for (const std::string& token : {used, address + "#" + std::string("bm9ib2R5J3M=")}) {
        const int32_t before = refusals;
        Voices.Login("Ann", token);
        StepUntil([&] { return refusals > before; });
        EXPECT_EQ(Voices.LoginState(), Manager::State::LoggedOut);
    }
}

}
