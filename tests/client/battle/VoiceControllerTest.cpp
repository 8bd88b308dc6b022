/*
 * Checks the voice chat of a battle, from the first connection to players who stay muted, with a
 * relay and a battle host that live in the test. A request for a join token goes from the
 * controller to the host, whose callback has the relay make one and hands it back to the
 * controller. RunFramesUntil moves all this forward by ticking the relay's context and the
 * controller in every frame. The sound manager has to be ready before the controller is created,
 * and the controller is taken down first.
 */
#include "async/ThreadSyncContext.h"
#include "battlehost/TonePlayer.h"
#include "client/battle/TrainingBattle.h"
#include "client/battle/session/BattleVoiceController.h"
#include "client/battle/session/IBattleHostConnection.h"
#include "client/hud/header/VoiceChatIndicatorSlot.h"
#include "core/serialization/JsonSerializer.h"
#include "engine/resources/Resources.h"
#include "engine/template/Instantiate.h"
#include "protocol/battle/JoiningCommands.h"
#include "protocol/services/VoiceCommands.h"
#include "services/voice/VivoxVoiceManager.h"

#include <gmock/gmock.h>

namespace {

using namespace ZR_MultiplayerCore;
using testing::ElementsAre;

/// A battle host that records messages, and answers requests for the voice chat.
struct TestVoiceHost : IBattleHostConnection {
    std::string Address() const override { return ""; }
    std::optional<int32_t> Ping() const override { return {}; }
    ZR_Core::NetworkReachability Reachability() const override { return {}; }
    void SendPing(int32_t) override {}
    void SendBattleInfo(const PlayerBattleInfo&) override {}
    void StartBattle(const ZR_Core::ClientBattleInfo&, bool) override {}
    void StopBattle() override {}
    void Send(base::Ref<BX::Network::CmdDesc> message, BX::Network::DeliveryMethod) override {
        Requests.emplace_back(message->TypeInfo().Name());
        // The answer is given inside Send, so the controller receives its token before its own
        // call returns.
        if (dynamic_cast<const CmdVivoxJoinTokenRequestDesc*>(message.Get())) OnJoinTokenRequest();
    }
    Duskel::Async::Task<> StopBattleHostConnection() override { return {}; }
    void DisconnectFromBattleHost() override {}

    std::vector<std::string> Requests;
    // Does nothing by default, so Send can call it without checking for an empty function.
    std::function<void()> OnJoinTokenRequest = [] {};
    const BX::Core::Registered<IBattleHostConnection> Service{*this};
};

struct VoiceControllerTest : TrainingBattleTest {
    // The tokens, Bob's voice and the connection checks must all name the same channel, or the
    // players wouldn't meet.
    static constexpr const char* Channel = "1-Team1";

    VoiceControllerTest() {
        // Set before anything can ask the voice manager for audio. The destructor clears it only
        // after the instance has been freed.
        VivoxVoiceManager::CreateAudio = [] { return base::Make<ToneSound>(); };
        (void)SoundManager::CreateInstanceAsync();
        // The creation above is only started, so frames have to run until Instance() can be used.
        Program.StepUntil([] { return SoundManager::Inited(); });
        // Allows voice chat in a training battle, and requests for tokens without a pause between them.
        JsonSerializer::Populate(*Settings, R"({ "_joinEmptyBattles": true, "_tokenUpdateTime": 0 })");
        SoundManager::Instance().SetVoiceIncomingEnabled(true);
        // Set before the controller exists, which works because the lambda looks at Controller
        // only when a request arrives.
        Host.OnJoinTokenRequest = [this] { Controller->OnJoinTokenUpdated(Relay.MakeJoinToken(Me, Channel)); };
        Controller.emplace();
        Controller->Init();
    }
    ~VoiceControllerTest() override {
        Controller->DeInit();
        Controller.reset();
        VivoxVoiceManager::FreeInstance();
        VivoxVoiceManager::CreateAudio = nullptr;
        (void)SoundManager::DisposeInstanceAsync();
    }
    template <class Until> void RunFramesUntil(Until condition) {
        Program.StepUntil([&] {
            // The relay's work comes first, so the controller and the condition see its results in
            // the same frame.
            RelayContext->Tick();
            Controller->Tick();
            return condition();
        });
    }

    const base::Ref<Duskel::Async::ThreadSyncContext> RelayContext = base::Make<Duskel::Async::ThreadSyncContext>();
    // Comes before the relay and the controller in the order of members, so this context is
    // current while they are created. It is restored after both are gone.
    const base::SyncContextScope Scope{RelayContext};
    const base::Ref<BattleVoiceSettings> Settings =
        engine::Resources::Load<BattleVoiceSettings>("settings/BattleVoice");
    VoiceRelay Relay;
    TestVoiceHost Host;
    // Optional, so that a test can replace the controller while the battle and the voice manager
    // live on.
    std::optional<BattleVoiceController> Controller;
    const std::string Me = Battle->GetLocalPlayerSessionInfo().UniqueSessionId;
};

TEST_F(VoiceControllerTest, ThePlayerChoosesWhomTheyHear) {
    auto& voices = VivoxVoiceManager::Instance();
    SoundManager& sounds = SoundManager::Instance();
    SessionInfoPlayer& bob =
        **Battle->SessionInfoPlayers.Find([&](const auto& player) { return player->UniqueSessionId != Me; });
    std::vector<bool> notifications;
    Controller->EventSpeechDetected += [&](SessionInfoPlayer& player, bool speaks) {
        // Speech of other players is ignored, so the expected list depends on Bob alone.
        if (&player == &bob) notifications.push_back(speaks);
    };
    CmdStartGameDesc start;
    start.VivoxSessionId = Channel;
    start.VivoxLoginToken = Relay.MakeLoginToken(Me);
    start.VivoxJoinToken = Relay.MakeJoinToken(Me, Channel);
    Controller->OnGameStarted(start);
    RunFramesUntil([&] { return voices.IsConnectedToChannel(Channel); });
    EXPECT_THAT(Host.Requests, ElementsAre()) << "the tokens were sent with the battle";

    // Bob speaks until the end of the test, so the indicator's state depends only on whether he is
    // muted.
    const TonePlayer bobsVoice(Relay, bob.UniqueSessionId, Channel);
    RunFramesUntil([&] { return Controller->IsSpeechDetected(bob); });
    EXPECT_THAT(notifications, ElementsAre(true));
    auto& speaker = *engine::Instantiate(*engine::Resources::Load<engine::SceneObject>("templates/ui/battle/speaker"))
                         .Get<VoiceChatIndicatorSlot>();
    speaker.UIBehaviour::Init();
    speaker.SetParticipant(bob);
    // The middle value shows that the indicator returns when Bob is unmuted in mid-speech. The
    // last one leaves him muted, which the checks below rely on.
    for (const bool isMuted : {true, false, true}) {
        Controller->MutePlayer(bob, isMuted);
        EXPECT_NE(speaker.GetObject().IsActive(), isMuted) << "while Bob is speaking";
    }
    speaker.DeInit();
    EXPECT_TRUE(Controller->IsPlayerMuted(bob));
    // Of the two players in the channel, the one that isn't the local player is Bob. The mute has
    // to reach the voice session too, not just the controller.
    const auto participant =
        *voices.TransmittingSession()->Participants.Find([](const auto& participant) { return !participant->IsSelf; });
    EXPECT_TRUE(participant->LocalMute);

    sounds.SetVoiceIncomingVolume(0.5f);
    EXPECT_EQ(voices.AudioOutputDevices().VolumeAdjustment, 5); // halfway between -15 and 25
    sounds.SetVoiceOutcomingEnabled(true);
    // A volume of 0 mutes the microphone although outgoing voice has just been enabled.
    sounds.SetVoiceOutcomingVolume(0);
    EXPECT_TRUE(voices.AudioInputDevices().IsMuted);

    // Switching incoming voice off leaves the channel at once, without a frame in between.
    // Switching it on again leads to a request for a new join token, which the host's callback
    // answers.
    sounds.SetVoiceIncomingEnabled(false);
    EXPECT_FALSE(voices.IsConnectedToChannel(Channel));
    sounds.SetVoiceIncomingEnabled(true);
    RunFramesUntil([&] { return voices.IsConnectedToChannel(Channel); });
    EXPECT_THAT(Host.Requests, testing::Contains("CmdVivoxJoinTokenRequestDesc"));
    RunFramesUntil([&] { // Bob is also muted in the new connection
        // There may be no session yet, or one that doesn't list Bob, so this waits for a muted
        // participant instead of checking once.
        const auto channel = voices.TransmittingSession();
        return channel && channel->Participants.Exists([](const auto& participant) { return participant->LocalMute; });
    });

    // The new controller can't take the mute from the old one, which is destroyed first, so the
    // setting has to be kept somewhere else.
    Controller->DeInit();
    Controller.emplace();
    Controller->Init();
    EXPECT_TRUE(Controller->IsPlayerMuted(bob)) << "muted players stay muted when the local player rejoins the battle";
}

}
