/*
 * Plays a battle as its host and then as a client that receives it, both in this process, and
 * compares the two states. The game asks the fixture which session is current and which side it is
 * on, so the sides take turns: whatever the client needs is serialized while the host's battle
 * still exists, and the client's copy is made once that is gone. The simplest tests hand over a
 * single state or send single messages. FollowedBattle records all messages to one player and
 * replays them late and in uneven frames.
 */
#include "EnvironmentNumber.h"
#include "battlehost/HostedBattle.h"
#include "battlehost/TestSetup.h"
#include "client/battle/BattleNewsLog.h"
#include "client/battle/BattleState.h"
#include "client/battle/BattleTrack.h"
#include "client/battle/TrainingBattle.h"
#include "client/battle/session/RespawnControllerClient.h"
#include "core/utils/RandomUtils.h"
#include "game/characters/CharacterManager.h"
#include "game/effects/Abilities.h"
#include "net/core/NetMessageFraming.h"
#include "protocol/battle/BattleHandler.h"
#include "protocol/battle/HandleMessage.h"
#include "protocol/battle/MultiPlayerSessionBase.h"
#include "protocol/battle/RespawnCommands.h"
#include "protocol/battle/SteeringCommands.h"

namespace ZR_MultiplayerCore {
namespace {

using BX::Core::RandomUtils;

/// A client's copy of a battle that runs on a host.
class ClientSession : public MultiPlayerSessionBase {
public:
    explicit ClientSession(base::Ref<const BattleSessionSettings> settings)
        : MultiPlayerSessionBase(std::move(settings)) {
        // The :: is needed, because in here the plain name means the member and not the class.
        SessionController = base::Make<::SessionController>(*this);
    }
    // The respawn controller is set up before the battle begins, and GameEnd() takes it down in
    // the reverse order. Its Init() is given the local player's info, so the players must have
    // been added before: see Join().
    void GameBegin() override {
        m_respawnController->Init(*BattleController, BattleSettings(), GetLocalPlayerSessionInfo());
        BattleSessionBase::GameBegin();
    }
    void GameEnd() override {
        BattleSessionBase::GameEnd();
        m_respawnController->DeInit();
    }
    bool IsAnyRespawnSlotAvailable(int32_t accountID) const override {
        return m_respawnController->IsAnyRespawnSlotAvailable(accountID);
    }
    int32_t GetFreeRespawnSlot(int32_t accountID) const override {
        return m_respawnController->GetFreeRespawnSlot(accountID);
    }
    base::Ptr<RespawnControllerBase> RespawnController() const override { return m_respawnController; }

private:
    // The respawn controller comes second, so it sees what the battle did in the same frame.
    void TickBattle() override {
        MultiPlayerSessionBase::TickBattle();
        m_respawnController->Tick();
    }

    // Exists as long as the session, so the methods above need no check for null, even before
    // GameBegin().
    const base::Ref<RespawnControllerClient> m_respawnController = base::Make<RespawnControllerClient>();
};

/// A battle on its host, and then the copy of it on the client of a player who joins.
class JoinedBattle : public testing::Test, protected TrainingBattle {
protected:
    JoinedBattle() : TrainingBattle(1.0f / 30) {}
    // The copy has to be ended here, while Session() and the other overrides still answer for it.
    // After this destructor, virtual calls would reach those of TrainingBattle.
    ~JoinedBattle() override {
        if (ClientCopy) ClientCopy->DeInit();
        ClientCopy = nullptr;
    }
    // Independent of the sessions below, so a test can also treat the ordinary training battle as
    // one on a host.
    bool IsHost() const override { return IsServer; }
    bool IsLocalBattleLogic() const override { return !ClientCopy; }
    bool IsRemoteBattleLogic() const override { return bool(ClientCopy); }
    // The host's session takes precedence over the client's copy, and the training battle is used
    // if there is neither.
    base::Ptr<BattleSessionBase> Session() const override {
        if (HostSession) return HostSession;
        return ClientCopy ? base::Ptr<BattleSessionBase>(ClientCopy) : Battle;
    }
    base::Ptr<::BattleController> BattleController() const override { return Session()->BattleController; }
    base::Ptr<ISceneController> SceneController() const override { return Session()->SceneController; }
    base::Ptr<const ZR_Core::BattleSettingsDesc> BattleSettings() const override {
        return &Session()->BattleSettings();
    }

    /// Joins as a client that already has the host's data about the players.
    void Join(base::Ref<const BattleSessionSettings> settings, int32_t connection,
              const std::vector<base::Bytes>& players) {
        // From here on, Session() returns the copy and the logic counts as remote, even during
        // Init(). This requires that HostSession is null.
        ClientCopy = base::Make<ClientSession>(std::move(settings));
        ClientCopy->LocalIDOnServer = connection;
        ClientCopy->Init();
        // The players arrive through the same handlers as in a real battle. They must be complete
        // before GameBegin(), which asks for the local player.
        for (const auto& player : players)
            EXPECT_FALSE(Handlers->Handle(Deserialize<CmdPlayerAddedDesc>(player)).IsFailed());
        ClientCopy->GameBegin();
    }
    // Returns bytes and not messages, so that nothing refers to the battle, which ends before the
    // client joins.
    static std::vector<base::Bytes> SerializePlayers(const BattleSessionBase& battle) {
        std::vector<base::Bytes> players;
        for (const auto& player : battle.SessionInfoPlayers) {
            const auto added = CmdDesc::Get<CmdPlayerAddedDesc>();
            added->Populate(*player, *battle.PlayersGameplayInfo[player->AccountID]);
            players.push_back(Serialize(*added));
        }
        return players;
    }

    bool IsServer = false;
    // Filled by a lambda that is called at once, so the member can be const.
    const base::Ref<CmdHandlerContainer> Handlers = [] {
        auto handlers = base::Make<CmdHandlerContainer>();
        RegisterBattleHandlers(*handlers);
        return handlers;
    }();
    // The tests don't set both at the same time: the host's session is released before a client
    // joins, and the copy before the next host starts.
    base::Ref<HostedBattle> HostSession;
    base::Ref<ClientSession> ClientCopy;
};

// Sends choices of a hero to a host as different players. An empty result means that the message
// was accepted, otherwise it tells the reason. The order matters: the last two refusals follow
// from the one choice that was accepted.
TEST_F(JoinedBattle, PlayersOnlyChooseTheirOwnNextHero) {
    BeginBattle({});
    RunUntil(5, [&] { return Battle->SessionState() == BattleSessionState::Battle; });
    IsServer = true;
    SessionInfoPlayer& me = Battle->GetLocalPlayerSessionInfo();
    const auto& heroes = Battle->BattleController->DrakarManager->GetCharacterDrakar(me.AccountID)->Characters;
    const auto choose = [&](int32_t hero, int32_t slot, base::Ptr<SessionInfoPlayer> sender) {
        auto message = CmdDesc::Get<CmdSetNextSpawnedPlayerDesc>();
        message->CharacterDBID = heroes[hero]->DBID();
        message->RespawnSlot = slot;
        return HandleMessage(*Handlers, message, sender);
    };
    using testing::HasSubstr;
    const auto otherPlayer =
        std::ranges::find_if(Battle->SessionInfoPlayers, [&](const auto& player) { return player != &me; });
    EXPECT_THAT(choose(0, 0, *otherPlayer), HasSubstr("isn't allowed to send this"));
    // The refused messages must leave no trace, as the next line makes the same choice for slot 0
    // and has to succeed.
    EXPECT_THAT(choose(0, 7, &me), HasSubstr("for slot 7"));
    EXPECT_EQ(choose(0, 0, &me), "");
    EXPECT_EQ(heroes[0]->State(), DrakarCharacterState::PreparingToSpawn);
    EXPECT_THAT(choose(0, 0, &me), HasSubstr("is not in state 'Wait'. Current state is PreparingToSpawn"));
    EXPECT_THAT(choose(1, 0, &me), HasSubstr("There is already a character set to slot = 0"));
}

TEST_F(JoinedBattle, ReceivesExistingObjectsAndNothingTwice) {
    BeginBattle({});
    InteractivObjectManager& objects = *Battle->BattleController->InteractivObjectManager;
    InteractivObjectManagerExtensions::Infos infos;
    // Returns the new info, so that callers can fill in what is specific to its type.
    const auto add = [&](InteractiveType type, uint32_t uid) -> InteractiveObjectInfo& {
        infos.Add(InteractiveFactory::CreateObjectInfo(type));
        infos[infos.Count() - 1]->UID = uid;
        return *infos[infos.Count() - 1];
    };
    const auto addBag = [&](uint32_t uid, ZR_Core::LootType type, int32_t gold) {
        auto& bag = dynamic_cast<ZR_Core::Interactive::LootObjectInfo&>(add(InteractiveType::Loot, uid));
        bag.LootType = type;
        bag.GoldCount = gold;
    };
    addBag(9001, ZR_Core::LootType::Poor, 0);
    // This bag and 9006 differ only in their gold, which makes the one "loot_gold" and the other
    // "loot_rich". Bag 9005 shows that gold doesn't change the name of a common one.
    addBag(9002, ZR_Core::LootType::Rich, 1);
    addBag(9005, ZR_Core::LootType::Common, 1);
    addBag(9006, ZR_Core::LootType::Rich, 0);
    dynamic_cast<ZR_Core::Interactive::KeyInfo&>(add(InteractiveType::Key, 9003)).AccountID = -1; // without an owner
    const int32_t previousCount = objects.Objects.Count();
    // The second pass finds each UID in place already. So the four bags and the key add five
    // objects, not ten.
    for (int times = 0; times < 2; times++) InteractivObjectManagerExtensions::SyncInteractivObjects(objects, infos);
    EXPECT_EQ(objects.Objects.Count(), previousCount + 5);
    // A bag's name determines its look, and depends on its type and gold.
    EXPECT_EQ(objects.GetInteractive(9001)->Name, "loot");
    EXPECT_EQ(objects.GetInteractive(9002)->Name, "loot_gold");
    EXPECT_EQ(objects.GetInteractive(9005)->Name, "loot_common");
    EXPECT_EQ(objects.GetInteractive(9006)->Name, "loot_rich");
    // For a unit quaternion, W = 1 means no rotation.
    EXPECT_EQ(objects.GetInteractive(9003)->Rotation().W, 1) << "keys aren't rotated";

    // The other five infos are still in the list, but they were accepted twice, so the exception
    // must come from the gate.
    add(InteractiveType::Keygate, 9004); // gates only exist in the scene
    EXPECT_THROW(InteractivObjectManagerExtensions::SyncInteractivObjects(objects, infos), base::Exception);
}

TEST_F(JoinedBattle, MatchesTheBattleOfItsHost) {
    Village.TotalBattles = 100; // so the player isn't a beginner with a single hero
    BeginBattle({.BattleTime = 150, .VillagerCount = 20});
    RunUntil(45, [] { return false; });

    // Everything that the client needs is collected before EndBattle(): the IDs, the players, the
    // state and the settings.
    const int32_t me = Battle->AccountID(), connection = Battle->LocalIDOnServer;
    const std::vector<base::Bytes> players = SerializePlayers(*Battle);
    const auto host = CmdDesc::Get<CmdStartGameDesc>();
    host->Populate(me);
    const base::Bytes state = Serialize(*host);
    const base::Ref<const BattleSessionSettings> settings(&Battle->SessionSettings());
    EndBattle();

    Join(settings, connection, players);
    // The client gets a copy read from bytes, while the host's own message is kept for the
    // comparison.
    const auto received = Deserialize<CmdStartGameDesc>(state);
    // Both battles run on the clock of this process, so the start time can be used as it is.
    received->ApplyToBattle(received->StartBattleTime);
    ClientCopy->SetSessionState(received->SessionState);

    // No frame has passed since the state was applied, so nothing had time to drift and no
    // tolerance is given.
    const auto client = CmdDesc::Get<CmdStartGameDesc>();
    client->Populate(me);
    RemoveUnstableValues(*host);
    RemoveUnstableValues(*client);
    EXPECT_THAT(FindDifferences(*host, *client), testing::IsEmpty());

    const auto& respawns = dynamic_cast<const RespawnControllerClient&>(*ClientCopy->RespawnController());
    // The next check needs a slot in use: either a hero stands in it, or one has died and its
    // timer runs.
    ASSERT_TRUE(respawns.IsSlotOccupied(me, 0) || respawns.HasDeathTimer(me, 0));
    EXPECT_TRUE(respawns.IsSlotReserved(0)) << "otherwise the player would never know that the next hero can spawn";

    auto& signals = *ClientCopy->BattleController->MapActionController;
    // Sends one signal less than the limit, and each comes back from the host as an echo. If the
    // limit were 3 and echoes counted too, two signals would count as four, and there would be no
    // room for the third.
    for (int32_t i = 0; i + 1 < MapActionController::MaxActions(); i++) {
        signals.DoMapAction(MapActionType::Attack, ZR_Core::MessageIntentKind::EntireTeam, {}, me, -1);
        const auto echo = CmdDesc::Get<CmdDoMapActionDesc>();
        echo->Type = MapActionType::Attack;
        echo->AccountID = me;
        EXPECT_EQ(HandleMessage(*Handlers, echo), "");
    }
    EXPECT_TRUE(signals.CanAddMapAction(me)) << "each of the player's signals counts once";
}

/// A battle of six players whose abilities have no cooldown. Afterwards, it is replayed as one of the clients
/// receives it: 0.2 s late, in frames of up to a quarter of a second.
class FollowedBattle : public JoinedBattle, protected IMultiplayerManager {
protected:
    static constexpr int32_t Me = 20001;
    static constexpr float Seconds = 20, Delay = 0.2f, MaxFrameTime = 0.25f;

    FollowedBattle() {
        // Registered for as long as the fixture lives. The destructor resets it, or the singleton
        // would point to a destroyed object.
        BX::Core::SingletonManual<IMultiplayerManager>::SetInstance(this);
        // Without this battle, the scenes of the host and the client would lack objects such as fires and gates.
        BeginBattle({.VillagerCount = 1});
        EndBattle();
    }
    ~FollowedBattle() override { BX::Core::SingletonManual<IMultiplayerManager>::SetInstance(nullptr); }

    void StartHost(const BattleSetup& setup) {
        // Set first, so that the session is created and initialized as on a host.
        IsServer = true;
        m_clients = base::Make<BattleClients>(setup);
        HostSession = base::Make<HostedBattle>(setup, m_clients);
        HostSession->Init();
        HostSession->BattleLevelLoaded();
        // With connection IDs equal to the account IDs, `Me` also serves as the connection in
        // Join().
        for (const auto& player : HostSession->SessionInfoPlayers) player->ConnectionID = player->AccountID;
        // Starting now and going straight to the state Battle spares the test the time before the
        // battle.
        HostSession->BattleController->SetStartBattleTime(TimeManager::RealtimeSinceStartup());
        HostSession->SetSessionState(BattleSessionState::Battle);
        AddVillagers(*HostSession, 10);
        // No client sends any input here, so bots play for all accounts, including `Me`. Those
        // already enabled are left as they are.
        const auto bots = SceneController()->BehaviourManager();
        for (const auto& slot : m_clients->Players())
            if (!bots->IsBotEnabled(slot.Account)) bots->ForceSwitchBotBehaviour(slot.Account);
    }
    /// Runs the host's battle for `Seconds`, or slightly longer, because news of torches is only sent with the next
    /// positions.
    void Play() {
        // If the battle begins at 0 and the last news of torches is from 19.9, this runs until
        // 20.1. The end is worked out again for each frame, so later news postpones it further.
        for (const float end = Now + Seconds; Now < std::max(end, HostNews.LastTorchesTime + 0.2f);) {
            NextStep();
            // Loops over a copy of the list, so an ability may add or remove characters. With 30
            // frames per second, each character tries an ability about once a second.
            for (const auto& human : BXList(HostSession->BattleController->CharacterManager->Humans()))
                if (RandomUtils::GetRandomNumber(0, 30) == 0) UseAbility(*human);
            if (RandomUtils::GetRandomNumber(0, 60) == 0 && !IsAnyFinish(HostSession->SessionState())) SendSignals();
            HostSession->Tick();
            HostSession->LateTick();
            // The messages go out after both ticks, when the frame is complete, and the track
            // notes the same finished frame.
            m_clients->Flush();
            HostTrack.Add();
        }
    }
    /// A teammate of the player sends a signal, or votes to surrender.
    void SendSignals() const {
        const int32_t account = RandomUtils::GetRandomElement(std::array{Me + 2, Me + 3});
        auto& signals = *HostSession->BattleController->MapActionController;
        // Half of the calls are votes, which may also take back an earlier one. A signal is left
        // out if the account has reached its limit.
        if (RandomUtils::GetRandomNumber(0, 2) == 0)
            HostSession->SessionController->SetCharacterSurrender(account, RandomUtils::GetRandomNumber(0, 2) == 0);
        else if (signals.CanAddMapAction(account))
            signals.DoMapAction(MapActionType::Attack, ZR_Core::MessageIntentKind::EntireTeam, {}, account, -1);
    }
    void UseAbility(CharacterHuman& human) {
        const auto type = RandomUtils::GetRandomElement(std::array{AbilityType::Primary, AbilityType::Secondary});
        const auto* ability = human.AbilitiesByAbilityType.Find(type);
        // Passes over characters that can't act now, and abilities whose effect is still on. No
        // cooldown is asked for, so an ability can be repeated as soon as its effect is over.
        const bool isBusy =
            human.Dead() || human.StateIsRobbing() || human.IsStunned() || human.IsAnimatedAbilityInProcess();
        if (isBusy || !ability || human.HasEffect((*ability)->EffectDesc().CharacterEffectType)) return;
        static_cast<ICharacterBehaviourListener&>(*HostSession)
            .OnActivateAbility(human, dynamic_cast<ZR_Core::Ability&>(**ability));
    }
    // Describes whichever battle Session() returns, as `Me` sees it. So the same call gives the
    // host's state before Join() and the client's state after it.
    base::Ref<CmdStartGameDesc> Snapshot() const {
        auto state = CmdDesc::Get<CmdStartGameDesc>();
        state->Populate(Me);
        return state;
    }
    /// Plays on the host, and replays the recording on a client. Returns the host's state at the end of the recording.
    base::Ref<CmdStartGameDesc> PlayAndReplay() {
        const auto beginning = Snapshot();
        // The recording begins with this state, and the client is given the same one below, so no
        // message falls between the two.
        m_clients->Record(m_clients->Players()[0], {beginning.Get()});
        const auto players = SerializePlayers(*HostSession);
        const base::Bytes start = Serialize(*beginning);
        // Drops the frames of an earlier Play(), which the client doesn't get to see.
        HostTrack = {};
        HostNews.StartRecording(Me);
        Play();
        auto host = Deserialize<CmdStartGameDesc>(Serialize(*Snapshot()));
        const base::Ref<const BattleSessionSettings> settings(&HostSession->SessionSettings());
        const int32_t level = HostSession->BattleLevel;
        HostSession->DeInit();
        // Must be null before Join(), because Session() would otherwise still return the host's
        // battle to the client's code.
        HostSession = nullptr;

        IsServer = false;
        Join(settings, Me, players);
        ClientCopy->BattleLevel = level;
        const auto received = Deserialize<CmdStartGameDesc>(start);
        // If the recording began at the battle time 20 and it is 50 now, the start is set to 50 -
        // 20 - 0.2 = 29.8. The client's battle time is then 20.2, and the first messages, from
        // 20.0, are just due.
        received->ApplyToBattle(Now - received->CurrentBattleTime - Delay);
        ClientCopy->SetLocalPlayerSessionState(SessionInfoPlayer::State::Loaded);
        ClientCopy->SetSessionState(received->SessionState);
        ClientTrack = {};
        ClientNews.StartRecording(Me);
        ReplayFrom(m_clients->Replay());
        return host;
    }
    void ReplayFrom(const ZR_Core::ReplayData& replay) {
        // The command at StartGameCmdIndex is skipped, as its state has already been applied. The
        // loop ends with the frame that receives the last message.
        for (int32_t next = replay.StartGameCmdIndex + 1; next < replay.CmdDescs.Count();) {
            TimeManager::DeltaTime = RandomUtils::GetRandomNumber(Step, MaxFrameTime);
            NextStep();
            // A message from 20.1 arrives in the first frame whose battle time is at least 20.3. A
            // long frame receives several at once, in their recorded order.
            const float receivedTime = ClientCopy->BattleController->CurrBattleTime() - Delay;
            for (; next < replay.CmdDescs.Count() && replay.CmdDescs[next].CmdTime <= receivedTime; next++)
                Receive(replay.CmdDescs[next].DescData);
            ClientCopy->Tick();
            ClientCopy->LateTick();
            ClientTrack.Add();
        }
        // The frame time is shared by the whole process, and the next host needs its fixed steps
        // again.
        TimeManager::DeltaTime = Step;
    }
    void Receive(base::ByteView bytes) {
        const auto message = BX::Network::NetMessageModule::TryDeserializeNetMessage(bytes);
        ASSERT_TRUE(message);
        const auto* reserved = dynamic_cast<const CmdReservePlayerRespawnByBotDesc*>(message.Get());
        if (reserved &&
            ClientCopy->BattleController->DrakarManager->GetDrakarByCharacterDBID(reserved->CharacterDBID)->AccountID !=
                Me)
            return; // this message about other players is only recorded for replays
        const auto* positions = dynamic_cast<const CmdCharacterSynchDesc*>(message.Get());
        // exchange() stores the new time and returns the previous one. Of messages with the times
        // 5.0, 5.0 and 5.1, the second is skipped.
        if (positions && std::exchange(m_positionsTime, positions->Time) == positions->Time)
            return; // the positions that the player's team doesn't see are only recorded for replays
        EXPECT_EQ(HandleMessage(*Handlers, message), "") << message->TypeInfo().Name();
    }

    BattleNewsLog HostNews, ClientNews;
    BattleTrack HostTrack, ClientTrack;

private:
    // While the client replays, there is no host that could receive its messages, so they are
    // dropped.
    void SendCmd(base::Ref<CmdDesc>) override {}
    base::Ptr<MultiPlayerSessionBase> MPSession() const override { return ClientCopy; }

    base::Ref<BattleClients> m_clients;
    float m_positionsTime = -1;
};

/// Each effect must have the same UID on all sides, even after effects that one side had to reject or end. In some
/// battles, players have three heroes at once, as some weekly modes allow. Environment: BATTLES is the number of
/// battles, SEED the first seed.
TEST_F(FollowedBattle, KeepsMatchingTheBattleOfItsHost) {
    using enum CharacterViewType;
    TrackDifferences viewDifferences;
    // The replay makes frames of up to 0.25 s on purpose. With the default of 0.15 s, the seconds
    // around them would be left out of the comparison.
    viewDifferences.MaxFrameTime = MaxFrameTime;
    const int first = EnvironmentNumber("SEED", 1);
    // Stops after the first battle that fails. The trace names its seed, and with the printed
    // values just this battle runs again.
    for (int seed = first; seed < first + EnvironmentNumber("BATTLES", 10) && !HasFailure(); seed++) {
        SCOPED_TRACE("SEED=" + std::to_string(seed) + " BATTLES=1");
        // Seeds the choice of heroes, abilities and signals as well as the lengths of the client's
        // frames.
        RandomUtils::Seed(uint32_t(seed));
        BattleSetup setup = MakeTestSetup(6);
        const bool hasThreeHeroes = seed % 3 == 0;
        if (hasThreeHeroes) setup.Mods = {setup.ArenaType, {{ZR_Core::BattleModType::CharacterCount, "3"}}};
        for (const auto& player : setup.Players) {
            const auto randomType = [] {
                return RandomUtils::GetRandomElement(std::array{Swordsman, Spearman, Axefighter, Rurik, Gunnar,
                                                                Brynhildr, Stirfus, Ingvarr, Galvin, Eogan, Strider,
                                                                Berserk});
            };
            // Account 20001 becomes 2000100 and 20002 becomes 2000200, so the numbers of two
            // players are 100 apart.
            const int32_t id = player.SessionInfo->AccountID * 100;
            player.GameplayInfo->CopyFrom(
                hasThreeHeroes ? *::MakeHeroAccount(
                                     id, 100, {randomType(), randomType(), randomType(), randomType(), randomType()})
                               : *::MakeHeroAccount(id, 100, {randomType(), randomType()}));
        }
        StartHost(setup);
        // With an odd seed, the recording begins about 20 s into the battle, otherwise at its
        // start.
        if (seed % 2) Play(); // the player joins late
        // The order counts: the second snapshot is taken after the replay, when Session() returns
        // the client's copy.
        const auto host = PlayAndReplay(), client = Snapshot();
        for (CmdStartGameDesc* state : {host.Get(), client.Get()}) {
            RemoveUnstableValues(*state);
            RemoveLocalValues(*state);
            // Positions differ by the delay, so they are left to viewDifferences, which looks for
            // the closest one around that time.
            for (auto& human : state->CharactersSyncData) human.Position = {};
            state->AccountScores.Clear(); // the host only sends scores now and then
            state->Team1Score = state->Team2Score = 0;
            if (IsAnyFinish(state->SessionState))
                state->SessionState = BattleSessionState::BattleFinished; // this state follows a frame later
        }
        EXPECT_THAT(FindDifferences(*host, *client, 0.5), testing::IsEmpty());
        // The same news must have been shown equally often, but the order may differ.
        EXPECT_THAT(ClientNews.Items, testing::UnorderedElementsAreArray(HostNews.Items));
        HostNews.Items.clear();
        ClientNews.Items.clear();
        viewDifferences.Add(HostTrack, ClientTrack);
        ClientCopy->DeInit();
        // While a copy exists, IsRemoteBattleLogic() is true, which would be wrong for the next
        // seed's host.
        ClientCopy = nullptr;
    }
    // Taken over all battles together, so a single one may exceed the limit.
    EXPECT_LT(viewDifferences.PercentOfFrames(viewDifferences.WrongTargetFrames), 1);
    EXPECT_LT(viewDifferences.PercentOfFrames(viewDifferences.GlidingFrames), 0.5);
    EXPECT_THAT(Errors, testing::IsEmpty());
}

}
}
