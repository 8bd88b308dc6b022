/*
 * Runs the client against a village host that can misbehave, and checks how a session begins,
 * continues and ends. The tests log in through the fixture, let the host refuse, kick, fall silent
 * or break the connection, and run frames until the counters SessionEnds, BoardsShown and Restarts
 * show the outcome. The loops over ways to fail call Restart after each case, because it creates a
 * new client and sets these counters to zero.
 */
#include "client/connection/ServersTest.h"
#include "client/village/VillageHandlers.h"
#include "engine/scene/Scene.h"
#include "village/buildings/VillageController.h"
#include "village/session/GameTime.h"

namespace {

using namespace BX::Network;
using namespace ZR_MultiplayerCore;
using testing::ElementsAre;

struct VillageHostTest : ServersTest {
    /// Sends a request, and records in LastAnswer how it ends.
    Duskel::Async::FireAndForget SendRequest() { return SendRequest(&LastAnswer); }
    // The answer stays "none yet" while the request is pending, so a test can tell a request that
    // hangs from one that failed. The string must outlive the request, which writes to it through
    // the pointer.
    static Duskel::Async::FireAndForget SendRequest(std::string* answer) {
        *answer = "none yet";
        auto request = CmdDesc::Get<CmdLoadChannelChatDesc>();
        try {
            co_await Servers().SendToHostRequestAsync(std::move(request));
            *answer = "answered";
        } catch (const CommandRequestException&) {
            *answer = "failed";
        }
    }
    // Needs a connected client, since it takes the last connection of the server. The reason is
    // sent before the connection is closed, because the client chooses its board by it.
    void Kick(DisconnectMessage reason) {
        const auto client = Host->Server->Connection->ClientConnections().back();
        auto kick = CmdDesc::Get<CmdDisconnectDesc>();
        kick->Error = reason;
        client->Send(std::move(kick));
        client->Disconnect(NetTransportCloseStatus::PolicyViolation);
    }

    std::string LastAnswer;
};

TEST_F(VillageHostTest, LetsThePlayerIntoTheirVillage) {
    int villages = 0;
    Servers().EventVillageReceived += [&](const auto&) { ++villages; };
    // The middle entry isn't valid JSON. It must leave the list too, without holding up the entry
    // behind it: the host gets two events, and the list still becomes empty.
    Profile::Instance().AuthenticationSettings.LogEventsToSend = {R"({"EventName":"first"})", "{damaged",
                                                                  R"({"EventName":"last"})"};
    EnterVillage();
    EXPECT_EQ(villages, 1);
    const auto& village = *Servers().VillageSession();
    EXPECT_EQ(village.AccountID, Profile::Instance().AuthenticationSettings.PlayerID);
    EXPECT_EQ(village.VillageController->GetResourceCount(ResourceType::Premium),
              TestVillage::LoadStored().VillageDesc.Gold);
    EXPECT_FALSE(UIManager::IsUIBlock());
    RunUntil([&] { return Profile::Instance().AuthenticationSettings.LogEventsToSend.empty(); });
    EXPECT_THAT(Host->LogEvents, ElementsAre("first", "last"));
    EXPECT_EQ(SessionEnds + BoardsShown, 0);
}

/// When the device was asleep or its clock was changed, the player stays in the village.
TEST_F(VillageHostTest, TheTimeIsSentAgainAfterTheClockChanged) {
    EnterVillage();
    // The last two shifts are 400 days ahead and 40 days back. After each one, the game time must
    // come within a second of the servers' time without a new login.
    for (const int32_t hours : {2, -3, 400 * 24, -40 * 24}) {
        Environment->Clock.ShiftDate(std::chrono::hours(hours));
        RunUntil([&] { return std::abs((GameTime() - Accounts->Time->UtcNow()).TotalSeconds()) < 1; });
    }
    EXPECT_EQ(SessionEnds + BoardsShown, 0);
}

TEST_F(VillageHostTest, ThePlayerIsToldWhyTheyCannotConnect) {
    using enum UIMessageBoardType;
    // Even a refused connection must report one session end, as ExpectFailureBoard expects by
    // default. 426 is handled apart, because the first button of its board doesn't restart the
    // game.
    for (const auto& [status, board] :
         std::initializer_list<std::pair<int64_t, UIMessageBoardType>>{{302, NoInternetConnection},
                                                                       {400, NoInternetConnection},
                                                                       {401, Unauthorized},
                                                                       {403, InternalServerError},
                                                                       {426, OldVersion},
                                                                       {429, NoInternetConnection},
                                                                       {500, InternalServerError},
                                                                       {503, ServerMaintenance},
                                                                       {504, ServerMaintenance}}) {
        Host->Status = status;
        Servers().ConnectToHost();
        if (board == OldVersion) { // its button opens the new version
            RunUntil([&] { return BoardsShown > 0; });
            EXPECT_EQ(GetShownType(), board);
            Hide();
        } else
            ExpectFailureBoard(board, base::ToText(status));
        Restart();
    }
}

TEST_F(VillageHostTest, TheSessionEndsOnceWhateverTheReason) {
    // These are functions because each run has a new connection: Host->Client() has to be looked
    // up when the session is ended, not when the table is built. The first three act on the host's
    // side of the connection, the last one on the client's.
    const std::pair<const char*, std::function<void()>> ends[] = {
        {"killed", [this] { (void)Host->Client().DisposeAsync(); }},
        {"rubbish", [this] { test::SendBytes(Host->Client(), base::Bytes(40, 0xEE)); }},
        {"closed", [this] { (void)Host->Client().TryClose(NetTransportCloseStatus::EndpointUnavailable, {}); }},
        {"failed web request", [] { Servers().DisconnectFromHost(); }}, // after which the game disconnects
    };
    for (const bool isStillLoading : {false, true})
        for (const auto& [name, end] : ends) {
            Host->WithholdsChats = isStillLoading;
            // Without the chats the village doesn't finish loading, so EnterVillage would wait in
            // vain. The blocked UI shows that loading has begun.
            if (isStillLoading) {
                LogIn();
                RunUntil([&] { return UIManager::IsUIBlock(); });
            } else
                EnterVillage();
            // From here on the host withholds the chats in both cases, so the request below is
            // still pending when the connection ends. Otherwise it could be answered, and wouldn't
            // show that pending requests fail.
            Host->WithholdsChats = true;
            SendRequest();
            for (int i = 0; i < 5; ++i) TickServers();
            end();
            ExpectFailureBoard(UIMessageBoardType::Disconnected, name);
            EXPECT_EQ(LastAnswer, "failed") << name;
            // While the village is loading, a chat that can't be requested any more counts as loaded. So the player may
            // have entered the village in the meantime.
            EXPECT_TRUE(VillagesEntered == 1 || (isStillLoading && VillagesEntered == 0)) << name;
            Restart();
        }
}

TEST_F(VillageHostTest, RejectsTheTokenOfAnotherAccount) {
    Profile::Instance().AuthenticationSettings.PlayerID = 12345; // the token is for the player's own account
    LogIn();
    ExpectFailureBoard(UIMessageBoardType::FailedConnect, "another account");
}

TEST_F(VillageHostTest, KicksThePlayer) {
    using enum DisconnectMessage;
    // The board next to NeedRelogin is only a filler. That case isn't compared with a board.
    for (const auto& [reason, board] : std::initializer_list<std::pair<DisconnectMessage, UIMessageBoardType>>{
             {NotValidated, UIMessageBoardType::Kicked},
             {KcOtherDeviceLogined, UIMessageBoardType::OtherDeviceLogined},
             {DisconnectMessage::ServerMaintenance, UIMessageBoardType::ServerMaintenance},
             {TMCannotConnectBattleHost, UIMessageBoardType::YourBattleIsOver},
             {LoginBanned, UIMessageBoardType::YouAccountBanned},
             {NeedRelogin, UIMessageBoardType::Default}}) {
        EnterVillage();
        auto& account = Profile::Instance().AuthenticationSettings;
        // The 7 only has to differ from -1, so that the check below can tell whether the client
        // has cleared the port.
        account.BattlePort = 7; // there is a battle to return to
        Kick(reason);
        // ExpectFailureBoard doesn't fit here: it waits for a board and expects no restart until
        // its button is tapped.
        if (reason == NeedRelogin) { // the game restarts without a board
            RunUntil([&] { return Restarts == 1 && SessionEnds == 1; });
            EXPECT_EQ(BoardsShown, 0);
        } else
            ExpectFailureBoard(board, base::EnumText(reason));
        // After two of the reasons, the next login mustn't use the data of the battle.
        EXPECT_EQ(account.BattlePort, reason == NeedRelogin || reason == TMCannotConnectBattleHost ? -1 : 7);
        // Four of the reasons leave the 7 in place, and the next round would then log in with a
        // battle to return to.
        account.BattlePort = -1;
        Restart();
    }
}

struct BrokenLabel : engine::Component {
    void Show(const base::Ref<CmdRateInfoDesc>&) { throw base::NullReferenceException(); }
    RECORD(BrokenLabel)
};
DESCRIBE(BrokenLabel, Base<engine::Component>)

/// A rule of the village that throws an exception when it is applied.
struct FailingRule : base::Object {
    // A template, so that the same failing rule can be attached to the events of two different
    // messages.
    template <class M> void Apply(const base::Ref<M>&) { throw base::InvalidOperationException(); }
};

// The same rule throws for both messages, so it is the message that decides: a failure while
// handling CmdRateInfo is survived, whereas one while handling CmdAllEpisodesOpened ends the
// session.
TEST_F(VillageHostTest, OnlyAFailingRuleOfThePlayersVillageEndsTheConnection) {
    EnterVillage();
    const auto notify = [&](base::Ref<CmdDesc> message) {
        Host->Server->Connection->ClientConnections().back()->Send(std::move(message));
        // The first check expects that nothing happens, so there is no condition to wait for.
        // Twenty frames give the message time to arrive and be handled.
        for (int i = 0; i < 20; ++i) TickServers();
    };
    auto& label = engine::Scene::Create("label").Add<BrokenLabel>();
    const auto rule = base::Make<FailingRule>();
    CmdRateInfo::EventExecute += Method<&BrokenLabel::Show>(&label);
    CmdRateInfo::EventExecute += Method<&FailingRule::Apply<CmdRateInfoDesc>>(rule.Get());
    notify(CmdDesc::Get<CmdRateInfoDesc>()); // other players cause this message, so no failure may end the session
    EXPECT_EQ(SessionEnds, 0);
    // The events are static and outlast this test, while the label and the rule don't. A handler
    // left behind would also throw in later tests.
    CmdRateInfo::EventExecute -= Method<&BrokenLabel::Show>(&label);
    CmdRateInfo::EventExecute -= Method<&FailingRule::Apply<CmdRateInfoDesc>>(rule.Get());

    CmdAllEpisodesOpened::EventExecute += Method<&FailingRule::Apply<CmdAllEpisodesOpenedDesc>>(rule.Get());
    notify(CmdDesc::Get<CmdAllEpisodesOpenedDesc>());
    ExpectFailureBoard(UIMessageBoardType::Disconnected, "rule");
    CmdAllEpisodesOpened::EventExecute -= Method<&FailingRule::Apply<CmdAllEpisodesOpenedDesc>>(rule.Get());
}

TEST_F(VillageHostTest, CanDisconnectSilentlyDuringABattle) {
    EnterVillage();
    // The client learns this through CanHiddenDisconnectFromHost. Outside a battle, the same
    // reason shows the board OtherDeviceLogined, as KicksThePlayer checks.
    IsInBattle = true;
    Kick(DisconnectMessage::KcOtherDeviceLogined);
    RunUntil([&] { return SessionEnds == 1; });
    for (int i = 0; i < 20; ++i) TickServers();
    EXPECT_EQ(BoardsShown + Restarts, 0);
    EXPECT_FALSE(Servers().IsVillageSessionValid());
}

TEST_F(VillageHostTest, IsDisconnectedWhenItStaysSilent) {
    // The host still accepts the connection but doesn't pass it on to the server, so the client is
    // connected and gets no answer to anything.
    Host->IsSilent = true;
    Servers().ConnectToHost();
    RunUntil([&] { return Servers().HostConnection()->Connected(); });
    SendRequest();
    // AdvanceTime moves the clock in steps of one second with five frames each, so the client
    // can't miss its limit in a single jump. The session must last 95 seconds and be over after
    // 105, which leaves some tolerance around the limit.
    AdvanceTime(std::chrono::seconds(95));
    EXPECT_EQ(SessionEnds, 0);
    AdvanceTime(std::chrono::seconds(10));
    ExpectFailureBoard(UIMessageBoardType::Disconnected, "hangs");
    EXPECT_EQ(LastAnswer, "failed");
}

}
