/*
 * Runs a battle host inside the test process and connects clients to its URL. Battle time comes
 * from a manual clock that moves by one frame before each call of Frame, so minutes of battle take
 * only as long as their computation. Messages, however, need real time to arrive, so tests that
 * depend on one use Await, and those that only let the battle go on use RunUntil. Unhandled errors
 * are collected in Errors, and both loops stop at the first one.
 */
#include "battlehost/HostManager.h"

#include "UnhandledErrors.h"
#include "WaitUntil.h"
#include "app/Program.h"
#include "base/ManualClock.h"
#include "battlehost/BattleClient.h"
#include "battlehost/IVoiceService.h"
#include "battlehost/TestSetup.h"
#include "game/balance/BalanceManager.h"
#include "game/balance/GameSettingsLoader.h"
#include "game/battle/IMainManager.h"
#include "game/battle/signals/MapActionController.h"
#include "game/characters/CharacterManager.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/fatality/FatalityController.h"
#include "net/connections/TestConnection.h"
#include "net/udp/RudpClient.h"
#include "protocol/CountAllocations.h"
#include "protocol/battle/ConnectAnswer.h"
#include "protocol/battle/CourseCommands.h"
#include "protocol/battle/JoiningCommands.h"
#include "protocol/battle/RespawnCommands.h"
#include "protocol/battle/SteeringCommands.h"
#include "protocol/login/Handshakes.h"
#include "protocol/services/VoiceCommands.h"

#include <gmock/gmock.h>

namespace {
using namespace BX::Network;
using namespace ZR_MultiplayerCore;
using ZR_Core::Managers::BalanceManager;

/// A battle host in this process. Its clock runs as fast as the battle can be simulated. Player 20001 joins with the
/// key "in 1", player 20002 with "in 2", and so on.
struct HostManagerTest : testing::Test {
    ~HostManagerTest() override {
        // As a member, the host would otherwise live on after this body and see the clock change
        // under it.
        Host.reset();
        Clock.RestoreDeviceClock();
        NetworkThread::Instance()->Send([] {}); // waits until that thread no longer uses the clock
    }
    static BattleSetup MakeSetup(int32_t players) {
        BalanceManager::Instance().Load(ZR_Core::GameSettingsLoader(), engine::Folders::Content / "balance");
        BattleSetup setup = MakeTestSetup(players);
        // SendsMessagesOnlyToTheirRecipients checks that the battle takes this value over.
        setup.FatalityEnabled = false;
        return setup;
    }
    void StartBattle(int32_t players, BattleMode mode = BattleMode::RealtimeMultiplayer) {
        BattleSetup setup = MakeSetup(players);
        setup.BattleMode = mode;
        const auto healing = static_cast<int32_t>(CharacterEffectType::Life01);
        // Gives each player something that a bot could use up. Without it, the check in
        // RunsABattleToTheEnd that bots leave these alone would prove nothing.
        for (const auto& player : setup.Players)
            player.GameplayInfo->LocketDescs = {{.Count = 5, .BalanceID = healing}};
        Host.emplace(std::move(setup), *Program.Application);
    }
    void RunFrame() {
        // The clock and the battle advance by the same amount, so limits measured by either of
        // them agree.
        Clock.Advance(base::TimeSpan::FromSeconds(HostManager::FrameTime));
        Host->Frame(HostManager::FrameTime);
    }
    // Checks the condition before each frame and returns false when the simulated time is over or
    // an unhandled error has been reported. The condition isn't checked again after the last
    // frame. With a condition that is always false, it just lets the given time pass.
    template <class F> bool RunUntil(double seconds, F condition) {
        for (; seconds > 0 && Errors.empty(); seconds -= HostManager::FrameTime) {
            if (condition()) return true;
            RunFrame();
        }
        return false;
    }

    /// Like RunUntil, but each frame leaves the network a millisecond of real time to deliver messages.
    template <class F> bool Await(F condition) {
        // The limit is 200 simulated seconds. The condition is called once before each frame, so a
        // condition can count frames by counting its calls.
        return RunUntil(200, [&] {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            return condition();
        });
    }

    // Declared first, so it exists before the program and the host start and is destroyed after
    // them.
    base::ManualClock Clock;
    ::Program<PlainLauncher> Program;
    UnhandledErrors Errors;
    std::optional<HostManager> Host;
};

TEST_F(HostManagerTest, EndsWhenNoPlayerJoins) {
    StartBattle(2);
    // Nobody connects, so no real time is needed. The host must give up within 70 simulated
    // seconds, and without a battle there is nothing to report.
    EXPECT_TRUE(RunUntil(70, [&] { return Host->Battle().IsAbandoned(); }));
    EXPECT_FALSE(Host->Report());
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(HostManagerTest, BotsGrowWithTrophiesAndNotWithThePlayersShip) {
    // Starts a host with one player and returns the ship level of the first bot. The bot's own
    // level is 15 in both calls, so only the player's ship and trophies can make a difference.
    const auto shipOfBots = [&](int32_t ownShip, int32_t trophies) {
        BattleSetup setup = MakeSetup(1);
        setup.Players[0].GameplayInfo->DrakarLevel = ownShip;
        setup.Players[0].GameplayInfo->PlayerTrophies = trophies;
        setup.Bots[0].Level = 15;
        Host.emplace(std::move(setup), *Program.Application);
        const HostedBattle& battle = Host->Battle();
        const auto* bot = battle.SessionInfoPlayers.Find([](const auto& info) { return info->IsBot(); });
        const auto& botInfo = *battle.PlayersGameplayInfo[(*bot)->AccountID];
        EXPECT_EQ(botInfo.AccountLevel, 15) << "other players must see the bot's own level";
        return botInfo.DrakarLevel;
    };
    // A player with a ship of level 9 but no trophies gets bots with level 1, while one with level
    // 1 and 5000 trophies gets better ones. A rule that copied the player's ship would fail both
    // checks.
    EXPECT_EQ(shipOfBots(9, 0), 1);
    // Ends the first host before MakeSetup loads the balance again. Calling emplace would end it,
    // too, but only after that.
    Host.reset();
    EXPECT_GT(shipOfBots(1, 5000), 1);
}

TEST_F(HostManagerTest, BeginnersStartWithTheirBestHero) {
    BattleSetup setup = MakeSetup(6);
    for (const auto& player : setup.Players) {
        player.GameplayInfo->PlayerTotalBattles = 5; // enough for two heroes at a time
        auto& heroes = player.GameplayInfo->Characters;
        // Makes the second hero better than the first, so that simply taking the first of the list
        // fails the test.
        heroes[1].Metascore = heroes[0].Metascore + 1;
    }
    Host.emplace(std::move(setup), *Program.Application);
    // Only one of the six players connects. The others must get their best hero all the same.
    const BattleClient ann(Host->Url(), 20001, "in 1");
    for (int32_t account = 20001; account <= 20006; ++account) {
        ASSERT_TRUE(Await([&] { return bool(Session().GetPlayerByAccountID(account)); }));
        const auto& heroes = Battle().DrakarManager->GetCharacterDrakar(account)->Characters;
        EXPECT_EQ(Session().GetPlayerByAccountID(account)->DBID, heroes[1]->DBID()) << account;
    }
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(HostManagerTest, RunsABattleToTheEnd) {
    StartBattle(2, BattleMode::Rating);
    {
        // The thief claims Ann's account with Bob's key, so the host must compare the key with the
        // account and not just know it.
        BattleClient ann(Host->Url(), 20001, "in 1"), bob(Host->Url(), 20002, "in 2"),
            thief(Host->Url(), 20001, "in 2");
        ASSERT_TRUE(Await([&] { return ann.IsPlaying() && bob.IsPlaying() && thief.IsDisconnected(); }));
        EXPECT_EQ(thief.Result(), CanConnectResult::InvalidToken);
        // Lets the players take part for ten seconds. Then the block ends, which disconnects them,
        // and the bots have to finish the battle.
        RunUntil(10, [] { return false; });
    }
    // Up to 20 minutes of battle. No client is left, so there is no reason to wait for the
    // network.
    ASSERT_TRUE(RunUntil(1200, [&] { return Host->IsOver(); }));
    EXPECT_THAT(Errors, testing::IsEmpty());
    const BattleReport& report = *Host->Report();
    EXPECT_EQ(report.BattleID, 7);
    ASSERT_THAT(report.Actions, testing::SizeIs(2)) << "the bots that replace the players must not use their glyphs";
    for (const auto& action : report.Actions) {
        // The cast throws if an action is of another type, so both actions must be battle results.
        const auto& reward = dynamic_cast<const ZR_Core::VillageActionBattleEndData&>(*action.Data).BattleRewardDesc;
        EXPECT_EQ(reward.BattleReward.Trophies > 0, reward.IsWon);
        EXPECT_EQ(reward.BattleReward.Medals > 0, reward.IsWon);
    }
    EXPECT_THAT(report.PlayerResults, testing::SizeIs(2));
    // Exactly one team wins: a draw or two winners would make these equal.
    EXPECT_NE(report.Result.Team1Win, report.Result.Team2Win);
    EXPECT_GT(Host->Replay().size(), 100'000u);
}

TEST_F(HostManagerTest, KicksPlayersWhoActForOthers) {
    StartBattle(3);
    BattleClient ann(Host->Url(), 20001, "in 1");
    // Sends one message and waits for the host to end the connection. It returns false if the
    // guest is still connected after Await's limit.
    const auto isKickedAfter = [&](BattleClient& guest, const base::Ref<CmdDesc>& message) {
        guest.Connection->Send(message);
        return Await([&] { return guest.IsDisconnected(); });
    };
    {
        BattleClient stranger(Host->Url(), 0, ""); // has no place in the battle
        EXPECT_TRUE(isKickedAfter(stranger, CmdDesc::Get<CmdWantMoveDesc>()));
    }
    BattleClient bob(Host->Url(), 20002, "in 2"), eve(Host->Url(), 20003, "in 3");
    ASSERT_TRUE(Await([&] { return ann.IsPlaying() && bob.IsPlaying() && eve.IsPlaying(); }));

    // The account must have a hero among the objects already, because the search result is used
    // unchecked. The wait below ensures this for Ann.
    const auto findHero = [](int32_t account) {
        const auto& heroes = Battle().CharacterManager->Objects;
        return *std::ranges::find(heroes, account, [](const auto& human) { return human->AccountID(); });
    };
    ASSERT_TRUE(RunUntil(20, [&] { return Session().GetPlayerByAccountID(20001).Get(); }));
    // Eve gives an order to Ann's hero.
    const auto move = CmdDesc::Get<CmdSetPointTargetDesc>();
    move->CharacterUID = findHero(20001)->UID();
    EXPECT_TRUE(isKickedAfter(eve, move));
    // Bob says that Ann leaves. Besides his being kicked, Ann's state is checked at the end, since
    // the message must not have had an effect either.
    const auto leave = CmdDesc::Get<CmdLeaveBattleDesc>();
    leave->AccountID = 20001;
    EXPECT_TRUE(isKickedAfter(bob, leave));
    // The counterpart: the same kind of order for her own hero must not get Ann kicked. The hero
    // is looked up again, as she may have another one by now.
    const auto ownTarget = CmdDesc::Get<CmdSetPointTargetDesc>();
    ownTarget->CharacterUID = findHero(20001)->UID();
    ann.Connection->Send(ownTarget);
    // Leaves enough time for a kick, so that IsPlaying below means something.
    RunUntil(10, [] { return false; });
    EXPECT_TRUE(ann.IsPlaying());
    EXPECT_TRUE(IsLoaded(Session().GetSessionInfoPlayerByAccount(20001)->CurrentState()));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(HostManagerTest, SteeringEndsARunButReleasingTheStickDoesNot) {
    StartBattle(1);
    const BattleClient ann(Host->Url(), 20001, "in 1");
    ASSERT_TRUE(Await([&] { return bool(Session().GetPlayerByAccountID(20001)); }));
    ASSERT_TRUE(RunUntil(20, [&] { return Session().SessionState() == BattleSessionState::Battle; }));
    const CharacterHuman& hero = *Session().GetPlayerByAccountID(20001);
    // Sends one stick position and then lets 30 frames pass, as the condition first holds on its
    // 31st call. The host has thus received and applied the message when this returns.
    const auto steer = [&](float moveY) {
        const auto move = CmdDesc::Get<CmdWantMoveDesc>();
        move->MoveY = moveY;
        ann.Connection->Send(move);
        int32_t frames = 0;
        Await([&] { return ++frames > 30; });
    };
    // The stick is pushed before the order, so that the zeros below really are a release.
    steer(1);
    const auto order = CmdDesc::Get<CmdSetPointTargetDesc>();
    order->CharacterUID = hero.UID();
    order->TargetPoint = {};
    order->RunToTarget = true;
    ann.Connection->Send(order);
    EXPECT_TRUE(Await([&] { return hero.StateController().IsRunToTarget; }));
    for (int i = 0; i < 2; i++) steer(0); // the client may repeat it, before it knows that the hero runs
    EXPECT_TRUE(hero.StateController().IsRunToTarget);
    steer(1);
    EXPECT_FALSE(hero.StateController().IsRunToTarget);
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(HostManagerTest, HeroesStopTheirAutomaticAttacksWhenTheBattleIsDecided) {
    StartBattle(1);
    const BattleClient ann(Host->Url(), 20001, "in 1");
    ASSERT_TRUE(Await([&] { return bool(Session().GetPlayerByAccountID(20001)); }));
    ASSERT_TRUE(RunUntil(20, [&] { return Session().SessionState() == BattleSessionState::Battle; }));
    CharacterHuman& hero = *Session().GetPlayerByAccountID(20001);
    // Any hero of the other team will do. The loop keeps the last one it finds.
    base::Ptr<CharacterHuman> found;
    ASSERT_TRUE(RunUntil(20, [&] {
        for (const auto& human : Battle().CharacterManager->Humans())
            if (human->TeamUID() == TeamType::Team2) found = human;
        return bool(found);
    }));
    CharacterHuman& enemy = *found;
    // Neither can die, so a death can't be what ends the attack.
    enemy.HealthController->GodMode = hero.HealthController->GodMode = true;
    enemy.ForceDetected = true;
    // Puts the enemy right in front of the hero, one length of the direction vector away.
    enemy.Relocate(hero.Position() + hero.Direction());
    RunUntil(1, [] { return false; });
    const auto order = CmdDesc::Get<CmdSetTargetDesc>();
    order->CharacterUID = hero.UID();
    order->TargetUID = enemy.UID();
    order->RunToTarget = true;
    ann.Connection->Send(order);
    // The attack must be under way before the battle is decided, or the check below would pass
    // without testing anything.
    ASSERT_TRUE(Await([&] { return hero.StateIsAttacking(); }));
    Session().SessionController->SetTeamWin(*Session().Team1, BattleEndReason::AllDrakarsDead);
    // An attack that has already begun may end within two seconds. After that, no new one may
    // begin for two more. RunUntil also returns false after an error, which the last line would
    // show.
    RunUntil(2, [] { return false; });
    EXPECT_FALSE(RunUntil(2, [&] { return hero.StateIsAttacking(); }));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

// Presses the block button and never releases it, so if the block ends, the host has ended it.
base::Ref<CmdSetStateDesc> MakeBlock(const CharacterHuman& hero) {
    const auto press = CmdDesc::Get<CmdSetStateDesc>();
    press->CharacterUID = hero.UID();
    press->Action = CharacterAction::Block;
    press->Value = 1;
    return press;
}

TEST_F(HostManagerTest, ADisconnectedPlayersHeroStopsBlockingAndAiming) {
    StartBattle(1);
    // Declared outside the block, since the hero is examined after the client is gone.
    base::Ptr<CharacterHuman> hero;
    {
        const BattleClient ann(Host->Url(), 20001, "in 1");
        // The assignment is intended: the condition keeps the hero as soon as there is one.
        ASSERT_TRUE(Await([&] { return bool(hero = Session().GetPlayerByAccountID(20001)); }));
        ASSERT_TRUE(RunUntil(20, [&] { return Session().SessionState() == BattleSessionState::Battle; }));
        ann.Connection->Send(MakeBlock(*hero));
        const auto aim = CmdDesc::Get<CmdGamepadLockModeDesc>();
        aim->CharacterUid = hero->UID();
        aim->LockModeActive = true;
        ann.Connection->Send(aim);
        const auto target = CmdDesc::Get<CmdSetTargetDesc>();
        target->CharacterUID = hero->UID();
        target->TargetUID = Battle().DrakarManager->Objects[0]->UID(); // any target will do
        ann.Connection->Send(target);
        // Waits for the first and the last of the three messages. The next line doesn't wait, so
        // it relies on the aim, sent in between, having arrived before the target.
        ASSERT_TRUE(Await([&] { return hero->StateController().StateBlock() != 0 && hero->Target(); }));
        ASSERT_TRUE(hero->Locomotion().ModeNormal->GamepadLockActive);
    }
    // The block's end closes the connection, but the host learns of it later. Once the player
    // counts as absent, the hero must already have been reset, as the checks below don't wait.
    ASSERT_TRUE(Await([&] { return Host->Clients().Find(20001)->Stage == BattleClients::Stage::Absent; }));
    EXPECT_EQ(hero->StateController().StateBlock(), 0);
    EXPECT_FALSE(hero->Locomotion().ModeNormal->GamepadLockActive);
    EXPECT_THAT(Errors, testing::IsEmpty());
}

/// The client learns with a delay that the player has another hero.
TEST_F(HostManagerTest, ButtonsPressedAfterASwitchAreForTheNewHero) {
    StartBattle(1);
    const BattleClient ann(Host->Url(), 20001, "in 1");
    SessionInfoPlayer& player = *Session().GetSessionInfoPlayerByAccount(20001);
    ASSERT_TRUE(RunUntil(20, [&] { return Session().SessionState() == BattleSessionState::Battle; }));
    // A switch needs a second hero, so the player's first AI must have a valid one, too.
    ASSERT_TRUE(Await([&] { return player.CharacterValid() && player.AIs()[0]->CharacterValid(); }));
    CharacterHuman& previous = *Session().GetPlayerByAccountID(20001);
    const auto change = CmdDesc::Get<CmdChangeControlTypeDesc>();
    change->AccountID = 20001;
    ann.Connection->Send(change);
    // Sent right after the change, and still with the UID of the previous hero, as a client would
    // do that doesn't know of the switch yet.
    ann.Connection->Send(MakeBlock(previous));
    ASSERT_TRUE(Await([&] { return previous.IsPlayerAI(); }));
    // Looked up only after the previous hero has passed to the AI. Earlier, this could still
    // return the previous one.
    const CharacterHuman& hero = *Session().GetPlayerByAccountID(20001);
    EXPECT_TRUE(Await([&] { return hero.StateController().StateBlock() != 0; }));
    EXPECT_EQ(previous.StateController().StateBlock(), 0);
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(HostManagerTest, SendsMessagesOnlyToTheirRecipients) {
    constexpr int32_t Ann = 20001, Bob = 20002, Eve = 20003, Dan = 20004; // Bob is an enemy
    StartBattle(4);
    const auto stageOf = [&](int32_t account) { return Host->Clients().Find(account)->Stage; };

    // Eve joins, and disconnects before the battle begins.
    {
        const BattleClient eve(Host->Url(), Eve, "in 3");
        // Eve must be ready before she leaves, so that the host has counted her as a player it can
        // start with.
        ASSERT_TRUE(Await([&] { return stageOf(Eve) == BattleClients::Stage::Ready; }));
    }
    ASSERT_TRUE(Await([&] { return stageOf(Eve) == BattleClients::Stage::Absent; }));
    BattleClient ann(Host->Url(), Ann, "in 1"), bob(Host->Url(), Bob, "in 2"),
        dan(Host->Url(), Dan, "in 4", CmdCanConnectDesc::Unattended);
    // At 70 % of the timeout, the battle can't have begun because the timeout ran out. This allows
    // fewer frames than Await, so each gets 50 ms of real time for the three clients to connect.
    ASSERT_TRUE(RunUntil(HostedBattle::ReadyTimeout * 0.7, [&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        return ann.IsPlaying() && bob.IsPlaying() && dan.IsPlaying();
    })) << "the battle mustn't wait for players who have disconnected";
    const auto isBotPlayingFor = [&](int32_t account) {
        return GameProgram().SceneController()->BehaviourManager()->IsBotEnabled(account);
    };
    EXPECT_TRUE(isBotPlayingFor(Eve));
    EXPECT_TRUE(Await([&] { return bool(Host->Battle().GetPlayerByAccountID(Ann)); }))
        << "she must get her first hero without choosing one";
    EXPECT_FALSE(Battle().FatalityController->FatalityEnabled) << "the setup has no finishing moves";

    // Eve comes back, and receives the state of the battle.
    Host->Battle().SessionController->SetCharacterSurrender(Ann, true);
    BattleClient eve(Host->Url(), Eve, "in 3");
    bool knowsOfSurrender = false;
    // Works beside the client's own handler for this message, which must still answer it, or Eve
    // would never be playing.
    eve.Connection->AddHandler<CmdConnectAnswerDesc>(
        [&](CmdConnectAnswerDesc& welcome) { knowsOfSurrender = welcome.PlayersSurrenderState[Ann]; });
    ASSERT_TRUE(Await([&] { return eve.IsPlaying(); }));
    EXPECT_TRUE(knowsOfSurrender);
    // Eve's bot has to step back now that she has returned.
    for (const int32_t account : {Ann, Bob, Eve}) EXPECT_FALSE(isBotPlayingFor(account)) << account;
    EXPECT_TRUE(isBotPlayingFor(Dan)) << "his game runs without a person at it";

    // Only Ann's team receives what she says to it.
    std::string received;
    // Each client adds its small letter, followed by the first letter of the recipient type, "T"
    // or "A". Capital and small letters keep the two apart when they are counted.
    for (const auto& [name, guest] : {std::pair('a', &ann), {'b', &bob}, {'e', &eve}})
        guest->Connection->AddHandler<CmdSelectBattleCommandDesc>(
            [&received, name](CmdSelectBattleCommandDesc& command) {
                received += name;
                received += base::EnumText(command.CommandInfo.RecipientType)[0];
            });
    // The second command is sent only after the first has reached two players: 2 * 2 = 4 letters.
    // The command to all adds 3 * 2 = 6, which makes 10.
    for (const auto recipient : {ZR_Core::MessageRecipientType::Team, ZR_Core::MessageRecipientType::All}) {
        const auto command = CmdDesc::Get<CmdSendBattleCommandDesc>();
        command->CommandInfo.SenderAccountID = Ann;
        command->CommandInfo.RecipientType = recipient;
        command->CommandInfo.Type = CommandType::HelpMe;
        ann.Connection->Send(command);
        // Two letters for each message: first "aT" and "eT", then "aA", "bA" and "eA".
        ASSERT_TRUE(
            Await([&] { return received.size() >= (recipient == ZR_Core::MessageRecipientType::Team ? 4 : 10); }));
    }
    // One "b" stands for the command to all. A second one would mean that the enemy has also
    // received the one to Ann's team.
    EXPECT_EQ(std::ranges::count(received, 'b'), 1) << received;

    // Signals on the map are only for the sender's team. Otherwise, Ann could give orders to the enemies' bots.
    std::vector<int32_t> addressees;
    Battle().MapActionController->EventMapActionRegister += [&](const MapAction& signal) {
        if (signal.AccountID == Ann) addressees.push_back(signal.TargetID);
    };
    // The valid addressee comes last. When her signal is registered, the host has already dealt
    // with the two before it, so a list with only Eve shows that they were refused.
    for (const int32_t account : {Bob, 0, Eve}) { // 0 isn't a player
        const auto signal = CmdDesc::Get<CmdDoMapActionDesc>();
        signal->Type = MapActionType::GetTogether;
        signal->IntentKind = ZR_Core::MessageIntentKind::OtherPlayer;
        signal->AccountID = Ann;
        signal->TargetID = account;
        ann.Connection->Send(signal);
    }
    ASSERT_TRUE(Await([&] { return !addressees.empty(); }));
    EXPECT_THAT(addressees, testing::ElementsAre(Eve));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(HostManagerTest, LeavingAfterTheEndIsNotReportedToOthers) {
    StartBattle(2);
    const BattleClient ann(Host->Url(), 20001, "in 1");
    bool wasReported = false;
    ann.Connection->AddHandler<CmdPlayerDisconnectedDesc>([&](CmdPlayerDisconnectedDesc&) { wasReported = true; });
    // In the first round, Bob leaves during the battle and Ann must hear of it. This proves that
    // the handler works, so that silence in the second round means something.
    for (const bool isOver : {false, true}) {
        wasReported = false;
        {
            const BattleClient bob(Host->Url(), 20002, "in 2");
            ASSERT_TRUE(Await([&] { return ann.IsPlaying() && bob.IsPlaying(); }));
            // Ends the battle directly, while Bob is still connected.
            if (isOver) Host->Battle().BattleFinishing();
        }
        ASSERT_TRUE(Await([&] { return Host->Clients().Find(20002)->Stage == BattleClients::Stage::Absent; }));
        int32_t frames = 0;
        // Stops at once when the report comes. That none comes can only be seen by waiting, here
        // for 100 frames.
        Await([&] { return wasReported || ++frames > 100; });
        EXPECT_EQ(wasReported, !isOver);
    }
    EXPECT_THAT(Errors, testing::IsEmpty());
}

/// Returns how the connection ends after a client has sent these bytes.
std::string GetDisconnectReason(HostManagerTest& test, base::ByteView bytes) {
    const auto connecting =
        base::Make<Rudp::RudpClient>(Rudp::RudpConfiguration{.Url = test.Host->Url()})->ConnectAsync({});
    if (!test.Await([&] { return connecting.IsCompleted(); })) return "never open";
    const auto transport = connecting.GetResult();
    // Sending needs a task made from a message, so it gets a harmless one.
    const auto forged = SendMessageTask::Rent(CmdDesc::Get<CmdLevelLoadedDesc>(), {}); // its bytes are replaced
    forged->Bytes = NetMessageRaw::Rent(DeliveryMethod::ReliableOrdered, 0);
    forged->Bytes->Bytes.WriteBytes(bytes);
    (void)transport->PushSendMessageTaskAsync(forged);
    // If the host keeps the connection open, this gives up after the usual limit, and the status
    // is whatever it is by then.
    test.Await([&] { return transport->State().IsClosedOrAborted(); });
    const auto status = transport->State().CloseStatus;
    (void)transport->DisposeAsync();
    return base::EnumText(status);
}

TEST_F(HostManagerTest, KicksPlayersWhoSendInvalidData) {
    StartBattle(1);
    BattleClient ann(Host->Url(), 20001, "in 1");
    ASSERT_TRUE(Await([&] { return ann.IsPlaying(); }));
    // Writes what comes before the content of a message: two bytes of modes, all zero, and the
    // type. Callers add the content, or leave it out.
    const auto begin = [](const NetMessageTypeInfo& type) {
        base::BinaryWriter bytes;
        bytes.Write(uint16_t()); // no NetMessageSendModes
        bytes.Write(type.TypeId);
        return bytes;
    };
    // One count that would need a huge amount of memory, one that looks plausible but exceeds the
    // data, and a negative one. None may be believed.
    for (const int32_t count : {INT32_MAX, 1000, -1}) { // of pings, although the message contains none
        base::BinaryWriter forged = begin(NetMessageModule::GetNetMessageTypeInfo<CmdPlayerBattleInfoDesc>());
        forged.Write(count);
        EXPECT_EQ(GetDisconnectReason(*this, forged.Written()), "ProtocolError") << count;
    }
    // Ends after the type, where the content should begin.
    const base::BinaryWriter cut = begin(NetMessageModule::GetNetMessageTypeInfo<CmdWantMoveDesc>());
    EXPECT_EQ(GetDisconnectReason(*this, cut.Written()), "ProtocolError");
    // Doesn't even contain the modes and the type.
    EXPECT_EQ(GetDisconnectReason(*this, {}), "ProtocolError");
    // Bad data from other connections must not affect a player who behaves.
    EXPECT_TRUE(ann.IsPlaying());
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(HostManagerTest, KicksPlayersWhoDisturbTheBattle) {
    StartBattle(3);
    BattleClient ann(Host->Url(), 20001, "in 1"), bob(Host->Url(), 20002, "in 2"), eve(Host->Url(), 20003, "in 3");
    const auto stranger = Rudp::CreateRudpClientConnection({.Url = Host->Url()}); // never authenticates
    bool isStrangerHere = false;
    stranger->EventConnected += [&](const auto&) { isStrangerHere = true; };
    stranger->EventDisconnected += [&](const auto&) { isStrangerHere = false; };
    stranger->Connect();
    // The stranger must have been connected at some point, or its absence at the end would prove
    // nothing.
    ASSERT_TRUE(Await([&] { return ann.IsPlaying() && bob.IsPlaying() && eve.IsPlaying() && isStrangerHere; }));

    // Bob's key and version are correct, so the repetition alone must be the reason for the kick.
    const auto request = CmdDesc::Get<CmdCanConnectDesc>(); // for the second time
    request->AccountID = 20002;
    request->SecretKey = "in 2";
    request->ProtocolVersion = CmdDesc::Version;
    bob.Connection->Send(request);
    EXPECT_TRUE(Await([&] { return bob.IsDisconnected(); }));

    // All are sent without a frame in between, so the host finds them waiting together.
    for (int i = 0; i < 5000; ++i) eve.Connection->Send(CmdDesc::Get<CmdWantMoveDesc>());
    EXPECT_TRUE(Await([&] { return eve.IsDisconnected(); }));

    // A player who sends input all the time isn't kicked, even after their network was stuck for some seconds.
    for (int i = 0; i < 600; ++i) ann.Connection->Send(CmdDesc::Get<CmdWantMoveDesc>());
    // Two messages for each frame, 1800 in all, on top of the 600 sent at once. The limit that
    // stops Eve's 5000 must leave room for this.
    for (int i = 0; i < 900; ++i) {
        ann.Connection->Send(CmdDesc::Get<CmdWantMoveDesc>());
        ann.Connection->Send(CmdDesc::Get<CmdWantMoveDesc>());
        RunFrame();
    }
    EXPECT_TRUE(Await([&] { return !isStrangerHere; }));
    EXPECT_TRUE(ann.IsPlaying());
    // Its handlers write to isStrangerHere, so it is disposed of while that variable still exists.
    stranger->Dispose();
    EXPECT_THAT(Errors, testing::IsEmpty());
}

/// Replaces the voice service.
struct TestVoiceService : IVoiceService {
    TestVoiceService() { BX::Core::SingletonManual<IVoiceService>::SetInstance(this); }
    ~TestVoiceService() override { BX::Core::SingletonManual<IVoiceService>::SetInstance(nullptr); }
    std::string MakeLoginToken(const std::string& user) override { return MakeToken("login", user); }
    std::string MakeJoinToken(const std::string& user, const std::string& channel) override {
        return MakeToken("join " + channel, user);
    }
    std::string MakeToken(const std::string& what, const std::string& user) {
        // The user name must contain the account, enclosed in dots.
        EXPECT_THAT(user, testing::StartsWith(".20001."));
        return what + " #" + std::to_string(++TokenCount);
    }
    int TokenCount = 0;
};

TEST_F(HostManagerTest, LetsPlayersTalkWithTheirTeam) {
    const TestVoiceService service;
    StartBattle(1);
    BattleClient ann(Host->Url(), 20001, "in 1");
    std::vector<std::string> received;
    ann.Connection->AddHandler<CmdStartGameDesc>([&](CmdStartGameDesc& state) {
        // Replaces the list, so it begins with these three texts, and the answers to the later
        // requests follow them.
        received = {state.VivoxSessionId, state.VivoxLoginToken, state.VivoxJoinToken};
    });
    ann.Connection->AddHandler<CmdVivoxLoginTokenAnswerDesc>([&](auto& answer) { received.push_back(answer.Token); });
    ann.Connection->AddHandler<CmdVivoxJoinTokenAnswerDesc>([&](auto& answer) { received.push_back(answer.Token); });
    ASSERT_TRUE(Await([&] { return ann.IsPlaying(); }));
    ann.Connection->Send(CmdDesc::Get<CmdVivoxLoginTokenRequestDesc>());
    ann.Connection->Send(CmdDesc::Get<CmdVivoxJoinTokenRequestDesc>());
    // The result isn't checked, because the comparison below shows what has arrived if something
    // is missing.
    Await([&] { return received.size() == 5; });
    // The channel consists of the battle's ID, 7, and the team. Start-up takes the tokens 1 and 2,
    // and each request must get a new one instead of the old one again.
    EXPECT_THAT(received,
                testing::ElementsAre("7-Team1", "login #1", "join 7-Team1 #2", "login #3", "join 7-Team1 #4"));
}

/// Only the replay, which records the messages, may allocate memory.
TEST_F(HostManagerTest, FrequentMessagesNeedNoAllocations) {
    StartBattle(1);
    BattleClient ann(Host->Url(), 20001, "in 1");
    ASSERT_TRUE(Await([&] { return ann.IsPlaying(); }));
    // Lets the battle settle for 20 seconds, so that allocations of the beginning aren't counted.
    RunUntil(20, [] { return false; });
    // Sends a message with 50 entries and flushes it, so that the whole way through the host's
    // sending code is counted and nothing is left for a later frame.
    const auto notify = [&] {
        const auto message = CmdDesc::Get<CmdCharacterSynchDesc>();
        for (uint32_t uid = 0; uid < 50; ++uid) message->Data.Add({.CharacterUID = uid});
        Host->Clients().SendToPlayers(message);
        Host->Clients().Flush();
    };
    // An attempt may still allocate while earlier messages are on their way and can't be reused.
    // Each retry runs one more frame and sends again, and a single attempt with at most one
    // allocation is enough.
    EXPECT_TRUE(Await([&] { return CountAllocations(notify) <= 1; })); // once the network has released its messages
}

}
