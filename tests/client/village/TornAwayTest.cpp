#include "client/village/AtHome.h"
#include "client/village/Errands.h"
#include "game/data/kinds/Arenas.h"
#include "protocol/login/Handshakes.h"

namespace {

/// A player who is interrupted by a lost connection, another device or a battle. SCREENS=100 in the environment tests
/// all screens of the village, which takes minutes.
struct TornAwayTest : AtHome {
    TornAwayTest() : AtHome(14, {.Content = "content", .HasPeople = true}) {
        Begin();
        Come();
    }

    /// Returns functions that open the chat, the screen of each action, and each overlay.
    static std::vector<std::function<void()>> Ways() {
        std::vector<std::function<void()>> ways{GoTo<PanelType::CommunicationsPanel>};
        std::set<void (*)()> known;
        for (const Errand& errand : Errands)
            if (known.insert(errand.Go).second) ways.push_back(errand.Go);
        const int32_t count = UIManager::SubpanelsContainer.Instance()->PanelGetters().Count();
        for (int32_t i = 0; i < count; ++i)
            ways.push_back([i] {
                auto& screens = *UIManager::SubpanelsContainer.Instance();
                screens.ShowPanel(screens.PanelGetters()[i]);
            });
        return ways;
    }

    // ---- Interruptions

    void LoseLine() {
        MultiPlayerManager::Instance().DisconnectFromHost();
        TryAgain();
    }
    void MeetOtherDevice() {
        const auto kick = BX::Network::CmdDesc::Get<ZR_MultiplayerCore::CmdDisconnectDesc>();
        kick->Error = ZR_MultiplayerCore::DisconnectMessage::KcOtherDeviceLogined;
        ZR_MultiplayerCore::CmdDisconnect::EventExecute.SafeInvoke(kick);
        TryAgain();
    }
    void GoIntoBattle() {
        MainManager::Instance()->Workflow().LoadTutorialBattle(BattleMode::Training, ArenaType::Breendalen);
        RunUntil([] { return PlayedProgram::IsIn(BattleSessionState::WaitStartBattle); });
        Restart();
    }
    /// The board is on top of the current screen.
    void TryAgain() {
        RunUntil([] { return UIMessageBoard::Instance().TellsOfEnd(); });
        Settle();
        PressNext();
        RunUntil([] { return !PlayedProgram::IsHome(); });
        LetHimIn();
        RunUntil([this] { return TapSomewhere(), PlayedProgram::IsHome(); }, 30'000, 0.004);
        if (m_taps % 2) TapSomewhere(); // lifts the finger
        Settle();
    }
    /// Taps while the game is loading, where the player remembers buttons: the chat, the battles, the menu and the
    /// avatar.
    void TapSomewhere() {
        constexpr std::array<Vector2f, 4> Buttons{{{.13f, .82f}, {.88f, .09f}, {.96f, .95f}, {.04f, .93f}}};
        engine::Input& input = engine::Input::Current();
        const Vector2f share = Buttons[m_taps++ / 2 % Buttons.size()];
        if (m_taps % 2)
            input.Report(engine::FingerDown{1, {share.X * float(Window.X), share.Y * float(Window.Y)}});
        else
            input.Report(engine::FingerUp{1});
    }

private:
    size_t m_taps = 0;
};

TEST_F(TornAwayTest, ComesBackFromEverywhere) {
    const auto ends = {&TornAwayTest::LoseLine, &TornAwayTest::MeetOtherDevice, &TornAwayTest::GoIntoBattle};
    const size_t count = std::min<size_t>(Wish("SCREENS", 1), Ways().size());
    for (size_t way = 0; way < count; ++way)
        for (const auto end : ends) {
            GoHome();
            Ways()[way]();
            Settle();
            SCOPED_TRACE(Seen());
            (this->*end)();
            ASSERT_THAT(Errors, testing::IsEmpty());
        }
}

}
