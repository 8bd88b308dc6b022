#include "client/battle/BattleState.h"
#include "client/battle/TrainingBattle.h"
#include "client/battle/session/RespawnControllerClient.h"
#include "protocol/battle/BattleHandler.h"
#include "protocol/battle/HandledBy.h"
#include "protocol/battle/MultiPlayerSessionBase.h"
#include "protocol/battle/RespawnCommands.h"

namespace ZR_MultiplayerCore {
namespace {

/// What a client has of a battle that its host runs.
class Mirror : public MultiPlayerSessionBase {
public:
    explicit Mirror(base::Ref<const BattleSessionSettings> settings) : MultiPlayerSessionBase(std::move(settings)) {
        SessionController = base::Make<::SessionController>(*this);
    }
    void GameBegin() override {
        m_places->Init(*BattleController, BattleSettings(), GetLocalPlayerSessionInfo());
        BattleSessionBase::GameBegin();
    }
    void GameEnd() override {
        BattleSessionBase::GameEnd();
        m_places->DeInit();
    }
    bool IsAnyRespawnSlotAvailable(int32_t accountID) const override {
        return m_places->IsAnyRespawnSlotAvailable(accountID);
    }
    int32_t GetFreeRespawnSlot(int32_t accountID) const override { return m_places->GetFreeRespawnSlot(accountID); }
    base::Ptr<RespawnControllerBase> RespawnController() const override { return m_places; }

private:
    const base::Ref<RespawnControllerClient> m_places = base::Make<RespawnControllerClient>();
};

/// The host's battle, and then that of somebody who joins it.
class JoinedBattle : public testing::Test, protected TrainingBattle {
protected:
    JoinedBattle() : TrainingBattle(1.0f / 30) {}
    ~JoinedBattle() override {
        if (Joined) Joined->DeInit();
        Joined = nullptr;
    }
    bool IsHost() const override { return IsServer; }
    bool IsLocalBattleLogic() const override { return !Joined; }
    bool IsRemoteBattleLogic() const override { return bool(Joined); }
    base::Ptr<BattleSessionBase> Session() const override {
        return Joined ? base::Ptr<BattleSessionBase>(Joined) : Battle;
    }
    base::Ptr<::BattleController> BattleController() const override { return Session()->BattleController; }
    base::Ptr<ISceneController> SceneController() const override { return Session()->SceneController; }
    base::Ptr<const ZR_Core::BattleSettingsDesc> BattleSettings() const override {
        return &Session()->BattleSettings();
    }

    bool IsServer = false;
    base::Ref<Mirror> Joined;
};

TEST_F(JoinedBattle, GetsTheNextHeroFromHisPlayerAlone) {
    Begin({});
    RunUntil(5, [&] { return Battle->SessionState() == BattleSessionState::Battle; });
    IsServer = true;
    const auto handlers = base::Make<CmdHandlerContainer>();
    RegisterBattleHandlers(*handlers);
    SessionInfoPlayer& me = Battle->GetLocalPlayerSessionInfo();
    const auto& heroes = Battle->BattleController->DrakarManager->GetCharacterDrakar(me.AccountID)->Characters;
    const auto choose = [&](int32_t hero, int32_t slot, base::Ptr<SessionInfoPlayer> sender) {
        auto message = CmdDesc::Get<CmdSetNextSpawnedPlayerDesc>();
        message->CharacterDBID = heroes[hero]->DBID();
        message->RespawnSlot = slot;
        return HandledBy(*handlers, message, sender);
    };
    using testing::HasSubstr;
    const auto other = std::ranges::find_if(Battle->SessionInfoPlayers, [&](const auto& one) { return one != &me; });
    EXPECT_THAT(choose(0, 0, *other), HasSubstr("may not ask for that"));
    EXPECT_THAT(choose(0, 7, &me), HasSubstr("for slot 7"));
    EXPECT_EQ(choose(0, 0, &me), "");
    EXPECT_EQ(heroes[0]->State(), DrakarCharacterState::PreparingToSpawn);
    EXPECT_THAT(choose(0, 0, &me), HasSubstr("is not in state 'Wait'. Current state is PreparingToSpawn"));
    EXPECT_THAT(choose(1, 0, &me), HasSubstr("There is already a character set to slot = 0"));
}

TEST_F(JoinedBattle, GetsWhatLiesThereAndNothingTwice) {
    Begin({});
    InteractivObjectManager& objects = *Battle->BattleController->InteractivObjectManager;
    InteractivObjectManagerExtensions::Infos infos;
    const auto add = [&](InteractiveType type, uint32_t uid) -> InteractiveObjectInfo& {
        infos.Add(InteractiveFactory::CreateObjectInfo(type));
        infos[infos.Count() - 1]->UID = uid;
        return *infos[infos.Count() - 1];
    };
    add(InteractiveType::Loot, 9001);
    dynamic_cast<ZR_Core::Interactive::LootObjectInfo&>(add(InteractiveType::Loot, 9002)).GoldCount = 1;
    dynamic_cast<ZR_Core::Interactive::KeyInfo&>(add(InteractiveType::Key, 9003)).AccountID = -1; // nobody's
    const int32_t before = objects.Objects.Count();
    for (int times = 0; times < 2; times++) InteractivObjectManagerExtensions::SyncInteractivObjects(objects, infos);
    EXPECT_EQ(objects.Objects.Count(), before + 3);
    EXPECT_EQ(objects.GetInteractive(9001)->Name, "loot");
    EXPECT_EQ(objects.GetInteractive(9002)->Name, "loot_gold");
    EXPECT_EQ(objects.GetInteractive(9003)->Rotation().W, 1);

    add(InteractiveType::Keygate, 9004); // only the scene has gates
    EXPECT_THROW(InteractivObjectManagerExtensions::SyncInteractivObjects(objects, infos), base::Exception);
}

TEST_F(JoinedBattle, IsTheOneOfItsHost) {
    Village.TotalBattles = 100;
    Begin({.BattleTime = 150, .People = 20});
    RunUntil(45, [] { return false; });

    const int32_t me = Battle->AccountID(), connection = Battle->LocalIDOnServer;
    std::vector<base::Bytes> players;
    for (const auto& player : Battle->SessionInfoPlayers) {
        const auto added = CmdDesc::Get<CmdPlayerAddedDesc>();
        added->Populate(*player, *Battle->PlayersGameplayInfo[player->AccountID]);
        players.push_back(Written(*added));
    }
    const auto host = CmdDesc::Get<CmdStartGameDesc>();
    host->Populate(me);
    const base::Bytes state = Written(*host);
    const base::Ref<const BattleSessionSettings> settings(&Battle->SessionSettings());
    End();

    Joined = base::Make<Mirror>(settings);
    Joined->LocalIDOnServer = connection;
    Joined->Init();
    const auto handlers = base::Make<CmdHandlerContainer>();
    RegisterBattleHandlers(*handlers);
    for (const auto& player : players) EXPECT_FALSE(handlers->Handle(Read<CmdPlayerAddedDesc>(player)).IsFailed());
    Joined->GameBegin();
    const auto received = Read<CmdStartGameDesc>(state);
    received->ApplyToBattle(received->StartBattleTime);
    Joined->SetSessionState(received->SessionState);

    const auto client = CmdDesc::Get<CmdStartGameDesc>();
    client->Populate(me);
    Tidy(*host);
    Tidy(*client);
    EXPECT_THAT(Differences(*host, *client), testing::IsEmpty());
}

}
}
