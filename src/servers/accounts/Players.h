#pragma once

#include "servers/accounts/Accounts.h"

namespace GameServers {

/// The data that others see of a player.
struct PlayerCard : ZR_Core::ExtendedPlayerInfo {
    std::string CountryCode;
    int32_t VillageLevel = 1;
    int32_t LastTrophies = 0;    ///< at the end of the last season
    base::DateTime InactiveTime; ///< when the player disappears from the rankings; empty before the first battle
    RECORD(PlayerCard)
};

/// Everybody whom a player can meet in rankings and clans: accounts and bots.
class Players : public base::Object {
public:
    explicit Players(base::Ref<Accounts> accounts, std::vector<PlayerCard> bots = {})
        : m_accounts(std::move(accounts)), m_bots(std::move(bots)) {}

    std::optional<PlayerCard> Find(int32_t id) const;
    std::vector<PlayerCard> All() const;
    std::vector<PlayerCard> Bots() const;
    bool IsInBattle(int32_t player) const { return m_accounts->PlayersInBattle.contains(player); }
    /// Returns whether `player` has blocked `other`.
    bool HasBlocked(int32_t player, int32_t other) const;

private:
    PlayerCard CardOf(const Account& account) const;

    const base::Ref<Accounts> m_accounts;
    const std::vector<PlayerCard> m_bots;
};

}
