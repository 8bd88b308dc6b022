#include "client/village/ScreenActions.h"
#include "client/village/VillageUiTest.h"
#include "engine/ui/InputField.h"
#include "game/data/kinds/Arenas.h"
#include "protocol/login/Handshakes.h"

namespace {

/// A player who is interrupted by a lost connection, another device or a battle. SCREENS=100 in the environment tests
/// all screens of the village, which takes minutes.
struct InterruptionsTest : VillageUiTest {
    InterruptionsTest() : VillageUiTest(/*hour*/ 14, {.Content = "content", .HasSocialBots = true}) {
        StartGame();
        WaitForVillage();
    }

    /// Returns functions that open the chat, the screen of each action, and each screen that can cover the village.
    static std::vector<std::function<void()>> GetScreenOpeners() {
        std::vector<std::function<void()>> openers{OpenPanel<PanelType::CommunicationsPanel>};
        std::set<void (*)()> addedScreens;
        for (const ScreenAction& action : ScreenActions)
            if (addedScreens.insert(action.OpenScreen).second) openers.push_back(action.OpenScreen);
        const int32_t count = UIManager::SubpanelsContainer.Instance()->PanelGetters().Count();
        for (int32_t i = 0; i < count; ++i)
            openers.push_back([i] {
                auto& screens = *UIManager::SubpanelsContainer.Instance();
                screens.ShowPanel(screens.PanelGetters()[i]);
            });
        return openers;
    }

    // ---- Interruptions

    void LoseConnection() {
        MultiPlayerManager::Instance().DisconnectFromHost();
        ReconnectFromBoard();
    }
    void LogInFromOtherDevice() {
        const auto kick = BX::Network::CmdDesc::Get<ZR_MultiplayerCore::CmdDisconnectDesc>();
        kick->Error = ZR_MultiplayerCore::DisconnectMessage::KcOtherDeviceLogined;
        ZR_MultiplayerCore::CmdDisconnect::EventExecute.SafeInvoke(kick);
        ReconnectFromBoard();
    }
    void GoIntoBattle() {
        MainManager::Instance()->Workflow().LoadTutorialBattle(BattleMode::Training, ArenaType::Breendalen);
        RunUntil([] { return ClientProgram::IsBattleInState(BattleSessionState::WaitStartBattle); });
        Restart(); // leaves the battle, and waits for the village
    }
    /// Confirms the board about the lost connection, and taps while the game returns to the village.
    void ReconnectFromBoard() {
        RunUntil([] { return UIMessageBoard::Instance().IsShowingGameEnd(); });
        WaitUntilStable();
        AnswerNextBoard();
        RunUntil([] { return !ClientProgram::IsVillageShown(); });
        RestoreServerKey(); // waits until the game has restarted, which replaces the servers' key
        RunUntil([this] { return TapNextButton(), ClientProgram::IsVillageShown(); }, /*maxSteps*/ 30'000,
                 /*seconds*/ 0.004);
        if (m_taps % 2) TapNextButton(); // lifts the finger
        WaitUntilStable();
    }
    /// Puts a finger down where the player remembers a button: the chat, the battles, the menu or the avatar. Every
    /// second call lifts it.
    void TapNextButton() {
        constexpr std::array<Vector2f, 4> Buttons{{{.13f, .82f}, {.88f, .09f}, {.96f, .95f}, {.04f, .93f}}};
        engine::Input& input = engine::Input::Current();
        const Vector2f position = Buttons[m_taps++ / 2 % Buttons.size()];
        if (m_taps % 2)
            input.Report(engine::FingerDown{1, {position.X * float(WindowSize.X), position.Y * float(WindowSize.Y)}});
        else
            input.Report(engine::FingerUp{1});
    }

    /// Confirms the deletion of the account, and returns while the board for it is still closing.
    void ConfirmAccountDeletion() {
        ReturnToMainScreen();
        VillageSubpanels::Open([](auto& halves) { halves.ForceShowAccount(/*showWithMailArrow*/ false); });
        WaitUntilStable();
        PressInHalf(PanelSide::Right, "content/ready/ways/delete");
        GetFrontPanel()->GetObject().GetInChildren<engine::InputField>()->SetText("DELETE");
        Press(dynamic_cast<ZRMessageBoardPanel&>(*GetFrontPanel()).Buttons()[0]->GetObject());
    }

private:
    size_t m_taps = 0;
};

TEST_F(InterruptionsTest, ThePlayerCanReturnFromEveryScreen) {
    const auto interruptions = {&InterruptionsTest::LoseConnection, &InterruptionsTest::LogInFromOtherDevice,
                                &InterruptionsTest::GoIntoBattle};
    const size_t count = std::min<size_t>(EnvironmentNumber("SCREENS", 1), GetScreenOpeners().size());
    for (size_t screen = 0; screen < count; ++screen)
        for (const auto interrupt : interruptions) {
            ReturnToMainScreen();
            GetScreenOpeners()[screen]();
            WaitUntilStable();
            SCOPED_TRACE(ShownScreen());
            (this->*interrupt)();
            ASSERT_THAT(Errors, testing::IsEmpty());
        }
}

TEST_F(InterruptionsTest, ThePlayerCanContinueIfTheAccountIsNotDeleted) {
    AccessHostVillage([](GameServers::HostVillage& village) { // the price of a clan
        village.VillageController->ChangeResourceCount(ResourceType::Premium, 500, ResourceChangeReason::Tutorial);
    });
    using ZR::MetagameService::Clans::ClanInvitePolicyDto;
    const GameServers::Clan clan = Servers->Clans->Create(
        PlayerSession().AccountID, {.Name = "Wolves", .InvitePolicy = ClanInvitePolicyDto::Open});
    const int32_t bob = Servers->Accounts->Register({.Name = "Bob", .Password = "longship"}).Info.ID;
    ASSERT_TRUE(Servers->Clans->Join(bob, {.ClanId = clan.Info.Id}));
    ConfirmAccountDeletion();
    RunUntil([] { return ShownScreen() == "FailedToDeleteAccountClanLeader"; }, 3000, /*seconds*/ 0.001);
    AnswerAllBoards(); // throws if input stays blocked
    ConfirmAccountDeletion();
    LoseConnection();
}

}
