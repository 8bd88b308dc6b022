#pragma once

#include "protocol/metagame/Account.h"
#include "standin/accounts/PlayerServer.h"
#include "standin/village/Losses.h"
#include "standin/village/News.h"
#include "standin/village/StoredVillages.h"

namespace StandIn {

class Realm;
struct Visit;

/// Lets players into their villages, and tells them its time and what they have.
class VillageServer final : public PlayerServer {
public:
    static constexpr char Path[] = "/metagame/sessions/client-session";

    /// What a host tells every player.
    struct Bulletin {
        std::vector<ZR_Core::NewsDesc> News;
        BXDictionary<std::string, std::string> BattleHosts; ///< by cluster, the address that answers pings
        base::Ref<StandIn::Losses> Losses;                  ///< or null
    };
    /// Without a realm players can only look at their villages.
    VillageServer(base::Ref<Accounts> accounts, base::Ref<StandIn::StoredVillages> villages, Bulletin bulletin = {},
                  base::Ref<StandIn::Realm> realm = nullptr);
    ~VillageServer() override;
    /// Makes a server whose villages are as empty as a new record.
    explicit VillageServer(const base::Ref<Accounts>& accounts);

    /// Lets a wish of a player come true, or kicks him. What fails changes nothing.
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
    base::DateTime m_lastNews = base::DateTime::MaxValue; // when they were looked through
    Subscriptions m_subscriptions;
};

}
