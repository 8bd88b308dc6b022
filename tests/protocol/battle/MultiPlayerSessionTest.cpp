/*
 * Runs the client's side of a battle that is hosted elsewhere, without a network. The fixture is
 * the fight, the multiplayer manager and the resource loader at once, so commands sent to the host
 * and requests to load characters end up in its own methods. One test advances the time by hand
 * until the session has ended. The other passes messages to the registered battle handlers and
 * checks what the host would be told.
 */
#include "game/battle/Fight.h"
#include "protocol/battle/BattleHandler.h"
#include "protocol/battle/MultiPlayerSessionBase.h"
#include "protocol/battle/RespawnCommands.h"

#include <gmock/gmock.h>

namespace ZR_MultiplayerCore {
namespace {

// Implements what the base class leaves open, with answers that mean no respawning: no free slot
// (-1) and no controller.
struct HostedSession : MultiPlayerSessionBase {
    using MultiPlayerSessionBase::MultiPlayerSessionBase;
    bool IsAnyRespawnSlotAvailable(int32_t) const override { return false; }
    int32_t GetFreeRespawnSlot(int32_t) const override { return -1; }
    base::Ptr<RespawnControllerBase> RespawnController() const override { return nullptr; }
};

/// A client whose battle runs on a host. Loading a character fails the next FailuresLeft times.
class MultiPlayerSession : public testing::Test,
                           protected Fight,
                           protected IMultiplayerManager,
                           protected ZR_Core::Interfaces::ICharacterResourceLoader {
protected:
    // The destructor undoes these steps in reverse order: the session ends while this manager is
    // still registered.
    MultiPlayerSession() {
        IsRemote = true;
        Disable = true; // these tests don't need the battle itself
        BX::Core::SingletonManual<IMultiplayerManager>::SetInstance(this);
        Hosted->Init();
        m_scene->Loader = this;
    }
    ~MultiPlayerSession() override {
        Hosted->DeInit();
        BX::Core::SingletonManual<IMultiplayerManager>::SetInstance(nullptr);
    }

    // Uses the settings of the session in Fight. This works because base classes are constructed
    // before members.
    const base::Ref<HostedSession> Hosted = base::Make<HostedSession>(
        base::Ref<const ZR_Core::BattleSessionSettings>(&Fight::Session()->SessionSettings()));
    int FailuresLeft = 0;
    std::vector<uint32_t> PreparedCharacters; // the characters that the battle host was notified about

private:
    struct Scene : FlatScene {
        base::Ptr<ICharacterResourceLoader> ResourceLoader() override { return Loader; }
        base::Ptr<ICharacterResourceLoader> Loader;
    };
    base::Ptr<ISceneController> SceneController() const override { return m_scene; }
    void SendCmd(base::Ref<CmdDesc> command) override {
        // The cast relies on CmdResourcesPreparedDesc being the one command that these tests cause
        // the client to send.
        PreparedCharacters.push_back(static_cast<CmdResourcesPreparedDesc&>(*command).CharacterUID);
    }
    base::Ptr<MultiPlayerSessionBase> MPSession() const override { return Hosted; }
    void PrepareResources(const CharacterRespawnData& data, Callback callback) override {
        CharacterRespawnData copy = data;
        // Calls back at once, so no test has to wait. With FailuresLeft = 2, the calls see 2, 1
        // and 0: two failures, then a success. The counter then stays below 1, so later calls
        // succeed too.
        callback(copy, FailuresLeft-- <= 0);
    }
    void ClearResources(uint32_t) override {}

    const base::Ref<Scene> m_scene = base::Make<Scene>();
};

TEST_F(MultiPlayerSession, EndsSomeTimeAfterTheFight) {
    int ends = 0, frames = 0;
    Hosted->EventBattleFinsihed += [&] { ++ends; };
    TimeManager::DeltaTime = 0.5f;
    Hosted->BattleFinishing();
    // The limit of 1000 frames turns a session that never ends into a failed test instead of an
    // endless loop.
    for (; Hosted->SessionState() == BattleSessionState::BattleFinishing && frames < 1000; ++frames) Hosted->Tick();
    EXPECT_EQ(frames, Hosted->BattleSettings().DelayAfterBattleEnd * 2 + 1)
        << "two frames per second, and the one that exceeds the delay";
    // One more frame, to show that the event isn't raised again.
    Hosted->Tick();
    EXPECT_EQ(ends, 1);
}

TEST_F(MultiPlayerSession, PreparesCharactersBeforeTheySpawn) {
    const auto handlers = base::Make<BX::Network::CmdHandlerContainer>();
    RegisterBattleHandlers(*handlers);
    const auto player = base::Make<SessionInfoPlayer>(false, 10007, TeamType::Team1, 1);
    // Makes this the client's own player, whose character and state the message has to update.
    player->ConnectionID = Fight::Session()->LocalIDOnServer;
    player->SetCurrentState(SessionInfoPlayer::State::Loaded);
    Fight::Session()->AddSessionInfoPlayer(player, base::Make<ZR_Core::AccountGameplayInfo>());
    const uint32_t nextUid = Battle().TargetController->LastTargetUid; // despite its name, the next UID to assign

    const auto prepare = [&](uint32_t uid, int failures) {
        FailuresLeft = failures;
        auto message = CmdDesc::Get<CmdPrepareResourcesDesc>();
        message->RespawnData.UID = uid;
        message->RespawnData.AccountID = 10007;
        message->RespawnData.ControlType = CharacterControlType::RemotePlayer;
        message->IncTargetUID = true;
        EXPECT_TRUE(handlers->Handle(message).IsHandled());
    };
    prepare(7, 0);
    EXPECT_EQ(player->CharacterUID(), 7u);
    EXPECT_EQ(player->CurrentGameState, SessionInfo::GameState::Respawn);
    EXPECT_EQ(Battle().TargetController->LastTargetUid, nextUid + 1); // as on the battle host
    prepare(8, 2);                                                    // the host is waiting, so the client retries
    prepare(9, 99);                                                   // the client gives up
    // Character 9 is missing, since the host is told only about characters that were loaded.
    EXPECT_THAT(PreparedCharacters, testing::ElementsAre(7, 8));
    // Giving up must not leave a controller behind that would go on trying.
    EXPECT_TRUE(Hosted->AsyncContainer.AsyncControllers().empty());
}

}
}
