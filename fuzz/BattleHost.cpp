#include "app/Program.h"
#include "async/TaskFunctions.h"
#include "base/ManualClock.h"
#include "battlehost/HostManager.h"
#include "battlehost/TestSetup.h"
#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "game/balance/GameSettingsLoader.h"
#include "net/connections/TestTransport.h"
#include "net/core/NetMessageFraming.h"
#include "protocol/battle/RespawnCommands.h"
#include "protocol/login/Handshakes.h"

using namespace BX::Network;
using namespace ZR_MultiplayerCore;
using Stage = BattleClients::Stage;

namespace {
/// A battle of one player against bots, in which the player can send any message.
struct SinglePlayerBattle {
    SinglePlayerBattle() { StartBattle(); }
    void StartBattle() {
        BX::Core::RandomUtils::Seed(1);
        Host.reset(); // also frees the balance, so it is loaded again for MakeTestSetup
        ZR_Core::Managers::BalanceManager::Instance().Load(ZR_Core::GameSettingsLoader(),
                                                           engine::Folders::Content / "balance");
        Host.emplace(MakeTestSetup(/*players*/ 1), *Application.Application);
        Client = Host->Clients().Server->Accept(test::TestTransport::MakePair().first);
        AdvanceTime(0.1);
        const auto request = CmdDesc::Get<CmdCanConnectDesc>();
        request->AccountID = 20001;
        request->SecretKey = "in 1"; // from MakeTestSetup
        request->ProtocolVersion = CmdDesc::Version;
        Send(request);
        Send(CmdDesc::Get<CmdLevelLoadedDesc>());
        while (Host->Battle().SessionState() != BattleSessionState::Battle) AdvanceTime(1);
    }
    void Send(const base::Ref<CmdDesc>& message) const {
        message->InitializeReceiveInfo({.Connection = base::Ref<NetworkConnection>(Client)});
        Duskel::Async::Ignore(Client->TryHandle(message)); // may take a while: a kicked player first gets the reason
    }
    void AdvanceTime(double seconds) {
        for (; seconds > 0; seconds -= HostManager::FrameTime) {
            Clock.Advance(base::TimeSpan::FromSeconds(HostManager::FrameTime));
            Host->Frame(HostManager::FrameTime);
        }
    }
    /// True if the player has left or the battle has ended.
    bool IsOver() const {
        return Host->Clients().Find(20001)->Stage != Stage::Playing ||
               Host->Battle().SessionState() != BattleSessionState::Battle;
    }

    base::ManualClock Clock;
    Program<PlainLauncher> Application;
    std::optional<HostManager> Host;
    base::Ref<ClientNetworkConnection> Client;
};
SinglePlayerBattle* s_battle = nullptr; // never destroyed, since the services that it uses end earlier
}

extern "C" int LLVMFuzzerInitialize(int*, char***) {
    s_battle = new SinglePlayerBattle;
    return 0;
}

/// The input is what a player sends to the battle's host: each message is preceded by its length in two bytes. An empty
/// message stands for a tenth of a second.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    SinglePlayerBattle& battle = *s_battle;
    for (size_t at = 0; at + 2 <= size;) {
        const size_t length = std::min<size_t>(data[at] | data[at + 1] << 8, size - at - 2);
        const base::ByteView bytes(data + at + 2, length);
        at += 2 + length;
        if (length == 0) {
            battle.AdvanceTime(0.1);
            continue;
        }
        if (const auto message = NetMessageModule::TryDeserializeNetMessage(bytes)) battle.Send(message);
    }
    battle.AdvanceTime(0.1);
    if (battle.IsOver()) battle.StartBattle();
    return 0;
}
