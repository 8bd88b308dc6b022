#pragma once

#include "protocol/metagame/Account.h"
#include "servers/accounts/PlayerServer.h"
#include "servers/village/DataLossNews.h"
#include "servers/village/News.h"
#include "servers/village/StoredVillages.h"

namespace GameServers {

class Realm;
struct VillageRequest;

/// Gives players access to their villages, and sends them the time and the news.
class VillageServer final : public PlayerServer {
public:
    static constexpr char Path[] = "/metagame/sessions/client-session";

    /// The information that is sent to every player.
    struct Bulletin {
        std::vector<ZR_Core::NewsDesc> News;
        BXDictionary<std::string, std::string> BattleHosts; ///< for each cluster of battle hosts, the address to ping
        base::Ref<GameServers::DataLossNews> DataLosses;    ///< may be null
    };
    /// The realm is everything that players have in common. Without it, villages are read-only.
    VillageServer(base::Ref<Accounts> accounts, base::Ref<GameServers::StoredVillages> villages, Bulletin bulletin = {},
                  base::Ref<GameServers::Realm> realm = nullptr);
    ~VillageServer() override;
    /// Creates a server whose villages are empty.
    explicit VillageServer(const base::Ref<Accounts>& accounts);

    /// Executes a player's request, or kicks the player if that fails. A failed request changes nothing.
    void HandleRequest(BX::Network::CmdDesc& request, const std::function<void(const VillageRequest&)>& action) const;

    size_t MaxMessageSize() const noexcept override;

private:
    void OnCanConnect(ZR_MultiplayerCore::CmdCanConnectHostDesc& player);
    void OnLeft(int32_t account) override;
    void OnGetVillage(ZR_MultiplayerCore::CmdGetVillageDesc& request);
    void NotifyNews();
    void OnChangeLanguage(ZR_MultiplayerCore::CmdChangeLanguageDesc& change);
    /// Tries the server's time first, then the client's.
    void ExecuteByEitherClock(int32_t player, BX::Network::CmdDesc& request,
                              const std::function<void(const VillageRequest&)>& action) const;
    void Send(int32_t account, base::Ref<BX::Network::CmdDesc> message) const;
    void OnSyncGameTime(BX::Network::CmdSyncGameTimeDesc& request);

    const base::Ref<GameServers::StoredVillages> m_villages;
    const Bulletin m_bulletin;
    const base::Ref<GameServers::Realm> m_realm;
    base::DateTime m_lastNewsCheck = base::DateTime::MaxValue; // so the first check finds nothing new
    Subscriptions m_subscriptions;
};

}
