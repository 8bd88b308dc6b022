#pragma once

#include "protocol/login/Handshakes.h"
#include "protocol/metagame/Account.h"
#include "standin/GameServer.h"
#include "standin/accounts/Accounts.h"
#include "standin/village/Losses.h"
#include "standin/village/News.h"
#include "standin/village/Villages.h"

namespace StandIn {

class Realm;
struct Visit;

/// Lets the players of the master server into their villages, each once, and tells them its time and what they have.
class VillageServer final : public GameServer {
public:
    static constexpr char Path[] = "/metagame/sessions/client-session";

    /// What a host tells every player.
    struct Bulletin {
        std::vector<ZR_Core::NewsDesc> News;
        BXDictionary<std::string, std::string> BattleHosts; ///< by cluster, the address that answers pings
        base::Ref<StandIn::Losses> Losses;                  ///< or null
    };
    /// Without a realm players can only look at their villages.
    VillageServer(base::Ref<Accounts> accounts, base::Ref<StandIn::Villages> villages, Bulletin bulletin = {},
                  base::Ref<StandIn::Realm> realm = nullptr);
    ~VillageServer() override;
    /// Makes a server whose villages are as empty as a new record.
    explicit VillageServer(const base::Ref<Accounts>& accounts);

    /// The account that has sent it. Kicks the sender if he wasn't let in.
    int32_t PlayerOf(const BX::Network::CmdDesc& message) const;
    /// On which the player is here.
    int64_t DeviceOf(int32_t account) const { return m_players.at(account).Device; }

    /// Lets a wish of a player come true, or kicks him. What fails changes nothing.
    void Serve(BX::Network::CmdDesc& wish, const std::function<void(const Visit&)>& deed) const;

    size_t LargestMessage() const noexcept override;
    /// Only for who proves an account: "Authorization: Bearer TOKEN".
    Duskel::Async::Task<std::optional<base::HttpResponse>> Refuse(const base::HttpRequest& request) override;

private:
    void OnCanConnect(ZR_MultiplayerCore::CmdCanConnectHostDesc& player);
    void LetIn(const ZR_MultiplayerCore::CmdCanConnectHostDesc& player, BX::Network::ClientNetworkConnection& client);
    void OnLoggedOut(int32_t account, int64_t exceptDevice);
    void Forget(int32_t account);
    void OnGone(const BX::Network::NetworkDisconnectInfo& info);
    void OnGetVillage(ZR_MultiplayerCore::CmdGetVillageDesc& question);
    void OnChangeLanguage(ZR_MultiplayerCore::CmdChangeLanguageDesc& change);
    void DoByEitherClock(int32_t player, BX::Network::CmdDesc& wish,
                         const std::function<void(const Visit&)>& deed) const;
    void Send(int32_t account, base::Ref<BX::Network::CmdDesc> message) const;
    void OnSyncGameTime(BX::Network::CmdSyncGameTimeDesc& question);
    ZR_MultiplayerCore::CanConnectResult Check(const ZR_MultiplayerCore::CmdCanConnectHostDesc& player) const;

    const base::Ref<Accounts> m_accounts;
    const base::Ref<StandIn::Villages> m_villages;
    const Bulletin m_bulletin;
    const base::Ref<StandIn::Realm> m_realm;
    struct Player {
        base::Weak<BX::Network::ClientNetworkConnection> Client;
        int64_t Device = 0;
    };
    std::map<int32_t, Player> m_players; // by their accounts
    Subscriptions m_subscriptions;
};

}
