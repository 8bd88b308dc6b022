/*
 * Plays the host's part after a battle has been offered and checks whether the player's search
 * goes on. Events of MultiPlayerManager open the offer, deliver the players' answers and report
 * how the preparations ended. The overlay container reacts to them, but resumes the search only
 * once its panels have been hidden. The test search in Lobby makes a resumed search visible as one
 * line in CallLog.
 */
#include "base/Describe.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "screens/TestBattleSearch.h"
#include "screens/VillageScreensTest.h"
#include "screens/shared/VillageOverlayUpperContainer.h"

namespace {

using engine::CallLog;
using enum ZR::MetagameService::LobbyState;

struct OfferedBattle : VillageScreensTest {
    OfferedBattle() {
        Lobby.emplace(); // replaces the manager's own search
        // The container must exist before a test sends events, since the tests reach it through
        // Current().
        UIManager::VillageOverlayUpperContainer.Create(UIManager::Instance().UICamera());
    }
    // This runs before the members are destroyed, so the container is gone before the search in
    // Lobby is.
    ~OfferedBattle() override { UIManager::VillageOverlayUpperContainer.Free(); }
    // Panels load over several steps. Without this wait, the next event could arrive while the
    // previous change is still under way.
    void WaitForNextPanel() {
        StepUntil([] { return !VillageOverlayUpperContainer::Current()->IsNextPanelLoading(); });
    }
    // Reports one player's answer as an event from the host would; only the account tells who has
    // answered.
    void SendAnswer(int32_t account, bool isReady) {
        ZR_Core::PlayerDesc player;
        player.AccountID = account;
        MultiPlayerManager::Instance().EventPlayerReadyForBattle.SafeInvoke(ZR_Core::QueueClient(player), isReady);
    }

    std::optional<TestBattleSearch> Lobby; ///< logs the start and end of each search in CallLog
};

/// Checks whether the player searches again after each possible end of the preparations for an offered battle.
TEST_F(OfferedBattle, TheSearchContinuesUnlessThePlayerOrTheirGroupDeclines) {
    const int32_t me = Village().AccountID, friendID = 70077, stranger = 70088;
    // In a group, one refusal or one missing answer counts for all. If the player is ready but the
    // friend is silent when the time is over, the search ends; if both are ready, it goes on. A
    // stranger's refusal never ends it.
    struct Case {
        bool IsInGroup;
        std::vector<std::pair<int32_t, bool>> Answers;
        ZR::MetagameService::LobbyState End;
        bool SearchesAgain;
    };
    // TimeLeft means that the time is over.
    const Case cases[] = {
        {false, {}, Success, false},
        {false, {}, Error, false},
        {false, {}, HostNotFound, true},
        {false, {{stranger, false}}, LeavePlayer, true},
        {false, {{me, false}}, LeavePlayer, false},
        {false, {{me, true}}, TimeLeft, true},
        {false, {}, TimeLeft, false},
        {true, {{stranger, false}}, LeavePlayer, true},
        {true, {{me, true}, {friendID, false}}, LeavePlayer, false},
        {true, {}, LeavePlayer, true},
        {true, {{me, true}}, TimeLeft, false},
        {true, {{me, true}, {friendID, true}}, TimeLeft, true},
    };
    auto& servers = MultiPlayerManager::Instance();
    for (const Case& each : cases) {
        // All cases share one village, so the group of the previous case must be removed; 0 means
        // no group.
        Village().BattleGroupID = each.IsInGroup ? 5 : 0;
        PlayerSession().BattleGroup.Players.Clear();
        for (const int32_t id : {me, friendID})
            if (each.IsInGroup) PlayerSession().BattleGroup.Players.Add(id, {.AccountID = id});
        servers.EventTeamsCreated.SafeInvoke(false);
        WaitForNextPanel();
        // The answers must come before the final state, which is judged by them.
        for (const auto& [account, isReady] : each.Answers) SendAnswer(account, isReady);
        servers.EventChangeLobbyState.SafeInvoke(each.End);
        EXPECT_THAT(CallLog::PopLines(), testing::IsEmpty());
        // The search only continues after the next change of screens.
        VillageOverlayUpperContainer::Current()->HideAllPanels();
        WaitForNextPanel();
        // The flag is compared as a number: exactly one line if the search goes on, none
        // otherwise. The pointer difference is the index of the case, counted from 0.
        EXPECT_EQ(CallLog::PopLines().size(), each.SearchesAgain) << "case " << &each - cases;
    }
}

TEST_F(OfferedBattle, TheSearchEndsWithAMessageIfThereIsNoHostTwiceInARow) {
    auto& servers = MultiPlayerManager::Instance();
    for (const bool isFirst : {true, false}) {
        servers.EventTeamsCreated.SafeInvoke(false);
        WaitForNextPanel();
        servers.EventChangeLobbyState.SafeInvoke(HostNotFound);
        VillageOverlayUpperContainer::Current()->HideAllPanels();
        WaitForNextPanel();
        RunFrames(20);
        // The first failure resumes the search and shows no board. The second logs nothing and
        // shows one, so both values flip together.
        EXPECT_EQ(CallLog::PopLines().size(), isFirst);
        EXPECT_EQ(!Boards().CurrentMessage(), isFirst);
    }
    Boards().HidePanel();
    WaitForScreens();
}

}
