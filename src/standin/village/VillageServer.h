#pragma once

#include "protocol/metagame/Account.h"
#include "standin/accounts/PlayerServer.h"
#include "standin/village/Losses.h"
#include "standin/village/News.h"
#include "standin/village/StoredVillages.h"

namespace StandIn {

class Realm;
struct Visit;

/// Gives players access to their villages, and sends them the time and their data.
class VillageServer final : public PlayerServer {
public:
    static constexpr char Path[] = "/metagame/sessions/client-session";

    /// The information that is sent to every player.
    struct Bulletin {
        std::vector<ZR_Core::NewsDesc> News;
        BXDictionary<std::string, std::string> BattleHosts; ///< the address that answers pings, by cluster
        base::Ref<StandIn::Losses> Losses;                  ///< may be null
    };
    /// Without a realm, villages are read-only.
    VillageServer(base::Ref<Accounts> accounts, base::Ref<StandIn::StoredVillages> villages, Bulletin bulletin = {},
                  base::Ref<StandIn::Realm> realm = nullptr);
    ~VillageServer() override;
    /// Creates a server whose villages are empty.
    explicit VillageServer(const base::Ref<Accounts>& accounts);

    /// Executes a player's request, or kicks the player if that fails. A failed request changes nothing.
    void Serve(BX::Network::CmdDesc& wish, const std::function<void(const Visit&)>& deed) const;

    size_t LargestMessage() const noexcept override;

private:
    void OnCanConnect(ZR_MultiplayerCore::CmdCanConnectHostDesc& player);
    void OnLeft(int32_t account) override;
    void OnGetVillage(ZR_MultiplayerCore::CmdGetVillageDesc& question);
    void TellNews();
    void OnChangeLanguage(ZR_MultiplayerCore::CmdChangeLanguageDesc& change);
    void DoByEitherClock(int32_t player, BX::Network::CmdDesc& wish,
                         const std::function<void(const Visit&)>& deed) const;
    void Send(int32_t account, base::Ref<BX::Network::CmdDesc> message) const;
    void OnSyncGameTime(BX::Network::CmdSyncGameTimeDesc& question);

    const base::Ref<StandIn::StoredVillages> m_villages;
    const Bulletin m_bulletin;
    const base::Ref<StandIn::Realm> m_realm;
    base::DateTime m_lastNews = base::DateTime::MaxValue; // when the news were last checked
    Subscriptions m_subscriptions;
};

}
